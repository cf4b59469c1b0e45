/*
 * Checks the order of symbols on a reel: the strip's search for neighbours and paths, and the feed
 * that gives a turning reel its next symbol. In the fixture new symbols enter at the front of the
 * column, which is its top, and leave at the back. A spin is play(), some steps, stop() with the
 * result, steps until the feed no longer moves on, and land(). After that the three middle cells
 * must be the result.
 */
#include "views/scene/display/slot/ReelFeed.h"
#include "base/Json.h"
#include "base/Random.h"
#include "datas/SymbolConfig.h"

#include <deque>

namespace dunmire {

using Symbols = std::vector<int>;

TEST(ReelStrip, FindsTheNeighboursOfASymbol) {
    ReelStrip strip({1, 2, 2, 3});
    EXPECT_EQ(strip.below(1), (Symbols{2}));
    // A run of equal symbols counts as one, so the 2 under the first 2 is not reported. The strip
    // is also a ring: below the last 3 comes the first 1.
    EXPECT_EQ(strip.below(2), (Symbols{3}));
    EXPECT_EQ(strip.below(3), (Symbols{1}));
    EXPECT_EQ(strip.above(1), (Symbols{3}));
    EXPECT_EQ(strip.above(3), (Symbols{2}));
}

TEST(ReelStrip, FindsAPathOfTheGivenLength) {
    struct Case {
        Symbols strip;
        ReelStrip::Search search;
        Symbols way;
    };
    // Eight steps make nine symbols. From 1 to 4 on a ring of four there are ways of 3, 7 or 11
    // steps but none of 8, so the search fails until the tolerance admits 7. A strip of one
    // repeated symbol, or a start that is not on the strip, gives an empty path.
    for (const auto& [strip, search, way] : std::vector<Case>{
             {{1, 2, 3}, {.from = 1, .to = 3, .steps = 8}, {1, 2, 3, 1, 2, 3, 1, 2, 3}},
             {{1, 2, 3, 4}, {.from = 1, .to = 4, .steps = 8}, {}},
             {{1, 2, 3, 4}, {.from = 1, .to = 4, .steps = 8, .tolerance = 2}, {1, 2, 3, 4, 1, 2, 3, 4}},
             {{2, 2, 2}, {.from = 2, .to = 2, .steps = 8}, {}},
             {{1, 2, 3}, {.from = 7, .to = 1, .steps = 8}, {}},
         }) {
        EXPECT_EQ(ReelStrip(strip).path(search), way);
    }
}

/// A column of five cells that turns without a screen.
class TurningReel : public testing::Test {
protected:
    Random random{7};
    ReelFeed feed{random};
    // The feed gets only a plain pointer, so this reference has to keep the table alive.
    Ref<SymbolConfig> symbols;
    std::deque<int> column;

    void machine(const Value& row, int spacing = 0) {
        symbols = make<SymbolConfig>(row, spacing, random);
        feed.setMachine({.symbols = symbols.get()});
    }
    // Builds the column upwards, each symbol drawn to fit the one below it; -1 says that there is
    // none. A full column is left as it is, so later rounds go on from the last spin.
    void fill() {
        while (column.size() < 5) column.push_front(feed.draw(column.empty() ? -1 : column.front()));
    }
    /// Moves the reel by one cell. False if it has stopped.
    bool step() {
        // Asked before the next symbol enters, so the step that reports the stop still adds one:
        // the filler above the window.
        bool movesOn = feed.movesOn();
        column.pop_back();
        column.push_front(feed.enter(column.front()));
        return movesOn;
    }
    int spinTo(const Symbols& result, int delay) {
        feed.play();
        // Seven steps are more than the five cells, so nothing from before the spin is left in the
        // column.
        for (int i = 0; i < 7; ++i) step();
        feed.stop(result, delay);
        // Starts at 1 because the loop does not count the last step, the one that returns false.
        int steps = 1;
        while (step()) ++steps;
        feed.land();
        return steps;
    }
    Symbols window() const { return {column.begin() + 1, column.begin() + 4}; }
};

TEST_F(TurningReel, StopsOnTheResultAfterTheDelay) {
    machine(*parseJson(R"({"height":[1,1,1],"appear":[[1,1,1]],"overlap":[[]]})"));
    fill();
    EXPECT_EQ(spinTo({3, 1, 2}, 1), 5) << "one free step, three of the result, one filler that does not move";
    EXPECT_EQ(window(), (Symbols{3, 1, 2}));
    feed.play();
    feed.stop(Symbols{1, 1, 1}, 50);
    feed.forceStop();
    // Four steps, three for the result and one for the filler, are enough only if forceStop()
    // cancels the delay of 50.
    for (int i = 0; i < 4; ++i) step();
    EXPECT_EQ(window(), (Symbols{1, 1, 1}));
}

TEST_F(TurningReel, CompletesTallSymbolsBeforeItStops) {
    // symbols 2 and 3 are pieces of one picture and must appear together
    machine(*parseJson(R"({"height":[1,1,0,1],"appear":[[1,3,0,1]],"overlap":[[]],"next_symbol":[0,3,0,0]})"));
    for (int round = 0; round < 200; ++round) {
        fill();
        // Delays from 1 to 5 leave different amounts of room to complete a picture that has begun
        // before the result must enter.
        spinTo({1, 4, 1}, 1 + round % 5);
        EXPECT_EQ(window(), (Symbols{1, 4, 1}));
        EXPECT_NE(column.back(), 3) << "half a symbol under the window";
    }
}

TEST_F(TurningReel, StripsContinueIntoTheResult) {
    Symbols strip{1, 2, 3, 4, 5, 2, 6, 1, 3};
    feed.setStrip(strip);
    ReelStrip order(strip);
    for (int round = 0; round < 100; ++round) {
        fill();
        int at = round % int(strip.size());
        // Near the end of the nine symbols the result runs on from the start of the strip.
        Symbols result{order.at(at), order.at(at + 1), order.at(at + 2)};
        spinTo(result, 8 + round % 20);
        EXPECT_EQ(window(), result);
        // Checks the seam: the cell under the window came before the result and must still be a
        // neighbour that the strip allows.
        const auto& below = order.below(column[3]);
        EXPECT_NE(std::find(below.begin(), below.end(), column[4]), below.end());
    }
}

TEST_F(TurningReel, ImpossibleTablesDoNotHang) {
    // The only symbol has neither height nor weight, so no draw can succeed in the regular way.
    // The test passes by coming to an end.
    machine(*parseJson(R"({"height":[0],"appear":[[0]],"overlap":[[]]})"), 1);
    fill();
    spinTo({1, 1, 1}, 3);
}

}
