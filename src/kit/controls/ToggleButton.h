#pragma once
#include "kit/controls/Button.h"

namespace dunmire::kit {

/// A button that changes between selected and not selected with each tap. Dispatches "change".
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

/// A toggle button of a ToggleGroup, in which only one is selected at a time.
class Radio : public ToggleButton {
public:
    using ToggleButton::ToggleButton;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void triggered() override;
};

}
