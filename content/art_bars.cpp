// Atlas "bar_ui", loaded with the bundle "main": the bars at the upper and lower edge of the screen, and their
// buttons.
//
//   top bottom               strips, stretched to the screen's width
//   plate title              background of the coins; the game's name
//   drawer drawer_handle     the menu at the right end
//   icon_... icon_..._off    round buttons, 60 units wide, each also with "_down"
//   remind                   the badge of buttons with news
//   select_...               buttons with the names of the halls
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

/// A strip of purple velvet, lit from above, with a golden edge toward the middle of the screen.
Picture strip(int height, bool top) {
    Picture picture(16, height);
    const double h = height;
    picture.panel(picture.all(), 0, top ? Gradient(0x2A0C4E, 0x4A2080) : Gradient(0x4A2080, 0x14062A));
    const double edge = top ? h - 6 : 0;
    picture.panel({0, top ? h - 44 : 6, 16, 38}, 0,
                  top ? Gradient(Paint{0xFFFFFF, 0}, Paint{0xFFFFFF, 0.12})
                      : Gradient(Paint{0xFFFFFF, 0.16}, Paint{0xFFFFFF, 0}));
    picture.panel({0, edge, 16, 6}, 0, house::gold());
    return picture;
}

Picture icon(const Gradient& face, std::string_view emoji, bool down, bool off = false) {
    Picture picture = parts::roundButton(120, face, down);
    const double sink = down ? 6 : 0;
    // dark signs need a lighter button
    const bool isDark = emoji == "👤" || emoji == "🎵";
    picture.withShadow(3, 3, 0.5, [&](Picture& on) {
        Picture sign(120, 120);
        sign.emoji(emoji, {28, 24 + sink, 64, 64});
        if (isDark) sign = sign.silhouette({0xFFFFFF});
        on.picture(sign, on.all());
    });
    if (off) {
        picture.line({{34, 88 + sink}, {86, 30 + sink}}, 13, {0x3A0610});
        picture.line({{34, 88 + sink}, {86, 30 + sink}}, 8, {0xFF5A4E});
    }
    return picture;
}

Picture hall(std::string_view name, std::string_view sign, const Gradient& face, bool down) {
    Picture picture = parts::button(520, 128, face, down);
    const double sink = down ? 8 : 0;
    picture.emoji(sign, {34, 24 + sink, 64, 64});
    picture.text(name, {108, 8 + sink, 340, 96},
                 {.size = 57,
                  .fill = Gradient(0xFFFFFF, 0xFFE9A8),
                  .outline = {0x1A0630},
                  .outlineWidth = 4,
                  .shadow = 0.5});
    // an arrow that stands for further halls
    picture.polygon({{456, 70 + sink}, {472, 46 + sink}, {488, 70 + sink}}, house::gold());
    return picture;
}

Picture badge() {
    Picture picture(56, 56);
    picture.ellipse({2, 4, 52, 52}, Paint{0x000000, 0.5});
    picture.ellipse({2, 1, 52, 52}, house::gold());
    picture.ellipse({6, 5, 44, 44}, Gradient(0xFF6B5E, 0xB0141E));
    picture.ellipse({13, 8, 30, 18}, Gradient(Paint{0xFFFFFF, 0.5}, Paint{0xFFFFFF, 0.05}));
    return picture;
}

/// The drawer's handle, which is turned over when the drawer is open.
Picture handle() {
    Picture picture(88, 120);
    picture.panel({0, 2, 120, 112}, 28, house::gold());
    picture.panel({5, 7, 120, 102}, 24, Gradient(0xA45BE8, 0x45117A));
    picture.panel({5, 7, 120, 50}, 24, Gradient(Paint{0xFFFFFF, 0.35}, Paint{0xFFFFFF, 0.05}));
    return picture;
}

/// The drawer, in the colours of the bar that it covers. Its upper edge lies above the screen.
Picture drawer() {
    Picture picture(128, 128);
    picture.panel({0, 0, 128, 128}, 0, house::gold());
    picture.panel({5, 0, 123, 122}, 0, Gradient(0x2A0C4E, 0x4A2080));
    return picture;
}

Picture arrow() {
    Picture picture(48, 64);
    for (double y : {4.0, 0.0})
        picture.line({{34, 10 + y}, {14, 32 + y}, {34, 54 + y}}, 11,
                     y > 0 ? Paint{0x000000, 0.4} : Paint{0xFFFFFF});
    return picture;
}

Picture title() {
    Picture picture(440, 104);
    picture.text("Dunmire Slots", picture.all().inset(6),
                 {.size = 64,
                  .fill = house::gold(),
                  .outline = {0x2A0D02},
                  .outlineWidth = 4,
                  .title = true,
                  .shadow = 0.7});
    return picture;
}

Picture experience(bool full) {
    Picture picture(248, 28);
    if (!full) return parts::plate(248, 28, 14);
    picture.panel({4, 4, 240, 20}, 10, Gradient(0x8CF0FF, 0x1478C8));
    picture.panel({8, 5, 232, 8}, 4, Paint{0xFFFFFF, 0.45});
    return picture;
}

Picture star() {
    Picture picture(80, 80);
    picture.star(40, 44, 38, 5, 0.52, Gradient(0x3A1602, 0x2A0D02));
    picture.star(40, 42, 34, 5, 0.52, house::gold());
    return picture;
}

}

void drawBars(Art& art) {
    Atlas atlas;
    atlas.add("top", strip(120, true));
    atlas.add("bottom", strip(152, false));
    atlas.add("title", title());
    atlas.add("drawer", drawer());
    atlas.add("drawer_handle", handle());
    atlas.add("drawer_arrow", arrow());
    atlas.add("remind", badge());
    atlas.add("exp_back", experience(false));
    atlas.add("exp", experience(true));
    atlas.add("star", star());
    for (bool down : {false, true}) {
        const std::string state = down ? "_down" : "";
        struct Icon {
            const char *name, *emoji;
            Gradient face;
        };
        for (const auto& [name, emoji, face] :
             {Icon{"leave", "🚪", parts::red()}, Icon{"account", "👤", parts::blue()},
              Icon{"advert", "🎬", parts::green()}, Icon{"mail", "✉️", parts::blue()},
              Icon{"gift", "🎁", parts::purple()}, Icon{"wheel", "🎡", parts::gold()},
              Icon{"rankings", "🏆", parts::purple()}, Icon{"collections", "💎", parts::purple()},
              Icon{"system", "⚙️", parts::grey()}, Icon{"offer", "🏷️", parts::red()},
              Icon{"quest", "📜", parts::gold()}, Icon{"music", "🎵", parts::purple()},
              Icon{"sound", "🔊", parts::purple()}, Icon{"board", "📣", parts::purple()}})
            atlas.add(fmt::format("icon_{}{}", name, state), icon(face, emoji, down));
        struct Hall {
            const char *key, *name, *sign;
            Gradient face;
        };
        for (const auto& [key, name, sign, face] :
             {Hall{"online", "MAIN HALL", "🎰", parts::purple()}, Hall{"quest", "QUESTS", "🗺️", parts::green()},
              Hall{"vip", "VIP LOUNGE", "👑", parts::gold()}, Hall{"classic", "CLASSICS", "🍒", parts::red()}})
            atlas.add(fmt::format("select_{}{}", key, state), hall(name, sign, face, down));
    }
    for (const auto& [name, emoji] :
         {std::pair{"music", "🎵"}, std::pair{"sound", "🔊"}, std::pair{"board", "📣"}})
        atlas.add(fmt::format("icon_{}_off", name), icon(parts::grey(), emoji, false, true));
    art.bundles.at("main").file("bar_ui", std::string(Pack::LOAD_PATH) + "common/bar_ui.ta",
                                atlas.pack("bar_ui"));
}

}
