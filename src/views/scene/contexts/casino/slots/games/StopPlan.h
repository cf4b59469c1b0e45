#pragma once
#include "base/Value.h"

#include <vector>

namespace dunmire {

/// When a reel stops: so many steps after it hears the order, each step longer by the factor.
struct ReelStop {
    int reel = 0;
    int delay = 0;
    double slowFactor = 1; ///< 0 leaves the reel its own pace
    friend bool operator==(const ReelStop&, const ReelStop&) = default;

    /// From one reel until before another, one after the other.
    static std::vector<ReelStop> inTurn(int from, int until, int delay, int later, double slowFactor = 0);
    /// As the reels hear it; with the window on which the reel comes to rest, unless it knows that already.
    Value order(const Value& window = {}) const;
};

/// How a machine lets its reels stop, one after the other from the left. Counted in reel steps.
struct StopPlan {
    int columns = 5;
    bool strips = false; ///< reels that run on fixed strips need longer to come round
    int baseDelay = 5, stopDelay = 4;

    /// The reels that stop at once: all, or those before the ones that a near win holds back.
    std::vector<ReelStop> first(int count) const;
    /// The held-back ones: fast, and far apart, so that each decides on its own.
    std::vector<ReelStop> anticipated(int from) const;
    /// What is left when the near win can no longer come true.
    std::vector<ReelStop> decided(int from) const;
    /// The player wants to see the result now.
    std::vector<ReelStop> forced(int from) const;
};

}
