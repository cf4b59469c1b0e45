/*
 * Draws the login screen and puts it into the bundle "preload". The background is painted
 * separately and stored as a JPEG, while the title, buttons, panel and avatar are collected in one
 * atlas. That atlas is packed after its last picture was added, because the packed result goes
 * straight into the bundle.
 */
#include "content/art.h"
#include "content/parts.h"

namespace dunmire::content {

namespace {

/// The login screen: the casino at night.
Picture background() {
    Picture picture(1280, 854);
    picture.fill(Gradient(0x3A1766, 0x0A0314));
    picture.light(640, 250, 620, {house::VIOLET, 0.6});
    picture.light(640, 230, 300, {house::GOLD, 0.28});
    for (int i = 0; i < 16; ++i) {
        // The rays fan out below the light at (640, 250), since y grows downward and the sine
        // stays positive. A lower corner is about 880 away, so a reach of 1100 runs past it.
        const double angle = 3.14159 * (i + 0.5) / 16, reach = 1100;
        picture.polygon({{640, 250},
                         {640 + reach * std::cos(angle - 0.045), 250 + reach * std::sin(angle - 0.045)},
                         {640 + reach * std::cos(angle + 0.045), 250 + reach * std::sin(angle + 0.045)}},
                        Paint{house::GOLD, 0.05});
    }
    unsigned seed = 7;
    // The fixed seed scatters the same sparks on every run. Unsigned overflow wraps by definition,
    // and the shift keeps the upper 24 of 32 bits, so the quotient lies in [0, 1) and `most`
    // itself is never returned.
    auto draw = [&seed](double most) {
        return most * ((seed = seed * 1664525 + 1013904223) >> 8) / 16777216.0;
    };
    for (int i = 0; i < 90; ++i) {
        const double x = draw(1280), y = draw(854), size = 1 + draw(3);
        picture.light(x, y, size * 4, {house::GOLD, 0.35});
        picture.ellipse({x - size / 2, y - size / 2, size, size}, Paint{0xFFF6D8, 0.9});
    }
    // Wide screens cut the picture off at the top and bottom, narrow ones at the sides. These parts are always
    // visible.
    picture.emoji("🎰", {92, 500, 190, 190});
    picture.emoji("💎", {1006, 540, 150, 150});
    picture.emoji("🍒", {1104, 424, 96, 96});
    picture.emoji("🍀", {82, 392, 90, 90});
    return picture;
}

}

void drawLogin(Art& art) {
    Atlas atlas;
    Picture title(1240, 300);
    title.text("Dunmire Slots", title.all().inset(20),
               {.size = 190,
                .fill = house::gold(),
                .outline = {0x3A1102},
                .outlineWidth = 12,
                .title = true,
                .shadow = 0.7});
    atlas.add("title", std::move(title));
    struct Kind {
        const char* name;
        Gradient gradient;
    };
    for (const auto& [name, gradient] :
         {Kind{"guest", parts::green()}, Kind{"social", parts::blue()}, Kind{"google", parts::red()}}) {
        atlas.add(name, parts::button(760, 152, gradient));
        atlas.add(std::string(name) + "_down", parts::button(760, 152, gradient, true));
    }
    atlas.add("panel", parts::panel(1200, 960));
    atlas.add("close", parts::closeButton());
    Picture avatar(192, 192);
    avatar.ellipse(avatar.all(), house::gold());
    avatar.ellipse(avatar.all().inset(7), Gradient(house::VIOLET, house::PURPLE));
    avatar.emoji("🎩", avatar.all().inset(42));
    atlas.add("avatar", std::move(avatar));

    auto& preload = art.bundles.at("preload");
    const std::string folder = std::string(Pack::LOAD_PATH) + "login/";
    preload.file("login_ui", folder + "login_ui.ta", atlas.pack("login_ui"));
    // JPEG has no transparency, which works here because the gradient fills the whole picture
    // first.
    preload.file("login_background", folder + "background.jpg", background().jpeg());
}

}
