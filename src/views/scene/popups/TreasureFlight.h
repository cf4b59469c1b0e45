#pragma once
#include <vector>

namespace dunmire {

/// Jackpot items that were bought rise on a dark screen and fly into the collection. Meanwhile no other popup
/// of the game opens.
void flyToCollections(const std::vector<int>& jackpotItems);

}
