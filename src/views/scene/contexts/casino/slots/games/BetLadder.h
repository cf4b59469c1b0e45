#pragma once
#include "base/Value.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace dunmire {

/// The bets per line that a machine offers, from its smallest to its highest.
std::vector<int64_t> onlineBetLadder(int64_t maxBet);
/// The bets per line of a quest machine: eight steps, of which several are equal if maxBet is low.
std::vector<int64_t> questBetLadder(int64_t maxBet);
/// The bets per line of a room whose machine lists none: `first`, then steps up to maxBet, `count` in all at
/// most. The control bar of a VIP room takes maxBet as `first`.
std::vector<int64_t> roomBetLadder(int64_t maxBet, int count, int64_t first);

/// Returns the index of the next bet: `wanted`, wrapped round at both ends. If the machine's own `bet` is lower
/// than the present step, the way up leads to the first step above `bet`.
int nextBetStep(const std::vector<int64_t>& ladder, int present, int wanted, int64_t bet);

/// The player's coins, and the limits of the stake.
struct Purse {
    double coins = 0;
    int64_t minBet = 100, maxBet = 0;
    int maxLines = 1;
    int64_t bet = 0; ///< present bet per line
    Value steps;     ///< rows "0", "1" ...: up to "upto" bets rise by "value"
};
struct Stake {
    int line;
    int64_t bet;
};
/// The highest stake that the coins pay for; empty if the stake should stay as it is.
std::optional<Stake> affordableStake(const Purse& purse);

}
