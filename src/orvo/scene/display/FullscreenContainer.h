#pragma once
#include "orvo/scene/display/Fullscreen.h"
#include "scene/Sprite.h"

namespace dunmire {

/// A container for content of the design size. It is scaled like the backgrounds on layer 0.
class FullscreenContainer : public Fullscreen<Sprite> {
public:
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void fit() override;
};

}
