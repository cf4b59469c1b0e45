#pragma once
#include "base/Value.h"

#include <vector>

namespace dunmire {

class Random;

/// Fills a turning reel that has no strip of its own with plausible symbols: weighted per reel, some stacked,
/// some several cells high. Made from a machine's row of "symbolConfig".
class SymbolConfig : public Object {
public:
    SymbolConfig(Value row, int spacing, Random& random);

    /// At least count symbols (0 is a blank) in strip order; reels take them from the end. The last symbol is
    /// the one at the strip's entry edge, 0 for a blank, -1 when the reel has none yet.
    std::vector<int> createReelSymbols(int reel, int count, int lastSymbol);
    /// One symbol with what hangs on it, or nothing.
    std::vector<int> createSymbol(int reel);

    // By position, that is symbol - 1.
    const std::vector<double>& height() const { return _height; } ///< 0: no picture of its own
    const std::vector<int>& nextSymbol() const { return _next; }  ///< the piece that follows it, or 0
    const std::vector<int>& previousSymbol() const { return _previous; }
    int spacing() const { return _spacing; } ///< blanks after each symbol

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
