#pragma once
#include "server/Casino.h"
#include "simulation/MachineRules.h"

namespace dunmire::server {

/// A bonus game that waits for its end: the state's "bonus". A point of its score is worth the unit.
struct BonusStake {
    double bet;
    int line;
    double unit;
};
void openBonus(Value state, const Value& list, const BonusStake& stake);

/// The meter of a machine that has one in the place of bonus symbols; a new one is empty.
Value meterOf(Value state);

/// Pays the score that the client has reached. Games of skill can end with less than the list holds; more than
/// that is not believed.
void endBonus(const Call& call, SlotSetting& machine, Value state, double score);

}
