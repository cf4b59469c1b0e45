/*
 * Checks the rules of rooms, where several machines spin at once: which bet applies, at what stake
 * a room opens, which jackpots a bet can reach, and how the results of all machines become one
 * outcome. A level is a position in the ascending list of bets, counted from 0, with -1 for none.
 */
#include "utils/RoomRules.h"

#include "base/Json.h"
#include "datas/SpinResult.h"

namespace dunmire {

TEST(RoomRules, ABetIsRoundedDownToItsLevel) {
    const Value levels = *parseJson("[100, 300000, 500000]");
    struct {
        double value;
        int64_t bet;
        int level;
    } cases[] = {{300000, 300000, 1}, {499999.5, 300000, 1}, {7, 100, 0}, {1e12, 500000, 2}};
    // 499999.5 falls back to 300000, while 7, below the lowest level, is raised to 100.
    for (const auto& [value, bet, level] : cases) {
        EXPECT_EQ(RoomRules::betLevel(levels, value), bet) << value;
        EXPECT_EQ(RoomRules::levelOf(levels, double(bet)), level) << value;
    }
    // Without levels the value itself is the bet, cut to a whole number.
    EXPECT_EQ(RoomRules::betLevel({}, 250.9), 250);
    EXPECT_EQ(RoomRules::levelOf(levels, 7), -1);
}

TEST(RoomRules, ARoomOpensAtABetForTenRounds) {
    // The stake is a tenth of the coins, but at most 30 million: 3.8 million coins give 380,000.
    for (const auto& [coins, stake] : {std::pair(1e12, 30e6), {3e9, 30e6}, {299e6, 29.9e6}, {3.8e6, 380e3}})
        EXPECT_EQ(RoomRules::openingStake(coins), stake) << coins;
}

TEST(RoomRules, LowBetsWinOnlyTheSmallJackpots) {
    std::string reached;
    for (int level : {-1, 0, 1, 2, 5}) {
        for (int symbols : {3, 4, 5}) reached += RoomRules::reachesJackpot(symbols, level) ? "x" : ".";
        reached += " ";
    }
    EXPECT_EQ(reached, "... x.. xx. xxx xxx ");
}

TEST(RoomRules, TheBestWinOfAllMachinesIsTheOutcome) {
    auto machine = [](double win, int type = 0, int symbols = 0) {
        auto result = make<SpinResult>(100, 25, Value::object({{"win", win}}));
        if (type)
            result->setBingo(
                {make<BingoData>(Win{.type = type, .winLine = std::vector<int>(size_t(symbols))})});
        return result;
    };
    constexpr int LINE = BingoData::TYPE_LINE, SCATTER = BingoData::TYPE_SCATTER,
                  JACKPOT = BingoData::TYPE_VIPJP;
    // Wins add up: 9 + 700 + 800 = 1509. The rest comes from the best machine: two machines with
    // 12 free spins each still give 12, and a jackpot with 4 symbols goes before a larger one with
    // 3. An empty machine is passed over.
    struct {
        std::vector<Ref<SpinResult>> machines;
        const char* told; ///< expected: win, free spins, type, jackpot, jackpot symbols
    } cases[] = {{{machine(0), {}}, "0 0 0 0 0"},
                 {{machine(50, LINE, 3), machine(0)}, "50 0 1 0 0"},
                 {{machine(50, LINE, 3), machine(0, SCATTER, 3), machine(0, SCATTER, 3)}, "50 12 6 0 0"},
                 {{machine(0, SCATTER, 2), machine(0, SCATTER, 5), machine(0, SCATTER, 6)}, "0 25 6 0 0"},
                 {{machine(9, LINE, 3), machine(700, JACKPOT, 4), machine(800, JACKPOT, 3)}, "1509 0 7 700 4"},
                 {{machine(70, BingoData::TYPE_TABLE, 3)}, "70 0 1 0 0"}};
    for (const auto& [machines, told] : cases) {
        const auto its = RoomRules::judge(machines);
        EXPECT_EQ(
            fmt::format("{} {} {} {} {}", its.win, its.freeSpins, its.type, its.jackpot, its.jackpotSymbols),
            told);
    }
}

}
