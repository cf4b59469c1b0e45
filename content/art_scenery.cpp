// Pictures of objects that move in the machines' places. The layouts "scene_..." define the movement.
#include "content/art.h"

#include <cmath>

namespace dunmire::content {

namespace {

// The margin of 8 percent on each side grows with the size: 12.8 pixels at 160. Without a turn the
// picture is moved out as it is, and the turning step is skipped.
Picture icon(std::string_view emoji, int size, double turn = 0) {
    Picture picture(size, size);
    picture.emoji(emoji, picture.all().inset(size * 0.08));
    return turn == 0 ? std::move(picture) : picture.turned(turn);
}

// The heart is a share of the size, not pixels: 0.2 of 40 gives a white core with a radius of 8.
// At 0 there is no core.
Picture light(int size, Paint paint, double heart) {
    Picture picture(size, size);
    picture.light(size / 2.0, size / 2.0, size / 2.0, paint);
    if (heart > 0) picture.light(size / 2.0, size / 2.0, size * heart, {0xFFFFFF, 1});
    return picture;
}

Picture mist() {
    Picture picture(640, 200);
    // Sixteen faint lights, 32 pixels apart, overlap and add up to one cloud. Their radius is 60
    // at both ends and nearly 100 in the middle, which thins the cloud towards its sides.
    for (int i = 0; i < 16; ++i) {
        const double side = i / 15.0, size = 60 + 40 * std::sin(side * 3.14159);
        picture.light(80 + 480 * side, 100 + 24 * std::sin(i * 2.4), size, {0xFFFFFF, 0.16});
    }
    return picture;
}

Picture trapeze() {
    Picture picture(180, 460);
    for (const double x : {20.0, 160.0}) picture.line({{x, 0}, {x, 430}}, 5, {0xE8D0A0});
    // Drawn after the ropes, because it hides their ends: they stop at 430, inside the bar's 424
    // to 440.
    picture.panel({4, 424, 172, 16}, 8, Gradient(0xFFE070, 0xA8701A));
    return picture;
}

Picture lantern() {
    Picture picture(160, 260);
    // The cord runs to 90 while the emoji's box starts at 84, so the emoji has to come last to
    // cover the join.
    picture.line({{80, 0}, {80, 90}}, 5, {0x4A3A2A});
    picture.light(80, 170, 80, {0xFFC050, 0.9});
    picture.emoji("🏮", {30, 84, 100, 160});
    return picture;
}

// Shared by the wheel and the string of bulbs. Both pick a colour with % 4, which must change
// along with the number of entries.
constexpr uint32_t BULBS[] = {0xFFD040, 0xFF5A7A, 0x5AC8FF, 0x8AFF7A};

/// The Ferris wheel without its legs, which are part of the background.
Picture bigWheel() {
    Picture picture(600, 600);
    for (int i = 0; i < 12; ++i) {
        // The step is a twelfth of a full turn in radians, 30 degrees. As y grows downwards, i = 3
        // is the spoke that points straight down.
        const double angle = i * 0.5235988, x = std::cos(angle), y = std::sin(angle);
        picture.line({{300, 300}, {300 + 250 * x, 300 + 250 * y}}, 5, {0xB89AD8});
        // The cabins' centres lie 262 from the middle and their radius is 26, so they reach 288 of
        // the 300 available.
        picture.ellipse({300 + 262 * x - 26, 300 + 262 * y - 26, 52, 52},
                        Gradient(lighter(BULBS[i % 4], 0.3), darker(BULBS[i % 4], 0.45)));
        // Five lights per spoke, at 70, 112, 154, 196 and 238. These distances leave 2, 0, 2, 0, 2
        // when divided by 4, so two colours alternate on each spoke.
        for (double out = 70; out < 240; out += 42)
            picture.light(300 + out * x, 300 + out * y, 15, {BULBS[(i + int(out)) % 4]});
    }
    // A radius of half the width turns the frame into a circle. It comes after the spokes and
    // covers their outer ends, as the hub below covers their inner ones.
    picture.frame({46, 46, 508, 508}, 254, 9, 0xD8C0F0);
    picture.ellipse({270, 270, 60, 60}, house::gold());
    return picture;
}

Picture bulbs() {
    Picture picture(400, 160);
    for (int i = 0; i < 11; ++i) {
        // Over the eleven bulbs the sine runs through half a wave: y is 30 at the first, 100 at
        // the sixth and about 30 again at the last, like a sagging cable.
        const double x = 20 + 36 * i, y = 30 + 70 * std::sin(i * 0.314);
        picture.light(x, y, 30, {BULBS[i % 4], 0.9});
        picture.ellipse({x - 8, y - 8, 16, 16}, 0xFFFFFF);
    }
    return picture;
}

}

void drawScenery(Art& art) {
    const std::string path = std::string(Pack::LOAD_PATH) + "slots/scenery.ta";
    // The halls share one file, so the path linked here must be the one written at the end of the
    // painting step.
    for (const char* hall : {"online", "quest", "vip"}) art.bundles.at(hall).link("scenery", path);
    // The path is copied into the function, but the pack is held by reference and must outlive it.
    art.pack.paint("scenery", "", [path, &pack = art.pack] {
        Atlas atlas;
        atlas.add("glow", light(256, {0xFFB850, 0.8}, 0));
        atlas.add("firefly", light(40, {0xE8FF8A, 1}, 0.2));
        atlas.add("beacon", light(60, {0xFF3A2A, 1}, 0.16));
        atlas.add("flake", light(24, {0xFFFFFF, 1}, 0.3));
        Picture bubble(32, 32), drop(4, 64), petal(32, 32);
        bubble.frame({3, 3, 26, 26}, 13, 2.5, Paint{0xE0F8FF, 0.9});
        bubble.ellipse({9, 8, 7, 6}, 0xFFFFFF);
        drop.panel(drop.all(), 2, {Paint{0xFFFFFF, 0}, Paint{0xFFFFFF, 0.8}});
        petal.ellipse({4, 9, 24, 14}, Gradient(0xFFD8E8, 0xF08AB0));
        atlas.add("bubble", std::move(bubble));
        atlas.add("drop", std::move(drop));
        // The turned picture is a new one, so the petal itself is not moved as the bubble and the
        // drop are.
        atlas.add("petal", petal.turned(-30));
        atlas.add("leaf", icon("🍂", 48));
        atlas.add("bat", icon("🦇", 160));
        atlas.add("bird", icon("🕊️", 160));
        atlas.add("fish", icon("🐠", 160));
        atlas.add("ghost", icon("👻", 130));
        atlas.add("saucer", icon("☄️", 110));
        atlas.add("mist", mist());
        atlas.add("trapeze", trapeze());
        atlas.add("lantern", lantern());
        atlas.add("wheel", bigWheel());
        atlas.add("bulbs", bulbs());
        pack.write(path, atlas.pack("scenery"));
    });
}

}
