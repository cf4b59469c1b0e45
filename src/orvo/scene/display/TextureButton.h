#pragma once
#include "kit/controls/Button.h"

namespace dunmire {

/// A plain button of one or two pictures and a text ("scene.display.Button" in layouts).
class TextureButton : public kit::Button {
public:
    explicit TextureButton(Ref<Texture> up, std::string label = {}, Ref<Texture> down = {});
    /// The part of the picture in whose middle the text stands: "x", "y", "width" and "height".
    void setTextBounds(Value bounds);
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
