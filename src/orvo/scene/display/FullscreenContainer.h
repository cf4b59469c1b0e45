#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// Holds content of the design's size, which grows with the screen as the backgrounds of layer 0 do.
class FullscreenContainer : public Sprite {
public:
    FullscreenContainer();
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    void onRemoved();
    void fit();
    WeakRef<EventDispatcher> _watched; ///< the stage whose size it follows
};

}
