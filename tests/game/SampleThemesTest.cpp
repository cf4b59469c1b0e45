// Tests one small theme of each kind.
#include "tests/support/MachineFixture.h"

#include "orvo/engine/debug/Console.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

namespace {

/// Each pumpkin shows the next number of the server's list. The last number ends the game.
class PumpkinGame : public BonusGame {
public:
    using BonusGame::BonusGame;

    // The script starts last, because it looks for the pumpkins by name and they must exist by
    // then.
    void onOpened() override {
        BonusGame::onOpened();
        setScore(0);
        for (int i = 1; i <= 6; ++i) root()->add<Quad>(100, 100, 0xFF8800).setName(fmt::format("pumpkin{}", i));
        shown.run(play());
    }
    // Plays the same script as a player would, only with the picks made automatically. The
    // callback isn't used.
    void test(std::function<void()>) override { picks().playAlone(shown); }

private:
    // One pick for each number and a further one to end the game. With the list 4, 5 the score
    // goes to 4, then 9, and the third pick completes the game.
    Script play() {
        while (hasArgs()) {
            // Picks are accepted only while the script waits here, so a tap during the fade below
            // has no effect. The Ref keeps the pumpkin alive until the fade is over.
            Ref<DisplayObject> pumpkin = co_await picks().among(*root(), "pumpkin");
            // The score rises before the fade, so it can be read right after the tap.
            setScore(score() + int(nextArg()));
            co_await tween(pumpkin, {{"alpha", 0}}, {.seconds = 1.5});
            pumpkin->dispose();
        }
        co_await picks().among(*root(), "pumpkin");
        co_await seconds(1);
        onComplete();
    }
};

/// The list's first number is the number of free spins that the game gives.
class LampGame : public BonusGame {
public:
    using BonusGame::BonusGame;

    // Gives no score. After two seconds it hands over to free spins, and the starting window gets
    // its own label.
    void onOpened() override {
        BonusGame::onOpened();
        shown.after(2, [this] {
            goOnWithFreeSpins({.count = int(nextArg()), .dress = [](FeatureGameStartingPopUp& window) {
                                   // The dress function only registers a callback; the button is
                                   // looked up once the window is open.
                                   window.setOnOpen([&window] {
                                       window.find<kit::Button>("startButton")->setLabel("Your wish");
                                   });
                               }});
        });
    }
};

/// The cauldron boils before a win is shown. Bonus wins show only the cauldron.
class WitchEffect : public DefaultEffect {
    Script onShowWin(Ref<SpinResult> result) override {
        co_await seconds(1);
        // The first bingo alone decides, so the result must hold at least one.
        if (result->bingos()[0]->type != BingoData::TYPE_BONUS1) co_await playAll(result);
    }
};

/// Throws an exception in the middle of its script.
class BrokenEffect : public DefaultEffect {
    Script onShowWin(Ref<SpinResult>) override {
        // After this wait the exception arises when the engine resumes the script, not while the
        // round is starting it.
        co_await seconds(1);
        throw std::runtime_error("no cauldron");
    }
};
}

// Registers the classes above under names that slotRow can refer to.
class SampleThemes : public MachineTest {
protected:
    void SetUp() override {
        MachineTest::SetUp();
        auto& classes = app.runtime.classes;
        // The pointer is never used and only tells the lambda which T to build. A bonus game is
        // made from a list of three values: a text, any value and an integer.
        auto bonus = [&]<typename T>(T*, const char* name) {
            classes.add(name, [](const Value& its) -> Ref<Object> {
                return make<T>(its[0].text(), its[1], its[2].integer());
            });
        };
        bonus((PumpkinGame*)nullptr, "test.PumpkinGame");
        bonus((LampGame*)nullptr, "test.LampGame");
        classes.add<WitchEffect>("test.WitchEffect");
        classes.add<BrokenEffect>("test.BrokenEffect");
    }
};

// Plays the same game twice: by taps, then through the console command, where nobody taps.
TEST_F(SampleThemes, APickGameIsPlayedByThePlayerOrAutomatically) {
    slotRow = R"({"bonusClass": "test.PumpkinGame"})";
    enter();
    answer({{"N.... .N... ..N..", R"({"bonus": [4, 5]})"}});
    game->spin();
    Context* bonus = nullptr;
    ASSERT_TRUE(waitFor([&] {
        bonus = Qel::contextManager().getContext<Context>("bonusGame");
        // The context can exist before it is open, and its pumpkins are added only in onOpened.
        return bonus && bonus->isOpened();
    }));
    auto tap = [&](const char* name) {
        // Null once the pumpkin was disposed of; the tap then does nothing.
        auto* pumpkin = bonus->root()->child(name);
        if (pumpkin) touch(*pumpkin, TouchEvent::Phase::ended);
    };
    auto score = [&] { return bonus->root()->child<TextField>("scoreText")->text(); };
    tap("pumpkin2");
    // Falls into the fade of pumpkin2, which takes 1.5 seconds, so it isn't counted.
    tap("pumpkin3");
    EXPECT_EQ(score(), "4") << "one at a time";
    engine.advance(2);
    tap("pumpkin2");
    EXPECT_EQ(score(), "4") << "it is gone";
    tap("pumpkin3");
    engine.advance(2);
    EXPECT_EQ(score(), "9");
    // The list is used up, so this third pick ends the game.
    tap("pumpkin1");
    press("collectButton");
    ASSERT_TRUE(rests());
    // The score of 9 is paid at the bet of 100 per line: 900, less the 400 of the spin.
    EXPECT_EQ(Qel::userData().coin, 1e6 - 400 + 900);

    double coins = Qel::userData().coin;
    Console::callCommand("testbonus");
    EXPECT_TRUE(game->isBusy());
    ASSERT_TRUE(rests()) << "it presses everything itself";
    EXPECT_GE(Qel::userData().coin, coins);
    leave();
    // The command exists only as long as the machine is open.
    EXPECT_FALSE(Console::hasCommand("testbonus"));
}

TEST_F(SampleThemes, ABonusGameCanEndInFreeSpins) {
    slotRow = R"({"bonusClass": "test.LampGame"})";
    enter();
    listen({SlotEvent::SPIN, SlotEvent::BONUS_COMPLETE, SlotEvent::ENTER_LUCKY_SPIN, SlotEvent::ROLL_COMPLETE});
    // The second reply adds a win large enough for a celebration, which must not let a paid spin
    // slip in before the free ones.
    for (const char* reply : {R"({"bonus": [2]})", R"({"bonus": [2], "win": 100000})"}) {
        answer({{"N.... .N... ..N..", reply}, {"AAB.."}, {"AAB.."}});
        game->spin();
        // Switched on while the round runs, so automatic play would take any gap between the bonus
        // game and the free spins.
        game->setAutoSpin(true);
        ASSERT_TRUE(
            waitFor([&] { return popup<FeatureGameStartingPopUp>() && popup<PopUpCommand>()->root(); }));
        engine.advance(0.2);
        EXPECT_EQ(popup<PopUpCommand>()->find<kit::Button>("startButton")->label(), "Your wish");
        press("startButton");
        // Switched off before the session ends, or the machine would go on with a paid spin.
        game->setAutoSpin(false);
        press("okButton");
        EXPECT_EQ(take(), "spin 400; bonus_win {\"win\":0,\"idle\":false,\"spinResult\":null}; roll_complete; "
                          "enter_lucky 2; spin 400; roll_complete; spin 400; roll_complete")
            << "no automatic spin in between, also when a great win was celebrated: " << reply;
        EXPECT_FALSE(game->isBusy());
    }
}

/// The new free spins begin at the same bet after the result of the old ones was shown, with no paid spin in
/// between.
TEST_F(SampleThemes, ABonusGameInTheLastFreeSpinCanAddFreeSpins) {
    slotRow = R"({"bonusClass": "test.LampGame"})";
    listen({SlotEvent::SPIN, SlotEvent::ENTER_LUCKY_SPIN, SlotEvent::LUKCY_SPIN_COMPLETE});
    // The replies are set before entering, because the pending free spin belongs to the visit
    // itself.
    answer({{"N.... .N... ..N..", R"({"bonus": [2]})"}, {"AAB.."}, {"AAB.."}});
    enter(*parseJson(R"({"bet": 200, "scatter": 1})"));
    press("startButton");
    game->setAutoSpin(true);
    press("okButton");
    game->setAutoSpin(false);
    press("startButton");
    press("okButton");
    EXPECT_EQ(take(),
              "enter_lucky 1; spin 800; lucky_complete; enter_lucky 2; spin 800; spin 800; lucky_complete");
    // None of the three spins was paid for, although each is announced with its total bet of 800.
    EXPECT_EQ(Qel::userData().coin, 1e6);
    EXPECT_EQ(game->bet(), 100);
    EXPECT_FALSE(game->isBusy());
}

TEST_F(SampleThemes, AThemeEffectReplacesTheDefaultEffect) {
    slotRow = R"({"effectClass": "test.WitchEffect"})";
    enter();
    listen({SlotEvent::SHOW_WIN});
    for (const char* window : {"AAA..", "N.... .N... ..N.."}) {
        answer({{window}});
        game->spin();
        ASSERT_TRUE(waitFor([&] { return take() == "show_win"; }));
        // Checks both sides of the effect's first second: at 0.9 nothing is shown, at 1.1 the win
        // is, unless it is a bonus win.
        engine.advance(0.9);
        EXPECT_FALSE(game->effectContext()->current());
        engine.advance(0.2);
        EXPECT_EQ(bool(game->effectContext()->current()), window[0] == 'A');
        if (window[0] == 'N') press("collectButton");
        ASSERT_TRUE(rests());
    }
}

// If the exception stopped the round for good, rests() would fail.
TEST_F(SampleThemes, ARoundEndsEvenIfItsEffectThrows) {
    slotRow = R"({"effectClass": "test.BrokenEffect"})";
    enter();
    answer({{"AAA.."}});
    game->spin();
    EXPECT_TRUE(rests());
}
}
