#include "views/scene/contexts/casino/slots/games/BetLadder.h"
#include "views/scene/contexts/casino/slots/games/StopPlan.h"

namespace dunmire {

using Bets = std::vector<int64_t>;

TEST(BetLadder, StepsOfOnlineAndQuestMachines) {
    EXPECT_EQ(onlineBetLadder(1000), (Bets{100, 150, 200, 250, 375, 500, 600, 700, 800, 900, 1000}));
    EXPECT_EQ(onlineBetLadder(170), (Bets{100, 102, 118, 136, 153, 170}));
    EXPECT_EQ(onlineBetLadder(60), (Bets{100}));
    EXPECT_EQ(questBetLadder(300), (Bets{100, 100, 100, 100, 150, 225, 240, 300}));
}

TEST(BetLadder, GoesRoundAndFindsItsWayBackFromABetSetByTheMachine) {
    Bets ladder{100, 200, 300, 400};
    EXPECT_EQ(nextBetStep(ladder, 3, 4, 400), 0);
    EXPECT_EQ(nextBetStep(ladder, 0, -1, 100), 3);
    EXPECT_EQ(nextBetStep(ladder, 2, 3, 100), 1) << "the first step above the present bet";
    EXPECT_EQ(nextBetStep({}, 2, 3, 100), 0);
}

TEST(StopPlan, ReelsStopFromLeftToRight) {
    auto delays = [](const std::vector<ReelStop>& stops) {
        std::vector<int> all;
        for (const ReelStop& stop : stops) all.push_back(stop.delay);
        return all;
    };
    StopPlan plan, strips{.strips = true}, three{.columns = 3};
    EXPECT_EQ(delays(plan.first(5)), (std::vector{5, 9, 13, 17, 21}));
    EXPECT_EQ(delays(strips.first(5)), (std::vector{8, 12, 16, 20, 24}));
    EXPECT_EQ(delays(plan.anticipated(2)), (std::vector{12, 24, 36}));
    EXPECT_EQ(delays(strips.anticipated(2)), (std::vector{18, 36, 54}));
    EXPECT_EQ(delays(three.anticipated(1)), (std::vector{18, 36}));
    EXPECT_EQ(plan.decided(3), (std::vector<ReelStop>{{3, 8, 1}, {4, 16, 1}}));
}

}
