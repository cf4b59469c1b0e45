// Measures how long a bundle of 40 atlases (30 MB) takes to load, and the longest frame during that time. A
// pause after each turn leaves half of every frame to the game.
#include "base/Json.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/Runtime.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Shapes.h"
#include "tests/support/zip.h"

#include <chrono>
#include <filesystem>
#include <thread>

using namespace dunmire;
using Clock = std::chrono::steady_clock;

// Milliseconds with fractions. The steady clock doesn't jump when the system time is changed.
static double since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

/// Noise that compresses about as well as painted symbols.
static std::string atlas(uint32_t seed) {
    constexpr int size = 1024;
    Bitmap bitmap{size, size, std::vector<uint8_t>(size_t(size) * size * 4, 255)};
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            uint8_t* pixel = &bitmap.pixels[size_t(y * size + x) * 4];
            // The unsigned product wraps around at 32 bits, so a seed gives the same picture in
            // every run.
            seed = seed * 1664525 + 1013904223;
            // The shifted product makes a smooth pattern that differs by channel. The top two bits
            // of the seed add noise of 0 to 3 to it.
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = uint8_t((x * y >> (6 + channel)) + (seed >> 30));
            // In the blocks of 128 whose column and row add up to a multiple of 4, alpha climbs
            // from 0 at the left edge to 254 at the right. The cast wraps at 256, so each such
            // block starts at 0 again.
            if ((x / 128 + y / 128) % 4 == 0) pixel[3] = uint8_t(x * 2);
        }
    }
    std::string xml = "<TextureAtlas>";
    // Eight regions in each of eight rows cover the whole picture; number 9, for example, lies at
    // x 128, y 128.
    for (int i = 0; i < 64; ++i)
        xml += fmt::format("<SubTexture name='{}' x='{}' y='{}' width='128' height='128'/>", i, i % 8 * 128,
                           i / 8 * 128);
    return zipped({{"atlas.xml", xml + "</TextureAtlas>"}, {"atlas.png", *encodePng(bitmap)}});
}

int main() {
    const std::string folder = std::filesystem::temp_directory_path() / "dunmire-loading";
    auto platform = Platform::desktop({.width = 960, .height = 640}, {.storage = folder, .package = folder});
    if (!platform) return fmt::print("{}\n", platform.error()), 1;
    size_t bytes = 0;
    Value manifest = Value::object();
    // Compressing is slow, so one atlas is made and written 40 times under different names.
    const std::string one = atlas(1);
    for (int i = 0; i < 40; ++i) {
        const std::string name = fmt::format("atlas{}", i);
        if (!platform->files->write(folder + "/" + name + ".ta", one)) return 1;
        manifest.set(name, name + ".ta");
        bytes += one.size();
    }
    if (!platform->files->write(folder + "/all.bundle", toJson(manifest))) return 1;
    {
        // The inner block ends the runtime and the engine before their folder is deleted.
        Engine engine(*platform);
        Runtime runtime(engine);
        ORVO::startup({.rootPath = "app:/"});
        bool loaded = false, shown = true;
        std::vector<double> frames;
        // Only the engine's turn counts as frame time. The sleep after it shows up in the totals
        // alone.
        auto turn = [&] {
            const auto start = Clock::now();
            engine.turn(1.0 / 60);
            frames.push_back(since(start));
            std::this_thread::sleep_for(std::chrono::milliseconds(8));
        };
        // Sorts the frames in place and clears them, so each report covers the turns since the
        // last one. At least one turn has to come before it.
        auto report = [&](const char* what, double total) {
            std::ranges::sort(frames);
            fmt::print("{}: {:.0f} ms, {} frames, median {:.1f} ms, longest {:.1f} ms\n", what, total,
                       frames.size(), frames[frames.size() / 2], frames.back());
            frames.clear();
        };
        // The first 20 turns are thrown away, so that the cost of starting up doesn't appear as
        // the longest frame.
        for (int i = 0; i < 20; ++i) turn();
        frames.clear();
        auto start = Clock::now();
        ORVO::resourceManager().load("all", "all.bundle")->listen("complete", [&](Event&) { loaded = true; });
        while (!loaded) turn();
        report(fmt::format("loading {:.0f} MB", double(bytes) / 1e6).c_str(), since(start));

        // draw a new atlas in every frame, because the first drawing uploads it
        start = Clock::now();
        for (int i = 0; i < 40 && shown; ++i) {
            Ref<Texture> texture = Assets::getTexture(fmt::format("atlas{}::5", i));
            shown = bool(texture);
            engine.stage().add<Image>(texture).setPosition(float(i * 20), 100);
            turn();
        }
        report("showing them", since(start));
    }
    std::filesystem::remove_all(folder);
}
