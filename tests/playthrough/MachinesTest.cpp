#include "playthrough/Player.h"

#include "tests/playthrough/Folder.h"

namespace dunmire {

/// Every machine of the content pack, with all that its spins lead to.
class WholeMachines : public testing::TestWithParam<int> {
protected:
    Folder folder;
    Player player{
        {.pack = "build/check/content", .data = folder.path, .coins = 1e9, .level = 100, .anyBet = true}};
};

TEST_P(WholeMachines, ComeToRestWithEveryCoinInItsPlace) {
    player.signIn();
    player.enter(GetParam());
    player.spin(150);
    EXPECT_TRUE(player.idle());
    EXPECT_EQ(player.tally().spins, 150);
    EXPECT_GT(player.tally().wins, 20);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    EXPECT_EQ(player.errors(), std::vector<std::string>());
    player.leave();
}

/// The server offers it again at the next visit; until then nobody may count differently.
TEST(ABonusGame, CanBeLeft) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e7, .level = 30});
    player.signIn();
    for (double moment : {0.5, 5.0}) {
        player.enter(225);
        player.spinUntil("slot_enter_bonus");
        player.play(moment);
        player.leave();
        player.rest();
    }
    player.enter(225);
    player.spin(2); // each begins with a comparison
    EXPECT_GE(player.tally().bonusGames, 4);
}

TEST(AnotherStart, FindsThePlayerAsHeWas) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    double before = 0, coins = 0;
    {
        Player player(options);
        player.signIn();
        before = player.coinsClient();
        player.enter(402);
        player.spin(7);
        player.leave();
        coins = player.coinsClient();
    }
    Player player(options);
    player.signIn();
    EXPECT_EQ(player.coinsClient(), coins);
    EXPECT_EQ(player.coinsServer(), coins);
    EXPECT_NE(coins, before);
}

INSTANTIATE_TEST_SUITE_P(All, WholeMachines,
                         testing::Values(105, 107, 108, 109, 110, 111, 112, 201, 202, 204, 205, 207, 208, 209,
                                         210, 211, 212, 213, 214, 215, 216, 217, 218, 219, 220, 221, 222, 223,
                                         225, 226, 227, 228, 229, 230, 231, 233, 234, 235, 236, 237, 238, 239,
                                         240, 242, 243, 244, 245, 247, 248, 249, 250, 251, 252, 253, 254, 255,
                                         256, 257, 258, 259, 260, 261, 262, 301, 302, 303, 304, 305, 402));

}
