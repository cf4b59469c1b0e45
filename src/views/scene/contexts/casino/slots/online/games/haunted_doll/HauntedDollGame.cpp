/*
 * Plays the doll bonus game as one coroutine. play() turns the server's list into a number of
 * dolls to be found, resets the scene and spins the current reel until the last reel is passed or
 * the lives are gone. The outcome is fixed before the first spin, and chance decides just the
 * order of finds and misses. _passed selects the reel, the mask and the prize level, while _left
 * and _lives steer the spins. Each win takes one number from the list for the score, and settle()
 * adds what remains.
 */
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Clip.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/GameReels.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

namespace dunmire {

/// A row of reels, three for each prize. A reel turns until the doll is found on it, and each spin without her
/// costs a life. The server's list says how many prizes are won; the lives last just as long.
class HauntedDollGame : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    static constexpr int LEVELS = 5, COLUMNS = 3, REELS = LEVELS * COLUMNS, LIVES = 5;
    // GROUPS, TEXTS and PRIZES are all indexed by level, so their orders must agree.
    static constexpr const char* GROUPS[] = {"miniGroup", "minorGroup", "majorGroup", "megaGroup",
                                             "grandGroup"};
    static constexpr const char* TEXTS[] = {"minText", "minorText", "majorText", "megaText", "grandText"};
    static constexpr const char* PRIZES[] = {"mini", "minor", "major", "mega", "grand"};
    // Windows of three are cut from this strip. Offset 0 gives 0 0 0, a miss, while offsets 1, 2
    // and 3 include the doll, the 1 at index 3. prepare() cuts five from offsets 0 to 2, which
    // just fits the seven entries.
    static constexpr std::array SYMBOLS{0, 0, 0, 1, 0, 0, 1};

    double prize(int level) const { return _payouts["score"][level].number() * double(result()->bet()); }
    // _passed counts reels over all levels, so 7 gives level 2 and column 1. It must be below
    // REELS here, which play() ensures by returning after the last reel.
    Reel& current() const { return _levels[size_t(_passed / COLUMNS)].reel(_passed % COLUMNS); }

    void onCreated() override {
        ScriptedGame::onCreated();
        for (int level = 0; level < LEVELS; ++level) {
            auto* group = find<Sprite>(std::string("group/") + GROUPS[level]);
            if (!group)
                throw std::runtime_error(std::string("the bonus game's layout has no group for ") +
                                         GROUPS[level]);
            _levels[size_t(level)].build("ui_slot", "bonus_reels", *group);
            for (int column = 0; column < COLUMNS; ++column)
                _levels[size_t(level)].reel(column).setReelSymbols({SYMBOLS.begin(), SYMBOLS.end()});
        }
        // goOn() and win() shift the group, so its first position is kept for prepare() to
        // restore.
        _origin = part("group").x();
    }
    void open(const Value& args) override {
        ScriptedGame::open(args);
        Qel::contextManager().open(ContextName::BACKGROUND);
    }
    void onDisposed() override {
        for (GameReels& reels : _levels) reels.dispose();
        ScriptedGame::onDisposed();
    }

    void setLives(int value) {
        _lives = value;
        write("bonusSpinsText", std::to_string(value));
    }
    // Also uncovers the reel to be played next. Masks count from 1, so value 0 removes spinMask1,
    // and after the last reel there is none left to remove.
    void setPassed(int value) {
        _passed = value;
        if (value == REELS) return;
        const std::string mask = fmt::format("group/spinMask{}", value + 1);
        fade(mask, 0, 1);
        shown.after(1, [this, mask] { part(mask).setVisible(false); });
    }

    // Undoes what an earlier round has changed: masks, the group's position and the labels' alpha.
    // The masks must be back before setPassed(0) starts to remove the first.
    void prepare() {
        for (int reel = 1; reel <= REELS; ++reel) {
            DisplayObject& mask = part(fmt::format("group/spinMask{}", reel));
            mask.setVisible(true);
            mask.setAlpha(1);
        }
        part("group").setX(_origin);
        for (int level = 0; level < LEVELS; ++level) {
            write(TEXTS[level], NumberUtil::toCurrency(prize(level)));
            const std::string label = std::string("group/") + TEXTS[level];
            write(label, NumberUtil::toShortString(prize(level), {.divisor = 3}));
            part(label).setAlpha(1);
            for (int column = 0; column < COLUMNS; ++column) {
                const size_t from = Qel::random().index(3);
                _levels[size_t(level)].reel(column).setSymbolToReels(std::span(SYMBOLS).subspan(from, 5));
            }
        }
        setPassed(0);
        setLives(LIVES);
    }

    Script play() override {
        // without the last prize, the player still finds one or two dolls for the next one
        Value list = args(); // there is no prize after the last level
        if (list.size() > LEVELS) list.resize(LEVELS);
        const int prizes = int(list.size());
        // With two prizes this is 7 or 8: six dolls for two levels and one or two on the third,
        // which stays incomplete. With all five it is 15, and the loop ends at the last reel.
        _left = prizes == LEVELS ? REELS : COLUMNS * prizes + 1 + int(Qel::random().index(2));
        prepare();
        co_await announceStart(LIVES);
        while (true) {
            // On the last life the doll is certain while _left is above zero, so the lives cannot
            // run out before the planned dolls are found. Once _left is zero, every spin misses
            // and costs a life.
            const bool isFound = _left > 0 && (_lives == 1 || Qel::random().chance(0.6));
            co_await spin(isFound);
            if (!isFound) {
                setLives(_lives - 1);
                co_await seconds(_lives == 0 ? 2.5 : 1.5);
                if (_lives == 0) co_return;
                continue;
            }
            --_left;
            setPassed(_passed + 1);
            if (_passed > 1) co_await goOn();
            if (_passed % COLUMNS == 0) co_await win(_passed / COLUMNS - 1);
            if (_passed == REELS) co_return;
            if (_passed % COLUMNS > 0) co_await seconds(1.5);
        }
    }

    Script spin(bool isFound) {
        Reel& reel = current();
        Qel::soundManager().play(SoundName::SPIN);
        reel.play();
        co_await seconds(1);
        // With from = 1 the window is 0 0 1, so the doll is at place 2 and the lookup below asks
        // for symbol 3. With from = 3 she is at place 0 and the symbol is 1.
        const size_t from = isFound ? 1 + Qel::random().index(3) : 0;
        reel.stop(std::span(SYMBOLS).subspan(from, 3));
        co_await event(reel, "stop");
        Qel::soundManager().play(SoundName::STOP);
        if (!isFound) co_return;
        Qel::soundManager().play(Qel::helperSetting().sound_bonus_icon());
        // the doll's row on the reel depends on the part of the strip that was shown
        if (Ref<DisplayObject> doll{reel.getSymbolInstance(int(4 - from))}) {
            // The resting height is read before the first tween moves the doll, so that the
            // second, delayed by the length of the first, brings her back to it.
            const float y = doll->y();
            shown.tween(doll.get(), {{"y", y - 14}}, {.seconds = 0.2, .ease = ease::out});
            shown.tween(doll.get(), {{"y", y}}, {.seconds = 0.2, .ease = ease::in, .delay = 0.2});
        }
    }

    /// Moves the row of reels in steps, as if the player walked along it.
    Script goOn() {
        constexpr int STEPS = 6;
        constexpr float STEP = 21.34f;
        for (int i = 0; i < STEPS; ++i) {
            // Each step starts from the current x, so the pause of 0.3 seconds must outlast the
            // tween of 0.1. Six steps move the row by about 128.
            shown.tween(&part("group"), {{"x", part("group").x() - STEP}}, {.seconds = 0.1, .ease = ease::in});
            co_await seconds(0.3);
        }
        co_await seconds(0.2);
    }

    Script win(int level) {
        const std::string name = std::string("group/") + TEXTS[level];
        Ref<DisplayObject> label(&part(name));
        const float y = label->y();
        shown.tween(label.get(), {{"y", y - 100}, {"alpha", 0}}, {.seconds = 1, .ease = ease::out});
        setScore(score() + int(nextArg()));
        co_await seconds(1);
        // prepare() restores the label's alpha but not its height, so the height is put back here,
        // while the label is invisible.
        label->setY(y);
        co_await announce(make<PrizePopUp>(PrizePopUp::Prize{.table = "ui_bonus_prize",
                                                             .win = prize(level),
                                                             .sound = _name + "_bonus_" + PRIZES[level],
                                                             .group = PRIZES[level],
                                                             .text = "prizeText"}));
        if (_passed == REELS) {
            co_await seconds(2);
            co_return;
        }
        co_await seconds(0.5);
        co_await tween(&part("group"), {{"x", part("group").x() - 140}}, {.seconds = 0.5, .ease = ease::in});
    }

    /// Adds the numbers that the show has not reached.
    void settle(bool) override {
        while (hasArgs()) setScore(score() + int(nextArg()));
    }

    std::array<GameReels, LEVELS> _levels;
    float _origin = 0;
    int _passed = 0, _left = 0, _lives = 0; ///< passed reels; dolls to be found; lives left
};

template Ref<Object> makeTheme<HauntedDollGame>(const Value&);

}
