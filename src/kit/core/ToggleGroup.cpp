/*
 * Keeps one button of a group selected by listening to the "change" event of each button. Taps
 * arrive in button_onChange(), and all selections end in setSelectedIndex(), which updates every
 * button and then dispatches the group's own event. The group holds weak references, so at() can
 * return null for a valid index.
 */
#include "kit/core/ToggleGroup.h"

#include "kit/controls/ToggleButton.h"

namespace dunmire::kit {

ToggleGroup::~ToggleGroup() { removeAll(); }

void ToggleGroup::add(ToggleButton* button) {
    if (!button) return;
    std::erase_if(_buttons, [](const auto& known) { return !known; });
    for (const auto& known : _buttons) {
        if (known.get() == button) return;
    }
    _buttons.emplace_back(button);
    button->on(SceneEvent::CHANGE, this, &ToggleGroup::button_onChange);
    // The first button is selected because _selected is still -1. A later button takes over only
    // if it arrives already selected.
    if (_selected < 0 || button->isSelected()) setSelectedIndex(size() - 1);
}

void ToggleGroup::remove(ToggleButton* button) {
    for (int i = 0; i < size(); ++i) {
        if (at(i) != button || !button) continue;
        button->off(SceneEvent::CHANGE, this, &ToggleGroup::button_onChange);
        _buttons.erase(_buttons.begin() + i);
        if (i < _selected)
            --_selected;
        else if (i == _selected) {
            // Without the reset, setSelectedIndex() could see the same index and dispatch nothing,
            // although another button has moved there. With three buttons, removing the selected
            // index 1 selects the former index 2, which is now 1.
            _selected = -1;
            if (size() > 0) setSelectedIndex(std::min(i, size() - 1));
        }
        return;
    }
}

void ToggleGroup::removeAll() {
    for (const auto& button : std::exchange(_buttons, {})) {
        if (button) button->off(SceneEvent::CHANGE, this, &ToggleGroup::button_onChange);
    }
    _selected = -1;
}

ToggleButton* ToggleGroup::at(int index) const {
    return index >= 0 && index < size() ? _buttons[size_t(index)].get() : nullptr;
}

void ToggleGroup::setSelectedIndex(int index) {
    if (index < 0 || index >= size()) return;
    bool other = _selected != index;
    _selected = index;
    // setSelected() makes the buttons dispatch "change"; the flag stops button_onChange() from
    // treating these as taps.
    _changing = true;
    for (int i = 0; i < size(); ++i) {
        if (ToggleButton* button = at(i)) button->setSelected(i == index);
    }
    _changing = false;
    // Dispatched last, so that listeners find all buttons and the index up to date.
    if (other) dispatch(SceneEvent::CHANGE);
}

void ToggleGroup::button_onChange(Event& event) {
    if (_changing) return;
    for (int i = 0; i < size(); ++i) {
        // if the selected button was switched off, select it again, because one button must be selected
        if (at(i) == event.target()) return setSelectedIndex(at(i)->isSelected() ? i : _selected);
    }
}

}
