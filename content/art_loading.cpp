// The loading screen. It shows a small machine that spins; "bug_0" and the following pictures are its
// windows.
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

constexpr int CELL = 176, GAP = 16, EDGE = 28, WIDTH = 3 * CELL + 2 * GAP + 2 * EDGE, HEIGHT = CELL + 2 * EDGE;

Box cell(int column) { return {double(EDGE + column * (CELL + GAP)), EDGE, CELL, CELL}; }

Picture machine() {
    Picture picture(WIDTH, HEIGHT);
    picture.panel(picture.all(), 44, Gradient(0x6B3A06, 0x2A1202));
    picture.panel(picture.all().inset(3), 41, house::gold());
    picture.panel(picture.all().inset(14), 30, Gradient(0x5B1D86, 0x2A0C48));
    for (int column = 0; column < 3; ++column) {
        picture.panel(cell(column).inset(-4), 22, house::gold());
        picture.panel(cell(column), 18, Gradient(0xFFFFFF, 0xCFC4E4));
        picture.panel({cell(column).x, EDGE, CELL, 44}, 18,
                      Gradient(Paint{0x1A0630, 0.45}, Paint{0x1A0630, 0}));
    }
    return picture;
}

Picture window(const std::array<const char*, 3>& symbols) {
    Picture picture(WIDTH, HEIGHT);
    for (int column = 0; column < 3; ++column) picture.emoji(symbols[size_t(column)], cell(column).inset(24));
    return picture;
}

/// The loading screen before the lobby: machines in a row, with lights behind them.
Picture lobby(const std::vector<Machine>& machines) {
    constexpr int WIDTH = 1440, HEIGHT = 810, SHOWN = 6;
    Picture picture(WIDTH, HEIGHT);
    picture.fill(Gradient(0x45197A, 0x0A0314));
    picture.light(WIDTH / 2.0, 320, 760, {house::VIOLET, 0.7});
    picture.light(WIDTH / 2.0, 300, 420, {house::GOLD, 0.35});
    for (int i = 0; i < 15; ++i) {
        const double x = WIDTH * (i + 0.5) / 15, sway = (x - WIDTH / 2.0) * 0.35;
        picture.polygon({{x, 0}, {x + sway - 34, 700}, {x + sway + 34, 700}},
                        Gradient(Paint{0xFFE9A8, 0.16}, Paint{0xFFE9A8, 0}));
    }
    // Place the row between title and reels on every screen. Wide screens cut the picture off at the top and
    // bottom, narrow ones at the sides.
    const int count = std::min(SHOWN, int(machines.size()));
    for (int i = 0; i < count; ++i) {
        // machines in the middle are larger, as if they were nearer
        const double side = i - (count - 1) / 2.0, size = 168 - 11 * std::abs(side);
        const Box box{WIDTH / 2.0 + side * 176 - size / 2, 338 - size / 2, size, size};
        const Picture tile = machines[size_t(i)].tile(300, 300);
        picture.withShadow(16, 14, 0.6, [&](Picture& on) { on.picture(tile, box); });
    }
    return picture;
}

/// The wheel of the loading mask.
Picture wheel() {
    Picture picture(96, 96);
    for (int i = 0; i < 12; ++i) {
        double angle = i * 0.5235988, x = 48 + 36 * std::cos(angle), y = 48 + 36 * std::sin(angle);
        picture.light(x, y, 11, {house::GOLD, 0.15 + 0.07 * i});
        picture.ellipse({x - 4, y - 4, 8, 8}, Paint{house::GOLD, 0.2 + 0.066 * i});
    }
    return picture;
}

}

void drawLoading(Art& art) {
    art.pack.write("image/loading.png", wheel().png());
    art.pack.write("image/lobby/load_lobbybg.jpg", lobby(art.machines).jpeg());

    Atlas atlas;
    atlas.add("machine", machine());
    constexpr std::array<const char*, 3> WINDOWS[] = {{"🍒", "🔔", "💎"}, {"🍀", "🍒", "⭐"},
                                                      {"💎", "🍋", "🍒"}, {"🔔", "💎", "🍀"},
                                                      {"🍒", "🍒", "🍋"}, {"💎", "💎", "💎"}};
    for (size_t i = 0; i < std::size(WINDOWS); ++i) atlas.add(fmt::format("bug_{}", i), window(WINDOWS[i]));
    atlas.add("bar_back", parts::plate(992, 64, 32));
    Picture bar(976, 48);
    bar.panel(bar.all(), 24, Gradient(0xFFE27A, 0xC4560A));
    bar.gloss(bar.all(), 24, 0.5);
    atlas.add("bar", std::move(bar));
    art.bundles.at("preload").file("load_ui", std::string(Pack::LOAD_PATH) + "loading/load_ui.ta",
                                   atlas.pack("load_ui"));
}

}
