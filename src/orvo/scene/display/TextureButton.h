#pragma once
#include "kit/controls/Button.h"

namespace dunmire {

/// A simple button with one or two textures and a text ("scene.display.Button" in layouts).
class TextureButton : public kit::Button {
public:
    explicit TextureButton(Ref<Texture> up, std::string label = {}, Ref<Texture> down = {});
    /// The rectangle in which the text is centred: "x", "y", "width" and "height" within the texture.
    void setTextBounds(Value bounds);
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
