#pragma once
#include "base/Value.h"

#include <string>
#include <vector>

namespace dunmire {

class GameServices;

/// Something that is sold: a row of the table "store". Where no row was found it is empty, see isExists().
class StoreSetting {
public:
    // what the number in "value" is, see ItemPack
    static constexpr int TYPE_COIN = 1, TYPE_ROTARY = 4, TYPE_FEATURES = 5, TYPE_VP_POINT = 6, TYPE_JP_ITEM = 7,
                         TYPE_PREMIUM_DAILY = 8, TYPE_PACK = 99;
    // places in the catalogue; offers begin behind OFFER, deals are found by their id
    static constexpr int WHEEL_OF_FORTUNE = 101, FEATURE = 102, OFFER = 800, DEAL = 800;

    explicit StoreSetting(Value row = {}) : _row(std::move(row)) {}
    static StoreSetting getById(GameServices& services, std::string_view id);
    static StoreSetting getByIndex(GameServices& services, int index);
    /// By their index.
    static std::vector<StoreSetting> getAll(GameServices& services);

    bool isExists() const { return _row.isObject(); }
    int index() const;
    std::string id() const; ///< the same as at the device's store
    int type() const;
    double value() const;
    double free() const; ///< what comes on top, as a share: 0.5 is "50%"
    double usd() const;
    int vipPoints() const;
    /// The ids of what is in a pack; of a deal an object that names one product for each button.
    const Value& getPackage() const { return _row["package"]; }

private:
    Value _row;
};

}
