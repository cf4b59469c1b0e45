/*
 * Holds the bet ladders, the affordable stake and the reel delays to exact results for chosen
 * inputs. The functions under test get what they need as arguments, so the tests share no state
 * and can run in any order. A ladder is a list of bets, and nextBetStep returns an index into it.
 */
#include "views/scene/contexts/casino/slots/games/BetLadder.h"

#include "base/Json.h"
#include "views/scene/contexts/casino/slots/games/StopPlan.h"

namespace dunmire {

using Bets = std::vector<int64_t>;

TEST(BetLadder, StepsOfOnlineAndQuestMachines) {
    EXPECT_EQ(onlineBetLadder(1000), (Bets{100, 150, 200, 250, 375, 500, 600, 700, 800, 900, 1000}));
    // Steps are fractions of the highest bet, and those under 100 are dropped here: 60 percent of
    // 170 gives 102. 70 percent gives 118 and not 119, because the floating-point product lies
    // just below 119 and is cut off.
    EXPECT_EQ(onlineBetLadder(170), (Bets{100, 102, 118, 136, 153, 170}));
    EXPECT_EQ(onlineBetLadder(60), (Bets{100}));
    // Low steps are raised to 100 here and kept as duplicates, so the ladder still has eight
    // entries.
    EXPECT_EQ(questBetLadder(300), (Bets{100, 100, 100, 100, 150, 225, 240, 300}));
}

TEST(BetLadder, WrapsAroundAndContinuesFromABetBetweenTwoSteps) {
    Bets ladder{100, 200, 300, 400};
    EXPECT_EQ(nextBetStep(ladder, 3, 4, 400), 0);
    EXPECT_EQ(nextBetStep(ladder, 0, -1, 100), 3);
    EXPECT_EQ(nextBetStep(ladder, 2, 3, 100), 1) << "the first step above the present bet";
    EXPECT_EQ(nextBetStep({}, 2, 3, 100), 0);
}

TEST(BetLadder, RoomsStartAtTheHighestAffordableBet) {
    // The limit counts the leading entry too. With room for three, the climb after it begins at
    // 50'000 rather than 500.
    EXPECT_EQ(roomBetLadder(1'000'000, 3, 1'000'000), (Bets{1'000'000, 50'000, 100'000}));
    EXPECT_EQ(roomBetLadder(1'000'000, 16, 1'000'000),
              (Bets{1'000'000, 500, 1'000, 5'000, 10'000, 50'000, 100'000, 200'000, 300'000, 400'000, 500'000,
                    600'000, 800'000, 1'000'000}));
    EXPECT_EQ(roomBetLadder(80, 3, 80), (Bets{80}));
}

TEST(BetLadder, RoomsOfModulesStartAtTheLowestBet) {
    const std::pair<int64_t, Bets> cases[] = {{80, {100}},
                                              {150, {100, 100, 150}},
                                              {1000, {100, 200, 300, 400, 500, 600, 800, 1000}},
                                              {5000, {100, 500, 1000, 2000, 3000, 4000, 5000}}};
    for (const auto& [highest, ladder] : cases) EXPECT_EQ(roomBetLadder(highest, 16, 100), ladder) << highest;
    const Bets longest = roomBetLadder(10'000'000, 16, 100);
    EXPECT_EQ(longest.size(), 16u);
    EXPECT_EQ(longest.back(), 10'000'000);
}

TEST(BetLadder, TheHighestBetIsLimitedByTheCoins) {
    const Value steps =
        *parseJson(R"({"0": {"upto": 1000, "value": 100}, "1": {"upto": 10000, "value": 1000}})");
    struct {
        double coins;
        int lines;
        const char* stake;
    } cases[] = {{100, 20, "as it was"},     {1'000, 20, "10 x 100"},   {1'000, 30, "as it was"},
                 {1e6, 20, "20 x 50000"},    {35'000, 20, "20 x 1700"}, {5'000, 20, "20 x 200"},
                 {250'000, 20, "20 x 12000"}};
    for (const auto& [coins, lines, told] : cases) {
        // 35'000 coins on 20 lines allow 1750 a line, rounded down to 1700; 250'000 allow 12'500,
        // rounded down to 12'000.
        const auto stake =
            affordableStake({.coins = coins, .maxBet = 50'000, .maxLines = lines, .bet = 100, .steps = steps});
        EXPECT_EQ(stake ? fmt::format("{} x {}", stake->line, stake->bet) : "as it was", told) << coins;
    }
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
    // The argument is the first reel still turning: with five columns, 2 leaves three reels, 12
    // apart.
    EXPECT_EQ(delays(plan.anticipated(2)), (std::vector{12, 24, 36}));
    EXPECT_EQ(delays(strips.anticipated(2)), (std::vector{18, 36, 54}));
    EXPECT_EQ(delays(three.anticipated(1)), (std::vector{18, 36}));
    EXPECT_EQ(plan.decided(3), (std::vector<ReelStop>{{3, 8, 1}, {4, 16, 1}}));
}

}
