#pragma once
#include "base/Value.h"

#include <vector>

namespace dunmire {

/// An order to stop a reel: `delay` steps after the reel gets it, each step longer by `slowFactor`.
struct ReelStop {
    int reel = 0;
    int delay = 0;
    double slowFactor = 1; ///< 0 keeps the reel's own pace
    friend bool operator==(const ReelStop&, const ReelStop&) = default;

    /// Orders for the reels `from` to `until` - 1: the first has `delay`, each further one `later` steps more.
    static std::vector<ReelStop> inTurn(int from, int until, int delay, int later, double slowFactor = 0);
    /// The order as the reels' event carries it. `window` is the result on which the reel stops; a reel that
    /// has an order already doesn't need it.
    Value order(const Value& window = {}) const;
};

/// How a machine lets its reels stop, one after the other from the left. Counted in reel steps.
struct StopPlan {
    int columns = 5;
    bool strips = false; ///< reels that run on fixed strips need longer to come round
    int baseDelay = 5, stopDelay = 4;

    /// Orders for the first `count` reels: all, or those before the reels that a near win holds back.
    std::vector<ReelStop> first(int count) const;
    /// Orders for the held-back reels: they turn fast and stop far apart, so that each decides on its own.
    std::vector<ReelStop> anticipated(int from) const;
    /// Orders for the reels that still turn when the near win is decided.
    std::vector<ReelStop> decided(int from) const;
    /// Orders for the reels that still turn when the player wants to see the result at once.
    std::vector<ReelStop> forced(int from) const;
};

}
