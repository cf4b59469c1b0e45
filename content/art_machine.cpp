/*
 * Draws the slot machine and hands it to the bundles of the three halls. The cabinets are painted
 * per material and written as files of their own. Control bar, buttons, reel effects and titles
 * share one atlas, which is written once and then linked from each hall. The payline charts stay
 * outside the atlas as PNG files, and the halls receive a table that maps a chart's name to its
 * path.
 */
#include "content/Materials.h"
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

constexpr int REEL_LIGHTS = 4; ///< number of frames

/// The shadow of the frame on the upper and lower end of the reels. It is stretched over the window.
Picture glass() {
    // Sixteen pixels of width are enough, because the picture does not change from left to right.
    // Between y 22 and 306 it stays transparent, so the symbols show through.
    Picture picture(16, 320);
    picture.panel({0, 0, 16, 22}, 0, Gradient(Paint{0x000000, 0.6}, Paint{0x000000, 0}));
    picture.panel({0, 306, 16, 14}, 0, Gradient(Paint{0x000000, 0}, Paint{0x000000, 0.5}));
    return picture;
}

// The plate is made in whole pixels and then drawn into the box. With a fractional width or height
// the two sizes would differ slightly.
void plate(Picture& picture, const Box& box, double radius) {
    picture.picture(parts::plate(int(box.width), int(box.height), radius), box);
}

/// Font size at which capitals are two millimetres high on a phone.
constexpr double READABLE = 57;

// The word takes the top of its plate: it starts 10 below the edge and is 56 high, so 78 of the
// 144 pixels stay free below it.
void caption(Picture& picture, const Box& box, std::string_view text) {
    picture.text(text, {box.x + 6, box.y + 10, box.width - 12, 56}, {.size = READABLE, .fill = 0xD9B8FF});
}

/// The control bar with its plates. The words are part of the picture, so that they move with it.
Picture bar() {
    Picture picture = parts::bar(1920);
    struct Plate {
        double x, width;
        const char* word;
    };
    for (const auto& [x, width, word] :
         {Plate{184, 176, "LINES"}, Plate{500, 240, "LINE BET"}, Plate{880, 348, "TOTAL BET"}}) {
        const Box box{x, 34, width, 144};
        plate(picture, box, 24);
        caption(picture, box, word);
    }
    return picture;
}

struct Face {
    const char* name;
    int width, height;
    Gradient gradient;
    const char *word, *small; ///< small: a second line below the word
    double size;
    double upper = 1; ///< part of the height that the word uses; a number is written below
};

/// A button of the control bar with its word.
Picture button(const Face& face, bool down) {
    Picture picture = parts::button(face.width, face.height, face.gradient, down);
    // A pressed button has its text 8 pixels lower. The height stays the same, so the letters do
    // not change size between the two states.
    Box text{14, down ? 22.0 : 14.0, face.width - 28.0, face.height - 42.0};
    // This comes before the split for the second line, which divides whatever height is left here.
    // For a height of 236 and a share of 0.42 the word gets (236 - 42) * 0.42, about 81 pixels.
    text.height *= face.upper;
    // Word, gap of 4 and small line together must fill the height, with both lines in proportion
    // to their font sizes. For "SPIN" that is 190 / (1 + 57 / 96), about 119 for the word and 71
    // for the small line. The first character is read without a check, so `small` must not be
    // null.
    if (*face.small) text.height = (text.height - 4) / (1 + READABLE / face.size);
    const Lettering letters{.size = face.size,
                            .fill = Gradient(0xFFFFFF, 0xFFE9A8),
                            .outline = {darker(face.gradient.bottom.color, 0.55)},
                            .outlineWidth = face.size * 0.09,
                            .shadow = 0.5};
    picture.text(face.word, text, letters);
    if (*face.small) {
        Lettering fine = letters;
        fine.size = READABLE;
        fine.outlineWidth = 4;
        const double top = text.y + text.height + 4;
        picture.text(face.small, {text.x, top, text.width, text.height * READABLE / face.size}, fine);
    }
    return picture;
}

/// The frame around a winning cell.
Picture cellFrame() {
    Picture picture(216, 216);
    // Each of the three frames starts 3 pixels further in than the one before, and its corner
    // radius is 3 smaller, so the corners stay concentric.
    picture.frame({2, 2, 212, 212}, 34, 16, {Paint{house::GOLD, 0.35}, Paint{house::GOLD, 0.35}});
    picture.frame({5, 5, 206, 206}, 31, 10, house::gold());
    picture.frame({8, 8, 200, 200}, 28, 3, {Paint{0xFFFFFF, 0.9}, Paint{0xFFFFFF, 0.2}});
    return picture;
}

/// The light over a reel during a near win: a glow at its sides, and bulbs that light up in turn from top to
/// bottom.
Picture reelLight(int frame) {
    // Bulbs stand 40 pixels apart and every fourth one is lit: frame 0 lights 0, 4, 8 and 12,
    // frame 1 lights 1, 5, 9 and 13. As 16 is a multiple of the number of frames, each frame
    // lights equally many, and the step from the last frame back to the first continues the
    // movement.
    constexpr int WIDTH = 220, HEIGHT = 640, BULBS = 16, STEP = HEIGHT / BULBS, EVERY = REEL_LIGHTS;
    Picture glow(WIDTH, HEIGHT);
    glow.panel(glow.all(), 0, Paint{0xFFB020, 0.14});
    // The strips start outside the picture and reach 40 beyond its top and bottom, so 24 pixels of
    // each are visible and the ends are not rounded off.
    for (double x : {-20.0, WIDTH - 24.0}) glow.panel({x, -40, 44, HEIGHT + 80.0}, 0, 0xFFB830);
    // Only the glow is blurred. The bulbs are drawn afterwards and keep their sharp edges.
    Picture picture = glow.blurred(11);
    for (double x : {9.0, WIDTH - 9.0}) {
        for (int bulb = 0; bulb < BULBS; ++bulb) {
            const double y = (bulb + 0.5) * STEP;
            const bool isLit = bulb % EVERY == frame;
            if (isLit) picture.light(x, y, 44, {0xFFF6D0, 1});
            picture.ellipse({x - 8, y - 8, 16, 16}, isLit ? Gradient(0xFFFFFF, 0xFFF0B0) : house::gold());
        }
    }
    return picture;
}

/// A piece of a payline. It is white, and the layout tints it.
Picture linePiece() {
    Picture picture(32, 16);
    picture.panel({0, 2, 32, 12}, 0, Gradient(0xFFFFFF, 0xB8B8B8));
    picture.panel({0, 4, 32, 4}, 0, 0xFFFFFF);
    return picture;
}
// A disc for the bends of a payline. Its diameter of 12 equals the thickness of the line piece and
// it uses the same colours, so both must change together.
Picture lineJoint() {
    Picture picture(16, 16);
    picture.ellipse({2, 2, 12, 12}, Gradient(0xFFFFFF, 0xB8B8B8));
    return picture;
}

/// Rays behind a winning symbol, which fade toward their ends.
Picture burst() {
    constexpr int RAYS = 20, STEPS = 16;
    constexpr double MIDDLE = 256, HALF = 0.062;
    Picture rays(512, 512);
    for (int i = 0; i < RAYS; ++i) {
        // Long and short rays alternate. This needs an even number of rays, or two short ones
        // would meet where the circle closes. The long ones end at 252, just inside the half width
        // of 256.
        const double angle = 6.2831853 * i / RAYS, reach = i % 2 ? 252 : 200;
        // A polygon is filled with one paint here, so a ray is cut into 16 pieces whose opacity
        // falls from 0.9 at the centre to about 0.06 at the tip.
        for (int step = 0; step < STEPS; ++step) {
            auto corner = [&](int at, double side) {
                const double radius = reach * at / STEPS;
                return std::pair{MIDDLE + radius * std::cos(angle + side * HALF),
                                 MIDDLE + radius * std::sin(angle + side * HALF)};
            };
            const double left = 1 - double(step) / STEPS;
            rays.polygon({corner(step, -1), corner(step + 1, -1), corner(step + 1, 1), corner(step, 1)},
                         Paint{0xFFE08A, 0.9 * left});
        }
    }
    Picture picture = rays.blurred(3);
    picture.light(MIDDLE, MIDDLE, 240, {0xFFC83A, 0.8});
    picture.light(MIDDLE, MIDDLE, 200, {0xFFE9A8, 0.9});
    return picture;
}

Picture title(std::string_view text, int width) {
    Picture picture(width, 150);
    picture.text(text, picture.all().inset(8),
                 {.size = 104,
                  .fill = house::gold(),
                  .outline = {0x3A1102},
                  .outlineWidth = 7,
                  .title = true,
                  .shadow = 0.7});
    return picture;
}

/// The chart of paylines in the pay table: a small window for each line. On machines that pay ways it shows a
/// few examples.
Picture paylineChart(int lineCount) {
    constexpr int ALL_WAYS = 243, EXAMPLES = 15;
    // The count 243 doubles as the mark of a machine that pays ways: three rows on five reels give
    // 3^5 combinations.
    const bool isWays = lineCount == ALL_WAYS;
    const int count = isWays ? EXAMPLES : lineCount;
    constexpr int COLUMNS = 5, CELL = 38, STEP_X = 296, STEP_Y = 150;
    // The division rounds up to full rows: 20 lines need 4 rows, and the 15 examples need 3, which
    // makes a picture of 1480 by 450.
    Picture picture(COLUMNS * STEP_X, (count + COLUMNS - 1) / COLUMNS * STEP_Y);
    const Value lines = paylines(lineCount);
    for (int i = 0; i < count; ++i) {
        // Picks examples spread over all ways: 40, 111, 182, then 253 - 243 = 10. As 71 and 243
        // have no common factor, none is repeated.
        const int line = isWays ? (i * 71 + 40) % ALL_WAYS : i;
        // Integer division and remainder give row and column. Window 7 is in column 2 of row 1, at
        // x 666 and y 160. The 74 pixels on the left hold the line's number.
        const double x = i % COLUMNS * STEP_X + 74, y = i / COLUMNS * STEP_Y + 10;
        if (!isWays)
            picture.text(std::to_string(i + 1), {x - 70, y, 58, 3.0 * CELL},
                         {.size = 44, .fill = house::gold()});
        std::vector<std::pair<double, double>> points;
        for (int cell = 0; cell < 15; ++cell) {
            picture.panel({x + cell % 5 * CELL + 2.0, y + cell / 5 * CELL + 2.0, CELL - 4.0, CELL - 4.0}, 6,
                          Paint{0xFFFFFF, 0.14});
        }
        // A payline lists its cells as numbers that run row by row through five columns, so cell 7
        // is column 2, row 1. The centres are joined in the order of the list.
        for (const Value& cell : lines[line].items()) {
            const double left = x + cell.integer() % 5 * CELL, top = y + cell.integer() / 5 * CELL;
            picture.panel({left + 2, top + 2, CELL - 4.0, CELL - 4.0}, 6, house::gold());
            points.emplace_back(left + CELL / 2.0, top + CELL / 2.0);
        }
        picture.line(points, 6, {0x7A1FA8});
    }
    return picture;
}

}

void drawMachineParts(Art& art) {
    // The lambda keeps its own copy of the material's name but refers to the pack. It may
    // therefore outlive its turn of the loop, but not the pack.
    for (const std::string& material : materials())
        art.pack.paint("cabinet " + material, "", [material, &pack = art.pack] {
            pack.write(cabinetPath(material), cabinetOf(material).pack("cabinet"));
        });
    Atlas atlas;
    atlas.add("glass", glass());
    atlas.add("bar", bar());
    atlas.add("bar_side", parts::bar(8));
    Picture lock(72, 72);
    lock.emoji("🔒", lock.all().inset(6));
    atlas.add("jackpot_lock", std::move(lock));

    // Every face is drawn twice, and the pressed version takes the same name with "_down" added.
    // "lucky" and "free" keep their word in the upper 42 percent to leave room for a number.
    for (const Face& face : {Face{"spin", 420, 236, parts::green(), "SPIN", "HOLD: AUTO", 96},
                             Face{"stop", 420, 236, parts::red(), "STOP", "AUTO", 96},
                             Face{"lucky", 420, 236, parts::gold(), "LUCKY SPINS", "", READABLE, 0.42},
                             Face{"free", 420, 236, parts::blue(), "FREE SPINS", "", READABLE, 0.42},
                             Face{"max", 224, 144, parts::gold(), "MAX", "BET", READABLE},
                             Face{"plus", 124, 132, parts::purple(), "+", "", 84},
                             Face{"minus", 124, 132, parts::purple(), "−", "", 84},
                             Face{"pays", 148, 144, parts::purple(), "PAYS", "", READABLE}}) {
        atlas.add(face.name, button(face, false));
        atlas.add(std::string(face.name) + "_down", button(face, true));
    }
    atlas.add("cell_frame", cellFrame());
    for (int frame = 0; frame < REEL_LIGHTS; ++frame)
        atlas.add(fmt::format("reel_light{}", frame), reelLight(frame));
    atlas.add("line", linePiece());
    atlas.add("line_joint", lineJoint());
    atlas.add("burst", burst());
    Picture treasure(480, 480);
    treasure.withShadow(16, 10, 0.6, [](Picture& layer) { layer.emoji("🎁", {30, 30, 420, 420}); });
    atlas.add("treasure", std::move(treasure));
    for (const auto& [name, text] :
         {std::pair{"title_free", "Free Spins"}, std::pair{"title_bonus", "Bonus Game"},
          std::pair{"title_lucky", "Lucky Spins"}, std::pair{"title_won", "You Won!"},
          std::pair{"title_none", "Not This Time"}})
        atlas.add(name, title(text, 900));

    const std::string folder = std::string(Pack::LOAD_PATH) + "slots/", pictures = folder + "slot_ui.ta";
    art.pack.write(pictures, atlas.pack("slot_ui"));
    // the charts are large and rarely opened, so they are loaded on demand
    Value later = Value::object();
    // Each count must be one that paylines() can deliver, with at least as many lines as the chart
    // reads. The key "paylines_20" leads to the file of the same name.
    for (int count : {5, 20, 25, 243}) {
        const std::string name = fmt::format("paylines_{}", count), path = folder + name + ".png";
        art.pack.write(path, paylineChart(count).png());
        later.set(name, path);
    }
    for (const char* hall : {"online", "quest", "vip"}) {
        art.bundles.at(hall).link("slot_ui", pictures);
        art.bundles.at(hall).table("slots_resource", later);
    }
}

}
