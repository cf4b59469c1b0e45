#include "scene/Engine.h"

#include <chrono>

using namespace dunmire;

TEST(Engine, SmallFilesDoNotWaitForFrames) {
    Platform platform = Platform::silent();
    Engine engine(platform);
    const std::string file = platform.files->storage() + "/small";
    ASSERT_TRUE(platform.files->write(file, "x"));
    int loaded = 0, frames = 0;
    engine.listen(SceneEvent::RENDER, [&](Event&) { ++frames; });
    Ref<HttpJob> job;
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
    // the timers' clock neither loses nor doubles the time between the frames
    const double real =
        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    EXPECT_LE(timed, real);
    EXPECT_GT(timed, real / 3);
}
