#include "bridges/StandIn.h"
#include "bridges/purchase/InAppBillingService.h"
#include "datas/UserData.h"
#include "events/StorePurchaseEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "tests/support/GameFixture.h"

#include <filesystem>

namespace dunmire {

namespace {

using Purchase = BillingService::Purchase;
using State = Purchase::State;

/// A store that answers at once, and records its orders.
struct Store : BillingService {
    // The fixture's string, which the wrapper and the listeners also append to, so the order of
    // calls across all of them can be compared as one text.
    std::string& log;
    std::vector<Purchase> owned;
    std::string finishError;
    std::function<void()> products; ///< the answer with the products, if the store is slow
    bool isSlow = false;
    explicit Store(std::string& log) : log(log) {}
    void setUp(const std::string&, OnDone onDone) override { onDone(""); }
    void loadProducts(const std::vector<std::string>& ids,
                      std::function<void(const std::vector<std::string>&)> onLoaded) override {
        // Copies the ids and the callback, because a slow store's answer is run by the test after
        // this call has returned.
        products = [=] { onLoaded(ids); };
        if (!isSlow) products();
    }
    bool canListPurchases() const override { return true; }
    void
    listPurchases(std::function<void(const std::vector<Purchase>&, const std::string&)> onListed) override {
        onListed(owned, "");
    }
    // Gives no outcome. The purchase stays open until the test calls onUpdated or onFailed, or
    // lets the time run out.
    void purchase(const std::string& id, const std::string&) override { log += "buy " + id + " "; }
    void finish(const Purchase& purchase, OnDone onDone) override {
        log += "finish " + purchase.productId + " ";
        onDone(finishError);
    }
    void consume(const Purchase& purchase, OnDone onDone) override {
        log += "consume " + purchase.productId + " ";
        onDone("");
    }
};

/// Purchases whose server is the test.
struct Wrapper : InAppBillingService {
    std::string& log;
    Wrapper(BillingService& store, std::string& log) : InAppBillingService(store, "key"), log(log) {}
    // Does not answer, so the receipt stays open and the others wait until the test calls
    // settle().
    void fulfillOrder(Receipt& receipt) override { log += "verify " + receipt.productId() + " "; }
    using InAppBillingService::Keep;
    using InAppBillingService::settle;
};

// The token follows from the id alone, so two calls with the same id describe the same purchase,
// as when a store reports it twice.
Purchase bought(const std::string& id, State state = State::purchased) {
    return {.productId = id, .state = state, .token = "token of " + id};
}

}

class Purchases : public Game {
protected:
    std::string log;
    // Keeps a reference to log and must therefore be declared after it.
    Store store{log};
    Ref<Wrapper> wrapper = nullptr;

    void SetUp() override {
        Game::SetUp();
        wrapper = make<Wrapper>(store, log);
        wrapper->listen(StorePurchaseEvent::PURCHASE_SUCCESS, [this](Event&) { log += "success "; });
        // The two kinds of failure differ in the event's data: a refusal by the server carries
        // some, a purchase that ended at the store carries none.
        wrapper->listen(StorePurchaseEvent::PURCHASE_ERROR,
                        [this](Event& event) { log += event.data().isNone() ? "error " : "refused "; });
    }
    void TearDown() override { wrapper = nullptr; }
    // Empties the log, so each check sees only what happened since the last one. The word
    // "covered" describes the screen at the time of this call and is no entry of the log.
    std::string took() {
        std::string text = std::exchange(log, "");
        return text + (isCovered() ? "covered" : "");
    }
    /// True while the mask covers the screen.
    bool isCovered() {
        // Counts whatever is on the top layer, so a child other than the mask would also read as
        // covered.
        Sprite& top = Qel::uiManager()->topLayer();
        return top.childCount() > 0;
    }
};

TEST_F(Purchases, AreVerifiedByTheServerAndFinishedAtTheStore) {
    wrapper->init({"a", "b"});
    wrapper->purchase("a");
    EXPECT_EQ(took(), "buy a covered");
    // A purchase in progress is not sent to the server, and the mask stays.
    store.onUpdated({bought("a", State::purchasing)});
    store.onUpdated({bought("a"), bought("b")});
    store.onUpdated({bought("b")});
    EXPECT_EQ(took(), "verify a covered") << "one after the other, each once";
    wrapper->settle(0);
    EXPECT_EQ(took(), "finish a consume a success verify b ");
    wrapper->settle(900007, Wrapper::Keep::forNextTime);
    EXPECT_EQ(took(), "refused ") << "not given up";
    // The arrival of c sets the queue going again. The kept b is asked about first and refused
    // once more, and then c gets its turn.
    store.onUpdated({bought("c")});
    wrapper->settle(900007, Wrapper::Keep::forNextTime);
    EXPECT_EQ(took(), "verify b refused verify c ") << "one that fails does not keep the others waiting";
    wrapper->settle(0);
    took();
    store.onUpdated({bought("b")});
    // Without forNextTime the refusal is final: b is finished and consumed at the store, though no
    // success is reported.
    wrapper->settle(900005);
    EXPECT_EQ(took(), "verify b finish b consume b refused ");
}

/// The mask must disappear for every outcome of a purchase.
TEST_F(Purchases, RemoveTheMaskForEveryOutcome) {
    wrapper->init({"a"});
    struct Case {
        State state;
        const char* log;
    };
    // Deferred is the one state here that is not finished at the store, because the payment may
    // still come. It is also the one with an alert.
    for (const Case& c :
         {Case{State::cancelled, "buy a error finish a "}, Case{State::deferred, "buy a error "},
          Case{State::failed, "buy a error finish a "}, Case{State::removed, "buy a error finish a "}}) {
        wrapper->purchase("a");
        store.onUpdated({bought("a", c.state)});
        EXPECT_EQ(took(), c.log) << int(c.state);
        const bool isTold = engine.platform().alerts->current();
        EXPECT_EQ(isTold, c.state == State::deferred) << "the player learns why nothing comes";
        if (isTold) engine.platform().alerts->press(0);
    }
    wrapper->purchase("a");
    store.onFailed();
    EXPECT_EQ(took(), "buy a error ");
    wrapper->purchase("a");
    // No answer comes at all, so only the passing of time can end this purchase and remove the
    // mask.
    engine.advance(121);
    EXPECT_EQ(took(), "buy a error ") << "the store has never answered";
    // Nobody has ordered this product here, so it is finished without an error event.
    store.onUpdated({bought("other", State::refunded)});
    EXPECT_EQ(took(), "finish other ");
}

/// The store sells a product once at a time, whoever has bought it.
TEST_F(Purchases, PromiseCoinsToTheirBuyerOnly) {
    put("string", R"({"1801": {"text": "not available"}, "1810": {"text": "not paid yet"}})");
    Qel::userData().setUID("ann");
    wrapper->init({"a"});
    for (const auto& [buyer, message] : {std::pair("ann", "not paid yet"), {"bob", "not available"}}) {
        wrapper->purchase("a");
        Purchase pending = bought("a", State::deferred);
        // The account in the signed data decides the message: "ann" equals the UID set above and
        // reads that her payment is pending, while "bob" makes the product unavailable to her.
        pending.signedData = toJson(Value::object({{"obfuscatedAccountId", buyer}}));
        store.onUpdated({pending});
        ASSERT_TRUE(engine.platform().alerts->current());
        EXPECT_EQ(engine.platform().alerts->current()->text, message);
        engine.platform().alerts->press(0);
    }
}

/// The server refuses an unpaid purchase for good, so an early request would lose the player's money.
TEST_F(Purchases, AreVerifiedOnlyAfterPayment) {
    // Purchases that the store already holds are looked at during init(). The unpaid a is passed
    // over and does not block b behind it.
    store.owned = {bought("a", State::deferred), bought("b")};
    wrapper->init({"a", "b"});
    EXPECT_EQ(took(), "verify b ");
    wrapper->settle(0);
    took();
    // The same purchase again, now in the default state, purchased. Only this report sends it to
    // the server.
    store.onUpdated({bought("a")});
    EXPECT_EQ(took(), "verify a ");
}

/// Two windows of the game have one record of paid purchases.
TEST_F(Purchases, AreNotSoldWithoutARecord) {
    app.settings.set("standIns", *parseJson(R"({"store": "bought"})"));
    const std::unique_ptr<BillingService> windows[] = {makeStoreStandIn(app), makeStoreStandIn(app)};
    // Buys once in each window and appends the window's index to the id, so "a" becomes a0 and a1.
    // The index is the distance from the start of the array, which is why the loop has to take the
    // windows by reference.
    const auto buy = [&](const char* id) {
        for (const auto& window : windows) {
            window->onUpdated = [this](const auto& purchases) {
                log += "sold " + purchases[0].productId + " ";
            };
            window->onFailed = [this] { log += "failed "; };
            window->purchase(id + std::to_string(&window - windows), "1001");
            engine.advance(0.1);
        }
    };
    buy("a");
    // A third object, made after the sales, must list both. That shows that the record lies
    // outside the windows and that the second sale did not overwrite the first.
    const auto next = makeStoreStandIn(app);
    next->listPurchases([this](const auto& owned, const std::string&) {
        for (const Purchase& purchase : owned) log += purchase.productId + " ";
    });
    engine.advance(0.1);
    EXPECT_EQ(took(), "sold a0 sold a1 a0 a1 ");

    // nothing can be written in place of a folder
    const std::string record = platform.files->storage() + "/purchse_receipt.json";
    // The sales above have left a file at this path, and a folder cannot be created until it is
    // gone.
    std::filesystem::remove(record);
    std::filesystem::create_directory(record);
    buy("b");
    EXPECT_EQ(took(), "failed failed ");
}

TEST_F(Purchases, AreVerifiedInTheNextSessionIfThisOneEnds) {
    store.owned = {bought("a"), bought("b")};
    wrapper->init({"a", "b"});
    EXPECT_EQ(took(), "verify a ");
    // Ends the session while the request for a is still open. As a was never finished, the store
    // still lists it for the next init().
    wrapper->reset();
    wrapper->settle(0);
    EXPECT_EQ(took(), "") << "an answer for the session that has ended";
    wrapper->init({"a", "b"});
    wrapper->settle(0);
    EXPECT_EQ(took(), "verify a finish a consume a success verify b ");

    wrapper->reset();
    store.isSlow = true;
    wrapper->init({"a", "b"});
    wrapper->reset();
    // Delivers the answer that was asked for before the reset. It must neither start a request nor
    // mark the service as initialized.
    store.products();
    EXPECT_EQ(took(), "") << "nobody is signed in who could verify them";
    EXPECT_FALSE(wrapper->isInit()) << "the next session asks again";
}

}
