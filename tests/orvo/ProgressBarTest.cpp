/*
 * Checks how a progress bar turns its value into the size of a mask, and how fullscreen objects
 * adapt when the stage is resized. The bar is tested without a stage; the fullscreen objects need
 * a UI manager with scaled layers, which is set up first.
 */
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "orvo/scene/display/FullscreenContainer.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

using ProgressBarTest = Ui;

TEST_F(ProgressBarTest, ShowsTheShareOfItsValue) {
    // Below 1 the fill stops 5 short of the full length: 0.98 of 200 would be 196 but gives 195,
    // while exactly 1 gives 200. On a bar of length 3 that limit is negative, so the fill is 0.
    // Values are clamped to 0..1 and NAN counts as 0. A vertical bar fills from the bottom: 0.3 of
    // 100 starts at y = 70.
    struct Case {
        const char* mode;
        float width, height;
        double value;
        Rect fill;
        double stored;
    } cases[] = {
        {"horizontal", 200, 10, 0.5, {0, 0, 100, 10}, 0.5},
        {"horizontal", 200, 10, 0.98, {0, 0, 195, 10}, 0.98},
        {"horizontal", 200, 10, 0.975, {0, 0, 195, 10}, 0.975},
        {"horizontal", 200, 10, 1, {0, 0, 200, 10}, 1},
        {"horizontal", 200, 10, -0.2, {0, 0, 0, 10}, 0},
        {"horizontal", 200, 10, 1.7, {0, 0, 200, 10}, 1},
        {"horizontal", 200, 10, NAN, {0, 0, 0, 10}, 0},
        {"horizontal", 3, 10, 0.5, {0, 0, 0, 10}, 0.5},
        {"vertical", 10, 100, 0.3, {0, 70, 10, 30}, 0.3},
        {"vertical", 10, 100, 0.97, {0, 5, 10, 95}, 0.97},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(fmt::format("{} {}", each.mode, each.value));
        auto bar = make<ProgressBar>(make<Quad>(each.width, each.height));
        int changes = 0;
        bar->listen(SceneEvent::CHANGE, [&](Event& event) { changes += event.data() == Value(each.stored); });
        bar->setMode(each.mode);
        bar->setValue(each.value);
        // Setting the same value again must not send a second event. A bar starts at 0, so values
        // stored as 0 send none at all.
        bar->setValue(each.value);
        EXPECT_EQ(bar->value(), each.stored);
        EXPECT_EQ(changes, each.stored != 0);
        // The fill itself isn't resized; its mask carries the visible part.
        DisplayObject* fill = bar->child(size_t(0))->mask();
        EXPECT_NEAR(fill->y(), each.fill.y, 1e-3);
        EXPECT_NEAR(fill->ownBounds().width, each.fill.width, 1e-3);
        EXPECT_NEAR(fill->ownBounds().height, each.fill.height, 1e-3);
    }
}

TEST_F(ProgressBarTest, FullscreenObjectsFollowTheStageSize) {
    runtime.uiManager =
        make<UIManager>(engine.stage(), UISetup{.layerCount = 8, .scaleMode = ScaleMode::scaleByLayer});
    auto& quad = ui().topLayer().add<FullscreenQuad>(0xFFu);
    auto& container = ui().topLayer().add<FullscreenContainer>();
    container.add<Quad>(960.f, 640.f);
    for (Point screen : {Point{1920, 1080}, Point{1024, 768}, Point{960, 640}}) {
        // The new scale has to be in place before the event, since the objects adapt to it when
        // they hear RESIZE.
        ui().scaleToFitStage(screen);
        engine.stage().dispatch(SceneEvent::RESIZE);
        SCOPED_TRACE(screen.x);
        Rect covered = quad.bounds(nullptr), content = container.bounds(nullptr);
        EXPECT_NEAR(covered.x, 0, 0.01);
        EXPECT_NEAR(covered.y, 0, 0.01);
        // The quad may reach beyond the 960 x 640 area when the screen has other proportions, but
        // it must not leave a gap. The container's content has to stay centred at 480, 320
        // instead.
        EXPECT_GE(covered.right(), 959.99);
        EXPECT_GE(covered.bottom(), 639.99);
        EXPECT_NEAR(content.center().x, 480, 0.01);
        EXPECT_NEAR(content.center().y, 320, 0.01);
        EXPECT_FLOAT_EQ(container.scaleX(), ui().fullScale());
    }
    // The reference keeps the quad alive off the stage; a resize in that state merely has to run
    // through.
    Ref<DisplayObject> kept = quad.removeFromParent();
    engine.stage().dispatch(SceneEvent::RESIZE);
}

}
