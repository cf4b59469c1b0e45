#pragma once
#include "base/Object.h"
#include "datas/StoreSetting.h"

#include <functional>
#include <vector>

namespace dunmire {

/// The contents of a product of the store. The client shows and credits them; the server credits the same.
class ItemPack : public Object {
public:
    /// Converts units of the store into coins at the player's present level.
    using StoreCoin = std::function<double(double units)>;

    ItemPack() = default;
    ItemPack(GameServices& services, StoreSetting product, const StoreCoin& getStoreCoin);

    const StoreSetting& product() const { return _product; }

    double coins = 0;
    int rotary = 0;    ///< spins of the bonus wheel
    int vp_points = 0; ///< VIP points
    std::vector<int> jp_items;

private:
    void add(int type, double value, const StoreCoin& getStoreCoin);
    StoreSetting _product;
};

}
