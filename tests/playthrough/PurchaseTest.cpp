#include "playthrough/Player.h"

#include "Qel.h"
#include "app/StoreManager.h"
#include "datas/UserData.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "tests/playthrough/Folder.h"

namespace dunmire {

TEST(Store, SellsAndClosesWithTheBackKey) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 100});
    player.signIn();
    const double before = player.coinsClient();
    player.open("standIn store cancelled");
    player.open("showBuy");
    player.tap("buyButton");
    EXPECT_EQ(player.coinsClient(), before);
    player.open("standIn store bought");
    player.tap("buyButton");
    EXPECT_EQ(player.coinsClient(), before) << "until it is collected";
    player.tap("okButton");
    EXPECT_GT(player.coinsClient(), 1e6);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.play(5);
    player.tap("closeButton"); // in the window about the new VIP level
    auto store = [] { return Qel::contextManager().hasContext("credit"); };
    EXPECT_TRUE(store());
    KeyEvent back(SceneEvent::KEY_DOWN, KeyEvent::BACK, false, false, false);
    player.application().engine.stage().dispatch(back);
    player.play(1);
    EXPECT_FALSE(store());
    EXPECT_FALSE(Qel::popupManager().current()) << "who has bought something is not offered more";
}

/// Two purchases are verified before the player has collected either. Each must call its own buyer's
/// callback.
TEST(Purchase, TwoPendingPurchasesCallTheirOwnBuyers) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6, .vipPoints = 40});
    player.signIn();
    std::string log;
    auto buy = [&log](const std::string& id) {
        Qel::storeManager().buyProductById(
            id, [&log, id](const ItemPack&) { log += id + " bought "; },
            [&log, id] { log += id + " failed "; });
    };
    ASSERT_TRUE(player.casino().faults.add("900 error 900007 once"));
    player.open("standIn store bought");
    buy("coins_1");   // raises the VIP level
    player.tap("OK"); // in the message that the purchase has failed
    player.open("standIn store failed");
    buy("coins_3");
    player.open("standIn store bought");
    EXPECT_EQ(std::exchange(log, ""), "coins_1 failed coins_3 failed ");
    buy("coins_2");
    player.watch(30);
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
    Value(record).set("vp", 50);
    player.casino().database.put("player", uid, record);
    player.open("standIn store bought");
    Qel::storeManager().buyProductById("coins_1");
    player.tap("okButton");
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
        ASSERT_TRUE(player.casino().faults.add("900 error 500 once"));
        Qel::storeManager().buyProductById("coins_1");
        player.tap("OK"); // in the message that the purchase has failed
        ASSERT_TRUE(player.casino().faults.add("900 garbage once"));
        Qel::storeManager().buyProductById("coins_2");
        player.play(5);
        EXPECT_EQ(player.casino().database.all("order").size(), 1u);
        EXPECT_EQ(player.coinsClient(), before);
    }
    for (const bool isFirst : {true, false}) {
        Player player(options);
        player.signIn();
        player.watch(60); // fails on an alert
        EXPECT_EQ(player.casino().database.all("order").size(), 3u);
        EXPECT_EQ(player.coinsClient(), player.coinsServer()) << (isFirst ? "now" : "only once");
    }
}

}
