#pragma once
#include "views/scene/display/topbanner/BaseButton.h"

namespace dunmire {

class SwitchButton;

/// What a switch turns on and off. All of them stand in one table, in SwitchButton.cpp.
struct BarSwitch {
    const char* name; ///< of its class, as layouts write it
    int toolTip;
    bool (*isOn)();
    void (*onTap)(SwitchButton& button);
};

/// A button with two faces.
class SwitchButton : public BaseButton {
public:
    explicit SwitchButton(const BarSwitch& its) : _switch(its) {}

    bool isOpen() const { return _isOpen; } ///< on
    void setIsOpen(bool value);

    std::string openTexture, closeTexture; ///< names; layouts set them with a "_" in front

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void appear() override { setIsOpen(_switch.isOn()); }
    void onTap() override { _switch.onTap(*this); }
    std::string toolTip() const override;

private:
    bool _isOpen = false;
    const BarSwitch& _switch;
};

void registerSwitchButtons(ClassRegistry& registry);

}
