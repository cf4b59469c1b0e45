#pragma once
#include "server/Casino.h"

namespace dunmire::server {

/// What the list of a bonus game is worth. Almost every game pays the sum of it, for each coin bet on a line;
/// a few give free spins instead.
struct BonusWorth {
    double score = 0;
    Value spins = {}; ///< a block of FreeSpins without its bet
};
BonusWorth worthOf(SlotSetting& machine, const Value& list);

/// A bonus game that waits for its end: the state's "bonus". A point of its score is worth the unit.
struct BonusStake {
    double bet;
    int line;
    double unit;
};
void openBonus(Value state, const Value& list, const BonusStake& stake);

/// Machine 222 has a meter in the place of bonus symbols; a new one is empty.
Value meterOf(Value state);

/// Pays the score that the client has reached. Games of skill can end with less than the list holds; more than
/// that is not believed.
void endBonus(const Call& call, SlotSetting& machine, Value state, double score);

}
