#pragma once
#include "base/Event.h"
#include "bridges/data/Receipt.h"

#include <deque>
#include <string>
#include <vector>

namespace dunmire {

/// Purchases: the device's store sells, the server verifies and credits, then the purchase is finished at the
/// store, so that the product can be bought again. The end is the event "purchaseSuccess" or "purchaseError".
///
/// A paid purchase is never lost: the store reports it at every start until the server has answered for it.
class InAppBillingService : public EventDispatcher {
public:
    InAppBillingService(BillingService& billing, std::string publicKey);

    /// Loads the products of the store. If that fails, init() can be called again.
    void init(const std::vector<std::string>& products);
    bool isInit() const { return _isInit; } ///< the products are loaded
    /// Buys a product, as soon as the products are loaded.
    void purchase(const std::string& productId);
    /// Ends the session. Purchases that the server has not answered for are reported again after the next
    /// init().
    void reset();

protected:
    /// Sends a receipt to the server, and calls settle() with the server's answer.
    virtual void fulfillOrder(Receipt& receipt) = 0;
    enum class Keep { no, forNextTime };
    void settle(int error, Keep keep = Keep::no);

private:
    using Purchase = BillingService::Purchase;
    void products_onLoaded(const std::vector<std::string>& known);
    void nextPurchase();
    void billing_onUpdated(const std::vector<Purchase>& purchases);
    void billing_onFailed();
    void addPurchased(const Purchase& purchase);
    void nextFulfillOrder();
    void finish(const Purchase& purchase);
    void releaseMask();

    BillingService& _billing;
    const std::string _publicKey;
    bool _isInit = false;
    bool _isBusy = false;                  ///< the server is verifying a receipt
    bool _isMasking = false;               ///< the loading mask covers the screen during a purchase
    std::string _productId;                ///< product that the store is selling now
    Ref<Receipt> _current;                 ///< receipt that the server is verifying
    std::deque<std::string> _purchaseList; ///< products that are still to be bought
    std::deque<Purchase> _purchasedList;   ///< purchases that are still to be verified; the first is _current
    std::vector<Purchase> _postponed;      ///< purchases that are verified again at a later time
};

}
