#include "server/Bonus.h"

#include "base/Log.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"
#include "server/FreeSpins.h"
#include "server/Standings.h"
#include "simulation/FreeSpinWilds.h"
#include "utils/ArrayUtil.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

BonusWorth worthOf(SlotSetting& machine, const Value& list) {
    auto at = [&list](int i) { return list[i].number(); };
    auto scatterSpins = [](double count) {
        return BonusWorth{.spins = Value::object({{"count", count}, {"scatter", true}})};
    };
    // the plain bonus game knows nothing but sums
    switch (machine.bonusClass().empty() ? 0 : machine.id()) {
    case SlotId::CHRISTMAS2: {
        BonusWorth worth = scatterSpins(ArrayUtil::sum(list) - at(0));
        worth.spins.set("wilds", FreeSpinWilds::promised(machine, list));
        return worth;
    }
    case SlotId::RAGNAROK: {
        BonusWorth worth = scatterSpins(machine.bonusPayout()["freespin"][int(at(0))].number());
        worth.spins.set("args2", at(0) + 1);
        worth.spins.set("wilds", FreeSpinWilds::promised(machine, list));
        return worth;
    }
    case SlotId::AMUSEMENT_PARK:
        if (at(0) == 1) return {.spins = Value::object({{"count", at(1)}})};
        return {.score = at(1)};
    case SlotId::CHINESE_ZOMBIE2: {
        BonusWorth worth = scatterSpins(at(0));
        worth.spins.set("times", at(1));
        worth.spins.set("args2", at(1));
        return worth;
    }
    case SlotId::NIGHTMARE: {
        BonusWorth worth = scatterSpins(at(0));
        const Value strip = machine.bonusPayout()["reels"][int(at(1))];
        worth.spins.set("reels", Value::list(std::vector<Value>(size_t(machine.cols()), strip)));
        return worth;
    }
    default: return {.score = ArrayUtil::sum(list)};
    }
}

void openBonus(Value state, const Value& list, const BonusStake& stake) {
    state.set("bonus",
              Value::object(
                  {{"list", list.clone()}, {"bet", stake.bet}, {"line", stake.line}, {"unit", stake.unit}}));
}

Value meterOf(Value state) {
    constexpr int COMPLETE = 100, COLLECTED_SYMBOL = 9;
    if (!state["meter"].isObject())
        state.set(
            "meter",
            Value::object({{"item", COLLECTED_SYMBOL}, {"complete", COMPLETE}, {"current", 0}, {"bet", 0}}));
    return state["meter"];
}

void endBonus(const Call& call, SlotSetting& machine, Value state, double score) {
    const Value bonus = state["bonus"];
    BonusWorth worth = worthOf(machine, bonus["list"]);
    if (score > worth.score)
        logWarning(fmt::format("machine {}: a bonus score of {} where {} is the most", machine.id(), score,
                               worth.score));
    const double win = std::clamp(std::floor(score), 0.0, worth.score) * bonus.get<double>("unit");
    const auto bet = bonus.get<int64_t>("bet");
    const int line = bonus.get<int>("line");
    state.remove("bonus");

    call.player.addCoins(win);
    countForStandings(call, 0, win);
    const auto result = make<SpinResult>(bet, line, Value::object({{"win", win}}));
    call.player.countMissions([&](MissionRules& missions) { missions.countBonus(win, *result, &machine); });
    if (worth.spins.isNone()) return;
    // for who comes back to these free spins
    if (worth.spins.has("args2")) state.set("args2", worth.spins["args2"]);
    worth.spins.set("bet", bet);
    worth.spins.set("line", line);
    FreeSpins(state).grant(worth.spins);
}

}
