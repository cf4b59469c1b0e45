/*
 * Builds lists of step durations in seconds: a list's length decides where the wheel or light
 * stops, its values decide the pace. The random numbers vary the slow end but not the number of
 * steps.
 */
#include "views/scene/contexts/casino/slots/online/games/WheelPlan.h"

#include "base/Random.h"

#include <algorithm>

namespace dunmire {

WheelPlan::Steps WheelPlan::toSector(int sectors, int further, Random& random) {
    constexpr int TURNS = 5, SLOW = 7;
    constexpr double STEP_TIME[] = {0.1, 0.1, 0.1, 0.3, 0.3, 0.3, 0.5, 0.5, 0.5, 1, 1, 1, 2, 2};
    Steps steps;
    double time = 1;
    // Each step takes 0.7 of the one before, so 0.7, 0.49, 0.343 and so on, until the ninth is
    // about 0.04 and the pace holds.
    for (int left = TURNS * sectors + further - SLOW; left > 0; --left) {
        if (time > 0.05) time *= 0.7;
        steps.push_back(time);
    }
    const size_t first = random.index(SLOW);
    steps.insert(steps.end(), STEP_TIME + first, STEP_TIME + first + SLOW);
    return steps;
}

WheelPlan::Steps WheelPlan::toBox(int box, int start, Random& random) {
    constexpr int BOX = 3;
    constexpr double FAST = 0.2, SLOW = 0.75;
    const int last = BOX * int(1 + random.index(4));
    // `start` plus all steps comes to 75 - 3 * box, or 24 less if `start` is 0. From step 5 to box
    // 2 it takes 64 steps and ends at 69, which is place 21 of a turn.
    const int toStart = start == 0 ? BOX : CARNIVAL_STEPS + BOX - start;
    Steps steps{SLOW};
    steps.insert(steps.end(), size_t(toStart + 47 - BOX * box - last), FAST);
    steps.insert(steps.end(), size_t(last), SLOW);
    return steps;
}

WheelPlan::Steps WheelPlan::toLight(int further, Random& random) {
    constexpr int RING = 8, TURNS = 3, BRAKE = 7;
    const int slowest = int(1 + random.index(3));
    Steps steps(size_t(TURNS * RING + further - BRAKE + 1), 0.03);
    steps.insert(steps.end(), size_t(BRAKE - slowest), 0.3);
    steps.insert(steps.end(), size_t(slowest), 1);
    return steps;
}

WheelPlan::Steps WheelPlan::toOutcome(int further, Random& random) {
    constexpr int RING = 12, TURNS = 2, SLOW = 4;
    constexpr double STEP_TIME[] = {0.3, 0.5, 1, 1, 1, 2, 2, 3, 3};
    if (further == 0) further = RING;
    Steps steps(size_t(TURNS * RING), 0.05);
    const int slow = std::min(further, SLOW);
    steps.insert(steps.end(), size_t(further - slow), 0.1);
    // The offset is at most 4, so up to four times read from there stay inside the nine.
    const size_t first = random.index(std::size(STEP_TIME) - SLOW);
    steps.insert(steps.end(), STEP_TIME + first, STEP_TIME + first + slow);
    return steps;
}

}
