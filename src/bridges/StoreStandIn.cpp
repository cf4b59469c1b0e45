#include "base/Json.h"
#include "base/Loose.h"
#include "bridges/StandIn.h"
#include "datas/StoreSetting.h"
#include "resource/PurchaseReceipt.h"

#include <algorithm>

namespace dunmire {

namespace {

/// A store in which nothing costs money. Like a real store it remembers purchases that are not consumed, also
/// after the game is closed.
///
/// The setting "store" is the outcome of a purchase: "bought", "pending" (paid soon after the next start),
/// "cancelled", "failed", or "ask". "storeFault" names a step that fails: "setUp", "list", "finish" or
/// "consume".
class StoreStandIn : public BillingService, StandIn {
public:
    explicit StoreStandIn(Application& application)
        : StandIn(application, "store"), _application(application) {}

    void setUp(const std::string&, OnDone onDone) override { answerWith("setUp", std::move(onDone)); }
    void loadProducts(const std::vector<std::string>& ids,
                      std::function<void(const std::vector<std::string>&)> onLoaded) override {
        soon([ids, onLoaded = std::move(onLoaded)] { onLoaded(ids); });
    }

    bool canListPurchases() const override { return true; }
    void
    listPurchases(std::function<void(const std::vector<Purchase>&, const std::string&)> onListed) override {
        soon([this, onListed = std::move(onListed)] {
            if (const std::string error = faultAt("list"); !error.empty()) return onListed({}, error);
            std::vector<Purchase> owned;
            const PurchaseReceipt record = this->record();
            for (const Value& order : record.receipts().items()) {
                owned.push_back(purchaseOf(order));
                if (owned.back().state == Purchase::State::deferred)
                    later(SECONDS_UNTIL_PAID * 1000, [this, order] { pay(order); });
            }
            onListed(owned, "");
        });
    }

    void purchase(const std::string& productId, const std::string& buyer) override {
        const PurchaseReceipt owned = record();
        for (const Value& order : owned.receipts().items()) {
            if (order["productId"].text() == productId) return report(order);
        }
        const StoreSetting product = StoreSetting::getById(_application, productId);
        ask({"Store",
             "store",
             fmt::format("This would cost ${}. You won't be charged.", numberText(product.usd())),
             {"bought", "cancelled", "pending", "failed"}},
            [this, productId, buyer](const std::string& answer) {
                if (answer == "bought" || answer == "pending")
                    return sell(productId, buyer, answer == "pending" ? UNPAID : PAID);
                if (answer == "failed") return onFailed();
                onUpdated({{.productId = productId, .state = Purchase::State::cancelled}});
            });
    }

    void finish(const Purchase&, OnDone onDone) override { answerWith("finish", std::move(onDone)); }
    void consume(const Purchase& purchase, OnDone onDone) override {
        if (faultAt("consume").empty()) record().removeReceipt(purchase.token);
        answerWith("consume", std::move(onDone));
    }

private:
    static constexpr int PAID = 0, UNPAID = 4;
    static constexpr double SECONDS_UNTIL_PAID = 20; ///< after the game has seen the purchase in the list

    /// Read anew for each use, because another window of the game may have changed it.
    PurchaseReceipt record() const { return PurchaseReceipt(*_application.engine.platform().files); }

    std::string faultAt(std::string_view step) const {
        return setting("storeFault").text() == step ? "asked for by the settings" : "";
    }
    void answerWith(std::string_view step, OnDone onDone) {
        soon([error = faultAt(step), onDone = std::move(onDone)] { onDone(error); });
    }

    /// `state` is the purchase's state in the signed message. The server accepts paid purchases only.
    void sell(const std::string& productId, const std::string& buyer, int state) {
        // the server accepts each token once, so tokens must differ even if the game is played with the same
        // seed
        const std::string number = fmt::format("{:x}", Random::unpredictable().range(0, int64_t(1) << 50));
        const std::string token = "stand-in-" + number;
        const Value order = orderOf(Value::object({{"orderId", "order-" + number},
                                                   {"productId", productId},
                                                   {"purchaseToken", token},
                                                   {"purchaseState", state},
                                                   {"obfuscatedAccountId", buyer}}));
        // A purchase without a record would be lost if the server doesn't answer.
        if (!record().addReceipt(order)) return onFailed();
        onUpdated({purchaseOf(order)});
    }
    void pay(const Value& unpaid) {
        const auto message = parseJson(unpaid["signedData"].text());
        if (!message) return;
        Value(*message).set("purchaseState", PAID);
        const Value order = orderOf(*message);
        // each list of the purchases starts a payment; only the first payment counts
        if (!record().removeReceipt(order["receipt"].text())) return;
        record().addReceipt(order);
        onUpdated({purchaseOf(order)});
    }
    /// The record of a purchase with this signed message.
    static Value orderOf(const Value& message) {
        return Value::object({{"transactionId", message["orderId"]},
                              {"state", message["purchaseState"]},
                              {"productId", message["productId"]},
                              {"receipt", message["purchaseToken"]},
                              {"signature", "stand-in"},
                              {"signedData", toJson(message)},
                              {"wasConsumed", false}});
    }
    void report(const Value& order) {
        soon([this, purchase = purchaseOf(order)] { onUpdated({purchase}); });
    }
    static Purchase purchaseOf(const Value& order) {
        return {.productId = order["productId"].text(),
                .transactionId = order["transactionId"].text(),
                .state =
                    order.get<int>("state") == PAID ? Purchase::State::purchased : Purchase::State::deferred,
                .token = order["receipt"].text(),
                .signature = order["signature"].text(),
                .signedData = order["signedData"].text()};
    }

    Application& _application;
};

}

std::unique_ptr<BillingService> makeStoreStandIn(Application& application) {
    return std::make_unique<StoreStandIn>(application);
}

}
