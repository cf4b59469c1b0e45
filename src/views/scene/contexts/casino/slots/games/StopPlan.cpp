#include "views/scene/contexts/casino/slots/games/StopPlan.h"

namespace dunmire {

namespace {

std::vector<ReelStop> stops(int from, int to, int delay, int step, double slowFactor) {
    std::vector<ReelStop> plan;
    for (int reel = from; reel < to; ++reel, delay += step) plan.push_back({reel, delay, slowFactor});
    return plan;
}

}

std::vector<ReelStop> StopPlan::first(int count) const {
    return strips ? stops(0, count, 8, 4, 0) : stops(0, count, baseDelay, stopDelay, 0);
}

std::vector<ReelStop> StopPlan::anticipated(int from) const {
    int apart = columns == 3 || strips ? 18 : 12;
    return stops(from, columns, apart, apart, 0.75);
}

std::vector<ReelStop> StopPlan::decided(int from) const { return stops(from, columns, 8, 8, 1); }

std::vector<ReelStop> StopPlan::forced(int from) const { return stops(from, columns, 10, 0, 1); }

}
