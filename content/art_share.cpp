// Parts of the picture that friends see when a player shares a win. The game puts it together on one of three
// backgrounds: a small picture at 183, 173 (284 wide), the player's name at 580, 200 and the win at 580, 316
// (both 540 by 100). The number of a new level is at 847, 317 (255 by 115).
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

constexpr int WIDTH = 1200, HEIGHT = 630;

Lettering gold(double size) {
    return {.size = size,
            .fill = house::gold(),
            .outline = {0x3A1102},
            .outlineWidth = size * 0.07,
            .title = true,
            .shadow = 0.7};
}

Picture paper(std::string_view headline, std::string_view before, const Box& place = {535, 290, 630, 36}) {
    Picture picture(WIDTH, HEIGHT);
    picture.fill(Gradient(Paint{0x1E0A38, 0.55}, Paint{0x0A0314, 0.75}));
    picture.panel({90, 120, 1060, 400}, 48, Gradient(Paint{0x5A2E06, 0.9}));
    picture.panel({94, 122, 1052, 392}, 46, house::gold());
    picture.panel({104, 132, 1032, 372}, 38, Gradient(Paint{0x4C1D80, 0.97}, Paint{0x190830, 0.97}));
    picture.panel({173, 163, 304, 304}, 26, house::gold());
    picture.text(headline, {150, 18, 900, 130}, gold(112));
    picture.text(before, place, {.size = 30, .fill = 0xE8D8FF});
    picture.panel({260, 534, 680, 70}, 35, parts::green());
    picture.text("Follow the link for free coins!", {260, 534, 680, 66},
                 {.size = 38, .fill = 0xFFFFFF, .outline = {0x0A3A14, 0.6}, .outlineWidth = 3});
    return picture;
}

/// A small square picture with a background of its own.
Picture moment(std::string_view symbol, const Gradient& ground) {
    Picture picture(568, 568);
    picture.fill(ground);
    picture.light(284, 270, 280, {0xFFE9A8, 0.7});
    picture.withShadow(14, 12, 0.5, [&](Picture& on) { on.emoji(symbol, {94, 94, 380, 380}); });
    return picture;
}

}

void drawShare(Art& art) {
    const std::string folder = std::string(Pack::LOAD_PATH) + "share/";
    art.pack.write(folder + "levelup.png", paper("Level Up!", "just reached level", {570, 356, 310, 36}).png());
    art.pack.write(folder + "bonus.png", paper("Dunmire Slots", "just won").png());
    art.pack.write(folder + "jackpot.png", paper("Jackpot!", "just hit a jackpot of").png());

    struct Kind {
        int id;
        const char *file, *symbol;
        Gradient ground;
        /// True: the file's name contains the machine's number; at present all machines have the same picture.
        bool ofMachine = false;
    };
    Value pictures = Value::object();
    for (const Kind& kind : {Kind{101, "levelup", "⭐", parts::purple()},
                             {102, "bigwin", "🎉", parts::red()},
                             {103, "bonus", "🎁", parts::blue(), true},
                             {104, "lucky", "🍀", parts::green(), true},
                             {105, "jackpot", "💎", parts::purple(), true},
                             {106, "invite", "🎰", parts::gold()},
                             {107, "scatter", "🎡", parts::blue(), true}}) {
        const std::string path = fmt::format("image/sns/{}.jpg", kind.file);
        art.pack.write(path, moment(kind.symbol, kind.ground).jpeg());
        const Value row = Value::object({{"image", path}});
        if (!kind.ofMachine) pictures.set(std::to_string(kind.id), row);
        for (const Machine& machine : art.machines) {
            if (kind.ofMachine) pictures.set(std::to_string(kind.id % 100 * 1000 + machine.id()), row);
        }
    }
    art.bundles.at("main").table("sns_picture", pictures);
}

}
