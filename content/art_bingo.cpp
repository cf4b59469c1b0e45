// Atlas "bingo_ui": control bar, jackpots and lights of a room whose machines spin at one bet.
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

/// The background of a jackpot. Its colour is warmer for more machines.
Picture meter(int machines) {
    const uint32_t COLORS[] = {0x3F7AD8, 0x2FA060, 0x9A4AE0, 0xE0781E};
    const uint32_t color = COLORS[machines - 1];
    Picture picture(1040, 104);
    picture.panel(picture.all().inset(1), 52, house::gold());
    picture.panel(picture.all().inset(6), 46, Gradient(color, darker(color, 0.6)));
    picture.gloss(picture.all().inset(6), 46, 0.25);
    picture.text("JACKPOT", {34, 10, 270, 84}, parts::words(54, {0xFFFFFF, lighter(color, 0.6)}));
    const Box number{316, 14, 700, 76};
    picture.panel(number, 38, Gradient(Paint{0x08020F, 0.85}, Paint{0x1A0A2E, 0.7}));
    return picture;
}

/// The frame of a machine's window, along which light runs.
Picture rim(uint32_t color) {
    constexpr int WIDTH = 1140, HEIGHT = 720, EDGE = 40;
    Picture glow(WIDTH, HEIGHT);
    glow.frame(glow.all().inset(EDGE - 14), 34, 22, Paint{color, 0.9});
    Picture picture = glow.blurred(12);
    picture.frame(picture.all().inset(EDGE - 6), 26, 9, Gradient(0xFFFFFF, lighter(color, 0.3)));
    return picture;
}

/// The light over a column during a near win.
Picture column() {
    Picture picture(220, 650);
    picture.panel(picture.all().inset(6), 24, Gradient(Paint{0xFFE9A8, 0.22}, Paint{0xFF8A2A, 0.1}));
    picture.frame(picture.all().inset(5), 24, 9, house::gold());
    return picture;
}

}

void drawBingoRoom(Art& art) {
    Atlas atlas;
    // the plates are placed below the texts of "ui_slot_game"
    atlas.add("bar", parts::bar(1920, {{306, 180}, {750, 228}, {1112, 348}}));
    for (int machines = 1; machines <= 4; ++machines)
        atlas.add(fmt::format("jackpot_{}", machines), meter(machines));
    atlas.add("rim", rim(0xFFD25A));
    atlas.add("rim_big", rim(0xFF6AC8));
    atlas.add("column", column());
    art.bundles.at("vip").file("bingo_ui", std::string(Pack::LOAD_PATH) + "slots/bingo_ui.ta",
                               atlas.pack("bingo_ui"));
}

}
