#include "playthrough/Player.h"

#include "tests/playthrough/Folder.h"

namespace dunmire {

/// Paid, but neither verified nor handed over when the game ends.
TEST(Purchase, IsFinishedWithTheNextStart) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    {
        Player player(options);
        player.signIn();
        ASSERT_TRUE(player.casino().faults.add("900 error 900007 once"));
        player.open("standIn store bought");
        player.open("showBuy");
        player.tap("buyButton");
        player.tap("OK"); // of the message that it has failed
        EXPECT_EQ(player.coinsServer(), 1e6);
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
