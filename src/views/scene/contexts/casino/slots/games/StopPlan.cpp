/*
 * Builds the stop orders for a range of reels: each StopPlan method picks the range, delays and
 * pace, inTurn() deals them out from left to right, and order() packs one order as event data.
 */
#include "views/scene/contexts/casino/slots/games/StopPlan.h"

namespace dunmire {

std::vector<ReelStop> ReelStop::inTurn(int from, int until, int delay, int later, double slowFactor) {
    std::vector<ReelStop> stops;
    // The default plan for five reels gives the delays 5, 9, 13, 17 and 21; if `from` is not below
    // `until`, the list stays empty.
    for (int reel = from; reel < until; ++reel, delay += later) stops.push_back({reel, delay, slowFactor});
    return stops;
}

Value ReelStop::order(const Value& window) const {
    Value order = Value::object({{"index", reel}, {"delay", delay}});
    if (slowFactor != 0) order.set("slowFactor", slowFactor);
    if (!window.isNone()) order.set("result", window);
    return order;
}

std::vector<ReelStop> StopPlan::first(int count) const {
    return strips ? ReelStop::inTurn(0, count, 8, 4, 0) : ReelStop::inTurn(0, count, baseDelay, stopDelay, 0);
}

std::vector<ReelStop> StopPlan::anticipated(int from) const {
    int apart = columns == 3 || strips ? 18 : 12;
    return ReelStop::inTurn(from, columns, apart, apart, 0.75);
}

std::vector<ReelStop> StopPlan::decided(int from) const { return ReelStop::inTurn(from, columns, 8, 8, 1); }

// With `later` at 0, the remaining reels share one delay of 10 steps.
std::vector<ReelStop> StopPlan::forced(int from) const { return ReelStop::inTurn(from, columns, 10, 0, 1); }

}
