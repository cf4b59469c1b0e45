#pragma once
#include "kit/controls/Button.h"

namespace dunmire::kit {

/// A button that stays pressed until it is pressed again. Dispatches "change".
class ToggleButton : public Button {
public:
    using Button::Button;
    bool isSelected() const { return _selected; }
    virtual void setSelected(bool value);
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void triggered() override;
    bool looksSelected() const override { return _selected; }

private:
    bool _selected = false;
};

/// One of several of which only one is selected at a time; a ToggleGroup sees to that.
class Radio : public ToggleButton {
public:
    using ToggleButton::ToggleButton;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void triggered() override;
};

}
