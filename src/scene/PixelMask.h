#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// A container that shows only what lies under the opaque pixels of its mask, soft edges included. It can have
/// an ordinary mask besides, and its filter sees only what the pixel mask leaves.
class PixelMaskSprite : public Sprite {
public:
    DisplayObject* pixelMask() const;
    /// Moves with this container; several shapes in a Sprite count together. Empty: everything shows.
    void setPixelMask(Ref<DisplayObject> mask);
    bool pixelMaskInverted() const;
    void setPixelMaskInverted(bool inverted);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
