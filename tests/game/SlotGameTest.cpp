#include "tests/support/MachineFixture.h"

#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

/// Rounds of one machine: 4 lines, bets from 100 to 1000 a line.
class SlotGameTest : public MachineTest {
protected:
    double coins() const { return Qel::userData().coin - 1e6; }
};

TEST_F(SlotGameTest, ARoundFromThePriceToTheWin) {
    enter();
    listen({SlotEvent::SPIN, SlotEvent::SOTP_REEL, SlotEvent::SPIN_RESULT, SlotEvent::STOP_REEL_COMPLETE,
            SlotEvent::ALL_REEL_COMPLETE, SlotEvent::ALL_SLOT_REEL_COMPLETE, SlotEvent::SHOW_WIN,
            SlotEvent::ROLL_COMPLETE});
    game->listen(SlotEvent::BINGO_EFFECT_COMPLETE, [this](Event& event) { note(event); });

    answer({{"AAA.. ..... .....", R"({"win": 1000})"}, {"ABCAB"}});
    game->spin();
    EXPECT_EQ(coins(), -400);
    game->spin();
    EXPECT_EQ(coins(), -400) << "one at a time";
    engine.advance(0.1);
    EXPECT_EQ(take(), "spin 400; stop_reel 0:5; stop_reel 1:9; stop_reel 2:13; stop_reel 3:17; stop_reel 4:21; "
                      "spin_result");
    ASSERT_TRUE(rests());
    EXPECT_EQ(take(), "stop_reel_complete 1; stop_reel_complete 2; stop_reel_complete 3; stop_reel_complete 4; "
                      "stop_reel_complete 5; all_reel_complete; all_slot_reel_complete; show_win; "
                      "bingo_effect_complete; roll_complete");
    EXPECT_EQ(coins(), 600);
    EXPECT_EQ(game->win(), 1000);
    EXPECT_EQ(Qel::userData().exp(), 400);
    EXPECT_EQ(game->reelsContext()->reel(3)->getSymbolFromReels()[1], 1);

    game->spin();
    ASSERT_TRUE(rests());
    EXPECT_EQ(game->win(), 0);
    EXPECT_EQ(take().find("show_win"), std::string::npos);
}

/// What the reels are told when the grid is one symbol short of a bonus, and when the player won't wait.
TEST_F(SlotGameTest, ANearWinHoldsTheLastReelsBack) {
    payTableRow =
        R"({"special_bingo_condition": {"2": [2, [2, 2, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0], 5]}})";
    enter();
    listen({SlotEvent::SOTP_REEL, SlotEvent::CHANCE, SlotEvent::RESET_REEL_DELAY, SlotEvent::STOP_REELS_FORCE,
            SlotEvent::ALL_REEL_COMPLETE, SlotEvent::ALL_SLOT_REEL_COMPLETE});
    const std::string ordered = "stop_reel 0:5; stop_reel 1:9; stop_reel 2:13",
                      suspense = "; all_reel_complete; stop_reel 3:12 x0.75; stop_reel 4:24 x0.75; change",
                      forced = "; stop_reel 3:10 x1; stop_reel 4:10 x1; stop_force",
                      end = "; all_reel_complete; all_slot_reel_complete";
    constexpr double NEVER = 100;
    struct {
        const char* window;
        double stopAt; ///< seconds from the answer on
        std::string told;
    } cases[] = {
        {"N.N..", NEVER, ordered + suspense + end},
        {"N.N..", -0.1, ordered + forced + end},
        {"N.N..", 0.5, ordered + forced + end},
        {"N.N..", 3, ordered + suspense + "; stop_force" + end},
        {"AABAB", 0.5, ordered + "; stop_reel 3:17; stop_reel 4:21; stop_force" + end},
        {"BBNNA", NEVER,
         "stop_reel 0:5; all_reel_complete; stop_reel 1:12 x0.75; stop_reel 2:24 x0.75; stop_reel 3:36 x0.75; "
         "stop_reel 4:48 x0.75; change; reset_reel_delay 3:8 x1; reset_reel_delay 4:16 x1" +
             end},
    };
    for (const auto& [window, stopAt, told] : cases) {
        answer({{window}});
        casino.latency = 30;
        game->spin();
        engine.advance(0.3);
        if (stopAt < 0) game->stopForce();
        ASSERT_TRUE(waitFor([&] { return !events.empty(); }));
        if (stopAt > 0 && stopAt < NEVER) {
            engine.advance(stopAt);
            game->stopForce();
            game->stopForce();
        }
        ASSERT_TRUE(rests());
        EXPECT_EQ(take(), told) << window << " " << stopAt;
    }
}

TEST_F(SlotGameTest, AutomaticSpinsFollowOneAnother) {
    enter();
    listen({SlotEvent::SPIN, SlotEvent::ROLL_COMPLETE, SlotEvent::MONEY_NOT_ENOUGH});
    Qel::userData().coin = 900;
    answer({{"AAA..", R"({"win": 300})"}, {"AAB.."}, {"AAB.."}});
    game->setAutoSpin(true);
    game->spin();
    ASSERT_TRUE(rests());
    EXPECT_EQ(take(),
              "spin 400; spin 400; roll_complete; spin 400; roll_complete; money_not_enough; roll_complete")
        << "the next spin begins before the end of the last is announced";
    EXPECT_EQ(Qel::userData().coin, 0);
    EXPECT_FALSE(game->isAutoSpin());
}

/// Three scatters win free spins; three more in the middle of them win others.
TEST_F(SlotGameTest, FreeSpinsAreOneSession) {
    enter();
    game->setBet(200);
    listen({SlotEvent::SPIN, SlotEvent::ENTER_LUCKY_SPIN, SlotEvent::ROLL_COMPLETE, SlotEvent::END_LUCKY_SPIN,
            SlotEvent::LUKCY_SPIN_COMPLETE});
    answer({{"S.... S.... S....", R"({"win": 50, "scatter": 3})"},
            {"AAA..", R"({"win": 1000})"},
            {"S.... S.... S....", R"({"scatter": 2})"},
            {"AAB.."},
            {"AAA..", R"({"win": 2000})"}});
    game->spin();
    press("startButton");
    EXPECT_EQ(take(), "spin 800; roll_complete; enter_lucky 3");
    EXPECT_EQ(game->slotGameController().lucky(), 3);
    EXPECT_EQ(coins(), -750);
    EXPECT_TRUE(game->isFreeSpin() && game->isScatter() && game->isBusy());

    press("okButton");
    EXPECT_EQ(take(), "spin 800; roll_complete; spin 800; roll_complete; spin 800; roll_complete; spin 800; "
                      "end_lucky; lucky_complete; roll_complete");
    EXPECT_EQ(coins(), 2250);
    EXPECT_EQ(game->win(), 3000);
    EXPECT_FALSE(game->isBusy() || game->isFreeSpin());
}

}
