/*
 * Runs the board of one-cell reels: each respin turns the reels that aren't held, stops them on
 * the planned symbols and then holds the cells with coins. A reel's place in _reels is its cell
 * number, which the plan uses too, so a plan must not name a cell beyond reelCount(). respin()
 * puts the coins into _coming and counts the turning reels in _turning; the reels' "change",
 * "stop" and "complete" events read the one and lower the other. The listeners are added once in
 * onCreated(), while onOpened() resets the state that belongs to a single game.
 */
#include "views/scene/contexts/casino/slots/online/games/HoldSpinGame.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

namespace dunmire {

void HoldSpinGame::onCreated() {
    CoinGame::onCreated();
    _board = Qel::uiManager()->createInstance<Sprite>("ui_slot", "bonus_reels");
    for (const auto& child : _board->children()) {
        auto* reel = dynamic_cast<Reel*>(child.get());
        if (!reel) continue;
        reel->setReelSymbols(ArrayUtil::shuffle(strip(), Qel::random()));
        reel->on("change", this, &HoldSpinGame::reel_onChange);
        reel->on("stop", this, &HoldSpinGame::reel_onStop);
        reel->on("complete", this, &HoldSpinGame::reel_onComplete);
        _reels.push_back(reel);
    }
    root()->insert(boardPlace() < 0 ? root()->childCount() : size_t(boardPlace()), _board);
}

void HoldSpinGame::onOpened() {
    _turning = 0;
    _coming.clear();
    _held.assign(_reels.size(), false);
    // This calls dress() before CoinGame::onOpened() has refilled values(), so a theme's dress()
    // can't rely on the list for a blank symbol.
    clearBoard();
    CoinGame::onOpened();
}

void HoldSpinGame::clearBoard() {
    for (int cell = 0; cell < reelCount(); ++cell) {
        std::vector<int> symbols = reel(cell).getSymbolFromReels();
        for (int& symbol : symbols) symbol = blank();
        reel(cell).setSymbolToReels(symbols);
        if (Sprite* symbol = shownSymbol(cell)) dress({cell, *symbol, symbols[1], nullptr});
    }
}

void HoldSpinGame::onDisposed() {
    // With the list empty, cellOf() gives 0 and reelCount() is 0 too, so an event that a reel
    // sends while the board goes away is ignored by the handlers.
    _reels.clear();
    if (_board) _board->dispose();
    CoinGame::onDisposed();
}

// --- the board

int HoldSpinGame::cellOf(const Event& event) const {
    return int(std::ranges::find(_reels, event.target()) - _reels.begin());
}

Sprite* HoldSpinGame::shownSymbol(int cell) const {
    return dynamic_cast<Sprite*>(reel(cell).getSymbolInstance(2));
}

// Three turning reels stop after 1, 1.3 and 1.6 seconds; held reels leave no gap, because they
// aren't counted.
HoldSpinGame::Halt HoldSpinGame::halt(int turning, int) const { return {.after = 1 + 0.3 * turning}; }

Script HoldSpinGame::respin(HoldSpinPlan::Spin spin) {
    _coming = std::move(spin.coins);
    std::vector<int> symbols;
    for (int cell = 0; cell < reelCount(); ++cell) symbols.push_back(blank());
    for (const Coin& coin : _coming) symbols[size_t(coin.cell)] = symbolOf(coin);
    for (int cell : spin.extras) symbols[size_t(cell)] = extra();
    for (int cell = 0; cell < reelCount(); ++cell) {
        if (isHeld(cell)) continue;
        // _turning serves twice: here it numbers the reels that turn, and below it is the count of
        // reels that have yet to rest. If all cells are held it stays 0, and the respin ends at
        // once.
        const Halt stop = halt(_turning++, cell);
        auto order = [this, cell, symbol = symbols[size_t(cell)], how = stop.how] {
            reel(cell).stop(std::array{symbol}, how);
        };
        reel(cell).play();
        if (stop.after > 0)
            shown.after(stop.after, order);
        else
            order();
    }
    while (_turning > 0) co_await nextFrame();
    // Cells are held only when all reels rest, so isHeld() is still false for a new coin while its
    // reel lands. Extras aren't held, and their reels turn again in the next respin.
    for (const Coin& coin : _coming) _held[size_t(coin.cell)] = true;
}

Script HoldSpinGame::respin(HoldSpinPlan::Spin spin, std::string left) {
    Qel::soundManager().play(SoundName::SPIN);
    write(left, std::to_string(spin.left));
    co_await respin(std::move(spin));
}

void HoldSpinGame::paint(Sprite& symbol, const Look& look) const {
    // a reel hides symbols whose id the machine doesn't know
    symbol.setVisible(true);
    auto* clip = symbol.child<Clip>("symbol");
    if (!clip) clip = symbol.child<Clip>("symbol_mc");
    if (clip) {
        clip->setVisible(true);
        clip->setCurrentFrame(look.frame);
        clip->setColor(look.tint);
    }
    if (auto* text = symbol.child<TextField>("scoreText")) {
        text->setVisible(look.value > 0);
        text->setText(NumberUtil::toShortString(amount(look.value), {.divisor = 3}));
    }
}

void HoldSpinGame::reel_onChange(Event& event) {
    const int cell = cellOf(event);
    const Value& step = event.data();
    Ref<Sprite> symbol(dynamic_cast<Sprite*>(step["symbol"].handle<DisplayObject>()));
    if (!symbol || cell >= reelCount()) return;
    // true for the symbol on which the reel was told to stop
    const bool isLanding = step.get<int>("stopOffset") == -1 && step.get<int>("stopIndex") == 0;
    auto coin = std::ranges::find(_coming, cell, &Coin::cell);
    // The coin is passed only with the landing symbol, or its amount would show on symbols that
    // just run past. The pointer leads into _coming, which the next respin replaces, so dress()
    // must not keep it.
    dress({.index = cell,
           .symbol = *symbol,
           .id = step.get<int>("symbolId"),
           .coin = isLanding && coin != _coming.end() ? &*coin : nullptr});
}

void HoldSpinGame::reel_onStop(Event& event) {
    const int cell = cellOf(event);
    if (cell >= reelCount()) return;
    reel_onLanded(cell, reel(cell).getSymbolFromReels()[1]);
    auto coin = std::ranges::find(_coming, cell, &Coin::cell);
    // A coin of value 0 lands and is held like the others, but gets no glow.
    if (coin != _coming.end() && coin->value > 0) shown.run(shine(cell));
}

void HoldSpinGame::reel_onComplete(Event& event) {
    const int cell = cellOf(event);
    if (cell >= reelCount()) return;
    // The theme's hook comes before the count falls, so it has run for the last reel when respin()
    // goes on.
    reel_onRested(cell, reel(cell).getSymbolFromReels()[1]);
    --_turning;
}

/// Lights up a cell whose coin stays.
Script HoldSpinGame::shine(int cell) {
    Ref<DisplayObject> light = build("ui_slot_common", "hold_glow");
    const DisplayObject* window = reel(cell).mask();
    // The glow is scaled in proportion to a window 100 wide: a window of 150 makes it 1.5 times as
    // large.
    if (window) light->setScale(light->scale() * window->width() / 100);
    light->alignPivot();
    light->setPosition(middleOf(cell));
    co_await tween(light, {{"alpha", 0}}, {.seconds = 0.5, .delay = 0.2});
    light->dispose();
}

void HoldSpinGame::reel_onRested(int, int) { Qel::soundManager().play(SoundName::STOP); }

// --- the end

Script HoldSpinGame::collect(std::vector<Coin> coins,
                             std::function<void(SymbolAddScoreEffect&, double)> onCoin) {
    std::vector<Lying> lying;
    for (const Coin& coin : coins) lying.push_back({middleOf(coin.cell), coin.value});
    co_await CoinGame::collect(std::move(lying), std::move(onCoin));
}

Point HoldSpinGame::middleOf(int cell) const {
    const DisplayObject* window = reel(cell).mask();
    // Without a mask the reel's own origin stands in for the middle.
    const Point middle = window ? Point{window->width() / 2, window->height() / 2} : Point{};
    return root()->globalToLocal(reel(cell).localToGlobal(middle));
}

// --- FiveSpinsGame

std::vector<int> FiveSpinsGame::strip() const {
    std::vector<int> symbols;
    for (const Value& symbol : _payouts["reels"].items()) symbols.push_back(int(symbol.integer()));
    return symbols;
}

HoldSpinGame::Halt FiveSpinsGame::halt(int turning, int) const {
    // _spin must be set before respin(), which asks for the halts as it starts. In spin 1 the
    // first reel stops after 2.09 seconds and the fifteenth after 3.35; in spin 5 the fifteenth
    // stops after 3.95.
    return {.after = 2 + (turning + 1) * (0.08 + 0.01 * _spin), .how = {.slowFactor = 2}};
}

void FiveSpinsGame::reel_onLanded(int, int symbol) {
    // Symbol 0 gets the lower value. The sound belongs to the landing here, and reel_onRested() is
    // empty in this class, so a reel doesn't sound twice.
    Qel::soundManager().play(SoundName::STOP, 0, symbol ? 0.8 : 0.2);
}

}
