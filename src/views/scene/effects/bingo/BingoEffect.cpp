/*
 * Celebrates the wins of a spin in which several machines play together, with a layout built early
 * and shown later. begin() has the subclass build its layout through prepare(), and appear() shows
 * it through start() and sets the deadline for the end. Timers, sounds and fonts are tied to the
 * _playing scope, so the base class's stop() can end them together. The player gets the share and
 * close buttons only when offerShare() runs, late in either show.
 */
#include "views/scene/effects/bingo/BingoEffect.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "datas/WinWeight.h"
#include "definition/SNSId.h"
#include "orvo/scene/ui/UIManager.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/scenery.h"

namespace dunmire::bingo {

namespace {

constexpr const char* HALL_TABLE = "ui_slot";

void showWin(Sprite& layout, double win) {
    DisplayObjectUtil::setText(&layout, "winText", NumberUtil::toCurrency(win));
}

// The buttons start hidden because offerShare() gives them their function only later.
void hideButtons(Sprite& layout) {
    for (const char* name : {"shareButton", "collectButton", "closeButton"})
        DisplayObjectUtil::setVisible(&layout, name, false);
}

}

void BingoEffect::begin() {
    constexpr double SYMBOLS_ALONE = 3;
    _layout = prepare();
    _playing.after(SYMBOLS_ALONE, [this] { appear(); });
}

void BingoEffect::appear() {
    constexpr double PATIENCE = 10;
    // Without a layout stop() still calls back, so whoever waits for this celebration goes on.
    if (!_layout) return stop();
    // The deadline counts from the end of the opening. If start() returns 6, the layout goes after
    // 16 seconds unless the player ends it before.
    _playing.after(start(*_layout) + PATIENCE, [this] { stop(); });
}

bool BingoEffect::hasTable(const std::string& table) { return Qel::hasData(table); }

double BingoEffect::setOff(Sprite& layout) {
    UIManager& ui = *Qel::uiManager();
    show(&layout);
    startScenery(&layout);
    ui.startActionBuilder(layout, {UIBaseManager::TWEEN, UIBaseManager::CLIP});
    return ui.getActionTime(layout);
}

// --- line wins

Sprite* WinEffect::prepare() {
    const ISlotGame* machine = Qel::slotGame();
    const double bet = machine ? machine->bet() * machine->line() : 0;
    // The largest single win chooses the word, while the amount shown below is the total of all
    // machines.
    const std::string tier = WinWeight::getBingoType(_args.get<double>("bigWin") / bet,
                                                     Qel::gameManager().slotSetting()->winWeight());
    const Value font = Value::list({tier + "_effect_font"});
    Sprite* words = nullptr;
    if (Qel::hasData(tier + "_effect_info")) {
        Qel::uiManager()->registerBitmapFontByNames(font);
        // The font is registered before the layout that may use it is built, and is given back
        // when the scope ends.
        _playing.defer([font] { Qel::uiManager()->unregisterBitmapFontByNames(font); });
        words = layoutOf(tier + "_effect_info");
    }
    if (!words) return nullptr;
    showWin(*words, _args.get<double>("totalWin"));
    hideButtons(*words);
    // Without this row _effectIndex stays 0, and start() plays the first fanfare with nothing
    // behind the words.
    if (const Value effects = Qel::getDataRow(HALL_TABLE, "win_effect"); !effects.empty()) {
        _effectIndex = Qel::random().index(effects.size());
        _behind = layoutOf(effects[_effectIndex].text());
    }
    return words;
}

double WinEffect::start(Sprite& words) {
    const double time = _behind ? setOff(*_behind) : 0;
    show(&words);
    const auto fanfare = Qel::soundManager().play(fmt::format("bingo_win_effect_{}", _effectIndex + 1));
    _playing.defer([fanfare] { Qel::soundManager().end(fanfare); });
    // The words are already on the layer, but they move and offer the share only when the tweens
    // behind them are over.
    _playing.after(time, [this, &words] {
        setOff(words);
        offerShare(SNSId::BIG_WIN, _args.get<double>("totalWin"), words);
    });
    return time;
}

// --- jackpots

Sprite* JackpotEffect::prepare() {
    Sprite* layout = layoutOf("ui_jackpot_effect");
    if (!layout) return nullptr;
    showWin(*layout, 0);
    hideButtons(*layout);
    return layout;
}

double JackpotEffect::start(Sprite& layout) {
    const SlotSetting& machine = Qel::helperSetting();
    const std::string own = "jp_effect_" + machine.name();
    // The machine's own second sound replaces the general one if it exists. The machine's jackpot
    // sound plays along with it in both cases.
    const std::string second = Qel::soundManager().hasSound(own) ? own : SoundName::JACKPOT;
    for (const std::string& sound : {machine.sound_jackpot_effect(), second}) {
        Qel::soundManager().play(sound);
        _playing.defer([sound] { Qel::soundManager().stop(sound); });
    }
    const double time = setOff(layout);
    if (Qel::hasDataRow(HALL_TABLE, "jackpotParticleAction")) {
        auto* coins = build<ParticleAction>(HALL_TABLE, "jackpotParticleAction");
        // The coins go directly above the lowest child, or become the first child of an empty
        // layout.
        layout.insert(std::min<size_t>(1, layout.childCount()), Ref(coins));
        _playing.after(1.5, [coins] { coins->start(); });
    }
    // Counting overlaps the last two seconds of the opening. With 6 seconds of tweens it runs from
    // 4 to 9, well before the deadline at 16.
    _playing.after(std::max(0.0, time - 2), [this, &layout] { count(layout); });
    return time;
}

void JackpotEffect::count(Sprite& layout) {
    _counting =
        _playing.tween(0, _args.get<double>("totalWin"), [&layout](double now) { showWin(layout, now); },
                       {.seconds = 5, .onComplete = [this, &layout] { finish(layout); }});
    _playing.on(layout, SceneEvent::TOUCH, [this, &layout](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) finish(layout);
    });
}

void JackpotEffect::finish(Sprite& layout) {
    // Both the end of the count and a touch lead here, and touches may follow later. Only the
    // first call may offer the share.
    if (std::exchange(_isCounted, true)) return;
    // A count still running would overwrite the final amount.
    _playing.cancel(_counting);
    showWin(layout, _args.get<double>("totalWin"));
    offerShare(SNSId::JACKPOT, _args.get<double>("totalWin"), layout);
}

}
