/*
 * Moves a belt of cells by timed pushes. play() queues a short kick back and forth, and
 * advanceTime() works through the queue and places the cells in between. When the queue runs out,
 * pushesDone() goes on by phase: starting, turning, landing, rest. While turning, each finished
 * push leads to step(), which asks the feed for a symbol and moves the bottom cell to the top.
 * stop() changes only the feed and the slow factor; the reel lands once the feed has nothing more
 * to deliver. The cells must have been filled by initialize() before play().
 */
#include "views/scene/display/slot/Reel.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "datas/SymbolConfig.h"
#include "scene/Clip.h"
#include "scene/Engine.h"

namespace dunmire {

namespace {

constexpr double MOVE_SECONDS = 0.35, START_SPEED = 0.5, RUN_SPEED = 0.25;
constexpr double SHORTEST = 0.001; ///< the shortest time for a step, because a slow factor may be 0
}

Reel::Reel() : _feed(Qel::random()) { on(SceneEvent::ADDED_TO_STAGE, this, &Reel::stage_onAdded); }

Reel::~Reel() {
    if (Engine::exists()) Engine::current().scheduler().remove(this);
}

void Reel::dispose() {
    if (disposed()) return;
    if (Engine::exists()) Engine::current().scheduler().remove(this);
    _feed.clear();
    _cells.clear();
    _phase = Phase::rest;
    Sprite::dispose();
}

void Reel::stage_onAdded() {
    SlotSetting* machine = Qel::gameManager().slotSetting();
    initialize(machine, machine ? machine->symbolConfig() : nullptr);
}

// Only the first call has an effect. The feed gets a copy of the column here, so a later
// setReelIndex() changes the "change" events but not the symbols drawn. A strip must be set
// before, because shuffle() does nothing without one.
void Reel::initialize(SlotSetting* machine, SymbolConfig* symbols) {
    if (std::exchange(_initialized, true)) return;
    _symbols = symbols;
    int count = int(childCount()), rows = machine ? machine->rows() : 3;
    // Five cells and three rows give 0, so index 1 is the second cell; seven cells and three rows
    // give 1.
    _offset = int((count - rows) * 0.5 - 1);
    _feed.setMachine({.symbols = symbols, .reel = _reelIndex, .hiddenAbove = _offset});
    _feed.shuffle();
    for (int k = count; k >= 1; --k) {
        DisplayObject* cell = child(fmt::format("symbol{}", k));
        if (!cell) continue;
        // The cell below is already in _cells, so top() returns its symbol, or -1 for the first
        // cell drawn.
        show(*cell, _feed.draw(top()));
        _cells.insert(_cells.begin(), cell);
        _positions.insert(_positions.begin(), cell->localToGlobal({cell->pivotX(), cell->pivotY()}));
    }
    if (_cells.empty()) return;
    _first = place(*_cells[0]);
    _distance = _cells.size() > 1 ? place(*_cells[1]) - _first : 0;
}

int Reel::top() const { return _cells.empty() ? -1 : _shown.at(_cells[0]); }

void Reel::play() {
    _feed.play();
    _slowFactor = 1;
    _phase = Phase::starting;
    Engine::current().scheduler().add(this);
    push({-15, 15}, START_SPEED);
}

int Reel::stop(std::span<const int> symbols, const Stop& stop) {
    _slowFactor = stop.slowFactor == 0 ? 1 : stop.slowFactor;
    return _feed.stop(symbols, stop.delay);
}

void Reel::resetDelay(const Stop& stop) {
    _slowFactor = stop.slowFactor == 0 ? 1 : stop.slowFactor;
    _feed.resetDelay(stop.delay);
}

// A negative factor becomes 0.1, while 0 is kept and makes push() use SHORTEST. A change takes
// effect with the next push, because the length of a push is fixed when it is queued.
void Reel::setSlowFactor(double factor) { _slowFactor = factor < 0 ? 0.1 : std::min(factor, 10.0); }

// Replaces the queue but leaves _elapsed alone, which carries the surplus time over. Distances go
// in at the front because the queue is used up from the back. At factor 1, a step with RUN_SPEED
// takes 0.35 * 0.25 = 0.0875 seconds.
void Reel::push(std::initializer_list<float> distances, double speed) {
    _pushes.clear();
    _pushed = 0;
    for (float distance : distances) {
        _pushes.insert(_pushes.begin(), {distance, std::max(SHORTEST, MOVE_SECONDS * speed * _slowFactor)});
    }
}

void Reel::advanceTime(double seconds) {
    // time that a push leaves over counts for the next one, so that the reel neither waits nor drifts
    _elapsed += seconds;
    // One long frame can complete several pushes: 0.2 seconds finish two steps of 0.0875 and leave
    // 0.025. The phase is tested each time because pushesDone() can bring the reel to rest.
    while (_phase != Phase::rest && !_pushes.empty() && _elapsed >= _pushes.back().seconds) {
        _elapsed -= _pushes.back().seconds;
        _pushed += _pushes.back().distance;
        _pushes.pop_back();
        if (_pushes.empty()) pushesDone();
    }
    // If a listener of "complete" has called play(), the phase is no longer rest here and the reel
    // stays in the scheduler.
    if (_phase == Phase::rest) {
        _elapsed = 0;
        Engine::current().scheduler().remove(this);
    } else if (!_pushes.empty()) {
        const Push& now = _pushes.back();
        arrange(_pushed + now.distance * float(_elapsed / now.seconds));
    }
}

void Reel::pushesDone() {
    Ref<Reel> kept(this); // a listener may dispose of this reel
    if (_phase == Phase::landing) {
        _phase = Phase::rest;
        _feed.land();
        arrange(0);
        dispatch("complete");
    } else if (_phase == Phase::starting) {
        _phase = Phase::turning;
        push({_distance}, RUN_SPEED);
    } else if (_phase == Phase::turning) {
        step();
    }
}

void Reel::step() {
    if (_cells.empty()) return;
    // Must be read before enter(), which uses up the result and the fillers that this answer
    // depends on.
    bool movesOn = _feed.movesOn();
    int symbol = _feed.enter(top());
    // After a full push every cell stands one place lower. With the bottom cell now first in the
    // list, arrange(0) puts the others exactly where they already are, so nothing jumps.
    DisplayObject* cell = _cells.back();
    _cells.pop_back();
    _cells.insert(_cells.begin(), cell);
    show(*cell, symbol);
    arrange(0);

    if (hasListener("change")) {
        dispatch("change", Value::object({{"stopOffset", _feed.fillers()},
                                          {"symbolId", symbol},
                                          {"symbol", cell},
                                          {"needMoveDown", movesOn},
                                          {"stopIndex", _feed.waiting()},
                                          {"reelIndex", _reelIndex}}));
    }
    if (_phase != Phase::turning) return; // disposed by a listener
    if (movesOn) {
        push({_distance}, RUN_SPEED);
        return;
    }
    _phase = Phase::landing;
    // The distances add up to 0, so the bounce ends at the resting place. Phase and pushes are set
    // before "stop" is dispatched, so a listener finds the reel already landing.
    push({15, -15, 5, -5}, RUN_SPEED);
    dispatch("stop");
}

void Reel::arrange(float offset) {
    for (size_t i = 0; i < _cells.size(); ++i) setPlace(*_cells[i], _first + float(i) * _distance + offset);
}

Clip* Reel::clipOf(DisplayObject& cell) const {
    if (auto* clip = dynamic_cast<Clip*>(&cell)) return clip;
    auto* container = dynamic_cast<Sprite*>(&cell);
    if (!container) return nullptr;
    DisplayObject* inner = container->child("symbol_mc");
    return dynamic_cast<Clip*>(inner ? inner : container->child(size_t(0)));
}

// Heights are indexed from symbol 1: with heights {1, 0}, symbol 1 has a picture, but 2 and 3 have
// none.
bool Reel::hasPicture(int symbol) const {
    if (symbol < 1) return false;
    if (!_symbols) return true;
    const auto& height = _symbols->height();
    return size_t(symbol) <= height.size() && height[size_t(symbol) - 1] > 0;
}

// The symbol is recorded even if the cell is hidden, since top() and getSymbolFromReels() read it
// from _shown. A hidden clip keeps its previous frame.
void Reel::show(DisplayObject& cell, int symbol) {
    _shown[&cell] = symbol;
    Clip* clip = clipOf(cell);
    if (!clip) {
        cell.setVisible(symbol >= 1);
        return;
    }
    bool visible = hasPicture(symbol);
    if (visible) {
        clip->setCurrentFrame(symbol - 1);
        clip->setVisible(true);
    }
    cell.setVisible(visible);
}

std::vector<int> Reel::getSymbolFromReels() const {
    std::vector<int> symbols;
    for (const DisplayObject* cell : _cells) symbols.push_back(_shown.at(cell));
    return symbols;
}

// Cells beyond the end of the list become blanks, and surplus symbols are ignored.
void Reel::setSymbolToReels(std::span<const int> symbols) {
    for (size_t i = 0; i < _cells.size(); ++i) show(*_cells[i], i < symbols.size() ? symbols[i] : 0);
}

DisplayObject* Reel::getSymbolInstance(int index) const {
    // A negative sum turns into a huge size_t, so the one comparison below catches both ends.
    size_t at = size_t(index + _offset);
    return at < _cells.size() ? _cells[at] : nullptr;
}

// Unlike _cells, _positions is never rotated, so an index means the same place whatever cell is
// there now.
Point Reel::getSymbolPosition(int index) const {
    size_t at = size_t(index + _offset);
    return at < _positions.size() ? _positions[at] : Point{};
}

void Reel::setSymbolVisible(int index, bool value) {
    DisplayObject* cell = getSymbolInstance(index);
    if (cell && hasPicture(_shown.at(cell))) cell->setVisible(value);
}

void Reel::hideSymbol(int row) {
    if (DisplayObject* cell = getSymbolInstance(row + 1)) cell->setVisible(false);
}

void Reel::showAllSymbol() {
    for (DisplayObject* cell : _cells) {
        if (hasPicture(_shown.at(cell))) cell->setVisible(true);
    }
}

void Reel::setColor(Color color) {
    for (DisplayObject* cell : _cells) {
        if (Clip* clip = clipOf(*cell)) clip->setColor(color);
    }
}

const Class& Reel::staticType() {
    static const Class type = Class("views.scene.display.slot.Reel", &Sprite::staticType())
                                  .property<&Reel::reelIndex, &Reel::setReelIndex>("_reelIndex")
                                  .property<&Reel::slowFactor, &Reel::setSlowFactor>("slowFactor");
    return type;
}

}
