/*
 * Wraps a text field as a control. Setters change the field and ask for a redraw; draw() then
 * derives wrapping and automatic sizing from the sides that were set, and reports the size the
 * field ends up with.
 */
#include "kit/controls/Label.h"

#include "kit/core/properties.h"

namespace dunmire::kit {

Label::Label(std::string text, TextFormat format)
    : _field(make<TextField>(0, 0, std::move(text), std::move(format))) {
    _field->setTouchable(false);
    add(_field);
}

void Label::setText(std::string text) {
    if (_field->text() == text) return;
    _field->setText(std::move(text));
    changed();
}

void Label::setFormat(TextFormat format) {
    _field->setFormat(std::move(format));
    changed();
}

void Label::setHtml(bool html) {
    _field->setHtml(html);
    changed();
}

void Label::setWordWrap(bool wordWrap) {
    _wordWrap = wordWrap;
    changed();
}

void Label::draw() {
    using AutoSize = TextField::AutoSize;
    // Without a set width there is no edge to wrap at, so _wordWrap has no effect then.
    _field->setWordWrap(hasWidth() && _wordWrap);
    if (hasWidth()) _field->setWidth(setWidth());
    if (hasHeight()) _field->setHeight(setHeight());
    // A set side stays fixed and the other follows the text: with only a width of 200, the height
    // grows with the wrapped lines.
    _field->setAutoSize(hasWidth()    ? hasHeight() ? AutoSize::none : AutoSize::vertical
                        : hasHeight() ? AutoSize::horizontal
                                      : AutoSize::both);
    resized(_field->width(), _field->height());
}

const Class& Label::staticType() {
    static const Class type = Class("kit.controls.Label", &Control::staticType())
                                  .property<&Label::text, &Label::setText>("text")
                                  .property<&Label::html, &Label::setHtml>("isHtmlText")
                                  .property<&Label::wordWrap, &Label::setWordWrap>("wordWrap")
                                  .property(formatProperty<Label>("fontStyles"))
                                  .property(formatProperty<Label>("format"));
    return type;
}

}
