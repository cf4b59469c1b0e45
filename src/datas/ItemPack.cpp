/*
 * Adds up what a product gives, by running each part of a pack, or the single product itself,
 * through one switch over the types. The product's own VIP points are added last in both cases.
 */
#include "datas/ItemPack.h"

#include "base/Loose.h"

namespace dunmire {

ItemPack::ItemPack(GameServices& services, StoreSetting product, const StoreCoin& getStoreCoin)
    : _product(std::move(product)) {
    if (_product.type() == StoreSetting::TYPE_PACK) {
        // the pack's own VIP points count; those of its contents are ignored
        for (const Value& id : _product.getPackage().items()) {
            const StoreSetting part = StoreSetting::getById(services, toText(id));
            add(part.type(), part.value(), getStoreCoin);
        }
    } else {
        add(_product.type(), _product.value(), getStoreCoin);
    }
    add(StoreSetting::TYPE_VP_POINT, _product.vipPoints(), getStoreCoin);
}

void ItemPack::add(int type, double value, const StoreCoin& getStoreCoin) {
    constexpr double MILLION = 1e6;
    switch (type) {
    case StoreSetting::TYPE_COIN:
    // These units depend on the player's level, whereas features below give fixed millions: a
    // value of 2 is 2,000,000 coins.
    case StoreSetting::TYPE_PREMIUM_DAILY: coins += getStoreCoin(value); break;
    case StoreSetting::TYPE_ROTARY: ++rotary; break;
    case StoreSetting::TYPE_FEATURES: coins += value * MILLION; break;
    case StoreSetting::TYPE_VP_POINT: vp_points += toInt32(value); break;
    case StoreSetting::TYPE_JP_ITEM: jp_items.push_back(toInt32(value)); break;
    // A pack inside a pack ends here and adds nothing.
    default: break;
    }
}

}
