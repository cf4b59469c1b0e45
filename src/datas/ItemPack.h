#pragma once
#include "base/Object.h"

#include <vector>

namespace dunmire {

/// What a product of the store grants.
class ItemPack : public Object {
public:
    double coins = 0;
    int rotary = 0;    ///< spins of the bonus wheel
    int vp_points = 0; ///< VIP points
    std::vector<int> jp_items;
};

}
