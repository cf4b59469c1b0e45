// The halls of the lobby: their backgrounds ("online_hall" and others), pictures of the machines
// ("longicon1"), and the atlases "lobby_ui", "casino_lobby" and "quest_ui". All of them are in
// the lobby's bundle.
#include "content/art.h"
#include "content/parts.h"

#include <cairo.h>
#include <cmath>
#include <fmt/format.h>
#include <functional>

namespace dunmire::content {

namespace {

constexpr int WIDTH = 1280, HEIGHT = 720; ///< size of a background
// Size of the cabinet frame that rim() and covered() fill. The chain, the "soon" band and the
// "CLOSED" sign take only the width from it.
constexpr int TILE = 400, TILE_HEIGHT = 868;

/// Random numbers from a fixed start value, so that pictures change only when their code changes.
struct Dice {
    // Each draw advances this state, so a new draw in the middle of a picture shifts all the
    // values after it.
    uint32_t state;
    double operator()(double from, double to) {
        // Unsigned overflow is intended here: it keeps the state modulo 2^32.
        state = state * 1664525 + 1013904223;
        // The upper 24 bits divided by 2^24 give a part from 0 up to, but not including, 1. So
        // `to` is not reached, and size_t(dice(0, 5)) is a valid index into five entries. The
        // lowest 8 bits are dropped because they repeat soonest in such a generator.
        return from + (to - from) * (state >> 8) / double(1 << 24);
    }
};

// --- halls

struct Room {
    uint32_t wall, dark, light, velvet; ///< colours of the wall, its shadows, the lamps and the curtains
    // Colour at the front edge; carpet() darkens it toward the back wall. drawLobby() fills this
    // struct by position, so the order of the fields matters.
    uint32_t floor;
};

/// A niche in the wall with a lamp.
void arch(Picture& picture, double x, double width, const Room& room) {
    // For a width of 176 the radius is 88: the crown is at y = 96, the round part ends at 184, and
    // straight sides run down to 520. That is 8 below the carpet's upper edge, so the carpet hides
    // the feet.
    const double top = 96, bottom = 520, radius = width / 2;
    auto shape = [&](double inset, const Gradient& gradient) {
        const double across = radius - inset;
        // The outline starts at the right foot, follows the half circle from right to left and
        // ends at the left foot. An inset shrinks the radius but keeps the centre and the bottom,
        // so the rim has the same width around the arch and none below.
        std::vector<std::pair<double, double>> outline{{x + across, bottom}};
        for (int i = 0; i <= 40; ++i) {
            const double angle = 3.14159265 * i / 40;
            outline.emplace_back(x + across * std::cos(angle), top + radius - across * std::sin(angle));
        }
        outline.emplace_back(x - across, bottom);
        picture.polygon(outline, gradient);
    };
    // From the outside in, each shape covers the middle of the one before. What stays visible is a
    // bright rim 7 wide and a dark band 6 wide around the niche.
    shape(0, Gradient(lighter(room.light, 0.1), darker(room.light, 0.6)));
    shape(7, Gradient(darker(room.dark, 0.2), darker(room.dark, 0.5)));
    shape(13, Gradient(darker(room.wall, 0.05), darker(room.dark, 0.3)));
    picture.light(x, top + radius * 0.9, width * 0.62, {room.light, 0.5});
    picture.light(x, top + radius * 0.75, 34, {0xFFFFFF, 0.8});
}

/// A velvet curtain at the edge of the hall, tied with a golden cord.
void curtain(Picture& picture, bool left, const Room& room) {
    constexpr int FOLDS = 9, CORD = 470, FLOOR = 560;
    // width of the curtain at height y
    auto reach = [](double y) {
        // Distance from the cord, scaled separately above and below it. The curtain is 74 wide at
        // the cord and 224 at y = 0, but only about 96 at the floor, where 90 / 150 = 0.6 and the
        // spread is cut to 35 percent. The min() holds the width at 224 for y below 0.
        const double away = std::abs(y - CORD) / (y < CORD ? CORD : 150.0);
        return 74 + 150 * std::pow(std::min(1.0, away), 1.7) * (y < CORD ? 1 : 0.35);
    };
    // A part of 0 is the outer edge of the picture and 1 the curtain's inner edge, so the same
    // folds serve both sides, mirrored.
    auto place = [&](double part, double y) { return left ? reach(y) * part : WIDTH - reach(y) * part; };
    for (int i = 0; i < FOLDS; ++i) {
        auto strand = [&](double from, double to, const Gradient& gradient) {
            std::vector<std::pair<double, double>> outline;
            // Down along one edge and back up along the other gives a closed outline. Both loops
            // meet the same heights because the distance from -10 to 560 is 38 steps of 15; keep
            // it a multiple of the step when changing either.
            for (int y = -10; y <= FLOOR; y += 15) outline.emplace_back(place((i + from) / FOLDS, y), y);
            for (int y = FLOOR; y >= -10; y -= 15) outline.emplace_back(place((i + to) / FOLDS, y), y);
            picture.polygon(outline, gradient);
        };
        // Each fold reaches 5 percent into the next one, which is drawn over it, so no gap opens
        // between them.
        strand(0, 1.05, Gradient(darker(room.velvet, 0.4), darker(room.velvet, 0.6)));
        strand(0.2, 0.62, Gradient(Paint{lighter(room.velvet, 0.2), 0.8}, Paint{room.velvet, 0.35}));
    }
    // The cord begins 4 outside the picture so that its end can't be seen. The inner end is at x =
    // 74 on the left and 1206 on the right.
    const double edge = place(1, CORD), outer = left ? -4 : WIDTH + 4;
    picture.line({{outer, CORD - 16}, {edge, CORD + 6}}, 15, {0x5A2E06});
    picture.line({{outer, CORD - 18}, {edge, CORD + 4}}, 9, {house::GOLD});
    picture.ellipse({edge - 10, CORD - 4, 20, 20}, house::gold());
    picture.polygon(
        {{edge - 8, CORD + 12}, {edge + 8, CORD + 12}, {edge + 12, CORD + 56}, {edge - 12, CORD + 56}},
        house::gold());
}

/// A carpet that leads to the back wall, with light from the lamps.
void carpet(Picture& picture, const Room& room) {
    constexpr double TOP = 512;
    picture.panel({0, TOP, WIDTH, HEIGHT - TOP}, 0, Gradient(darker(room.floor, 0.55), room.floor));
    Picture pattern(WIDTH, HEIGHT);
    auto at = [](double across, double depth) {
        const double y = TOP + (HEIGHT - TOP) * depth;
        // Simple perspective: depth 0 is the back wall and 1 the front. An offset of 130 from the
        // middle shrinks to 45.5 at the back and grows to 162.5 at the front.
        return std::pair{WIDTH / 2.0 + across * (0.35 + 0.9 * depth), y};
    };
    for (int row = 0; row < 6; ++row) {
        // The power makes rows taller toward the front: the first covers about 12 of the carpet's
        // 208 units, the last about 53. The far edge of a row equals the near edge of the row
        // behind it.
        const double near = std::pow((row + 1) / 6.0, 1.6), far = std::pow(row / 6.0, 1.6),
                     middle = (near + far) / 2;
        for (int i = -9; i <= 9; ++i) {
            // Odd rows move by half the spacing of 130, so their diamonds sit between those of the
            // neighbouring rows.
            const double x = i * 130.0 + (row % 2 ? 65 : 0);
            pattern.polygon({at(x, far), at(x + 46, middle), at(x, near), at(x - 46, middle)},
                            Paint{room.light, 0.1 + 0.12 * near});
        }
    }
    picture.picture(pattern, picture.all());
    for (double x : {250.0, 640.0, 1030.0}) {
        Picture shine(WIDTH, HEIGHT);
        // The light is centred on the upper edge, so only its lower half is in the picture.
        // Squeezing the whole picture to 28 percent of its height turns that half circle into a
        // flat pool, 260 to each side but only about 73 deep.
        shine.light(x, 0, 260, {room.light, 0.4});
        picture.picture(shine, {0, 590, WIDTH, HEIGHT * 0.28});
    }
    // Drawn last, this strip from 507 to 514 covers the seam between wall and carpet.
    picture.panel({0, TOP - 5, WIDTH, 7}, 0, Gradient(lighter(room.light, 0.2), darker(room.light, 0.6)));
}

/// Blurred lights in the background.
void bokeh(Picture& picture, const Room& room, uint32_t seed) {
    Dice dice{seed};
    Picture lamps(WIDTH, HEIGHT);
    // The draw for the index runs from 0 to 5, so its upper limit must change with the number of
    // colours.
    const uint32_t colors[] = {room.light, 0xFFE9A8, 0xFF7AC8, 0x6FE3FF, room.velvet};
    for (int i = 0; i < 70; ++i) {
        // Centres stay above y = 505, but a radius of up to 15 can reach past the carpet's edge at
        // 512. interior() draws the carpet afterwards and covers that part.
        const double radius = dice(3, 15), x = dice(0, WIDTH), y = dice(250, 505);
        const uint32_t color = colors[size_t(dice(0, 5))];
        lamps.ellipse({x - radius, y - radius, 2 * radius, 2 * radius}, Paint{color, dice(0.08, 0.34)});
    }
    // The lamps have their own layer so that the blur leaves the wall and its niches sharp.
    picture.picture(lamps.blurred(1), picture.all());
}

/// The chandelier above the hall's name.
void bulbs(Picture& picture, const Room& room) {
    for (int i = 0; i <= 44; ++i) {
        // 45 bulbs run from edge to edge, about 29 apart, on three full waves. Their height swings
        // by 13 around y = 72, from 59 to 85.
        const double part = i / 44.0, x = part * WIDTH,
                     y = 64 + 26 * std::sin(part * 3 * 3.14159265 * 2) * 0.5 + 8;
        picture.light(x, y, 16, {room.light, 0.55});
        picture.ellipse({x - 4, y - 4, 8, 8}, Gradient(0xFFFFFF, 0xFFE08A));
    }
}

// Paints a hall from back to front, and the order matters: the carpet hides the feet of the niches
// and the lowest lamps, the curtains cover the ends of carpet and bulbs, and the dark gradient
// comes last to dim everything near the top. The seed places the blurred lights, so halls with
// different seeds differ in more than colour.
Picture interior(const Room& room, uint32_t seed) {
    Picture picture(WIDTH, HEIGHT);
    picture.fill(Gradient(room.wall, room.dark));
    picture.light(WIDTH / 2.0, 250, 720, {room.light, 0.28});
    for (double x : {160.0, 400.0, 640.0, 880.0, 1120.0}) arch(picture, x, 176, room);
    bokeh(picture, room, seed);
    carpet(picture, room);
    bulbs(picture, room);
    curtain(picture, true, room);
    curtain(picture, false, room);
    picture.panel({0, 0, WIDTH, 150}, 0, Gradient(Paint{0x05010B, 0.75}, Paint{0x05010B, 0}));
    return picture;
}

/// The background of the quest hall: a road at night.
Picture road() {
    Picture picture(WIDTH, HEIGHT);
    picture.fill(Gradient(0x1A1150, 0x3A2A7A));
    Dice dice{77};
    for (int i = 0; i < 130; ++i)
        picture.light(dice(0, WIDTH), dice(0, 380), dice(1, 4), {0xFFFFFF, dice(0.3, 0.9)});
    picture.light(1010, 130, 250, {0xBFD0FF, 0.45});
    picture.ellipse({950, 70, 120, 120}, Gradient(0xFFFDF0, 0xC8D0F0));
    // Craters of the moon. Nothing clips them, so each must stay inside the disc of radius 60
    // around (1010, 130).
    for (const auto& [x, y, r] : {std::array{980.0, 100.0, 12.0}, {1025.0, 138.0, 17.0}, {992.0, 152.0, 8.0}})
        picture.ellipse({x - r, y - r, 2 * r, 2 * r}, Paint{0x9AA4CC, 0.45});
    struct Row {
        double y, size, shade;
        const char* things[4];
    };
    // Rows go from far to near. Each stands lower, is smaller and darker than the one before, and
    // covers its base.
    for (const auto& [y, size, shade, things] :
         {Row{400, 200, 0.0, {"⛰️", "🏔️", "⛰️", "🗻"}}, Row{455, 150, 0.3, {"🏰", "🌲", "🌲", "🌳"}},
          Row{520, 120, 0.55, {"🌲", "🌲", "🌳", "🌲"}}}) {
        Picture scenery(WIDTH, HEIGHT);
        // The step is 0.62 of the size while the narrowest thing is 0.75 of it, so neighbours
        // overlap: in the first row, 124 apart and at least 150 wide.
        for (double x = -60; x < WIDTH; x += size * 0.62) {
            const double own = size * dice(0.75, 1.2);
            // 14 percent of the height lies below the ground line, so things stand in the ground
            // and don't hover over it.
            scenery.emoji(things[size_t(dice(0, 4))], {x, y - own * 0.86, own, own});
        }
        const uint32_t color = darker(0x2E2368, shade);
        scenery.panel({0, y, WIDTH, HEIGHT - y}, 0, color);
        // The silhouette replaces the colours of the emoji with that of the ground, which joins
        // the things and the panel below them into one dark shape.
        picture.picture(scenery.silhouette({color}), picture.all());
        picture.light(WIDTH / 2.0, y + 20, 640, {0x8F7AE0, 0.12});
    }
    // the road's edges
    std::vector<std::pair<double, double>> left, right;
    for (int i = 0; i <= 60; ++i) {
        // The upper edge lies 28 above this wave and the lower edge 30 below, so the road is 58
        // wide everywhere. The lanterns repeat the formula further down; change both together.
        const double x = WIDTH * i / 60.0, y = 566 + 22 * std::sin(i * 0.21);
        left.emplace_back(x, y - 28);
        right.emplace_back(x, y + 30);
    }
    std::vector<std::pair<double, double>> way = left;
    // The lower edge is added backwards, from right to left. In its original order the outline
    // would cross itself.
    way.insert(way.end(), right.rbegin(), right.rend());
    picture.polygon(way, Gradient(0x8A6A3C, 0x4A3418));
    picture.line(left, 5, {0xE0B060, 0.7});
    picture.line(right, 5, {0x1A1008, 0.8});
    for (int i = 0; i < 14; ++i) {
        // x / WIDTH * 60 turns the position back into the index used for the edges, and 538 is 566
        // - 28, so the lanterns follow the upper edge. In the middle, x = 640 corresponds to i =
        // 30.
        const double x = 40 + i * 96.0, y = 538 + 22 * std::sin((x / WIDTH * 60) * 0.21);
        picture.light(x, y - 22, 60, {0xFFB84A, 0.6});
        picture.emoji("🏮", {x - 12, y - 38, 24, 30});
    }
    picture.panel({0, 0, WIDTH, 150}, 0, Gradient(Paint{0x05010B, 0.7}, Paint{0x05010B, 0}));
    return picture;
}

// --- signs on the machines

/// The edge of a cabinet with its bulbs.
Picture rim() {
    Picture picture(TILE, TILE_HEIGHT);
    // Each frame's radius shrinks by as much as its inset grows: 32 at inset 1, 30 at 3, 14 at 19.
    // That keeps the rounded corners concentric.
    const double radius = TILE * 0.08;
    picture.frame(picture.all().inset(1), radius, 22, Gradient(0x6B3A06, 0x2A1202));
    picture.frame(picture.all().inset(3), radius - 2, 16, house::gold());
    picture.frame(picture.all().inset(19), radius - 18, 4, Gradient(0x4A1E04, 0x2A1202));
    auto bulb = [&](double x, double y) {
        picture.light(x, y, 17, {0xFFF4C0, 0.75});
        picture.ellipse({x - 4.5, y - 4.5, 9, 9}, Gradient(0xFFFFFF, 0xFFE08A));
    };
    constexpr int ACROSS = 8, DOWN = 18;
    for (int i = 0; i < ACROSS; ++i) {
        // Dividing by ACROSS - 1 puts bulbs on both ends, x = 34 and x = 366.
        const double x = 34 + (TILE - 68.0) * i / (ACROSS - 1);
        bulb(x, 11);
        bulb(x, TILE_HEIGHT - 11);
    }
    // The sides leave out both ends, since the top and bottom rows already light the corners. This
    // gives 17 bulbs on each side, about 44 apart.
    for (int i = 1; i < DOWN; ++i) {
        const double y = 34 + (TILE_HEIGHT - 68.0) * i / DOWN;
        bulb(11, y);
        bulb(TILE - 11, y);
    }
    return picture;
}

/// Placeholder for a machine's picture that is still loading.
Picture covered() {
    Picture picture(TILE, TILE_HEIGHT);
    picture.panel(picture.all().inset(2), TILE * 0.08, Gradient(0x3A1766, 0x12061F));
    picture.light(TILE / 2.0, TILE_HEIGHT * 0.42, 220, {house::VIOLET, 0.6});
    // The sign needs its own layer: silhouette() colours all that is in a picture, and here that
    // must not touch the background.
    Picture sign(TILE, TILE_HEIGHT);
    sign.emoji("🎰", {110, 290, 180, 180});
    picture.picture(sign.silhouette({0x8A5AD0, 0.5}), picture.all());
    picture.picture(rim(), picture.all());
    return picture;
}

// Shared style for signs in the lobby. The outline grows with the letters, 9 percent of their
// size, so size 56 gets an outline of about 5.
Lettering label(double size) {
    return {.size = size,
            .fill = Gradient(0xFFFFFF, 0xFFE9A8),
            .outline = {0x12061F},
            .outlineWidth = size * 0.09,
            .shadow = 0.5};
}

Picture playButton() {
    Picture picture = parts::button(320, 104, parts::green());
    picture.text("PLAY", {20, 6, 280, 76}, label(56));
    return picture;
}

/// The lock of a machine: a sign and the name of the requirement. The number is written at the right.
Picture lock(std::string_view sign, std::string_view word, int height = 190) {
    Picture picture(340, height);
    picture.panel({4, 60, 332, height - 64.0}, 30, house::gold());
    picture.panel({9, 65, 322, height - 74.0}, 26, Gradient(0x2A1450, 0x0C0316));
    picture.withShadow(6, 5, 0.6, [&](Picture& on) { on.emoji(sign, {122, 0, 96, 96}); });
    // The word takes only the left half of the plate. "lock_vip" passes an empty word and a height
    // of 250, which leaves its taller plate free below the sign.
    if (!word.empty()) picture.text(word, {24, 112, 150, 52}, label(38));
    return picture;
}

// Sizes are fractions of the given width and height, so the same band serves as a sign of its own
// at 400 by 130 and on closedDoor() at 460 by 120. The outer 12 percent above and below stay
// transparent.
Picture comingSoon(int width, int height) {
    Picture picture(width, height);
    const double w = width, h = height;
    picture.panel({0, h * 0.12, w, h * 0.76}, 0, Gradient(0xD8333F, 0x8A0F1E));
    picture.panel({0, h * 0.12, w, 5}, 0, house::gold());
    picture.panel({0, h * 0.88 - 5, w, 5}, 0, house::gold());
    picture.text("COMING SOON", {w * 0.05, h * 0.14, w * 0.9, h * 0.7}, label(h * 0.42));
    return picture;
}

Picture closedDoor() {
    Picture picture(460, 460);
    picture.panel(picture.all().inset(3), 40, house::gold());
    picture.panel(picture.all().inset(11), 32, Gradient(0x1E3A6A, 0x060C1C));
    picture.light(230, 190, 190, {house::GOLD, 0.4});
    picture.withShadow(10, 8, 0.6, [](Picture& on) { on.emoji("🎩", {130, 70, 200, 200}); });
    picture.picture(comingSoon(460, 120), {0, 300, 460, 120});
    return picture;
}

Picture jackpotPlate(bool lit) {
    Picture picture(340, 92);
    if (lit) {
        // The lit version is only a bright panel without lettering, but its picture has the same
        // size as the unlit plate, so the two line up.
        picture.panel(picture.all().inset(4), 26, Gradient(0xFFE9A8, 0xFF9A2E));
        return picture;
    }
    picture.picture(parts::plate(340, 92, 30), picture.all());
    picture.text("JACKPOT", {20, 6, 300, 30}, {.size = 24, .fill = 0xD9B8FF});
    return picture;
}

/// A strip of light that is bright in the middle and fades toward both ends.
Picture sweep() {
    Picture picture(240, 120);
    for (int i = 0; i < 60; ++i) {
        // The third power narrows the bright part: a quarter of the way in, the sine is 0.71 but
        // the strength only 0.35.
        const double x = i * 4.0, strength = std::pow(std::sin((i + 0.5) / 60 * 3.14159265), 3);
        // Strips are 4.5 wide but 4 apart; the overlap hides the seams. Each leans by 36 from
        // bottom to top.
        picture.polygon({{x + 18, 0}, {x + 22.5, 0}, {x + 4.5 - 18, 120}, {x - 18, 120}},
                        Paint{0xFFFFFF, strength * 0.8});
    }
    return picture;
}

Picture marker(bool on) {
    Picture picture(28, 28);
    picture.ellipse({2, 3, 24, 24}, Paint{0x000000, 0.5});
    picture.ellipse({2, 1, 24, 24}, house::gold());
    picture.ellipse({5, 4, 18, 18}, on ? Gradient(0xFFFFFF, 0xFFC83A) : Gradient(0x2A1450, 0x0C0316));
    return picture;
}

// --- the quest hall

/// A stone of the path between two machines; it shines if the quest is complete.
Picture step(bool done) {
    Picture picture(72, 72);
    if (done) picture.light(36, 36, 36, {0xFFD25A, 0.9});
    picture.ellipse({8, 14, 56, 52}, Paint{0x000000, 0.5});
    picture.ellipse({8, 9, 56, 52}, done ? house::gold() : Gradient(0xD8D0F0, 0x4A4470));
    picture.ellipse({14, 13, 44, 40}, done ? Gradient(0xFFF6C0, 0xFFB020) : Gradient(0xB8B0D8, 0x6A6490));
    if (done) picture.star(36, 33, 17, 5, 0.45, Gradient(0xB8720F, 0x8A4E06));
    return picture;
}

/// The padlock of a quest machine. 0 is closed, 1 open.
Picture padlock(double open) {
    Picture picture(180, 200);
    // The bow rises by up to 34 and, through the rotation below, turns by up to 0.5 radians, both
    // in proportion to `open`.
    const double lift = open * 34;
    Picture bow(180, 200);
    cairo_t* cairo = bow.cairo();
    cairo_save(cairo);
    // Moving to the pivot, turning and moving back rotates the bow around a point on its right
    // leg, which acts as the hinge. With y pointing down, a positive angle swings the left leg
    // upward.
    cairo_translate(cairo, 130, 90 - lift);
    cairo_rotate(cairo, open * 0.5);
    cairo_translate(cairo, -130, -90 + lift);
    // The wide dark pass comes first, and the narrower bright one leaves 5 of it visible on each
    // side as an outline.
    for (const auto& [width, color] : {std::pair{30.0, 0x3A3F50u}, std::pair{20.0, 0xC8D0E0u}}) {
        bow.line({{50, 104 - lift}, {50, 66 - lift}}, width, {color});
        bow.line({{130, 104 - lift}, {130, 66 - lift}}, width, {color});
        // cairo_arc() runs toward growing angles, so from pi to 0 it passes over the top. A radius
        // of 40 around x = 90 meets the legs at 50 and 130.
        cairo_arc(cairo, 90, 66 - lift, 40, 3.14159265, 0);
        cairo_set_source_rgb(cairo, (color >> 16) / 255.0, (color >> 8 & 255) / 255.0, (color & 255) / 255.0);
        cairo_set_line_width(cairo, width);
        cairo_stroke(cairo);
    }
    cairo_restore(cairo);
    picture.picture(bow, picture.all());
    // The body follows the bow to hide the ends of the legs: when closed they reach y = 104, 16
    // below the body's upper edge.
    picture.panel({18, 88, 144, 108}, 24, Gradient(0x5A2E06, 0x2E1402));
    picture.panel({22, 90, 136, 100}, 20, house::gold());
    picture.gloss({22, 90, 136, 100}, 20, 0.4);
    picture.ellipse({78, 116, 24, 24}, Gradient(0x2A0D02, 0x4A1E04));
    picture.panel({85, 130, 10, 32}, 4, Gradient(0x2A0D02, 0x4A1E04));
    return picture;
}

Picture chain() {
    Picture picture(TILE, 400);
    auto strand = [&](double x0, double y0, double x1, double y1) {
        constexpr int LINKS = 11;
        for (int i = 0; i < LINKS; ++i) {
            const double part = (i + 0.5) / LINKS, x = x0 + (x1 - x0) * part, y = y0 + (y1 - y0) * part;
            // Links alternate between a long narrow shape and a short wide one, as if every other
            // link were seen from the side.
            const double length = i % 2 ? 30 : 22, width = i % 2 ? 12 : 20;
            Picture link(64, 64);
            for (const auto& [thick, color] : {std::pair{10.0, 0x2A2E3Cu}, std::pair{6.0, 0xB8C0D4u}}) {
                cairo_t* cairo = link.cairo();
                cairo_save(cairo);
                cairo_translate(cairo, 32, 32);
                cairo_rotate(cairo, std::atan2(y1 - y0, x1 - x0));
                // Rotation comes before scaling so that the stretch follows the strand. A long
                // link then has a half length of 18 * 30 / 20 = 27; with half the 10 wide stroke
                // that is 32, just what the 64 wide picture holds.
                cairo_scale(cairo, length / 20, width / 20);
                cairo_arc(cairo, 0, 0, 18, 0, 6.2831853);
                // The path survives the restore but the scaling doesn't, so the stroke has the
                // same width all around the link.
                cairo_restore(cairo);
                cairo_set_source_rgb(cairo, (color >> 16) / 255.0, (color >> 8 & 255) / 255.0,
                                     (color & 255) / 255.0);
                cairo_set_line_width(cairo, thick);
                cairo_stroke(cairo);
            }
            picture.picture(link, {x - 32, y - 32, 64, 64});
        }
    };
    strand(0, 30, TILE, 370);
    strand(0, 370, TILE, 30);
    return picture;
}

Picture newSign(int frame) {
    Picture picture(252, 102);
    // Frame 1 is 4 larger on each side and brighter, while both pictures have the same size and
    // centre, so switching between them makes the sign pulse.
    const Box plate = picture.all().inset(frame ? 3 : 7);
    picture.panel(plate, 40, house::gold());
    picture.panel(plate.inset(7), 34, frame ? Gradient(0xFF9A5C, 0xD8333F) : Gradient(0xE0503C, 0x9A1426));
    picture.gloss(plate.inset(7), 34, 0.35);
    picture.text("NEW", plate.inset(14), label(62));
    return picture;
}

// --- the news

/// A news page: the frame around a picture, and the headline.
Picture page(std::string_view headline, std::string_view sign, const Gradient& face) {
    Picture picture(520, 660);
    picture.panel(picture.all(), 44, Gradient(0x6B3A06, 0x2A1202));
    picture.panel(picture.all().inset(3), 42, house::gold());
    picture.panel(picture.all().inset(14), 32, face);
    picture.light(260, 300, 310, {0xFFFFFF, 0.25});
    // Without a sign the face stays free below the headline, as on the "news_featured" and
    // "news_new" pages.
    if (!sign.empty()) {
        picture.light(260, 330, 230, {0xFFE9A8, 0.6});
        picture.withShadow(14, 14, 0.6, [&](Picture& on) { on.emoji(sign, {90, 160, 340, 330}); });
    }
    const Box ribbon{26, 22, 468, 92};
    picture.panel(ribbon, 26, Gradient(Paint{0x12061F, 0.75}, Paint{0x12061F, 0.55}));
    picture.text(headline, ribbon.inset(8),
                 {.size = 62,
                  .fill = house::gold(),
                  .outline = {0x2A0D02},
                  .outlineWidth = 5,
                  .title = true,
                  .shadow = 0.7});
    return picture;
}

}

void drawLobby(Art& art) {
    auto& lobby = art.bundles.at("lobby");
    auto background = [&](const char* name, const Picture& picture) {
        // The name serves both as the key in the bundle and as the file name, so "vip_hall" is
        // stored as lobby/vip_hall.jpg under the load path.
        lobby.file(name, fmt::format("{}lobby/{}.jpg", Pack::LOAD_PATH, name), picture.jpeg(86));
    };
    background("online_hall", interior({0x3A1570, 0x140628, 0xFFC46A, 0x9A1F5A, 0x5A1740}, 5));
    background("classic_hall", interior({0x7A1430, 0x22040E, 0xFFD98A, 0xB8202E, 0x6A1020}, 9));
    background("vip_hall", interior({0x14284A, 0x050B1A, 0xFFE0A0, 0x2A4A8A, 0x1A2448}, 13));
    background("quest_hall", road());

    Atlas atlas;
    atlas.add("covered", covered());
    atlas.add("play", playButton());
    atlas.add("lock_level", lock("🔒", "LEVEL"));
    atlas.add("lock_vip", lock("👑", "", 250));
    atlas.add("soon", comingSoon(TILE, 130));
    atlas.add("soon_vip", closedDoor());
    Picture vip(88, 60);
    vip.text("VIP", vip.all(), label(46));
    atlas.add("vip", std::move(vip));
    Picture clock(48, 48);
    clock.emoji("⏰", clock.all());
    atlas.add("clock", std::move(clock));
    atlas.add("jackpot", jackpotPlate(false));
    atlas.add("jackpot_lit", jackpotPlate(true));
    atlas.add("page_off", marker(false));
    atlas.add("page_on", marker(true));
    atlas.add("step_open", step(false));
    atlas.add("step_done", step(true));
    // Six frames from closed to open in steps of 0.2. The divisor must stay a double; whole
    // numbers would give 0 for the first five frames.
    for (int i = 0; i < 6; ++i) atlas.add(fmt::format("padlock{}", i), padlock(i / 5.0));
    atlas.add("chain", chain());
    atlas.add("new0", newSign(0));
    atlas.add("new1", newSign(1));
    atlas.add("news_featured", page("Machine of the Day", "", Gradient(0x7A3CC2, 0x2A0C48)));
    atlas.add("news_new", page("New Machine", "", Gradient(0xC2571A, 0x4A1604)));
    atlas.add("news_coins", page("Free Coins!", "💰", Gradient(0x36B24A, 0x0A4A1E)));
    atlas.add("news_missions", page("Weekly Missions", "🎯", Gradient(0x2E7AC8, 0x0A2450)));
    lobby.file("lobby_ui", std::string(Pack::LOAD_PATH) + "lobby/lobby_ui.ta", atlas.pack("lobby_ui"));

    Atlas masks, quests;
    masks.add("online_jpopen_mask", sweep());
    lobby.file("casino_lobby", std::string(Pack::LOAD_PATH) + "lobby/casino_lobby.ta",
               masks.pack("casino_lobby"));
    Picture closed(TILE, 130);
    closed.text("CLOSED", closed.all().inset(10), label(80));
    quests.add("slot_close", std::move(closed));
    lobby.file("quest_ui", std::string(Pack::LOAD_PATH) + "lobby/quest_ui.ta", quests.pack("quest_ui"));

    // the first machines of a hall are in the lobby's bundle; the others are loaded when they come near
    constexpr int FIRST = 8;
    Atlas icons;
    for (const Machine& machine : art.machines) {
        // Every "classic" machine is taken, but an "online" one only up to index 8, and machines
        // of other halls are left out. The index is read for "online" machines only.
        const bool first = machine.hall() == "classic" ||
                           (machine.hall() == "online" && machine.listRow().get<int>("index") <= FIRST);
        if (first) icons.add(machine.name(), machine.cabinet());
    }
    lobby.file("longicon1", std::string(Pack::LOAD_PATH) + "lobby/longicon1.ta", icons.pack("longicon1"));
}

}
