#include "views/scene/contexts/casino/slots/online/games/WheelPlan.h"

#include "base/Random.h"

#include <numeric>

namespace dunmire {

namespace {

constexpr int DRAWS = 50;

double secondsOf(const WheelPlan::Steps& steps) { return std::accumulate(steps.begin(), steps.end(), 0.0); }

}

/// For any random numbers the wheel stops at the server's sector, and within a limited time.
TEST(WheelPlan, StopsAtTheServersSector) {
    Random random(1);
    for (int draw = 0; draw < DRAWS; ++draw) {
        const int further = draw % 12;
        const auto steps = WheelPlan::toSector(12, further, random);
        EXPECT_EQ(steps.size(), size_t(5 * 12 + further));
        EXPECT_DOUBLE_EQ(steps[0], 0.7);
        EXPECT_NEAR(steps[8], 0.0404, 1e-4);
        EXPECT_EQ(steps[8], steps[30]);
        EXPECT_TRUE(std::set({0.5, 1.0, 2.0}).contains(steps.back()));
        EXPECT_LT(secondsOf(steps), 15);
    }
}

/// Several bonus games of one visit: each starts at the sector where the last one has ended.
TEST(WheelPlan, TheSeaLightSlowsDownForTheLastFourSteps) {
    Random random(1);
    for (int further = 0; further < 12; ++further) {
        const auto steps = WheelPlan::toOutcome(further, random);
        EXPECT_EQ(steps.size(), size_t(2 * 12 + (further ? further : 12)));
        EXPECT_EQ(std::ranges::count_if(steps, [](double time) { return time >= 0.3; }),
                  further ? std::min(further, 4) : 4);
    }
}

TEST(WheelPlan, MovesTheChosenBoxToTheBottom) {
    Random random(2);
    int position = 0;
    for (int draw = 0; draw < DRAWS; ++draw) {
        const int box = draw * 5 % 8;
        const auto steps = WheelPlan::toBox(box, position, random);
        position = (position + int(steps.size())) % WheelPlan::CARNIVAL_STEPS;
        // boxes are 3 steps apart; box 0 is 3 steps after the wheel's right end; the bottom is step 6 of 24
        EXPECT_EQ((3 * (box + 1) + position) % WheelPlan::CARNIVAL_STEPS, 6) << "box " << box;
        EXPECT_LT(secondsOf(steps), 28);
    }
}

TEST(WheelPlan, TheLightCirclesBeforeItStops) {
    Random random(3);
    for (int draw = 0; draw < DRAWS; ++draw) {
        const auto steps = WheelPlan::toLight(draw % 8, random);
        EXPECT_EQ(steps.size(), size_t(3 * 8 + draw % 8 + 1)); // the last entry is the rest
        EXPECT_TRUE(std::ranges::is_sorted(steps));
        EXPECT_EQ(steps.back(), 1);
    }
}

}
