/*
 * Runs the whole path from an HTTP server to a visible screen and back: a loading context fetches
 * the bundle, a context manager opens a screen from it, and then screen, atlas and bundle are
 * released in that order. Repeating this round shows whether memory or network requests grow. The
 * first rounds fill the caches, and the later ones are measured against them.
 */
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/resource/LocalCacheManager.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/sound/BaseSound.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/contexts/BundleLoaderContext.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Shapes.h"
#include "tests/orvo/content.h"
#include "tests/support/TestServer.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

using namespace dunmire;

namespace {

// It stores the progress and nothing else. Closing is left empty, so each round closes
// "loadingBar" through the context manager.
struct Loading : Context, ILoadingContext {
    double progressValue() const override { return value; }
    void setProgressValue(double progress) override { value = progress; }
    void closeLoadingContext() override {}
    double value = 0;
};

}

/// Loads a bundle over the network, builds its screens several times, and checks that no memory is left behind.
TEST(Smoke, ScreensOfABundleLeakNoMemory) {
    const std::map<std::string, std::string> content = smokeContent();
    // The server's handler refers to this counter and to the content, so both must be declared
    // before the server and outlive it. It is atomic because requests may be answered on another
    // thread.
    std::atomic<int> asked = 0;
    TestServer server(TestServer::Kind::plain, [&](TestServer::Peer& peer) {
        const std::string request = peer.readRequest();
        // "GET /" has five characters, and the path ends at a space or a query: "GET
        // /smoke.bundle?v=1 HTTP/1.1" gives "smoke.bundle".
        const std::string path = request.substr(5, request.find_first_of(" ?", 5) - 5);
        const auto file = content.find(path);
        ++asked;
        if (file == content.end())
            return (void)peer.write("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
        peer.write(fmt::format("HTTP/1.1 200 OK\r\nContent-Length: {}\r\nConnection: close\r\n\r\n",
                               file->second.size()));
        peer.write(file->second);
    });
    Bench bench;
    Engine engine(bench.platform);
    Runtime runtime(engine);
    ORVO::startup({.rootPath = server.address("http") + "/", .locale = "en"});
    ORVO::resourceManager().cacheManager = make<LocalCacheManager>(*bench.platform.files);
    auto contexts = make<ContextManager>(make<Quad>(960.f, 640.f));
    auto loading = make<BundleLoaderContext>(make<Loading>(), 0.3);
    contexts->addContext("loadingBar", loading);
    // Real network traffic needs real time, so the limit is taken from the steady clock and not
    // from a number of frames. The final call also accepts a condition that was met in the last
    // frame.
    auto until = [&](const std::function<bool()>& reached) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!reached() && std::chrono::steady_clock::now() < end) engine.turn(0.01);
        return reached();
    };

    auto round = [&](int number) {
        bool loaded = false, failed = false;
        auto complete = loading->listen("complete", [&](Event&) { loaded = true; });
        auto error = loading->listen("fatalError", [&](Event&) { failed = true; });
        contexts->open("loadingBar");
        loading->addLoadData("smoke", "smoke.bundle");
        loading->startLoadData();
        ASSERT_TRUE(until([&] { return loaded || failed; }));
        ASSERT_FALSE(failed);
        // These listeners refer to local variables of this round and must be gone before it
        // returns.
        loading->unlisten(complete);
        loading->unlisten(error);

        bool idle = false;
        auto done = contexts->listen("complete", [&](Event&) { idle = true; });
        contexts->addContext("screen", make<Context>("ui_smoke", "screen"));
        contexts->open("screen");
        ASSERT_TRUE(until([&] { return idle; }));
        auto* root = contexts->getContext<Context>("screen")->root();
        ASSERT_TRUE(root) << number;
        EXPECT_TRUE(root->child<Image>("picture") && root->child<Image>("picture")->texture());
        // Cleared before closing, so that the wait below needs a new "complete" and does not pass
        // on the one from opening.
        idle = false;
        contexts->close("screen");
        contexts->dispose("screen");
        contexts->close("loadingBar");
        ASSERT_TRUE(until([&] { return idle; }));
        contexts->unlisten(done);
        Assets::disposeTextureAtlas("smoke_atlas");
        ORVO::resourceManager().unload("smoke", true);
        // The next round must not start while the resource manager is still working.
        ASSERT_TRUE(until([&] { return !ORVO::resourceManager().isBusy(); }));
    };

    // the log may grow, so it is not counted
    auto log = setLogSink([](std::string_view type, std::string_view text) {
        if (type == LogType::ERROR) ADD_FAILURE() << text;
    });
    auto memoryAfter = [&](int rounds) {
        // A fatal assertion leaves just the round it is in, so the loop has to check for it as
        // well.
        for (int i = 0; i < rounds && !HasFatalFailure(); ++i) round(i);
        engine.advance(1);
#if __has_feature(address_sanitizer)
        return double(__sanitizer_get_current_allocated_bytes());
#else
        return 0.0; // memory is only counted with the address sanitizer
#endif
    };
    // Five rounds warm up the caches. The next 35 may add less than 4000 bytes, about 114 a round,
    // so even a small object left behind each time shows. Without the address sanitizer both
    // values are 0, and the number of requests is what remains tested.
    const double before = memoryAfter(5);
    const int asked5 = asked;
    const double after = memoryAfter(35);
    setLogSink(log);
    EXPECT_EQ(asked - asked5, 35) << "only the manifest comes over the network again";
    EXPECT_LT(after - before, 4000);
}
