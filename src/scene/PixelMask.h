#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// A container that is visible only under the opaque pixels of its pixel mask, with soft edges. It can have an
/// ordinary mask in addition; a filter applies to what the pixel mask leaves.
class PixelMaskSprite : public Sprite {
public:
    DisplayObject* pixelMask() const;
    /// The mask moves with this container. Use a Sprite to combine several shapes; null shows everything.
    void setPixelMask(Ref<DisplayObject> mask);
    bool pixelMaskInverted() const;
    void setPixelMaskInverted(bool inverted);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
