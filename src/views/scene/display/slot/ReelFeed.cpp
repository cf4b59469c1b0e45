/*
 * Supplies one symbol per step through enter(), from a strip if there is one and otherwise from
 * the machine's generator. While playing, enter() simply draws. After stop() it counts down the
 * delay, then gives the planned way (on a strip only), the result from its bottom symbol up, and
 * finally fillers. The caller passes in the symbol now at the top of the reel, since the next one
 * must fit above it. _prepared holds generated symbols without a strip, but the planned way with
 * one.
 */
#include "views/scene/display/slot/ReelFeed.h"

#include "base/Log.h"
#include "base/Random.h"
#include "datas/SymbolConfig.h"

#include <fmt/format.h>

#include <stdexcept>

namespace dunmire {

namespace {

constexpr int WAY_LENGTH = 8; ///< steps that lead from the strip into the result
constexpr int MOST_DRAWS = 200; ///< draws after which a blank is taken instead
constexpr int AHEAD = 100;    ///< symbols that the generator makes at once

int takeLast(std::vector<int>& symbols) {
    int last = symbols.back();
    symbols.pop_back();
    return last;
}

int entry(const std::vector<int>& bySymbol, int symbol) {
    return symbol >= 1 && size_t(symbol) <= bySymbol.size() ? bySymbol[size_t(symbol) - 1] : 0;
}

}

void ReelFeed::setStrip(std::vector<int> symbols) {
    _strip.reset();
    if (symbols.empty()) return;
    _strip.emplace(std::move(symbols));
    _prepared.clear();
}

const std::vector<int>& ReelFeed::strip() const {
    static const std::vector<int> NONE;
    return _strip ? _strip->symbols() : NONE;
}

void ReelFeed::shuffle() {
    if (_strip) _position = int(_random.index(_strip->symbols().size()));
}

void ReelFeed::clear() {
    _state = State::stopped;
    _result.clear();
    _prepared.clear();
}

int ReelFeed::spacing() const { return _machine.symbols ? _machine.symbols->spacing() : 0; }

int ReelFeed::pieceAbove(int symbol) const {
    return _machine.symbols ? entry(_machine.symbols->previousSymbol(), symbol) : 0;
}

int ReelFeed::pieceBelow(int symbol) const {
    return _machine.symbols ? entry(_machine.symbols->nextSymbol(), symbol) : 0;
}

int ReelFeed::drawOnce(int top) {
    if (_strip) {
        int length = int(_strip->symbols().size());
        // Steps back one place and wraps round: on a strip of 20, position 0 leads to 19. Adding
        // the length keeps the index from going negative.
        _position = (_position % length + length - 1) % length;
        return _strip->at(_position);
    }
    if (!_machine.symbols) return 0;
    for (int tries = 0; tries < MOST_DRAWS; ++tries) {
        // The generator is asked again only when the list is used up.
        if (_prepared.empty()) _prepared = _machine.symbols->createReelSymbols(_machine.reel, AHEAD, top);
        if (_prepared.empty()) return 0;
        int symbol = takeLast(_prepared);
        if (onGenerated) onGenerated();
        if (top < 0) return symbol;
        // a tall symbol that has begun to come in is completed first, and none begins in its middle
        if (int piece = pieceAbove(top)) return piece;
        // If 6 is the piece below 5, a drawn 5 is accepted only when 6 is at the top; otherwise
        // the next symbol is tried.
        int below = pieceBelow(symbol);
        if (!below || top == below) return symbol;
    }
    return 0;
}

int ReelFeed::draw(int top) {
    if (spacing() <= 0) return drawOnce(top);
    for (int tries = 0; tries < MOST_DRAWS; ++tries) {
        int symbol = drawOnce(top);
        // A top of -1 counts like a blank, so the first cell of an empty reel gets a symbol.
        if ((symbol == 0) != (top <= 0)) return symbol; // blanks and symbols take turns
    }
    return 0;
}

int ReelFeed::stop(std::span<const int> result, int delay) {
    _state = State::stopping;
    _result.assign(result.begin(), result.end());
    // enter() uses up _result, so planWay() needs this full copy when resetDelay() plans again.
    _order = _result;
    if (_strip)
        planWay(delay);
    else
        _delay = delay;
    _fillers = _machine.hiddenAbove;
    return _delay;
}

void ReelFeed::planWay(int delay) {
    // The way takes the last part of the delay: 20 leaves 12 free steps, and anything up to 8
    // leaves none.
    _delay = delay < WAY_LENGTH ? 0 : delay - WAY_LENGTH;
    if (_order.empty()) return;
    // Each free step moves the strip back by one, so this target is the symbol at the top when the
    // way begins.
    int bottom = _order.back(), target = _strip->at(_position - _delay);
    auto way = _strip->path({.from = bottom, .to = target, .steps = WAY_LENGTH});
    if (way.empty()) way = _strip->path({.from = bottom, .to = target, .steps = WAY_LENGTH, .tolerance = 2});
    if (way.empty()) {
        logWarning("Reel Stop can not search path");
        // Without a way, the whole delay is turned freely.
        _delay = delay;
        return;
    }
    // without both ends: the result's bottom symbol comes with the result, the target is on the reel by then
    _prepared.assign(way.begin() + 1, way.end() - 1);
}

void ReelFeed::resetDelay(int delay) {
    if (!stopping()) return;
    if (!_strip)
        _delay = delay;
    else if (_delay > 0)
        planWay(delay);
}

void ReelFeed::forceStop() {
    // on a strip only whole turns can be left out, because the planned way begins at a certain symbol
    _delay = _strip ? _delay % int(_strip->symbols().size()) : 0;
}

int ReelFeed::enter(int top) {
    if (!stopping()) return draw(top);
    if (_delay > 0) {
        --_delay;
        return draw(top);
    }
    if (_delay < 0) throw std::logic_error("reel.playNext error, 0 > delay?");
    if (_strip) {
        if (!_prepared.empty()) return takeLast(_prepared);
        if (!_result.empty()) return takeLast(_result);
        return filler(top);
    }
    if (!_result.empty()) return enterResult(top);
    --_fillers;
    return draw(top);
}

// Returns the next symbol of the result, unless the symbol at the top needs another one first; the
// result then waits a step.
int ReelFeed::enterResult(int top) {
    int piece = pieceAbove(top), next = _result.back();
    if (piece > 0 && piece != next) return draw(top);
    if (spacing() > 0) {
        // Two symbols in a row get a blank between them, and the result stays untouched.
        if (top > 0 && next > 0) return 0;
        // The blank already on the reel serves as the result's blank, so that one is dropped and
        // the symbol above it enters at once.
        if (top <= 0 && next <= 0) {
            _result.pop_back();
            return _result.empty() ? 0 : takeLast(_result);
        }
    }
    return takeLast(_result);
}

int ReelFeed::filler(int top) {
    const auto& choices = _strip->above(top);
    if (!choices.empty()) {
        int wanted = choices[_random.index(choices.size())];
        // One past the wanted symbol, because draw() steps back before it reads.
        _position = _strip->find(std::span(&wanted, 1), 0) + 1;
    }
    int symbol = draw(top);
    --_fillers;
    return symbol;
}

// Searches from the present position without moving it. Position 12 and a run found at 9 give 4.
// Without a strip it throws as well.
int ReelFeed::position(std::span<const int> run) {
    int found = _strip ? _strip->find(run, _position % int(_strip->symbols().size())) : -1;
    if (found < 0) {
        logError(fmt::format("stop at index not found: {}", fmt::join(run, ",")));
        throw std::runtime_error("stop at index not found");
    }
    return _position - found + 1;
}

}
