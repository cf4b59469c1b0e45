#include "base/Json.h"
#include "base/Loose.h"
#include "bridges/StandIn.h"
#include "datas/StoreSetting.h"
#include "resource/PurchaseReceipt.h"

#include <algorithm>

namespace dunmire {

namespace {

/// A store in which nothing costs money. Like a real one it remembers, also while the game is closed, what was
/// bought and not consumed.
///
/// The setting "store" says how a purchase goes: "bought", "pending" (paid by the next start), "cancelled",
/// "failed", or "ask". "storeFault" puts trouble elsewhere: "setUp", "list", "finish" or "consume".
class StoreStandIn : public BillingService, StandIn {
public:
    explicit StoreStandIn(Application& application)
        : StandIn(application, "store"), _application(application),
          _owned(*application.engine.platform().files) {}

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
            for (const Value& order : _owned.receipts().items()) owned.push_back(purchaseOf(order));
            onListed(owned, "");
        });
    }

    void purchase(const std::string& productId) override {
        for (const Value& order : _owned.receipts().items()) {
            if (order["productId"].text() == productId) return report(order);
        }
        const StoreSetting product = StoreSetting::getById(_application, productId);
        ask({"Store",
             fmt::format("\"{}\" costs ${} in a real store. Here nobody pays.", productId,
                         numberText(product.usd())),
             {"bought", "cancelled", "pending", "failed"}},
            [this, productId](const std::string& answer) {
                if (answer == "bought" || answer == "pending") return sell(productId, answer == "pending");
                if (answer == "failed") return onFailed();
                onUpdated({{.productId = productId, .state = Purchase::State::cancelled}});
            });
    }

    void finish(const Purchase&, OnDone onDone) override { answerWith("finish", std::move(onDone)); }
    void consume(const Purchase& purchase, OnDone onDone) override {
        if (faultAt("consume").empty()) _owned.removeReceipt(purchase.token);
        answerWith("consume", std::move(onDone));
    }

private:
    std::string faultAt(std::string_view step) const {
        return setting("storeFault").text() == step ? "asked for by the settings" : "";
    }
    void answerWith(std::string_view step, OnDone onDone) {
        soon([error = faultAt(step), onDone = std::move(onDone)] { onDone(error); });
    }

    void sell(const std::string& productId, bool isPending) {
        // the server counts each of them once and for ever, whatever seed a game is played with
        const std::string number = fmt::format("{:x}", Random::unpredictable().range(0, int64_t(1) << 50));
        const std::string token = "stand-in-" + number;
        const Value message = Value::object({{"orderId", "order-" + number},
                                             {"productId", productId},
                                             {"purchaseToken", token},
                                             {"purchaseState", 0}});
        const Value order = Value::object({{"transactionId", message["orderId"]},
                                           {"productId", productId},
                                           {"receipt", token},
                                           {"signature", "stand-in"},
                                           {"signedData", toJson(message)},
                                           {"wasConsumed", false}});
        _owned.addReceipt(order);
        Purchase purchase = purchaseOf(order);
        if (isPending) purchase.state = Purchase::State::deferred;
        onUpdated({purchase});
    }
    void report(const Value& order) {
        soon([this, purchase = purchaseOf(order)] { onUpdated({purchase}); });
    }
    static Purchase purchaseOf(const Value& order) {
        return {.productId = order["productId"].text(),
                .transactionId = order["transactionId"].text(),
                .state = Purchase::State::purchased,
                .token = order["receipt"].text(),
                .signature = order["signature"].text(),
                .signedData = order["signedData"].text()};
    }

    Application& _application;
    PurchaseReceipt _owned;
};

}

std::unique_ptr<BillingService> makeStoreStandIn(Application& application) {
    return std::make_unique<StoreStandIn>(application);
}

}
