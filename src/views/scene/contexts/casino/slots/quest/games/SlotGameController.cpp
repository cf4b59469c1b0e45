/*
 * Runs the control bar of a slot machine: it keeps bet, lines and total bet, and turns touches
 * into spins, autoplay and bet changes. A change of bet or lines goes through updateTotalBet(),
 * which sets the real total at once and lets the shown one count up behind it. Spins go through
 * pressSpin(), which asks the SlotGame whether to start, stop or ignore. Which of the spin, stop,
 * lucky and free spin buttons is visible depends on the mode, so the methods that begin or end a
 * mode switch them together. setMaxBet() has to come before bet steps, because it builds the
 * ladder.
 */
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Engine.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/BetLadder.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

namespace {

constexpr const char* FORCE_STOP = "ui_forceStopButton";
constexpr double HOLD_FOR_AUTO = 0.5, COUNT_UP = 0.5;

std::string amount(double value) { return NumberUtil::toCurrency(value, ""); }

}

SlotGameController::SlotGameController(SlotSetting& setting)
    : Context("new_ui_mobile_slot2"), _setting(setting), _maxLines(setting.lines()), _line(setting.lines()) {
    setAlign("bottom");
    // The area for stopping the reels is a context of its own, found again under the same name by
    // getContext().
    addContext(FORCE_STOP, make<Context>(FORCE_STOP));
}

SlotGame* SlotGameController::machine() const {
    return Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
}

kit::Button* SlotGameController::button(const char* name) const {
    // Null before the layout exists or when it has no such button. The callers test for this, so
    // values may be set before the bar is created.
    return root() ? root()->child<kit::Button>(name) : nullptr;
}

TextField* SlotGameController::text(const char* name) const {
    return root() ? root()->child<TextField>(name) : nullptr;
}

void SlotGameController::show(std::initializer_list<const char*> names, bool visible) {
    for (const char* name : names) {
        if (DisplayObject* part = root() ? root()->child(name) : nullptr) part->setVisible(visible);
    }
}

void SlotGameController::onCreated() {
    if (auto* lines = text("lineText")) lines->setText(std::to_string(_line));
    // Takes over a bet that was set before the layout existed, without counting up to it.
    _shownTotal = double(_bet) * _line;
    if (auto* total = text("totalBetText")) total->setText(amount(_shownTotal));
    if (auto* spins = text("freespinText")) spins->setText("");
    if (SlotGame* game = machine()) game->setWin(0);
    show({"luckyButton", "freespinButton"}, false);
}

void SlotGameController::onOpened() {
    _ends.fit(*root());
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { _ends.fit(*root()); });
    // These helpers skip buttons that the layout lacks. The listeners hold their own copy of the
    // function, because they outlive this method.
    auto touched = [this](const char* name, std::function<void(TouchEvent&)> function) {
        if (kit::Button* one = button(name)) {
            shown.on(*one, SceneEvent::TOUCH,
                     [function](Event& event) { function(static_cast<TouchEvent&>(event)); });
        }
    };
    auto began = [&](const char* name, std::function<void()> function) {
        touched(name, [function](TouchEvent& touch) {
            if (touch.phase() == TouchEvent::Phase::began) function();
        });
    };
    auto triggered = [this](const char* name, std::function<void()> function) {
        if (kit::Button* one = button(name)) {
            shown.on(*one, SceneEvent::TRIGGERED, [function](Event&) { function(); });
        }
    };
    // The spin button needs every phase of the touch, since a tap and a hold mean different
    // things. The bet buttons react as soon as the finger is down, the stop and maximum bet
    // buttons only when triggered.
    touched("spinButton", [this](TouchEvent& touch) { spinButton_onTouch(touch); });
    if (auto* spin = button("spinButton")) spin->setTouchable(true);
    began("addButton", [this] { setBetIndex(_betIndex + 1); });
    began("reduceButton", [this] { setBetIndex(_betIndex - 1); });
    began("paytableButton", [this] {
        if (SlotGame* game = machine()) game->showPaytable();
    });
    // the button only plays the sound, because lucky spins run by themselves
    began("luckyButton", [this] { playMachineSpin(); });
    triggered("stopButton", [this] { stopButton_onTriggered(); });
    triggered("maxbetButton", [this] { maxbetButton_onTriggered(); });
    if (Context* area = getContext(FORCE_STOP))
        MachineScreen::serveForceStop(area->root(), shown, [this] {
            if (SlotGame* game = machine()) game->stopForce();
        });
}

void SlotGameController::close(const Value& args) {
    show({"luckyButton", "freespinButton"}, false);
    Context::close(args);
    // closing has stopped the count-up, so its final number is shown
    _shownTotal = double(_totalBet);
    if (auto* total = text("totalBetText")) total->setText(amount(_shownTotal));
}

// --- what is played for

void SlotGameController::setMaxBet(int64_t value) {
    _maxBet = value;
    bool quest = _setting.isQuest();
    _betArray = quest ? questBetLadder(value) : onlineBetLadder(value);
    // The ladder's first step becomes the lowest bet on quest machines only.
    if (quest) _minBet = _betArray.front();
    // a lower limit may leave fewer steps
    _betIndex = std::clamp(_betIndex, 0, int(_betArray.size()) - 1);
    // The step is kept and not the amount, so the bet can change with the new ladder. At step 4 of
    // a ladder that now has three steps, the index becomes 2 and the bet its last amount.
    setBet(_betArray[size_t(_betIndex)]);
}

void SlotGameController::setBetIndex(int value) {
    // There are no steps until setMaxBet() has built the ladder.
    if (_betArray.empty()) return;
    // The buttons also ask for one step beyond either end, and the answer is used as an index
    // unchecked, so nextBetStep() has to return a position within the ladder.
    _betIndex = nextBetStep(_betArray, _betIndex, value, _bet);
    setBet(_betArray[size_t(_betIndex)]);
}

void SlotGameController::setBet(int64_t value) {
    if (value == _bet) return;
    // An amount above the limit is cut down to it: 500 with a limit of 200 gives 200.
    _bet = std::min(value, _maxBet);
    if (auto* bet = text("betText")) bet->setText(NumberUtil::toShortString(double(_bet), {.divisor = 3}));
    updateTotalBet();
    // Sent last, so that listeners find the bet and the total already in step.
    Qel::eventBus().dispatch(SlotEvent::BET_CHANGE, _bet);
}

void SlotGameController::setLine(int value) {
    if (value == _line) return;
    _line = std::min(value, _maxLines);
    if (auto* lines = text("lineText")) lines->setText(std::to_string(_line));
    updateTotalBet();
}

void SlotGameController::setTotalBet(int64_t value) {
    // A running count-up would otherwise overwrite the given total with its own numbers.
    shown.cancel(_countUp);
    _totalBet = value;
    _shownTotal = double(value);
    if (auto* total = text("totalBetText")) total->setText(amount(_shownTotal));
}

void SlotGameController::updateTotalBet() {
    shown.cancel(_countUp);
    // The real total is valid at once, 200 * 25 lines = 5000 for example; only _shownTotal lags
    // behind during the count-up.
    _totalBet = _bet * _line;
    if (_shownTotal == double(_totalBet)) return;
    // The count-up belongs to the time the bar is open, so a closed bar gets the final number
    // directly.
    if (!isOpened()) {
        setTotalBet(_totalBet);
        return;
    }
    _countUp = shown.tween(_shownTotal, double(_totalBet),
                           [this](double value) {
                               _shownTotal = value;
                               if (auto* total = text("totalBetText"))
                                   total->setText(amount(std::trunc(value)));
                           },
                           {.seconds = COUNT_UP});
}

// --- how it looks

void SlotGameController::setLucky(int value) {
    if (value == _lucky) return;
    _lucky = value;
    if (auto* spins = text("freespinText")) spins->setText(std::to_string(value));
}

void SlotGameController::setAutoSpin(bool value) {
    _isAutoSpin = value;
    // During lucky spins only the flag is stored, because showing the spin or stop button would
    // put it beside the lucky one. endLucky() brings the spin button back.
    if (auto* lucky = button("luckyButton"); lucky && lucky->visible()) return;
    // Autoplay swaps the two buttons, so exactly one of them is visible afterwards.
    show({"spinButton"}, !value);
    show({"stopButton"}, value);
}

void SlotGameController::setBetEnabed(bool value) {
    if (auto* max = button("maxbetButton")) max->setEnabled(value);
    for (const char* name : {"paytableButton", "addButton", "reduceButton"}) {
        if (auto* one = button(name)) {
            one->setEnabled(value);
            one->setTouchable(value);
        }
    }
}

void SlotGameController::startBonus() {
    setBetEnabed(false);
    // Hidden during a bonus game, so that touches there don't ask the machine to stop its reels.
    // endBonus() shows the area again.
    if (Context* area = getContext(FORCE_STOP); area && area->root()) area->root()->setVisible(false);
}

void SlotGameController::endBonus() {
    setBetEnabed(true);
    refreshSpinButtons();
    if (Context* area = getContext(FORCE_STOP); area && area->root()) area->root()->setVisible(true);
}

/// Replaces the spin button by the one for lucky or free spins, which shows how many are left.
void SlotGameController::showFree(const char* name, bool visible) {
    show({"freespinText", name}, visible);
    if (auto* max = button("maxbetButton")) max->setEnabled(!visible);
    if (visible) {
        show({"spinButton", "stopButton"}, false);
        if (auto* free = button(name)) free->setEnabled(true);
    } else {
        // The spin button is only the starting point here; refreshSpinButtons() follows it and has
        // the last word.
        show({"spinButton"}, true);
        refreshSpinButtons();
    }
}

void SlotGameController::startLucky() { showFree("luckyButton", true); }
void SlotGameController::endLucky() { showFree("luckyButton", false); }
void SlotGameController::startFreespin() { showFree("freespinButton", true); }
void SlotGameController::endFreespin() { showFree("freespinButton", false); }

void SlotGameController::hideUI() { showUI(false); }

void SlotGameController::showUI() {
    // This makes both the spin and the stop button visible, so refreshSpinButtons() has to come
    // after it.
    showUI(true);
    refreshSpinButtons();
}

void SlotGameController::showUI(bool visible) {
    show({"buttonbg", "maxbetButton", "addButton", "reduceButton", "paytableButton", "spinButton", "stopButton",
          "lineText", "betText", "totalBetText"},
         visible);
}

// --- the player's finger

void SlotGameController::spinButton_onTouch(TouchEvent& touch) {
    // The finger going down only starts the clock. Lifted after 0.3 seconds, it cancels the timer
    // and presses once; still down after 0.5 seconds, it starts autoplay.
    if (touch.phase() == TouchEvent::Phase::began) {
        shown.cancel(_hold);
        _hold = shown.after(HOLD_FOR_AUTO, [this] { startAutoSpin(); });
    } else if (touch.phase() == TouchEvent::Phase::ended) {
        shown.cancel(_hold);
        pressSpin();
    } else if (touch.phase() == TouchEvent::Phase::left) {
        shown.cancel(_hold); // the system has cancelled the touch, as when a call comes in
    }
}

void SlotGameController::startAutoSpin() {
    const SlotGame* game = machine();
    if (!game || !game->isInReach()) return; // something has opened during the touch
    // The mode is set before the press, so that the first spin already runs as autoplay.
    setAutoSpin(true);
    pressSpin();
}

void SlotGameController::pressSpin() {
    SlotGame* game = machine();
    if (!game || game->isPause()) return;
    // The same press has two meanings: while the machine is busy it asks for an early stop and
    // starts nothing new.
    if (game->isBusy()) {
        game->stopForce();
        return;
    }
    if (!game->isInReach()) return;
    Qel::eventBus().dispatch(SlotEvent::SLOT_SPIN_BUTTON_ON_TRIGGERED);
    playMachineSpin();
    // Asked again, because a listener of the event above may have started a spin already, and a
    // second one must not follow.
    if (!game->isBusy()) game->spin();
}

void SlotGameController::playMachineSpin() {
    // A machine without a spin sound of its own stays silent.
    if (Qel::soundManager().hasSound(_setting.sound_spin())) Qel::soundManager().play(_setting.sound_spin());
}

void SlotGameController::stopButton_onTriggered() {
    Qel::soundManager().play(SoundName::CLICK);
    // Ends autoplay only; the spin that is running is not stopped.
    setAutoSpin(false);
}

void SlotGameController::maxbetButton_onTriggered() {
    Qel::soundManager().play(SoundName::CLICK);
    setAutoSpin(false);
    int last = int(_betArray.size()) - 1;
    // The first press only raises the bet, and a press at the highest step spins. The step is
    // compared before it is changed, because otherwise the raising press would spin as well.
    if (_betIndex == last) pressSpin();
    setBetIndex(last);
}

}
