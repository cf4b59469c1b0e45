/*
 * Makes the faces of a button from a single texture, and shows the hand cursor only while the
 * button is enabled.
 */
#include "views/scene/display/SimpleButton.h"

#include "scene/Filter.h"
#include "scene/Shapes.h"

namespace dunmire {

SimpleButton::SimpleButton() { setUseHandCursor(true); }

void SimpleButton::setTexture(Ref<Texture> texture) {
    _texture = std::move(texture);
    // A filter belongs to one image, so the faces can't share theirs. A new texture replaces all
    // four, and the filters are therefore set again below.
    for (kit::Face face : {kit::Face::up, kit::Face::hover, kit::Face::down, kit::Face::disabled})
        setIcon(face, make<Image>(_texture));
    icon(kit::Face::hover)->setFilter(make<GlowFilter>(0xFFFF00, 1.f, 10.f));
    auto grey = make<ColorMatrixFilter>();
    grey->adjustSaturation(-1);
    icon(kit::Face::disabled)->setFilter(grey);
}

void SimpleButton::setEnabled(bool value) {
    Button::setEnabled(value);
    setUseHandCursor(value);
}

const Class& SimpleButton::staticType() {
    static const Class type = Class("views.scene.display.SimpleButton", &Button::staticType())
                                  .property<&SimpleButton::texture, &SimpleButton::setTexture>("texture");
    return type;
}

}
