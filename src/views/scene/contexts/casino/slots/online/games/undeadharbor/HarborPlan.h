#pragma once
#include <vector>

namespace dunmire {

class Random;

/// The signs behind the barrels of the harbour. A sign is the index of a prize, from the smallest. A prize is
/// won as soon as its sign has been found NEEDED times.
namespace HarborPlan {

constexpr int NEEDED[] = {3, 3, 4, 5};
constexpr int PRIZES = 4;

/// The signs in the order in which they are found, whichever barrels are opened. The last sign completes the
/// winner, and a greater prize lacks one.
std::vector<int> found(int winner, Random& random);
/// The signs behind the barrels that stay closed, so that each prize is on the board equally often.
std::vector<int> left(const std::vector<int>& found, int barrels, Random& random);

/// How many windows play this number of free spins: as many as belong to the number that was won, or the first
/// that divides it.
int windows(int spins, const std::vector<int>& won, const std::vector<int>& windows);

}

}
