/*
 * Creates display components from layout rows, lets engine time pass and compares their
 * properties, children, filters and frames with worked values. The first fixture replaces the
 * random source by a fixed number and registers two small textures; the second builds on it with
 * queues of steps and counts how often they complete. A test writes a row, puts the component on
 * the stage, starts it, advances the engine and looks. Expected values therefore follow from the
 * row's numbers, the fixed draw and the size of the textures.
 */
#include "SoundManager.h"
#include "base/Loose.h"
#include "orvo/scene/Assets.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Particles.h"
#include "tests/support/GameFixture.h"
#include "views/scene/display/actions/BaseAction.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/QueueAction.h"

#include <numbers>

namespace dunmire {

/// Components created from layouts. Random numbers are 0.5, unless a test sets others.
class Actions : public Game {
protected:
    // The generator reads this at each draw, so a test can change it between two steps. At 0.5 a
    // random range yields its middle.
    double draw = 0.5;

    void SetUp() override {
        Game::SetUp();
        app.runtime.random = Random([this] { return draw; });
        // 8 x 4 pixels of 4 bytes are the 128 zeros. The size matters, not the picture: it returns
        // in expected positions and widths.
        for (const char* name : {"dot", "dash"})
            Assets::push(name, Texture::create({.width = 8, .height = 4, .pixels = std::vector<uint8_t>(128)}));
    }
    /// Creates a component from the keys of a layout row; the class comes from the template parameter.
    template <typename T = BaseAction>
    T& show(const std::string& name, const std::string& keys = "") {
        // The keys are pasted in behind the class name as they stand, so a string that isn't empty
        // has to begin with a comma.
        put("ui", R"({"it": {"_class": "views.scene.display.actions.)" + name + "\"" + keys + "}}");
        auto made = Qel::uiManager()->createInstance<T>("ui", "it");
        engine.stage().add(made);
        return *made;
    }
    // The conversion to a number lets one table compare flags as well: a visible component counts
    // as 1, a hidden one as 0.
    static double get(Object& object, const char* property) { return toNumber(getProperty(object, property)); }
};

TEST_F(Actions, MoveByTheirParameters) {
    using std::numbers::pi;
    struct Case {
        const char *name, *keys, *property;
        // Seconds count from the start and must not fall, as the loop advances by the difference
        // between neighbours.
        std::vector<std::pair<double, double>> steps; ///< second -> expected value
    };
    // With draws of 0.5, half of a range is added. MobileAction begins at 50 + 20 / 2 = 60, stays
    // there for 2 / 2 = 1 second and then moves by 150 a second, which makes 135 at 1.5.
    // RotationAction turns by pi / 2 a second; at 2.5 that is 5/4 pi, which is reported as -3/4
    // pi.
    for (const Case& c : std::vector<Case>{
             {"RotationAction", "", "rotation", {{1, pi / 2}, {1.5, pi * 3 / 4}, {2.5, -pi * 3 / 4}}},
             {"RotationAction", R"(, "_isTurn": true, "_time": 2)", "rotation", {{2, -pi / 2}}},
             {"SwingAction",
              R"(, "_extent": 0.25, "_randomTime": 2)",
              "rotation",
              {{2, pi / 4}, {4, -pi / 4}, {6, pi / 4}}},
             {"ShakeAction", R"(, "_x": 10, "_hRange": 41)", "x", {{0, 10}, {1, 30}, {2, 30}}},
             {"BounceAction", R"(, "y": 300)", "y", {{0.5, 250}, {1, 200}, {1.5, 250}, {2, 300}, {3, 200}}},
             {"MarchAction",
              R"(, "_time": 1.5, "_delayTime": 1)",
              "scale",
              {{1, 1}, {1.5, 1.25}, {2, 1.5}, {2.6, 1}}},
             {"MarchAction", R"(, "_time": 0.1, "_delayTime": 1)", "alpha", {{1, 1}, {1.25, 0.5}, {1.6, 1}}},
             {"LightAction", R"(, "_alpha": [0.2, 0.6, 1])", "alpha", {{0, 0.2}, {1, 0.6}, {2, 1}, {3, 0.2}}},
             {"LightAction", R"(, "_baseAlpha": 0.8, "_range": 0.6)", "alpha", {{1, 0.5}, {2, 0.5}}},
             {"TwinklingAction", R"(, "_time": 1)", "visible", {{0, 0}, {1.01, 1}, {2.02, 0}}},
             {"MobileAction",
              R"(, "x": 50, "_moveX": 200, "_rangeX": 20, "_rangeDelay": 2)",
              "x",
              {{0, 60}, {1, 60}, {1.5, 135}, {1.96, 206}, {2.05, 60}}},
             {"MobileAction", R"(, "_baseScaleX": -1, "_rangeSize": 0.4)", "scaleX", {{0, -0.8}}},
             {"LoopMobileAction", R"(, "_texture": "dot")", "y", {{0, 0}, {0.5, 2}, {1.01, 0}}},
             {"LoopMobileAction", R"(, "_texture": "dot", "_type": "horizontal")", "x", {{0.5, 4}, {1.01, 0}}},
         }) {
        auto& component = show(c.name, c.keys);
        component.start();
        double now = 0;
        for (auto [second, value] : c.steps) {
            // exchange() returns the former second and stores the new one: for steps at 1 and 1.5
            // the engine advances by 1, then by 0.5.
            engine.advance(second - std::exchange(now, second));
            // Steps are taken in whole frames, so 4 percent of the value is allowed, but at least
            // 0.1: a value of 30 may be off by 1.2.
            EXPECT_NEAR(get(component, c.property), value, std::max(0.1, std::abs(value) * 0.04))
                << c.name << c.keys << " at " << second;
        }
        component.dispose();
        // One more short advance, so that the scheduler is counted after it has had a turn since
        // the disposal.
        engine.advance(0.1);
        EXPECT_EQ(engine.scheduler().size(), 0u) << c.name << " leaves something behind";
    }
}

TEST_F(Actions, ThePictureIsLoadedAtStartAndReleasedAtClose) {
    auto& component =
        show("BaseAction", R"(, "_textures": ["dot", "dash"], "_hAlign": "center", "_vAlign": "bottom",
        "_imageScale": 2, "_child": {"_class": "views.scene.display.actions.BaseAction", "name": "inner"})");
    EXPECT_FALSE(component.image());
    component.start();
    auto* clip = dynamic_cast<Clip*>(component.image());
    ASSERT_TRUE(clip);
    // Half of the width 8 and the whole height 4 are taken at scale 1. The scale of 2 then makes
    // the clip 16 wide without moving it.
    EXPECT_EQ(Point(clip->x(), clip->y()), (Point{-4, -4})) << "placed before it is scaled";
    EXPECT_EQ(clip->width(), 16);
    EXPECT_TRUE(component.child<BaseAction>("inner")->isStarted());
    component.stop();
    component.start();
    EXPECT_FALSE(engine.scheduler().has(clip)) << "only the first start plays it";
    component.close();
    EXPECT_FALSE(component.image());
    // After close() the picture is created again, so this counts as a first start and the clip
    // plays.
    component.start();
    EXPECT_TRUE(engine.scheduler().has(dynamic_cast<Clip*>(component.image())));
}

TEST_F(Actions, LightsFlashInTheirRhythm) {
    auto& flash = show("ColorLightAction", R"(, "_frequency": 3, "_time": 1, "_color": [])");
    flash.start();
    // Element 4 of the matrix is what is added to the red channel. A value of -1 stands for no
    // filter at all, which the string below shows as a dot.
    auto brightness = [&] {
        auto* filter = dynamic_cast<ColorMatrixFilter*>(flash.filter());
        return filter ? filter->matrix()[4] : -1;
    };
    std::string seen;
    for (int i = 0; i < 7; ++i) {
        seen += brightness() < 0 ? '.' : brightness() > 1 ? 'B' : 'n';
        // The first step is a little longer, so that the later looks fall 0.05 after the full
        // second and not on the moment of a change.
        engine.advance(i == 0 ? 1.05 : 1);
    }
    EXPECT_EQ(seen, ".BnnBB.");
    flash.stop();
    engine.advance(1.2);
    EXPECT_TRUE(flash.filter()) << "only close() ends it";
    flash.close();
    EXPECT_FALSE(flash.filter());

    auto& wash = show("ChangeColorAction", R"(, "_time": 2, "_color": [0, "0x0000FA"])");
    wash.start();
    // The index is cast so that it can't be taken for the overload that finds a child by name.
    auto* overlay = dynamic_cast<Quad*>(wash.child(size_t(0)));
    ASSERT_TRUE(overlay);
    engine.advance(2.5);
    // A fifth of 0xFA = 250 is 50, so two steps give 100 = 0x64. After 6.5 seconds six steps would
    // give 300, more than a channel holds, hence 0xFF below.
    EXPECT_EQ(overlay->color(), 0x000064u) << "two fifths, whatever time the layout gives";
    engine.advance(4);
    EXPECT_EQ(overlay->color(), 0x0000FFu) << "a step too far";
    wash.close();
    EXPECT_EQ(wash.childCount(), 0u);
}

TEST_F(Actions, ClipsPlayAtIntervals) {
    const std::string clip = R"(, "_child": {"_class": "scene.display.Clip", "name": "clip",
        "_textures": ["dot", "dash", "dot", "dash", "dot", "dash"], "fps": 6})";
    // The wait is 1 + 2 * 0.5 = 2 seconds. At 2.6 the clip has played 0.6 seconds at 6 frames a
    // second, which is frame 3; its six frames end at 3, so at 3.2 it is back at frame 0 and out
    // of the scheduler.
    auto& crow = show("lobby.LobbyCrowAction", R"(, "_delayTime": 1, "_range": 2)" + clip);
    auto frame = [](BaseAction& of) { return of.child<Clip>("clip")->currentFrame(); };
    crow.start();
    engine.advance(1.9);
    EXPECT_EQ(frame(crow), 0);
    engine.advance(0.7);
    EXPECT_EQ(frame(crow), 3);
    engine.advance(0.6);
    EXPECT_EQ(frame(crow), 0);
    EXPECT_FALSE(engine.scheduler().has(crow.child<Clip>("clip")));

    auto& jump = show("PlayClipAction", R"(, "_min": 1, "_max": 6)" + clip);
    draw = 0.99;
    jump.start();
    engine.advance(1.1);
    // 0.99 * (6 - 1) = 4.95 is cut to 4; with the smallest added it would be 5.
    EXPECT_EQ(frame(jump), 4) << "counted from frame 0 whatever the smallest is";
}

TEST_F(Actions, AGhostsTrailIsRemoved) {
    auto& ghost = show("GhostAction", R"(, "_texture": "dot")");
    ghost.start();
    engine.advance(3);
    EXPECT_GT(ghost.childCount(), 20u);
    // The stopped action adds no more copies, but those already there still have to go. One child
    // is left, not none.
    ghost.stop();
    engine.advance(0.6);
    EXPECT_EQ(ghost.childCount(), 1u);
}

TEST_F(Actions, ParticlesUseTheirConfiguration) {
    put("particle_config", R"x({"original": "<c><speed value='10'/><maxParticles value='50'/></c>",
        "fast": "<c><speed value='90'/></c>"})x");
    auto speed = [](ParticleAction& of) { return of.particle()->config().speed; };
    // An unknown base type falls back to "original". The row's own object then replaces the speed
    // of 10 by 50, while the maximum of 50 still comes from the original. The angle is drawn from
    // 0 to 2, so 0.5 gives 1.
    auto& usual = show<ParticleAction>("ParticleAction", R"(, "_baseType": "unknown", "_texture": "dot",
        "_configObject": {"speed": {"value": 50, "other": 1}}, "_action": ["emitAngle"],
        "_actionScope": {"emitAngle": [0, 2]})");
    usual.start();
    EXPECT_EQ(speed(usual), 50);
    EXPECT_EQ(usual.particle()->config().maximum, 50);
    EXPECT_NEAR(get(*usual.particle(), "emitAngle"), 1, 1e-5);
    // Changed after the start, so that the next draw shows: 0.25 of the range 0 to 2 is 0.5.
    draw = 0.25;
    engine.advance(1.1);
    EXPECT_NEAR(get(*usual.particle(), "emitAngle"), 0.5, 1e-5);
    usual.start();
    EXPECT_EQ(usual.childCount(), 1u) << "the old ones don't stay";
    usual.close();
    EXPECT_EQ(usual.childCount(), 0u);
    engine.advance(0.1);
    EXPECT_EQ(engine.scheduler().size(), 0u);

    auto& fast = show<ParticleAction>("ParticleAction", R"(, "_baseType": "fast", "_texture": "dot",
        "_randData": [{"id": "speed", "min": 1, "max": 5, "time": 1, "timeRange": 2}])");
    draw = 0.5;
    fast.start();
    EXPECT_EQ(speed(fast), 3);
    // The wait of 1 + 2 * 0.5 = 2 seconds was drawn before this change. So nothing happens at 1.9,
    // and at 2.1 the speed is drawn anew at the upper end, 5. The first draw, 1 + 4 * 0.5 = 3, had
    // replaced the 90 of "fast".
    draw = 1;
    engine.advance(1.9);
    EXPECT_EQ(speed(fast), 3);
    engine.advance(0.2);
    EXPECT_EQ(speed(fast), 5);
}

// --- queues

class Queues : public Actions {
protected:
    // Queues of one test share this count, so an earlier one has to be finished, stopped or
    // disposed of before the next run().
    int completed = 0;
    QueueAction& run(const std::string& steps, const std::string& keys = "") {
        auto& queue = show<QueueAction>("QueueAction", R"(, "queue": [)" + steps + "]" + keys);
        completed = 0;
        // Listening begins before the start, so that a queue whose steps take no time is counted
        // too.
        queue.listen(SceneEvent::COMPLETE, [this](Event&) { ++completed; });
        queue.start();
        return queue;
    }
};

TEST_F(Queues, StepsRunForTheirDuration) {
    struct Case {
        const char* step;
        // The last moment at which the step must still be running; 0.06 seconds later it must be
        // complete.
        double time;
        const char* property;
        double value;
    };
    // A key ending in R adds a random part: "xR": [10, 20] gives 15, so 100 becomes 115, and "xR":
    // 20 gives 10. For the tween with a delay, 1 second of delay and two runs of 1 second make 3.
    // Steps that can't do their work, such as one with an unknown child, complete at once and
    // change nothing.
    for (const Case& c : {
             Case{R"({"type": "alpha", "alpha": 0.25, "time": 1})", 1, "alpha", 0.25},
             Case{R"({"type": "alpha"})", 0, "alpha", 1},
             Case{R"({"type": 6, "time": 1, "timeR": 2})", 2, "alpha", 1},
             Case{R"({"type": "set", "x": 100, "xR": [10, 20]})", 0, "x", 115},
             Case{R"({"type": "set", "x": 100, "xR": 20, "other": 3})", 0, "x", 110},
             Case{R"({"type": "tween", "yR": 20, "time": 1, "timeR": 1})", 1.5, "y", 17},
             Case{R"({"type": "tween", "x": 10, "timeR": 2})", 1, "x", 10},
             Case{R"({"type": "tween", "x": 10, "time": 1, "delay": 1, "repeatCount": 2})", 3, "x", 10},
             Case{R"({"type": "tween", "x": 10, "time": 1, "skip": true})", 0, "x", 0},
             Case{R"({"type": "tween", "child": "nobody", "x": 10, "time": 1})", 0, "x", 0},
             Case{R"({"type": "tween", "childR": [], "x": 10, "time": 1})", 0, "x", 0},
             Case{R"({"type": "play"})", 0, "x", 0},
             Case{R"({"type": "sound", "play": "nothing", "delay": 2})", 0, "x", 0},
         }) {
        // The y of 7 shows that "yR" is added to the present value: 7 + 10 = 17.
        auto& queue = run(c.step, R"(, "y": 7)");
        engine.advance(c.time);
        EXPECT_EQ(completed, 0) << c.step << " too early";
        engine.advance(0.06);
        EXPECT_EQ(completed, 1) << c.step;
        EXPECT_FALSE(queue.isStarted());
        EXPECT_NEAR(get(queue, c.property), c.value, 0.5) << c.step;
        queue.start();
        engine.advance(1);
        EXPECT_EQ(completed, 1) << "a finished queue has nothing to do";
        queue.dispose();
    }
    // A queue without steps and without children has nothing that could complete it.
    run("");
    engine.advance(1);
    EXPECT_EQ(completed, 0);
    run(R"({"type": "dance"}, {"type": "set"})");
    engine.advance(1);
    EXPECT_EQ(completed, 0) << "an unknown step holds it";
}

TEST_F(Queues, AClipMovesOnlyDuringItsSteps) {
    auto& queue = run(R"({"type": "playAndStop", "frame": 2, "fps": 4}, {"type": "delay", "time": 1},
        {"type": "playBack"}, {"type": "play"})",
                      R"(, "_textures": ["dot", "dash", "dot", "dash", "dot"])");
    auto* clip = dynamic_cast<Clip*>(queue.image());
    std::string frames;
    for (int i = 0; i < 9; ++i) {
        // Looks at 0.3, 0.8 and so on up to 4.3 seconds. A frame lasts 0.25, so frames 0 to 2 take
        // until 0.75 and the delay holds frame 2 until 1.75. The way back through 2, 1 and 0 ends
        // at 2.5, and the last step runs from there to frame 4, where the clip stays.
        engine.advance(i == 0 ? 0.3 : 0.5);
        frames += char('0' + clip->currentFrame());
    }
    EXPECT_EQ(frames, "122201344") << "at 4 frames a second, which later steps keep";
}

TEST_F(Queues, EachLoopStartsFromTheSameValues) {
    auto& queue =
        run(R"({"type": "set", "xR": 20}, {"type": "delay", "time": 0.5})", R"(, "loop": true, "x": 5)");
    engine.advance(2);
    // 5 + 20 * 0.5 = 15 after each loop. If a loop began where the last one ended, x would grow to
    // 25 and 35.
    EXPECT_EQ(queue.x(), 15);
    EXPECT_EQ(completed, 3);
    queue.stop();
    engine.advance(2);
    EXPECT_EQ(completed, 3);

    run(R"({"type": "set", "x": 1})", R"(, "loop": true)");
    // One loop fits into a frame, which makes about 60 in a second. Without that pause between
    // loops, advance() would not return.
    engine.advance(1);
    EXPECT_NEAR(completed, 60, 3) << "steps that take no time leave the frame its turn";
}

TEST_F(Queues, AStoppedQueueRepeatsItsPresentStep) {
    auto& queue = run(R"({"type": "set", "x": 1}, {"type": "delay", "time": 1}, {"type": "set", "x": 2})");
    engine.advance(0.5);
    queue.stop();
    // Moved by hand to prove that the first step isn't run again: it would set x back to 1.
    queue.setX(7);
    queue.start();
    // 0.5 seconds before the stop and 0.8 after it are more than the delay of 1, yet only the time
    // since the new start counts; it is over at 1.1.
    engine.advance(0.8);
    EXPECT_EQ(queue.x(), 7) << "the wait begins anew";
    engine.advance(0.3);
    EXPECT_EQ(queue.x(), 2);
    EXPECT_EQ(completed, 1);
    // Unlike start(), this goes back to the first step, even in a queue that has finished.
    queue.restart();
    engine.advance(0.1);
    EXPECT_EQ(queue.x(), 1);
    // a listener of COMPLETE may restart the queue, or dispose of it
    auto again = queue.listen(SceneEvent::COMPLETE, [&](Event&) { queue.restart(); });
    engine.advance(5.5);
    EXPECT_GE(completed, 5);
    // Has to go before the next listener is added, or one would restart the queue that the other
    // disposes of.
    queue.unlisten(again);
    queue.listen(SceneEvent::COMPLETE, [&](Event&) { queue.dispose(); });
    engine.advance(2);
    EXPECT_EQ(engine.scheduler().size(), 0u);
}

TEST_F(Queues, AGroupCompletesAfterAllItsQueues) {
    // A queue without steps waits for as many reports as it has children, here two. The third
    // report comes after completion and must not complete it again.
    auto& queue = run("", R"(, "_child": [{"_class": "views.scene.display.actions.BaseAction", "name": "a"},
        {"_class": "views.scene.display.actions.BaseAction", "name": "b"}])");
    queue.child("a")->dispatch(SceneEvent::COMPLETE);
    EXPECT_EQ(completed, 0);
    queue.child("a")->dispatch(SceneEvent::COMPLETE);
    EXPECT_EQ(completed, 1) << "reports are counted, not who makes them";
    queue.child("b")->dispatch(SceneEvent::COMPLETE);
    EXPECT_EQ(completed, 1);
}

}
