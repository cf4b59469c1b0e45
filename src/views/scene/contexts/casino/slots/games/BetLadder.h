#pragma once
#include <cstdint>
#include <vector>

namespace dunmire {

/// The bets per line that a machine offers, from its smallest to its highest.
std::vector<int64_t> onlineBetLadder(int64_t maxBet);
/// Quest machines have few steps, and equal ones stay.
std::vector<int64_t> questBetLadder(int64_t maxBet);

/// Where a step up or down leads from the present one. It goes round at both ends; when the machine itself has
/// set a lower bet meanwhile, the next step is the first above that bet.
int nextBetStep(const std::vector<int64_t>& ladder, int present, int wanted, int64_t bet);

}
