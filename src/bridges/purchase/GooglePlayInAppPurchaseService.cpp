#include "bridges/purchase/GooglePlayInAppPurchaseService.h"

#include "Qel.h"
#include "Settings.h"
#include "events/StorePurchaseEvent.h"
#include "net/SlotConnection.h"

#include <algorithm>

namespace dunmire {

namespace {

constexpr int FULFILLED = 900005, TRY_AGAIN = 900007;
constexpr double PATIENCE = 75; ///< seconds, longer than the connection's own time-out

struct Refusal {
    int code;
    const char* text;
};
constexpr Refusal REFUSALS[] = {{900001, "Google receipt is invalid"},
                                {900002, "Purchase canceled"},
                                {900003, "Purchase refunded"},
                                {900004, "Unknown transaction state"},
                                {FULFILLED, "This order has been fulfilled"},
                                {900006, "Product id is not found"},
                                {TRY_AGAIN, "Process failed, please try it again"}};

}

GooglePlayInAppPurchaseService::GooglePlayInAppPurchaseService(BillingService& billing)
    : InAppBillingService(billing, Qel::settings().googlePlayKey()), _waiting(Qel::scheduler()) {}

void GooglePlayInAppPurchaseService::fulfillOrder(const Receipt& receipt) {
    // in offline mode no server can verify the purchase
    if (Qel::conn().debugMode()) return void(_waiting.after(0, [this] { refuse(TRY_AGAIN); }));
    GooglePlayPurchaseService& service = Qel::conn().googlePlayPurchaseService();
    _waiting.end();
    _waiting.on(service, StorePurchaseEvent::FULFILL_ORDER_SUCCESS, [this](Event&) {
        _waiting.end();
        settle(0);
    });
    _waiting.on(service, StorePurchaseEvent::FULFILL_ORDER_ERROR, [this](Event& event) {
        const int error = event.data().integer();
        _waiting.end();
        refuse(error);
    });
    // Without an answer the mask would stay for ever. The server may have credited the purchase, so the game
    // ends as after a lost connection, and the next login brings the coins.
    _waiting.after(PATIENCE, [] {
        if (const auto tell = Qel::conn().onError) tell("a purchase was not answered");
    });
    service.send(receipt.productId(), receipt.signature(), receipt.signedData());
}

void GooglePlayInAppPurchaseService::refuse(int error) {
    const auto known = std::ranges::find(REFUSALS, error, &Refusal::code);
    // An unknown error says nothing about the receipt, so the receipt stays valid for the next attempt.
    const bool isFinal = known != std::end(REFUSALS) && error != TRY_AGAIN;
    settle(error, isFinal ? Keep::no : Keep::forNextTime);
    // 900005: the answer to an earlier request was lost. The login has already brought the coins that this
    // request credited.
    if (error == FULFILLED) return;
    Qel::showAlert(fmt::format("Purchase failed: {}", error),
                   known == std::end(REFUSALS) ? "Unknown Error" : known->text);
}

}
