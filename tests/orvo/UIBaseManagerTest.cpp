/*
 * Checks how UIBaseManager places screens on layers, fits them to a display and starts or stops
 * their clips, along with the list helper unique_array. The layer tests follow a screen by its id
 * from creation to disposal; the clip test uses loose instances instead. All managers work on the
 * fixture's one stage, so changes to its view port carry over.
 */
#include "orvo/utils/unique_array.h"
#include "scene/Clip.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

struct UIBaseManagerTest : Ui {
    Ref<UIBaseManager> manager(int layers, ScaleMode mode = ScaleMode::noScale) {
        return make<UIBaseManager>(engine.stage(), UISetup{.layerCount = layers, .scaleMode = mode});
    }
};

// The list is changed in place: empty texts and null go, and the rest is sorted. Two objects with
// equal content are still two objects, so both stay.
TEST_F(UIBaseManagerTest, UniqueArray) {
    struct Case {
        const char* before;
        const char* after;
    } cases[] = {
        {R"(["b", "a", "b", "", null, "a"])", R"(["a","b"])"},
        {R"(["one"])", R"(["one"])"},
        {R"([""])", "[]"},
        {R"([{"x": 1}, "b", {"x": 1}])", R"([{"x":1},{"x":1},"b"])"},
    };
    for (const Case& each : cases) {
        Value list = json(each.before);
        unique_array(list);
        EXPECT_EQ(toJson(list), each.after) << each.before;
    }
}

// Layers count from 0, so 8 is invalid with eight layers. A "_layer" of 0 gives way to
// "displayLayer", while 2 wins over it.
TEST_F(UIBaseManagerTest, LayersAndTheirBounds) {
    struct Case {
        int layers;
        const char* layout;
        int layer;
        const char* error;
    } cases[] = {
        {8, R"({"displayLayer": 5})", 5, ""},
        {8, R"({"displayLayer": 8})", 0, "invalid display layer = 8"},
        {3, R"({"_layer": 3})", 0, "invalid display layer = 3"},
        {8, R"({"_layer": 0, "displayLayer": 4})", 4, ""},
        {8, R"({"_layer": 2, "displayLayer": 4})", 2, ""},
        {8, R"({"x": 1})", 0, ""},
        {8, R"({"juggler": true})", 0, "deprecated juggler property"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.layout);
        auto base = manager(each.layers);
        put("ui", each.layout);
        EXPECT_EQ(thrown([&] { base->createUI(1, "ui"); }), each.error);
        base->openUI(1);
        // An empty error text means that creation should succeed. After a failure, opening the
        // same id must leave it closed.
        EXPECT_EQ(base->isOpen(1), !*each.error);
        if (DisplayObject* ui = base->getUI(1)) EXPECT_EQ(ui->parent(), &base->layer(each.layer));
        base->disposeUI(1);
        EXPECT_EQ(base->getUI(1), nullptr);
    }
    auto base = manager(3);
    EXPECT_EQ(base->root().childCount(), 5u);
    EXPECT_EQ(&base->topLayer(), base->root().child(size_t(2)));
}

// The stage is 960 by 640, so 1920 by 1080 stretches it by 2 and 1.6875. Layer 0 evens this out to
// the larger factor with 2 / 1.6875 = 1.1851851 in y, and the last layer to the smaller one with
// 0.84375 in x. With autoScale the root is centred: 960 * (1 - 0.84375) / 2 = 75. showAll gives
// 960 * 1.6875 = 1620, leaving 150 on each side; noBorder gives 640 * 2 = 1280, cutting off 100 at
// top and bottom.
TEST_F(UIBaseManagerTest, ScalesToTheScreen) {
    struct Case {
        ScaleMode mode;
        Point screen;
        Point layer0, layer1; ///< expected scales; with autoScale the root's scale and position
        Rect viewPort;
    } cases[] = {
        {ScaleMode::scaleByLayer, {1920, 1080}, {1, 1.1851851f}, {0.84375f, 1}, {0, 0, 1920, 1080}},
        {ScaleMode::scaleByLayer, {1024, 768}, {1.125f, 1}, {1, 0.8888889f}, {0, 0, 1024, 768}},
        {ScaleMode::autoScale, {1920, 1080}, {0.84375f, 1}, {75, 0}, {0, 0, 1920, 1080}},
        {ScaleMode::autoScale, {1024, 768}, {1, 0.8888889f}, {0, 35.555556f}, {0, 0, 1024, 768}},
        {ScaleMode::showAll, {1920, 1080}, {1, 1}, {1, 1}, {150, 0, 1620, 1080}},
        {ScaleMode::noBorder, {1920, 1080}, {1, 1}, {1, 1}, {0, -100, 1920, 1280}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(fmt::format("mode {} {}", int(each.mode), each.screen.x));
        // The case before has changed the view port of the shared stage.
        engine.stage().setViewPort({0, 0, 960, 640});
        auto base = manager(8, each.mode);
        base->scaleToFitStage(each.screen);
        bool whole = each.mode == ScaleMode::autoScale;
        const DisplayObject& first = whole ? base->root() : base->layer(0);
        EXPECT_NEAR(first.scaleX(), each.layer0.x, 1e-5);
        EXPECT_NEAR(first.scaleY(), each.layer0.y, 1e-5);
        EXPECT_NEAR(whole ? base->root().x() : base->layer(7).scaleX(), each.layer1.x, 1e-4);
        EXPECT_NEAR(whole ? base->root().y() : base->layer(7).scaleY(), each.layer1.y, 1e-4);
        EXPECT_EQ(engine.stage().viewPort(), each.viewPort);
        if (each.mode == ScaleMode::scaleByLayer)
            EXPECT_NEAR(base->fullScale(), each.layer0.x / each.layer1.x, 1e-5);
    }
}

TEST_F(UIBaseManagerTest, ClipsMoveOnlyWithTheClipAction) {
    putAtlas("coins", {"a0", "a1"});
    put("ui",
        R"({"_child": {"name": "coin", "_class": "scene.display.Clip", "_textures": ["coins::a0", "coins::a1"]}})");
    auto base = manager(5);
    Ref<DisplayObject> root = base->createInstance("ui");
    auto* clip = look(root, "coin").handle<Clip>();
    base->startActionBuilder(*root);
    // Without the clip action the clip must stay off the scheduler.
    EXPECT_FALSE(engine.scheduler().has(clip));
    base->startActionBuilder(*root, {UIBaseManager::CLIP});
    EXPECT_TRUE(engine.scheduler().has(clip));
    base->closeInstance(*root);
    EXPECT_FALSE(engine.scheduler().has(clip));
    base->disposeInstance(root);
    // The reference keeps the object alive after disposal, so its state can still be read.
    EXPECT_TRUE(root->disposed());
}

}
