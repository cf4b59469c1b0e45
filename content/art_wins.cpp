// Celebrations of wins. Atlas "win_ui", loaded with the bundle "main": the five shows of a big win, the
// jackpot's celebration, and the titles of features. Atlas "particles": particles of all celebrations.
#include "content/art.h"
#include "content/parts.h"

#include <cairo.h>
#include <cmath>
#include <fmt/format.h>
#include <functional>

namespace dunmire::content {

namespace {

using Points = std::vector<std::pair<double, double>>;
constexpr double PI = 3.14159265358979;

/// Random numbers from a fixed start value, so that pictures change only when their code changes.
struct Dice {
    // The whole memory of the dice. Each call moves it one step, so an added, removed or reordered
    // call changes all later numbers from the same dice, and with them the rest of the picture.
    uint32_t state;
    double operator()(double from, double to) {
        // The product wraps at 32 bits, which is well defined for unsigned numbers. The result
        // uses the upper 24 bits divided by 2^24, a fraction from 0 to just below 1, so `from` can
        // occur but `to` cannot.
        state = state * 1664525 + 1013904223;
        return from + (to - from) * (state >> 8) / double(1 << 24);
    }
};

/// Paints only on pixels that are not transparent.
void onto(Picture& picture, const std::function<void()>& paint) {
    // ATOP keeps the transparency that the picture already has and changes only its colours. The
    // usual operator must come back afterwards, because later drawing on the same picture would
    // otherwise be clipped too.
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_ATOP);
    paint();
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_OVER);
}

void disc(Picture& picture, double x, double y, double radius, const Gradient& gradient) {
    picture.ellipse({x - radius, y - radius, 2 * radius, 2 * radius}, gradient);
}

/// Makes a flat shape look solid: with an outline, light on the upper edges and shadow on the lower ones.
Picture solid(const Picture& shape, const Gradient& colour, uint32_t outline, double thickness, double depth) {
    // Only the transparency of `shape` matters here, as it serves as silhouette and mask; callers
    // can draw it in any colour. The outline grows outwards by `thickness`, so the shape needs
    // that much room to the picture's edge.
    const double width = shape.width(), height = shape.height();
    Picture picture(shape.width(), shape.height());
    const Picture edge = shape.silhouette({outline});
    // The outline is the union of 20 silhouettes, each shifted by `thickness` in a direction 18
    // degrees further on. The body, painted last, covers all but their rim. With a thickness of 0
    // there is no outline.
    for (int i = 0; i < 20 && thickness > 0; ++i) {
        const double angle = 2 * PI * i / 20;
        picture.picture(edge, {thickness * std::cos(angle), thickness * std::sin(angle), width, height});
    }
    Picture body = shape.silhouette({colour.top});
    onto(body, [&] { body.fill(colour); });
    // Cuts a copy of the shape, moved by `down`, out of the shape itself. What remains is a strip
    // along the edge that the copy moved away from: moved down by 22, it leaves 22 units at the
    // top. The strip is then blurred and clipped to the body, so that it fades inwards but never
    // spills over the outline.
    auto crescent = [&](Paint paint, double down) {
        Picture rim = shape.silhouette(paint);
        cairo_set_operator(rim.cairo(), CAIRO_OPERATOR_DEST_OUT);
        rim.picture(shape, {0, down, width, height});
        onto(body, [&] { body.picture(rim.blurred(depth * 0.3), {0, down * 0.3, width, height}); });
    };
    crescent({0x000000, 0.45}, -depth);
    crescent({0xFFFFFF, 0.75}, depth);
    picture.picture(body, picture.all());
    return picture;
}

/// A smooth stroke through three points.
Points curve(std::pair<double, double> a, std::pair<double, double> b, std::pair<double, double> c) {
    // A quadratic Bézier curve, as 25 points that include both ends. For heights 190, 92 and 170
    // the control point is 2 * 92 - 180 = 4, and halfway the curve is at 47.5 + 2 + 42.5 = 92, the
    // middle point.
    Points points;
    for (int i = 0; i <= 24; ++i) {
        const double t = i / 24.0, u = 1 - t, side = 2 * t * u;
        // compute the control point, so that the curve passes through b
        auto at = [&](double from, double through, double to) {
            return u * u * from + side * (2 * through - (from + to) / 2) + t * t * to;
        };
        points.emplace_back(at(a.first, b.first, c.first), at(a.second, b.second, c.second));
    }
    return points;
}

Picture word(std::string_view text, int width, int height, double size, const Gradient& fill,
             uint32_t outline) {
    Picture picture(width, height);
    // The margin is slightly wider than the outline: at size 150 it is 15 against 13.5.
    picture.text(text, picture.all().inset(size * 0.1),
                 {.size = size,
                  .fill = fill,
                  .outline = {outline},
                  .outlineWidth = size * 0.09,
                  .title = true,
                  .shadow = 0.9});
    return picture;
}

// --- the five shows

/// A glossy red splash with drops around it.
Picture splat(int size, int arms, uint32_t seed) {
    Dice dice{seed};
    Picture shape(size, size);
    const double middle = size / 2.0, body = size * 0.2;
    disc(shape, middle, middle, body, 0);
    for (int i = 0; i < arms; ++i) {
        // Each arm varies by at most 0.3 of a sector to either side, so neighbours stay at least
        // 0.4 of a sector apart and the arms never bunch up.
        const double angle = 2 * PI * (i + dice(-0.3, 0.3)) / arms, reach = dice(0.24, 0.4) * size;
        const double thickness = dice(0.05, 0.1) * size, c = std::cos(angle), s = std::sin(angle);
        disc(shape, middle + c * body * 0.8, middle + s * body * 0.8, thickness * 1.3, 0);
        shape.line({{middle, middle}, {middle + c * reach, middle + s * reach}}, thickness * 0.7, {0});
        disc(shape, middle + c * reach, middle + s * reach, thickness * dice(0.45, 0.8), 0);
        // The loose drop flies beyond the arm's end, but not out of the picture. At size 520 its
        // centre is at most 239.2 from the middle and its radius below 20.8, together less than
        // the 260 to the edge.
        const double far = std::min(reach + dice(1.3, 2.2) * thickness, size * 0.46);
        disc(shape, middle + c * far, middle + s * far, thickness * dice(0.2, 0.4), 0);
    }
    Picture picture = solid(shape, {0xFF3B55, 0xB00A2C}, 0x5A0416, size * 0.008, size * 0.02);
    // The reflections come after solid(), as its shading would otherwise be lost on them: solid()
    // keeps only the outline of what it gets, not its colours.
    disc(picture, middle - body * 0.35, middle - body * 0.45, body * 0.2, Paint{0xFFFFFF, 0.75});
    disc(picture, middle - body * 0.02, middle - body * 0.6, body * 0.08, Paint{0xFFFFFF, 0.75});
    return picture;
}

/// The whites of a pair of eyes, in which the irises move. 780 by 320 units.
Picture lids() {
    Picture shape(1560, 640);
    auto eye = [&](double x, double lean) {
        Points outline;
        for (int i = 0; i <= 64; ++i) {
            // `lean` tilts the eye by up to 46 at its corners. With 1 for the left eye and -1 for
            // the right one, both inner corners sink and the outer ones rise. The factor for the
            // upper half is 160 instead of 190, since negative sines point up.
            const double angle = 2 * PI * i / 64, c = std::cos(angle), s = std::sin(angle);
            // a flat upper edge, so that the eyes look up
            outline.emplace_back(x + 255 * c, 350 + (s < 0 ? 160 : 190) * s + lean * 46 * c);
        }
        shape.polygon(outline, 0xFFFFFF);
    };
    eye(359, 1);
    eye(1201, -1);
    Picture picture(1560, 640);
    picture.picture(shape.silhouette({0xFFC83A, 0.8}).blurred(26), picture.all());
    picture.picture(solid(shape, {0xFFFDE8, 0xF6C95A}, 0x2A0C48, 12, 26), picture.all());
    // heavy brows for a greedy look
    Picture brows(1560, 640);
    brows.line(curve({100, 190}, {330, 92}, {610, 170}), 56, {0});
    // The mirror image of the other brow: each x is 1560 minus its x there, so both must change
    // together.
    brows.line(curve({1460, 190}, {1230, 92}, {950, 170}), 56, {0});
    picture.picture(solid(brows, {0x8A3BD0, 0x3A1166}, 0x14042A, 8, 18), picture.all());
    return picture;
}

/// An iris. If `found` is set, its pupil is a coin, else a slit.
Picture iris(bool found) {
    Picture picture(200, 200);
    if (found) {
        picture.light(100, 100, 100, {0xFFE08A, 0.9});
        picture.picture(parts::coin(176), {12, 12, 176, 176});
        return picture;
    }
    disc(picture, 100, 100, 96, 0x14240A);
    disc(picture, 100, 100, 88, {0x9BE84A, 0x1E7A2A});
    // The rays start at radius 40, inside the tall pupil, which is painted later and hides their
    // inner ends above and below the centre.
    for (int i = 0; i < 40; ++i) {
        const double angle = 2 * PI * i / 40;
        picture.line({{100 + 40 * std::cos(angle), 100 + 40 * std::sin(angle)},
                      {100 + 82 * std::cos(angle), 100 + 82 * std::sin(angle)}},
                     3, {0xE8FFB0, 0.35});
    }
    picture.ellipse({72, 26, 56, 148}, 0x0A0612);
    disc(picture, 66, 62, 17, 0xFFFFFF);
    disc(picture, 128, 136, 8, Paint{0xFFFFFF, 0.7});
    return picture;
}

/// Fog. It is so soft that a small picture suffices.
Picture fog(uint32_t seed) {
    Dice dice{seed};
    Picture picture(480, 240);
    for (int i = 0; i < 60; ++i) {
        // Puffs shrink towards the sides, to about 0.6 of their size at x = 70, where the largest
        // has a radius of 50. With y between 90 and 150 and radii below 84, no puff reaches the
        // picture's edge, where a cut would show as a hard line.
        const double x = dice(70, 410), radius = dice(34, 84) * (1 - std::abs(x - 240) / 420);
        picture.light(x, dice(90, 150), radius, {i % 3 ? 0x8C74C0u : 0x5CA8A4u, dice(0.09, 0.22)});
    }
    return picture;
}

/// A grinning skull.
Picture skull() {
    Picture shape(840, 880);
    shape.ellipse({60, 30, 720, 620}, 0);
    shape.panel({210, 520, 420, 300}, 90, 0);
    shape.ellipse({110, 430, 200, 210}, 0);
    shape.ellipse({530, 430, 200, 210}, 0);
    Picture picture(840, 880);
    picture.picture(shape.silhouette({0x0A0214}).blurred(30), picture.all()); // a dark edge against the fog
    picture.picture(solid(shape, {0xFFFFFF, 0xB9A4E0}, 0x1A0833, 10, 46), picture.all());
    auto socket = [&](double x) {
        disc(picture, x, 385, 112, {0x1A0833, 0x3A1166});
        picture.light(x, 400, 100, {0x4AF0D0, 0.9});
        disc(picture, x, 395, 30, 0xE8FFF8);
    };
    socket(278);
    socket(562);
    picture.polygon({{420, 490}, {464, 580}, {420, 562}, {376, 580}}, {0x1A0833, 0x3A1166});
    // the grin
    picture.line(curve({250, 640}, {420, 706}, {590, 640}), 16, {0x1A0833});
    // The teeth follow the grin: the middle of the outer gaps is at y = 668, that of the central
    // one 34 lower.
    for (int i = 0; i < 7; ++i) {
        const double x = 288 + 44 * i, y = 668 + 34 * std::sin(PI * i / 6);
        picture.line({{x, y - 26}, {x, y + 34}}, 10, {0x1A0833});
    }
    return picture;
}

/// A lightning bolt over the full height of the picture.
Picture bolt(uint32_t seed) {
    constexpr int WIDTH = 320, HEIGHT = 900;
    Dice dice{seed};
    // Starts with one empty list, so that arms[0] exists as the trunk. Branches are appended
    // behind it, and strokes() tells them apart by this position.
    std::vector<Points> arms{{}};
    double x = WIDTH / 2.0;
    for (double y = 6; y < HEIGHT - 20; y += dice(34, 80)) {
        arms[0].emplace_back(x, y);
        // Branches start above y = 700 because their four steps of up to 46 can add 184, which
        // ends at 884, still within the height of 900.
        if (y > 150 && y < 700 && dice(0, 1) < 0.35) {
            Points branch{{x, y}};
            double bx = x, by = y, side = dice(0, 1) < 0.5 ? -1 : 1;
            for (int i = 0; i < 4; ++i)
                branch.emplace_back(bx = std::clamp(bx + side * dice(8, 38), 20.0, 300.0), by += dice(22, 46));
            arms.push_back(branch);
        }
        // The trunk keeps further from the sides than the branches, which may go to 20 and 300, so
        // a branch has room on either side.
        x = std::clamp(x + dice(-58, 58), 70.0, 250.0);
    }
    auto strokes = [&](Picture& picture, double thickness, Paint paint) {
        for (size_t i = 0; i < arms.size(); ++i) picture.line(arms[i], i ? thickness * 0.45 : thickness, paint);
    };
    Picture glow(WIDTH, HEIGHT), picture(WIDTH, HEIGHT);
    strokes(glow, 30, {0x7A5CFF});
    picture.picture(glow.blurred(12), picture.all());
    strokes(picture, 13, {0x9FD8FF});
    strokes(picture, 7, {0xFFFFFF});
    return picture;
}

/// A huge, open, green hand.
Picture hand() {
    constexpr int SIZE = 640;
    Picture shape(SIZE, SIZE);
    auto finger = [&](double fromX, double fromY, double toX, double toY, double thickness) {
        shape.line({{fromX, fromY}, {toX, toY}}, thickness, {0});
    };
    finger(214, 330, 142, 150, 84);
    finger(286, 300, 258, 84, 88);
    finger(364, 300, 384, 88, 86);
    finger(430, 340, 494, 164, 76);
    finger(200, 440, 84, 336, 88);
    shape.ellipse({160, 270, 320, 300}, 0);
    shape.panel({220, 500, 200, 160}, 40, 0);
    Picture picture = solid(shape, {0xB6F06A, 0x2E9A4A}, 0x0E2A14, 9, 22);
    // the lines of the palm
    for (const Points& line :
         {curve({206, 384}, {310, 346}, {424, 372}), curve({214, 440}, {316, 408}, {410, 446}),
          curve({250, 330}, {224, 420}, {262, 506})})
        picture.line(line, 9, {0x1E6A34, 0.6});
    // stitches, and a golden ring
    picture.line({{236, 556}, {404, 556}}, 8, {0x14401E});
    for (int i = 0; i < 6; ++i) picture.line({{252.0 + 28 * i, 540}, {252.0 + 28 * i, 572}}, 7, {0x14401E});
    // Painted over the finished hand, the ring is 100 wide on a finger of 86 and so stands out on
    // both sides, as if it went around.
    picture.panel({322, 196, 100, 36}, 16, house::gold());
    picture.star(374, 204, 26, 8, 0.72, {0xFFFFFF, 0x58B4FF});
    return picture;
}

// --- the jackpot's celebration

Picture ink(int frame, int frames) {
    // Each frame starts the same dice anew and draws equally often, so every arm keeps its
    // direction and proportions while only `grown` changes. Otherwise the blot would flicker
    // instead of spreading.
    Dice dice{77};
    Picture picture(600, 400);
    // Grows fast at first and then slows down: of 10 frames the first has 0.16 of the full size,
    // the fifth 0.71 and the last exactly 1.
    const double grown = std::sin(PI / 2 * (frame + 1) / frames);
    picture.ellipse({300 - 230 * grown, 200 - 140 * grown, 460 * grown, 280 * grown}, 0x12041F);
    for (int i = 0; i < 26; ++i) {
        const double angle = 2 * PI * (i + dice(-0.3, 0.3)) / 26, far = dice(0.92, 1.18) * grown,
                     thickness = dice(14, 44) * grown;
        const double x = 300 + 232 * far * std::cos(angle), y = 200 + 142 * far * std::sin(angle);
        picture.line({{300, 200}, {x, y}}, thickness, {0x12041F});
        disc(picture, x, y, thickness * dice(0.5, 0.8), 0x12041F);
    }
    return picture;
}

/// Clapping hands.
Picture clap(int frame) {
    Picture hands(240, 240);
    const double size = frame ? 190 : 164;
    hands.emoji("👏", {120 - size / 2, 124 - size / 2, size, size});
    return hands.turned(frame ? 8 : -8);
}

/// A watching face.
Picture watching(uint32_t colour) {
    Picture picture(120, 60);
    for (double x : {30, 90}) {
        picture.light(x, 30, 30, {colour, 0.8});
        picture.ellipse({x - 17, 13, 34, 34}, {0xFFFDE0, colour});
        picture.ellipse({x - 5, 16, 10, 28}, 0x0A0612);
    }
    return picture;
}

}

// The bundle "main" must already exist in `art.bundles`, since at() throws for an unknown name.
void drawWins(Art& art) {
    Atlas atlas;
    for (int kind = 1; kind <= 4; ++kind)
        atlas.add(fmt::format("bloody{}", kind), splat(520, 9 + kind, uint32_t(kind) * 7919));
    atlas.add("bloody5", splat(760, 16, 4242));
    atlas.add("lids", lids());
    atlas.add("iris", iris(false));
    atlas.add("iris_coin", iris(true));
    for (uint32_t i = 1; i <= 3; ++i) atlas.add(fmt::format("fog{}", i), fog(i * 31));
    atlas.add("skull", skull());
    for (uint32_t i = 1; i <= 4; ++i) atlas.add(fmt::format("bolt{}", i), bolt(i * 1237));
    atlas.add("hand", hand());
    Picture halo(300, 150); // a dark glow behind numbers, so that they are readable on any background
    // Squeezes the round light to half its height: the circle around (150, 150) becomes an ellipse
    // around (150, 75) that just fills the picture.
    cairo_scale(halo.cairo(), 1, 0.5);
    halo.light(150, 150, 150, {0x0A0214, 0.95});
    atlas.add("halo", std::move(halo));
    atlas.add("win", word("You Win!", 900, 230, 150, {0xFFF6C0, 0xFFB020}, 0x5A1A02));
    atlas.add("big_win", word("Big Win!", 1100, 330, 210, {0xFFFFFF, 0xFFC83A}, 0xA0141E));
    atlas.add("super_win", word("Super Win!", 1300, 330, 210, {0xFFFFFF, 0xE0A8FF}, 0x4A0F8A));
    atlas.add("jackpot", word("Jackpot!", 1300, 370, 240, {0xFFF6C0, 0xFF9A10}, 0x7A0420));
    atlas.add("bonus_label", word("Bonus Game!", 1200, 280, 180, {0xFFF6C0, 0xFFB020}, 0x3A1166));
    atlas.add("lucky_label", word("Lucky Spins!", 1200, 290, 180, {0xFFFFFF, 0x7AF0A0}, 0x0F5A2A));
    constexpr int INK = 10;
    for (int i = 0; i < INK; ++i) atlas.add(fmt::format("ink{:02}", i), ink(i, INK));
    for (int i = 0; i < 2; ++i) atlas.add(fmt::format("clap{}", i), clap(i));
    // darkens the edges of the screen; it is shown 180 times as large
    Picture vignette(8, 8);
    // One pixel at a time, darker with the distance from the centre at 3.5. The four central
    // pixels get about 0.2, while those on the border exceed 0.92 and are capped there.
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x)
            vignette.panel({double(x), double(y), 1, 1}, 0,
                           Paint{0x080110, std::min(0.92, std::hypot(x - 3.5, y - 3.5) / 3.6)});
    }
    atlas.add("vignette", std::move(vignette));
    atlas.add("watching1", watching(0xFFC83A));
    atlas.add("watching2", watching(0x7AF0A0));
    art.bundles.at("main").file("win_ui", std::string(Pack::LOAD_PATH) + "common/win_ui.ta",
                                atlas.pack("win_ui"));

    Atlas particles;
    Picture spark(64, 64);
    spark.light(32, 32, 32, {0xFFFFFF, 1});
    // The file must be written before the next step moves the picture into the atlas, where the
    // same spark is called "base".
    art.bundles.at("main").file("particle_img", std::string(Pack::LOAD_PATH) + "common/particle_img.png",
                                spark.png());
    particles.add("base", std::move(spark));
    Picture star(96, 96);
    star.light(48, 48, 40, {0xFFFFFF, 0.7});
    star.star(48, 48, 46, 4, 0.12, 0xFFFFFF);
    particles.add("star", std::move(star));
    particles.add("coin", parts::coin(96));
    art.bundles.at("main").file("particles", std::string(Pack::LOAD_PATH) + "common/particles.ta",
                                particles.pack("particles"));
}

}
