/*
 * Tests the engine's main loop on a silent platform: how network answers and timers fit between
 * frames, when the engine counts as calm, and whether a failing callback spares the others. Two
 * tests hand control to run(), which comes back once a callback has called exit() on the device.
 * The other two pass time themselves through advance() and turn(), so they don't depend on the
 * real clock.
 */
#include "scene/Engine.h"
#include "base/Log.h"
#include "tests/support/FakeHttp.h"

#include <chrono>
#include <stdexcept>

using namespace dunmire;

TEST(Engine, SeveralSmallFilesLoadWithinAFrame) {
    Platform platform = Platform::silent();
    Engine engine(platform);
    const std::string file = platform.files->storage() + "/small";
    ASSERT_TRUE(platform.files->write(file, "x"));
    int loaded = 0, frames = 0;
    engine.listen(SceneEvent::RENDER, [&](Event&) { ++frames; });
    Ref<HttpJob> job;
    // The answer starts a timer and the timer calls load again, so the 200 loads form one chain.
    // With fewer than 100 frames allowed, more than two links on average must fit into a frame.
    const std::function<void()> load = [&] {
        job = platform.http->send({.url = Files::url(file)}, [&](HttpAnswer&) {
            if (++loaded == 200) return platform.device->exit();
            engine.timers().after(0.01, load);
        });
    };
    load();
    const auto start = std::chrono::steady_clock::now();
    engine.run();
    const double timed = engine.timers().now();
    EXPECT_EQ(loaded, 200);
    EXPECT_LT(frames, 100);
    // the timers' clock neither loses nor counts twice the time between frames
    const double real =
        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    EXPECT_LE(timed, real);
    EXPECT_GT(timed, real / 3);
}

TEST(Engine, ASlowServerDoesNotDelayFrames) {
    Platform platform = Platform::silent();
    auto* http = new FakeHttp;
    http->hold = true;
    platform.http.reset(http);
    Engine engine(platform);
    auto job = http->send({.url = "https://game/"}, [](HttpAnswer&) {});
    int frames = 0;
    engine.listen(SceneEvent::RENDER, [&](Event&) {
        if (++frames == 20) platform.device->exit();
    });
    engine.run();
    EXPECT_LE(http->waits, 20) << "while no data comes, one check per frame is enough";
}

TEST(Engine, IsCalmAfterTenSecondsWithoutInput) {
    Platform platform = Platform::silent();
    Engine engine(platform);
    bool isLively = true;
    engine.isLively = [&] { return isLively; };
    engine.advance(11);
    EXPECT_FALSE(engine.isCalm()) << "isLively() returns true";
    isLively = false;
    // Although 20 seconds have passed by now, the engine isn't calm: the ten seconds count from
    // the last lively moment. Two more make 11.
    engine.advance(9);
    EXPECT_FALSE(engine.isCalm());
    engine.advance(2);
    EXPECT_TRUE(engine.isCalm());
    platform.window->push({.kind = Input::Kind::hover, .x = 5, .y = 5});
    engine.turn(0);
    EXPECT_FALSE(engine.isCalm());
}

TEST(Engine, AnExceptionInOneCallbackDoesNotStopTheOthers) {
    Platform platform = Platform::silent();
    Engine engine(platform);
    int errors = 0, ticks = 0, after = 0;
    // The sink refers to a local counter, so the former one must be put back before the test ends.
    auto before =
        setLogSink([&](std::string_view type, std::string_view) { errors += type == LogType::ERROR; });
    auto fail = [](auto&&...) { throw std::runtime_error("a fault of a screen"); };
    engine.timers().after(0, fail);
    engine.timers().after(0, [&] { ++after; });
    engine.scheduler().every(0, [&] {
        ++ticks;
        fail();
    });
    engine.scheduler().tween(0, 1, [](double) {}, {.onComplete = fail});
    engine.scheduler().after(0, [&] { ++after; });
    engine.nativeStage().listen(SceneEvent::FRAME, fail);
    engine.turn(0.1);
    engine.turn(0.1);
    setLogSink(before);
    EXPECT_EQ(after, 2);
    EXPECT_EQ(ticks, 2) << "a repeating call continues after an exception";
    // Over two turns: one from the timer, one from the tween, two from the repeating call and two
    // from the FRAME listener.
    EXPECT_EQ(errors, 6);
    EXPECT_EQ(engine.scheduler().size(), 1u);
}
