#pragma once
#include "views/scene/contexts/menu/MenuScreen.h"

namespace dunmire {

class Sprite;
class StoreSetting;

/// The store: coins are bought here, and the hourly bonus is collected.
class AppStoreContext : public StoreScreen {
public:
    AppStoreContext();
    bool hasPurchased() const override { return _hasPurchased; }

protected:
    void onCreated() override;
    void onOpened() override;

private:
    Sprite& addProduct(Sprite& to, const StoreSetting& product, const char* layout);
    void showPrices();
    void buy(const std::string& id);
    void showHourlyBonus();
    void collectHourlyBonus();
    bool _hasPurchased = false;
};

}
