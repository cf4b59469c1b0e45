#include "bridges/purchase/InAppBillingService.h"

#include "Qel.h"
#include "app/StoreManager.h"
#include "base/Log.h"
#include "datas/UserData.h"
#include "events/StorePurchaseEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "views/scene/popups/MessagePopUp.h"

#include <algorithm>

namespace dunmire {

namespace {

void log(const std::string& text) { logLine(LogType::DEBUG, text); }

void tell(const char* event, const std::string& productId) {
    Qel::eventBus().dispatch(event, Value::object({{"productId", productId}}));
}

constexpr const char* STATES[] = {"purchasing", "deferred", "purchased", "cancelled", "failed",
                                  "refunded",   "restored", "removed",   "notAllowed"};

}

InAppBillingService::InAppBillingService(BillingService& billing, std::string publicKey)
    : _billing(billing), _publicKey(std::move(publicKey)) {
    _billing.onUpdated = [this](const auto& purchases) { billing_onUpdated(purchases); };
    _billing.onFailed = [this] { billing_onFailed(); };
}

// --- the store

void InAppBillingService::init(const std::vector<std::string>& products) {
    // A slow store may answer when the player has signed out. Then nobody could verify a purchase, and the next
    // session would not ask for the purchases that are still to be verified.
    const auto isOver = [this, session = _session] { return session != _session; };
    _billing.setUp(_publicKey, [this, products, isOver](const std::string& error) {
        if (isOver()) return;
        if (!error.empty()) return logError("Error, In App Billing setup failed: " + error);
        log("In App Billing setup success");
        _billing.loadProducts(products, [this, isOver](const auto& known) {
            if (!isOver()) products_onLoaded(known);
        });
    });
}

void InAppBillingService::products_onLoaded(const std::vector<std::string>& known) {
    // the products can arrive twice if the first answer came after a change of screen
    if (_isInit) return;
    Qel::storeManager().init();
    log(fmt::format("products: {}", fmt::join(known, ", ")));
    if (_billing.canListPurchases()) {
        _billing.listPurchases([this](const std::vector<Purchase>& owned, const std::string& error) {
            if (!error.empty()) return logError("Error, BillingService getPurchases failed: " + error);
            // The server refuses an unpaid purchase for good, so only paid purchases are sent. The store
            // reports the others again when they are paid.
            for (const Purchase& purchase : owned)
                if (purchase.state == Purchase::State::purchased) addPurchased(purchase);
        });
    }
    _isInit = true;
    nextFulfillOrder();
}

void InAppBillingService::reset() {
    ++_session;
    _isInit = _isBusy = false;
    _current = nullptr;
    _purchasedList.clear();
    _postponed.clear();
    endPurchase();
}

// --- buying

void InAppBillingService::purchase(const std::string& productId) {
    // If the store never answers, the player gets the buttons back. What was paid is handed over also later.
    constexpr int SECONDS = 120;
    _productId = productId;
    Qel::contextManager().showMask(0);
    _patience.wait(SECONDS, [this] {
        billing_onFailed();
        Qel::showMessage(Qel::getString(StoreManager::NOT_AVAILABLE));
    });
    log("enter purchase  id :" + productId);
    tell(StorePurchaseEvent::PURCHASE_INITIATED_CHECKOUT, productId);
    _billing.purchase(productId, Qel::userData().uid());
}

void InAppBillingService::endPurchase() {
    _patience.end();
    if (!std::exchange(_productId, {}).empty()) Qel::contextManager().hideMask();
}

void InAppBillingService::billing_onUpdated(const std::vector<Purchase>& purchases) {
    using State = Purchase::State;
    for (const Purchase& purchase : purchases) {
        log(fmt::format("purchases_updated : {}  state:{}", purchase.productId, STATES[int(purchase.state)]));
        if (purchase.state == State::purchasing) continue;
        if (purchase.state == State::purchased) {
            addPurchased(purchase);
            continue;
        }
        // The purchase in flight is over for the player, whatever its state. A deferred purchase is reported
        // again when it is paid. A cancelled purchase without a product is the one in flight.
        if (purchase.productId == _productId || purchase.productId.empty()) {
            billing_onFailed();
            // the coins of another player's purchase will not come to this player
            if (purchase.state == State::deferred)
                Qel::showMessage(Qel::getString(Receipt(purchase).isOwn() ? StoreManager::NOT_PAID_YET
                                                                          : StoreManager::NOT_AVAILABLE));
        }
        if (purchase.state != State::deferred) finish(purchase);
    }
}

void InAppBillingService::billing_onFailed() {
    log("purchase not found item");
    const std::string id = _productId;
    endPurchase();
    if (!id.empty()) tell(StorePurchaseEvent::PURCHASE_CANCELED, id);
    dispatch(StorePurchaseEvent::PURCHASE_ERROR);
}

/// Adds a paid purchase of this session or of an earlier one. The store may report the same purchase
/// repeatedly.
void InAppBillingService::addPurchased(const Purchase& purchase) {
    // a postponed purchase is verified again when the store next reports a purchase, or at the next start
    for (const Purchase& postponed : std::exchange(_postponed, {})) _purchasedList.push_back(postponed);
    const bool isKnown =
        std::ranges::find(_purchasedList, purchase.token, &Purchase::token) != _purchasedList.end();
    if (!isKnown) _purchasedList.push_back(purchase);
    if (!_isInit) return;
    if (_productId == purchase.productId) _patience.end();
    nextFulfillOrder();
    tell(StorePurchaseEvent::PURCHASE, purchase.productId);
}

// --- the server

void InAppBillingService::nextFulfillOrder() {
    if (_isBusy || _purchasedList.empty()) return;
    _isBusy = true;
    _current = make<Receipt>(_purchasedList.front());
    fulfillOrder(*_current);
}

void InAppBillingService::settle(int error, Keep keep) {
    if (!_isBusy) return; // the answer belongs to the previous session
    const Ref<Receipt> receipt = std::exchange(_current, nullptr);
    const Purchase settled = _purchasedList.front();
    _purchasedList.pop_front();
    const bool isAwaited = settled.productId == _productId;
    if (isAwaited) endPurchase();
    if (keep == Keep::forNextTime)
        _postponed.push_back(settled);
    else
        finish(settled);
    Qel::eventBus().dispatch(StorePurchaseEvent::PURCHASE_CONSUME,
                             Value::object({{"receipt", receipt}, {"error", error}}));
    // the coins of another player's purchase come with that player's next login
    const bool isHandedOver = error == 0 && receipt->isOwn();
    dispatch(isHandedOver ? StorePurchaseEvent::PURCHASE_SUCCESS : StorePurchaseEvent::PURCHASE_ERROR, receipt);
    if (isAwaited && !receipt->isOwn()) Qel::showMessage(Qel::getString(StoreManager::NOT_AVAILABLE));
    _isBusy = false;
    nextFulfillOrder();
}

// --- back at the store

void InAppBillingService::finish(const Purchase& purchase) {
    _billing.finish(purchase, [this, purchase](const std::string& error) {
        // For the player the purchase is complete. At the next start the store lists it again, and the server
        // recognises it.
        if (!error.empty()) return log("purchase finish failed: " + error);
        if (purchase.state != Purchase::State::purchased) return;
        _billing.consume(purchase, [id = purchase.productId](const std::string& failure) {
            log(failure.empty() ? "consume successful : " + id
                                : fmt::format("consume failed:{}  errorMessage:{}", id, failure));
        });
    });
}

}
