/*
 * Turns a machine's orders into calls on its reels, and the reels' events into reports. A spin
 * order starts all reels; each stop order gives one reel its column of the result and raises
 * _stopping, which falls again as reels complete, until zero reports the end of the round. Calls
 * that take a cell find reel and row through place(). With an owner, landed scatters also light
 * cells and columns, and the owner may shake in free spins. open and close pair the listeners, and
 * close keeps the symbols on show for the next open.
 */
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "datas/BingoChance.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

namespace {

/// The column, from 0, of the reel that dispatched the event; the first reel is named "reel1".
int column(const Event& event) {
    // "reel3" gives 2. The cast is unchecked, so this fits only handlers that are registered on a
    // Reel.
    return std::atoi(static_cast<Reel*>(event.current())->name().c_str() + std::strlen("reel")) - 1;
}

}

// Columns and rows are read once, from the slot setting that is current at construction.
ReelsContext::ReelsContext(ReelsOwner* owner)
    : Context(slotTable("reels"), "reels"), _owner(owner), _cols(Qel::gameManager().slotSetting()->cols()),
      _rows(Qel::gameManager().slotSetting()->rows()), _shaking(Qel::scheduler()) {}

/// The dispatcher on which the machine gives its orders.
EventDispatcher& ReelsContext::orders() const { return _owner ? _owner->context() : Qel::eventBus(); }
/// The dispatcher on which this context reports.
EventDispatcher& ReelsContext::reports() { return _owner ? *this : Qel::eventBus(); }

void ReelsContext::onCreated() {
    // the owner places this layer
    if (_owner && root()) root()->setPosition(0, 0);
}

Reel* ReelsContext::reel(int number) const {
    return root() ? root()->child<Reel>(fmt::format("reel{}", number)) : nullptr;
}

template <typename F>
void ReelsContext::eachReel(F function) const {
    for (int number = 1; number <= _cols; ++number) {
        if (Reel* one = reel(number)) function(*one);
    }
}

// With 5 columns, cell 7 is column 2, row 1, and cell -1 is column 4, row -1. Taking the column
// off first makes the division exact, so negative cells aren't rounded towards row 0.
ReelsContext::Place ReelsContext::place(int cell) const {
    // cells above the window have negative numbers, for which % gives 0 or less
    const int column = (cell % _cols + _cols) % _cols;
    return {reel(column + 1), (cell - column) / _cols};
}

void ReelsContext::open(const Value& args) {
    Context::open(args);
    EventDispatcher& from = orders();
    from.on(SlotEvent::SPIN, this, &ReelsContext::slot_onSpin);
    from.on(SlotEvent::SOTP_REEL, this, &ReelsContext::slot_onStopReel);
    from.on(SlotEvent::STOP_REELS_FORCE, this, &ReelsContext::slot_onStopForce);
    if (!_owner) {
        from.on(SlotEvent::RESET_REEL_DELAY, this, &ReelsContext::slot_onResetDelay);
        from.on(SlotEvent::CHANCE, this, &ReelsContext::slot_onChance);
    }
    // Puts back the symbols that close() saved. The exchange empties the list, so they are used
    // for one opening.
    auto saved = std::exchange(_lastSymbols, {});
    for (size_t i = 0; i < saved.size(); ++i) {
        if (Reel* one = reel(int(i) + 1)) one->setSymbolToReels(saved[i]);
    }
}

void ReelsContext::close(const Value& args) {
    _lastSymbols = getCurrentReelSymbols();
    Context::close(args);
    endShaking();
    closeScatterGlows();
    closeGlows();
    EventDispatcher& from = orders();
    from.off(SlotEvent::SPIN, this, &ReelsContext::slot_onSpin);
    from.off(SlotEvent::SOTP_REEL, this, &ReelsContext::slot_onStopReel);
    from.off(SlotEvent::STOP_REELS_FORCE, this, &ReelsContext::slot_onStopForce);
    from.off(SlotEvent::RESET_REEL_DELAY, this, &ReelsContext::slot_onResetDelay);
    from.off(SlotEvent::CHANCE, this, &ReelsContext::slot_onChance);
    // reels that still turn must not report to the next round
    eachReel([this](Reel& one) {
        one.off("complete", this, &ReelsContext::reel_onComplete);
        one.off("stop", this, &ReelsContext::reel_onStop);
    });
    // The listeners that lower this count are gone, so a leftover would keep the next round from
    // reaching zero.
    _stopping = 0;
}

void ReelsContext::onOpened() {
    orders().on(SlotEvent::SHOW_REEL_EFFECT, this, &ReelsContext::slot_onShowReelEffect);
    orders().on(SlotEvent::REEL_EFFECT_COMPLETE, this, &ReelsContext::slot_onReelEffectComplete);
}

void ReelsContext::onClosed() {
    orders().off(SlotEvent::SHOW_REEL_EFFECT, this, &ReelsContext::slot_onShowReelEffect);
    orders().off(SlotEvent::REEL_EFFECT_COMPLETE, this, &ReelsContext::slot_onReelEffectComplete);
    // Symbols hidden under a win effect become visible again, as the order that would show them is
    // no longer heard.
    slot_onReelEffectComplete();
    enableChangeEvent(false);
}

void ReelsContext::slot_onSpin() {
    if (_owner && _owner->isFreeSpin() && _owner->isShaking()) {
        // The owner must be back at its resting place first, because shake() takes the current
        // position as the one to return to.
        endShaking();
        _shaking.run(shake());
    }
    closeScatterGlows();
    eachReel([](Reel& one) { one.play(); });
}

// The result holds the whole window row by row: with 5 columns, column 1 takes cells 1, 6 and 11.
// A cell beyond the end of the result counts as symbol 0.
void ReelsContext::slot_onStopReel(Event& event) {
    const Value& order = event.data();
    int column = order.get<int>("index");
    Reel* one = reel(column + 1);
    if (!one) return;
    auto window = ArrayUtil::integers(order["result"]);
    std::vector<int> symbols;
    for (int row = 0; row < 3; ++row) {
        size_t cell = size_t(column + row * _cols);
        symbols.push_back(cell < window.size() ? window[cell] : 0);
    }
    one->on("complete", this, &ReelsContext::reel_onComplete);
    one->on("stop", this, &ReelsContext::reel_onStop);
    // Counted before stop() is called: if the reel completed during that call, the count would
    // otherwise go from 0 to -1 and the end of the round would not be reported.
    ++_stopping;
    one->stop(symbols, {.delay = order.get<int>("delay"), .slowFactor = order.get<double>("slowFactor", 1)});
}

void ReelsContext::slot_onResetDelay(Event& event) {
    const Value& order = event.data();
    if (Reel* one = reel(order.get<int>("index") + 1)) {
        one->resetDelay({.delay = order.get<int>("delay"), .slowFactor = order.get<double>("slowFactor", 1)});
    }
}

/// Lights the reels that can still complete a near win, each until it lands.
void ReelsContext::slot_onChance(Event& event) {
    const auto* chance = event.data().handle<BingoChance>();
    if (!chance) return;
    // endColumn is not included: column 3 with endColumn 5 lights columns 3 and 4.
    for (int each = chance->column; each < std::min(chance->endColumn, _cols); ++each) showGlow(each);
}

void ReelsContext::slot_onStopForce() {
    eachReel([](Reel& one) { one.forceStop(); });
}

// Without an owner the glow goes out as its reel lands; with one, showScatters decides that when
// the reel completes. The report carries the reel's number from 1, not its column.
void ReelsContext::reel_onStop(Event& event) {
    if (!_owner) closeGlow(column(event));
    reports().dispatch(SlotEvent::STOP_REEL_COMPLETE, column(event) + 1);
}

// The scatters of the last reel are counted before the end of the round is reported, so that a
// listener which then calls reels_onComplete() compares the full count.
void ReelsContext::reel_onComplete(Event& event) {
    if (_owner) showScatters(column(event));
    if (--_stopping == 0) reports().dispatch(SlotEvent::ALL_REEL_COMPLETE);
}

void ReelsContext::enableChangeEvent(bool flag) {
    eachReel([&](Reel& one) {
        if (flag)
            one.on("change", this, &ReelsContext::reel_onChange);
        else
            one.off("change", this, &ReelsContext::reel_onChange);
    });
}

// Dispatched on this context with or without an owner, unlike the reports.
void ReelsContext::reel_onChange(Event& event) { dispatch("change", event.data()); }

void ReelsContext::setSlowFactor(double factor) {
    eachReel([&](Reel& one) { one.setSlowFactor(factor); });
}

void ReelsContext::setReelSymbol(const Value& strips) {
    _isRealSymbols = !strips.isNone();
    for (int number = 1; number <= _cols; ++number) {
        if (Reel* one = reel(number)) one->setReelSymbols(ArrayUtil::integers(strips[number - 1]));
    }
    // This goes to the application's bus even when there is an owner.
    Qel::eventBus().dispatch(SlotEvent::CHANGE_REELS, strips);
}

// Reels without a real strip are left out; if no reel has one, the result stays none.
Value ReelsContext::getAllReelSymbols() const {
    Value strips;
    eachReel([&](Reel& one) {
        if (!one.isRealReel()) return;
        Value strip = Value::list();
        for (int symbol : one.reelSymbols()) strip.push(symbol);
        strips.push(strip);
    });
    return strips;
}

void ReelsContext::setReelColor(Color color) {
    eachReel([&](Reel& one) { one.setColor(color); });
}

// Row -1, just above the window, is the reel's index 0, hence the added 1: with 5 columns, cell -1
// asks reel5 for index 0, and cell 0 asks reel1 for index 1.
DisplayObject* ReelsContext::getReelSymbol(int cell) const {
    Place found = place(cell);
    return found.reel ? found.reel->getSymbolInstance(found.row + 1) : nullptr;
}

Point ReelsContext::getReelSymbolPosition(int cell) const {
    Place found = place(cell);
    return found.reel ? found.reel->getSymbolPosition(found.row + 1) : Point{};
}

void ReelsContext::hideSymbol(int cell) {
    if (Place found = place(cell); found.reel) found.reel->hideSymbol(found.row);
}

void ReelsContext::showAllSymbol() {
    eachReel([](Reel& one) { one.showAllSymbol(); });
}

std::vector<std::vector<int>> ReelsContext::getCurrentReelSymbols() const {
    std::vector<std::vector<int>> all;
    eachReel([&](Reel& one) { all.push_back(one.getSymbolFromReels()); });
    return all;
}

// Only the column of the cell matters here: with 5 columns, cells 2 and 7 reach the same reel.
void ReelsContext::addPreparatorySymbolToReel(int cell, const std::vector<int>& symbols) {
    if (Place found = place(cell); found.reel) found.reel->addPreparatorySymbols(symbols);
}

void ReelsContext::clearPreparatorySymbolFromReel(int cell) {
    if (Place found = place(cell); found.reel) found.reel->clearPreparatorySymbols();
}

void ReelsContext::slot_onShowReelEffect(Event& event) {
    // Cells of an earlier effect are shown again before _hidden is replaced, or they would stay
    // invisible. An event without win data does no more than this.
    slot_onReelEffectComplete();
    if (auto* win = event.data().handle<BingoData>()) _hidden = win->winLine;
    for (int cell : _hidden) {
        if (Place found = place(cell); found.reel) found.reel->setSymbolVisible(found.row + 1, false);
    }
}

void ReelsContext::slot_onReelEffectComplete() {
    // Emptying the list in the same step means that a second call finds nothing to show.
    for (int cell : std::exchange(_hidden, {})) {
        if (Place found = place(cell); found.reel) found.reel->setSymbolVisible(found.row + 1, true);
    }
}

// --- only with an owner

/// When two scatters have landed (one in free spins), their cells and the reels that still turn are lit.
void ReelsContext::showScatters(int column) {
    // Counts columns with a scatter, not scatters. In a usual spin with 5 columns, landing in
    // column 0 and then 2 reaches 2: scatters in columns 0 to 2 are lit, and columns 3 and 4 glow
    // as still turning. If column 3 then lands without one, its glow goes out; with one, its cells
    // are lit too.
    if (!Qel::gameManager().slotSetting()->payTable().scatterId()) return;
    int enough = _owner->isFreeSpin() ? 1 : 2;
    if (!isScatter(column, 0) && !isScatter(column, 1) && !isScatter(column, 2)) {
        if (_scatterCount >= enough) closeGlow(column);
        return;
    }
    ++_scatterCount;
    if (_scatterCount > enough) showScatterColumn(column, false);
    if (_scatterCount != enough) return;
    for (int each = 0; each < _cols; ++each) showScatterColumn(each, each > column);
}

// Looks in the owner's result, not at the reels, so it also answers for columns that haven't
// landed. Without a result there are no scatters.
bool ReelsContext::isScatter(int column, int row) const {
    SpinResult* result = _owner->result();
    if (!result) return false;
    const PayTableData& payTable = Qel::gameManager().slotSetting()->payTable();
    auto window = result->reels();
    size_t cell = size_t(column + row * _cols);
    return cell < window.size() && payTable.symbolOfIcon(window[cell]) == payTable.scatterId();
}

void ReelsContext::showScatterColumn(int column, bool isTurning) {
    // A turning column glows without its cells being looked up, which would give away where its
    // scatters are going to land.
    bool found = isTurning;
    for (int row = 0; row < _rows && !isTurning; ++row) {
        if (!isScatter(column, row)) continue;
        _owner->showScatterSymbolEffect(column + row * _cols,
                                        Qel::gameManager().slotSetting()->payTable().scatterId());
        found = true;
    }
    if (found) showGlow(column);
}

void ReelsContext::closeScatterGlows() {
    // The count rises only in showScatters, which runs only with an owner, so this return also
    // keeps a null _owner from being used below.
    if (std::exchange(_scatterCount, 0) == 0) return;
    closeGlows();
    _owner->closeScatterSymbolEffect();
}

void ReelsContext::reels_onComplete() {
    // as many scatters as rows have won free spins: they stay lit until these begin
    if (_rows > _scatterCount) closeScatterGlows();
    endShaking();
}

// Runs until endShaking() ends it. Each step takes 0.05 seconds and aims at a point worked out
// from the resting place, not from the last position, so the offsets don't add up. At scale 1, a
// draw of 0 is 5 below the resting coordinate and a draw of 0.5 is the coordinate itself.
Script ReelsContext::shake() {
    constexpr double SECONDS = 0.05;
    _resting = _owner->position();
    while (true) {
        Sprite* machine = _owner->context().root();
        float scaleX = machine ? machine->scaleX() : 1, scaleY = machine ? machine->scaleY() : 1;
        Point from = _owner->position(), to{_resting->x + scaleX * 10 * float(Qel::random().next()) - 5,
                                            _resting->y + scaleY * 10 * float(Qel::random().next()) - 5};
        co_await tween(0, 1,
                       [=, this](double part) {
                           _owner->setPosition({from.x + (to.x - from.x) * float(part),
                                                from.y + (to.y - from.y) * float(part)});
                       },
                       {.seconds = SECONDS});
    }
}

// The script must end before _resting is emptied, since it reads it at each step. When nothing
// shook, _resting is empty and the owner isn't touched, so this can be called without one.
void ReelsContext::endShaking() {
    _shaking.end();
    if (auto resting = std::exchange(_resting, {})) _owner->setPosition(*resting);
}

// --- the light over a reel

void ReelsContext::showGlow(int column) {
    Clip* glow = this->glow(column);
    if (!glow) return;
    glow->setVisible(true);
    glow->setAlpha(0);
    Qel::scheduler().tween(glow, {{"alpha", 1}}, {.seconds = 0.5, .ease = ease::out});
    Qel::scheduler().add(glow);
    glow->play();
}

Clip* ReelsContext::glow(int column) const {
    return root() ? root()->child<Clip>(fmt::format("reelScatterEffect_{}", column + 1)) : nullptr;
}

// Undoes what showGlow started, including a fade that is still under way. It may be called for a
// column that isn't lit.
void ReelsContext::closeGlow(int column) {
    Clip* glow = this->glow(column);
    if (!glow) return;
    Qel::scheduler().removeTweens(glow);
    Qel::scheduler().remove(glow);
    glow->stop();
    glow->setVisible(false);
}

void ReelsContext::closeGlows() {
    for (int column = 0; column < _cols; ++column) closeGlow(column);
}

}
