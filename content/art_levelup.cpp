// Atlas "levelup_ui", loaded with the bundle "main": the celebration of a new level.
#include "content/art.h"
#include "content/parts.h"

#include <cmath>

namespace dunmire::content {

namespace {

/// Rays that turn slowly in the background.
Picture rays() {
    // Each ray gets a sector of 360 / 18 = 20 degrees and fills about 9.7 of them, as its corners
    // lie 0.085 radians to either side of its axis. Keep the count even: the colours alternate by
    // i % 2, and with an odd count the last and first rays, which are neighbours, would share a
    // colour.
    constexpr int RAYS = 18;
    constexpr double MIDDLE = 480;
    Picture picture(960, 960);
    for (int i = 0; i < RAYS; ++i) {
        const double angle = 6.2831853 * i / RAYS;
        for (int step = 0; step < 20; ++step) {
            auto corner = [&](int at, double side) {
                const double radius = MIDDLE * at / 20;
                return std::pair{MIDDLE + radius * std::cos(angle + side * 0.085),
                                 MIDDLE + radius * std::sin(angle + side * 0.085)};
            };
            // Twenty pieces, each 24 long, imitate a fade from the middle outward: opacity starts
            // at 0.5, and the last piece still has 0.5 * (1 - 19 / 20) = 0.025.
            picture.polygon({corner(step, -1), corner(step + 1, -1), corner(step + 1, 1), corner(step, 1)},
                            Paint{i % 2 ? 0xFF8AD8u : 0xFFE08Au, 0.5 * (1 - step / 20.0)});
        }
    }
    return picture.blurred(2);
}

Picture halo() {
    Picture picture(400, 400);
    picture.light(200, 200, 200, {0xFFC83A, 0.9});
    picture.light(200, 200, 130, {0xFFF4C0, 0.8});
    return picture;
}

/// The medal behind the level's number.
Picture medal() {
    Picture picture(420, 420);
    // Two ribbon tails, mirrored by side. For side = -1 the top is centred at x = 150 and the
    // lower end shifts 46 to the left; the point at 380 between the tips at 414 cuts the notch.
    for (const auto& [side, color] : {std::pair{-1.0, 0xB0142Eu}, std::pair{1.0, 0xD8333Fu}}) {
        const double x = 210 + side * 60;
        picture.polygon({{x - 46, 250},
                         {x + 46, 250},
                         {x + side * 46 + 46, 414},
                         {x + side * 46, 380},
                         {x + side * 46 - 46, 414}},
                        Gradient(color, darker(color, 0.4)));
    }
    // The dark star is larger and sits 6 lower than the golden one, so it shows as an edge. Both
    // come after the ribbons to cover their upper ends.
    picture.star(210, 190, 190, 16, 0.86, Gradient(0x5A2E06, 0x2E1402));
    picture.star(210, 184, 184, 16, 0.86, house::gold());
    picture.ellipse({66, 40, 288, 288}, Gradient(0x8A4E06, 0xFFD968));
    picture.ellipse({78, 52, 264, 264}, parts::purple());
    picture.ellipse({104, 60, 212, 126}, Gradient(Paint{0xFFFFFF, 0.4}, Paint{0xFFFFFF, 0.03}));
    return picture;
}

Picture line() {
    Picture picture(1000, 10);
    for (int i = 0; i < 100; ++i) {
        // Sampled at the middle of each piece, so the line fades evenly at both ends: about 0.016
        // for the first and last piece, nearly 1 at the centre.
        const double strength = std::sin((i + 0.5) / 100 * 3.14159265);
        picture.panel({i * 10.0, 2, 10, 6}, 0, Paint{house::GOLD, strength});
    }
    return picture;
}

Picture arrow() {
    Picture picture(72, 72);
    picture.ellipse({4, 6, 64, 64}, Paint{0x000000, 0.45});
    picture.ellipse({4, 2, 64, 64}, parts::green());
    picture.polygon({{36, 14}, {58, 38}, {45, 38}, {45, 54}, {27, 54}, {27, 38}, {14, 38}},
                    Gradient(0xFFFFFF, 0xD8FFD8));
    return picture;
}

/// A row for a reward: sign and name. The amount is written at the right.
Picture row(std::string_view sign, std::string_view name) {
    Picture picture = parts::plate(880, 116, 44);
    picture.withShadow(4, 4, 0.5, [&](Picture& on) { on.emoji(sign, {30, 16, 84, 84}); });
    picture.text(name, {136, 12, 330, 92}, {.size = 42, .fill = 0xE8D8FF, .align = 0});
    return picture;
}

}

void drawLevelUp(Art& art) {
    Atlas atlas;
    atlas.add("rays", rays());
    atlas.add("halo", halo());
    atlas.add("medal", medal());
    atlas.add("title", parts::title("Level Up!", 900, 190, 138, Gradient(0xFFF6C0, 0xFFA020), 0x5A0F2E));
    atlas.add("new_machine",
              parts::title("Just unlocked!", 1100, 130, 92, Gradient(0xFFF6C0, 0xFFA020), 0x5A0F2E));
    atlas.add("line", line());
    atlas.add("up", arrow());
    atlas.add("row_coins", row("🪙", "Coins"));
    atlas.add("row_bet", row("🎰", "Max line bet"));
    atlas.add("row_vip", row("👑", "VIP points"));
    art.bundles.at("main").file("levelup_ui", std::string(Pack::LOAD_PATH) + "common/levelup_ui.ta",
                                atlas.pack("levelup_ui"));
}

}
