/*
 * Turns a column of reel symbols and brings it to rest on a given result. CellFeed picks what
 * enters at the top, ReelSymbol shows it, and OneReel moves the cells down and reuses the lowest
 * one at the top. play() starts the script turn(); stop() only hands over the result, and the reel
 * turns on until the cell that completes it has reached the first visible row. Cells and results
 * are ordered from top to bottom, so a result enters from its end.
 */
#include "views/scene/display/slot/OneReel.h"

#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "views/scene/display/actions/scenery.h"

#include <algorithm>

namespace dunmire {

// --- the symbols that enter

int CellFeed::filler() const { return 1 + int(_random.index(FILLERS)); }

void CellFeed::play() {
    _result.clear();
    _isStopping = false;
}

void CellFeed::stop(std::vector<int> result) {
    // Judged first, as the next line moves the result away.
    _isRegular = keepsDistance(result);
    _result = std::move(result);
    _isStopping = true;
}

// With a spacing of 1, symbol, blank, symbol passes, while two neighbouring symbols or two
// neighbouring blanks fail.
bool CellFeed::keepsDistance(const std::vector<int>& result) const {
    int blanks = 0;
    bool isFirst = true; // blanks above the first symbol may go on above the window
    for (int symbol : result) {
        if (symbol == BLANK) {
            if (++blanks > _spacing) return false;
            continue;
        }
        if (!isFirst && blanks < _spacing) return false;
        isFirst = false;
        blanks = 0;
    }
    return true;
}

int CellFeed::enter(const std::vector<int>& cells) {
    const auto symbol = std::ranges::find_if(cells, [](int cell) { return cell != BLANK; });
    // Counts the blanks at the top: with a spacing of 1, a blank follows a symbol and a filler
    // follows a blank. If all cells are blank, their number counts.
    const int entering = symbol - cells.begin() < _spacing ? BLANK : filler();
    if (!_isStopping || _result.empty()) return entering;
    const int next = _result.back();
    // if the result's blanks don't fit the spacing, it enters without a gap, or it would never be complete
    if (_isRegular && (next == BLANK) != (entering == BLANK)) return entering;
    _result.pop_back();
    return next;
}

// --- a cell

ReelSymbol::ReelSymbol() : _art(Qel::uiManager()->createInstance<Sprite>("reel_symbols")) {
    setTouchable(false);
    add(_art);
    hiteSymbol();
    on(SceneEvent::ADDED_TO_STAGE, this, &ReelSymbol::refresh);
}

void ReelSymbol::dispose() {
    if (_art) {
        hiteSymbol();
        Qel::uiManager()->disposeInstance(std::exchange(_art, {}));
    }
    Sprite::dispose();
}

DisplayObject* ReelSymbol::picture(const char* prefix, int symbol) const {
    return _art ? _art->child(prefix + std::to_string(symbol)) : nullptr;
}

void ReelSymbol::setSymbolId(int value) {
    hiteSymbol();
    DisplayObject* symbol = picture("symbol_", value);
    if (symbol) {
        startMotion(*symbol);
        symbol->setVisible(true);
    }
    // An id without a picture leaves the cell empty and keeps the former id; BLANK is accepted
    // without one.
    if (symbol || value == CellFeed::BLANK) _symbolId = value;
}

void ReelSymbol::playEffect() {
    DisplayObject* effect = picture("symbolEffect_", _symbolId);
    if (!effect || effect->visible()) return;
    if (DisplayObject* symbol = picture("symbol_", _symbolId)) symbol->setVisible(false);
    effect->setVisible(true);
    startMotion(*effect);
}

void ReelSymbol::stopEffect() {
    DisplayObject* effect = picture("symbolEffect_", _symbolId);
    if (!effect) return;
    if (DisplayObject* symbol = picture("symbol_", _symbolId)) symbol->setVisible(true);
    effect->setVisible(false);
    stopMotion(*effect);
}

void ReelSymbol::hiteSymbol() {
    for (const auto& picture : _art->children()) {
        if (!picture->visible()) continue;
        picture->setVisible(false);
        stopMotion(*picture);
    }
}

// --- a column

OneReel::OneReel(const Value& setting, int spacing)
    : _speed(setting.get<double>("speed", 0.05)), _chanceSpeed(setting.get<double>("chanceSpeed", _speed)),
      _feed(spacing, Qel::random()), _moving(Qel::scheduler()) {
    for (const Value& row : setting["rowsPoint"].items()) {
        // Counts the rows above the window, which makes _top the index of the first visible cell:
        // rows -1, 0, 1, 2 give 1.
        _top += row[0].number() < 0;
        _places.push_back(row[1].number());
    }
    // as if the reel had turned before
    std::vector<int> symbols;
    for (size_t i = 0; i < _places.size(); ++i) symbols.insert(symbols.begin(), _feed.enter(symbols));
    for (int symbol : symbols) {
        _cells.push_back(make<ReelSymbol>());
        _cells.back()->setSymbolId(symbol);
        add(_cells.back());
    }
    place(0);
}

void OneReel::dispose() {
    _moving.end();
    Sprite::dispose();
    _cells.clear();
}

void OneReel::play() {
    isStop = isChance = false;
    // A mark left from the last turn could end the new one at once.
    _last = nullptr;
    _feed.play();
    _moving.end();
    _moving.run(turn());
}

void OneReel::stop(std::vector<int> result) {
    // A longer result loses its end, a shorter one is filled up with 0.
    result.resize(ROWS);
    _feed.stop(std::move(result));
    isStop = true;
}

Script OneReel::turn() {
    constexpr double REACH = 50;
    const double step = speed();
    _moving.tween(this, {{"y", -REACH}}, {.seconds = 5 * step});
    co_await seconds(7 * step);
    _moving.tween(this, {{"y", 0}}, {.seconds = step});
    // The first move takes half the time; afterwards speed() is asked anew each round, so a change
    // takes effect while the reel turns.
    for (double time = step / 2; !_last || _cells[_top].get() != _last; time = speed()) {
        co_await tween(0, 1, [this](double part) { place(part); }, {.seconds = time});
        advance();
    }
    const double last = speed();
    _moving.tween(this, {{"y", REACH}}, {.seconds = last});
    // The reel rests at its lowest point, then returns slowly: with a speed of 0.05, from 0.1 to
    // 0.35 seconds. STOP goes out before this is over.
    _moving.tween(this, {{"y", 0}}, {.seconds = 5 * last, .delay = 2 * last});
    dispatch(STOP);
}

/// Moves the cells this part, 0 to 1, of the way to the place below; the lowest cell stays.
void OneReel::place(double part) {
    for (size_t i = 0; i < _cells.size(); ++i) {
        const double next = _places[std::min(i + 1, _places.size() - 1)];
        _cells[i]->setY(float(_places[i] + (next - _places[i]) * part));
    }
}

/// Moves the lowest cell to the top, where it gets the next symbol.
void OneReel::advance() {
    Ref<ReelSymbol> cell = std::move(_cells.back());
    _cells.pop_back();
    const bool wasDone = _feed.isDone();
    // The cell is already out of _cells, so the feed sees just those that stay.
    cell->setSymbolId(_feed.enter(symbols()));
    // Marks the cell that completes the result, once, for the loop in turn().
    if (!wasDone && _feed.isDone()) _last = cell.get();
    _cells.insert(_cells.begin(), std::move(cell));
    place(0);
}

std::vector<int> OneReel::symbols() const {
    std::vector<int> all;
    for (const auto& cell : _cells) all.push_back(cell->symbolId());
    return all;
}

// Row 0 is the first visible one; at() throws for a row past the last cell.
void OneReel::playSymbolEffect(int row) { _cells.at(_top + size_t(row))->playEffect(); }

void OneReel::stopSymbolEffect() {
    for (size_t row = 0; row < ROWS; ++row) _cells[_top + row]->stopEffect();
}

}
