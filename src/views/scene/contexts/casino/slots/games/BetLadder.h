#pragma once
#include "base/Value.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace dunmire {

/// The bets per line that a machine offers, from its smallest to its highest.
std::vector<int64_t> onlineBetLadder(int64_t maxBet);
/// Quest machines have few steps, and equal ones stay.
std::vector<int64_t> questBetLadder(int64_t maxBet);
/// For rooms whose machine has no bets of its own: the first one, and then about so many in all that rise to
/// the highest. The control bar of a VIP room begins with the highest bet itself.
std::vector<int64_t> roomBetLadder(int64_t maxBet, int count, int64_t first);

/// Where a step up or down leads from the present one. It goes round at both ends; when the machine itself has
/// set a lower bet meanwhile, the next step is the first above that bet.
int nextBetStep(const std::vector<int64_t>& ladder, int present, int wanted, int64_t bet);

/// What a player has, and between which limits he can play.
struct Purse {
    double coins = 0;
    int64_t minBet = 100, maxBet = 0;
    int maxLines = 1;
    int64_t bet = 0; ///< at present
    Value steps;     ///< rows "0", "1" ...: up to "upto" bets rise by "value"
};
struct Stake {
    int line;
    int64_t bet;
};
/// The highest stake that the coins pay for; none when nothing should change.
std::optional<Stake> affordableStake(const Purse& purse);

}
