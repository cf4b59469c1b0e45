#pragma once
#include "base/Object.h"

#include <vector>

namespace dunmire {

struct Win {
    int type = 0;
    int winId = 0;            ///< the symbol, after icons are mapped; 0 for a pattern that is nearly there
    std::vector<int> winLine; ///< its cells, counted row by row
    /// Times the bet per line. Lucky wins: lucky spins. Scatter wins: free spins. Jackpot and bonus wins: 0.
    int64_t payout = 0;
    int64_t multiplier = 1; ///< product of the factors on the line, already in the payout
};

/// One win of a window, or one that is nearly there.
class BingoData : public Object, public Win {
public:
    static constexpr int TYPE_LINE = 1, TYPE_JP = 2, TYPE_BONUS1 = 3, TYPE_LUCKY = 4, TYPE_TABLE = 5,
                         TYPE_SCATTER = 6, TYPE_VIPJP = 7;

    explicit BingoData(Win win) : Win(std::move(win)) {}
    using Win::type; // not Object's
    int count() const { return int(winLine.size()); }
};

}
