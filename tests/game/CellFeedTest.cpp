// Tests which symbols enter at the top of a reel that has a belt of cells.
#include "base/Random.h"
#include "views/scene/display/slot/OneReel.h"

namespace dunmire {

/// For any result and any position, the reel stops at the result within a few cells.
TEST(CellFeedTest, AnyResultArrivesSoon) {
    // The belt has two cells above the window of three and two below it.
    constexpr int TOP = 2, WINDOW = 3, CELLS = 7;
    struct {
        int spacing;
        std::vector<int> result;
        bool isRegular = true;
    } cases[] = {{0, {3, 9, 5}},        {1, {3, 0, 5}},        {1, {0, 4, 0}},        {2, {0, 3, 0}},
                 {2, {7, 0, 0}},        {0, {0, 2, 0}, false}, {1, {1, 2, 3}, false}, {1, {0, 0, 8}, false},
                 {0, {0, 0, 0}, false}, {2, {4, 0, 5}, false}};
    for (const auto& [spacing, result, isRegular] : cases) {
        for (int before = 0; before < 4; ++before) {
            Random random(7);
            CellFeed feed(spacing, random);
            std::vector<int> cells;
            // The newest cell goes in at index 0 and the oldest falls off the end.
            auto advance = [&] {
                cells.insert(cells.begin(), feed.enter(cells));
                cells.resize(std::min<size_t>(cells.size(), CELLS));
            };
            // Up to three extra steps shift the spacing pattern, so stop() is met in different
            // phases of it.
            for (int i = 0; i < CELLS + before; ++i) advance();
            feed.play();
            feed.stop(result);
            int steps = 0;
            while (!feed.isDone() && steps < 20) advance(), ++steps;
            // The result has just entered at the top; two more steps carry it down into the
            // window.
            for (int i = 0; i < TOP; ++i) advance();
            EXPECT_EQ(std::vector(cells.begin() + TOP, cells.begin() + TOP + WINDOW), result)
                << "spacing " << spacing << " after " << before;
            // Three cells for the result and at most two gaps before it: with spacing 2, seven
            // steps.
            EXPECT_LE(steps, 3 + 2 * spacing);
            int blanks = 0;
            // An irregular result breaks the spacing itself, so its blanks are not counted.
            for (size_t i = 0; isRegular && i + 1 < cells.size(); ++i) {
                blanks = cells[i] == CellFeed::BLANK ? blanks + 1 : 0;
                EXPECT_LE(blanks, spacing);
            }
        }
    }
}

}
