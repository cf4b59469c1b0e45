#pragma once
#include "base/Event.h"

#include <functional>
#include <string>
#include <vector>

namespace dunmire {

class ItemPack;

/// The shop for all screens that sell something: buys products of the table "store" and gives the player their
/// contents.
///
///     Qel::storeManager().buyProduct(StoreSetting::WHEEL_OF_FORTUNE, [](const ItemPack& pack) { ... });
///
/// A buyer's callbacks are called once, when the purchase of that buyer's product ends. They only tell that the
/// purchase is over: the player gets the product without them, also if the purchase is from an earlier session.
/// If the device's store can't be reached, the player reads that, and onFailed() is called at once.
class StoreManager : public Object {
public:
    using OnComplete = std::function<void(const ItemPack& pack)>;
    using OnFailed = std::function<void()>;
    static constexpr int NOT_AVAILABLE = 1801; ///< text: the store isn't available
    static constexpr int NOT_PAID_YET = 1810;  ///< text: the coins come with the payment
    /// Buys a product by its number in the table "store".
    void buyProduct(int index, OnComplete onComplete = {}, OnFailed onFailed = {});
    void buyProductById(const std::string& id, OnComplete onComplete = {}, OnFailed onFailed = {});

    /// Gives the player the contents of a purchase that the server has verified.
    void fulfillOrder(Ref<ItemPack> pack);

    /// Loads the whole catalogue into the device's store, once. The first screen of a session calls this, and
    /// then purchases that were paid earlier and not delivered arrive.
    void connect();
    /// Listens to the events at the end of purchases.
    void init();
    /// Ends the session and forgets the buyers. Purchases that are paid and not verified arrive again after the
    /// next connect().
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
    std::vector<Buyer> _buyers; ///< buyers whose purchases have not ended, oldest first
};

}
