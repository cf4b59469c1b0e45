/*
 * Checks that alerts appear one after another above the game, keep its input away and answer to a
 * button or a key. Input pushed to the window waits there until the engine's next turn, so each
 * step pushes, turns and then compares.
 */
#include "scene/Engine.h"
#include "scene/Shapes.h"

using namespace dunmire;

TEST(AlertBox, BlocksTheGameUntilAButtonIsPressed) {
    Platform platform = Platform::silent();
    Engine engine(platform);
    int pressed = -1, touched = 0;
    engine.stage().add<Quad>(960.f, 640.f).listen(SceneEvent::TOUCH, [&](Event&) { ++touched; });
    const auto click = [&](float x, float y) {
        platform.window->push({.kind = Input::Kind::down, .x = x, .y = y});
        platform.window->push({.kind = Input::Kind::up, .x = x, .y = y});
        engine.turn(0.01);
    };
    const auto show = [&](const std::string& title, int back = -1) {
        platform.alerts->show({.title = title,
                               .text = "Do you want to go?",
                               .buttons = {"Yes", "No"},
                               .onButton = [&](int button) { pressed = button; },
                               .back = back});
    };
    show("first");
    show("second");
    engine.turn(0.01);
    // The first child of the native stage is the alert, and its second child is the panel with the
    // buttons.
    auto* box = dynamic_cast<Sprite*>(engine.nativeStage().child(0));
    ASSERT_TRUE(box);
    Sprite& panel = *dynamic_cast<Sprite*>(box->child(1));
    // the alert stays above objects that are added later, and touches and keys don't reach the game
    engine.nativeStage().add<Quad>(960.f, 640.f);
    click(5, 5);
    platform.window->push({.kind = Input::Kind::back});
    engine.turn(0.01);
    EXPECT_EQ(touched, 0);
    // These alerts have no button for the back key, so it neither answers them nor leaves the
    // game.
    EXPECT_FALSE(platform.device->exiting());
    EXPECT_EQ(platform.alerts->current()->title, "first");

    EXPECT_TRUE(engine.nativeStage().tap(*panel.child("button1")));
    engine.turn(0.01);
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(platform.alerts->current()->title, "second");
    // Key 13 presses the first button.
    platform.window->push({.kind = Input::Kind::keyDown, .key = 13});
    engine.turn(0.01);
    EXPECT_EQ(pressed, 0);
    show("third", 1);
    engine.turn(0.01);
    platform.window->push({.kind = Input::Kind::back});
    engine.turn(0.01);
    EXPECT_EQ(pressed, 1);
    engine.nativeStage().removeAll();
    engine.turn(0.01);
    EXPECT_EQ(engine.nativeStage().childCount(), 0u);
    click(5, 5);
    // One click counts twice, once for down and once for up.
    EXPECT_EQ(touched, 2);
}
