/*
 * Checks the display tree, from transforms and child order up to touches, clips and timers, with
 * an Engine on a silent platform. Listeners append short codes to a log string, and comparing the
 * whole string checks the order and number of events as well as their targets. Time moves on when
 * a test calls engine.advance() or engine.turn(). The Touches and Clips fixtures extend Tree with
 * a Scope, through which their listeners are attached.
 */
#include "base/Scope.h"
#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/PixelMask.h"
#include "scene/Sprite3D.h"

namespace dunmire {

/// An engine with a display tree, without a window.
class Tree : public testing::Test {
protected:
    // The order of these members matters: the engine is built from the platform, and stage refers
    // into the engine. Destruction runs the other way round.
    Platform platform = Platform::silent({.storage = testing::TempDir() + "tree"});
    Engine engine{platform};
    Stage& stage = engine.stage();

    // Joins the names from the lowest child to the topmost with nothing in between, so
    // one-character names keep the result unambiguous.
    static std::string names(const Sprite& sprite) {
        std::string all;
        for (const auto& child : sprite.children()) all += child->name();
        return all;
    }
    static Ref<Quad> named(const char* name) {
        auto quad = make<Quad>(10.f, 10.f);
        quad->setName(name);
        return quad;
    }
    static constexpr float PI = 3.14159265f;
};

TEST_F(Tree, SettingASizeScalesAndAnglesAreNormalized) {
    Quad quad(40, 20);
    // A new size becomes a scale of the quad's own size: 80 / 40 = 2 and 10 / 20 = 0.5.
    quad.setWidth(80);
    quad.setHeight(10);
    EXPECT_FLOAT_EQ(quad.scaleX(), 2);
    EXPECT_FLOAT_EQ(quad.scaleY(), 0.5f);
    // At scale 0 the current width is 0 and can't serve to derive a new scale. It has to come from
    // the unscaled width: 20 / 40 = 0.5.
    quad.setScale(0);
    quad.setWidth(20);
    EXPECT_FLOAT_EQ(quad.scaleX(), 0.5f) << "setting the width replaces a scale of 0";

    for (auto [written, kept] : std::initializer_list<std::pair<float, float>>{
             {1, 1}, {4, 4 - 2 * PI}, {-4, 2 * PI - 4}, {20 * PI + 1, 1}, {PI, PI}, {1e9f, 0}, {INFINITY, 0}}) {
        // Angles are kept between -PI and PI, so 4 becomes 4 - 2 * PI, about -2.28. For the last
        // two values just the range is checked: floats near 1e9 lie 64 apart, more than a whole
        // turn. Infinity must still give a finite angle, as a NaN would fail the comparison.
        quad.setRotation(written);
        EXPECT_LE(std::fabs(quad.rotation()), PI);
        if (written < 1e6f) EXPECT_NEAR(quad.rotation(), kept, 1e-5) << written;
    }
    // all angles, compared with the standard library's functions
    for (float angle = -PI; angle <= PI; angle += 0.01f) {
        quad.setRotation(angle);
        // The width check above left a horizontal scale of 0.5, which would halve the cosine; at
        // scale 1 the matrix holds the bare cosine and sine.
        quad.setScale(1);
        EXPECT_NEAR(quad.matrix().a, std::cos(angle), 2e-7) << angle;
        EXPECT_NEAR(quad.matrix().b, std::sin(angle), 2e-7) << angle;
    }
}

TEST_F(Tree, KeepsTheOrderOfItsChildren) {
    Sprite a, b;
    for (const char* name : {"1", "2", "3", "4"}) a.add(named(name));
    // The index counts after the child has been taken out: "234" with "1" put at index 2 gives
    // "2314".
    a.setIndex(a.child("1"), 2);
    EXPECT_EQ(names(a), "2314");
    a.setIndex(a.child("4"), 0);
    EXPECT_EQ(names(a), "4231");
    a.swap(a.child("4"), a.child("1"));
    EXPECT_EQ(names(a), "1234");
    // child(1) goes by index and finds "2", while child("1") goes by name. Inserting into b takes
    // the child away from a, and an index past the end, like 99, means the end.
    b.insert(99, a.child(1));
    b.insert(0, a.child("4"));
    EXPECT_EQ(names(a) + " " + names(b), "13 42");
    a.add(a.child("1"));
    EXPECT_EQ(names(a), "31") << "adding a child again puts it on top";
    // The returned reference keeps the object alive without a parent. Removing it a second time
    // finds nothing and gives an empty result.
    Ref<DisplayObject> out = a.remove(a.child("3"));
    EXPECT_FALSE(out->parent());
    EXPECT_FALSE(a.remove(out.get()));

    auto inner = make<Sprite>();
    b.add(inner);
    auto& deepest = inner->add<Sprite>();
    // b holds inner and inner holds deepest, so this would close a loop. The call is ignored and b
    // stays without a parent.
    deepest.add(Ref<DisplayObject>(&b));
    EXPECT_FALSE(b.parent()) << "an object can't be added to itself";
}

TEST_F(Tree, DispatchesWhenObjectsJoinOrLeaveTheStage) {
    std::string log;
    Scope scope(engine.scheduler());
    auto hear = [&](DisplayObject& object) {
        scope.on(object, SceneEvent::ADDED_TO_STAGE, [&](Event&) { log += '+' + object.name(); });
        scope.on(object, SceneEvent::REMOVED_FROM_STAGE, [&](Event&) { log += '-' + object.name(); });
    };
    auto box = make<Sprite>();
    box->setName("box");
    for (const char* name : {"a", "b"}) box->add(named(name));
    for (DisplayObject* object : {static_cast<DisplayObject*>(box.get()), box->child(0), box->child(1)})
        hear(*object);
    stage.add(box);
    box->removeFromParent();
    // A parent gets its event before its children, on leaving as well as on joining.
    EXPECT_EQ(log, "+box+a+b-box-a-b");

    // a listener removes objects that haven't got the event yet
    log.clear();
    // The box hears the event first and disposes its children at once. They no longer get the
    // added event, but they do get the removed one, because they had already joined the stage.
    scope.on(*box, SceneEvent::ADDED_TO_STAGE, [&](Event&) { box->disposeAll(); });
    stage.add(box);
    EXPECT_EQ(log, "+box-a-b");
    // Disposing also takes the box off the stage. The Ref still holds the object, so adding it
    // again can be tried below.
    box->dispose();
    EXPECT_EQ(log, "+box-a-b-box");
    EXPECT_EQ(stage.childCount(), 0u);
    stage.add(box);
    EXPECT_EQ(stage.childCount(), 0u) << "a disposed object can't be added";
}

TEST_F(Tree, ConvertsPointsAndBounds) {
    auto& box = stage.add<Sprite>();
    box.setPosition(100, 50);
    box.setScale(2);
    auto& quad = box.add<Quad>(10.f, 20.f);
    quad.setPosition(5, 5);
    quad.setRotation(PI / 2);
    // The quarter turn maps (0, 20) to (-20, 0), the quad's position moves that to (-15, 5), and
    // the box doubles it and adds (100, 50), which gives (70, 60).
    Point corner = quad.localToGlobal({0, 20});
    EXPECT_NEAR(corner.x, 100 + 2 * (5 - 20), 1e-4);
    EXPECT_NEAR(corner.y, 50 + 2 * 5, 1e-4);
    // The turn swaps the quad's sides, so 10 by 20 at scale 2 becomes 40 wide and 20 high.
    Rect bounds = quad.bounds(&stage);
    EXPECT_NEAR(bounds.x, 70, 1e-4);
    EXPECT_NEAR(bounds.width, 40, 1e-4);
    EXPECT_NEAR(bounds.height, 20, 1e-4);
    auto& other = stage.add<Sprite>();
    other.setX(-30);
    // Seen from a sprite at x = -30, the left edge is at 70 + 30 = 100.
    EXPECT_NEAR(quad.bounds(&other).x, 100, 1e-4);
    EXPECT_NEAR(box.width(), 40, 1e-4);
    // The turned quad now reaches from -20 to 0 and the new one from 0 to 30. Together that is 50
    // units, doubled by the box to 100.
    quad.setX(0);
    box.add<Quad>(30.f, 1.f);
    EXPECT_NEAR(box.width(), 100, 1e-4) << "stored bounds change when a child moves";
    box.disposeAll();
    EXPECT_EQ(box.width(), 0);
}

TEST_F(Tree, TurnedSpritesAreTouchedWhereTheyAreSeen) {
    auto& ground = stage.add<Sprite3D>();
    ground.setPosition(480, 400);
    // The turn about the x axis lays the ground flat, so the stone's y of -600 becomes distance
    // from the viewer rather than height on the screen.
    ground.setRotationX(-PI / 2);
    auto& stone = ground.add<Quad>(100.f, 100.f);
    stone.setPosition(-50, -600);
    EXPECT_LT(stone.localToGlobal({0, 0}).y, 400) << "distant objects are seen nearer to the centre";
    EXPECT_GT(stone.localToGlobal({0, 0}).y, 320);
    for (Point point : {Point{1, 1}, Point{50, 50}, Point{99, 10}}) {
        // globalToLocal() has to undo the perspective of localToGlobal(), so that a touch where a
        // point is seen also finds the stone.
        Point seen = stone.localToGlobal(point), found = stone.globalToLocal(seen);
        EXPECT_NEAR(found.x, point.x, 0.1);
        EXPECT_NEAR(found.y, point.y, 0.1);
        EXPECT_EQ(stage.hitTest(seen), &stone);
    }
    EXPECT_EQ(stage.hitTest({480, 500}), &stage);

    // the projection offset moves distant objects, but not those on the stage's plane
    auto& near = stage.add<Sprite3D>();
    // The turn moves the sprite's sides in depth, but its origin stays on the stage's plane, so
    // that point keeps x = 100 whatever the offset.
    near.setRotationY(0.5f);
    near.setPosition(100, 100);
    Point before = stone.localToGlobal({0, 0});
    stage.setProjectionOffset({100, 0});
    EXPECT_GT(stone.localToGlobal({0, 0}).x, before.x + 10);
    EXPECT_NEAR(near.localToGlobal({0, 0}).x, 100, 1e-3);
}

// --- touch

class Touches : public Tree {
protected:
    using Phase = TouchEvent::Phase;
    std::string log;
    // Declared after log, so it is destroyed before the string that its listeners write to, and
    // before the engine in the base class.
    Scope scope{engine.scheduler()};

    void hear(DisplayObject& object, std::string name) {
        scope.on(object, SceneEvent::TOUCH, [this, name](Event& event) {
            // The phase's number picks the letter, so the letters must stand in the order of the
            // values of TouchEvent::Phase.
            constexpr char phases[] = {'h', 'l', 'b', 'm', 'e'};
            log += name + phases[int(static_cast<TouchEvent&>(event).phase())] + ' ';
        });
    }
    // The log is cleared first, so the result holds just the events of this one touch. Different
    // pointer numbers are separate touches.
    std::string touch(Phase phase, Point point, int pointer = 0) {
        log.clear();
        stage.touch({phase, point, pointer});
        return log;
    }
    Quad& button(float x, std::string name) {
        auto& quad = stage.add<Quad>(50.f, 50.f);
        quad.setX(x);
        hear(quad, name);
        return quad;
    }
};

TEST_F(Touches, GoToTheObjectOnWhichTheyBegan) {
    button(0, "a");
    Quad& b = button(100, "b");
    hear(stage, "s");
    // The event goes to the quad first and then bubbles to the stage.
    EXPECT_EQ(touch(Phase::began, {10, 10}), "ab sb ");
    EXPECT_EQ(touch(Phase::began, {110, 10}, 1), "bb sb ");
    // The point lies on b, but pointer 0 began on a and keeps it as its target.
    EXPECT_EQ(touch(Phase::moved, {120, 10}), "am sm ");
    // Pointer 1 is still down on b, which this reference keeps alive. The end of that touch
    // reaches b and then the stage, though b no longer has a parent to bubble through.
    Ref<DisplayObject> kept = b.removeFromParent();
    EXPECT_EQ(touch(Phase::ended, {120, 10}, 1), "be se ")
        << "a listener on the stage gets the end of the touch";
    EXPECT_EQ(touch(Phase::ended, {120, 10}), "ae se ");
    EXPECT_EQ(touch(Phase::moved, {120, 10}), "");
    EXPECT_EQ(touch(Phase::began, {500, 500}), "sb ") << "a touch beside all objects goes to the stage";
}

TEST_F(Touches, PressAButtonJustBesideTheFinger) {
    button(0, "a").setUseHandCursor(true);
    Quad& b = button(60, "b");
    // b.x() - 60 is 0, so this is the right edge of a, 50. An object with the hand cursor is also
    // hit slightly beyond its edge: 56 counts, 59 doesn't.
    const float edge = b.x() - 60 + b.ownBounds().width;
    EXPECT_EQ(touch(Phase::began, {edge + 6, 10}), "ab ") << "just beside the button";
    EXPECT_EQ(touch(Phase::ended, {edge + 6, 10}), "ae ");
    EXPECT_EQ(touch(Phase::began, {edge + 9, 10}), "") << "too far from the button";
    // b now starts at 50, so the point 52 is on b and 2 units beside a. The object directly under
    // the finger wins over the wider reach of its neighbour. The touch at 59 is ended first so
    // that the next one is new.
    b.setX(edge);
    touch(Phase::ended, {edge + 9, 10});
    b.setUseHandCursor(true);
    EXPECT_EQ(touch(Phase::began, {edge + 2, 10}), "bb ") << "on another button";
}

TEST_F(Touches, TheMouseHoversOverAndLeavesObjects) {
    Quad &a = button(0, "a"), &b = button(50, "b");
    EXPECT_EQ(touch(Phase::hover, {10, 10}), "ah ");
    // The old object gets its leave before the new one gets its hover.
    EXPECT_EQ(touch(Phase::hover, {60, 10}), "al bh ");
    // b is under the mouse when it is disposed, and it gets no leave afterwards.
    b.dispose();
    EXPECT_EQ(touch(Phase::hover, {10, 10}), "ah ");
    // The mouse hasn't moved, but an object that can't be touched any more is left just as if it
    // had.
    a.setTouchable(false);
    EXPECT_EQ(touch(Phase::hover, {10, 10}), "al ");
}

TEST_F(Touches, ReachOnlyVisibleObjects) {
    auto& box = stage.add<Sprite>();
    auto& quad = box.add<Quad>(100.f, 100.f);
    auto reaches = [&](Point point) { return stage.hitTest(point) == &quad; };
    EXPECT_TRUE(reaches({50, 50}));

    auto mask = make<Shape>();
    mask->circle({50, 50}, 50);
    box.setMask(mask);
    EXPECT_TRUE(reaches({50, 50}));
    // (3, 3) is inside the quad but about 66 units from the circle's centre, beyond the radius of
    // 50. Inverting the mask swaps which of the two points is reached.
    EXPECT_FALSE(reaches({3, 3}));
    box.setMaskInverted(true);
    EXPECT_TRUE(reaches({3, 3}));
    EXPECT_FALSE(reaches({50, 50}));
    box.setMask({});
    EXPECT_TRUE(reaches({50, 50}));

    // At scale 0 the quad covers no area, and its matrix has no inverse to convert the point with.
    quad.setScale(0);
    EXPECT_FALSE(reaches({0, 0}));
    quad.setScale(1);
    box.setVisible(false);
    EXPECT_FALSE(reaches({50, 50}));
    box.setVisible(true);
    // An untouchable stage shuts off its descendants too, so a tap on the quad reports failure.
    stage.setTouchable(false);
    EXPECT_FALSE(stage.tap(quad));
}

TEST_F(Touches, AListenerCanDisposeTheTouchedObject) {
    // every object is disposed by its own listener, and the event still bubbles to the stage
    for (auto end : std::initializer_list<void (*)(Stage&)>{
             [](Stage& stage) { stage.disposeAll(); },
             [](Stage& stage) { stage.removeAll(); },
             [](Stage& stage) { stage.dispose(); },
         }) {
        auto& box = stage.add<Sprite>();
        auto& quad = box.add<Quad>(50.f, 50.f);
        scope.on(quad, SceneEvent::TOUCH, [&](Event&) { end(stage); });
        hear(box, "box");
        touch(Phase::hover, {10, 10});
        touch(Phase::began, {10, 10});
        touch(Phase::ended, {10, 10});
    }
}

TEST_F(Touches, AreConvertedFromWindowToStage) {
    // The view port starts at window x = 100, so 110 falls on a, while 10 lies to the left of the
    // game's stage. The quad on the native stage is placed in window coordinates and covers 0 to
    // 20 there.
    stage.setViewPort({100, 0, 480, 320});
    button(0, "a");
    auto& console = engine.nativeStage().add<Quad>(20.f, 20.f);
    hear(console, "c");
    auto input = [&](Input::Kind kind, float x, float y) {
        log.clear();
        // Input pushed to the window is handled during the engine's next turn.
        platform.window->push({.kind = kind, .x = x, .y = y});
        engine.turn(0.01);
        return log;
    };
    EXPECT_EQ(input(Input::Kind::down, 110, 10), "ab ");
    EXPECT_EQ(input(Input::Kind::move, 10, 10), "am ") << "the touch began on the game's stage and stays there";
    EXPECT_EQ(input(Input::Kind::up, 10, 10), "ae ");
    EXPECT_EQ(input(Input::Kind::down, 10, 10), "cb ");
    EXPECT_EQ(input(Input::Kind::up, 10, 10), "ce ");
    EXPECT_EQ(input(Input::Kind::hover, 110, 10), "ah ");
    EXPECT_EQ(input(Input::Kind::hover, 10, 10), "al ch ");
    // The position (0, 0) would still be on the console's quad, so it is the kind of input that
    // ends the hover, not the place.
    EXPECT_EQ(input(Input::Kind::leave, 0, 0), "cl ");
}

// --- clips

class Clips : public Tree {
protected:
    int completed = 0;
    Scope scope{engine.scheduler()};
    // The frames are 1 to 4 pixels wide, so the clip's width tells which one is shown. At 10
    // frames a second, one round takes 0.4 seconds.
    Ref<Clip> clip = [] {
        std::vector<Ref<Texture>> frames;
        for (int size = 1; size <= 4; ++size) frames.push_back(Texture::create({size, 1, {}}));
        return make<Clip>(std::move(frames), 10);
    }();
    void SetUp() override {
        scope.on(*clip, SceneEvent::COMPLETE, [this](Event&) { ++completed; });
        scope.animate(*clip);
    }
};

TEST_F(Clips, PlayPauseAndDispatchComplete) {
    engine.advance(0.31);
    EXPECT_EQ(clip->currentFrame(), 3);
    EXPECT_EQ(clip->width(), 4);
    // The clip has now run for 0.81 seconds, which passes the end of a round at 0.4 and at 0.8.
    engine.advance(0.5);
    EXPECT_EQ(completed, 2);
    // Without the loop, two seconds complete just one more round, and the clip stops on its last
    // frame.
    clip->setLoop(false);
    clip->setCurrentFrame(0);
    engine.advance(2);
    EXPECT_EQ(completed, 3);
    EXPECT_EQ(clip->currentFrame(), 3);
    EXPECT_FALSE(clip->playing());
    // Frame 1 starts at 0.1 seconds, and 0.15 more make 0.25, which is within frame 2.
    clip->setCurrentFrame(1);
    engine.advance(0.15);
    EXPECT_EQ(clip->currentFrame(), 2) << "the clip continues from an earlier frame";
    // stop() goes back to the first frame, and time no longer moves the clip.
    clip->stop();
    engine.advance(1);
    EXPECT_EQ(clip->currentFrame(), 0);

    // The stopped clip doesn't move by itself, so the change comes from the tween alone. Halfway
    // from 0 to 3 the value is 1.5, which shows frame 1.
    engine.scheduler().tween(clip.get(), {{"currentFrame", 3}}, {.seconds = 1});
    engine.advance(0.5);
    EXPECT_EQ(clip->currentFrame(), 1);
}

TEST_F(Clips, CanBeDisposedWhenComplete) {
    scope.on(*clip, SceneEvent::COMPLETE, [this](Event&) { clip->dispose(); });
    // Ten seconds would be 25 rounds, but the first one disposes the clip. It must also leave the
    // scheduler, which ends up empty.
    engine.advance(10);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(engine.scheduler().size(), 0u);
}

TEST_F(Tree, TimersRunWhileTheEngineIsStopped) {
    std::string log;
    Scope scope(engine.scheduler());
    scope.after(0.1, [&] { log += "scheduler "; });
    engine.timers().after(100, [&] { log += "timer "; });
    scope.on(stage, SceneEvent::FRAME, [&](Event&) { log += "frame "; });
    // While the engine is stopped, a turn runs the timers but neither the scheduler nor the frame
    // event. The scheduler's delay therefore starts to count with the turn after start(), where
    // its callback comes before the frame event.
    engine.stop();
    engine.turn(0.2);
    EXPECT_EQ(log, "timer ");
    engine.start();
    engine.turn(0.2);
    EXPECT_EQ(log, "timer scheduler frame ");
}

}
