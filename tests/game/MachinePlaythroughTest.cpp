/*
 * Plays the machine for thousands of rounds against a server that keeps its own count of the
 * coins, and compares it with the player's. Both counts start at the same sum and are compared
 * only while the machine rests, since in the middle of a round they may differ. A turn moves the
 * engine on by 0.05 s and then answers an open window, without which a round could wait for ever.
 * The random numbers have fixed seeds, so a failure can be repeated.
 */
#include "tests/support/MachineFixture.h"

#include "views/scene/Celebrations.h"

namespace dunmire {

/// Plays without end: presses the buttons of windows, and spins when the machine rests.
class Playthrough : public MachineTest {
protected:
    void SetUp() override {
        MachineTest::SetUp();
        casino.latency = 2;
        Qel::userData().coin = server.coins = 1e9;
    }
    bool comesToRest() {
        // The limit of 10000 turns, 500 s of play, makes a round that hangs fail the test instead
        // of blocking it.
        for (int i = 0; game->isBusy() && i < 10000; ++i) turn();
        return !game->isBusy();
    }
    void turn() {
        engine.turn(0.05);
        answer();
    }
    void answer() {
        if (PopUpCommand* shown = Qel::popupManager().current()) {
            for (const char* name : {"startButton", "okButton", "collectButton"}) {
                // A button that is hidden or not on the stage is passed over. One press ends the
                // call, because it may close the window that is being searched.
                auto* button = shown->find<DisplayObject>(name);
                if (button && button->visible() && button->stage())
                    return button->dispatch(SceneEvent::TRIGGERED);
            }
        }
    }
};

TEST_F(Playthrough, TwoThousandRoundsKeepTheCoinsEqual) {
    enter();
    for (int round = 0; round < 2000; ++round) {
        game->spin();
        if (round % 3 == 0) game->stopForce();
        ASSERT_TRUE(comesToRest()) << "round " << round;
        ASSERT_EQ(Qel::userData().coin, server.coins) << "round " << round;
    }
    // Equal coins prove little unless free spins and bonus games have really occurred among the
    // rounds.
    EXPECT_GT(server.sessions, 50);
    EXPECT_GT(server.bonuses, 50);
    engine.advance(5);
    EXPECT_EQ(engine.scheduler().size(), 0u) << "nothing is left over";
}

/// The machine is closed at random moments. At the next visit the round continues, and no coins are missing.
TEST_F(Playthrough, LeavingAtAnyMomentLosesNoCoins) {
    Random random(3);
    std::map<std::string, int> states;
    int rounds = 0;
    for (int visit = 0; visit < 300; ++visit) {
        enter();
        for (int64_t left = random.range(0, 400); left > 0; --left) {
            // skip if the server has free spins behind a bonus game, because they are played at the next visit
            if (!game->isBusy() && server.lucky + server.scatter == 0) {
                ASSERT_EQ(Qel::userData().coin, server.coins) << "visit " << visit;
                ++rounds;
                game->spin();
            }
            turn();
        }
        auto* bonus = Qel::contextManager().getContext<Context>("bonusGame");
        // Several of these can be true at once, and the first match counts. A popup during free
        // spins is noted as a popup, for example.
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

/// Random taps on the control bar at random times, and new levels in between.
TEST_F(Playthrough, RandomTapsLoseNoCoins) {
    constexpr double REWARD = 7;
    Value levels = Value::object();
    // Level 10 needs 600,000 exp and allows a bet of 2000. The reward goes to the player alone and
    // is missing from the server's count, so at level 60 the player must have 420 coins more at
    // the end.
    for (int i = 0; i < 300; ++i)
        levels.set(std::to_string(i),
                   Value::object({{"exp", i * 6e4}, {"maxbet", 1000 + 100 * i}, {"reward", REWARD}}));
    put("level", toJson(levels));
    put("ui_levelup", toJson(machineTables()["ui_pop_common"]["bonus_pop_ui"]));
    auto celebrations = make<Celebrations>();
    bool stopping = false;
    Qel::eventBus().listen(SlotEvent::SPIN_RESULT, [&](Event&) { stopping = true; });
    Qel::eventBus().listen(SlotEvent::ALL_SLOT_REEL_COMPLETE, [&](Event&) { stopping = false; });
    Qel::eventBus().listen(SlotEvent::ROLL_COMPLETE,
                           [&](Event&) { EXPECT_FALSE(stopping) << "no round ends while its reels turn"; });

    Random hands(5);
    constexpr const char* BUTTONS[] = {"spinButton",   "spinButton", "spinButton",   "stopButton",
                                       "reduceButton", "addButton",  "maxbetButton", "freespinButton"};
    for (const char* table : {"{}", R"({"bonus_effect": 1})"}) {
        payTableRow = table;
        enter();
        SlotGameController& bar = game->slotGameController();
        kit::Button* held = nullptr;
        for (int i = 0; i < 30000; ++i) {
            engine.turn(0.05);
            // Windows stay open for about a second on average, so taps and rounds also meet an
            // open one.
            if (hands.index(20) == 0) answer();
            platform.alerts->press(1); // whether the player likes the game
            // The hands act in one turn of eight, every 0.4 s on average. Holds are therefore
            // sometimes too short for auto spin and sometimes long enough.
            if (hands.index(8) > 0) continue;
            if (hands.index(4) == 0) game->stopForce();
            if (held) {
                touch(*held, TouchEvent::Phase::ended);
                // The touch is always ended, but it triggers the button only if no window has
                // opened over it meanwhile.
                if (!Qel::popupManager().current()) held->dispatch(SceneEvent::TRIGGERED);
                held = nullptr;
            } else if (!Qel::popupManager().current()) {
                kit::Button* button = bar.button(BUTTONS[hands.index(std::size(BUTTONS))]);
                if (button->visible() && button->isEnabled() && button->stage()) held = button;
                if (held) touch(*held, TouchEvent::Phase::began);
            }
        }
        // Auto spin would start one round after another, and the machine would not come to rest.
        game->setAutoSpin(false);
        ASSERT_TRUE(comesToRest());
        for (int i = 0; i < 400; ++i) turn(); // a new level's window may have opened with the last round
        EXPECT_EQ(Qel::userData().coin, server.coins + REWARD * Qel::userData().level);
        EXPECT_TRUE(bar.button("spinButton")->visible() && bar.button("addButton")->isEnabled());
        EXPECT_FALSE(bar.button("freespinButton")->visible() || bar.button("luckyButton")->visible());
        leave();
    }
    EXPECT_GT(Qel::userData().level, 50);
}

}
