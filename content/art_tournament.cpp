// Atlas "tournament": the panels beside the machines that show the players' positions.
#include "content/art.h"
#include "content/parts.h"

namespace dunmire::content {

namespace {

constexpr int HEIGHT = 932;

/// A panel that slides in from the left edge of the screen.
Picture drawer(int width) {
    Picture picture(width, HEIGHT);
    // The panel begins 60 pixels left of the picture. With a radius of 36, its left corners and
    // rim are cut off, and only the right side looks rounded.
    const Box all{-60, 0, width + 60.0, HEIGHT};
    picture.panel(all, 36, house::gold());
    picture.panel(all.inset(5), 31, Gradient(Paint{0x3A1668, 0.98}, Paint{0x12051F, 0.98}));
    // It ends at width - 5, so the golden rim on the right stays free of gloss.
    picture.gloss({-60, 5, width + 55.0, 200}, 31, 0.1);
    return picture;
}

/// A row of the list, for one player.
Picture row(int width, int height, const Gradient& fill, const Gradient& rim) {
    // The rim is a full panel under the fill, not an outline. With a see-through fill, as in
    // "to_rank", its colour shines through the whole row.
    Picture picture(width, height);
    picture.panel(picture.all(), 20, rim);
    picture.panel(picture.all().inset(3), 17, fill);
    return picture;
}

Picture chevron(bool left) {
    Picture picture(32, 56);
    // The two directions mirror each other in the width of 32: 7 becomes 25 and 23 becomes 9.
    const double tip = left ? 7 : 25, back = left ? 23 : 9;
    picture.line({{back, 8}, {tip, 28}, {back, 48}}, 8, {0xFFD25A});
    return picture;
}

/// The visible part of a hidden panel.
Picture handle() {
    Picture picture(100, 176);
    // Cut off on the left by the same 60 pixels as the drawers, with the same radius and rim, so
    // the handle matches them.
    const Box all{-60, 0, 160, 176};
    picture.panel(all, 36, house::gold());
    picture.panel(all.inset(5), 31, Gradient(0x4C1D80, 0x190830));
    picture.emoji("🏆", {12, 24, 68, 68});
    picture.line({{36, 108}, {56, 130}, {36, 152}}, 9, {0xFFD25A});
    return picture;
}

Picture trophy() {
    Picture picture(120, 120);
    picture.light(60, 60, 60, {house::GOLD, 0.7});
    picture.withShadow(5, 4, 0.5, [](Picture& on) { on.emoji("🏆", {18, 16, 84, 84}); });
    return picture;
}

}

void drawTournament(Art& art) {
    Atlas atlas;
    atlas.add("digest", drawer(304));
    atlas.add("detail", drawer(424));
    atlas.add("bar", row(404, 114, Gradient(0x8E4AD0, 0x4A1A86), house::gold()));
    // The opening arrow points right, the way the panel slides in; the closing one points left.
    atlas.add("open", chevron(false));
    atlas.add("close", chevron(true));
    atlas.add("tab", handle());
    atlas.add("trophy", trophy());
    Picture frame(108, 108);
    frame.panel(frame.all(), 14, house::gold());
    // Leaves a dark field of 100 by 100 inside a rim of 4.
    frame.panel(frame.all().inset(4), 10, Gradient(0x251040, 0x0C0316));
    atlas.add("portrait", std::move(frame));
    // The same size as "to_rank" below, so both fit one place.
    atlas.add("me", row(344, 140, Gradient(0x8E4AD0, 0x4A1A86), house::gold()));
    atlas.add("to_rank", row(344, 140, Gradient(Paint{0x0C0316, 0.6}), Gradient(Paint{0x7A3CC2, 0.8})));
    art.bundles.at("main").file("tournament", std::string(Pack::LOAD_PATH) + "common/tournament.ta",
                                atlas.pack("tournament"));
}

}
