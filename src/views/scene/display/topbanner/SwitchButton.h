#pragma once
#include "views/scene/display/topbanner/BaseButton.h"

namespace dunmire {

class SwitchButton;

/// What a switch turns on and off. The table of all switches is in SwitchButton.cpp.
struct BarSwitch {
    const char* name; ///< name of its class in layouts
    int toolTip;
    bool (*isOn)();
    void (*onTap)(SwitchButton& button);
};

/// A button that shows whether something is on or off.
class SwitchButton : public BaseButton {
public:
    explicit SwitchButton(const BarSwitch& its) : _switch(its) {}

    bool isOpen() const { return _isOpen; } ///< true if the switch is on
    void setIsOpen(bool value);

    std::string openTexture, closeTexture; ///< names of textures; layouts set them with a "_" in front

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
