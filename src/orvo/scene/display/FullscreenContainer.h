#pragma once
#include "orvo/scene/display/Fullscreen.h"
#include "scene/Sprite.h"

namespace dunmire {

/// Holds content of the design's size, which grows with the screen as the backgrounds of layer 0 do.
class FullscreenContainer : public Fullscreen<Sprite> {
public:
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void fit() override;
};

}
