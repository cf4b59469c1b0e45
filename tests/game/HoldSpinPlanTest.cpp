/*
 * Replays planned hold-and-spin rounds spin by spin and checks what must be true of them for
 * whatever the generator draws. planHoldSpin places a list of values on cells over several spins;
 * spreadExtras and fillRows then change a finished plan, so they are called after it.
 * planCoinSides and planShares are tested as planners of their own. Generators are seeded from
 * loop counters or constants, so a failing case can be repeated.
 */
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"

#include "base/Random.h"

namespace dunmire {

namespace {

struct Theme {
    const char* name;
    // A reference, not a copy, because the test below recognises one rule set by its address.
    const HoldSpinRules& rules;
    bool hasExtras = false;
};
const Theme THEMES[] = {{"shark", HoldSpinRules::SHARK},
                        {"door of hell", HoldSpinRules::DOOR_OF_HELL},
                        {"night of zombie", HoldSpinRules::NIGHT_OF_ZOMBIE, true},
                        {"wax museum", HoldSpinRules::WAX_MUSEUM},
                        {"magic lamp", HoldSpinRules::MAGIC_LAMP},
                        {"oz", HoldSpinRules::OZ},
                        {"alice", HoldSpinRules::ALICE},
                        {"christmas", HoldSpinRules::CHRISTMAS2019}};

// The values are distinct and rising (10, 11, 12...), so a lost or doubled value shows up when the
// sorted coins are compared with the list.
std::vector<double> numbers(int count) {
    std::vector<double> list;
    for (int i = 0; i < count; ++i) list.push_back(10 + i);
    return list;
}

}

/// For any list and any random numbers: each value lands once, in a cell of its own, and the game ends in time.
TEST(HoldSpinPlan, EveryValueOfTheListLandsOnce) {
    for (const Theme& theme : THEMES) {
        const HoldSpinRules& rules = theme.rules;
        for (int count = 0; count <= rules.cells; ++count) {
            SCOPED_TRACE(fmt::format("{}, {} numbers", theme.name, count));
            Random random(uint64_t(count) + 1);
            const int extras = theme.hasExtras ? count % 4 : 0;
            const HoldSpinPlan plan = planHoldSpin(numbers(count), rules, random, {.extras = extras});

            std::vector<double> landed;
            std::set<int> cells;
            int quiet = 0, longest = 0, shown = 0, left = rules.spins;
            for (const auto& spin : plan.spins) {
                // The count is lowered before the comparison: with three spins, the first one
                // reports 2 left.
                EXPECT_EQ(spin.left, --left);
                const bool isEmpty = spin.coins.empty() && spin.extras.empty();
                for (const auto& coin : spin.coins) {
                    landed.push_back(coin.value);
                    EXPECT_TRUE(cells.insert(coin.cell).second) << "taken: " << coin.cell;
                }
                // The coins of this spin are already in the set, so an extra may not share a cell
                // with them either.
                for (int cell : spin.extras) EXPECT_FALSE(cells.contains(cell));
                shown += int(spin.extras.size());
                quiet = isEmpty ? quiet + 1 : 0;
                // A spin that brings something restarts the countdown, except under rules with
                // shares, where the number of spins is fixed.
                if (!rules.shares && !isEmpty) left = rules.spins;
                // The coins of this spin are already counted, so the empty spins after the last
                // value don't add to the longest wait.
                if (int(landed.size()) < count) longest = std::max(longest, quiet);
            }
            std::ranges::sort(landed);
            EXPECT_EQ(landed, numbers(count));
            EXPECT_EQ(shown, extras);
            if (rules.shares) {
                EXPECT_EQ(int(plan.spins.size()), rules.spins);
                // On a full board the last spin must still bring a coin, so that the board isn't
                // full too early. One rule set is exempt.
                if (count == rules.cells && &rules != &HoldSpinRules::CHRISTMAS2019)
                    EXPECT_FALSE(plan.spins.back().coins.empty());
            } else {
                // A full board ends the round at once, with no empty spin after it. Otherwise the
                // round runs on until the countdown is used up.
                EXPECT_EQ(quiet, count == rules.cells ? 0 : rules.spins) << "until nothing more comes";
                // A wait as long as the countdown would end the round while values are still to
                // land.
                EXPECT_LT(longest, rules.spins);
            }
        }
    }
}

TEST(HoldSpinPlan, WithoutLuckTheFirstHiddenCoinIsForced) {
    // Each draw is close to 1, so no coin lands by chance. The first is forced in the third spin,
    // which restarts the countdown, the second in the sixth, and three empty spins follow: nine in
    // all.
    Random never([] { return 0.999; });
    const HoldSpinPlan plan = planHoldSpin({5, 6}, HoldSpinRules::SHARK, never);
    ASSERT_EQ(plan.spins.size(), 9u);
    EXPECT_EQ(plan.spins[2].coins.size(), 1u);
    ASSERT_EQ(plan.spins[5].coins.size(), 1u);
    EXPECT_LT(plan.spins[2].coins[0].cell, plan.spins[5].coins[0].cell);
}

TEST(HoldSpinPlan, ChosenCellsGetTheirOwnList) {
    for (uint64_t seed = 0; seed < 50; ++seed) {
        Random random(seed);
        const auto plan = planHoldSpin(numbers(5), HoldSpinRules::SAMURAI_OF_GHOST, random,
                                       {.chosen = {2, 7, 8, 14}, .forChosen = {100, 200}});
        std::vector<double> special;
        for (const auto& spin : plan.spins) {
            for (const auto& coin : spin.coins) {
                const bool isChosen = coin.cell == 2 || coin.cell == 7 || coin.cell == 8 || coin.cell == 14;
                // The ordinary list holds 10 to 14 and the special one 100 and 200, so the value
                // alone tells which list a coin came from.
                EXPECT_EQ(isChosen, coin.value >= 100);
                if (isChosen) special.push_back(coin.value);
            }
        }
        EXPECT_EQ(special, (std::vector<double>{100, 200}));
        EXPECT_EQ(plan.board().size(), 7u);
    }
}

/// Five keys open the lamp's doors, even if coins fill the whole board.
TEST(HoldSpinPlan, AFullBoardBringsTheKeysEarlier) {
    for (uint64_t seed = 0; seed < 50; ++seed) {
        Random random(seed);
        HoldSpinPlan plan = planHoldSpin(numbers(30), HoldSpinRules::MAGIC_LAMP, random);
        // The request puts four keys at index 3 and one at index 4. They may move to other spins,
        // but their sum must stay 5.
        plan.spreadExtras({0, 0, 0, 4, 1}, random);
        size_t keys = 0;
        for (const auto& spin : plan.spins) keys += spin.extras.size();
        EXPECT_EQ(keys, 5u);
    }
}

TEST(HoldSpinPlan, FullRowsEqualJackpots) {
    struct Case {
        int coins, rows;
    };
    // The board has three rows of five cells. Tight cases are 12 coins with no full row, which
    // needs a gap in each row, and 13 with one, which allows only 5 + 4 + 4.
    for (const auto& [coins, rows] : {Case{5, 1}, Case{9, 0}, Case{9, 1}, Case{12, 0}, Case{13, 1}, Case{10, 2},
                                      Case{14, 2}, Case{15, 3}}) {
        for (uint64_t seed = 0; seed < 50; ++seed) {
            Random random(seed);
            HoldSpinPlan plan = planHoldSpin(numbers(coins), HoldSpinRules::DOOR_OF_HELL, random);
            std::vector<size_t> before, after;
            for (const auto& spin : plan.spins) before.push_back(spin.coins.size());
            plan.fillRows(rows, random);
            for (const auto& spin : plan.spins) after.push_back(spin.coins.size());
            // fillRows may move coins to other cells, but each spin keeps its number of coins.
            EXPECT_EQ(before, after);
            int filled[3] = {};
            for (const auto& coin : plan.board()) ++filled[coin.cell / 5];
            EXPECT_EQ(std::ranges::count(filled, 5), rows) << coins << " coins, seed " << seed;
            EXPECT_EQ(plan.board().size(), size_t(coins));
        }
    }
}

TEST(HoldSpinPlan, BothSidesShareTheBoard) {
    for (int count = 0; count <= 15; ++count) {
        for (uint64_t seed = 0; seed < 20; ++seed) {
            Random random(seed);
            const auto plan = planCoinSides(numbers(count), {.mine = 2, .strip = {0, 1, 2, 0, 1}}, random);
            std::vector<double> prizes;
            for (const auto& spin : plan.spins) {
                for (const auto& coin : spin.coins) {
                    // Coins without a prize fill the rest of the 15 cells and are left out here.
                    if (coin.value > 0) prizes.push_back(coin.value);
                }
            }
            // Compared unsorted, unlike the first test: this planner must keep the order of the
            // list.
            EXPECT_EQ(prizes, numbers(count)) << "in the order in which they land";
            EXPECT_EQ(plan.board().size(), 15u);
            EXPECT_GE(plan.spins.size(), 2u);
        }
    }
}

TEST(HoldSpinPlan, SidesFillASmallBoardWithoutPrizes) {
    Random random(1);
    const auto plan = planCoinSides({}, {.cells = 6, .strip = {0, 1, 2}}, random);
    EXPECT_EQ(plan.board().size(), 6u);
}

TEST(HoldSpinPlan, SharesAddUpToTheTotal) {
    Random random(5);
    for (int total : {0, 1, 5, 17, 30, 44, 45, 90}) {
        for (int i = 0; i < 50; ++i) {
            const auto shares = planShares(total, {.spins = 3, .most = 15}, random);
            ASSERT_EQ(shares.size(), 3u);
            // Three spins of at most 15 hold 45, so a total of 90 is cut to 45.
            EXPECT_EQ(shares[0] + shares[1] + shares[2], std::min(total, 45));
            EXPECT_LE(std::ranges::max(shares), 15);
            EXPECT_GE(std::ranges::min(shares), 0);
        }
    }
}

TEST(HoldSpinPlan, ATooLongListIsShortenedWithTheSameSum) {
    Random random(3);
    double sum = 0;
    for (const auto& coin : planHoldSpin(std::vector<double>(40, 5), HoldSpinRules::SHARK, random).board())
        sum += coin.value;
    EXPECT_EQ(sum, 200);
}

}
