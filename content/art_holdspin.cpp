// Pictures for all bonus games in which coins land on a board: coins, jackpots, plates and lights.
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

#include <cmath>

namespace dunmire::content {

namespace {

struct Jackpot {
    const char* name;
    uint32_t color;
};
// drawHoldSpin takes minor and major from here by their positions 1 and 2, so new entries must not
// move them.
constexpr Jackpot JACKPOTS[] = {
    {"mini", 0x2FC8D8}, {"minor", 0x3FC24A}, {"major", 0xB048E8}, {"grand", 0xF04038}, {"mega", 0xF04038}};

// Works byte by byte, so the words must be plain ASCII.
std::string upper(std::string word) {
    for (char& letter : word) letter = char(std::toupper(letter));
    return word;
}

/// An empty cell of the board.
Picture socket() {
    Picture picture(200, 200);
    // The pale disc shows mainly where the dark one on it is smaller: 4 units at the sides and 8
    // at the bottom, none at the top, like an edge lit from above.
    picture.ellipse({14, 12, 172, 172}, Gradient(Paint{0xFFFFFF, 0.02}, Paint{0xFFFFFF, 0.28}));
    picture.ellipse({18, 12, 164, 164}, Gradient(Paint{0x05010A, 0.95}, Paint{0x1C0D30, 0.95}));
    picture.ellipse({58, 52, 84, 84}, Gradient(Paint{0xFFFFFF, 0.03}, Paint{0xFFFFFF, 0.07}));
    return picture;
}

/// The plate above a board, with a small word over a large number.
Picture sign() {
    Picture picture(720, 216);
    const Box all = picture.all();
    // The corner radius shrinks with the inset, 40, 37 and 30 for 0, 3 and 10, so that the edges
    // stay parallel around the corners.
    picture.panel(all, 40, Gradient(0x6B3A06, 0x2A1202));
    picture.panel(all.inset(3), 37, house::gold());
    picture.panel(all.inset(10), 30, Gradient(0x4C1D80, 0x230C42));
    picture.panel({20, 74, 680, 126}, 22, Gradient(0x0C0316, 0x251040));
    picture.gloss({14, 12, 692, 62}, 26, 0.16);
    return picture;
}

/// A coin with a dark centre, on which its value is written.
Picture coin(uint32_t middle) {
    Picture picture(200, 200);
    picture.ellipse({8, 14, 184, 184}, Gradient(0x7A4204, 0x3E1F02));
    picture.ellipse({8, 6, 184, 184}, house::gold());
    picture.ellipse({20, 18, 160, 160}, Gradient(0x9A5B08, 0xF2B83C));
    picture.ellipse({26, 24, 148, 148}, Gradient(lighter(middle, 0.1), darker(middle, 0.55)));
    // 24 beads, 15 degrees apart, around the coin's centre (100, 98). 96 and 94 are less by half a
    // bead, as a box starts at its corner. At a radius of 85 the beads lie in the golden rim
    // between 80 and 92.
    for (int i = 0; i < 24; ++i) {
        const double turn = i * 3.14159265 / 12;
        picture.ellipse({96 + 85 * std::cos(turn), 94 + 85 * std::sin(turn), 8, 8},
                        Gradient(0xFFF6C8, 0xC98217));
    }
    picture.gloss({34, 30, 132, 128}, 64, 0.25);
    return picture;
}

Picture jackpot(const Jackpot& its) {
    Picture picture = coin(its.color);
    picture.light(100, 98, 80, {lighter(its.color, 0.5), 0.6});
    // Character 4 is the closing zero of a four-letter name, so "mini" gets 54 and "minor" the
    // smaller 46. Names must have at least four letters, or this reads past their end.
    picture.text(upper(its.name), {14, 66, 172, 64},
                 {.size = its.name[4] ? 46.0 : 54.0,
                  .fill = {0xFFFFFF, 0xFFE9A8},
                  .outline = {darker(its.color, 0.75)},
                  .outlineWidth = 5,
                  .shadow = 0.7});
    return picture;
}

/// A jackpot's plate, with its name; the amount is written below.
Picture prizePlate(const Jackpot& its) {
    Picture picture(344, 116);
    const Box all = picture.all().inset(2);
    picture.panel(all, 26, house::gold());
    picture.panel(all.inset(6), 21, Gradient(its.color, darker(its.color, 0.7)));
    picture.panel({14, 46, 316, 56}, 16, Gradient(0x12061F, 0x2A1040));
    picture.text(
        upper(its.name), {20, 7, 304, 40},
        {.size = 34, .fill = {0xFFFFFF, 0xFFE9A8}, .outline = {darker(its.color, 0.7)}, .outlineWidth = 4});
    picture.gloss(all.inset(8), 20, 0.18);
    return picture;
}

Picture windowTitle(const Jackpot& its) {
    Picture picture(900, 180);
    picture.text(upper(its.name) + " JACKPOT", picture.all().inset(8),
                 {.size = 96,
                  .fill = {0xFFFFFF, lighter(its.color, 0.35)},
                  .outline = {darker(its.color, 0.75)},
                  .outlineWidth = 10,
                  .shadow = 0.8});
    return picture;
}

/// A lightning from left to right; each frame has another shape.
Picture beam(int frame) {
    Picture light(640, 120);
    // The seed depends on the frame alone, so each run paints the same lightning.
    uint32_t seed = uint32_t(frame) * 7919 + 17;
    // Unsigned arithmetic wraps around, which the generator relies on. The upper 24 bits divided
    // by 2^24, less 0.5, lie from -0.5 to just below 0.5.
    auto random = [&] { return double((seed = seed * 1664525 + 1013904223) >> 8) / 16777216.0 - 0.5; };
    for (int strand = 0; strand < 3; ++strand) {
        std::vector<std::pair<double, double>> way{{4, 60}};
        // Strand 0 is the thick core and strays by up to 20 from the middle, the two thin ones by
        // up to 38. The ends stay at y = 60, so that all frames meet the same points.
        for (int i = 1; i < 12; ++i) way.emplace_back(4 + i * 632 / 12.0, 60 + random() * (strand ? 76 : 40));
        way.emplace_back(636, 60);
        light.line(way, strand ? 7 : 16, {strand ? 0x8AD8FFu : 0x4AA0FFu, strand ? 0.55 : 0.8});
        if (!strand) light.line(way, 6, {0xFFFFFF, 1});
    }
    // The blurred copy lies below the sharp one as a halo.
    Picture picture = light.blurred(5);
    picture.picture(light, picture.all());
    for (double x : {14.0, 626.0}) picture.light(x, 60, 44, {0xBFE8FF, 0.9});
    return picture;
}

/// A ring of light around a cell, which grows and fades.
Picture glow(int frame, int frames) {
    Picture picture(240, 240);
    // Runs from 0 at frame 0 to 1 at the half, frame 4 of 8, and back. Frame 8 would equal frame
    // 0, so the animation repeats without a jump.
    const double wave = 0.5 - 0.5 * std::cos(frame * 2 * 3.14159265 / frames);
    Picture ring(240, 240);
    ring.frame({22, 22, 196, 196}, 26, 12 + 8 * wave, Gradient(0xFFE27A, 0xFF6A1E));
    picture.picture(ring.blurred(9), picture.all(), 0.55 + 0.45 * wave);
    picture.frame({26, 26, 188, 188}, 22, 6, Gradient(0xFFFFFF, 0xFFC23A));
    return picture;
}

Picture rowFrame(const Jackpot& its, int frame, int frames) {
    Picture picture(1100, 260);
    // The same wave as in glow, but here it changes just the ring's alpha, from 0.4 to 1, and not
    // its thickness.
    const double wave = 0.5 - 0.5 * std::cos(frame * 2 * 3.14159265 / frames);
    Picture ring(1100, 260);
    ring.frame({20, 20, 1060, 220}, 30, 16, lighter(its.color, 0.3));
    picture.picture(ring.blurred(10), picture.all(), 0.4 + 0.6 * wave);
    picture.frame({24, 24, 1052, 212}, 26, 8, house::gold());
    return picture;
}

}

void drawHoldSpin(Art& art) {
    constexpr int FRAMES = 8;
    Atlas atlas;
    atlas.add("coin", coin(0x7A3A0A));
    atlas.add("socket", socket());
    atlas.add("sign", sign());
    atlas.add("bar", parts::plate(960, 92, 46));
    atlas.add("tray", parts::plate(1032, 176, 40));
    for (const Jackpot& its : JACKPOTS) {
        const std::string name = its.name;
        atlas.add("jp_" + name, jackpot(its));
        atlas.add("plate_" + name, prizePlate(its));
        atlas.add("title_" + name, windowTitle(its));
    }
    for (int i = 0; i < FRAMES; ++i) {
        atlas.add(fmt::format("beam_{:02}", i), beam(i));
        atlas.add(fmt::format("glow_{:02}", i), glow(i, FRAMES));
        atlas.add(fmt::format("row_minor_{:02}", i), rowFrame(JACKPOTS[1], i, FRAMES));
        atlas.add(fmt::format("row_major_{:02}", i), rowFrame(JACKPOTS[2], i, FRAMES));
    }
    // Written once to the pack and linked to three bundles, so the halls share a single file. Each
    // bundle must exist, since at throws std::out_of_range otherwise.
    const std::string pictures = std::string(Pack::LOAD_PATH) + "slots/hold_ui.ta";
    art.pack.write(pictures, atlas.pack("hold_ui"));
    for (const char* hall : {"online", "quest", "vip"}) art.bundles.at(hall).link("hold_ui", pictures);
}

}
