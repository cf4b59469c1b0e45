#pragma once
#include "scene/Engine.h"
#include "scene/Sprite.h"

namespace dunmire {

/// Holds the clip of a winning symbol and turns it over and back, once.
class IconEffect : public Sprite {
public:
    explicit IconEffect(Ref<DisplayObject> clip) {
        add(clip);
        alignPivot();
        setPosition(clip->width() / 2, clip->height() / 2);
        Engine::current().scheduler().tween(this, {{"scaleX", -1}},
                                            {.seconds = 0.5, .repeat = 2, .reverse = true});
        on(SceneEvent::REMOVED_FROM_STAGE, this, &IconEffect::rest);
    }

private:
    void rest() { Engine::current().scheduler().removeTweens(this); }
};

}
