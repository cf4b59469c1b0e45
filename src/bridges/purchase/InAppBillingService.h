#pragma once
#include "base/Event.h"
#include "bridges/Patience.h"
#include "bridges/data/Receipt.h"

#include <deque>
#include <string>
#include <vector>

namespace dunmire {

/// Purchases: the device's store sells, the server verifies and credits, then the purchase is finished at the
/// store, so that the product can be bought again. The end is the event "purchaseSuccess" or "purchaseError".
///
/// A paid purchase is never lost: the store reports it at every start until the server has answered for it.
/// The server credits the player who has bought, whoever is signed in then.
class InAppBillingService : public EventDispatcher {
public:
    InAppBillingService(BillingService& billing, std::string publicKey);

    /// Loads the products of the store. If that fails, init() can be called again.
    void init(const std::vector<std::string>& products);
    bool isInit() const { return _isInit; } ///< the products are loaded
    /// Buys a product for the signed-in player. The products must be loaded, and no other purchase under way.
    void purchase(const std::string& productId);
    bool isBuying() const { return !_productId.empty(); }
    bool isBuying(const std::string& productId) const { return _productId == productId; }
    /// Ends the session. Purchases that the server has not answered for are reported again after the next
    /// init().
    void reset();

protected:
    /// Sends a receipt to the server, and calls settle() with the server's answer.
    virtual void fulfillOrder(Receipt& receipt) = 0;
    enum class Keep { no, forNextTime };
    void settle(int error, Keep keep = Keep::no);
    Receipt* current() const { return _current.get(); } ///< the receipt that the server is verifying

private:
    using Purchase = BillingService::Purchase;
    void products_onLoaded(const std::vector<std::string>& known);
    void billing_onUpdated(const std::vector<Purchase>& purchases);
    void billing_onFailed();
    void addPurchased(const Purchase& purchase);
    void nextFulfillOrder();
    void finish(const Purchase& purchase);
    void endPurchase();

    BillingService& _billing;
    const std::string _publicKey;
    int _session = 0; ///< number of sessions that have ended
    bool _isInit = false;
    bool _isBusy = false; ///< the server is verifying a receipt
    /// Product that the player is buying. Until the purchase is verified or has failed, the loading mask covers
    /// the screen.
    std::string _productId;
    Ref<Receipt> _current;               ///< receipt that the server is verifying
    std::deque<Purchase> _purchasedList; ///< purchases that are still to be verified; the first is _current
    std::vector<Purchase> _postponed;    ///< purchases that are verified again at a later time
    Patience _patience;                  ///< with the store, during a purchase
};

}
