#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// A container that shows only what lies under the opaque pixels of its mask, soft edges included.
class PixelMaskSprite : public Sprite {
public:
    ~PixelMaskSprite() override;
    void dispose() override;
    DisplayObject* pixelMask() const { return _pixelMask.get(); }
    /// Moves with this container; several shapes in a Sprite count together. Empty: everything shows.
    void setPixelMask(Ref<DisplayObject> mask);
    bool pixelMaskInverted() const { return _inverted; }
    void setPixelMaskInverted(bool inverted);

    DisplayObject* hitTest(Point local) override;
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Ref<DisplayObject> _pixelMask;
    bool _inverted = false;
};

}
