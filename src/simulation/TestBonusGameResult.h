#pragma once
#include "datas/SlotSetting.h"
#include "simulation/BonusDraw.h"

namespace dunmire {

/// Generates the values of bonus games. The live server uses it too. During online play the client uses it to
/// show values for items that the player has not picked.
class TestBonusGameResult : public Object {
public:
    using Values = BonusDraw::Values;

    explicit TestBonusGameResult(Ref<SlotSetting> setting);
    /// Prepares new bonus games for machine 238.
    void reset();

    /// The list for a bonus game that `count` symbols have started. Default: `count` values from 1 to 99.
    Values getBonusArgs(int count);
    /// Values for items that the player has not picked. On quest machines one of the best prizes is among them,
    /// unless the player has won it.
    Values getBonusOtherArgs(int count, double myScore, int otherCount);

    static bool hasScatterBonus(int slotId);
    /// The value of the scatters' feature: a number or a list. None if the machine has no such feature.
    Value getScatterArgs(int count);

    // Values that two bonus games request directly.
    double getVoodooOneRound(double totalScore, int count, int roundIndex);
    Values getChristmas2(int count) { return getBonusArgs(count); }

private:
    BonusDraw draw(int count);
    Values getOtherBonusArgs(int count);

    Ref<SlotSetting> _setting;
    Value _coinPlan;
};

}
