/*
 * Runs a batch of free spins in several slot windows side by side, while the machine passed in
 * supplies the bet and books the results. One script plays round after round: it sends a request
 * for each playing window, hands the answers to the windows in order of arrival, waits until their
 * reels rest, then books and celebrates the wins together. An answer's index is also its window's
 * index, so requests, results and windows must keep the same order. Answers not yet booked and
 * requests not yet answered are tracked, so that closing in the middle of a round still pays them.
 */
#include "views/scene/contexts/casino/slots/online/games/undeadharbor/UndeadharborFreespin.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/BingoHandler.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/undeadharbor/HarborPlan.h"
#include "views/scene/effects/WinEffect.h"

namespace dunmire {

UndeadharborFreespin::UndeadharborFreespin(SlotGame& machine) : Context("ui_freespin"), _machine(machine) {
    for (int i = 0; i < WINDOWS; ++i) {
        auto slot = make<SlotContext>(machine, i);
        addContext(fmt::format("slot_{}", i), slot);
        _slots.push_back(slot);
    }
}

void UndeadharborFreespin::onCreated() {
    const Value places = Qel::getDataRow("ui_slot", "freespins");
    for (int i = 0; i < WINDOWS; ++i) {
        const Value place = places[i];
        auto number = [&place](const char* name) { return float(place.get<double>(name)); };
        _slots[size_t(i)]->setPosition(number("x"), number("y"), number("scale"));
        _slots[size_t(i)]->shake = place.get<bool>("shake", true);
    }
}

// The number of windows follows from the number of spins, and each round uses up one spin per
// window: 12 spins in 4 windows make 3 rounds. The plan must return at least one window, because
// the spins are divided by it.
void UndeadharborFreespin::open(const Value& count) {
    Context::open(count);
    SlotSetting& machine = Qel::helperSetting();
    const int spins = int(count.number());
    _count = std::min(HarborPlan::windows(spins, ArrayUtil::integers(machine.scatterPayout()),
                                          ArrayUtil::integers(machine.scatterBonus()["slot"])),
                      WINDOWS);
    setRounds(spins / _count);
    setTotalWin(0);
}

void UndeadharborFreespin::onOpened() {
    Qel::contextManager().open(ContextName::BACKGROUND); // the background has closed together with the machine
    // Set again because the setters skip the text fields as long as there is no root, so the calls
    // in open may have stored the numbers without showing them.
    setRounds(_rounds);
    setTotalWin(0);
    // Locks are looked up from the third window on. With a _count of 3, lock3 fades out and lock4
    // stays.
    for (int i = 3; i <= WINDOWS; ++i) {
        DisplayObject* lock = root()->child(fmt::format("lock{}", i));
        if (!lock) continue;
        lock->setAlpha(1);
        if (i <= _count) shown.tween(lock, {{"alpha", 0}}, {.seconds = 1});
    }
    alive.run(play());
}

/// Ends the effects first, because they still use the reels.
void UndeadharborFreespin::dispose(const Value& args) {
    endEffects();
    Context::dispose(args);
}

// Settles the money of an interrupted round. Results that have arrived but were not booked are
// credited here, and requests still under way get a callback that credits them later. Both members
// are emptied while they are read, so a second call pays nothing twice.
void UndeadharborFreespin::onDisposed() {
    Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this, &UndeadharborFreespin::spin_onResult);
    for (const auto& result : std::exchange(_results, {})) {
        if (_isOwed) MachineScreen::credit(result->win(), double(result->exp));
    }
    if (const int asked = std::exchange(_asked, 0)) {
        // The callback holds a copy of the stake and nothing of this object, because the answer
        // may come after the object is gone.
        MachineScreen::awaitSpin(
            [exp = _stake](const Value& reply) { MachineScreen::credit(reply.get<double>("win"), exp); },
            asked);
    }
    _slots.clear();
}

void UndeadharborFreespin::setRounds(int value) {
    _rounds = value;
    if (auto* text = root() ? root()->child<TextField>("countText") : nullptr)
        text->setText(std::to_string(value));
}

void UndeadharborFreespin::setTotalWin(double value) {
    _totalWin = value;
    if (auto* text = root() ? root()->child<TextField>("winText") : nullptr)
        text->setText(NumberUtil::toCurrency(value));
}

Script UndeadharborFreespin::play() {
    co_await seconds(2);
    while (_rounds > 0) {
        co_await playRound();
        celebrate();
        // after the last round don't wait, because the machine's screen shows a popup then
        while (_rounds > 0 && _shownWins > 0) co_await nextFrame();
        co_await seconds(1);
    }
}

// Plays one round in all playing windows. The listener and the counters must be ready before the
// first request goes out, since the answers are matched to windows by how many results have been
// stored so far.
Script UndeadharborFreespin::playRound() {
    endEffects();
    _results.clear();
    _rested = 0;
    SpinService& service = Qel::conn().spinService();
    service.on(ServiceEvent::SPIN_SLOT_RESULT, this, &UndeadharborFreespin::spin_onResult);
    _asked = _count;
    _stake = _machine.totalBet();
    // send all requests in one frame, so that the answers come in this order
    for (int i = 0; i < _count; ++i) {
        _slots[size_t(i)]->dispatch(SlotEvent::SPIN, _machine.totalBet());
        Qel::eventBus().dispatch(SlotEvent::SPIN, _machine.totalBet()); // each window is a free spin
        service.send(_machine.bet(), _machine.line());
    }
    // The counter drops once the requests are sent, so during the last round it is already 0, and
    // play then skips its wait for the effects.
    setRounds(_rounds - 1);
    while (_rested < _count) co_await nextFrame();

    // Cleared before booking: from here on the machine has the wins, and onDisposed must not
    // credit them again, although _results stays filled for celebrate.
    _isOwed = false;
    for (const auto& result : _results) {
        _machine.oneRound_onComplete(true, result); // true: the machine stays busy during the free spins
        setTotalWin(_totalWin + result->win());
    }
}

// Takes the answers one by one. The number of stored results is the index of the window that gets
// this one: with _count 3, the third answer finds two results, goes to window 2 and removes the
// listener. An error also removes it, and because _rested then never reaches _count, the round
// does not go on.
void UndeadharborFreespin::spin_onResult(ServiceEvent& event) {
    SpinService& service = Qel::conn().spinService();
    --_asked;
    // An answer without a result and without an error code is treated as a timeout.
    const int error = event.data()["result"].empty() && !event.error() ? SpinService::TIMEOUT : event.error();
    if (error || int(_results.size()) + 1 == _count)
        service.off(ServiceEvent::SPIN_SLOT_RESULT, this, &UndeadharborFreespin::spin_onResult);
    if (error) return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {error}));

    SlotContext& slot = *_slots[_results.size()];
    _results.push_back(_machine.bingoHandler()->createSpinResult(int64_t(_machine.bet()), _machine.line(),
                                                                 event.data(), true));
    _isOwed = true;
    // Listen before stopping the reels, so that the end of the spin cannot be missed.
    slot.on(SlotEvent::ALL_REEL_COMPLETE, this, &UndeadharborFreespin::slot_onRested);
    slot.stopAllReel(_results.back());
    Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, _results.back());
}

void UndeadharborFreespin::slot_onRested(Event& event) {
    // Each spin adds this listener again, so it must go now, or the next round would count the
    // window twice.
    event.current()->off(SlotEvent::ALL_REEL_COMPLETE, this, &UndeadharborFreespin::slot_onRested);
    ++_rested;
}

/// Each window shows its own wins, and one popup celebrates their sum.
void UndeadharborFreespin::celebrate() {
    auto begin = [this](Ref<SpinResult> result, ISlotGame* slot) {
        constexpr int ALL = -1;
        auto effect = make<WinEffect>(_machine.setting(), slot);
        // Counted before the effect starts and taken back by its callback. With wins of 0, 50 and
        // 30 the count reaches 3: two windows and the popup.
        ++_shownWins;
        effect->initialize(result, ALL, [this] { --_shownWins; });
        _effects.push_back(effect);
        return effect;
    };
    _shownWins = 0;
    double sum = 0;
    for (size_t i = 0; i < _results.size(); ++i) {
        sum += _results[i]->win();
        // a win without symbols to show has no effect that could end
        if (_results[i]->win() > 0 && !_results[i]->bingos().empty())
            begin(_results[i], _slots[i].get())->showAllFrameAndSymbol();
    }
    if (sum == 0) return;
    // The popup needs a result of its own, which carries just the sum and belongs to no window,
    // hence the null slot.
    auto all = make<SpinResult>(int64_t(_machine.bet()), _machine.line(), Value::object({{"win", sum}}));
    all->isAutoSpin = true;
    begin(all, nullptr)->playWinEffectPopUp();
}

void UndeadharborFreespin::endEffects() {
    // The list is emptied before the effects are stopped, so a repeated call finds nothing to end.
    for (const auto& effect : std::exchange(_effects, {})) {
        effect->stop();
        effect->dispose();
    }
}

}
