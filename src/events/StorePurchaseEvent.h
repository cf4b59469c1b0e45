#pragma once

namespace dunmire {

/// Events of a purchase.
struct StorePurchaseEvent {
    using Name = const char*;
    // the server's answer, dispatched on the service; the data is the error code
    static constexpr Name FULFILL_ORDER_SUCCESS = "fulfill_order_success",
                          FULFILL_ORDER_ERROR = "fulfill_order_error";
    // the end of the purchase, dispatched on InAppBillingService with the Receipt, or none if the server was
    // never asked
    static constexpr Name PURCHASE_SUCCESS = "purchaseSuccess", PURCHASE_ERROR = "purchaseError";
    // steps of the purchase, dispatched on the application's bus with {"productId"}; the last with {"receipt",
    // "error"}
    static constexpr Name PURCHASE_INITIATED_CHECKOUT = "purchase_initiated_checkout", PURCHASE = "purchase",
                          PURCHASE_CANCELED = "purchase_canceled", PURCHASE_CONSUME = "purchase_consume";
};

}
