/*
 * Checks the windows that a simulated machine answers with: scripted, named and random ones. Each
 * test builds a machine from JSON columns, creates a source for its setting and compares the cells
 * it returns. Cells are symbol numbers, row by row, so with five reels cell 0 is at the top left,
 * cell 5 below it and cell 14 at the bottom right.
 */
#include "simulation/TestSpinResult.h"
#include "tests/rules/TestMachine.h"

namespace dunmire {

using Source = TestDefaultSpinResult;
using Window = Source::Window;

// The first case names the one bonus class that TestServices reports as present; the second has
// none, yet its script still starts with three bonus symbols.
TEST(TestSpinResult, ScriptsShowRareResultsFirst) {
    struct {
        int mode;
        const char* slot;
        std::vector<Window> first;
    } cases[] = {
        {Source::FULL_TEST,
         R"({"bonusClass": "views.Known"})",
         {{5, 5, 5, 5, 5, 6, 1, 2, 1, 6, 1, 2, 3, 4, 5},
          {6, 6, 6, 6, 6, 6, 3, 8, 3, 10, 1, 2, 3, 4, 5},
          {7, 7, 7, 2, 2, 6, 2, 1, 1, 1, 5, 2, 3, 4, 5}}},
        {Source::BONUS_TEST, "{}", {{6, 6, 6, 4, 5, 6, 1, 8, 3, 1, 1, 2, 3, 4, 5}}},
    };
    for (const auto& one : cases) {
        TestMachine machine(one.slot);
        auto source = TestSpinResult::create(machine.setting);
        source->setMode(one.mode);
        for (const Window& window : one.first) EXPECT_EQ(source->nextResult(1), Source::Answer{window});
        // In the first case this sets the same mode again, which must not rewind the script.
        source->setMode(Source::FULL_TEST);
        EXPECT_NE(source->nextResult(1)[0], one.first[0]) << "a script is played once";
    }
    // The map turns icon 20 into symbol 5. The first scripted window starts with symbol 5, so the
    // answer has to show icon 20 there.
    TestMachine mapped("{}", R"({"iconId2symbolId": {"20": 5}})");
    EXPECT_EQ(TestSpinResult::create(mapped.setting)->nextResult(1)[0][0], 20);
}

TEST(TestSpinResult, ScriptedWindowsOfAnotherSizeAreReplaced) {
    // Only symbols 1 to 4 have a type here, so jackpot, bonus and lucky symbols are absent. With
    // one symbol on each strip the random window is predictable: every row reads 1, 2, 3, 4, 1.
    TestMachine machine("{}", R"({"symbol_type": [1, 1, 1, 6]})");
    auto source = TestSpinResult::create(machine.setting);
    source->setReels(*parseJson("[[1], [2], [3], [4], [1]]"));
    EXPECT_EQ(source->nextResult(1)[0], (Window{1, 2, 3, 4, 1, 1, 2, 3, 4, 1, 1, 2, 3, 4, 1}));
}

TEST(TestSpinResult, NamedWindowsWinTheNamedNumberOfSymbols) {
    TestMachine machine;
    auto source = TestSpinResult::create(machine.setting);
    for (int icon = 1; icon <= 10; ++icon) {
        for (int count = 3; count <= 5; ++count) {
            // Three names follow each other for each icon. Icon 2 with 4 symbols is 3 * 1 + 4 - 3
            // = 4 places after WIN_ICON1x3.
            Window window = source->getResultByType(TestSpinResult::WIN_ICON1x3 + 3 * (icon - 1) + count - 3);
            // Icons 1 to 6 win in the top row, from cell 0, and icons 7 to 10 in the middle row,
            // from cell 5. The run is counted from the left, and a longer one than named fails
            // too.
            int row = icon <= 6 ? 0 : 5, run = 0;
            while (run < 5 && window.at(row + run) == icon) ++run;
            EXPECT_EQ(run, count) << icon;
        }
    }
    EXPECT_EQ(source->getResultByType(TestSpinResult::WIN_ICON1x3),
              (Window{1, 1, 1, 3, 2, 6, 2, 8, 9, 2, 5, 2, 3, 4, 5}));
    EXPECT_EQ(source->getResultByType(TestSpinResult::WIN_ICON9x5),
              (Window{1, 2, 5, 3, 1, 9, 9, 9, 9, 9, 5, 2, 3, 4, 5}));
    EXPECT_TRUE(source->getLuckyResult(6).empty());
}

TEST(TestSpinResult, UsesTheStripsOfTheScreen) {
    TestMachine machine;
    machine.services.tables.set(
        "symbolConfig", *parseJson(R"({"105": {"height": [1, 1], "appear": [[1], [1], [1], [1], [1]]}})"));
    auto source = TestSpinResult::create(machine.setting);
    source->setMode(Source::FAST_TEST);
    EXPECT_EQ(source->nextResult(1)[0], Window(15, 1));
    // New strips arrive by event. The null entry is for the third reel, whose cells the sum below
    // leaves out: cells 0 and 10 show 3, cell 1 shows 4 and cell 14 shows 6.
    machine.services.bus.dispatch("slot_change_reels", *parseJson("[[3], [4], null, [5], [6]]"));
    Window window = source->nextResult(1)[0];
    EXPECT_EQ(window[0] + window[10] + window[1] + window[14], 3 + 3 + 4 + 6);
    EXPECT_EQ(source->getJackpotResult()[0], 5) << "named windows stay";
    // Without data the event brings back the strips of the table.
    machine.services.bus.dispatch("slot_change_reels");
    EXPECT_EQ(source->nextResult(1)[0], Window(15, 1));
}

TEST(TestSpinResult, FreeSpinsHaveNoScattersByDefault) {
    for (int id : {105, 235, 239}) {
        // The second strip holds nothing but scatters, so leaving them out means putting other
        // symbols in their place.
        TestMachine machine(
            "{}", R"({"free_spin_reel_symbols": [[8, 1, 8, 2], [8], [8, 3, 8], [1, 8], [1, 8, 8]]})", id);
        auto source = TestSpinResult::create(machine.setting);
        for (int i = 0; i < 50; ++i) {
            Window window = source->getRandomResult(Source::Reels::FREE_SPIN);
            EXPECT_EQ(std::ranges::count(window, 8), 0);
            // Cells 4, 9 and 14 are the last reel.
            if (id == 235) EXPECT_TRUE(window[4] == 9 && window[9] == 9 && window[14] == 9);
        }
        source->keepScatters();
        EXPECT_GT(std::ranges::count(source->getRandomResult(Source::Reels::FREE_SPIN), 8), 0);
    }
    // on machines that map icons, the witch's free spins can have one scatter
    TestMachine witch(
        "{}", R"({"iconId2symbolId": {"20": 8}, "free_spin_reel_symbols": [[8], [8], [8], [8], [8]]})", 239);
    auto source = TestSpinResult::create(witch.setting);
    int shown = 0;
    for (int i = 0; i < 200; ++i) {
        Window window = source->getRandomResult(Source::Reels::FREE_SPIN);
        EXPECT_LE(std::ranges::count(window, 8), 1);
        shown += window[14] == 8;
    }
    // 60 of 200 windows is a share of 30 %; anything from 35 to 85 passes.
    EXPECT_NEAR(shown, 60, 25);
}

/// For each machine, mode and number of machines, every window has the right size.
TEST(TestSpinResult, EveryModeReturnsWholeWindows) {
    for (int id : {105, 218, 220, 221, 226, 227, 233, 235, 239, 241, 258, 261, 401, 402}) {
        bool isSmall = id == 241 || id == 402;
        TestMachine machine(isSmall ? R"({"lines": 1})" : "{}", isSmall ? R"({"cols": 3})" : "{}", id);
        for (int mode = 1; mode <= 6; ++mode) {
            for (int count = 1; count <= 5; ++count) {
                auto source = TestSpinResult::create(machine.setting, [&] { return mode % 2 == 0; });
                source->setMode(mode);
                for (int i = 0; i < 20; ++i) {
                    auto answer = source->nextResult(count);
                    ASSERT_EQ(answer.size(), count) << id;
                    for (const Window& window : answer) EXPECT_EQ(window.size(), isSmall ? 9 : 15) << id;
                }
                for (const auto& script :
                     {source->getFastTestResult(count), source->getBonusTestResult(count)}) {
                    // The call at(0) throws for an empty answer, so a script with a gap fails the
                    // test.
                    for (const auto& answer : script) EXPECT_EQ(answer.at(0).size(), isSmall ? 9 : 15) << id;
                }
            }
        }
    }
}

}
