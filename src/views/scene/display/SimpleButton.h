#pragma once
#include "kit/controls/Button.h"

namespace dunmire {

/// A button made from one picture: it glows under the mouse and is grey when it can't be pressed.
class SimpleButton : public kit::Button {
public:
    SimpleButton();
    Ref<Texture> texture() const { return _texture; }
    void setTexture(Ref<Texture> texture);
    void setEnabled(bool value) override;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Ref<Texture> _texture;
};

}
