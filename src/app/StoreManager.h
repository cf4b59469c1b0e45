#pragma once
#include "base/Event.h"

#include <functional>
#include <string>
#include <vector>

namespace dunmire {

class ItemPack;

/// Selling, for every screen that has something to sell: buys products of the table "store", and hands over
/// what was bought.
///
///     Qel::storeManager().buyProduct(StoreSetting::WHEEL_OF_FORTUNE, [](const ItemPack& pack) { ... });
///
/// A buyer's callbacks are called once, when the purchase of that buyer's product ends. They only tell that the
/// purchase is over: the player gets the product without them, also if the purchase is from an earlier session.
class StoreManager : public Object {
public:
    using OnComplete = std::function<void(const ItemPack& pack)>;
    using OnFailed = std::function<void()>;
    /// By its number in the catalogue.
    void buyProduct(int index, OnComplete onComplete = {}, OnFailed onFailed = {});
    void buyProductById(const std::string& id, OnComplete onComplete = {}, OnFailed onFailed = {});

    /// Hands over what the server has verified.
    void fulfillOrder(Ref<ItemPack> pack);

    /// Sets the device's store up with the whole catalogue, unless it is. The first screen of a session does so,
    /// and what was paid for earlier and not handed over arrives with it.
    void connect();
    bool isConnected() const;
    /// Listens to how purchases end.
    void init();
    /// The session is over: forgets the buyers. What is paid and not verified comes again with the next
    /// connect().
    void reset();

private:
    struct Buyer {
        std::string productId;
        OnComplete onComplete;
        OnFailed onFailed;
    };
    void store_onSuccess(Event& event);
    void store_onError(Event& event);
    void store_onCanceled(Event& event);
    Buyer takeBuyer(const std::string& productId);
    std::vector<Buyer> _buyers; ///< whose purchases have not ended, oldest first
};

}
