#pragma once
#include "datas/SlotSetting.h"
#include "simulation/BonusDraw.h"

namespace dunmire {

/// Makes up what a server sends for a machine's bonus game; the live server draws from it too. In live play the
/// bonus games show such values on what the player has not picked.
class TestBonusGameResult : public Object {
public:
    using Values = BonusDraw::Values;

    explicit TestBonusGameResult(Ref<SlotSetting> setting);
    /// Fills the coin plan of machine 238 again.
    void reset();

    /// The list for a bonus of so many symbols. Machines without a rule get count values from 1 to 99.
    Values getBonusArgs(int count);
    /// Values for what was not picked. Quest machines show what might have been: one of the best, unless the
    /// player had that.
    Values getBonusOtherArgs(int count, double myScore, int otherCount);

    static bool hasScatterBonus(int slotId);
    /// The value of a scatter feature: a number, or a list. None when the machine has no such feature.
    Value getScatterArgs(int count);

    // What two bonus games ask for by themselves.
    double getVoodooOneRound(double totalScore, int count, int roundIndex);
    Values getChristmas2(int count) { return getBonusArgs(count); }

private:
    BonusDraw draw(int count);
    Values getOtherBonusArgs(int count);

    Ref<SlotSetting> _setting;
    Value _coinPlan;
};

}
