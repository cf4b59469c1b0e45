#pragma once
#include "views/scene/display/slot/module/BaseSlotGameModule.h"

#include <cstdint>
#include <optional>

namespace dunmire {

// The widgets of a VIP room that show and change bet, lines and number of machines.

/// "totalBetText": bet times lines, in whole millions when there are any.
class TotalBetModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
};

/// "totalBetText" is what a spin costs on all machines. "totalBetButton" opens the menu "betSelect" with total
/// bets for one machine, whose elements are named "bet_" and the bet in millions.
class VipTotalBetModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
    void close() override;

private:
    void mark(const std::string& name);
    std::optional<ModuleMenu> _menu;
};

/// "betText", and "betAddButton" and "betReduceButton", which step through the machine's bets. A step starts
/// from this widget's last bet, even if another bet was set elsewhere.
class BetModule : public BaseSlotGameModule {
public:
    int betCount = 3; ///< number of bets, if the machine has none of its own

    void init(VipSlotGame& room) override;
    void setBetArray();
    const std::vector<int64_t>& betArray() const { return _betArray; }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void step(int by);
    std::vector<int64_t> _betArray;
    int _betIndex = 0;
};

/// "lineText" shows the number of lines, "lineRButton" and "lineLButton" change it.
class LinesModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;

private:
    void step(int by);
};

/// "slotText" is the number of machines, "slotButton" opens the menu "slotSelect" with "slot_1" to "slot_4". On
/// "slot_2" lies the lock "slotLock_2" until the player's VIP level is high enough; a touch on it chooses
/// nothing.
class VipSlotButtonModule : public BaseSlotGameModule {
public:
    static constexpr int VIP_LEVEL = 5;
    void init(VipSlotGame& room) override;
    void close() override;

private:
    std::optional<ModuleMenu> _menu;
};

}
