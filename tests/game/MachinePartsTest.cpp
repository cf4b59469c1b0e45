// Tests parts of a machine separately: control bar, reels, the sequence of win effects.
#include "tests/support/MachineFixture.h"

#include "datas/SymbolConfig.h"
#include "scene/Clip.h"
#include "views/scene/display/slot/ReelHorizontal.h"

namespace dunmire {

class ControlBar : public MachineTest {
protected:
    void SetUp() override {
        MachineTest::SetUp();
        enter();
        engine.advance(1); // the display of the first bet has counted up
        bar = &game->slotGameController();
        // take() returns the events of these kinds noted since its last call, and empties the
        // note.
        listen({SlotEvent::BET_CHANGE, SlotEvent::SPIN, SlotEvent::STOP_REELS_FORCE});
    }
    // Sends only the start of a touch. The bet buttons react to that already, while the spin
    // button needs the end too, because the length of the hold counts.
    void tap(const char* button) { touch(*bar->button(button), TouchEvent::Phase::began); }
    std::string text(const char* name) { return bar->text(name)->text(); }
    SlotGameController* bar = nullptr;
};

TEST_F(ControlBar, PlusAndMinusWrapAroundTheBetSteps) {
    EXPECT_EQ(text("betText"), "100");
    EXPECT_EQ(text("lineText"), "4");
    tap("addButton");
    EXPECT_EQ(take(), "bet_change 150");
    EXPECT_EQ(text("totalBetText"), "400") << "it counts up";
    engine.advance(0.6);
    EXPECT_EQ(text("totalBetText"), "600");
    tap("reduceButton");
    tap("reduceButton");
    EXPECT_EQ(take(), "bet_change 100; bet_change 1000");
    EXPECT_EQ(text("betText"), "1K");
    EXPECT_TRUE(game->isMaxBet());
    tap("addButton");
    EXPECT_EQ(bar->bet(), 100);

    tap("addButton");
    tap("addButton");
    // 120 is no step of the bar, so plus cannot simply count on from the step chosen before. It
    // looks for the next higher one, 150.
    bar->setBet(120); // free spins set the bet this way
    tap("addButton");
    EXPECT_EQ(bar->bet(), 150) << "the first step above";
    // With a limit of 100 a single step is left, and the chosen index lies beyond it, so the bet
    // falls back to 100. Plus then wraps round to the same bet and reports no change.
    bar->setBetIndex(8);
    game->setMaxBet(100);
    EXPECT_EQ(bar->bet(), 100) << "fewer steps than before";
    take();
    tap("addButton");
    EXPECT_EQ(take(), "");
}

// A touch of 0.4 s is a plain spin, and one of 0.6 s starts auto spin while the finger is still
// down. The three answers serve the short touch and two auto spins.
TEST_F(ControlBar, HoldingSpinStartsAutoSpin) {
    answer({{"AAB.."}, {"AAB.."}, {"AAB.."}});
    auto& spin = *bar->button("spinButton");
    touch(spin, TouchEvent::Phase::began);
    engine.advance(0.4);
    touch(spin, TouchEvent::Phase::ended);
    EXPECT_EQ(take(), "spin 400");
    EXPECT_FALSE(bar->isAutoSpin());
    EXPECT_FALSE(bar->button("addButton")->isEnabled());
    ASSERT_TRUE(rests());
    EXPECT_TRUE(bar->button("addButton")->isEnabled());

    touch(spin, TouchEvent::Phase::began);
    engine.advance(0.6);
    EXPECT_TRUE(bar->isAutoSpin() && bar->button("stopButton")->visible() && !spin.visible());
    touch(spin, TouchEvent::Phase::ended);
    EXPECT_EQ(take(), "spin 400; stop_force") << "letting go stops the first one at once";
    // Each poll empties the note, so this holds only in the poll that finds the next auto spin
    // alone. After stopButton that round still runs to its end.
    ASSERT_TRUE(waitFor([&] { return take() == "spin 400"; }));
    bar->button("stopButton")->trigger();
    ASSERT_TRUE(rests());
    EXPECT_TRUE(spin.visible());

    bar->button("maxbetButton")->trigger();
    EXPECT_EQ(take(), "bet_change 1000");
    bar->button("maxbetButton")->trigger();
    EXPECT_EQ(take(), "spin 4000") << "it was there already";
}

TEST_F(ControlBar, ATapOnTheReelsStopsThemAtOnce) {
    answer({{"AAB.."}, {"AAB.."}});
    DisplayObject& area = *bar->getContext("ui_forceStopButton")->root();
    // The touch begins while the machine rests and causes no event by itself. It stays down for
    // both rounds, so each spin is followed by its own stop.
    touch(area, TouchEvent::Phase::began);
    for (int i = 0; i < 2; ++i) {
        game->spin();
        ASSERT_TRUE(rests());
    }
    EXPECT_EQ(take(), "spin 400; stop_force; spin 400; stop_force");
    touch(area, TouchEvent::Phase::ended);
    game->spin();
    ASSERT_TRUE(rests());
    EXPECT_EQ(take(), "spin 400");
}

// --- reels

class ReelsTest : public MachineTest {};

TEST_F(ReelsTest, StoppingDispatchesEachStepAndShowsTheResult) {
    enter();
    answer({{"ABC.. CBA.. BBB.."}});
    ReelsContext& reels = *game->reelsContext();
    reels.enableChangeEvent(true);
    std::string steps;
    // Notes a dot for a step down and a bar for one without movement, then row and symbol where a
    // symbol starts in the three rows shown. reelIndex counts from 0 but reel() from 1: these
    // steps belong to the second column, B B B, while shown() below reads the first, A C B.
    reels.listen("change", [&](Event& event) {
        const Value& step = event.data();
        if (step["reelIndex"].integer() != 1) return;
        steps += step["needMoveDown"].boolean() ? "." : "|";
        if (step["stopIndex"].integer() < 3 && step["stopOffset"].integer() == 0)
            steps += fmt::format("{}:{}", step["stopIndex"].integer(), step["symbolId"].integer());
    });
    game->spin();
    ASSERT_TRUE(rests());
    // The reel moves down, so the bottom row of the result comes in first: row 2, then 1, then 0.
    EXPECT_TRUE(steps.ends_with("..2:2.1:2.0:2|")) << steps;
    auto shown = [&] {
        std::vector<int> window;
        for (int row = 1; row <= 3; ++row) window.push_back(reels.reel(1)->getSymbolFromReels()[size_t(row)]);
        return window;
    };
    EXPECT_EQ(shown(), (std::vector{1, 3, 2}));
    // Cells count row by row, five to a row, and instance 0 of a reel is the symbol above the
    // window. So cell 5, in row 1 of the first reel, is its instance 2.
    EXPECT_EQ(reels.getReelSymbol(5), reels.reel(1)->getSymbolInstance(2));
    EXPECT_EQ(reels.getReelSymbol(-1), reels.reel(5)->getSymbolInstance(0)) << "above the window";

    Qel::contextManager().close("slot_game");
    engine.advance(0.5);
    Qel::contextManager().open("slot_game");
    ASSERT_TRUE(waitFor([&] { return game->isOpened(); }));
    EXPECT_EQ(shown(), (std::vector{1, 3, 2}));

    // Cells 0 and 5 are the upper two rows of reel 1. Their symbols are hidden during the effect,
    // while cell 10 below them is not on the line and stays.
    auto win = make<BingoData>(Win{.type = 1, .winId = 1, .winLine = {0, 5}});
    Qel::eventBus().dispatch(SlotEvent::SHOW_REEL_EFFECT, win);
    EXPECT_FALSE(reels.getReelSymbol(0)->visible() || reels.getReelSymbol(5)->visible());
    EXPECT_TRUE(reels.getReelSymbol(10)->visible());
    Qel::eventBus().dispatch(SlotEvent::REEL_EFFECT_COMPLETE);
    EXPECT_TRUE(reels.getReelSymbol(0)->visible());
}

TEST_F(ReelsTest, ReelsAreLitDuringANearWinUntilTheyStop) {
    enter();
    Sprite& root = *game->reelsContext()->root();
    std::vector<Clip*> lights;
    for (int reel = 1; reel <= 5; ++reel) {
        lights.push_back(&root.add<Clip>(std::vector<Ref<Texture>>()));
        lights.back()->setName(fmt::format("reelScatterEffect_{}", reel));
        lights.back()->setVisible(false);
    }
    auto lit = [&] {
        std::string lit;
        for (const Clip* light : lights) lit += light->visible() ? '*' : '.';
        return lit;
    };
    Qel::eventBus().dispatch(SlotEvent::CHANCE, make<BingoChance>(2, BingoChance::BONUS, 4));
    EXPECT_EQ(lit(), "..**.");
    answer({{"ABC.. CBA.. BBB.."}});
    game->spin();
    ASSERT_TRUE(rests());
    EXPECT_EQ(lit(), ".....");
}

/// Scatters of a near win are lit, and so are the reels that still turn. Normally two scatters are needed, in
/// free spins one.
TEST_F(ReelsTest, ScattersOfANearWinAreLitInRooms) {
    // Takes the place of the game and notes the calls for lighting in one string, so their order
    // is compared too. isShaking() is true throughout, which leaves isFreeSpin() to decide whether
    // the position moves.
    struct Owner : Context, ReelsOwner {
        Context& context() override { return *this; }
        SpinResult* result() const override { return spin.get(); }
        bool isFreeSpin() const override { return free; }
        bool isShaking() const override { return true; }
        Point position() const override { return at; }
        void setPosition(Point position) override { at = position; }
        void showScatterSymbolEffect(int cell, int) override { lit += fmt::format(" {}", cell); }
        void closeScatterSymbolEffect() override { lit += " off"; }
        Ref<SpinResult> spin;
        bool free = false;
        Point at{40, 30};
        std::string lit;
    };
    enter();
    Value layout = Qel::getDataRow("ui_slot_common", "reels");
    auto owner = make<Owner>();
    auto reels = make<ReelsContext>(owner.get());
    reels->create();
    reels->open();
    engine.advance(0.3);
    ASSERT_TRUE(reels->isOpened());
    int rested = 0;
    reels->listen(SlotEvent::ALL_REEL_COMPLETE, [&](Event&) { ++rested; });

    // The order of the cases matters: the first leaves its scatters lit, so the "off" that ends
    // them appears at the start of the second.
    struct {
        const char* window;
        bool free;
        std::string lit;
    } cases[] = {
        // three scatters win free spins, so they stay lit until the free spins begin
        {"S.S.S", false, " 0 2 4"},
        {"..S.S", true, " off 2 4 off"},
        {"S....", false, " off"},
        {"S....", true, " 0 off"},
    };
    for (const auto& [window, free, lit] : cases) {
        owner->free = free;
        auto cells = TestMachine::window(window);
        Value result = Value::list(std::vector<Value>(cells.begin(), cells.end()));
        owner->spin = make<SpinResult>(100, 4, Value::object({{"result", result}}));
        owner->dispatch(SlotEvent::SPIN, 400);
        engine.advance(0.5);
        EXPECT_EQ(owner->at != (Point{40, 30}), free);
        // The delays rise from 4 to 20, so the reels come to rest from left to right, and the
        // scatters are lit in that order.
        for (int reel = 0; reel < 5; ++reel)
            owner->dispatch(SlotEvent::SOTP_REEL,
                            Value::object({{"index", reel}, {"delay", 4 * (reel + 1)}, {"result", result}}));
        ASSERT_TRUE(waitFor([&] { return rested > 0; }));
        rested = 0;
        reels->reels_onComplete();
        EXPECT_EQ(owner->at, (Point{40, 30}));
        EXPECT_EQ(std::exchange(owner->lit, ""), lit) << window << free;
    }
    reels->dispose();
    engine.advance(0.2);
}

TEST_F(ReelsTest, AHorizontalReelHasItsOwnSymbols) {
    enter();
    auto symbols =
        make<SymbolConfig>(*parseJson(R"({"height":[1,1],"appear":[[1,1]],"overlap":[[]]})"), 0, Qel::random());
    // The reel has symbols only once it is both initialised and on the stage, and either may come
    // first. After one of the two the list is empty, and a repeated init() must leave it at five.
    for (bool shownFirst : {false, true}) {
        auto reel = make<ReelHorizontal>();
        for (int i = 1; i <= 5; ++i) {
            auto& cell = reel->add<Quad>(90, 90);
            cell.setName(fmt::format("symbol{}", i));
            // The cells stand at -100, 0, 100, 200 and 300. The middle three are the window, hence
            // the expected 0, 100 and 200 after the stop.
            cell.setX(float(i * 100 - 200));
        }
        reel->setSymbolConfig(symbols);
        if (shownFirst)
            engine.stage().add(reel);
        else
            reel->init();
        EXPECT_TRUE(reel->getSymbolFromReels().empty());
        if (shownFirst)
            reel->init();
        else
            engine.stage().add(reel);
        reel->init();
        ASSERT_EQ(reel->getSymbolFromReels().size(), 5u);

        reel->play();
        engine.advance(1);
        reel->stop(std::vector{2, 1, 2});
        ASSERT_TRUE(waitFor([&] { return !reel->isPlaying(); }));
        engine.advance(2);
        for (int i = 1; i <= 3; ++i) EXPECT_EQ(reel->getSymbolInstance(i)->x(), float(i * 100 - 100));
        auto shown = reel->getSymbolFromReels();
        EXPECT_EQ((std::vector{shown[1], shown[2], shown[3]}), (std::vector{2, 1, 2}));
        reel->dispose();
    }
}

// --- win effects

namespace {

/// An effect that records its orders, and ends when the test says so.
struct NotedEffect : IEffect {
    explicit NotedEffect(std::string& log, std::function<void()>& end) : log(log), end(end) {}
    void initialize(Ref<SpinResult>, int type, std::function<void()> onComplete) override {
        shown = type;
        end = std::move(onComplete);
    }
    void play() override {
        log += fmt::format(" {}", shown);
        playing = true;
    }
    void stop() override { playing = false; }
    void dispose() override {}
    bool isPlaying() const override { return playing; }
    std::string& log;
    std::function<void()>& end;
    int shown = 0;
    bool playing = false;
};

struct NotedEffects : EffectContext {
    using EffectContext::EffectContext;
    Ref<IEffect> createEffect(int) const override { return make<NotedEffect>(log, end); }
    mutable std::string log;
    mutable std::function<void()> end;
};

}

TEST_F(ReelsTest, WinEffectsPlayInTheOrderOfTheirKinds) {
    enter();
    auto effects = make<NotedEffects>(game->setting(), *game);
    game->listen(SlotEvent::BINGO_EFFECT_COMPLETE, [&](Event&) { effects->log += " done"; });
    // Two wins of kind 1 play one effect, 6 waits for 1 although it is listed first, and 2 takes
    // the place of 1. Kinds in the filter are left out, and if nothing remains, the end is
    // reported at once.
    struct {
        std::vector<int> wins, filter;
        std::string log;
    } cases[] = {
        {{1, 3, 1}, {}, " 1 3 done"}, {{6, 1}, {}, " 1 6 done"}, {{1, 2}, {}, " 2 done"},
        {{5}, {5}, " done"},          {{1, 6}, {1}, " 6 done"},
    };
    for (const auto& [types, filter, log] : cases) {
        SpinResult::Wins wins;
        for (int type : types) wins.push_back(make<BingoData>(Win{.type = type}));
        auto result = make<SpinResult>(100, 4, Value::object());
        result->setBingo(wins);
        // The end is taken out before it is called, because the call can start the next effect,
        // which stores its own end in the same place.
        effects->playAll(result, filter);
        while (auto end = std::exchange(effects->end, nullptr)) end();
        EXPECT_EQ(std::exchange(effects->log, ""), log);
    }
}

}
