// Atlas "room_ui": control bar, jackpots and menus of a VIP room, and the start of its free spins.
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

using parts::words;

/// The colours of a jackpot.
struct Metal {
    // Serves twice: it is printed on the pictures and it ends their atlas names, so 3 leads to
    // "jackpot_x3", "jackpot_x3_tall" and "jackpot_x3_sign". A changed number renames all three.
    int symbols;
    Gradient fill;
    // Second colour of the lettering, which starts from white.
    uint32_t glow;
};
const Metal METALS[] = {{3, {0x3F7AD8, 0x12265E}, 0x8AC8FF},
                        {4, {0x9A4AE0, 0x34105E}, 0xE0A8FF},
                        {5, {0xE08A1E, 0x6A2404}, 0xFFE08A}};

// Draws one of two layouts, chosen by height alone: at 88 the label stands left of the number
// field, at 168 it stands above it.
Picture meter(const Metal& metal, int width, int height) {
    Picture picture(width, height);
    const bool isTall = height > 100;
    // Half the height gives the flat meter round ends, 44 at a height of 88.
    const double radius = isTall ? 36 : height / 2.0;
    // The gold shows only as a rim of 4 pixels, because the next panel covers the rest. Its radius
    // shrinks by the same 4, which keeps the two curves parallel.
    picture.panel(picture.all().inset(1), radius, house::gold());
    picture.panel(picture.all().inset(5), radius - 4, metal.fill);
    picture.gloss(picture.all().inset(5), radius - 4, 0.25);
    // The dark field stays empty here. For 500 by 168 it is 472 by 82 at 14, 72; for 432 by 88 it
    // is 330 by 68 at 92, 10.
    const Box number =
        isTall ? Box{14, 72, width - 28.0, height - 86.0} : Box{92, 10, width - 102.0, height - 20.0};
    picture.panel(number, isTall ? 24 : number.height / 2,
                  Gradient(Paint{0x08020F, 0.85}, Paint{0x1A0A2E, 0.7}));
    picture.text(isTall ? fmt::format("{} JACKPOTS WIN", metal.symbols) : fmt::format("x{}", metal.symbols),
                 isTall ? Box{10, 8, width - 20.0, 62} : Box{10, 4, 84, height - 8.0},
                 words(isTall ? 38 : 48, {0xFFFFFF, metal.glow}));
    return picture;
}

Picture sign(const Metal& metal) {
    Picture picture(600, 176);
    picture.panel(picture.all().inset(4), 80, house::gold());
    picture.panel(picture.all().inset(12), 72, metal.fill);
    picture.gloss(picture.all().inset(12), 72, 0.3);
    picture.text(fmt::format("{} symbols", metal.symbols), picture.all().inset(24),
                 words(84, {0xFFFFFF, metal.glow}));
    return picture;
}

/// A number of machines, seen from above.
void cabinets(Picture& picture, const Box& box, int count) {
    // Two columns and two rows with a gap of 6: a box of 64 by 52 gives places of 29 by 23.
    const double width = (box.width - 6) / 2, height = (box.height - 6) / 2;
    for (int i = 0; i < 4; ++i) {
        // The integer results of i % 2 and i / 2 are the column and the row, so i = 3 lands at the
        // lower right.
        const Box one{box.x + i % 2 * (width + 6), box.y + i / 2 * (height + 6), width, height};
        // Places from count onwards stay as dark shadows, so the grid keeps its shape for every
        // count.
        picture.panel(one, 6, i < count ? house::gold() : Gradient(Paint{0x000000, 0.35}));
        if (i < count) picture.panel(one.inset(4), 3, Gradient(0x8E4AD0, 0x3A1166));
    }
}

Picture choice(int width, int height) {
    Picture picture(width, height);
    picture.panel(picture.all().inset(2), 26, Gradient(0xB888E8, 0x5A2A9A));
    picture.panel(picture.all().inset(6), 22, Gradient(0x5A2A9A, 0x2A0F52));
    return picture;
}

// The emoji's size follows the height and its left edge the width. At 776 by 116 it ends at x =
// 172 and the text box begins at about 186; a much narrower picture would make them overlap.
Picture lock(int width, int height) {
    Picture picture(width, height);
    picture.panel(picture.all(), 26, Gradient(0x2A0F52, 0x12051F));
    picture.frame(picture.all().inset(2), 24, 4, house::gold());
    picture.emoji("🔒", {width * 0.12, height * 0.16, height * 0.68, height * 0.68});
    picture.text("VIP level 5 and up", {width * 0.24, 0, width * 0.7, double(height)}, words(52, house::gold()));
    return picture;
}

// One button of the control bar. The word's box applies to the raised button; the pressed one
// shifts it down.
struct Face {
    const char *name, *word;
    int width, height;
    Gradient gradient;
    double size, left, top, wide, high; ///< font size and box of the word
};

}

void drawVipRoom(Art& art) {
    Atlas atlas;
    atlas.add("bar", parts::bar(1920, {{848, 612}}));
    for (const Metal& metal : METALS) {
        const std::string name = fmt::format("jackpot_x{}", metal.symbols);
        atlas.add(name, meter(metal, 432, 88));
        atlas.add(name + "_tall", meter(metal, 500, 168));
        atlas.add(name + "_sign", sign(metal));
    }

    for (const Face& face : {Face{"stop", "STOP", 420, 236, parts::red(), 96, 20, 30, 380, 150},
                             Face{"auto_stop", "STOP AUTO", 420, 236, parts::red(), 54, 20, 22, 380, 80},
                             Face{"bet", "TOTAL BET", 388, 144, parts::purple(), 57, 12, 8, 364, 60},
                             Face{"machines", "SLOTS", 236, 144, parts::purple(), 57, 12, 8, 212, 60}}) {
        for (const bool down : {false, true}) {
            Picture picture = parts::button(face.width, face.height, face.gradient, down);
            // A pressed button moves its word and its symbol down by the same 6 pixels, so they
            // stay together.
            const double lower = down ? 6 : 0;
            picture.text(face.word, {face.left, face.top + lower, face.wide, face.high}, words(face.size));
            // The size decides what is added: a height of 144 marks the two buttons with a symbol,
            // and a width above 300 tells the bet button (388) from the machines button (236). New
            // sizes in the table must respect both limits.
            if (face.height == 144) {
                const bool isBet = face.width > 300;
                // the bet menu opens upward
                if (isBet)
                    picture.polygon({{330, 114 + lower}, {348, 86 + lower}, {366, 114 + lower}}, house::gold());
                else
                    cabinets(picture, {28, 70 + lower, 64, 52}, 4);
            }
            // The raised picture has the plain name, the pressed one the same name with "_down".
            // The move comes last, as the picture is spent afterwards.
            atlas.add(std::string(face.name) + (down ? "_down" : ""), std::move(picture));
        }
    }

    // Shared by the choices and their mark, so that the mark's frame fits exactly around a choice.
    constexpr int WIDTH = 248, HEIGHT = 116;
    atlas.add("choice", choice(WIDTH, HEIGHT));
    Picture mark(WIDTH, HEIGHT);
    mark.frame(mark.all().inset(2), 26, 9, house::gold());
    atlas.add("choice_mark", std::move(mark));
    // The grid ends at x = 124 and the number's box starts at 136, so they don't touch.
    for (int count = 1; count <= 4; ++count) {
        Picture machines = choice(WIDTH, HEIGHT);
        cabinets(machines, {34, 22, 90, 72}, count);
        machines.text(std::to_string(count), {136, 8, 92, 100}, words(72, house::gold()));
        atlas.add(fmt::format("machines_{}", count), std::move(machines));
    }
    // As wide as three choices plus 32, which makes 776.
    atlas.add("machines_lock", lock(3 * WIDTH + 32, HEIGHT));

    Picture title(1200, 280);
    title.text("You Won", title.all().inset(14),
               {.size = 150,
                .fill = {0xFFFFFF, 0x7AE8FF},
                .outline = {0x0A3A7A},
                .outlineWidth = 13,
                .title = true,
                .shadow = 0.9});
    atlas.add("you_got", std::move(title));
    // northern lights behind the machines during free spins
    Picture aurora(64, 64);
    aurora.fill({Paint{0x40FFE0, 0.5}, Paint{0x3A5AFF, 0.12}});
    atlas.add("aurora", std::move(aurora));
    // Packing has to follow the last add, since the atlas is written with what it holds at this
    // point.
    art.bundles.at("vip").file("room_ui", std::string(Pack::LOAD_PATH) + "slots/room_ui.ta",
                               atlas.pack("room_ui"));
}

}
