/*
 * Runs the layouts without any controls: a table gives each layout a room and the expected
 * positions, and one loop builds plain rectangles, lets arrange() move them and compares the
 * result. arrange() writes x and y into the rectangles it gets and returns the size they take up
 * together.
 */
#include "kit/layout/TiledRowsLayout.h"

using namespace dunmire;
using namespace dunmire::kit;

namespace {

// Sets the properties by name, as text from outside would. A name that the layout doesn't know
// fails the test but doesn't stop it.
template <typename T>
Ref<Layout> layout(std::initializer_list<Value::Entry> properties) {
    auto layout = make<T>();
    for (const auto& [name, value] : properties) EXPECT_TRUE(setProperty(*layout, name, value)) << name;
    return layout;
}

}

TEST(Layouts, PlaceItemsByGapPaddingAndAlignment) {
    // As a room's width or height this means that the side has no limit.
    constexpr float free = -1;
    struct Case {
        const char* what;
        Ref<Layout> layout;
        Room room;
        std::vector<Point> places; ///< expected positions of items that are 10 and 30 wide in turn, and 20 high
        Room taken;
    } cases[] = {
        {"below each other",
         layout<VerticalLayout>({{"gap", 5}, {"paddingTop", 1}, {"paddingLeft", 2}}),
         {free, free},
         {{2, 1}, {2, 26}},
         {32, 46}},
        {"in the middle of a larger room",
         layout<VerticalLayout>({{"horizontalAlign", "center"}, {"verticalAlign", "middle"}}),
         {100, 100},
         {{45, 30}, {35, 50}},
         {30, 40}},
        {"beside each other, too wide for the room",
         layout<HorizontalLayout>({{"gap", 6}, {"verticalAlign", "bottom"}, {"horizontalAlign", "center"}}),
         {20, 50},
         {{0, 30}, {16, 30}},
         {46, 20}},
        {"tiles as many as fit",
         layout<TiledRowsLayout>({{"gap", 10}}),
         {100, free},
         {{10, 0}, {40, 0}, {10, 30}, {40, 30}},
         {70, 50}},
        {"tiles in columns that were asked for",
         layout<TiledRowsLayout>({{"requestedRowCount", 1}}),
         {free, free},
         {{10, 0}, {30, 0}, {70, 0}},
         {90, 20}},
        {"pages",
         layout<TiledRowsLayout>({{"paging", "horizontal"}}),
         {65, 25},
         {{10, 0}, {30, 0}, {75, 0}},
         {130, 20}},
        {"a room smaller than one tile",
         layout<TiledRowsLayout>({{"paging", "horizontal"}}),
         {5, 5},
         {{10, 0}, {30, 0}},
         {60, 20}},
        {"nothing", layout<TiledRowsLayout>({{"gap", 10}}), {100, 100}, {}, {0, 0}},
    };
    // In tiles, each cell is as large as the largest item, here 30 by 20, and a narrower item is
    // centred: (30 - 10) / 2 = 10. With a gap of 10, two columns take 70 of 100 and a third would
    // need 110. A page is as wide as the room, so the third item of "pages" lands at 65 + 10 = 75.
    for (const auto& c : cases) {
        std::vector<Rect> items;
        for (size_t i = 0; i < c.places.size(); ++i) items.push_back({0, 0, i % 2 ? 30.f : 10.f, 20});
        Room taken = c.layout->arrange(items, c.room);
        for (size_t i = 0; i < items.size(); ++i) {
            EXPECT_EQ(items[i].x, c.places[i].x) << c.what << ' ' << i;
            EXPECT_EQ(items[i].y, c.places[i].y) << c.what << ' ' << i;
        }
        EXPECT_EQ(taken.width, c.taken.width) << c.what;
        EXPECT_EQ(taken.height, c.taken.height) << c.what;
    }
}
