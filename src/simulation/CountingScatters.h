#pragma once
#include "base/Value.h"

namespace dunmire {

class Random;

/// Scatters that show how many free spins they give, in their last digit. Golden scatters also turn into wilds
/// during the free spins. Only the server's windows contain these numbered scatters; BingoHandler gets plain
/// scatters, and the sum of their free spins.
namespace CountingScatters {
constexpr int SCATTER = 10, GOLDEN_SCATTER = 11;     ///< plain icons, for BingoHandler and the reels' pictures
constexpr int SCATTER_ID = 20, SCATTER_GOLD_ID = 30; ///< numbered icons are above these values

constexpr bool isOne(int id) { return id > SCATTER_ID; }
constexpr bool isGolden(int id) { return id > SCATTER_GOLD_ID; }
constexpr int worth(int id) { return isOne(id) ? id % 10 : 0; }
constexpr int picture(int id) { return isGolden(id) ? GOLDEN_SCATTER : isOne(id) ? SCATTER : id; }

/// Numbers the scatters of a window. `weights` belong to the numbers from 1 on; `golden` is the percentage of
/// golden scatters.
void number(Value window, const Value& weights, double golden, Random& random);
int worthOfAll(const Value& window);
Value golden(const Value& window); ///< cells of the golden scatters
/// The window with plain scatters in place of the numbered ones.
Value plain(const Value& window);
}

}
