/*
 * Checks the random lists of values that bonus games pay, and the features that scatters start.
 * Most tests put a bonus table as JSON into a slot row, build a machine with a given id and draw
 * from its TestBonusGameResult; the id decides how the table is read. Since the draws are random,
 * the tests compare limits or middle values over many draws, or use weights with a single entry
 * above 0 to make the result certain. A result object also keeps state: planned bonuses are used
 * up draw by draw until reset.
 */
#include "simulation/MachineRules.h"
#include "simulation/TestBonusGameResult.h"
#include "tests/rules/TestMachine.h"
#include "utils/ArrayUtil.h"

#include <filesystem>
#include <fstream>
#include <set>

namespace dunmire {

using Values = TestBonusGameResult::Values;

// Both arguments go into the text as they are, so they must be valid JSON; the doubled braces are
// fmt's way to write single ones.
static std::string slotRow(const char* payout, const char* scatter = "{}") {
    return fmt::format(R"({{"bonus_payout": {}, "scatter_bonus": {}}})", payout, scatter);
}

/// Draws many lists for each machine, and compares their lengths and sums with the machine's table.
TEST(BonusGenerators, ListsFollowTheTables) {
    // COINS serves several machines with different results. Machine 262 draws 2 to 15 coins of 5,
    // a sum of 10 to 75; machine 249 can add a jackpot of 70, so it reaches 16 values and 75 + 70
    // = 145.
    constexpr const char *SPLIT = "[[100, 200], 0, 0, 0, 0, [[1, 1]]]", *PIECES = "[[100, 200, 10, 11]]",
                         *COINS =
                             R"({"count": [2, 15], "countProb": [1, 1], "prob": [1, 1], "countProbs": [1, 1],
                                      "score": [5], "scores": [5], "scoreProb": [1], "jpProb": 0.5, "jpScore": [70, 80, 90],
                                      "jpScoreProb": [1, 0, 0]})",
                         *BAND = R"([{"prob": [1, 1], "score": [10, 20, 40]}])";
    // Ranges in the tables often leave out their upper end: for machine 105 the weights [0, 1]
    // pick [3, 5], so each of the 4 values is 3 or 4 and the sum lies between 12 and 16.
    struct {
        // The count can select a row: four symbols on machine 227 take the second entries, 8 and
        // 3, which make 11. Seven symbols on machine 229 go beyond its table and get the last
        // entry, 2.5.
        int id, count;
        const char* payout;
        // Fifteen coins of 1 on machine 255 come with all three jackpots, so 18 values and 15 +
        // 600 = 615. Pieces of 0 on machine 206 never reach the total, and the list ends at 1000
        // values.
        size_t shortest, longest;
        double least, most;
    } cases[] = {
        {105, 3,
         R"({"count": [4], "prob": [[1, 0]], "zombie": [{"scoreProb": [0, 1], "score": [[9, 9], [3, 5]]}]})", 4,
         4, 12, 16},
        {107, 3, SPLIT, 3, 4, 100, 199},
        {108, 3, "[[1, 5, 10, 20]]", 3, 3, 16, 32},
        {108, 4, "[[1, 5, 10, 20]]", 3, 3, 16, 32},
        {111, 5, "[0, 0, [100, 200, 120]]", 5, 5, 100, 199},
        {111, 5, "[0, 0, [1, 20, 2]]", 5, 5, 1, 19},
        {201, 3, "[[12, 10]]", 3, 3, 30, 36},
        {202, 3, "[[100, 200]]", 3, 3, 100, 199},
        {203, 3, "[[50, 100, 250]]", 1, 1, 100, 200},
        {204, 3, "[[100, 200]]", 2, 4, 100, 199},
        {205, 4, "[0, [1, 3]]", 4, 4, 1, 2},
        {206, 3, PIECES, 9, 19, 90, 190},
        {206, 3, "[[100, 200, 0, 0]]", 1000, 1000, 0, 0},
        {209, 3, "[[100, 200]]", 3, 6, 100, 199},
        {211, 3, "[[1, 2], [1, 10, 100]]", 3, 3, 111, 222},
        {213, 3, "[[100, 200]]", 3, 5, 100, 199},
        {214, 3, "[[100, 102, 2, 4]]", 2, 4, 100, 102},
        {216, 3, "[[40, 160, 4, 0.5]]", 4, 4, 40, 152},
        {217, 3, "[[10, 20, 30, 40, 0.3, 0.3]]", 1, 3, 10, 116},
        {218, 3, R"({"1": [5, 6], "3": [7, 9]})", 1, 1, 5, 8},
        {219, 3,
         R"([{"roundProb": [100, 50], "resultProb": [[1, 0], [0, 1]], "result": [{"min": 5, "max": 7}, 4]}])",
         1, 2, 5, 24},
        {220, 3, R"([{"min": 1, "max": 2, "resultMultiple": [1, 3], "resultMultipleProb": [1, 1]}])", 4, 4, 3,
         18},
        {222, 3, R"({"multiple": [2, 3], "pick": [{"nextProb": 0.5}, {"nextProb": 0.9}]})", 1, 2, 2, 6},
        {223, 3,
         R"({"pickCount": [1, 2], "pickProb": [1, 1], "wildReels": [1], "wildProb": [1], "freespins": [[3], [5]]})",
         2, 3, 4, 9},
        {224, 3,
         R"({"survivalScore": [50], "count": [1], "prob": [[1]], "zombie": [{"scoreProb": [1], "score": [[3, 4]]}]})",
         2, 2, 53, 53},
        {225, 3,
         R"({"typeProb": [1, 1, 1], "score": [7], "scoreProb": [1], "lucky": [8], "luckyProb": [1], "jackpot": [10, 12]})",
         2, 2, 7, 13},
        {226, 3, R"([{"prob": [0, 0.5, 1], "base": [4, 5]}])", 1, 2, 4, 12},
        {227, 4, R"({"count": [5, 8], "multiply": [2, 3], "multiplyProb": [[1, 0], [0, 1]]})", 2, 2, 11, 11},
        {228, 4, R"({"count": [5, 8], "prob": [0, 0, 1]})", 2, 2, 10, 10},
        {229, 7, "[1, 2.5]", 1, 1, 2.5, 2.5},
        {230, 9, "[[1, 2], [5, 6], [0, 0.5]]", 9, 9, 45, 45},
        {230, 4, "[[1, 2], [5, 6], [0, 0.5]]", 4, 9, 20, 45},
        {233, 2, R"({"score": [1, 5], "prob1": [0, 1], "prob2": [1, 0]})", 2, 2, 6, 6},
        {234, 3, R"({"result": [0, 1], "score": [5, 9]})", 2, 2, 11, 11},
        {236, 3,
         R"({"reward": [99, 5, 7], "roulette1": [0, 1], "roulette1Prob": [1, 1], "roulette2": [0, 2], "roulette2Prob": [0, 1]})",
         1, 2, 5, 7},
        {240, 3, R"({"multiply": [4], "multiplyProb": [1], "count3": [1, 2], "prob3": [1, 1]})", 2, 3, 7, 11},
        {242, 3, R"({"prob": [0, 0, 1]})", 1, 1, 2, 2},
        {244, 4, R"({"prob": [1, 1], "count": [3, 5], "score": [10, 20]})", 1, 1, 20, 20},
        {244, 9, R"({"prob": [1, 1], "count": [3, 5], "score": [10, 20]})", 1, 1, 20, 20},
        {245, 3,
         R"({"reelProb": [1, 0, 0, 1], "coinCount": [[1, 2], 0, 0, [2, 3]], "score": [5], "prob": [1], "extra": 99})",
         1, 3, 5, 109},
        {246, 3, R"({"prob": [0, 1], "score": [5, 6]})", 1, 1, 6, 6},
        {247, 3, R"({"prob": [1, 1], "count": [2, 3], "multiple": [1, 3], "score": [5], "scoreProb": [1]})", 3,
         4, 10, 45},
        {248, 3, R"({"prob": [1, 0, 1], "score": [1, 10, 100]})", 1, 3, 1, 111},
        {249, 3, COINS, 2, 16, 10, 145},
        {250, 3, COINS, 2, 16, 10, 165},
        {251, 3, COINS, 1, 1, 5, 5},
        {253, 3, "{}", 6, 6, 108000, 108000},
        {254, 3,
         R"({"prob": [0, 100], "scores": [1], "scoreProb": [1], "nextProb": [100, 50], "jp": [1000], "jpProb": [1]})",
         81, 83, 80, 1080},
        {255, 3,
         R"({"count": [15], "countProb": [1], "score": [1], "scoreProb": [1], "jp": [100, 200, 300], "jpProb": [[], []]})",
         18, 18, 615, 615},
        {255, 3,
         R"({"count": [12], "countProb": [1], "score": [1], "scoreProb": [1], "jp": [100, 200, 300], "jpProb": [[0, 100], [0]]})",
         13, 13, 112, 112},
        {257, 9,
         R"({"countProbs": [[1, 0], [0, 1]], "count": [6, 15], "grid": [9, 5], "score": [1], "scoreProb": [1], "jp": [100, 200], "jpProb": [1, 1]})",
         10, 11, 10, 110},
        {258, 8, "[10, 20, 30]", 1, 1, 20, 20},
        {259, 3, R"({"multiplierProbs": [1, 0, 1], "countProbs": [1, 1], "scores": [2], "scoreProbs": [1]})", 6,
         7, 10, 36},
        {261, 5, COINS, 5, 5, 25, 25},
        {262, 3, COINS, 2, 15, 10, 75},
        {301, 3, BAND, 1, 1, 10, 40},
        {303, 3, "[[1, 3], 0, 0, 0, 0, [5, 6]]", 1, 3, 5, 15},
        {221, 5, "{}", 5, 5, 5, 495},
    };
    for (const auto& one : cases) {
        // All cases share the checks below, so the trace has to name the one that failed.
        SCOPED_TRACE(fmt::format("machine {} with {}: {}", one.id, one.count, one.payout));
        TestMachine machine(slotRow(one.payout), "{}", one.id);
        TestBonusGameResult bonus(machine.setting);
        size_t shortest = 9999, longest = 0;
        double least = 1e9, most = 0;
        for (int i = 0; i < 500; ++i) {
            Values list = bonus.getBonusArgs(one.count);
            shortest = std::min(shortest, list.size());
            longest = std::max(longest, list.size());
            least = std::min(least, ArrayUtil::sum(list));
            most = std::max(most, ArrayUtil::sum(list));
            // Ends the test at the first negative value instead of reporting it again for further
            // draws.
            for (double value : list) ASSERT_GE(value, 0);
        }
        // Lengths are compared exactly, so both the shortest and the longest list must turn up
        // within the 500 draws.
        EXPECT_EQ(fmt::format("{}-{}", shortest, longest), fmt::format("{}-{}", one.shortest, one.longest));
        // the ends of wide ranges are rarely drawn, so only the limits are compared
        EXPECT_GE(least, one.least);
        EXPECT_LE(most, one.most);
        // For limits of 100 and 199, the smallest sum drawn may be at most 119.8 and the largest
        // must be at least 169.3. Where both limits are equal, the checks demand exactly that sum.
        EXPECT_LE(least - one.least, (one.most - one.least) * 0.2);
        EXPECT_LE(one.most - most, (one.most - one.least) * 0.3);
    }
}

/// The tables have rows for three to five symbols, but a window can contain up to 15.
TEST(BonusGenerators, MoreSymbolsNeverPayLess) {
    int machines = 0;
    // The path is relative, so the test must run from the folder that holds content; the iterator
    // throws if it finds no such folder.
    for (const auto& file : std::filesystem::directory_iterator("content/machines")) {
        if (file.path().extension() != ".json") continue;
        std::ifstream in(file.path());
        const Value source = *parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
        const int id = source.get<int>("id");
        const auto isBonus = [](const Value& symbol) { return symbol["role"].text() == "bonus"; };
        if (!MachineRules::of(id).bonus || std::ranges::none_of(source["symbols"].items(), isBonus)) continue;
        ++machines;
        // The string from toJson is a temporary, but it lives until slotRow has copied its text
        // into the new row.
        TestMachine machine(slotRow(toJson(source["bonus"]).c_str()), "{}", id);
        TestBonusGameResult bonus(machine.setting);
        double before = 0;
        for (int count = 3; count <= 15; ++count) {
            // Single sums vary too much to compare. nth_element puts the middle one of the 101 at
            // index 50, and a rare jackpot hardly moves it.
            std::vector<double> sums(101);
            for (double& sum : sums) sum = ArrayUtil::sum(bonus.getBonusArgs(count));
            std::ranges::nth_element(sums, sums.begin() + 50);
            // The middle sum may drop with one more symbol, but after 100 the next must still be
            // above 40. For three symbols before is 0, so the sum only has to be positive.
            EXPECT_GT(sums[50], 0.4 * before) << file.path() << " with " << count;
            before = sums[50];
        }
    }
    // Without this, an empty folder or a filter that skips too much would let the test pass with
    // nothing tested.
    EXPECT_GT(machines, 30);
}

TEST(BonusGenerators, AnyTotalIsCutIntoParts) {
    Random random(3);
    BonusDraw draw{.count = 3, .rows = 3, .random = random};
    for (double total : {0, 1, 2, 3, 4, 7, 100, 5'000'000}) {
        for (int parts : {1, 2, 5, 20}) {
            // A maximum of 1 cannot hold for a total of 7 in two parts. Length and sum must be
            // right even then, so the maximum has to give way.
            for (double max : {total, 1.0}) {
                Values list = draw.getArgs({.parts = parts, .total = total, .max = max});
                EXPECT_EQ(list.size(), parts);
                EXPECT_EQ(ArrayUtil::sum(list), total);
                EXPECT_GE(*std::ranges::min_element(list), 0) << total << " in " << parts;
            }
        }
    }
    // Without parts the list stays empty, although the total of 5 is then not paid out.
    EXPECT_TRUE(draw.getArgs({.parts = 0, .total = 5, .max = 5}).empty());
}

TEST(BonusGenerators, SomeListsAreSorted) {
    // Machine 233 draws 1 or 5 from each of its three weight lists; the values must come out in
    // ascending order, whichever list they are from.
    for (auto [id, payout] :
         {std::pair(214, "[[100, 200, 5, 5]]"),
          std::pair(233, R"({"score": [1, 5], "prob1": [1, 1], "prob2": [1, 1], "prob3": [1, 1]})")}) {
        TestMachine machine(slotRow(payout), "{}", id);
        // One list can be in order by chance, so a single draw would prove little.
        for (int i = 0; i < 50; ++i) {
            Values list = TestBonusGameResult(machine.setting).getBonusArgs(3);
            EXPECT_TRUE(std::ranges::is_sorted(list));
        }
    }
}

TEST(BonusGenerators, InvalidTablesThrow) {
    // Machine 225 has weight only on a fourth type, and machine 233 has one weight for two scores.
    // Both machines are built outside the expected throw, so their settings alone must not fail.
    for (auto [id, payout] : {std::pair(225, R"({"typeProb": [0, 0, 0, 1]})"),
                              std::pair(233, R"({"score": [1, 5], "prob1": [1]})")}) {
        TestMachine machine(slotRow(payout), "{}", id);
        EXPECT_THROW(TestBonusGameResult(machine.setting).getBonusArgs(3), std::runtime_error);
    }
}

// coinResult tells how often each entry of coinCount is due: 9 never, 4 once and 3 twice. After
// these three draws the lists are empty, until reset restores the plan for the second round.
TEST(TestBonusGameResult, UsesEachPlannedBonusOnce) {
    TestMachine machine(
        slotRow(R"({"coinResult": [0, 1, 2], "coinCount": [9, 4, 3], "score": [5], "scoreProb": [1]})"), "{}",
        238);
    TestBonusGameResult bonus(machine.setting);
    for (int round = 0; round < 2; ++round) {
        for (size_t coins : {4, 3, 3, 0, 0}) EXPECT_EQ(bonus.getBonusArgs(3).size(), coins);
        bonus.reset();
    }
}

// The second argument limits the values: with 20 the best is at least 20 and at most one is
// higher, with 21 none is above 20.
TEST(TestBonusGameResult, DrawsValuesForItemsThatWereNotPicked) {
    TestMachine machine(slotRow(R"([{"prob": [1, 1], "score": [10, 20, 40]}])"), "{}", 302), other;
    TestBonusGameResult bonus(machine.setting);
    std::set<long> places;
    for (int i = 0; i < 50; ++i) {
        Values list = bonus.getBonusOtherArgs(3, 20, 5);
        // Must stop the test on a wrong length, because the best value of an empty list could not
        // be read below.
        ASSERT_EQ(list.size(), 5);
        auto best = std::ranges::max_element(list);
        places.insert(best - list.begin());
        EXPECT_GE(*best, 20);
        EXPECT_LE(std::ranges::count_if(list, [](double value) { return value > 20; }), 1);
        for (double value : bonus.getBonusOtherArgs(3, 21, 5)) EXPECT_LE(value, 20);
    }
    // The best value must have turned up at each of the five places, so its place gives nothing
    // away.
    EXPECT_EQ(places.size(), 5);
    EXPECT_EQ(TestBonusGameResult(other.setting).getBonusOtherArgs(4, 0, 9).size(), 4);
}

TEST(TestBonusGameResult, DrawsScatterFeatures) {
    // Machine 230 takes its second row for four symbols, and the weights [0, 1] give 2, counted
    // from 1. Machine 261 gives feature 3 with the cells of the three middle columns in all three
    // rows.
    struct {
        int id, count;
        const char *scatter, *value;
    } cases[] = {{230, 4, R"({"wheelProb": [[1], [0, 1]]})", "2"},
                 {249, 3, "{}", "3"},
                 {250, 3, R"({"prob": [0, 1], "multiply": [2, 5.5]})", "5.5"},
                 {255, 3, "{}", "5"},
                 {260, 3, R"({"spinProb": [0, 1]})", "6"},
                 {261, 3, R"({"prob": [0, 0, 0, 1]})", "[3, [1, 2, 3, 6, 7, 8, 11, 12, 13]]"}};
    for (const auto& one : cases) {
        TestMachine machine(slotRow("{}", one.scatter), "{}", one.id);
        EXPECT_TRUE(TestBonusGameResult::hasScatterBonus(one.id));
        EXPECT_EQ(TestBonusGameResult(machine.setting).getScatterArgs(one.count), *parseJson(one.value))
            << one.id;
    }
    // With the weight on the second entry, the cells of machine 261 are random. The set drops
    // repeated ones, so five different cells must remain.
    TestMachine wild(slotRow("{}", R"({"prob": [0, 1]})"), "{}", 261), none;
    Value cells = TestBonusGameResult(wild.setting).getScatterArgs(3)[1];
    std::set<int> places;
    for (const Value& cell : cells.items()) places.insert(cell.integer());
    EXPECT_EQ(places.size(), 5);
    // The set is sorted, so its first and last elements are enough to show that all cells lie in
    // the window.
    EXPECT_TRUE(*places.begin() >= 0 && *places.rbegin() < 15);
    EXPECT_TRUE(TestBonusGameResult(none.setting).getScatterArgs(3).isNone());
}

}
