#pragma once
#include "base/Value.h"

namespace dunmire {

class Random;

/// Scatters that say how many free spins they are worth: their last digit. Golden ones turn into wilds for
/// those spins. Only the server's windows hold them; the rules know one scatter, and what all are worth
/// together.
namespace CountingScatters {
constexpr int SCATTER = 10, GOLDEN_SCATTER = 11;     ///< as the rules and the reels' pictures know them
constexpr int SCATTER_ID = 20, SCATTER_GOLD_ID = 30; ///< what lies above is one

constexpr bool isOne(int id) { return id > SCATTER_ID; }
constexpr bool isGolden(int id) { return id > SCATTER_GOLD_ID; }
constexpr int worth(int id) { return isOne(id) ? id % 10 : 0; }
constexpr int picture(int id) { return isGolden(id) ? GOLDEN_SCATTER : isOne(id) ? SCATTER : id; }

/// Gives each scatter of a window its number, by weights from 1 on. In percent: how many are golden.
void number(Value window, const Value& weights, double golden, Random& random);
int worthOfAll(const Value& window);
Value golden(const Value& window); ///< their cells
/// The window as the rules know it.
Value plain(const Value& window);
}

}
