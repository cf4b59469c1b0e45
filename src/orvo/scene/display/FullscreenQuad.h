#pragma once
#include "orvo/scene/display/Fullscreen.h"
#include "scene/Shapes.h"

namespace dunmire {

/// A rectangle that covers the whole screen, on any layer.
class FullscreenQuad : public Fullscreen<Quad> {
public:
    explicit FullscreenQuad(Color color = 0);
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void fit() override;
};

}
