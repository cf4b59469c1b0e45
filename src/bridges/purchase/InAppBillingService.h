#pragma once
#include "base/Event.h"
#include "bridges/data/Receipt.h"

#include <deque>
#include <string>
#include <vector>

namespace dunmire {

/// Buying: through the device's store, then to the server, which verifies and credits, and back to the store,
/// which may sell the product again. How a purchase ends is told as "purchaseSuccess" or "purchaseError".
///
/// What was paid for is never lost: until the server has answered for it, the store reports it at every start.
class InAppBillingService : public EventDispatcher {
public:
    InAppBillingService(BillingService& billing, std::string publicKey);

    /// Sets the store up with the products that it sells; when that fails it can be tried again.
    void init(const std::vector<std::string>& products);
    bool isInit() const { return _isInit; } ///< the products are loaded
    /// Waits for the products if need be.
    void purchase(const std::string& productId);
    /// The session is over. What the server has not answered for comes again with the next init().
    void reset();

protected:
    /// Sends a receipt to the server, and calls settle() with its answer.
    virtual void fulfillOrder(const Receipt& receipt) = 0;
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
    bool _isBusy = false;                  ///< a receipt is with the server
    bool _isMasking = false;               ///< the screen is covered for a purchase
    std::string _productId;                ///< that is being bought
    Ref<Receipt> _current;                 ///< that is being verified
    std::deque<std::string> _purchaseList; ///< products that wait to be bought
    std::deque<Purchase> _purchasedList;   ///< and purchases that wait for the server; the first is _current
    std::vector<Purchase> _postponed;      ///< the server wants to see them again later
};

}
