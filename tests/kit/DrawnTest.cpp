/*
 * Checks kit controls by the pixels they paint. Each test builds a small scene on the stage, runs
 * the engine for a moment, calls draw() and then compares single points through at(), which gives
 * colours as 0xRRGGBB. The order matters: at() can only show what the last draw() has painted.
 */
#include "tests/scene/Drawn.h"
#include "kit/controls/List.h"
#include "kit/controls/ScreenNavigator.h"
#include "kit/textures/ScaleTextures.h"

using namespace dunmire;
using namespace dunmire::kit;

class DrawnControls : public Drawn {};

TEST_F(DrawnControls, ListsClipTheirRows) {
    auto& list = stage().add<List>();
    list.setBackgroundSkin(make<Quad>(1, 1, 0x0000FF));
    list.setPaddingTop(10);
    list.setRendererFactory([] {
        auto row = make<DefaultListItemRenderer>();
        row->setSkin(Face::up, make<Quad>(100, 40, 0x00FF00));
        row->setSkin(Face::selected, make<Quad>(100, 40, 0xFF0000));
        return row;
    });
    list.setDataProvider(make<ListCollection>(Value::list({"", "", "", "", "", ""})));
    list.setPosition(50, 50);
    list.setSize(100, 90);
    list.setSelectedIndex(2);
    list.setVerticalScrollPosition(20);
    engine->turn(0);
    draw();
    // The list covers y 50 to 140, and its padding keeps rows below 60. Scrolled by 20, row i
    // starts at 50 + 10 - 20 + 40 * i, so the selected row 2 starts at 120 and is cut off at 140.
    // The points lie in pairs, one on either side of each edge.
    struct Case {
        int y;
        Color color;
    } cases[] = {{49, 0},         {51, 0x0000FF},  {59, 0x0000FF},  {61, 0x00FF00},
                 {119, 0x00FF00}, {121, 0xFF0000}, {139, 0xFF0000}, {141, 0}};
    for (auto [y, color] : cases) EXPECT_EQ(at(100, y), color) << y;
}

TEST_F(DrawnControls, RowsOutOfSightAreNotPaintedEvenIfTheyChange) {
    auto& list = stage().add<List>();
    list.setRendererFactory([] {
        auto row = make<DefaultListItemRenderer>();
        row->setSkin(Face::up, make<Quad>(100, 40, 0x00FF00));
        return row;
    });
    list.setDataProvider(make<ListCollection>(Value::list(std::vector<Value>(200, ""))));
    list.setSize(100, 80);
    auto layout = make<VerticalLayout>();
    layout->setUseVirtualLayout(false);
    list.setLayout(layout);
    list.validate();
    // Without a virtual layout all 200 rows exist. The second pass moves every skin back, so each
    // drawing follows a change in all rows, while only two rows of 40 fill the view.
    for (int position : {0, 100 * 40}) {
        for (int i = 0; i < 200; ++i) list.renderer(i)->child(0)->setX(float(position ? 0 : 1));
        list.setVerticalScrollPosition(float(position));
        engine->turn(0);
        draw();
        EXPECT_LT(engine->painter()->statistics().quads, 12);
        for (int y : {5, 75}) EXPECT_EQ(at(50, y), 0x00FF00) << position;
    }
}

TEST_F(DrawnControls, SkinsStretchOnlyTheirMiddle) {
    // a border of two pixels around a white centre
    Bitmap frame{8, 8, {}};
    for (int i = 0; i < 64; ++i) {
        bool edge = i % 8 < 2 || i % 8 > 5 || i / 8 < 2 || i / 8 > 5;
        frame.pixels.insert(frame.pixels.end(), {255, uint8_t(edge ? 0 : 255), uint8_t(edge ? 0 : 255), 255});
    }
    auto& button = stage().add<Button>();
    // Taken as fractions of 8 pixels, the middle starts at 4, so a corner keeps two red and two
    // white pixels: (1, 1) is red and (4, 4) already white.
    button.setSkin(Face::up,
                   skinFrom(make<Scale9Textures>(Texture::create(frame), Rect{0.5f, 0.5f, 0.1f, 0.1f})));
    button.setSize(100, 60);
    engine->turn(0);
    draw();
    for (auto [x, y, color] : {std::tuple{1, 1, 0xFF0000u},
                               {50, 1, 0xFF0000u},
                               {98, 58, 0xFF0000u},
                               {50, 30, 0xFFFFFFu},
                               {4, 4, 0xFFFFFFu},
                               {95, 55, 0xFFFFFFu}})
        EXPECT_EQ(at(x, y), color) << x << ' ' << y;
}

TEST_F(DrawnControls, ScreensFadeIntoEachOther) {
    auto& navigator = stage().add<ScreenNavigator>();
    navigator.addScreen("old", make<Quad>(480, 320, 0xFF0000));
    navigator.addScreen("new", make<Quad>(480, 320, 0x0000FF));
    navigator.setRootScreen("old");
    navigator.push("new", Transition::fadeIn(1));
    engine->advance(0.5);
    draw();
    // Halfway through a fade of one second both colours stand near 128.
    EXPECT_NEAR(int(at(100, 100) >> 16), 128, 6);
    EXPECT_NEAR(int(at(100, 100) & 255), 128, 6);
}
