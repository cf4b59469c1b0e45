#include "views/scene/display/MaskSprite.h"

namespace dunmire {

MaskSprite::MaskSprite(Ref<DisplayObject> content) : _content(std::move(content)) {}

void MaskSprite::setDisplayArea(Ref<DisplayObject> shape) {
    _area->add(std::move(shape));
    _clipped->setPixelMask(_area);
}

void MaskSprite::setHiddenZone() {
    _area = make<Sprite>();
    _clipped->setPixelMask(_area);
}

void MaskSprite::start() {
    _clipped->add(_content);
    add(_clipped);
}

void MaskSprite::dispose() {
    if (disposed()) return;
    Ref<MaskSprite> kept(this);
    Sprite::dispose();
    // before start() the parts are in no tree, so they must be disposed of here
    for (DisplayObject* part :
         std::initializer_list<DisplayObject*>{_clipped.get(), _content.get(), _area.get()})
        part->dispose();
}

}
