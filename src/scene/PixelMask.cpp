#include "scene/PixelMask.h"

#include "scene/Painter.h"

namespace dunmire {

PixelMaskSprite::~PixelMaskSprite() { exchangeMask(_pixelMask, {}); }

void PixelMaskSprite::dispose() {
    exchangeMask(_pixelMask, {});
    Sprite::dispose();
}

void PixelMaskSprite::setPixelMask(Ref<DisplayObject> mask) {
    if (_pixelMask != mask) exchangeMask(_pixelMask, std::move(mask));
}

void PixelMaskSprite::setPixelMaskInverted(bool inverted) {
    _inverted = inverted;
    invalidate();
}

DisplayObject* PixelMaskSprite::hitTest(Point local) {
    if (_pixelMask) {
        Matrix place = _pixelMask->parent() ? _pixelMask->matrixTo(this) : _pixelMask->matrix();
        if (place.flat() || _pixelMask->covers(place.inverse().apply(local)) == _inverted) return nullptr;
    }
    return Sprite::hitTest(local);
}

void PixelMaskSprite::paint(Painter& painter) {
    if (!_pixelMask) return Sprite::paint(painter);
    painter.through(*this, *_pixelMask, _inverted, ownBounds(), [&] { Sprite::paint(painter); });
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
