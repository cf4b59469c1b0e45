/*
 * Plays win effects on a machine built for the test and checks what appears, at what time, and
 * when the round may continue. A window of letters and a list of wins become a SpinResult, an
 * effect is started on it, and the engine's clock is advanced by hand. Slot events and the
 * effect's end callback write into one string of timed entries, so a single comparison checks both
 * order and duration. Other tests stop an effect halfway, close its popup from outside or leave it
 * waiting behind another popup, because a stale timer or popup must not disturb the next round.
 */
#include "SoundManager.h"
#include "datas/BingoLineData.h"
#include "datas/WinWeight.h"
#include "orvo/engine/sound/BaseSound.h"
#include "orvo/scene/Assets.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "tests/support/MachineFixture.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/effects/FeatureEffects.h"
#include "views/scene/effects/WinEffect.h"
#include "views/scene/effects/win/CoinEffectPopup.h"

namespace dunmire {

/// Effects on a real machine. Its symbols are letters: A has a clip that does not move, B one of 24 frames
/// at 12 per second, C one of a single frame, W turns over, N is two cells high, Z has no clip.
class WinEffects : public MachineTest {
protected:
    // Scheduler time at which the current effect was started; tell() subtracts it, so the expected
    // times don't depend on what ran before.
    double started = 0;
    std::string told; ///< events since the start, each with its time in tenths of a second
    // The random source returns this on each request, so a test picks the outcome by assigning it
    // before play().
    double draw = 0.5;

    // The order matters: the pay table row is assigned before the base class sets up, and the
    // clips are put into the data before enter() opens the machine that is to use them.
    void SetUp() override {
        payTableRow = R"({"iconId2EffectType": {"1": 0, "2": 7, "3": 9, "4": 2, "8": 8, "5": 5}})";
        MachineTest::SetUp();
        app.runtime.random = Random([this] { return draw; });
        Assets::push("dot", Texture::create({.width = 2, .height = 2, .pixels = std::vector<uint8_t>(16)}));
        Value machine = Qel::getData("ui_slot"), common = Qel::getData("ui_slot_common");
        auto clip = [](int frames) {
            Value textures = Value::list();
            for (int i = 0; i < frames; ++i) textures.push("dot");
            return Value::object({{"_class", "scene.display.Clip"}, {"_textures", textures}, {"fps", 12}});
        };
        // Odd symbols go into the machine's own data and even ones into the common data, so both
        // places are covered. At 12 frames per second, 24 frames last two seconds.
        for (auto [symbol, frames] : {std::pair{1, 24}, {2, 24}, {3, 1}, {4, 1}, {8, 6}})
            (symbol % 2 ? machine : common).set("reelSymbol" + std::to_string(symbol), clip(frames));
        enter();
        engine.advance(3); // the machine shows its lines after the opening
        for (const char* event : {SlotEvent::SHOW_REEL_EFFECT, SlotEvent::REEL_EFFECT_COMPLETE}) {
            game->listen(event, [this](Event& event) {
                // The winId is an index into LETTERS, which gives the letter of the win. An event
                // that carries no win is written as "-", and this is how the end of a win appears
                // in the expectations.
                auto* win = event.data().handle<BingoData>();
                tell(win ? std::string(1, TestMachine::LETTERS[size_t(win->winId)]) : "-");
            });
        }
    }
    // Times are cut down to tenths, not rounded. The added 0.02 keeps an event that comes slightly
    // early in its own tenth: 2.09 becomes 2.11 and is written as 2.1, where it would otherwise
    // read 2.0. Each entry ends with a space, so tests can look for "! " at the end.
    void tell(const std::string& what) {
        told +=
            fmt::format("{:.1f}{} ", std::floor((engine.scheduler().now() - started + 0.02) * 10) / 10, what);
    }

    /// A win of a window, written as "A 0,1 line 3".
    struct Win {
        char symbol;
        // Cells are counted along the rows of five: in "BAA.. CCC.." the first C is cell 5.
        std::vector<int> cells;
        int type = BingoData::TYPE_LINE;
    };
    // The caller's data can add entries such as "win" or "lineWinWeight"; the window is always
    // written over "result".
    static Ref<SpinResult> result(const std::string& window, const std::vector<Win>& wins,
                                  Value data = Value::object()) {
        auto cells = TestMachine::window(window);
        data.set("result", Value::list(std::vector<Value>(cells.begin(), cells.end())));
        auto result = make<SpinResult>(100, 4, data);
        SpinResult::Wins found;
        for (const Win& win : wins) {
            // The qualified name is needed because the fixture's own Win hides the one of the
            // namespace.
            dunmire::Win data{
                .type = win.type, .winId = int(TestMachine::LETTERS.find(win.symbol)), .winLine = win.cells};
            // Only line wins get a place, which is their index among all wins so far: a line win
            // after one other win gets 1. Wins of other types are made without a line.
            if (win.type == BingoData::TYPE_LINE)
                found.push_back(make<BingoLineData>(data, LinePlace{int(found.size())}));
            else
                found.push_back(make<BingoData>(data));
        }
        result->setBingo(found);
        return result;
    }
    // The caller must keep the returned reference for as long as the effect is to run, since
    // releasing the last one ends it.
    template <typename Effect>
    Ref<Effect> play(Ref<SpinResult> result, int type = IEffect::ALL_WINS) {
        auto effect = make<Effect>(game->setting(), game);
        play(*effect, result, type);
        return effect;
    }
    // The log and the start time are reset before the effect is initialized, so that a callback
    // made within play() is kept, as in "0.0! " for a result without wins.
    void play(IEffect& effect, Ref<SpinResult> result, int type = IEffect::ALL_WINS) {
        told.clear();
        started = engine.scheduler().now();
        effect.initialize(result, type, [this] { tell("!"); });
        effect.play();
    }
    /// Number of clips over the reels.
    size_t clips() const {
        // Counts only children without a name. The frames share this container but are named
        // "frame1" and so on, so they are left out.
        size_t count = 0;
        for (const auto& child : game->frameContext()->root()->children()) count += child->name().empty();
        return count;
    }
    // Lists the cells whose own symbol is invisible, each followed by a space, so an empty string
    // means that the reels are complete again.
    std::string hidden() const {
        std::string cells;
        for (int cell = 0; cell < 15; ++cell) {
            if (!game->reelsContext()->getReelSymbol(cell)->visible()) cells += std::to_string(cell) + " ";
        }
        return cells;
    }
};

TEST_F(WinEffects, EachWinIsShownForItsDuration) {
    struct Case {
        const char* window;
        std::vector<Win> wins;
        int type;
        const char* told;
    };
    const int line = BingoData::TYPE_LINE, table = BingoData::TYPE_TABLE;
    // The callback "!" comes once, after the first round, while the wins go on repeating with a
    // pause of 1.6 seconds: A ends at 2.1 and starts again at 3.7. Three wins don't finish their
    // round here, because C ends at 5.1 and the third would start at 6.7. A request for table wins
    // leaves the line win out, but a request for line wins plays table wins if there are no
    // others.
    for (const Case& c : std::vector<Case>{
             {"AAA", {{'A', {0, 1, 2}}}, -1, "0.1A 2.1- 2.1! 3.7A 5.7- "},
             {"BBB", {{'B', {0, 1, 2}}}, -1, "0.1B 4.1- 4.1! 5.7B "},
             {"CCC", {{'C', {0, 1, 2}}}, -1, "0.1C 1.5- 1.5! 3.1C 4.5- 6.1C "},
             // the last cell with an animated clip determines the end
             {"BCA", {{'A', {0, 1, 2}}}, -1, "0.1A 1.5- 1.5! 3.1A 4.5- 6.1A "},
             {"ACA", {{'A', {0}}, {'C', {1}}, {'A', {2}}}, -1, "0.1A 2.1- 3.7C 5.1- "},
             {"AC", {{'A', {0}}, {'C', {1}, table}}, table, "0.1C 1.5- 1.5! 3.1C 4.5- 6.1C "},
             {"AC", {{'A', {0}, table}, {'C', {1}, table}}, line, "0.1A 2.1- 3.7C 5.1- 5.1! "},
             {"AAA", {}, -1, "0.0! "},
         }) {
        auto effect = play<ReelEffect>(result(c.window, c.wins), c.type);
        // Long enough for the repeat that starts at 6.1, and short of the next start at 6.7.
        engine.advance(6.3);
        EXPECT_EQ(told, c.told) << c.window;
        effect->stop();
        effect->dispose();
    }
}

TEST_F(WinEffects, ClipsReplaceTheWinningSymbols) {
    auto frames = [&] {
        std::string shown;
        for (int i = 1; i <= 15; ++i) {
            // Frames are numbered from 1 and cells from 0, so "frame3" belongs to cell 2. A frame
            // may not exist at all, hence the check for null.
            auto* frame = game->frameContext()->root()->child("frame" + std::to_string(i));
            if (frame && frame->visible()) shown += std::to_string(i) + " ";
        }
        return shown;
    };
    struct Case {
        const char* window;
        std::vector<Win> wins;
        const char *hidden, *frames;
        size_t clips, lines;
    };
    // The pointers are only compared, never followed, so it doesn't matter whether a clip still
    // exists.
    std::vector<DisplayObject*> made;
    Qel::eventBus().listen(SlotEvent::CREATE_SYMBOL_EFFECT, [&](Event& event) {
        made.push_back(event.data()["symbol"].handle<DisplayObject>());
    });
    for (const Case& c : std::vector<Case>{
             {"ABW", {{'A', {0, 1, 2}}}, "0 1 2 ", "1 3 ", 3, 1}, // an animated symbol has no frame
             {"SSA", {{'S', {0, 1, 2}, BingoData::TYPE_SCATTER}}, "0 1 2 ", "", 3, 0},
             {"AZJ", {{'A', {0, 1, 2}}}, "0 2 ", "1 2 3 ", 1, 1}, // Z has no clip, and type J shows nothing
         }) {
        auto effect = play<ReelEffect>(result(c.window, c.wins));
        engine.advance(0.3);
        EXPECT_EQ(hidden(), c.hidden) << c.window;
        EXPECT_EQ(frames(), c.frames) << c.window;
        EXPECT_EQ(clips(), c.clips) << c.window;
        EXPECT_EQ(game->lineContext()->root()->childCount(), c.lines) << c.window;
        // Stopping must bring back the symbols and remove frames, clips and lines at once. The
        // five seconds after it cover the times at which A would have ended (2.1) and started
        // again (3.7), so a timer left running would show up.
        effect->stop();
        EXPECT_EQ(hidden() + frames(), "") << c.window;
        EXPECT_EQ(clips(), 0u);
        EXPECT_EQ(game->lineContext()->root()->childCount(), 0u);
        engine.advance(5);
        EXPECT_EQ(clips(), 0u) << "stopped";
        EXPECT_FALSE(told.ends_with("! "));
    }
    // The clips of the cases above must not be counted. Within five seconds the single A is shown
    // at 0.1 and at 3.7, which makes two entries.
    made.clear();
    auto effect = play<ReelEffect>(result("A", {{'A', {0}}}));
    engine.advance(5);
    ASSERT_EQ(made.size(), 2u);
    EXPECT_EQ(made[0], made[1]) << "clips are used again";
}

TEST_F(WinEffects, AllWinsAreShownTogether) {
    auto all = result("BAA.. CCC..", {{'A', {0, 1}}, {'C', {5, 6}}});
    auto effect = make<WinEffect>(game->setting(), game);
    // The second pass uses the same effect, which must work again after stop() and initialize().
    for (int use = 0; use < 2; ++use) {
        started = engine.scheduler().now();
        told.clear();
        effect->initialize(all, 1, [this] { tell("!"); });
        // Called without play(), so no single win is announced and the log holds nothing but the
        // callback. Four clips are two cells for each of the two wins.
        effect->showAllFrameAndSymbol();
        engine.advance(0.5);
        EXPECT_EQ(clips(), 4u);
        engine.advance(1);
        EXPECT_EQ(told, "0.7! ") << "as long as the last one takes";
        effect->stop();
    }
}

TEST_F(WinEffects, SmallWinsEndWithTheirSound) {
    auto effect = play<WinEffect>(result("AA", {{'A', {0, 1}}}, Value::object({{"win", 400}})), 1);
    EXPECT_EQ(game->lineContext()->root()->childCount(), 1u) << "all lines at once, first";
    engine.advance(2.3);
    EXPECT_EQ(told, "0.4A 2.0! ") << "on first use it holds for two seconds";
    // A started at 0.4 and lasts two seconds, so its clip has ended before the effect is stopped
    // at 2.5.
    engine.advance(0.2);
    effect->stop();
    play(*effect, result("AA", {{'A', {0, 1}}}, Value::object({{"win", 400}})), 1);
    engine.advance(1.3);
    EXPECT_EQ(told, "0.4A 1.0! ");

    effect->stop();
    // an unknown tier has no celebration, so the effect ends at once
    play(*effect, result("A", {{'A', {0}}}, Value::object({{"lineWinWeight", 9}})), 1);
    engine.advance(1);
    EXPECT_EQ(told, "0.3! 0.4A ");
    effect->stop();
    // a canceled effect still dispatches its end, but only for its own win
    play(*effect, result("A", {{'A', {0}}}), 1);
    engine.advance(0.1);
    effect->stop();
    engine.advance(1.5);
    EXPECT_EQ(told, "0.1- 1.0! ");
    // The first effect would end at 1.0, which is 0.5 seconds into the second one, as it was
    // stopped at 0.5. The log is read at 0.8, after that moment and before the second effect's own
    // end, so a "!" could only come from the first.
    play(*effect, result("A", {{'A', {0}}}), 1);
    engine.advance(0.5);
    effect->stop();
    play(*effect, result("A", {{'A', {0}}}), 1);
    engine.advance(0.8);
    EXPECT_EQ(told, "0.4A ");
}

TEST_F(WinEffects, BigWinsLastByTheirTier) {
    struct Case {
        int popup;
        double payout;
        int weight; ///< tier, if it is not derived from the payout
        const char* completes;
    };
    for (const Case& c : {
             Case{1, 10, 0, "5.4"},
             Case{2, 10, 0, "7.4"},
             Case{3, 10, 0, "6.7"},
             Case{4, 10, 0, "5.1"},
             Case{5, 10, 0, "3.6"},
             // the largest win can be shared, so its window waits for the player
             Case{1, 100, 0, "6.2"},
             Case{2, 100, 0, "10.8"},
             Case{3, 100, 0, "9.6"},
             Case{4, 300, WinWeight::SUPER_WIN, "10.5"},
             Case{5, 300, 0, "10.0"},
         }) {
        // Puts the number a little above the lower edge of the popup's fifth of the range from 0
        // to 1: popup 2 gets 0.22 and popup 5 gets 0.82.
        draw = (c.popup - 0.9) / 5;
        auto effect = play<WinEffect>(
            result("A", {{'A', {0}}}, Value::object({{"win", c.payout * 400}, {"lineWinWeight", c.weight}})),
            1);
        engine.advance(0.05);
        auto* shown = popup<CoinEffectPopup>();
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->name(), "win_effect" + std::to_string(c.popup));
        EXPECT_EQ(shown->find<TextField>("winText")->text(), "0");
        ASSERT_TRUE(waitFor([&] { return told.ends_with("! "); })) << c.popup;
        // Cuts the time out of the last entry. In "0.4A 5.4! " the search starts at the "!" and
        // finds the space at 4, so the number begins at 5. With a single entry rfind() returns
        // npos, and adding 1 wraps to 0, the start of the string. stod() stops at the "!".
        EXPECT_NEAR(std::stod(told.substr(told.rfind(' ', told.size() - 2) + 1)), std::stod(c.completes), 0.21)
            << c.popup << " " << c.payout;
        engine.advance(0.1);
        EXPECT_FALSE(Qel::popupManager().current());
        effect->stop();
        effect->dispose();
    }
}

TEST_F(WinEffects, AFanfareSoundsUntilTheWindowCloses) {
    put("sound", R"({"test_bg": {"track": "bg", "path": "a.mp3", "loop": true},
                     "big_win": {"track": "win", "path": "b.mp3"}, "you_won": {"track": "win", "path": "c.mp3"}})");
    SoundManager& sounds = Qel::soundManager();
    // Each sound is played once to get the object that is asked later whether it is playing. The
    // two fanfares share the track "win", while the music has its own.
    Ref<BaseSound> music = sounds.play("test_bg"), small = sounds.play("you_won"), big = sounds.play("big_win");
    sounds.stop("big_win");
    draw = 0.9; // the hand, which counts from 0.7 seconds on
    auto effect = make<WinEffect>(game->setting(), game);
    for (const auto& [payout, fanfare] : {std::pair(10, small), {100, big}}) {
        play(*effect, result("A", {{'A', {0}}}, Value::object({{"win", payout * 400}})), 1);
        // Just before the count begins at 0.7 the fanfare must still be silent; one second later
        // it must have replaced the music.
        engine.advance(0.6);
        EXPECT_FALSE(fanfare->isPlaying());
        engine.advance(1);
        EXPECT_TRUE(fanfare->isPlaying());
        EXPECT_FALSE(music->isPlaying());
        Qel::popupManager().closePopUI(); // by another screen
        engine.advance(0.7);
        EXPECT_FALSE(fanfare->isPlaying());
        EXPECT_TRUE(music->isPlaying());
        effect->stop();
    }
}

/// A message that comes before or after an effect's popup.
struct Message : PopUpCommand {
    Message() : PopUpCommand("ui_pop", "bonus_effect_pop_ui") {}
};

TEST_F(WinEffects, ACanceledEffectDoesNotEndTheNextOne) {
    auto big = [&] { return result("A", {{'A', {0}}}, Value::object({{"win", 4000}})); };
    auto effect = make<WinEffect>(game->setting(), game);
    // The moments run from before the first frame to just before the end of this popup, which
    // completes at about 5.4.
    for (double second : {0.0, 0.2, 2.0, 5.32, 5.36}) {
        draw = 0.1;
        play(*effect, big(), 1);
        engine.advance(second);
        effect->stop();
        const Ref<CoinEffectPopup> old(
            popup<CoinEffectPopup>()); // held, or the new popup could get its address
        play(*effect, big(), 1);
        engine.advance(0.1);
        EXPECT_TRUE(popup<CoinEffectPopup>());
        EXPECT_NE(old.get(), popup<CoinEffectPopup>());
        ASSERT_TRUE(waitFor([&] { return told.ends_with("! "); }));
        // If an effect stopped at 2.0 kept its timer, it would end the new one after about 3.4
        // seconds instead of 5.4.
        EXPECT_GT(engine.scheduler().now() - started, 5.3) << "an old show has ended a new one";
        engine.advance(0.5);
        EXPECT_FALSE(Qel::popupManager().current()) << second;
        effect->stop();
    }
    // the round continues if the popup was closed by other code, or never shown
    play(*effect, big(), 1);
    engine.advance(1);
    Qel::popupManager().closePopUI();
    engine.advance(0.1);
    EXPECT_TRUE(told.ends_with("! "));
    effect->stop();
    // Without its entry the popup can't be made, and the effect then ends as early as for an
    // unknown tier.
    Value popups = Qel::getData("ui_pop_common");
    popups.remove("win_effect1");
    play(*effect, big(), 1);
    engine.advance(1);
    EXPECT_EQ(told, "0.3! 0.4A ");

    auto first = make<Message>();
    Qel::popupManager().push(first);
    // Picks another popup, as the data of "win_effect1" has just been removed.
    draw = 0.9;
    play(*effect, big(), 1);
    engine.advance(1);
    // The effect's popup still waits behind the message. Releasing the effect must take it out of
    // the queue, or it would open once the message completes.
    effect = nullptr; // the player has left the machine
    engine.advance(0.1);
    EXPECT_FALSE(Qel::popupManager().hasNext());
    first->complete();
    engine.advance(0.5);
    EXPECT_FALSE(Qel::popupManager().current());
}

TEST_F(WinEffects, FeatureTitlesAreShownForAFixedTime) {
    auto features =
        result("NNN", {{'N', {0, 1, 2}, BingoData::TYPE_BONUS1}, {'L', {5}, BingoData::TYPE_LUCKY}});
    auto bonus = play<BonusEffect>(features, BingoData::TYPE_BONUS1);
    engine.advance(3.9);
    EXPECT_TRUE(Qel::popupManager().current());
    engine.advance(0.2);
    EXPECT_TRUE(told.ends_with("4.0! ")) << told;
    EXPECT_FALSE(Qel::popupManager().current());
    bonus->stop();

    // The popup of the effect is queued between the two messages, so it never gets its turn while
    // the first one is open.
    auto message = make<Message>(), next = make<Message>();
    Qel::popupManager().push(message);
    auto lucky = play<LuckyEffect>(features, BingoData::TYPE_LUCKY);
    Qel::popupManager().push(next);
    // The effect is stopped at 2.0, yet its callback still comes at 6.0, so the round goes on
    // although the title was never seen.
    engine.advance(2);
    lucky->stop();
    engine.advance(4.1);
    EXPECT_TRUE(told.ends_with("6.0! ")) << told;
    message->complete();
    engine.advance(0.1);
    EXPECT_EQ(Qel::popupManager().current(), next.get()) << "one that still waited is gone as well";
}

}
