/*
 * Builds the flat list of values that a server would send for a given set of levels, lets
 * planClues() divide it into levels, spins and cards, and adds everything up again. The totals
 * must agree whatever the random placing is.
 */
#include "views/scene/contexts/casino/slots/online/games/jack_ripper/CluePlan.h"

#include "base/Random.h"

namespace dunmire {

/// For any levels: every card has a value, the sum equals the server's, and clues lead to the next level.
TEST(CluePlan, AllLevelsShareTheServersPrize) {
    struct Case {
        const char* name;
        std::vector<int> levels; ///< number of cards in each level
        bool isLastPassed;
        double jackpot;
    };
    const Case CASES[] = {{"failed at once", {5}, false, 0},
                          {"two levels", {12, 7}, false, 0},
                          {"all, and a jackpot", {6, 30, 9}, true, 5000},
                          {"full windows", {75, 75, 75}, true, 100},
                          {"fewer cards than spins", {2}, false, 0},
                          {"more cards than cells", {90}, false, 0}};
    for (const Case& its : CASES) {
        SCOPED_TRACE(its.name);
        std::vector<double> list;
        for (size_t level = 0; level < its.levels.size(); ++level) {
            for (int card = 0; card < its.levels[level]; ++card) list.push_back(1 + card % 9);
            // A zero closes a level that was passed. For {12, 7} without a last pass the list is
            // 12 cards, a zero and 7 cards.
            if (level + 1 < its.levels.size() || its.isLastPassed) list.push_back(0);
        }
        double sum = 0, dealt = 0;
        // The sum is taken before the jackpot is appended, because the plan reports that apart
        // from the cards.
        for (double value : list) sum += value;
        if (its.jackpot > 0) list.push_back(its.jackpot);

        Random random(7);
        const CluePlan plan = planClues(list, random);
        // The loop below uses the plan's size to index its.levels, so a mismatch must stop the
        // test here.
        ASSERT_EQ(plan.levels.size(), its.levels.size());
        EXPECT_EQ(plan.jackpot, its.jackpot);
        for (size_t i = 0; i < plan.levels.size(); ++i) {
            int clues = 0, busySpins = 0;
            for (const auto& window : plan.levels[i].spins) {
                double worth = 0;
                for (const auto& card : window) {
                    worth += card.value;
                    clues += card.hasClue;
                }
                dealt += worth;
                busySpins += worth > 0;
            }
            // Cards are spread over as many spins as possible: two cards make two busy spins, 90
            // make SPINS of them.
            EXPECT_EQ(busySpins, std::min(its.levels[i], CluePlan::SPINS));
            const bool isPassed = i + 1 < plan.levels.size() || its.isLastPassed;
            EXPECT_EQ(plan.levels[i].isPassed, isPassed);
            // The full number of clues appears exactly when the level is passed; a failed level
            // must not reach it.
            EXPECT_EQ(clues == CluePlan::CLUES, isPassed);
        }
        EXPECT_EQ(dealt, sum);
    }
}

}
