#pragma once
#include "server/Casino.h"
#include "simulation/MachineRules.h"

namespace dunmire::server {

/// A bonus game that has not ended: the state's "bonus". One point of the score is worth `unit` coins.
struct BonusStake {
    double bet;
    int line;
    double unit;
    int symbols = 0; ///< number of symbols that have won the game; 0 for a full meter
};
void openBonus(Value state, const Value& list, const BonusStake& stake);

/// The meter of a machine that has a meter instead of bonus symbols. It is created on first use.
Value meterOf(Value state);

/// Ends the bonus game and pays the score that the client reports. In games of skill the score can be lower
/// than the sum of the list. A higher score is reduced to that sum.
void endBonus(const Call& call, SlotSetting& machine, Value state, double score);

}
