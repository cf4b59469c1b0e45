/*
 * Plays whole rounds on a test machine with a scripted server and compares the events, coins and
 * popups with what is expected. A test fills slotRow, payTableRow or the tables first, calls
 * enter(), hands the server its replies with answer() and then spins. Replies are used up one per
 * spin, free spins included. listen() chooses the events to record, and take() returns and clears
 * them, so each check covers only the time since the last. rests() waits for the machine to become
 * idle, and leave() ends a visit so that the next one starts afresh.
 */
#include "tests/support/MachineFixture.h"

#include "definition/SNSId.h"
#include "definition/SlotId.h"
#include "orvo/engine/debug/Console.h"
#include "services/QuestManager.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

/// Rounds on a machine with 4 lines and bets from 100 to 1000 per line.
class SlotGameTest : public MachineTest {
protected:
    // The gain since the start of the test, over all its rounds and visits, as the player begins
    // with 1e6 coins.
    double coins() const { return Qel::userData().coin - 1e6; }
};

TEST_F(SlotGameTest, ARoundSubtractsTheBetAndCreditsTheWin) {
    enter();
    listen({SlotEvent::SPIN, SlotEvent::SOTP_REEL, SlotEvent::SPIN_RESULT, SlotEvent::STOP_REEL_COMPLETE,
            SlotEvent::ALL_REEL_COMPLETE, SlotEvent::ALL_SLOT_REEL_COMPLETE, SlotEvent::SHOW_WIN,
            SlotEvent::ROLL_COMPLETE});
    // This event is heard at the game itself, so it needs a listener of its own beside those of
    // listen().
    game->listen(SlotEvent::BINGO_EFFECT_COMPLETE, [this](Event& event) { note(event); });

    answer({{"AAA.. ..... .....", R"({"win": 1000})"}, {"ABCAB"}});
    game->spin();
    // 4 lines at 100 are taken when the spin starts, before the answer is there.
    EXPECT_EQ(coins(), -400);
    game->spin();
    EXPECT_EQ(coins(), -400) << "one at a time";
    engine.advance(0.1);
    // The stops of all reels are announced together when the answer comes, each reel 4 later than
    // the one before: 5, 9, 13, 17, 21.
    EXPECT_EQ(take(), "spin 400; stop_reel 0:5; stop_reel 1:9; stop_reel 2:13; stop_reel 3:17; stop_reel 4:21; "
                      "spin_result");
    ASSERT_TRUE(rests());
    EXPECT_EQ(take(), "stop_reel_complete 1; stop_reel_complete 2; stop_reel_complete 3; stop_reel_complete 4; "
                      "stop_reel_complete 5; all_reel_complete; all_slot_reel_complete; show_win; "
                      "bingo_effect_complete; roll_complete");
    // 1000 won less the 400 of the bet.
    EXPECT_EQ(coins(), 600);
    EXPECT_EQ(game->win(), 1000);
    // Experience grows by the bet, not by the win.
    EXPECT_EQ(Qel::userData().exp(), 400);
    EXPECT_EQ(game->reelsContext()->reel(3)->getSymbolFromReels()[1], 1);

    game->spin();
    ASSERT_TRUE(rests());
    // The win of the round before must not remain when a round wins nothing.
    EXPECT_EQ(game->win(), 0);
    EXPECT_EQ(take().find("show_win"), std::string::npos);
}

/// The reels' orders if one bonus symbol is missing, and if the player presses STOP during the near win.
TEST_F(SlotGameTest, ANearWinDelaysTheLastReels) {
    payTableRow =
        R"({"special_bingo_condition": {"2": [2, [2, 2, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0], 5]}})";
    enter();
    listen({SlotEvent::SOTP_REEL, SlotEvent::CHANCE, SlotEvent::RESET_REEL_DELAY, SlotEvent::STOP_REELS_FORCE,
            SlotEvent::ALL_REEL_COMPLETE, SlotEvent::ALL_SLOT_REEL_COMPLETE});
    // These pieces are put together into the expected records. In suspense the last two reels stop
    // at 12 and 24 with factor 0.75; when forced, both stop at 10 with factor 1.
    const std::string ordered = "stop_reel 0:5; stop_reel 1:9; stop_reel 2:13",
                      suspense = "; all_reel_complete; stop_reel 3:12 x0.75; stop_reel 4:24 x0.75; change",
                      forced = "; stop_reel 3:10 x1; stop_reel 4:10 x1; stop_force",
                      end = "; all_reel_complete; all_slot_reel_complete";
    // Marks the cases without a press of STOP; it isn't waited for.
    constexpr double NEVER = 100;
    struct {
        const char* window;
        // A negative value means a press before the answer has come.
        double stopAt; ///< seconds after the answer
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
        // Delays the answer, so that 0.3 seconds after the spin it is still on its way and the
        // case -0.1 can press STOP before it.
        casino.latency = 30;
        game->spin();
        engine.advance(0.3);
        if (stopAt < 0) game->stopForce();
        // The first recorded event shows that the answer has arrived; stopAt is counted from here.
        ASSERT_TRUE(waitFor([&] { return !events.empty(); }));
        if (stopAt > 0 && stopAt < NEVER) {
            engine.advance(stopAt);
            game->stopForce();
            // A second press must change nothing: each expected text has stop_force at most once.
            game->stopForce();
        }
        ASSERT_TRUE(rests());
        EXPECT_EQ(take(), told) << window << " " << stopAt;
    }
}

TEST_F(SlotGameTest, AutoSpinStartsTheNextRound) {
    enter();
    listen({SlotEvent::SPIN, SlotEvent::ROLL_COMPLETE, SlotEvent::MONEY_NOT_ENOUGH});
    // Enough for exactly three spins: 900 - 400 + 300 = 800, then 400, then 0. The fourth is
    // refused, and that ends automatic play.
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
    // The bet can be changed again, as nothing is running any more.
    EXPECT_TRUE(game->slotGameController().root()->child<kit::Button>("reduceButton")->isEnabled());
}

/// Three scatters win free spins. Three more scatters during these win more free spins in the same session.
TEST_F(SlotGameTest, FreeSpinsWonDuringFreeSpinsExtendTheSession) {
    enter();
    // 200 on each of 4 lines, so the spins are announced with 800.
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
    // A higher limit in the middle of a session must not disturb the number of free spins.
    game->setMaxBet(2000); // the player reaches a new level
    EXPECT_EQ(game->slotGameController().lucky(), 3);
    // 800 paid for the spin and 50 won by it.
    EXPECT_EQ(coins(), -750);
    EXPECT_TRUE(game->isFreeSpin() && game->isScatter() && game->isBusy());

    ASSERT_TRUE(waitFor([&] { return popup<FeatureGameClearingPopUp>(); }));
    EXPECT_EQ(popup<FeatureGameClearingPopUp>()->count(), 4) << "it tells how many were played";
    press("okButton");
    EXPECT_EQ(take(), "spin 800; roll_complete; spin 800; roll_complete; spin 800; roll_complete; spin 800; "
                      "end_lucky; lucky_complete; roll_complete");
    // -750 and the wins of 1000 and 2000; the free spins cost nothing.
    EXPECT_EQ(coins(), 2250);
    // The session's wins are added up, without the 50 of the spin that started it.
    EXPECT_EQ(game->win(), 3000);
    EXPECT_FALSE(game->isBusy() || game->isFreeSpin());
}

/// If the server's answer lacks the number of free spins, none are played; otherwise they would never end.
TEST_F(SlotGameTest, FreeSpinsWithoutANumberAreNotPlayed) {
    enter();
    // A zero and a null must both count as no free spins, even though the window shows three
    // scatters.
    for (const char* more : {R"({"scatter": 0})", R"({"scatter": null})"}) {
        answer({{"S.... S.... S....", more}});
        game->spin();
        ASSERT_TRUE(rests());
        EXPECT_FALSE(game->isFreeSpin() || popup<PopUpCommand>());
    }
}

/// The new lucky spins must join the running session, because two sessions would end each other.
TEST_F(SlotGameTest, LuckySpinsWonByTheLastOneExtendTheSession) {
    enter();
    listen({SlotEvent::SPIN, SlotEvent::ENTER_LUCKY_SPIN, SlotEvent::END_LUCKY_SPIN});
    answer({{"L.... L.... L...."}, {"AAB.."}, {"L.... L.... L...."}, {"AAB.."}, {"AAA.."}});
    game->spin();
    press("startButton");
    press("okButton");
    EXPECT_EQ(take(), "spin 400; enter_lucky 2; spin 400; spin 400; spin 400; spin 400; end_lucky");
    // The replies name no wins, so the client's balance is compared with the one that the server
    // has kept.
    EXPECT_EQ(coins(), server.coins - 1e6);
    EXPECT_FALSE(game->isBusy());
}

/// The server counts the bet of the spin that wins lucky spins, and the client must show the same.
TEST_F(SlotGameTest, MissionsCountTheBetOfASpinThatWinsLuckySpins) {
    // The aim of 1000 is out of reach here, so the mission stays open and its progress can be
    // read.
    put("weekly_quest", R"({"4": {"id": 4, "aim_id": 12, "aim_value": 1000}})");
    Qel::userData().resetWeeklyQuest(*parseJson(R"({"4": {}})"), 500);
    Qel::questManager().init();
    enter();
    answer({{"L.... L.... L...."}, {"AAB.."}, {"AAB.."}});
    game->spin();
    press("startButton");
    press("okButton");
    ASSERT_TRUE(rests());
    // Only the paid spin counts, 4 lines at 100. The two lucky spins add nothing.
    EXPECT_EQ(Qel::userData().weeklyQuest()[4]->progress, 400);
}

/// Pending spins of the last visit, and free spins from rewards.
TEST_F(SlotGameTest, PendingGamesAndSpinsContinueAtTheNextVisit) {
    struct {
        const char *what, *reply;
        // Bets per line of lucky spins that were given as rewards. 200 and 300 on 4 lines are
        // announced as 800 and 1200, and the 5 lucky spins in the same reply are not played.
        std::vector<double> rewards;
        std::string told; ///< expected events, with the total bets of the spins
        // The bet per line after the session. Leftover spins at 300 end at 100 again, but rewards
        // and a bonus game leave the bet at 200.
        double betAfter;
    } cases[] = {
        {"lucky spins",
         R"({"bet": 300, "lucky": 2})",
         {},
         "enter_lucky 2; spin 1200; spin 1200; end_lucky",
         100},
        {"free spins", R"({"bet": 200, "scatter": 1})", {}, "enter_lucky 1; spin 800; end_lucky", 100},
        {"lucky ones first",
         R"({"bet": 200, "lucky": 1, "scatter": 1})",
         {},
         "enter_lucky 1; spin 800; end_lucky",
         100},
        {"without a bet", R"({"bet": 0, "scatter": 1})", {}, "enter_lucky 1; spin 400; end_lucky", 100},
        {"rewards, each at its own bet",
         R"({"lucky": 5})",
         {200, 300},
         "enter_lucky 1; spin 800; spin 1200; end_lucky",
         200},
        {"free spins behind a bonus game",
         R"({"bet": 200, "bonus": [3], "scatter": 2})",
         {},
         "enter_lucky 2; spin 800; spin 800; end_lucky",
         200},
        {"none", R"({"bet": 300, "lucky": 0, "bonus": []})", {}, "", 100},
    };
    // Before the first enter(), because leftover spins are part of the visit.
    listen({SlotEvent::SPIN, SlotEvent::ENTER_LUCKY_SPIN, SlotEvent::END_LUCKY_SPIN});
    for (const auto& [what, reply, rewards, told, betAfter] : cases) {
        SCOPED_TRACE(what);
        // Set before entering, when the machine looks for leftover spins; by the end of the case
        // the list must be empty.
        Qel::userData().lucky = rewards;
        answer({{"AAB.."}, {"AAB.."}});
        enter(*parseJson(reply));
        // Only the case with a bonus game has a name that ends in "game"; its prize must be
        // collected before the free spins start.
        if (std::string_view(what).ends_with("game")) press("collectButton");
        if (!told.empty()) {
            ASSERT_TRUE(waitFor([&] { return popup<FeatureGameStartingPopUp>(); }));
            // For "enter_lucky 2; spin 1200; spin 1200; end_lucky" there are 3 semicolons, so 2
            // spins.
            const int spins = int(std::ranges::count(told, ';')) - 1; // between "enter_lucky" and "end_lucky"
            EXPECT_EQ(popup<FeatureGameStartingPopUp>()->count(), spins);
            press("startButton");
            press("okButton");
        }
        EXPECT_TRUE(rests());
        EXPECT_EQ(take(), told);
        EXPECT_EQ(game->bet(), betAfter);
        EXPECT_TRUE(Qel::userData().lucky.empty());
        // Two replies were given, but some cases use one or none. The rest must not reach the next
        // case.
        server.script.clear();
        leave();
    }
}

/// Some machines close their screen during the bonus game. The end of the game must reach them in any case.
TEST_F(SlotGameTest, ABonusGameAndItsSpinArePaidOnce) {
    listen({SlotEvent::OPEN_SLOT, SlotEvent::OPEN_BONUS_GAME, SlotEvent::ENTER_BONUS_GAME,
            SlotEvent::BONUS_COMPLETE, SlotEvent::ROLL_COMPLETE});
    for (bool closes : {false, true}) {
        // Set before enter(), so that the visit uses it.
        payTableRow = closes ? R"({"bonus_effect": 1})" : "{}";
        enter();
        // Drops the events of entering, among them the first "open".
        take();
        // The coins go on from case to case, so the gain is measured from here.
        double before = coins();
        answer({{"N.... .N... ..N..", R"({"win": 100, "bonus": [2, 5]})"}});
        game->spin();
        press("collectButton");
        ASSERT_TRUE(rests());
        EXPECT_EQ(take(), std::string("open_bonus; enter_bonus [2,5]; bonus_win {\"win\":700,\"idle\":true,"
                                      "\"spinResult\":null}; ") +
                              (closes ? "open; roll_complete" : "roll_complete"));
        EXPECT_EQ(game->win(), 700);
        // The list 2, 5 is worth 7 times the bet of 100. With 100 from the spin and 400 paid, 400
        // remain.
        EXPECT_EQ(coins() - before, 400) << "700 of the game, 100 that the spin has won beside it";
        EXPECT_TRUE(game->slotGameController().button("addButton")->isEnabled());
        leave();
    }
    // Two spins of 400. The bonus games themselves give no experience.
    EXPECT_EQ(Qel::userData().exp(), 800);

    // a bonus game that is left from the last visit, without a spin in this one
    enter(*parseJson(R"({"bet": 0, "bonus": [3]})"));
    press("collectButton");
    ASSERT_TRUE(rests());
    EXPECT_EQ(coins(), 800 + 300);
    EXPECT_EQ(Qel::userData().exp(), 800);
    leave();

    // if the bonus game's layout is missing, its prize is paid at once
    put("ui_bonus", "{}");
    enter();
    answer({{"N.... .N... ..N..", R"({"bonus": [2, 5]})"}});
    game->spin();
    ASSERT_TRUE(rests());
    // 1100 from before, 400 paid and 700 won, this time without a press of collectButton.
    EXPECT_EQ(coins(), 1100 - 400 + 700);
}

/// By this machine's rules the list means two lucky spins.
TEST_F(SlotGameTest, ABonusGameWithoutALayoutStillGivesItsFreeSpins) {
    slotRow =
        R"({"bonusClass": "views.scene.contexts.casino.slots.online.games.amusement_park.AmusementParkGame"})";
    put("ui_bonus", "{}");
    // The machine's id is given too, as the test is about the rules of this particular machine.
    enter({}, SlotId::AMUSEMENT_PARK);
    answer({{"N.... .N... ..N..", R"({"bonus": [1, 2]})"}, {"AAB.."}, {"AAB.."}});
    game->spin();
    press("startButton");
    press("okButton");
    ASSERT_TRUE(rests());
    // Both replies behind the bonus round were used, so the two lucky spins were really played.
    EXPECT_TRUE(server.script.empty());
    // Only the first spin was paid for, and the list itself pays no coins here.
    EXPECT_EQ(coins(), -400);
}

/// After the bonus game the control bar must still show that the spins are free.
TEST_F(SlotGameTest, FreeSpinsContinueAfterABonusGame) {
    for (const char* row : {"{}", R"({"bonus_effect": 1})"}) {
        payTableRow = row;
        enter();
        answer({{"S.... S.... S....", R"({"scatter": 2})"}, {"N.... .N... ..N..", R"({"bonus": [2]})"}});
        game->spin();
        press("startButton");
        press("collectButton");
        // At 0 the last free spin has been started but the session is not over, so the bar must
        // not offer a paid spin or a change of the bet yet.
        ASSERT_TRUE(waitFor([&] { return game->slotGameController().lucky() == 0; }));
        EXPECT_TRUE(game->slotGameController().button("freespinButton")->visible());
        EXPECT_FALSE(game->slotGameController().button("spinButton")->visible());
        EXPECT_FALSE(game->slotGameController().button("addButton")->isEnabled());
        press("okButton");
        ASSERT_TRUE(rests());
        leave();
    }
}

/// The machine can't continue. The player sees a message that ends the game.
TEST_F(SlotGameTest, ASpinWithoutAResultEndsTheGame) {
    // The text shows the code, so the alert tells which error was found.
    put("string", R"({"4": {"text": "error {0}"}})");
    for (std::string reply : {"error", "no window", "silence"}) {
        enter();
        // Replaces the scripted server for this command; the function is set anew in each turn
        // because it refers to the turn's reply.
        casino.commands[CommandId::SPIN] = [&](const Value&) {
            return Casino::Reply{reply == "error" ? 7 : 0, Value::object({{"win", 5}})};
        };
        // A delay so long that the client's time limit ends the wait first.
        casino.latency = reply == "silence" ? 1 << 20 : 0;
        game->spin();
        ASSERT_TRUE(waitFor([&] { return platform.alerts->current(); })) << reply;
        EXPECT_EQ(platform.alerts->current()->text, reply == "error" ? "error 7" : "error 201200");
        EXPECT_TRUE(game->isBusy());
        // Closes the alert, or the next turn would find this one instead of its own.
        platform.alerts->press(0);
        leave();
    }
}

/// A message closes when a bonus game opens, and the next message is shown. Only a fatal message stays.
TEST_F(SlotGameTest, ABonusGameClosesAllMessagesExceptFatalOnes) {
    // Gives the messages a layout with a text field, as the test reads their text.
    Qel::getData("ui_pop_common").set("msg_pop_ui1", *parseJson(R"({"_child": [
        {"_class": "scene.text.TextField", "name": "msgText", "width": 100, "height": 20},
        {"_class": "kit.controls.Button", "name": "okButton"},
        {"_class": "kit.controls.Button", "name": "closeButton"}]})"));
    for (bool isFatal : {false, true}) {
        enter();
        answer({{"N.... .N... ..N..", R"({"bonus": [2, 5]})"}});
        while (Qel::systemPopupManager().current()) Qel::systemPopupManager().current()->complete();
        // The messages below are shown while the reels still turn, so they are open when the bonus
        // game starts.
        game->spin();
        engine.advance(0.5);
        // Shows that a message closed by the bonus game still runs its end handler, on which
        // something may depend. The fatal message gets no handler.
        bool isCredited = false;
        if (isFatal)
            Qel::showRefreshMessage("first");
        else
            Qel::showMessage("first")->setOnEnd([&] { isCredited = true; });
        Qel::showMessage("second");
        ASSERT_TRUE(waitFor([] { return Qel::contextManager().hasContext("bonusGame"); }));
        engine.advance(0.5);
        // The remaining message must be in the system's popup manager, not in that of the game.
        EXPECT_FALSE(dynamic_cast<MessagePopUp*>(Qel::popupManager().current()));
        const auto* message = dynamic_cast<MessagePopUp*>(Qel::systemPopupManager().current());
        ASSERT_TRUE(message && message->msgText());
        // The fatal message stays in front; an ordinary one is gone and the second has taken its
        // place.
        EXPECT_NE(message->msgText()->text().find(isFatal ? "first" : "second"), std::string::npos);
        EXPECT_EQ(isCredited, !isFatal);
        leave();
    }
}

/// Level-ups and themes pause the machine between two rounds.
TEST_F(SlotGameTest, APausedMachineDoesNotSpin) {
    enter();
    answer({{"AAB.."}, {"AAB.."}});
    listen({SlotEvent::SPIN, SlotEvent::ROLL_COMPLETE});
    game->setAutoSpin(true);
    game->spin();
    game->setPause(true);
    ASSERT_TRUE(rests());
    EXPECT_EQ(take(), "spin 400; roll_complete");
    game->setPause(false);
    // No time has passed since the pause ended, so this roll_complete can't be the end of the new
    // spin. The held round is announced once more, after the next spin has begun.
    EXPECT_EQ(take(), "spin 400; roll_complete");
    // Without this the machine would spin on and not come to rest.
    game->setAutoSpin(false);
    EXPECT_TRUE(rests());
}

/// A quest machine shows a completed quest between two rounds, after free spins and popups, and waits until the
/// player closes the window.
TEST_F(SlotGameTest, AQuestIsShownBetweenRounds) {
    slotRow = R"({"mode": 4, "quest": [1]})";
    std::vector<std::string> shown;
    // Stands in for the quest window: it notes which kind was asked for and adds a context named
    // "quest", which keeps the machine waiting until read() removes it.
    Console::registerCommand("showQuest", {2, [&](const Value& its) {
                                               shown.push_back(its[0].text());
                                               Qel::contextManager().addContext("quest", make<Context>());
                                           }});
    auto read = [&] {
        Qel::contextManager().dispose("quest");
        engine.advance(0.2);
    };
    // The machine's row must be in the tables before the setting is made from it.
    putMachine(105);
    Qel::gameManager().setSlotSetting(make<SlotSetting>(Qel::services(), 105));
    // Nearly done, 9 of 10, so that entering shows the information and not the completion.
    Qel::userData().updateQuest(*parseJson(R"({"type": 6, "current": 9, "complete": 10})"));

    answer({{"AAB.."}});
    enter(*parseJson(R"({"bet": 100, "scatter": 1})"));
    press("startButton");
    press("okButton");
    ASSERT_TRUE(rests());
    EXPECT_TRUE(shown.empty()) << "a free spin was left";
    leave();
    // The same machine again, now without leftover spins, so the information is shown at once.
    enter();
    EXPECT_EQ(shown, (std::vector<std::string>{"information"}));
    read();

    answer({{"S.... S.... S....", R"({"scatter": 1})"}, {"AAB.."}, {"AAB.."}});
    game->spin();
    // The quest is completed while the reels turn; the window has to wait for the free spin and
    // for the popup after it.
    Qel::userData().updateQuest(*parseJson(R"({"type": 6, "current": 10, "complete": 10, "multiply": 3})"));
    press("startButton");
    EXPECT_EQ(shown.size(), 1u) << "neither while the reels turn nor before free spins";
    const auto levelUp = make<FeatureGameStartingPopUp>("ui_freespin_starting", 1, SNSId::SCATTER);
    // Puts a popup in the way at the moment when the free spins end, as a level-up would. The
    // listener is removed below, so that later sessions don't push it again.
    const auto celebration = Qel::eventBus().listen(SlotEvent::LUKCY_SPIN_COMPLETE,
                                                    [&](Event&) { Qel::popupManager().push(levelUp); });
    press("okButton");
    engine.advance(1);
    EXPECT_EQ(shown.size(), 1u) << "there is something to celebrate";
    Qel::eventBus().unlisten(celebration);
    press("startButton");
    engine.advance(1);
    // Lets the machine go on after the popup, the way the end of a celebration does.
    game->setPause(false);
    ASSERT_TRUE(waitFor([&] { return shown.size() == 2; }));
    EXPECT_EQ(shown[1], "complete");
    engine.advance(3);
    // Time alone doesn't release the machine; the quest window must be closed.
    EXPECT_TRUE(game->isBusy());
    read();
    EXPECT_FALSE(game->isBusy());
    game->spin();
    ASSERT_TRUE(rests());
    // A completion is shown once, not again after the next round.
    EXPECT_EQ(shown.size(), 2u);

    // the player has read a message meanwhile
    auto note = [] { return make<FeatureGameStartingPopUp>("ui_freespin_starting", 1, SNSId::SCATTER); };
    answer({{"AAB.."}});
    game->spin();
    Qel::userData().updateQuest(*parseJson(R"({"type": 6, "current": 10, "complete": 10, "multiply": 3})"));
    const auto message = note();
    // This manager is not the one used above, but its popups must hold back the quest as well.
    Qel::systemPopupManager().push(message);
    ASSERT_TRUE(rests());
    EXPECT_EQ(shown.size(), 2u);
    message->complete();
    engine.advance(1);
    EXPECT_EQ(shown.size(), 3u);
    read();
    leave();

    // a popup from the last screen opens on this one, and may lead to another machine
    for (const bool isLeft : {false, true}) {
        // While the manager is paused the popup only waits, so it opens after the change to the
        // new screen.
        Qel::popupManager().setPause(true);
        Qel::popupManager().push(note());
        enter();
        Qel::popupManager().setPause(false);
        engine.advance(1);
        // On the first pass 3 windows were shown before and the fourth follows when the popup
        // closes. On the second pass the number stays 4, because the player is already leaving.
        EXPECT_EQ(shown.size(), isLeft ? 4u : 3u);
        if (isLeft) {
            Qel::contextManager().addContext("background", make<Context>()); // is disposed of first
            game->exitSlot();
        }
        Qel::popupManager().current()->complete();
        engine.advance(1);
        EXPECT_EQ(shown.size(), 4u);
        // exitSlot has ended this visit, so leave() must not follow.
        if (isLeft) break;
        read();
        leave();
    }
    // The command refers to local variables of this test and must not outlive them.
    Console::unregisterCommand("showQuest");
}

TEST_F(SlotGameTest, TheLastQuestLeadsToTheNextMachineOrTheLobby) {
    listen({SlotEvent::DISPOSE});
    // With 0 there is no next machine and the way leads to the lobby; 105 leads to that machine.
    for (int next : {0, 105}) {
        enter();
        game->setOpenNewSlot({.id = next});
        KeyEvent back(SceneEvent::KEY_DOWN, KeyEvent::BACK, false, false, false);
        // The key alone must close the screen at once, before any time has passed.
        engine.stage().dispatch(back);
        EXPECT_TRUE(game->isDisposed()) << "without the question whether to end the game";
        // A second request to leave must change nothing, which the single "dispose" below
        // confirms.
        game->exitSlot();
        ASSERT_TRUE(waitFor([&] { return Qel::gameManager().schedule() == (next ? "online" : "lobby"); }));
        EXPECT_EQ(take(), "dispose");
        EXPECT_FALSE(Qel::contextManager().hasContext("slot_game"));
    }
}

}
