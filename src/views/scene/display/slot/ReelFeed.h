#pragma once
#include "views/scene/display/slot/ReelStrip.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace dunmire {

class Random;
class SymbolConfig;

/// Decides which symbol enters a turning reel at its top, step by step: plausible ones while it turns, then a
/// way that leads without a break into the symbols that the server has drawn.
///
/// Knows nothing of a screen. Symbols count from 1, 0 is a blank; lists are read from top to bottom, and since
/// new symbols enter at the top, every list of waiting ones is used up from its end.
class ReelFeed {
public:
    struct Machine {
        SymbolConfig* symbols = nullptr; ///< null: every symbol stands alone
        int reel = 0;                    ///< column, for the weights
        /// Number of cells above the window, minus one. This many fillers follow the result before the last
        /// one.
        int hiddenAbove = 0;
    };
    explicit ReelFeed(Random& random) : _random(random) {}
    void setMachine(const Machine& machine) { _machine = machine; }

    void setStrip(std::vector<int> symbols); ///< if empty, symbols come from the machine's generator
    bool hasStrip() const { return _strip.has_value(); }
    const std::vector<int>& strip() const;
    void shuffle(); ///< goes to a random position on the strip

    /// Called for each symbol that the machine's generator gives.
    std::function<void()> onGenerated;
    /// Returns a symbol that may stand above the symbol `top`; -1 means that the reel is still empty.
    int draw(int top);

    void play() { _state = State::playing; }
    /// Sets the result, which follows after `delay` steps. Returns how many steps the reel turns freely before.
    int stop(std::span<const int> result, int delay);
    void resetDelay(int delay);
    void forceStop();
    void land() { _state = State::stopped; }
    void clear();

    bool playing() const { return _state == State::playing; }
    bool stopping() const { return _state == State::stopping; }
    bool stopped() const { return _state == State::stopped; }
    /// Whether the reel moves on after the next symbol.
    bool movesOn() const { return playing() || !_result.empty() || _fillers > 0; }
    int enter(int top);

    int fillers() const { return _fillers; } ///< symbols still to come after the result; -1 when all is done
    int waiting() const { return int(_result.size()); } ///< symbols of the result still to come

    void prepare(std::span<const int> symbols) {
        _prepared.insert(_prepared.end(), symbols.begin(), symbols.end());
    }
    void clearPrepared() { _prepared.clear(); }
    /// How far a run of symbols is on the strip; throws if it isn't there.
    int position(std::span<const int> run);

private:
    enum class State { stopped, playing, stopping };
    int spacing() const;
    int pieceAbove(int symbol) const;
    int pieceBelow(int symbol) const;
    int drawOnce(int top);
    int enterResult(int top);
    int filler(int top);
    void planWay(int delay);

    Random& _random;
    Machine _machine;
    std::optional<ReelStrip> _strip;
    State _state = State::stopped;
    std::vector<int> _prepared, _result, _order;
    int _position = 0, _delay = 0, _fillers = 0;
};

}
