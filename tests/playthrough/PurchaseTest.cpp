/*
 * Follows purchases from the button to the coins, through a store whose behaviour the tests
 * choose. Commands beginning with "standIn" set how the store answers, and casino().faults spoils
 * an answer of the server once; both must be set before the purchase they are meant for. The
 * results are read from the coins on both sides, the "order" table and the callbacks. Tests about
 * restarts make several players one after another from the same options, so that a later one finds
 * the folder of the earlier.
 */
#include "playthrough/Player.h"

#include "LoginGame.h"
#include "Qel.h"
#include "app/StoreManager.h"
#include "datas/UserData.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/popups/DealPopUp.h"
#include "views/scene/popups/MessagePopUp.h"
#include "views/scene/popups/OfferPopUp.h"

namespace dunmire {

TEST(Store, SellsAndClosesWithTheBackKey) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 100});
    player.signIn();
    const double before = player.coinsClient();
    // The cancelled attempt comes first and the store's screen stays open, so the second tap also
    // proves that the button works again.
    player.open("standIn store cancelled");
    player.open("showBuy");
    player.tap("buyButton");
    EXPECT_EQ(player.coinsClient(), before);
    player.open("standIn store bought");
    player.tap("buyButton");
    EXPECT_EQ(player.coinsClient(), before) << "until it is collected";
    player.tap("okButton");
    // The player began with 100 coins, so this amount shows that the product has arrived.
    EXPECT_GT(player.coinsClient(), 1e6);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.play(5);
    player.tap("closeButton"); // in the window about the new VIP level
    auto store = [] { return Qel::contextManager().hasContext("credit"); };
    EXPECT_TRUE(store());
    // The key event goes straight to the stage. The store was open just before and must be gone a
    // second later.
    KeyEvent back(SceneEvent::KEY_DOWN, KeyEvent::BACK, false, false, false);
    player.application().engine.stage().dispatch(back);
    player.play(1);
    EXPECT_FALSE(store());
    EXPECT_FALSE(Qel::popupManager().current()) << "who has bought something is not offered more";
}

/// Wherever something is sold, the player reads that the store isn't available, and can go on. Nothing is sold
/// later.
TEST(Store, GivesTheButtonsBackIfItCannotBeReached) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    // The fault is entered before signing in, so it is already there when the store is set up. The
    // clone is changed and put back as a whole.
    Value standIns = player.application().settings["standIns"].clone();
    standIns.set("storeFault", "setUp");
    player.application().settings.set("standIns", standIns);
    player.signIn();
    player.open("standIn store bought"); // from here on, windows stay open
    Qel::userData().setDailyRotaryTable(0);
    // The message is expected in the system's popup manager, apart from the one that holds the
    // offers. ASSERT_TRUE leaves only this lambda, so the test goes on after a failure.
    const auto buy = [&player](const char* button) {
        player.tap(button);
        auto* message = dynamic_cast<MessagePopUp*>(Qel::systemPopupManager().current());
        ASSERT_TRUE(message) << button;
        player.tap("okButton");
        player.play(2);
    };
    Qel::popupManager().push(make<OfferPopUp>(1));
    player.play(1);
    buy("buyButton");
    player.tap("closeButton");
    Qel::popupManager().push(make<DealPopUp>("deal"));
    player.play(1);
    buy("buyButton2");
    player.tap("closeButton");
    EXPECT_FALSE(Qel::popupManager().current());
    player.open("showRotaryTableBonus");
    buy("superSpinButton");
    // The second attempt shows that the first one's failure has given the button back.
    buy("superSpinButton");
    player.tap("closeButton");
    EXPECT_FALSE(Qel::contextManager().hasContext("rotaryTableBonus"));

    // Once the store works, five seconds pass without an order, so none of the failed attempts is
    // made up for. One tap then makes exactly one order.
    player.open("standIn storeFault none");
    player.open("showBuy");
    player.play(5);
    EXPECT_TRUE(player.casino().database.all("order").entries().empty());
    player.tap("buyButton");
    EXPECT_EQ(player.casino().database.all("order").size(), 1u);
}

/// A product that the store could not consume can't be bought again, until the store succeeds.
TEST(Purchase, TellsThatTheStoreCannotSellTheProductAgain) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    player.open("standIn store bought");
    // From here on the store takes the payment but fails to consume the product, which therefore
    // stays in the buyer's possession.
    player.open("standIn storeFault consume");
    Qel::storeManager().buyProductById("coins_1");
    player.tap("okButton");
    player.play(10);
    const auto message = [] {
        return dynamic_cast<MessagePopUp*>(Qel::systemPopupManager().current()) != nullptr;
    };
    // Taken after the first purchase was credited, so an equal amount later means that the second
    // attempt brought nothing.
    const double before = player.coinsServer();
    Qel::storeManager().buyProductById("coins_1");
    player.play(1);
    EXPECT_TRUE(message());
    player.tap("okButton");
    EXPECT_EQ(player.coinsServer(), before);

    Qel::storeManager().reset(); // as at a new start
    Qel::storeManager().connect();
    player.play(2);
    EXPECT_FALSE(message()) << "the player has asked for nothing";
    // With the fault gone, another connection can finish the old purchase, and then the same
    // product sells again.
    player.open("standIn storeFault none");
    Qel::storeManager().reset();
    Qel::storeManager().connect();
    player.play(2);
    Qel::storeManager().buyProductById("coins_1");
    player.play(1);
    EXPECT_GT(player.coinsServer(), before);
}

/// Ann's payments arrive after Bob has signed in on her device.
TEST(Purchase, ThatIsPaidLateBelongsToItsBuyer) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    std::string ann, bob;
    double before = 0;
    {
        // Only this copy asks for a social sign-in. The start at the end uses the plain options,
        // with which the device must still know Bob.
        Player::Options social = options;
        social.social = true;
        Player player(social);
        player.signIn();
        ann = Qel::userData().uid();
        before = player.coinsServer();
        // Ann leaves two purchases behind: coins_1 isn't paid yet, and coins_2 is paid but refused
        // once by the server.
        player.open("standIn store pending");
        Qel::storeManager().buyProductById("coins_1");
        player.open("standIn store bought");
        ASSERT_TRUE(player.casino().faults.add("900 error 900007 once"));
        Qel::storeManager().buyProductById("coins_2");
        player.tap("OK"); // in the message that the purchase has failed
        player.open("standIn storeFault list");

        // The account changes within the running game, so the store still holds Ann's purchases
        // when Bob begins to buy.
        Qel::application().loginGame->loginWithGuest();
        player.play(5);
        player.signIn();
        bob = Qel::userData().uid();
        ASSERT_NE(bob, ann);
        std::string log;
        // Notes the outcome of each of Bob's attempts in order, so a callback that is missing,
        // doubled or mixed up changes the text.
        const auto buy = [&](const char* id) {
            Qel::storeManager().buyProductById(
                id, [&](const ItemPack&) { log += "bought "; }, [&] { log += "cancelled "; });
            player.play(5);
        };
        const double own = player.coinsClient();
        // Bob's attempt meets Ann's paid coins_2, and this fault makes the server refuse it once
        // more. Bob gets "cancelled", but no alert.
        ASSERT_TRUE(player.casino().faults.add("900 error 500 once"));
        buy("coins_2");
        EXPECT_FALSE(player.engine().platform().alerts->current()) << "it isn't Bob's purchase that has failed";
        buy("coins_2");
        EXPECT_EQ(player.coinsClient(), own) << "only Ann's old purchase";
        EXPECT_GT(player.casino().record(ann).get<double>("coin"), before + 1e6);
        // Moved up past Ann's coins_2, so that a higher amount at the end can only be reached with
        // her coins_1.
        before = player.casino().record(ann).get<double>("coin");
        buy("coins_1");
        buy("coins_2");
        // One word for each of four calls: coins_2 twice and coins_1 once run into Ann's
        // purchases, and only the last coins_2 is Bob's own.
        EXPECT_EQ(log, "cancelled cancelled cancelled bought ");
        EXPECT_GT(player.coinsClient(), own);
        EXPECT_EQ(player.coinsClient(), player.coinsServer());
    }
    Player player(options);
    player.signIn();
    ASSERT_EQ(Qel::userData().uid(), bob);
    const double own = player.coinsClient();
    // Gives late deliveries 30 seconds to appear. Bob's coins must not move on either side.
    player.watch(30);
    EXPECT_EQ(player.coinsClient(), own);
    EXPECT_EQ(player.coinsServer(), own);
    EXPECT_GT(player.casino().record(ann).get<double>("coin"), before);
    // Ann's coins_1 and coins_2, and Bob's coins_2.
    EXPECT_EQ(player.casino().database.all("order").size(), 3u);
}

/// Two purchases are verified before the player has collected either. Each must call its own buyer's
/// callback.
TEST(Purchase, TwoPendingPurchasesCallTheirOwnBuyers) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6, .vipPoints = 40});
    player.signIn();
    std::string log;
    // The id is captured by copy, because the callbacks can run after this function has returned.
    // The log is captured by reference and outlives the calls.
    auto buy = [&log](const std::string& id) {
        Qel::storeManager().buyProductById(
            id, [&log, id](const ItemPack&) { log += id + " bought "; },
            [&log, id] { log += id + " failed "; });
    };
    // The server refuses coins_1 although the store has taken the payment, so this purchase stays
    // open while the next ones are made.
    ASSERT_TRUE(player.casino().faults.add("900 error 900007 once"));
    player.open("standIn store bought");
    buy("coins_1");   // raises the VIP level
    player.tap("OK"); // in the message that the purchase has failed
    player.open("standIn store failed");
    buy("coins_3");
    player.open("standIn store bought");
    // Reads and empties the log, so the later check sees only what happened after both failures.
    EXPECT_EQ(std::exchange(log, ""), "coins_1 failed coins_3 failed ");
    buy("coins_2");
    player.watch(30);
    // coins_1 is completed along with coins_2, but its buyer was already told of a failure and
    // must not be called again. Hence one entry here and two orders below; coins_3 was never paid.
    EXPECT_EQ(log, "coins_2 bought ");
    EXPECT_EQ(player.casino().database.all("order").size(), 2u);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    EXPECT_EQ(Qel::userData().vipPoints(), player.casino().record(Qel::userData().uid()).get<int>("vp"));
}

/// A purchase that was pending can be paid during a spin. The server computes it with the VIP points of a new
/// level, which the player collects after the spin.
TEST(Purchase, BringsTheCoinsThatTheServerHasCredited) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6});
    player.signIn();
    const std::string& uid = Qel::userData().uid();
    const Value record = player.casino().record(uid);
    // The temporary shares its content with the constant record, so the change shows in what is
    // stored below.
    Value(record).set("vp", 50);
    player.casino().database.put("player", uid, record);
    player.open("standIn store bought");
    Qel::storeManager().buyProductById("coins_1");
    player.tap("okButton");
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.play(6);
    Qel::storeManager().buyProductById("coins_1");
    player.play(1);
    // The server has credited the second purchase already, while the client waits until its window
    // is dealt with.
    EXPECT_LT(player.coinsClient(), player.coinsServer());
    // Removing the window without a tap on its button must bring the coins too. A window has to be
    // open here, since current() is dereferenced.
    Qel::popupManager().remove(*Qel::popupManager().current()); // as a bonus game does
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
}

/// The game ends before three purchases are complete: the first is not paid yet, the answer to the second was
/// lost, the third was never verified.
TEST(Purchase, IsCompletedAfterARestart) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    {
        Player player(options);
        player.signIn();
        const double before = player.coinsClient();
        player.open("standIn store pending");
        Qel::storeManager().buyProductById("coins_3");
        player.open("standIn store bought");
        // Each fault works once, so it is added just before the purchase it should hit.
        ASSERT_TRUE(player.casino().faults.add("900 error 500 once"));
        Qel::storeManager().buyProductById("coins_1");
        player.tap("OK"); // in the message that the purchase has failed
        ASSERT_TRUE(player.casino().faults.add("900 garbage once"));
        Qel::storeManager().buyProductById("coins_2");
        player.play(5);
        // One purchase has already become an order on the server, yet the client has received
        // nothing for any of the three.
        EXPECT_EQ(player.casino().database.all("order").size(), 1u);
        EXPECT_EQ(player.coinsClient(), before);
    }
    // The first round must complete what is left, and the second must change nothing. Each player
    // ends with its round, so the next one is a real restart.
    for (const bool isFirst : {true, false}) {
        Player player(options);
        player.signIn();
        player.watch(60); // fails on an alert
        // Three in both rounds: no purchase is lost, and none is entered twice.
        EXPECT_EQ(player.casino().database.all("order").size(), 3u);
        EXPECT_EQ(player.coinsClient(), player.coinsServer()) << (isFirst ? "now" : "only once");
    }
}

}
