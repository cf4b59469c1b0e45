// Measures the display engine under load:  scene_bench SCENE OBJECTS
// Runs one scene and prints: name, scene, objects, then milliseconds per frame (median), processor time of all
// threads, the worst frame, and processor time of the main thread.
//
//   s1  sprites that move and turn           s3  like s1 from two atlases, in runs of 50
//   s2  a tree of 1000 containers            s4  labels whose digits all change
//   s5  tweens, without drawing
#include "scene/Engine.h"
#include "scene/Shapes.h"
#include "scene/Text.h"

#include <ctime>

using namespace dunmire;

namespace {

constexpr int WIDTH = 960, HEIGHT = 640;

// Speeds and spin are changes per frame, not per second.
struct Mover {
    float x, y, speedX, speedY, degrees, spin;

    void step() {
        // Shifts by one span at most, which is enough for speeds of up to 2. With limits of 16 and
        // 944 the span is 928, so 945 becomes 17.
        auto wrapped = [](float at, float low, float high) {
            return at < low ? at + high - low : at >= high ? at - (high - low) : at;
        };
        x = wrapped(x + speedX, 16, 944);
        y = wrapped(y + speedY, 16, 624);
        degrees += spin;
    }
};

std::vector<Mover> movers(int count) {
    uint64_t seed = 1;
    // Starts from a fixed seed, so every run moves its objects in the same way. The seed stays
    // below 2^31, so the product fits into 64 bits.
    auto random = [&] {
        seed = seed * 16807 % 2147483647;
        return float(double(seed) / 2147483647.0);
    };
    std::vector<Mover> all(static_cast<size_t>(count));
    for (Mover& mover : all) {
        mover.x = 16 + 928 * random();
        mover.y = 16 + 608 * random();
        mover.speedX = 4 * random() - 2;
        mover.speedY = 4 * random() - 2;
        mover.degrees = 360 * random();
        mover.spin = 8 * random() - 4;
    }
    return all;
}

/// An atlas of 16 opaque cells in plain colours.
Bitmap atlasPicture(int which) {
    Bitmap bitmap{256, 256, {}};
    for (int y = 0; y < 256; ++y) {
        for (int x = 0; x < 256; ++x) {
            // Cells count along the rows, four in each: the pixel at x 100, y 70 belongs to cell
            // 5.
            int cell = y / 64 * 4 + x / 64;
            // Over the 16 cells red climbs from 90 to 240 and green falls from 250 to 70, so all
            // values fit into a byte. Blue tells the two atlases apart.
            for (int channel : {90 + cell * 10, 250 - cell * 12, which ? 60 : 220, 255})
                bitmap.pixels.push_back(uint8_t(channel));
        }
    }
    return bitmap;
}

// Serves as the condition of each scene's loop and measures from one call to the next. The first
// frames warm up and aren't counted.
class Clock {
public:
    Clock(std::string scene, int objects, int frames)
        : _scene(std::move(scene)), _objects(objects), _frames(frames) {}
    int frame() const { return _frame; }

    bool next() {
        double now = milliseconds(CLOCK_MONOTONIC);
        // A time is the distance from the previous call, so the first one is stored at the call
        // after the warm-up ends. By the last call there are exactly as many times as frames to
        // measure.
        if (++_frame > WARM_UP) _times.push_back(now - _last);
        _last = now;
        // Processor time starts at the same call as the first measured frame, so both cover the
        // same frames.
        if (_frame == WARM_UP) {
            _all = milliseconds(CLOCK_PROCESS_CPUTIME_ID);
            _main = milliseconds(CLOCK_THREAD_CPUTIME_ID);
        }
        if (_frame < WARM_UP + _frames) return true;
        double all = milliseconds(CLOCK_PROCESS_CPUTIME_ID) - _all,
               main = milliseconds(CLOCK_THREAD_CPUTIME_ID) - _main;
        std::sort(_times.begin(), _times.end());
        // The worst frame is the 99th percentile: of 600 sorted times it takes number 594, counted
        // from 0, and leaves out the five longest. With 60 or 15 frames it is the longest one.
        fmt::print("dunmire {} {} {:.3f} {:.3f} {:.3f} {:.3f}\n", _scene, _objects, _times[size_t(_frames / 2)],
                   all / _frames, _times[size_t(_frames * 99 / 100)], main / _frames);
        return false;
    }

private:
    static constexpr int WARM_UP = 5;
    static double milliseconds(clockid_t clock) {
        timespec time;
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    }
    std::string _scene;
    // Starts at -1, so that the first call of next() makes it frame 0.
    int _objects, _frames, _frame = -1;
    std::vector<double> _times;
    double _last = 0, _all = 0, _main = 0;
};

// Pi divided by 180, to turn degrees into radians.
constexpr float RADIANS = 0.0174532925f;

struct Place {
    float x, y, degrees, alpha;
};
/// Place of the container with number `index` among its 10 siblings.
Place placeOf(int level, int index, int frame) {
    // Indexed by level. The top level spreads its five columns over the stage, from x 136 to 824;
    // the deeper ones are centred on their parent, for example from -48 to 48.
    static constexpr float startX[] = {136, -48, -16}, stepX[] = {172, 24, 8}, startY[] = {160, -24, -8},
                           stepY[] = {320, 48, 16}, spin[] = {0.5f, -1, 1.5f};
    // A triangle wave between -8 and 8 that repeats every 32 frames; each sibling is three frames
    // ahead of the one before.
    auto swing = float(std::abs((frame + 3 * index) % 32 - 16) - 8);
    // Siblings stand in two rows of five. The swing moves them and also varies alpha between 0.8
    // and 1.
    return {startX[level] + stepX[level] * float(index % 5) + swing,
            startY[level] + stepY[level] * float(index / 5) + swing,
            spin[level] * float(frame) + 36 * float(index), 0.9f + 0.0125f * swing};
}

void sprites(Engine& engine, Clock clock, int count, bool tree, bool twoAtlases) {
    std::vector<Ref<Texture>> cells;
    for (int atlas = 0; atlas < 2; ++atlas) {
        auto picture = Texture::create(atlasPicture(atlas));
        // Cuts 8 by 8 pixels from the middle of each cell of 64, far from the neighbouring
        // colours.
        for (int cell = 0; cell < 16; ++cell)
            cells.push_back(picture->region({{float(cell % 4 * 64 + 28), float(cell / 4 * 64 + 28), 8, 8}}));
    }
    struct Container {
        Sprite* sprite;
        int level, index;
    };
    std::vector<Container> containers;
    std::vector<Image*> images;
    auto leaf = [&](Sprite& parent) {
        // The atlas changes after every 50 images. Number 53, for example, gets atlas 1 and cell 5
        // of it, which is entry 21 of the list.
        size_t i = images.size(), atlas = twoAtlases ? i / 50 % 2 : 0;
        auto& image = parent.add<Image>(cells[atlas * 16 + i % 16]);
        // Half the image's size, so it turns around its middle.
        image.setPivot(4, 4);
        image.setAlpha(0.8f);
        images.push_back(&image);
    };
    // The lambda gets itself as an argument, because it can't name itself while it is being
    // defined. Three levels make 10, 100 and 1000 containers, and each of the last thousand holds
    // ten images.
    auto grow = [&](auto& self, Sprite& parent, int level) -> void {
        for (int index = 0; index < 10; ++index) {
            if (level == 3) {
                leaf(parent);
            } else {
                auto& sprite = parent.add<Sprite>();
                containers.push_back({&sprite, level, index});
                self(self, sprite, level + 1);
            }
        }
    };
    if (tree)
        grow(grow, engine.stage(), 0);
    else
        for (int i = 0; i < count; ++i) leaf(engine.stage());

    auto all = movers(count);
    while (clock.next()) {
        for (auto [sprite, level, index] : containers) {
            Place place = placeOf(level, index, clock.frame());
            sprite->setPosition(place.x, place.y);
            sprite->setRotation(place.degrees * RADIANS);
            sprite->setAlpha(place.alpha);
        }
        // Goes by the number of movers. The tree has 10,000 images whatever the count, so there
        // the count must not exceed that; with fewer movers the remaining images stay where they
        // are.
        for (size_t i = 0; i < all.size(); ++i) {
            Mover& mover = all[i];
            mover.step();
            // In the tree the mover's place is taken from the middle of the stage and divided by
            // 24, which keeps an image within about 20 units of its container.
            if (tree)
                images[i]->setPosition((mover.x - 480) / 24, (mover.y - 320) / 24);
            else
                images[i]->setPosition(mover.x, mover.y);
            images[i]->setRotation(mover.degrees * RADIANS);
        }
        engine.turn(1.0 / 60);
    }
}

void labels(Engine& engine, Clock clock, int count) {
    std::vector<TextField*> all;
    for (int i = 0; i < count; ++i) {
        all.push_back(&engine.stage().add<TextField>(
            115.f, 20.f, "", TextFormat{.font = "DejaVu Sans", .size = 14, .color = 0xFFFFFF}));
        all.back()->setPosition(float(4 + 119 * (i % 8)), float(4 + 25 * (i / 8)));
    }
    while (clock.next()) {
        for (size_t i = 0; i < all.size(); ++i) {
            // The remainder keeps the number within twelve digits and the format fills up with
            // zeros, so all labels have the same length. Label 1 shows 001000000007 in frame 0.
            int64_t number = (clock.frame() * 123456789123 + int64_t(i) * 1000000007) % 1000000000000;
            all[i]->setText(fmt::format("{:012}", number));
        }
        engine.turn(1.0 / 60);
    }
}

void tweens(Engine& engine, Clock clock, int count) {
    auto all = movers(count);
    // The images are never added to the stage, so this list keeps them alive while the tweens use
    // plain pointers to them.
    std::vector<Ref<Image>> images;
    for (const Mover& mover : all) {
        images.push_back(make<Image>());
        images.back()->setX(mover.x);
        // Moves each image to its mirrored x. Eleven seconds outlast the 605 steps of a sixtieth
        // of a second, about 10.1 seconds, so no tween ends while it is measured.
        engine.scheduler().tween(images.back().get(), {{"x", 960 - mover.x}},
                                 {.seconds = 11, .ease = ease::out});
    }
    while (clock.next()) engine.scheduler().advance(1.0 / 60);
}

}

int main(int count, char** arguments) {
    if (count != 3) {
        fmt::print(stderr, "usage: scene_bench s1|s2|s3|s4|s5 OBJECTS\n");
        return 1;
    }
    std::string scene = arguments[1];
    int objects = std::atoi(arguments[2]);
    bool drawn = scene != "s5";
    // Without waiting for the display, a frame takes as long as its work and not as long as the
    // screen's refresh.
    auto platform = Platform::desktop({.width = WIDTH, .height = HEIGHT, .waitForDisplay = false});
    if (!platform) {
        fmt::print(stderr, "{}\n", platform.error());
        return 1;
    }
    Engine engine(*platform, WIDTH, HEIGHT);
    // Heavy scenes get fewer frames to keep the run short, and tweens without drawing get the
    // most.
    Clock clock(scene, objects, !drawn ? 600 : objects > 20000 ? 15 : 60);
    if (scene == "s4")
        labels(engine, clock, objects);
    else if (drawn)
        sprites(engine, clock, objects, scene == "s2", scene == "s3");
    else
        tweens(engine, clock, objects);
}
