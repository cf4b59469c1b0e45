#pragma once
#include "base/Value.h"

#include <cstdint>
#include <span>

namespace dunmire {

class SpinResult;

/// Rules of VIP rooms that need no screen. The client and the server both use them.
namespace RoomRules {

constexpr double USUAL_STAKE = 30'000'000; ///< total bet of one machine

/// Number of free spins for a number of scatters on one machine.
int freeSpins(int scatters);

/// The highest bet level that is not above the value, or the lowest level. `levels` is in ascending order; if
/// it is empty, the value itself.
int64_t betLevel(const Value& levels, double value);
/// Position of a bet in the list of levels, from 0; -1 if the list lacks it.
int levelOf(const Value& levels, double bet);

/// What a spin costs on one machine when the player enters: the room's usual stake or, if the player's coins
/// don't pay ten rounds of it, a tenth of the coins. The bet levels round it down.
double openingStake(double coins);

/// True if the bet level can win the jackpot of that many symbols. Level 0 can win the jackpot of three symbols
/// only, level 1 also that of four.
bool reachesJackpot(int symbols, int level);

/// Bingo halls have a jackpot for each bet level and number of machines. The result is its number from 1, or 0
/// for no level.
int jackpotPlace(int levels, int machines, int level);

/// Sum of the wins of all machines in an answer.
double totalWin(const Value& wins);

/// The result of a round on all machines of a room.
struct Outcome {
    double win = 0;
    int freeSpins = 0;
    /// The best win on any machine, as a type of BingoData: a line win, free spins or a jackpot; 0: no win. All
    /// other types count as a line win.
    int type = 0;
    double jackpot = 0; ///< jackpot of the machine that has won it, in coins
    int jackpotSymbols = 0;
};
/// Combines the results of all machines. Machines without a result are skipped.
Outcome judge(std::span<const Ref<SpinResult>> results);

}

}
