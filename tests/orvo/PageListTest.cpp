/*
 * Scrolls a list of three 200 x 100 pages sideways and checks after one frame where two background
 * quads stand. The pages take the quads in turn, so the first quad serves pages 0 and 2.
 */
#include "orvo/scene/ui/PageList.h"
#include "kit/layout/TiledRowsLayout.h"
#include "scene/Shapes.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

using PageListTest = Ui;

TEST_F(PageListTest, BackgroundsFollowTheirPages) {
    auto& list = engine.stage().add<PageList>();
    list.setSize(200, 100);
    auto layout = make<kit::TiledRowsLayout>();
    layout->setPaging("horizontal");
    list.setLayout(layout);
    list.setRendererFactory([] {
        auto row = make<kit::DefaultListItemRenderer>();
        row->setSize(200, 100);
        return row;
    });
    list.setDataProvider(make<kit::ListCollection>(json("[1, 2, 3]")));
    Ref<Quad> grounds[] = {make<Quad>(200.f, 100.f), make<Quad>(200.f, 100.f)};
    list.setPageBackground(Value::list({grounds[0], grounds[1]}));
    list.setPageProperties(json(R"({"x": 3, "y": 4})"));

    // At position 300, page 1 starts at 200 - 300 = -100 and page 2 at 400 - 300 = 100. The page
    // property x adds 3, which puts the second quad at -97 and the first at 103.
    struct Case {
        float position;
        float x[2]; ///< of the two backgrounds; less than -900 means hidden
    } cases[] = {
        {0, {3, -999}},
        {300, {103, -97}},
        {200, {-999, 3}},
        {400, {3, -999}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.position);
        list.setHorizontalScrollPosition(each.position);
        engine.turn(1.0 / 60);
        for (size_t i = 0; i < 2; ++i) {
            EXPECT_EQ(grounds[i]->visible(), each.x[i] > -900);
            if (grounds[i]->visible()) EXPECT_EQ(grounds[i]->x(), each.x[i]);
        }
        EXPECT_EQ(grounds[0]->y(), 4);
        EXPECT_LT(list.indexOf(grounds[1].get()), list.indexOf(grounds[0].get()));
    }

    // A background missing from the new value leaves the list undisposed; one still set is
    // disposed with the list.
    list.setPageBackground(Value::list({grounds[1]}));
    EXPECT_FALSE(grounds[0]->parent() || grounds[0]->disposed());
    list.dispose();
    EXPECT_TRUE(grounds[1]->disposed());
}

}
