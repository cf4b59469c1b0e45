/*
 * Takes the columns of a slot machine from spin to landing, and then shows the wins. spin() clears
 * the last round and starts all reels; stop() begins to land them, and each STOP event of a reel
 * leads through reel_onStop() to stopNext() until all have landed. Timers of the round live in
 * _round and the win animation in _lights, so ending a scope drops what is pending in it. Result
 * and near win must be set before stop(), because stopReel() and stopNext() read them.
 */
#include "views/scene/display/slot/Reels.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/BingoChance.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "definition/MachineNames.h"
#include "events/SlotEvent.h"
#include "views/scene/display/slot/OneReel.h"

#include <algorithm>

namespace dunmire {

Reels::Reels()
    : _machine(*Qel::gameManager().slotSetting()), _reelSetting(Qel::getDataRow("ui_slot", "reelSetting")),
      _round(Qel::scheduler()), _lights(Qel::scheduler()) {
    for (const Value& column : _reelSetting["colsPoint"].items()) {
        auto reel = make<OneReel>(_reelSetting, _machine.payTable().spacing());
        reel->setX(float(column[1].number()));
        reel->on(OneReel::STOP, this, &Reels::reel_onStop);
        add(reel);
        _reels.push_back(reel);
    }
    EventDispatcher& bus = Qel::eventBus();
    bus.on(SlotEvent::SPIN, this, &Reels::spin);
    bus.on(SlotEvent::STOP_REELS_FORCE, this, &Reels::bus_onStopForce);
    bus.on(SlotEvent::SHOW_SLOT_BINGO_EFFECT, this, &Reels::bus_onShowWins);
}

void Reels::dispose() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::SPIN, this, &Reels::spin);
    bus.off(SlotEvent::STOP_REELS_FORCE, this, &Reels::bus_onStopForce);
    bus.off(SlotEvent::SHOW_SLOT_BINGO_EFFECT, this, &Reels::bus_onShowWins);
    // The timers and the win script use this object and its reels, so they end before either is
    // torn down.
    _round.end();
    _lights.end();
    Sprite::dispose();
    _reels.clear();
}

void Reels::spin() {
    // A second SPIN during a round is ignored; the flag falls in reel_onStop(), when the last
    // column has landed.
    if (std::exchange(_isSpinning, true)) return;
    _lights.end();
    _round.end();
    _lastResult = {};
    _bingoChance = {};
    _stopCount = 0;
    _isStop = _isStopReelsForce = false;
    for (const auto& reel : _reels) reel->play();
    _round.after(1, [this] { dispatch(SlotEvent::SPIN_START); });
}

// --- stopping

/// Keeps only near wins of symbols that the layout row "chanceWinIds" lists.
void Reels::setBingoChance(Ref<BingoChance> chance) {
    _bingoChance = {};
    if (!chance) return;
    const Value symbols = Qel::getDataRow("ui_slot", "chanceWinIds");
    // One win with a listed symbol is enough to keep the whole chance object.
    for (const auto& win : chance->bingoData) {
        if (std::ranges::any_of(symbols.items(), [&](const Value& id) { return id.integer() == win->winId; }))
            _bingoChance = chance;
    }
}

void Reels::stop() {
    _isStop = true;
    if (_isStopReelsForce)
        stopAllReels();
    else
        stopNext();
}

/// Stops all reels at once, or as soon as the result is there.
void Reels::bus_onStopForce() {
    // Before stop() has been called only the flag is set, and stop() then lands all columns at
    // once.
    if (!_isSpinning || std::exchange(_isStopReelsForce, true)) return;
    if (_isStop) stopAllReels();
}

void Reels::stopAllReels() {
    // The pending single stop would otherwise reach its column a second time.
    _round.cancel(std::exchange(_delayStop, 0));
    for (size_t i = 0; i < _reels.size(); ++i) {
        if (!_reels[i]->isStop) stopReel(i);
    }
}

void Reels::stopNext() {
    const auto next = std::ranges::find_if(_reels, [](const auto& reel) { return !reel->isStop; });
    if (next == _reels.end()) return;
    const auto column = size_t(next - _reels.begin());
    // endColumn is exclusive: with column 2 and endColumn 5, the suspense covers the indices 2, 3
    // and 4.
    const bool isChance =
        _bingoChance && _bingoChance->column <= int(column) && int(column) < _bingoChance->endColumn;
    if (isChance) showChance(column);
    const double delay = (isChance ? 1.5 : 0.5) + Qel::random().next();
    _delayStop = _round.after(delay, [this, column] { stopReel(column); });
}

void Reels::stopReel(size_t column) {
    const std::vector<int> cells = _lastResult ? _lastResult->reels() : std::vector<int>();
    std::vector<int> symbols;
    // Cells run row by row: with 5 reels, column 1 takes the cells 1, 6 and 11. Without a result
    // the list stays empty.
    for (size_t cell = column; cell < cells.size(); cell += _reels.size()) symbols.push_back(cells[cell]);
    _reels[column]->stop(std::move(symbols));
}

void Reels::reel_onStop() {
    // showChance() sets the flag on all reels alike, so the first one speaks for them; it must be
    // read before clearChance() resets it.
    const bool wasChance = _reels.front()->isChance;
    Qel::soundManager().play(wasChance ? _machine.sound_chance_stop() : _machine.sound_stop());
    clearChance();
    if (++_stopCount < _reels.size()) return stopNext();
    // Cleared before the dispatch, so that a listener can already start the next spin.
    _isSpinning = false;
    dispatch(SlotEvent::STOP_REEL_COMPLETE);
}

// --- suspense

static Sprite* lights(const Sprite& reels) {
    Sprite* machine = reels.parent() ? reels.parent()->parent() : nullptr;
    return machine ? machine->child<Sprite>("chance_effect") : nullptr;
}

void Reels::showChance(size_t from) {
    for (const auto& reel : _reels) reel->isChance = true;
    Qel::soundManager().play(_machine.sound_chance());
    Sprite* effect = lights(*this);
    if (!effect) return;
    effect->setVisible(true);
    for (size_t i = 0; i < _reels.size(); ++i) {
        if (DisplayObject* light = effect->child("reel_" + std::to_string(i + 1))) light->setVisible(i >= from);
    }
}

void Reels::clearChance() {
    for (const auto& reel : _reels) reel->isChance = false;
    if (Sprite* effect = lights(*this)) effect->setVisible(false);
}

// --- wins

void Reels::bus_onShowWins() {
    if (_lastResult && !_lastResult->bingos().empty()) _lights.run(showWins());
}

/// Shows all wins together, and then one after the other.
Script Reels::showWins() {
    const SpinResult::Wins wins = _lastResult->bingos();
    for (const auto& win : wins) playEffects(*win);
    Qel::soundManager().play(_machine.name() + names::bingoHallSymbolSound(wins.back()->winId));
    co_await seconds(playTime(0));
    // The loop has no exit of its own; it runs until _lights ends, at the next spin or in
    // dispose(). `wins` must not be empty, which bus_onShowWins() checks.
    for (size_t i = 0;; i = (i + 1) % wins.size()) {
        for (const auto& reel : _reels) reel->stopSymbolEffect();
        playEffects(*wins[i]);
        co_await seconds(playTime(wins[i]->winId));
    }
}

void Reels::playEffects(const BingoData& win) {
    const int columns = int(_reels.size());
    // With 5 columns, cell 7 is column 2, row 1.
    for (int cell : win.winLine) _reels[size_t(cell % columns)]->playSymbolEffect(cell / columns);
}

double Reels::playTime(int symbol) const {
    constexpr double USUAL = 1;
    const double time = _reelSetting["linePlayTime"][size_t(symbol)].number();
    return time > 0 ? time : USUAL;
}

}
