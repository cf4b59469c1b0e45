/*
 * Keeps a container's pixel mask and its inversion in the extras, and makes both available to
 * layouts by name. While there are no extras, the getters answer null and false, so a plain
 * container needs no storage for them.
 */
#include "scene/PixelMask.h"

#include "scene/Extras.h"

namespace dunmire {

DisplayObject* PixelMaskSprite::pixelMask() const { return _extras ? _extras->pixelMask.get() : nullptr; }
bool PixelMaskSprite::pixelMaskInverted() const { return _extras && _extras->pixelMaskInverted; }

void PixelMaskSprite::setPixelMask(Ref<DisplayObject> mask) {
    if (pixelMask() != mask.get()) exchangeMask(extras().pixelMask, std::move(mask));
}

void PixelMaskSprite::setPixelMaskInverted(bool inverted) {
    // Comparing first avoids a needless redraw, and setting false on a container without extras
    // doesn't ask for them.
    if (pixelMaskInverted() == inverted) return;
    extras().pixelMaskInverted = inverted;
    invalidate();
}

const Class& PixelMaskSprite::staticType() {
    static const Class type = [] {
        Class masked("views.scene.extensions.pixelmask.PixelMaskDisplayObject", &Sprite::staticType());
        masked.property<&PixelMaskSprite::pixelMask, &PixelMaskSprite::setPixelMask>("pixelMask")
            .property<&PixelMaskSprite::pixelMaskInverted, &PixelMaskSprite::setPixelMaskInverted>("inverted");
        return masked;
    }();
    return type;
}

}
