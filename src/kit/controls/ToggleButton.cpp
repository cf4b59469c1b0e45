/*
 * Gives a button a selected state that each trigger changes: a toggle flips it, while a radio can
 * only switch itself on.
 */
#include "kit/controls/ToggleButton.h"

namespace dunmire::kit {

void ToggleButton::setSelected(bool value) {
    if (_selected == value) return;
    _selected = value;
    changed();
    dispatch(SceneEvent::CHANGE);
}

void ToggleButton::triggered() {
    // The state changes before Button::triggered(), so whatever that call sets off already finds
    // the new value.
    setSelected(!_selected);
    Button::triggered();
}

const Class& ToggleButton::staticType() {
    static const Class type =
        Class("kit.controls.ToggleButton", &Button::staticType())
            .property<&ToggleButton::isSelected, &ToggleButton::setSelected>("isSelected");
    return type;
}

void Radio::triggered() {
    setSelected(true);
    Button::triggered();
}

const Class& Radio::staticType() {
    static const Class type("kit.controls.Radio", &ToggleButton::staticType());
    return type;
}

}
