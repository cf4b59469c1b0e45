#pragma once
#include "base/Value.h"

#include <string>
#include <vector>

namespace dunmire {

class GameServices;

/// A product: a row of the table "store". Empty if the table lacks the row, see isExists().
class StoreSetting {
public:
    // types of the number in the column "value", see ItemPack
    static constexpr int TYPE_COIN = 1, TYPE_ROTARY = 4, TYPE_FEATURES = 5, TYPE_VP_POINT = 6, TYPE_JP_ITEM = 7,
                         TYPE_PREMIUM_DAILY = 8, TYPE_PACK = 99;
    // numbers of products in the table; offers follow after OFFER, deals are found by their id
    static constexpr int WHEEL_OF_FORTUNE = 101, FEATURE = 102, OFFER = 800, DEAL = 800;

    explicit StoreSetting(Value row = {}) : _row(std::move(row)) {}
    static StoreSetting getById(GameServices& services, std::string_view id);
    static StoreSetting getByIndex(GameServices& services, int index);
    /// All products, in the order of their numbers.
    static std::vector<StoreSetting> getAll(GameServices& services);

    bool isExists() const { return _row.isObject(); }
    int index() const;
    std::string id() const; ///< id of the product, also at the device's store
    int type() const;
    double value() const;
    double free() const; ///< bonus on top, as a fraction: 0.5 is shown as "50%"
    double usd() const;
    int vipPoints() const;
    /// A pack: the ids of the products in it. A deal: an object that names one product for each button.
    const Value& getPackage() const { return _row["package"]; }

private:
    Value _row;
};

}
