#pragma once
#include "base/Object.h"

#include <vector>

namespace dunmire {

struct Win {
    int type = 0;
    int winId = 0;            ///< the winning symbol (not its icon); 0 for a near win of a pattern
    std::vector<int> winLine; ///< winning cells, counted from 0 row by row
    /// Line wins: multiple of the bet per line. Lucky wins: lucky spins. Scatter wins: free spins. Jackpot and
    /// bonus wins: 0.
    int64_t payout = 0;
    int64_t multiplier = 1; ///< product of the symbols' factors; `payout` includes it
};

/// One win of a window, or one near win.
class BingoData : public Object, public Win {
public:
    static constexpr int TYPE_LINE = 1, TYPE_JP = 2, TYPE_BONUS1 = 3, TYPE_LUCKY = 4, TYPE_TABLE = 5,
                         TYPE_SCATTER = 6, TYPE_VIPJP = 7;

    explicit BingoData(Win win) : Win(std::move(win)) {}
    using Win::type; // hides Object::type
    int count() const { return int(winLine.size()); }
};

}
