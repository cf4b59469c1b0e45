#pragma once

namespace dunmire {

/// What is told of purchases.
struct StorePurchaseEvent {
    using Name = const char*;
    // the server's answer, on its service; the error is the data
    static constexpr Name FULFILL_ORDER_SUCCESS = "fulfill_order_success",
                          FULFILL_ORDER_ERROR = "fulfill_order_error";
    // how it ended, on the purchase wrapper, with the Receipt; none when it never came to the server
    static constexpr Name PURCHASE_SUCCESS = "purchaseSuccess", PURCHASE_ERROR = "purchaseError";
    // on the way, over the application's bus: {"productId"}, and {"receipt", "error"} for the last
    static constexpr Name PURCHASE_INITIATED_CHECKOUT = "purchase_initiated_checkout", PURCHASE = "purchase",
                          PURCHASE_CANCELED = "purchase_canceled", PURCHASE_CONSUME = "purchase_consume";
};

}
