/*
 * Checks what the answer to a spin yields, such as its payout and winning symbols, and how wins
 * are sorted into tiers by their multiple of the bet. A result keeps using the answer it was built
 * from, so a value set on one side shows on the other.
 */
#include "datas/SpinResult.h"
#include "base/Json.h"
#include "datas/BingoChance.h"
#include "datas/WinWeight.h"

namespace dunmire {

TEST(SpinResult, ReadsAndWritesTheAnswer) {
    Value data = *parseJson(R"({"result": [3, 1, 7], "win": 1999, "jp": 150, "test": 1})");
    SpinResult spin(100, 20, data), empty(0, 0, Value::object());
    EXPECT_EQ(spin.exp, 2000);
    // 1999 / 2000 is cut to 0, just as 31000 / 2000 = 15.5 gives 15 below.
    EXPECT_EQ(spin.payout(), 0);
    spin.setWin(31000);
    EXPECT_EQ(spin.payout(), 15);
    EXPECT_EQ(spin.lineWinWeight(), WinWeight::BIG_WIN);
    spin.setLineWinWeight(2);
    EXPECT_EQ(data["lineWinWeight"], Value(2));
    data.set("totalBet", 3e10);
    EXPECT_EQ(spin.totalBet(), 30'000'000'000);
    EXPECT_EQ(spin.jackpot(), 1.5);
    EXPECT_TRUE(spin.isTest());
    EXPECT_FALSE(spin.isScatter());
    EXPECT_EQ(empty.payout(), 0);
    EXPECT_TRUE(empty.reels().empty());

    EXPECT_FALSE(spin.getScatterBingo());
    // Cell 99 lies outside the window of three cells and is ignored; cell 2 shows the 7.
    auto line = make<BingoData>(Win{BingoData::TYPE_LINE, 1, {0, 2, 99}});
    auto scatter = make<BingoData>(Win{BingoData::TYPE_SCATTER, 2, {2}});
    spin.setBingo({line, scatter, line});
    EXPECT_EQ(spin.getScatterBingo(), scatter);
    EXPECT_EQ(spin.findBingosByType(BingoData::TYPE_LINE).size(), 2);
    EXPECT_TRUE(spin.hasSymbolInBingo(7));
    EXPECT_FALSE(spin.hasSymbolInBingo(1)) << "shown, but in no win";
}

TEST(WinWeight, SortsWinsIntoTiers) {
    struct {
        double win, bet;
        int type;
    } types[] = {{4, 1, 1}, {5, 1, 2}, {14, 1, 2}, {15, 1, 3}, {29, 2, 2}, {30, 2, 3}, {100, 0, 3}};
    // The limits are 5 and 15 times the bet, without rounding: 29 / 2 = 14.5 stays in tier 2. A
    // bet of 0 gives tier 3.
    for (auto [win, bet, type] : types) EXPECT_EQ(WinWeight::getType(win, bet), type) << win << " / " << bet;

    Value tiers = *parseJson(R"([{"min": 1, "type": "superwin"}, {"min": 1, "max": 5, "type": "soso"},
                                 {"min": 3, "max": 9, "type": "win"}, {"min": 20, "max": -1, "type": "jumbo"}])");
    // In mode 8 the table decides. 4 lies in the ranges of both soso and win, and the earlier row
    // counts; 5 is no longer below the max of soso, so win takes it. 9 has left both and gives 0.
    struct {
        int mode;
        int64_t payout;
        int tier;
    } tiersByMode[] = {{1, 15, 3}, {7, 9, 1}, {7, 10, 2}, {7, 20, 3}, {7, 50, 4},
                       {8, 4, 1},  {8, 5, 2}, {8, 9, 0},  {8, 0, 0},  {8, 99, -1}};
    for (auto [mode, payout, tier] : tiersByMode)
        EXPECT_EQ(WinWeight::getWinType(mode, payout, tiers), tier) << mode << ": " << payout;
    EXPECT_EQ(WinWeight::getVipType(9.99), "soso");
}

}
