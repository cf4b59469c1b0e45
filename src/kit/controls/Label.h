#pragma once
#include "kit/core/Control.h"
#include "scene/Text.h"

namespace dunmire::kit {

/// A text whose size follows its letters, unless a size is set. A text with a set width is wrapped.
class Label : public Control {
public:
    explicit Label(std::string text = {}, TextFormat format = {.size = 20, .color = 0xFFFFFF});

    const std::string& text() const { return _field->text(); }
    void setText(std::string text);
    const TextFormat& format() const { return _field->format(); }
    void setFormat(TextFormat format);
    bool html() const { return _field->html(); }
    void setHtml(bool html);
    bool wordWrap() const { return _wordWrap; }
    void setWordWrap(bool wordWrap);
    TextField& field() const { return *_field; }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    bool isSolid() const override { return true; }
    void draw() override;

private:
    Ref<TextField> _field;
    bool _wordWrap = true;
};

}
