/*
 * Supplies the values of bonus games for one machine. Requests for bonus lists or for the feature
 * look up the machine's record in MachineRules and, if it holds a function, call it with a fresh
 * BonusDraw from draw(). Otherwise bonus requests fall back to random numbers and the feature
 * request to an empty value. The draws share one coin plan, which reset() renews.
 */
#include "simulation/TestBonusGameResult.h"

#include "datas/GameServices.h"
#include "simulation/MachineRules.h"

namespace dunmire {

using Values = BonusDraw::Values;

TestBonusGameResult::TestBonusGameResult(Ref<SlotSetting> setting) : _setting(std::move(setting)) { reset(); }

void TestBonusGameResult::reset() { _coinPlan = _setting->bonusPayout()["coinResult"].clone(); }

BonusDraw TestBonusGameResult::draw(int count) {
    BonusDraw draw = BonusDraw::of(*_setting, count);
    draw.coinPlan = _coinPlan;
    return draw;
}

Values TestBonusGameResult::getBonusArgs(int count) {
    const auto bonus = MachineRules::of(_setting->id()).bonus;
    if (!bonus) return getOtherBonusArgs(count);
    BonusDraw draw = this->draw(count);
    return bonus(draw);
}

Values TestBonusGameResult::getOtherBonusArgs(int count) {
    Values list;
    for (int i = 0; i < count; ++i) list.push_back(double(_setting->services().random().range(1, 99)));
    return list;
}

Values TestBonusGameResult::getBonusOtherArgs(int count, double myScore, int otherCount) {
    const auto missed = MachineRules::of(_setting->id()).missed;
    if (!missed) return getOtherBonusArgs(count);
    BonusDraw draw = this->draw(count);
    return missed(draw, myScore, otherCount);
}

bool TestBonusGameResult::hasScatterBonus(int slotId) { return MachineRules::of(slotId).feature; }

Value TestBonusGameResult::getScatterArgs(int count) {
    const auto feature = MachineRules::of(_setting->id()).feature;
    if (!feature) return {};
    BonusDraw draw = this->draw(count);
    // Feature functions read their tables from `payout`, so the scatters' table must replace that
    // of the bonus game before the call.
    draw.payout = _setting->scatterBonus();
    return feature(draw);
}

double TestBonusGameResult::getVoodooOneRound(double totalScore, int count, int roundIndex) {
    return draw(count).getVoodooOneRound(totalScore, roundIndex);
}

}
