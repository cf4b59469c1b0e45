// Tests what outlives every screen: celebrations between two rounds, a restart, automatic play.
#include "tests/support/MachineFixture.h"

#include "autoplay/TestRunner.h"
#include "orvo/engine/debug/Console.h"
#include "resource/PreferencesSetting.h"
#include "views/scene/Celebrations.h"
#include "views/scene/contexts/LoginContext.h"
#include "views/scene/contexts/casino/slots/popups/LevelUpPopUp.h"
#include "views/scene/popups/LotteryTicket.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

namespace dunmire {

// A machine fixture with a player who can gain levels. The tests don't call the Celebrations
// object; they see its work in popups, coins and events.
class CelebrationsTest : public MachineTest {
protected:
    void SetUp() override {
        MachineTest::SetUp();
        // The exp values are totals, not steps. One spin of 400 passes both 300 and 400, so the
        // player jumps from level 0 to 2, while 1e12 keeps level 3 out of reach.
        put("level", R"({"0": {"exp": 0, "maxbet": 1000}, "1": {"exp": 300, "maxbet": 1500, "reward": 10},
                         "2": {"exp": 400, "maxbet": 2000, "reward": 50, "vp_reward": 3}, "3": {"exp": 1e12}})");
        put("ui_levelup", R"({"_child": []})");
        celebrations = make<Celebrations>();
    }
    Ref<Celebrations> celebrations;
};

// The level rises with the first spin, and the machine stays held until okButton is pressed,
// although automatic play was on.
TEST_F(CelebrationsTest, ALevelUpIsShownWhenTheMachineRests) {
    enter();
    listen({SlotEvent::SPIN, SlotEvent::ROLL_COMPLETE});
    answer({{"AAB.."}, {"AAB.."}});
    game->setAutoSpin(true);
    game->spin();
    ASSERT_TRUE(waitFor([&] { return Qel::userData().level == 2; }));
    EXPECT_EQ(take(), "spin 400; roll_complete") << "automatic spins have ended";
    ASSERT_TRUE(popup<LevelUpPopUp>());
    // A reference into the popup, so it is read before okButton closes the window.
    const LevelUp& gain = popup<LevelUpPopUp>()->levelUp();
    // Both levels that were passed are paid together: 10 for level 1 and 50 for level 2.
    EXPECT_EQ(gain.reward, 60);
    EXPECT_EQ(gain.newMaxbet, 2000);
    // Taken before the press because the reward is credited on confirmation.
    double coins = Qel::userData().coin;
    press("okButton");
    // No spin may begin within these 0.2 seconds, or its bet of 400 would hide the 60 coins of the
    // reward.
    engine.advance(0.2);
    EXPECT_EQ(Qel::userData().coin, coins + 60);
    EXPECT_EQ(Qel::userData().vipPoints(), 3);
    EXPECT_EQ(game->maxBet(), 2000);
    EXPECT_EQ(take(), "roll_complete") << "the machine goes on where it was held";
}

TEST_F(CelebrationsTest, MissionsAreCelebratedInTheOrderOfCompletion) {
    std::string shown;
    // Whatever isn't a lottery ticket is noted as "mission", so the windows of the free spins
    // leave that word too.
    Qel::popupManager().listen("dispose_completed", [&](Event& event) {
        shown += event.data().handle<LotteryTicket>() ? "ticket " : "mission ";
    });
    Qel::eventBus().dispatch("finish_weekly_quest");
    engine.advance(1);
    EXPECT_EQ(shown, "mission ticket ") << "in the lobby nothing has to be waited for";

    enter();
    answer({{"S.... S.... S...."}, {"AAB.."}, {"AAB.."}, {"AAB.."}});
    game->spin();
    engine.advance(0.1);
    // The mission is finished while the round is still running, so its celebration has to wait
    // until the free spins are over.
    Qel::eventBus().dispatch("finish_weekly_quest");
    press("startButton");
    // Drops what was noted up to here, such as the window with startButton.
    shown.clear();
    press("okButton");
    // Two windows give 16 characters and the ticket makes 23, so more than 20 means that the
    // ticket has closed as well. The first "mission" is the window that ends the free spins.
    ASSERT_TRUE(waitFor([&] { return shown.size() > 20; })) << shown;
    EXPECT_EQ(shown, "mission mission ticket ") << "not in the middle of free spins";
}

// A machine counts if its level lies above the old level and not above the new one, and if the
// lobby lists it with the right type. For level 2, the step from 0 to 2 unlocks it, but 2 to 3
// doesn't, since it was open already.
TEST_F(CelebrationsTest, UnlocksTheMachinesOfTheNewLevels) {
    slotRow = R"({"level": 2, "type": 1})";
    // Comes after slotRow is set, because the machine's row is made from it.
    putMachine(105);
    struct {
        int from, to;
        const char* lobby;
        size_t machines;
    } cases[] = {
        {0, 2, R"({"online": {"105": {"type": 1}}})", 1},
        {2, 3, R"({"online": {"105": {"type": 1}}})", 0},
        {0, 1, R"({"online": {"105": {"type": 1}}})", 0},
        {0, 2, R"({"online": {"105": {"type": 4}}})", 0},
        {0, 2, "{}", 0},
    };
    for (const auto& [from, to, lobby, machines] : cases)
        EXPECT_EQ(LevelUp::between(app, from, to, *parseJson(lobby)).machines.size(), machines) << lobby;
}

// --- the whole game

class WholeGame : public testing::Test {
protected:
    // Members are built in the order of declaration, and the server takes the casino, so the
    // casino must stand first.
    Casino casino;
    Handset handset;
    SlotServer server{casino};
    TestMachine machine{R"({"name": "zombie", "index": 1, "mode": 2, "type": 1, "betMultiplier": 1,
        "bundle": "machines/zombie.bundle", "payouts": [[10, 12, 14], [20, 22, 24], [30, 32, 34], [40, 42, 44],
        [50, 52, 54], [0, 0, 0], [2, 3, 4], [3, 4, 5]]})",
                        R"({"scatter_mode_base": 3})"};

    void SetUp() override {
        casino.bundle("7.26.0/bundle/preload.bundle", "preload", machine.services.tables);
        casino.bundle("7.26.0/bundle/main.bundle", "main", machineTables());
        casino.bundle("7.26.0/bundle/casino.bundle", "lobby");
        casino.bundle("7.26.0/bundle/slots/online_slots.bundle", "");
        casino.bundle("7.26.0/machines/zombie.bundle", "");
        casino.reply(1, R"({"uid": "u1", "ssid": "s1", "token": "t1", "new": 1})");
        casino.reply(51, R"({"coin": 1000000, "exp": 0, "level": 0})");
        casino.reply(108, R"({"online": {"105": {"type": 1, "jp": 0}}})");
        // A function instead of a fixed reply: server.enter() has to run whenever a client enters
        // the machine, not once during set-up.
        casino.commands[102] = [this](const Value&) { return Casino::Reply{0, server.enter()}; };
        server.handler = machine.handler;
    }
};

TEST_F(WholeGame, TenRestartsLeakNothing) {
    Client client(casino, handset);
    ASSERT_TRUE(client.opened("login"));
    // Signing in once is enough. After each restart the loop expects the lobby without another
    // login.
    Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
    // the default sink would keep the lines in memory
    LogSink log = setLogSink([](std::string_view, std::string_view) {});
    [[maybe_unused]] size_t before = 0; // used in builds with sanitizers only
    for (int start = 0; start < 10; ++start) {
        ASSERT_TRUE(client.opened("lobby")) << start;
        Qel::gameManager().loadSlot(105);
        ASSERT_TRUE(client.opened("slot_game")) << start;
        client.wait(3);
        Qel::slotGame()->spin();
        // Each round restarts at another moment of the spin, from 0 to 4.5 seconds after its
        // start.
        client.wait(0.5 * start);
        Console::callCommand("restartApp");
        client.wait(1);
        EXPECT_FALSE(Qel::contextManager().hasContext("slot_game"));
        // free the test's own records before memory is measured
        casino.took();
        casino.fetched.clear();
        // The cast is unchecked and relies on the test client having a FakeHttp as its platform's
        // http.
        static_cast<FakeHttp&>(*client.platform.http).requests.clear();
#if __has_feature(address_sanitizer)
        size_t now = __sanitizer_get_current_allocated_bytes();
        // Measured after the fifth restart, so memory that the first rounds allocate once and keep
        // doesn't count. The five restarts after it may add less than 2000 bytes together.
        if (start == 4) before = now;
        if (start == 9) EXPECT_LT(now, before + 2000);
#endif
    }
    ASSERT_TRUE(client.opened("lobby"));
    setLogSink(log);
}

/// Whatever frame of a move the session ends in, the next one starts as usual.
TEST_F(WholeGame, CanStartAgainAtAnyMomentOfAMove) {
    Client client(casino, handset);
    ASSERT_TRUE(client.opened("login"));
    Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
    ASSERT_TRUE(client.opened("lobby"));
    client.wait(2);
    // Ends the session the given number of frames into a move and checks that the next start
    // reaches the lobby, where the caller can begin another move.
    auto restartAfter = [&](int frames) {
        client.wait(frames / 60.0);
        Console::callCommand("restartApp");
        client.wait(2);
        EXPECT_FALSE(Qel::contextManager().hasContext("loadingBar")) << "nobody is signed in yet";
        EXPECT_TRUE(client.opened("lobby"));
        client.wait(2);
        // Here the bar may still exist as long as it isn't shown; before the sign-in it must not
        // exist at all.
        EXPECT_FALSE(Qel::contextManager().isShown("loadingBar"));
    };
    for (const int frames : {0, 1, 2, 3, 5, 8, 13, 30}) {
        SCOPED_TRACE(frames);
        // The first move of each turn leads into the machine, the second, by exitSlot, out of it.
        // Both are cut off after the same number of frames.
        Qel::gameManager().loadSlot(105);
        restartAfter(frames);
        Qel::gameManager().loadSlot(105);
        ASSERT_TRUE(client.opened("slot_game"));
        client.wait(2);
        Qel::slotGame()->exitSlot();
        restartAfter(frames);
    }
}

/// Automatic play signs in, plays the machine until free spins and the bonus game have come, and leaves.
TEST_F(WholeGame, AutomaticPlayCoversSpinsFreeSpinsAndBonusGame) {
    Client client(casino, handset);
    ASSERT_TRUE(client.opened("login"));
    server.script = {{"AAB.."}, {"N.... .N... ..N.."}, {"S.... S.... S...."}};
    bool ended = false;
    auto runner = make<AndroidTestRunner>(*parseJson(R"({"autoTest": 1, "slotId": 105, "bet": 150})"));
    // Replaces what the runner does at its end, so that the test can see it.
    runner->exit = [&] { ended = true; };
    runner->test();
    EXPECT_FALSE(client.engine->stage().touchable());
    // At most 20 minutes of the client's time, in steps of one minute.
    for (int minutes = 0; minutes < 20 && !ended; ++minutes) client.wait(60);
    EXPECT_TRUE(ended);
    EXPECT_TRUE(client.engine->stage().touchable());
    EXPECT_EQ(Qel::gameManager().schedule(), "lobby");
    EXPECT_GE(server.bonuses, 1);
    EXPECT_GE(server.sessions, 1);
    // The account began with 1000000 coins from the reply to command 51; server.coins is the sum
    // of bets and wins since then.
    EXPECT_EQ(Qel::userData().coin, server.coins + 1e6);
}

}
