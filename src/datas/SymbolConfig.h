#pragma once
#include "base/Value.h"

#include <vector>

namespace dunmire {

class Random;

/// Generates random symbols for a turning reel that has no fixed strip. Weights depend on the reel; some
/// symbols come in stacks, some are several cells high. The settings are a row of the table "symbolConfig".
class SymbolConfig : public Object {
public:
    SymbolConfig(Value row, int spacing, Random& random);

    /// Creates at least `count` symbols in strip order; 0 is a blank. Reels take symbols from the end.
    /// `lastSymbol` is the symbol at the edge where new symbols enter: 0 for a blank, -1 for an empty reel.
    std::vector<int> createReelSymbols(int reel, int count, int lastSymbol);
    /// Creates one symbol with all its pieces and copies, or nothing.
    std::vector<int> createSymbol(int reel);

    // Lists by position, which is symbol - 1.
    /// In cells; 0: the symbol has no picture of its own.
    const std::vector<double>& height() const { return _height; }
    const std::vector<int>& nextSymbol() const { return _next; } ///< the piece that follows the symbol, or 0
    const std::vector<int>& previousSymbol() const { return _previous; }
    int spacing() const { return _spacing; } ///< blank cells after each symbol

private:
    int next(int symbol) const;
    void continueChain(int symbol, std::vector<int>& strip) const;

    Value _row;
    std::vector<double> _height;
    std::vector<int> _next, _previous;
    int _spacing;
    Random& _random;
};

}
