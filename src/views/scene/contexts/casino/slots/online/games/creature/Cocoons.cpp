/*
 * Finds places for ten turned and scaled cocoons by trial and error. hangCocoons() draws a scale
 * and an angle, turned() computes the upright box for them, and move() shifts it until touches()
 * finds no conflict with those already placed. One budget of 1000 tries covers all ten; once it is
 * used up, the fixed arrangement replaces them.
 */
#include "views/scene/contexts/casino/slots/online/games/creature/Cocoons.h"

#include <cmath>
#include <numbers>

namespace dunmire {

namespace {

constexpr int COUNT = 10, TRIES = 1000;
constexpr float WIDTH = 101, HEIGHT = 132; // size of a cocoon
constexpr float LEFT = 45, TOP = 33;       // position of the cocoon in its clip

struct Preset {
    float x, y, scale, rotation;
};
// Here x and y are the corner of the zone, not the position of the clip, because they go through
// move().
constexpr Preset PRESET[COUNT] = {
    {519, 353, 0.813551922f, 0.602007520f},  {89, 10, 0.805750850f, 1.218864412f},
    {319, 170, 0.872094508f, -1.497030289f}, {10, 153, 0.873501782f, 1.018096648f},
    {250, 5, 0.838543136f, -3.016923577f},   {500, 51, 0.843619646f, 0.596160599f},
    {339, 325, 0.862899855f, -2.148081230f}, {390, 10, 0.838116267f, 2.976500131f},
    {201, 370, 0.910261814f, -1.450083764f}, {175, 227, 0.867980455f, -2.052458953f}};

/// A cocoon with this scale and rotation, at the origin.
Cocoon turned(float scale, float rotation) {
    // The offset of the cocoon in its clip is turned and scaled as well. Without that, the picture
    // would not lie in its zone.
    const float c = std::cos(rotation) * scale, s = std::sin(rotation) * scale;
    const Matrix turn{c, s, -s, c, 0, 0};
    return {.zone = turn.apply(Rect{0, 0, WIDTH, HEIGHT}),
            .scale = scale,
            .rotation = rotation,
            .position = turn.apply(Point{-LEFT, -TOP})};
}

/// Moves a cocoon so that the corner of its zone is at x, y.
void move(Cocoon& cocoon, float x, float y) {
    const float dx = x - cocoon.zone.x, dy = y - cocoon.zone.y;
    cocoon.zone.x += dx;
    cocoon.zone.y += dy;
    cocoon.position = {cocoon.position.x + dx, cocoon.position.y + dy};
}

// Tests the middle of the zone, then points one unit apart along its four edges.
bool touches(const Rect& zone, const Rect& other) {
    if (other.contains({zone.x + zone.width / 2, zone.y + zone.height / 2})) return true;
    for (float x = zone.x; x < zone.right(); ++x) {
        if (other.contains({x, zone.y}) || other.contains({x, zone.bottom()})) return true;
    }
    for (float y = zone.y; y < zone.bottom(); ++y) {
        if (other.contains({zone.x, y}) || other.contains({zone.right(), y})) return true;
    }
    return false;
}

}

std::vector<Cocoon> hangCocoons(Random& random) {
    std::vector<Cocoon> cocoons;
    auto below = [&](double size) { return float(std::trunc(size * random.next())); };
    int tries = 0;
    while (cocoons.size() < COUNT) {
        const float scale = float(0.8 + 0.2 * random.next());
        Cocoon cocoon = turned(scale, float(2 * std::numbers::pi * random.next()));
        // A retry draws only a new place; scale and angle stay.
        do {
            if (++tries > TRIES) {
                cocoons.clear();
                for (const Preset& preset : PRESET) {
                    cocoons.push_back(turned(preset.scale, preset.rotation));
                    move(cocoons.back(), preset.x, preset.y);
                }
                return cocoons;
            }
            // x goes from -50 to 599. Left of 200, y ends at 299 instead of 449, so the lower left
            // stays free of zone corners.
            const float x = below(650) - 50;
            move(cocoon, x, below(x < 200 ? 350 : 500) - 50);
        } while (std::ranges::any_of(cocoons, [&](const Cocoon& o) { return touches(cocoon.zone, o.zone); }));
        cocoons.push_back(cocoon);
    }
    return cocoons;
}

}
