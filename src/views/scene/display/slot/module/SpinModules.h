#pragma once
#include "views/scene/display/slot/module/BaseSlotGameModule.h"

#include <optional>

namespace dunmire {

class TouchEvent;

// The widgets of a VIP room that start and stop spins, and those that tell what they have won.

/// "spinButton" spins.
class SpinButtonModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;

protected:
    virtual const char* buttonName() const { return "spinButton"; }
    virtual void button_onTriggered();
};

/// "betMaxButton" spins for as much as the player can pay.
class MaxBetButtonModule : public SpinButtonModule {
public:
    void betMax();

protected:
    const char* buttonName() const override { return "betMaxButton"; }
    void button_onTriggered() override;
};

/// "spinButton" spins, or stops the reels when they turn. Held for a second it opens the menu "autoSelect" of
/// automatic spins: "auto_10" is ten of them, "auto_0" as many as the coins last. While they run
/// "autoStopButton" shows how many are left, otherwise "stopButton" takes the place of the spin button.
class SpinAndAutoButton : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
    void close() override;
    int spinCount() const { return _spinCount; } ///< automatic spins left; 0 without a limit

private:
    void spinButton_onTouch(TouchEvent& touch);
    void openMenu();
    void pressSpin();
    void pressStop();
    void key_onSpace();
    void bus_onSpin();
    void showReady();
    void show(const char* name, bool visible);

    int _spinCount = 0;
    bool _isArmed = true; ///< false while the menu is open: the touch that has opened it must not spin, too
    Scope::Id _delayShowAutoSelect = 0;
    std::optional<ModuleMenu> _menu;
};

/// "autoButton" begins automatic spins, "stopButton" ends them.
class AutoButtonModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
};

/// A touch anywhere on this widget opens the pay table. Its button is "paytableButton".
class PayTableButtonModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
    void dispose() override;
};

/// "winText" is what the last round has paid.
class WinTextModule : public BaseSlotGameModule {
public:
    std::string dollarSign = "$";
    void init(VipSlotGame& room) override;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

/// "totalwinText" is what the free spins have won so far. It replaces the WinTextModule during free spins.
class TotalWinTextModule : public BaseSlotGameModule {
public:
    TotalWinTextModule() { setVisible(false); }
    void init(VipSlotGame& room) override;
};

}
