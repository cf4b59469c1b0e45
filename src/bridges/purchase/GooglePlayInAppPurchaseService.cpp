#include "bridges/purchase/GooglePlayInAppPurchaseService.h"

#include "Qel.h"
#include "Settings.h"
#include "app/StoreManager.h"
#include "events/StorePurchaseEvent.h"
#include "net/SlotConnection.h"
#include "views/scene/popups/MessagePopUp.h"

#include <algorithm>

namespace dunmire {

namespace {

constexpr int FULFILLED = 900005, TRY_AGAIN = 900007;

/// The store reports the purchase again at the next start.
constexpr const char* POSTPONED =
    "Something went wrong. If you've paid, you'll get your purchase the next time you "
    "start the game.";

struct Refusal {
    int code;
    const char* text;
};
constexpr Refusal REFUSALS[] = {{900001, "Google Play couldn't confirm this purchase."},
                                {900002, "This purchase was canceled."},
                                {900003, "This purchase was refunded."},
                                {900004, "We can't tell whether this purchase was paid."},
                                {FULFILLED, "You've already received this purchase."},
                                {900006, "This product is no longer available."},
                                {TRY_AGAIN, POSTPONED}};

}

GooglePlayInAppPurchaseService::GooglePlayInAppPurchaseService(BillingService& billing)
    : InAppBillingService(billing, Qel::settings().googlePlayKey()) {}

void GooglePlayInAppPurchaseService::fulfillOrder(Receipt& receipt) {
    using Self = GooglePlayInAppPurchaseService;
    GooglePlayPurchaseService& service = Qel::conn().googlePlayPurchaseService();
    service.on(StorePurchaseEvent::FULFILL_ORDER_SUCCESS, this, &Self::service_onSuccess);
    service.on(StorePurchaseEvent::FULFILL_ORDER_ERROR, this, &Self::service_onError);
    service.send(receipt.productId(), receipt.signature(), receipt.signedData())
        .onAnswer([paid = Ref(&receipt)](int, const Value& answer) {
            paid->coins = answer.get<double>("coins", NAN);
            if (answer.has("uid")) paid->buyer = answer["uid"].text();
        });
}

void GooglePlayInAppPurchaseService::service_onError(Event& event) {
    const int error = event.data().integer();
    // The server may have credited the purchase; the next login brings the coins.
    if (error % 1000 == GameService::TIMED_OUT) return Qel::conn().fail("a purchase was not answered");
    const auto known = std::ranges::find(REFUSALS, error, &Refusal::code);
    // An unknown error says nothing about the receipt, so the receipt stays valid for the next attempt.
    const bool isFinal = known != std::end(REFUSALS) && error != TRY_AGAIN;
    const Ref<Receipt> receipt(current());
    if (!receipt) return; // the answer belongs to the previous session
    const bool isAwaited = isBuying(receipt->productId());
    settle(error, isFinal ? Keep::no : Keep::forNextTime);
    if (!receipt->isOwn()) return;
    // 900005: the answer to an earlier request was lost, or the store could not consume the purchase. The
    // player has the coins already. But if the player buys the product again, nothing has been sold.
    if (error == FULFILLED) {
        if (isAwaited) Qel::showMessage(Qel::getString(StoreManager::NOT_AVAILABLE));
        return;
    }
    Qel::showAlert(fmt::format("Purchase failed: {}", error),
                   known == std::end(REFUSALS) ? POSTPONED : known->text);
}

}
