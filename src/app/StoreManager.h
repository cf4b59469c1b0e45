#pragma once
#include "base/Event.h"

#include <functional>
#include <string>

namespace dunmire {

class ItemPack;

/// Selling, for every screen that has something to sell: buys products of the table "store", and hands over
/// what was bought.
///
///     Qel::storeManager().buyProduct(StoreSetting::WHEEL_OF_FORTUNE, [](const ItemPack& pack) { ... });
///
/// There is one pair of callbacks: the next purchase that ends, well or not, calls those of the latest buyer.
/// They say that it is over; what the player gets needs no help from the buyer, and comes also when a purchase
/// of an earlier session is found.
class StoreManager : public Object {
public:
    using OnComplete = std::function<void(const ItemPack& pack)>;
    using OnFailed = std::function<void()>;
    /// By its number in the catalogue.
    void buyProduct(int index, OnComplete onComplete = {}, OnFailed onFailed = {});
    void buyProductById(const std::string& id, OnComplete onComplete = {}, OnFailed onFailed = {});

    /// Hands over what the server has verified.
    void fulfillOrder(Ref<ItemPack> pack);

    /// Sets the device's store up with the whole catalogue, unless it is.
    void connect();
    bool isConnected() const;
    /// Listens to how purchases end.
    void init();

private:
    void store_onSuccess(Event& event);
    void store_onError(Event& event);
    OnComplete _onComplete;
    OnFailed _onFailed;
};

}
