// Atlas "common_ui", with the pictures that all screens use, loaded with the bundle "main":
//
//   button_green button_gold button_purple button_red button_blue     what a player does, wins, looks at,
//   leaves,
//                                                                     shares; each also with "_down"
//   button_disabled
//   button_close button_left button_right                             round buttons, each also with "_down"
//   panel plate                                                       a window; a dark field for numbers and
//   names coin
//
// Buttons, panel and plate are stretched without their edges. The table "ui_common" has a row for each of them,
// which layouts extend: {"_extends": "ui_common::greenButton", "name": "okButton", "x": 10, "y": 10, "width":
// 200, "label": "OK"}, and likewise goldButton, purpleButton, redButton, blueButton, closeButton, leftButton,
// rightButton, panel, plate, coin. "ui_common::shade" darkens the screen behind a popup and blocks touches.
#include "content/art.h"
#include "content/parts.h"

namespace dunmire::content {

namespace {

/// The medal above a message's text.
Picture emblem(std::string_view sign) {
    Picture picture(184, 184);
    picture.light(92, 92, 92, {house::GOLD, 0.5});
    picture.ellipse({16, 20, 152, 152}, Gradient(0x5A2E06, 0x2E1402));
    picture.ellipse({16, 14, 152, 152}, house::gold());
    picture.ellipse({28, 26, 128, 128}, parts::purple());
    picture.ellipse({44, 32, 96, 56}, Gradient(Paint{0xFFFFFF, 0.4}, Paint{0xFFFFFF, 0.05}));
    picture.text(sign, {28, 32, 128, 116},
                 {.size = 116, .fill = house::gold(), .outline = {0x2A0C48}, .outlineWidth = 6, .shadow = 0.5});
    return picture;
}

/// A heap of shining coins.
Picture treasure() {
    Picture picture(720, 420);
    for (const double x : {215.0, 360.0, 505.0}) picture.light(x, 210, 205, {0xFFE9A8, 0.55});
    const Picture coin = parts::coin(128);
    for (int row = 0; row < 5; ++row) {
        const int count = 3 + row;
        for (int i = 0; i < count; ++i) {
            const double x = 360 + (i - (count - 1) / 2.0) * 78, y = 110 + row * 44 + (i * 37 + row * 19) % 16;
            picture.withShadow(6, 5, 0.5, [&](Picture& on) {
                on.picture(coin.turned((i * 47 + row * 31) % 50 - 25), {x - 54, y - 54, 108, 108});
            });
        }
    }
    return picture;
}

/// The strip of the announcement ticker; its ends are free for pictures.
Picture ticker() {
    Picture picture(1520, 100);
    picture.panel(picture.all(), 0, Gradient(Paint{0x4C1D80, 0.96}, Paint{0x190830, 0.96}));
    picture.frame(picture.all(), 0, 4, house::gold());
    return picture;
}

/// Adds the letters of "coinFont", for amounts that rise; "c" is a coin. The texts are shown in the letters'
/// full size.
void addCoinFont(Atlas& atlas) {
    constexpr int HEIGHT = 40;
    const Lettering letters{
        .size = 36, .fill = house::gold(), .outline = {0x3A1102}, .outlineWidth = 2.5, .shadow = 0.5};
    for (char letter : std::string("$0123456789,.+-")) {
        const std::string text(1, letter);
        Picture picture(int(Picture(1, 1).textWidth(text, letters)) + 5, HEIGHT);
        picture.text(text, picture.all(), letters);
        atlas.add("coin_" + text, std::move(picture));
    }
    Picture coin(HEIGHT, HEIGHT);
    coin.picture(parts::coin(128), {5, 2, 34, 34});
    atlas.add("coin_c", std::move(coin));
}

}

void drawCommon(Art& art) {
    Atlas atlas;
    for (bool down : {false, true}) {
        const std::string state = down ? "_down" : "";
        for (const auto& [name, face] : {std::pair{"green", parts::green()}, std::pair{"gold", parts::gold()},
                                         std::pair{"purple", parts::purple()}, std::pair{"red", parts::red()},
                                         std::pair{"blue", parts::blue()}})
            atlas.add("button_" + std::string(name) + state, parts::button(220, 136, face, down));
        atlas.add("button_close" + state, parts::closeButton(down));
        atlas.add("button_left" + state, parts::arrowButton(true, down));
        atlas.add("button_right" + state, parts::arrowButton(false, down));
    }
    atlas.add("button_disabled", parts::button(220, 136, parts::grey()));
    atlas.add("panel", parts::panel(320, 320));
    atlas.add("plate", parts::plate(128, 96, 44));
    atlas.add("coin", parts::coin(128));
    addCoinFont(atlas);
    atlas.add("sign_message", emblem("!"));
    atlas.add("sign_question", emblem("?"));
    atlas.add("treasure", treasure());
    atlas.add("ticker", ticker());
    art.bundles.at("main").file("common_ui", std::string(Pack::LOAD_PATH) + "common/common_ui.ta",
                                atlas.pack("common_ui"));
}

}
