/*
 * Draws many barrel sequences from a seeded generator and checks the rules that hold for each of
 * them, then maps numbers of spins to numbers of windows. HarborPlan::found gives the barrels
 * opened for a winner, and HarborPlan::left supplies the rest up to 20. The fixed seed makes a
 * failure repeatable.
 */
#include "views/scene/contexts/casino/slots/online/games/undeadharbor/HarborPlan.h"

#include "base/Random.h"

namespace dunmire {

/// For any prize: its set is complete with the last barrel, and no other set is complete before.
TEST(HarborPlan, TheLastBarrelCompletesOnlyTheWinningSet) {
    Random random(1);
    for (int draw = 0; draw < 200; ++draw) {
        const int winner = draw % HarborPlan::PRIZES;
        const std::vector<int> found = HarborPlan::found(winner, random);
        EXPECT_EQ(found.back(), winner);
        EXPECT_LE(found.size(), 11u);
        const std::vector<int> left = HarborPlan::left(found, 20, random);
        EXPECT_EQ(found.size() + left.size(), 20u);
        bool isNear = false;
        for (int prize = 0; prize < HarborPlan::PRIZES; ++prize) {
            const auto count = std::ranges::count(found, prize);
            const int needed = HarborPlan::NEEDED[prize];
            EXPECT_EQ(count >= needed, prize == winner);
            // The winner has reached its number, so this finds a losing prize above index 1 that
            // is one barrel short.
            isNear = isNear || (prize > 1 && count == needed - 1);
        }
        EXPECT_TRUE(isNear);
    }
}

TEST(HarborPlan, PlaysOnTheWonNumberOfWindows) {
    const std::vector<int> won{20, 30, 40}, windows{2, 3, 4};
    struct Case {
        int spins, windows;
    };
    for (const Case& its : {Case{20, 2}, {30, 3}, {40, 4}, {26, 2}, {9, 3}, {7, 1}})
        EXPECT_EQ(HarborPlan::windows(its.spins, won, windows), its.windows) << its.spins;
}

}
