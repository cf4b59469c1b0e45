#pragma once
#include "views/scene/display/slot/module/BaseSlotGameModule.h"

#include <cstdint>
#include <optional>

namespace dunmire {

// The widgets of a VIP room that show and change what is played for.

/// "totalBetText": bet times lines, in whole millions when there are any.
class TotalBetModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
};

/// "totalBetText" is what a spin costs on all machines. "totalBetButton" opens the menu "betSelect" of what one
/// machine may cost: marks and elements are called "bet_" and the millions.
class VipTotalBetModule : public BaseSlotGameModule {
public:
    void init(VipSlotGame& room) override;
    void close() override;

private:
    void mark(const std::string& name);
    std::optional<ModuleMenu> _menu;
};

/// "betText", and "betAddButton" and "betReduceButton", which step through the machine's bets. It steps from
/// where it was last, whatever bet was set elsewhere.
class BetModule : public BaseSlotGameModule {
public:
    int betCount = 3; ///< steps, when the machine has no bets of its own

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

/// "lineText", "lineRButton" and "lineLButton".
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
