/*
 * Keeps a pending bonus game inside the machine's state and later turns the client's score into
 * coins. openBonus stores the prize list with the stake, and endBonus values that list, pays, and
 * removes the entry. The win then goes to standings, quest and missions before any free spins are
 * granted.
 */
#include "server/Bonus.h"

#include "base/Log.h"
#include "server/FreeSpins.h"
#include "server/Quests.h"
#include "server/Standings.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

void openBonus(Value state, const Value& list, const BonusStake& stake) {
    // The list is cloned, so later changes to the caller's list can't alter what the pending game
    // is worth.
    state.set("bonus", Value::object({{"list", list.clone()},
                                      {"bet", stake.bet},
                                      {"line", stake.line},
                                      {"unit", stake.unit},
                                      {"symbols", stake.symbols}}));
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
        logWarning(
            fmt::format("machine {}: the bonus score {} is limited to {}", machine.id(), score, worth.score));
    // Fractions are dropped before the limit applies: a score of 12.7 with a worth of 10 and a
    // unit of 50 pays 500, and a negative score pays 0.
    const double win = std::clamp(std::floor(score), 0.0, worth.score) * bonus.get<double>("unit");
    const auto bet = bonus.get<int64_t>("bet");
    const int line = bonus.get<int>("line");
    state.remove("bonus");

    call.player.addCoins(win);
    countForStandings(call, 0, win);
    countBonusForQuest(state, win);
    const auto result = make<SpinResult>(bet, line, Value::object({{"win", win}}));
    call.player.countMissions([&](MissionRules& missions) { missions.countBonus(win, *result, &machine); });
    if (worth.spins.isNone()) return;
    // stored for a player who leaves the machine and comes back during these free spins
    if (worth.spins.has("args2")) state.set("args2", worth.spins["args2"]);
    // Free spins won here run at the bet and line stored when the bonus opened.
    worth.spins.set("bet", bet);
    worth.spins.set("line", line);
    FreeSpins(state).grant(worth.spins);
}

}
