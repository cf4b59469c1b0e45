/*
 * Runs a small program with a window, sound and a secure test server, and checks what it logs and
 * draws. Four sources report into one log: a tween, a script, an HTTP answer and a tapped button.
 * The loop turns the engine until the first three have reported, the tap adds the fourth, and a
 * screenshot shows where the coin has ended. The inner block matters for lifetime: scope and
 * engine are destroyed before the platform, the log and the server.
 */
#include "base/Scope.h"
#include "kit/controls/List.h"
#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Particles.h"
#include "tests/support/TestServer.h"

using namespace dunmire;

namespace {

Ref<Texture> plain(int size, uint8_t red, uint8_t green, uint8_t blue) {
    Bitmap bitmap{size, size, {}};
    for (int i = 0; i < size * size; ++i) bitmap.pixels.insert(bitmap.pixels.end(), {red, green, blue, 255});
    return Texture::create(std::move(bitmap));
}

/// Half a second of a low tone, as a WAV file.
std::string hum() {
    std::string file(
        "RIFF\x64\x1f\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\x40\x1f\0\0", 44);
    for (int i = 0; i < 4000; ++i) {
        // 0.35 radians a sample at 8000 samples a second is a tone of about 446 Hz. 4000 samples
        // of 2 bytes fill the 0x1f40 = 8000 bytes that the header announces.
        auto value = int16_t(8000 * std::sin(i * 0.35));
        file.append(reinterpret_cast<const char*>(&value), 2);
    }
    return file;
}

// The coroutine keeps references, so coin and log have to outlive it. Its entry comes after 0.1 +
// 0.2 = 0.3 seconds.
Script show(DisplayObject& coin, std::vector<std::string>& log) {
    co_await seconds(0.1);
    co_await tween(&coin, {{"rotation", 1}}, {.seconds = 0.2});
    log.push_back("script");
}

}

/// A small program that uses the whole engine. The sanitizers report what it leaves behind at its end.
TEST(Program, UsesTheWholeEngineWithoutLeaks) {
    TestServer server(TestServer::Kind::secure, [](TestServer::Peer& peer) {
        peer.readRequest();
        peer.write("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello");
    });
    std::vector<std::string> log;
    auto platform =
        Platform::desktop({.width = 480, .height = 320}, {.storage = testing::TempDir() + "program"});
    ASSERT_TRUE(platform) << platform.error();
    ASSERT_TRUE(platform->http->trust(server.certificateFile()));
    {
        Engine engine(*platform, 480, 320);
        Stage& stage = engine.stage();
        Scope scope(engine.scheduler());

        auto& coin = stage.add<Image>(plain(40, 255, 200, 0));
        auto& clip = stage.add<Clip>(std::vector{plain(40, 255, 0, 0), plain(40, 0, 255, 0)}, 4);
        stage.add<TextField>(200, 40, "Welcome", TextFormat{.size = 24, .color = 0xFFFFFF}).setPosition(140, 0);
        auto& button = stage.add<kit::Button>("Spin");
        auto& list = stage.add<kit::List>();
        auto& sparks = stage.add<ParticleSystem>(ParticleSystem::Config{.angleVariance = 180, .speed = 60},
                                                 plain(4, 255, 255, 255));
        clip.setPosition(0, 60);
        button.setPosition(200, 100);
        list.setPosition(350, 10);
        list.setSize(100, 100);
        list.setDataProvider(
            make<kit::ListCollection>(Value::list({"one", "two", "three", "four", "five", "six"})));
        sparks.setPosition(240, 240);
        sparks.start();

        scope.animate(clip);
        scope.animate(sparks);
        scope.tween(&coin, {{"x", 100}}, {.seconds = 0.4, .onComplete = [&] { log.push_back("tween"); }});
        scope.run(show(coin, log));
        scope.on(button, SceneEvent::TRIGGERED, [&](Event&) { log.push_back("button"); });
        std::string sound = hum();
        auto data = platform->sound->decode(std::as_bytes(std::span(sound)));
        ASSERT_TRUE(data) << data.error();
        auto channel = platform->sound->play(**data, {});
        // A failed request logs its error text, which the comparison below then prints.
        auto job = platform->http->send({.url = server.address("https")},
                                        [&](HttpAnswer& answer) { log.push_back(answer.body + answer.error); });

        // Waits for tween, script and answer, but for no more than 600 / 60 = 10 seconds of engine
        // time.
        for (int i = 0; i < 600 && log.size() < 3; ++i) engine.turn(1.0 / 60);
        EXPECT_TRUE(stage.tap(button));
        // The order in which the answer and the animations finish isn't fixed, so the log is
        // compared sorted.
        std::sort(log.begin(), log.end());
        EXPECT_EQ(log, (std::vector<std::string>{"button", "hello", "script", "tween"}));

        Bitmap picture = engine.screenshot();
        auto at = [&](int x, int y) { return &picture.pixels[size_t(y * picture.width + x) * 4]; };
        // The coin ends at x = 100, turned by 1 radian around its corner. This point is 5 left of
        // that corner and 25 below it; turned back, that is about (18, 18), inside the 40 x 40
        // square.
        EXPECT_EQ(at(95, 25)[0], 255) << "the coin has moved here";
        EXPECT_EQ(at(5, 5)[0], 0) << "and away from here";
        if (const char* folder = std::getenv("DUNMIRE_PICTURES")) {
            ASSERT_TRUE(platform->files->write(std::string(folder) + "/Program.png", *encodePng(picture)));
        }
    }
}
