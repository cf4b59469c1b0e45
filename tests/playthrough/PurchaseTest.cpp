#include "playthrough/Player.h"

#include "Qel.h"
#include "app/StoreManager.h"
#include "datas/UserData.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "tests/playthrough/Folder.h"

namespace dunmire {

TEST(Store, SellsAndIsLeftWithTheBackKey) {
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
    player.tap("closeButton"); // of the new VIP level
    auto store = [] { return Qel::contextManager().hasContext("credit"); };
    EXPECT_TRUE(store());
    KeyEvent back(SceneEvent::KEY_DOWN, KeyEvent::BACK, false, false, false);
    player.application().engine.stage().dispatch(back);
    player.play(1);
    EXPECT_FALSE(store());
    EXPECT_FALSE(Qel::popupManager().current()) << "who has bought something is not offered more";
}

/// Both are verified one after the other, before the player has collected either.
TEST(Purchase, ThatWasPostponedCountsForTheNext) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6, .vipPoints = 40});
    player.signIn();
    ASSERT_TRUE(player.casino().faults.add("900 error 900007 once"));
    player.open("standIn store bought");
    Qel::storeManager().buyProductById("coins_1"); // brings the next VIP level
    player.tap("OK");                              // of the message that it has failed
    Qel::storeManager().buyProductById("coins_2");
    player.watch(30);
    EXPECT_GT(player.coinsServer(), 1e6);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    EXPECT_EQ(Qel::userData().vipPoints(), player.casino().record(Qel::userData().uid()).get<int>("vp"));
}

/// Paid, but neither verified nor handed over when the game ends.
TEST(Purchase, IsFinishedWithTheNextStart) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    {
        Player player(options);
        player.signIn();
        const double before = player.coinsServer();
        ASSERT_TRUE(player.casino().faults.add("900 error 900007 once"));
        player.open("standIn store bought");
        player.open("showBuy");
        player.tap("buyButton");
        player.tap("OK"); // of the message that it has failed
        EXPECT_EQ(player.coinsServer(), before);
    }
    for (const bool isFirst : {true, false}) {
        Player player(options);
        player.signIn();
        player.rest();
        EXPECT_GT(player.coinsServer(), 1e6);
        EXPECT_EQ(player.coinsClient(), player.coinsServer()) << (isFirst ? "now" : "only once");
    }
}

}
