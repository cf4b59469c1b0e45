/*
 * A button whose given textures become its skins and whose label can be centred in a rectangle of
 * the picture.
 */
#include "orvo/scene/display/TextureButton.h"

#include "base/Loose.h"
#include "scene/Shapes.h"

namespace dunmire {

TextureButton::TextureButton(Ref<Texture> up, std::string label, Ref<Texture> down) : Button(std::move(label)) {
    if (up) setSkin(kit::Face::up, make<Image>(std::move(up)));
    if (down) setSkin(kit::Face::down, make<Image>(std::move(down)));
}

void TextureButton::setTextBounds(Value bounds) {
    auto number = [&](const char* key) { return float(toNumber(bounds[key])); };
    const DisplayObject* picture = skin(kit::Face::up);
    // Without an up texture there is no size to measure the rectangle against.
    if (!picture) return;
    // The offset leads from the picture's centre to the rectangle's: x 20 and width 60 in a
    // picture 200 wide give 20 + (60 - 200) / 2 = -50.
    setLabelOffsetX(number("x") + (number("width") - picture->width()) / 2);
    setLabelOffsetY(number("y") + (number("height") - picture->height()) / 2);
}

const Class& TextureButton::staticType() {
    static const Class type = Class("scene.display.Button", &Button::staticType())
                                  .writable<&TextureButton::setTextBounds>("textBounds");
    return type;
}

}
