#pragma once
#include <vector>

namespace dunmire {

class Random;

/// What stands behind the barrels of the harbour: prizes from 0, the smallest. As soon as a prize has been
/// found as often as it needs, it is won.
namespace HarborPlan {

constexpr int NEEDED[] = {3, 3, 4, 5};
constexpr int PRIZES = 4;

/// In the order in which they are found, whatever barrel is opened. The winner is complete with the last one,
/// and a great prize is missed by one.
std::vector<int> found(int winner, Random& random);
/// Behind the others, so that each prize stands as often on the board.
std::vector<int> left(const std::vector<int>& found, int barrels, Random& random);

/// How many windows play so many free spins: as the number that was won says, or the first that comes out even.
int windows(int spins, const std::vector<int>& won, const std::vector<int>& windows);

}

}
