#include "tests/support/MachineFixture.h"

namespace dunmire {

/// Somebody who plays on and on: presses what there is to press, and spins when the machine rests.
class Playthrough : public MachineTest {
protected:
    void SetUp() override {
        MachineTest::SetUp();
        casino.latency = 2;
        Qel::userData().coin = server.coins = 1e9;
    }
    bool comesToRest() {
        for (int i = 0; game->isBusy() && i < 10000; ++i) turn();
        return !game->isBusy();
    }
    void turn() {
        engine.turn(0.05);
        if (PopUpCommand* shown = Qel::popupManager().current()) {
            for (const char* name : {"startButton", "okButton", "collectButton"}) {
                auto* button = shown->find<DisplayObject>(name);
                if (button && button->visible() && button->stage())
                    return button->dispatch(SceneEvent::TRIGGERED);
            }
        }
    }
};

TEST_F(Playthrough, TwoThousandRounds) {
    enter();
    for (int round = 0; round < 2000; ++round) {
        game->spin();
        if (round % 3 == 0) game->stopForce();
        ASSERT_TRUE(comesToRest()) << "round " << round;
        ASSERT_EQ(Qel::userData().coin, server.coins) << "round " << round;
    }
    EXPECT_GT(server.sessions, 50);
    EXPECT_GT(server.bonuses, 50);
    engine.advance(5);
    EXPECT_EQ(engine.scheduler().size(), 0u) << "nothing is left over";
}

/// Torn away at any moment, the player finds the rest at the next visit, and has every coin.
TEST_F(Playthrough, LeavesInTheMiddle) {
    Random random(3);
    std::map<std::string, int> states;
    int rounds = 0;
    for (int visit = 0; visit < 300; ++visit) {
        enter();
        for (int64_t left = random.range(0, 400); left > 0; --left) {
            // free spins that the server keeps behind a bonus game are for the next visit
            if (!game->isBusy() && server.lucky + server.scatter == 0) {
                ASSERT_EQ(Qel::userData().coin, server.coins) << "visit " << visit;
                ++rounds;
                game->spin();
            }
            turn();
        }
        auto* bonus = Qel::contextManager().getContext<Context>("bonusGame");
        ++states[!game->isBusy()                    ? "rests"
                 : platform.http->running()         ? "waits for the server"
                 : Qel::popupManager().current()    ? "reads a popup"
                 : bonus && bonus->isOpened()       ? "plays a bonus game"
                 : game->isFreeSpin()               ? "plays free spins"
                 : game->effectContext()->current() ? "sees a win"
                                                    : "watches the reels"];
        leave();
    }
    EXPECT_EQ(states.size(), 7u) << "he has left in every state";
    EXPECT_GT(rounds, 300);
    enter();
    EXPECT_TRUE(comesToRest());
    for (int i = 0; i < 400; ++i) turn();
    EXPECT_EQ(engine.scheduler().size(), 0u);
}

}
