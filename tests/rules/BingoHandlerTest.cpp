/*
 * Checks how a machine's settings and its window of symbols turn into wins, near wins and payouts.
 * Each table pairs machines, built from a few JSON overrides, with windows and the exact text that
 * the handler's result must give. A window is written row by row with five letters each, so cell 7
 * is the third of the second row. The text lists type, symbol, cells and payout of each win, then
 * the start of the run and its factor where they matter. The last test checks general rules on
 * random windows instead.
 */
#include "tests/rules/TestMachine.h"

namespace dunmire {

// The whole text is compared, so the order of the wins counts too, and an empty text means that
// nothing may win.
struct Case {
    const char* cells;
    const char* wins;
};

// On the plain machine a line win starts at the left, and A pays 10, 12 or 14 for three, four or
// five cells. The wild stands for A but ends a run of J, and five wilds alone win nothing.
TEST(BingoHandler, FindsLineWins) {
    // Factors multiply: the four cells of AWAAB pay 12, the wild brings 2 and the B behind the run
    // 3, so 12 * 2 * 3 = 72. In AAACB the B lies beyond the cell that ends the run and changes
    // nothing.
    TestMachine plain, old(R"({"lines": 20, "paytable": 1})"),
        factors(R"({"bonus_payout": {"multiplier": {"4": 2, "2": 3}}})"),
        dropped(R"({"payouts": [[0, 12, 14]]})"),
        group(
            "{}",
            R"({"symbol_type": [1, 1, 1, 6, 2, 3, 4, 5, 7, 6, 101, 102], "any_link": [[], [1, 2, 3], [1, 2, 3, 5]]})");
    // Group X lists three symbols and pays for three cells even in ABCBC, where more of its
    // symbols follow; Y lists four and pays for four in ABJCA. Three equal symbols are paid as a
    // normal run.
    struct {
        TestMachine& machine;
        std::vector<Case> cases;
    } tables[] = {
        {plain,
         {{"AAABA", "1 A 0,1,2 =10"},
          {"WWAAB", "1 A 0,1,2,3 =12"},
          {"WAWAA", "1 A 0,1,2,3,4 =14"},
          {"WWWWW", ""},
          {"WZAAB", "1 A 0,1,2,3 =12"},
          {"WJJJJ", ""},
          {"JJJWJ", "1 J 0,1,2 =50"},
          {"JJJJJ", "1 J 0,1,2,3,4 =54"},
          {"NNNNA", "3 N 0,1,2,3 =0"},
          {"AA.AA", ""},
          {"BAAAA", ""},
          {"AAAAA BBBAA", "1 A 0,1,2,3,4 =14; 1 B 5,6,7 =20"}}},
        {old,
         {{"AABAA", ""},
          {"ABAAA", "1 A 2,3,4 =10 +2"},
          {"JWJJJ", "1 J 1,2,3,4 =52 +1"}, // the run restarts on the wild, with the symbol before the wild
          {"AJWAA", ""},
          {"BBABB", ""}}},
        {factors,
         {{"AWAAB", "1 A 0,1,2,3 =72 x6"}, // the factor of the cell that ends the run counts, too
          {"AAABC", "1 A 0,1,2 =30 x3"},
          {"AAACB", "1 A 0,1,2 =10"}}},
        {dropped, {{"AAABC", ""}, {"AAAAC", "1 A 0,1,2,3 =12"}}},
        {group,
         {{"ABCBC", "1 X 0,1,2 =110"},
          {"ABWCA", "1 X 0,1,2 =110"},
          {"AAABC", "1 A 0,1,2 =10"},
          {"ABJCA", "1 Y 0,1,2,3 =122"},
          {"AB.CA", ""}}},
    };
    for (auto& [machine, cases] : tables) {
        // in this window the dented line and the lines that are not played must not win
        for (const Case& one : cases)
            EXPECT_EQ(machine.check(one.cells, 3 + (machine.setting->lines() == 4)), one.wins) << one.cells;
    }
}

// Wins from symbols anywhere in the window come before the line wins. The plain machine needs six
// J for the jackpot, but five are enough once five in a line have a payout of 0. V needs all five
// columns, or three in mode 7.
TEST(BingoHandler, FindsTableWins) {
    // A quick check ends with the first kind of win: AAAN. N...N gives only the three N, where the
    // full check adds the line of A.
    constexpr BingoCheck FULL{.isFullCheck = true}, QUICK{}, FREE{.isScatterMode = true, .isFullCheck = true};
    // The bonus condition counts N only in cells 0, 5 and 10, where its list has a number. The
    // condition for symbol 3 joins a C with two or more equal symbols beside it, so AAC pays 80
    // and CBBB 82. With icons, A and B both become symbol 1, so ABABA is a run of five.
    TestMachine plain, noJackpotLine(R"({"payouts": [[], [], [], [], [50, 52, 0]]})"), vip(R"({"mode": 7})"),
        scatters("{}", R"({"scatter_mode_base": 2})"), conditions("{}", R"({"special_bingo_condition": {
            "5": [1, 2, 5], "bonus": [2, [6, 0, 0, 0, 0, 6, 0, 0, 0, 0, 6, 0, 0, 0, 0], 3], "3": [3, 6, 2], "x": "y"}})"),
        icons("{}", R"({"iconId2symbolId": {"1": 1, "2": 1, "3": 6}})");
    struct {
        TestMachine& machine;
        BingoCheck how;
        std::vector<Case> cases;
    } tables[] = {
        {plain,
         FULL,
         {{"JJJJ. J....", "1 J 0,1,2,3 =52"},
          {"JJJJ. J.J..", "2 J 0,1,2,3,5,7 =0; 1 J 0,1,2,3 =52"},
          {"AAAN. N...N", "3 N 3,5,9 =0; 1 A 0,1,2 =10"},
          {"L.L.L .L.S. S...S", "4 L 0,2,4,6 =72; 6 S 8,10,14 =0"},
          {"VVV.. ..V.V", "1 V 0,1,2 =90"},
          {"V...V .V.V. ..V..", "7 V 0,6,12,8,4 =94; 1 V 0,6,12,8,4 =94"}}},
        {plain,
         QUICK,
         {{"AAAN. N...N", "3 N 3,5,9 =0"}, {"N.N.N SSS..", "3 N 0,2,4 =0"}, {"AAA..", "1 A 0,1,2 =10"}}},
        {noJackpotLine, FULL, {{"JJJJ. J....", "2 J 0,1,2,3,5 =0; 1 J 0,1,2,3 =52"}}},
        {vip, FULL, {{"V.... .V... ....V", "7 V 0,6,14 =90"}}},
        {scatters, FULL, {{"S.S..", ""}, {"S.S.S", "6 S 0,2,4 =82"}}},
        {scatters, FREE, {{"S.S..", "6 S 0,2 =80"}, {"S.S.S", "6 S 0,2,4 =82"}}},
        {conditions,
         FULL,
         {{"J.J.J", "5 J 0,2,4 =52"}, // the condition replaces the jackpot's own test
          {"N.N.N", ""},
          {"NA... N.... N....", "3 N 0,5,10 =0"},
          {"AACB. CBBB. CCC..", "6 C 0,1,2 =80; 6 C 5,6,7,8 =82; 1 C 10,11,12 =30"},
          {"AAB.. CB.B. CCC..", "1 C 10,11,12 =30"}}},
        {icons, FULL, {{"ABABA", "1 A 0,1,2,3,4 =14"}, {"AAWAA", ""}, {"C.C.C", "3 N 0,2,4 =0"}}},
    };
    for (auto& [machine, how, cases] : tables) {
        for (const Case& one : cases) EXPECT_EQ(machine.check(one.cells, 0, how), one.wins) << one.cells;
    }
    // The window has three N, but they win only if all lines of the machine are played.
    EXPECT_EQ(plain.check("AAANN N....", 3), "1 A 0,1,2 =10") << "fewer lines than the machine has";

    // The list has 2 cells where the window has 15. Building the machine still succeeds; the error
    // comes with the check.
    TestMachine broken("{}", R"({"special_bingo_condition": {"bonus": [2, [1, 2], 3]}})");
    EXPECT_THROW(broken.check("A"), std::runtime_error);
    EXPECT_THROW(plain.handler->createSpinResult(1, 4, Value::object()), std::runtime_error);
}

// With 243 lines, each combination of one matching cell per column, from the left, is a win of its
// own. The first window has A in 2, 1 and 2 cells of the first three columns, so 2 * 1 * 2 = 4
// wins. Here the wild does continue a run of J.
TEST(BingoHandler, FindsWaysWins) {
    TestMachine ways(R"({"lines": 243})"), noWild(R"({"lines": 243})", R"({"symbol_type": [1, 1, 1]})");
    for (const Case& one : std::initializer_list<Case>{
             {"AXAX. XAXX. AXAX.", "1 A 0,6,2 =10; 1 A 0,6,12 =10; 1 A 10,6,2 =10; 1 A 10,6,12 =10"},
             {"AA...", ""},
             {".AA.. WBB.. ..AB.", "1 A 5,1,2 =10; 1 A 5,1,12 =10; 1 B 5,6,7,13 =22"},
             {"NNN.. AZA..", "3 N 0,1,2 =0"},
             {"WWWWB", "1 B 0,1,2,3,4 =24"},
             {"JWJ..", "1 J 0,1,2 =50"}}) {
        EXPECT_EQ(ways.check(one.cells), one.wins) << one.cells;
    }
    EXPECT_EQ(noWild.check(".AA.. A...."), "1 A 5,1,2 =10");
}

// N.N.. has its second N in the third column, so three reels stop as usual; two N in the last
// column leave no reel to wait for. The weight adds up what five cells would pay: 14 for A and 24
// for B make 38.
TEST(BingoHandler, FindsNearWins) {
    // The condition for symbol 2 asks for B in cells 0, 1 and 12 and C in cell 4. BBNNA fails in
    // the third column, so the suspense ends at 3; a complete match ends at 6. In twoColumns it
    // begins at 2, so BACAC, which fails in the second column, gives none.
    TestMachine plain, half(R"({"payouts": [[10, 0, 14]]})"), conditions("{}", R"({"special_bingo_condition": {
            "3": [1, 6, 5, 4], "5": [1, 3, 2, 0, 1], "2": [2, [2, 2, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0], 5]}})"),
        noJackpotLine(R"({"payouts": [[], [], [], [], [50, 52, 0]]})"),
        room(R"({"mode": 7, "payouts": [[], [], [], [], [50, 52, 0]]})"),
        twoColumns("{}", R"({"special_bingo_condition": {
            "2": [2, [2, 2, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0], 5, 0, 2]}})"),
        manyBonuses("{}", R"({"special_bingo_condition": {"bonus": [1, 6, 3, 5, 5]}})"),
        group("{}",
              R"({"symbol_type": [1, 1, 1, 6, 2, 3, 4, 5, 7, 6, 101], "any_link": [[], [1, 2, 3, 1, 2]]})");
    struct {
        TestMachine& machine;
        int lines;
        std::vector<Case> cases;
    } tables[] = {
        // expected: type, number of reels that stop as usual, end of the suspense, weight: near wins
        {plain,
         4,
         {{"N.N..", "3 3-5 0: 3 N 0,2 =0"},
          {"N.... N...N", "3 1-5 0: 3 N 0,5 =0"},
          {"....N ....N", ""},
          {"AAAAB", "1 4-5 14: 1 A 0,1,2,3 =12"},
          {"AAAAA", "1 4-5 14: 1 A 0,1,2,3 =14"},
          {"AAABB", ""},
          {"AAAAB BBBBA", "1 4-5 38: 1 A 0,1,2,3 =12; 1 B 5,6,7,8 =22"},
          {"AAAAB JJJJA", "1 4-5 68: 1 A 0,1,2,3 =12; 1 J 5,6,7,8 =52"},
          {"JJJJA AAAAB", "2 4-5 68: 1 J 0,1,2,3 =52; 1 A 5,6,7,8 =12"},
          // one jackpot symbol less than needed holds the last reel back, wherever the others are
          {"J.J.. JJ... J....", "2 4-5 0: 2 J 0,2,5,6,10 =0"}}},
        {noJackpotLine, 4, {{"J.J.. JJ..J", "2 4-5 0: 2 J 0,2,5,6 =0"}, {"J.J.J J...J", ""}}},
        {room, 4, {{"J.J.. JJ...", ""}}},
        {twoColumns, 4, {{"BACAC", ""}, {"BBAAA", "5 2-5 0: 5 . 0,1 =0"}}},
        {manyBonuses, 4, {{"N.N..", ""}, {"NNN.. NN...", "3 3-5 0: 3 N 0,5,1,6,2 =64"}}},
        {group, 4, {{"ABCBJ", ""}, {"AAAAJ", "1 4-5 14: 1 A 0,1,2,3 =12"}}},
        {plain, 3, {{"N.N..", ""}, {"AAAAN NNNN.", "1 4-5 14: 1 A 0,1,2,3 =12"}}},
        {half, 4, {{"AAAAB", ""}}},
        {conditions,
         4,
         {{"CCN.. CN...", "5 2-4 0: 5 C 0,5,1 =30"},
          {"NNJ..", "2 3-5 0: 2 J 2 =0"},
          {"BBNNA", "5 1-3 0: 5 . 0,1 =0"},
          {"BBAAC A.... A.B..", "5 1-6 0: 5 . 0,1,12,4 =0"}}},
    };
    for (auto& [machine, lines, cases] : tables) {
        for (const Case& one : cases) {
            auto chance = machine.handler->checkBigBingoChance(lines, TestMachine::window(one.cells));
            std::string told =
                !chance ? ""
                        : fmt::format("{} {}-{} {}: {}", chance->type, chance->column, chance->endColumn,
                                      chance->weight, TestMachine::told(chance->bingoData));
            EXPECT_EQ(told, one.wins) << one.cells;
        }
    }
}

/// Properties that hold for every window, tested with random ones.
TEST(BingoHandler, RandomWindowsKeepTheInvariants) {
    TestMachine lines, old(R"({"lines": 20, "paytable": 1})"), ways(R"({"lines": 243})"),
        rich(R"({"bonus_payout": {"multiplier": {"4": 2}}})",
             R"({"symbol_type": [1, 1, 1, 6, 2, 3, 4, 5, 7, 6, 101], "any_link": [[], [1, 2, 3, 11]],
                 "special_bingo_condition": {"3": [3, 5, 1], "1": [1, 7, 5]}})");
    Random random(5);
    for (TestMachine* machine : {&lines, &old, &ways, &rich}) {
        BingoHandler& handler = *machine->handler;
        EXPECT_EQ(machine->check(""), "");
        for (int i = 0; i < 3000; ++i) {
            std::vector<int> window;
            size_t variety = 2 + random.index(10); // windows with few different symbols have many wins
            for (int cell = 0; cell < 15; ++cell) window.push_back(int(random.index(variety)));
            auto wins = handler.checkBingo(handler.lines(), window, {.isFullCheck = true});
            // A second check of the same window must tell the same, so a check may leave nothing
            // behind that changes the next.
            EXPECT_EQ(TestMachine::told(wins),
                      TestMachine::told(handler.checkBingo(handler.lines(), window, {.isFullCheck = true})));
            size_t fromA = 0;
            for (const auto& win : wins) {
                for (int cell : win->winLine) EXPECT_NE(window.at(cell), 0);
                // For wins without a line the cast gives null, and the checks below do not apply.
                auto* line = dynamic_cast<BingoLineData*>(win.get());
                if (!line) continue;
                EXPECT_NE(line->payout, 0);
                EXPECT_GE(line->count(), 3);
                for (int at = 0; at < line->count(); ++at) {
                    int cell = line->winLine[at];
                    // A ways win must take one cell of each column from the left. Other wins must
                    // follow their line from lineStart, which can be above 0 on the old machine.
                    if (machine == &ways)
                        EXPECT_EQ(cell % 5, at);
                    else
                        EXPECT_EQ(cell, handler.bingoLines()[line->lineIndex].at(line->lineStart + at));
                }
                // Leaves out wins of A that begin on a wild, to match the count below.
                fromA += win->winId == 1 && window[win->winLine[0]] == 1;
            }
            if (machine == &ways) {
                // the number of ways is the product of the matching cells of each column
                size_t expected = 1, columns = 0;
                // The wild counts from the second column on. With A in 2, 1 and 2 cells and
                // nothing fitting in the fourth column, the loop stops at columns = 3 with
                // expected = 4.
                for (; columns < 5; ++columns) {
                    size_t going = 0;
                    for (size_t cell = columns; cell < 15; cell += 5)
                        going += window[cell] == 1 || (columns > 0 && window[cell] == 4);
                    if (going == 0) break;
                    expected *= going;
                }
                EXPECT_EQ(fromA, columns < 3 ? 0 : expected);
            }
            auto chance = handler.checkBigBingoChance(handler.lines(), window);
            if (chance) EXPECT_TRUE(chance->column >= 1 && chance->column < 5) << chance->column;
        }
    }
}

}
