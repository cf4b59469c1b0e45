// The VIP rooms: all that a long evening brings, and what becomes of a player who is torn away in the middle.
#include "playthrough/Player.h"

#include "GameManager.h"
#include "Qel.h"
#include "orvo/engine/context/ContextManager.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/casino/slots/games/FreeSpinContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

class VipRooms : public testing::TestWithParam<int> {
protected:
    Folder folder;
    Player player{{.pack = "build/check/content",
                   .data = folder.path,
                   .seed = 2,
                   .coins = 1e12,
                   .level = 60,
                   .vipPoints = 5000,
                   .anyBet = true}};
};

TEST_P(VipRooms, PayEveryCoin) {
    player.signIn();
    player.enter(GetParam());
    player.spin(100);
    // until everything has been seen that they can bring
    const Player::Tally& tally = player.tally();
    while (tally.spins < 600 && (tally.freeSpins == 0 || tally.jackpots == 0)) player.spin(10);
    EXPECT_TRUE(player.idle());
    EXPECT_GT(tally.freeSpins, 0);
    EXPECT_GT(tally.jackpots, 0);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.leave();
}
INSTANTIATE_TEST_SUITE_P(All, VipRooms, testing::Values(401, 403, 404));

/// Whoever leaves finds the server's coins, the next machine, and free spins that wait for him.
TEST_F(VipRooms, LetGoAtAnyMoment) {
    player.signIn();
    for (const double moment : {0.0, 0.02, 1.0, 2.5, 4.5}) {
        player.enter(401);
        player.press();
        player.play(moment);
        player.enter(105); // from machine to machine, as the server can send him
        EXPECT_FALSE(Qel::contextManager().hasContext(ContextName::EFFECT)) << moment;
        player.spin(1);
        EXPECT_EQ(player.coinsClient(), player.coinsServer()) << moment;
    }
    player.enter(401);
    player.spinUntil(SlotEvent::ENTER_LUCKY_SPIN);
    player.play(1);
    player.leave();
    player.rest();
    player.play(3); // a new level has been reached on the way
    EXPECT_EQ(player.coinsClient(), player.coinsServer());

    player.enter(401);
    auto* room = VipSlotGame::current();
    ASSERT_TRUE(room->isFreeSpin());
    const int left = room->freeSpinCount();
    const double coins = player.coinsClient();
    player.play(9);
    EXPECT_EQ(room->freeSpinPanel().spinCount(), left);
    room->spin();
    player.rest();
    EXPECT_FALSE(room->isFreeSpin());
    EXPECT_GE(player.coinsClient(), coins) << "they cost nothing";
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
}

}
