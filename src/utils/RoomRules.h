#pragma once
#include "base/Value.h"

#include <cstdint>
#include <span>

namespace dunmire {

class SpinResult;

/// What a VIP room decides without its screen. The server counts by the same rules.
namespace RoomRules {

/// The free spins for so many scatters on one machine.
int freeSpins(int scatters);

/// The highest of the ascending levels that is not above the value, or else the lowest. Without levels the
/// value itself.
int64_t betLevel(const Value& levels, double value);
/// Where a bet stands among the levels, from 0; -1 when it is none of them.
int levelOf(const Value& levels, double bet);

/// A low bet does not reach the great jackpots: the first level only that of three symbols, the second that of
/// four as well.
bool reachesJackpot(int symbols, int level);

/// Bingo halls have a jackpot for each bet level and number of machines. Counts from 1; 0 for no level.
int jackpotPlace(int levels, int machines, int level);

/// What the machines of an answer have won together.
double totalWin(const Value& wins);

/// What a round comes to when all machines rest.
struct Outcome {
    double win = 0;
    int freeSpins = 0;
    /// The greatest thing on any machine, as a type of BingoData: a line win, free spins or a jackpot; 0 for
    /// nothing. Whatever else a machine may show counts as a line win.
    int type = 0;
    double jackpot = 0; ///< what its machine has won
    int jackpotSymbols = 0;
};
/// A machine without a result is passed over.
Outcome judge(std::span<const Ref<SpinResult>> results);

}

}
