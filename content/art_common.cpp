// The atlas "common_ui", from which all screens are built, loaded with the bundle "main":
//
//   button_green button_gold button_purple button_red button_blue     what a player does, wins, looks at,
//   leaves,
//                                                                     shares; each also with "_down"
//   button_disabled
//   button_close button_left button_right                             round ones, each also with "_down"
//   panel plate                                                       a window; a dark field for numbers and
//   names coin
//
// Buttons, panel and plate grow without their edges. Layouts do not name them but the rows of the table
// "ui_common" that know how: {"_extends": "ui_common::greenButton", "name": "okButton", "x": 10, "y": 10,
// "width": 200, "label": "OK"}, and likewise goldButton, purpleButton, redButton, blueButton, closeButton,
// leftButton, rightButton, panel, plate, coin. "ui_common::shade" darkens what is behind a popup and keeps
// fingers off it.
#include "content/art.h"
#include "content/parts.h"

namespace dunmire::content {

namespace {

using Points = std::vector<std::pair<double, double>>;

/// White strokes with a shadow, on a button of 128.
Picture sign(const Gradient& face, bool down, const std::vector<Points>& strokes) {
    Picture picture = parts::roundButton(128, face, down);
    for (const Paint& paint : {Paint{0x000000, 0.35}, Paint{0xFFFFFF}}) {
        const double lower = (paint.color ? 0 : 4) + (down ? 6 : 0);
        for (Points points : strokes) {
            for (auto& [x, y] : points) y += lower;
            picture.line(points, 14, paint);
        }
    }
    return picture;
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
        atlas.add("button_close" + state,
                  sign(parts::red(), down, {{{46, 42}, {82, 78}}, {{82, 42}, {46, 78}}}));
        atlas.add("button_left" + state, sign(parts::purple(), down, {{{74, 34}, {48, 60}, {74, 86}}}));
        atlas.add("button_right" + state, sign(parts::purple(), down, {{{54, 34}, {80, 60}, {54, 86}}}));
    }
    atlas.add("button_disabled", parts::button(220, 136, parts::grey()));
    atlas.add("panel", parts::panel(320, 320));
    atlas.add("plate", parts::plate(128, 96, 44));
    atlas.add("coin", parts::coin(128));
    art.bundles.at("main").file("common_ui", std::string(Pack::LOAD_PATH) + "common/common_ui.ta",
                                atlas.pack("common_ui"));
}

}
