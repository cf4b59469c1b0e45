#pragma once
#include <vector>

namespace dunmire {

/// Jackpot items that were bought rise on a dark screen and fly into the collection. No game popup comes in
/// between.
void flyToCollections(const std::vector<int>& jackpotItems);

}
