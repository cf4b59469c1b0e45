// Atlas "daily_ui": the calendar of the daily bonus. Atlas "rotary_table_ui": the wheel of fortune, in one
// version for the daily spin and one for bought spins.
#include "content/art.h"
#include "content/parts.h"

#include <cairo.h>
#include <fmt/format.h>

#include <cmath>

namespace dunmire::content {

namespace {

constexpr double TURN = 6.283185307;

// --- calendar

Picture card(const Gradient& face) {
    Picture picture(216, 372);
    picture.panel(picture.all(), 34, house::gold());
    picture.panel(picture.all().inset(5), 29, face);
    picture.gloss({10, 9, 196, 130}, 26, 0.22);
    // The dark field at the foot ends at y 367, 5 above the card's edge, and so leaves the golden
    // border free.
    picture.panel({5, 276, 206, 91}, 29, Gradient(Paint{0x0A0314, 0.55}, Paint{0x0A0314, 0.75}));
    return picture;
}

/// The light around today's card, which measures 216 by 372.
Picture today() {
    // The picture is 40 pixels larger than the card on every side. The light itself starts 10
    // outside the card, and the blur spreads it further.
    Picture light(296, 452);
    light.panel({30, 30, 236, 392}, 44, 0xFFE27A);
    Picture picture = light.blurred(11);
    // The card's shape is cut out after the blur, which would otherwise soften the hole. The
    // opening lets the card show through, and OVER must return before the frame is drawn.
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_CLEAR);
    picture.panel({40, 40, 216, 372}, 34, Paint{0});
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_OVER);
    picture.frame({38, 38, 220, 376}, 36, 8, Gradient(0xFFFFFF, 0xFFE27A));
    return picture;
}

/// A pile of coins; each day of the series adds one.
Picture pile(int coins) {
    // `coins` must be from 1 to 7, because it selects entries from the seven places below.
    Picture picture(200, 180);
    const Picture coin = parts::coin(128);
    picture.light(100, 100, 100, {house::GOLD, 0.15 + 0.06 * coins});
    const std::pair<int, int> places[] = {{0, 0},    {-40, 10}, {40, 10}, {-20, -34},
                                          {22, -34}, {0, 30},   {0, -66}};
    // Drawing runs backward, so the first coin ends on top. A coin keeps its place from day to day
    // when another one joins the pile.
    for (int i = coins - 1; i >= 0; --i) {
        const double x = 100 + (coins == 1 ? 0 : places[i].first), y = 104 + places[i].second;
        picture.withShadow(4, 4, 0.5, [&](Picture& on) {
            // Gives each coin a fixed tilt between -20 and 19 degrees that looks random: -20 for
            // the first, -7 for the second, 6 for the third.
            on.picture(coin.turned((i * 53) % 40 - 20), {x - 38, y - 38, 76, 76});
        });
    }
    return picture;
}

/// A tick, drawn up to `part` of its length.
Picture tick(double part) {
    // The first 35 percent of the animation belong to the short stroke, the rest to the long one.
    constexpr double BEND = 0.35;
    const std::pair<double, double> start{34, 86}, bend{72, 126}, end{148, 38};
    auto between = [](auto a, auto b, double t) {
        return std::pair(a.first + (b.first - a.first) * t, a.second + (b.second - a.second) * t);
    };
    // The limit of 1 stops the short stroke at the bend. For a part of 0.125 it ends near (48,
    // 100). For 0.5 it is complete, and the long stroke has covered 0.15 / 0.65 of its way, to
    // about (90, 106).
    std::vector<std::pair<double, double>> points{start, between(start, bend, std::min(part / BEND, 1.0))};
    if (part > BEND) points.push_back(between(bend, end, (part - BEND) / (1 - BEND)));
    Picture picture(180, 160);
    // The wider dark line lies below the green one and leaves an outline of 6 on both sides.
    picture.line(points, 34, {0x06420F});
    picture.line(points, 22, {0x5BE070});
    return picture;
}

void drawCalendar(Art& art) {
    constexpr int TICKS = 8;
    Atlas atlas;
    atlas.add("day", card(parts::purple()));
    atlas.add("day7", card(parts::gold()));
    atlas.add("today", today());
    for (int day = 1; day <= 7; ++day) atlas.add(fmt::format("pile{}", day), pile(day));
    // Counting from i + 1 means the first frame already shows a piece of the tick and tick_7 shows
    // all of it.
    for (int i = 0; i < TICKS; ++i) atlas.add(fmt::format("tick_{}", i), tick((i + 1.0) / TICKS));
    // letters of "daily_font", which are shown at half their size
    const Lettering letters{
        .size = 46, .fill = house::gold(), .outline = {0x3A1102}, .outlineWidth = 3, .shadow = 0.4};
    for (char letter : std::string("$0123456789,.")) {
        const std::string text(1, letter);
        // Each glyph gets its own measured width plus 3 for the outline, so narrow characters such
        // as the comma take little space.
        Picture picture(int(Picture(1, 1).textWidth(text, letters)) + 3, 52);
        picture.text(text, picture.all(), letters);
        atlas.add("digit_" + text, std::move(picture));
    }
    art.bundles.at("main").file("daily_ui", std::string(Pack::LOAD_PATH) + "common/daily_ui.ta",
                                atlas.pack("daily_ui"));
}

// --- wheel

/// A sector of the wheel, which is darker toward the centre. Angles are clockwise from the top.
void sector(Picture& picture, double middle, double radius, double from, double to, uint32_t color) {
    cairo_t* const cairo = picture.cairo();
    // The shading starts at a fifth of the radius. Closer to the centre cairo continues with the
    // first colour.
    cairo_pattern_t* shade = cairo_pattern_create_radial(middle, middle, radius * 0.2, middle, middle, radius);
    // The stops go from dark to light. Each colour is split into red, green and blue between 0 and
    // 1, as cairo expects.
    for (const auto& [at, tint] :
         {std::pair{0.0, darker(color, 0.6)}, {0.55, darker(color, 0.12)}, {1.0, lighter(color, 0.14)}})
        cairo_pattern_add_color_stop_rgb(shade, at, (tint >> 16 & 255) / 255.0, (tint >> 8 & 255) / 255.0,
                                         (tint & 255) / 255.0);
    // Any path left on the shared context is dropped first, or it would be filled along with the
    // sector.
    cairo_new_path(cairo);
    cairo_move_to(cairo, middle, middle);
    // Cairo measures angles from the right, clockwise while y grows downward. Subtracting a
    // quarter turn moves zero to the top. `to` must be greater than `from`, since the arc runs
    // toward growing angles.
    cairo_arc(cairo, middle, middle, radius, from - TURN / 4, to - TURN / 4);
    cairo_close_path(cairo);
    cairo_set_source(cairo, shade);
    cairo_fill(cairo);
    // The context holds its own reference to the pattern, so releasing this one after the fill is
    // enough to avoid a leak.
    cairo_pattern_destroy(shade);
}

/// The wheel with ten sectors. The first one, at the top, pays all others.
Picture wheel(const std::array<uint32_t, 3>& colors, uint32_t rim) {
    constexpr int SIZE = 960, FIELDS = 10;
    constexpr double MIDDLE = SIZE / 2.0, RADIUS = 470;
    Picture picture(SIZE, SIZE);
    picture.ellipse({10, 10, 940, 940}, Gradient(lighter(rim, 0.3), darker(rim, 0.5)));
    // Turns an angle into a point with the same convention as sector(): 0 is at the top and angles
    // grow clockwise.
    auto at = [&](double angle, double radius) {
        return std::pair(MIDDLE + radius * std::sin(angle), MIDDLE - radius * std::cos(angle));
    };
    for (int field = 0; field < FIELDS; ++field) {
        // The half step centres sector 0 on the top, from -18 to 18 degrees, instead of starting
        // it there.
        const double from = (field - 0.5) * TURN / FIELDS, to = (field + 0.5) * TURN / FIELDS;
        // The other nine take the three colours in turn, so no two neighbours look alike. Another
        // number of sectors or colours would need a new check of this.
        const uint32_t color = field == 0 ? 0xFFC83A : colors[size_t(field) % colors.size()];
        sector(picture, MIDDLE, RADIUS - 18, from, to, color);
        picture.line({at(from, 90), at(from, RADIUS - 18)}, 7, {0xFFE08A});
    }
    // a coin under each amount, because a price in dollars stands beside the wheel
    const Picture coin = parts::coin(128);
    for (int field = 1; field < FIELDS; ++field) {
        const auto [x, y] = at(field * TURN / FIELDS, 258);
        // The coin turns with its sector, so it stands upright when that sector reaches the top.
        // Sector 0 is left out because it carries the "WIN ALL" sign.
        picture.picture(coin.turned(field * 360.0 / FIELDS), {x - 36, y - 36, 72, 72});
    }
    picture.frame({24, 24, 912, 912}, 456, 9, house::gold());
    // the wheel's centre, which is visible while the STOP button is hidden
    picture.ellipse({376, 376, 208, 208}, house::gold());
    picture.ellipse({388, 388, 184, 184}, house::night());
    picture.star(MIDDLE, MIDDLE, 74, 5, 0.5, house::gold());
    Picture all(260, 230);
    all.withShadow(5, 5, 0.5, [](Picture& on) { on.emoji("💰", {75, 12, 110, 110}); });
    all.text("WIN ALL", {0, 116, 260, 60},
             {.size = 38, .fill = 0xFFFFFF, .outline = {0x8A3A02}, .outlineWidth = 5, .shadow = 0.5});
    picture.picture(all, {MIDDLE - 130, 44, 260, 230});
    return picture;
}

/// The wheel's frame with its bulbs, and the pointer.
Picture frame(const Gradient& metal, uint32_t bulb) {
    constexpr int SIZE = 1080, BULBS = 30;
    constexpr double MIDDLE = SIZE / 2.0;
    Picture picture(SIZE, SIZE);
    picture.ellipse({6, 12, SIZE - 12.0, SIZE - 12.0}, Gradient(0x3A1A02, 0x1A0A00));
    picture.ellipse({6, 2, SIZE - 12.0, SIZE - 12.0}, metal);
    picture.ellipse({22, 18, SIZE - 44.0, SIZE - 44.0}, Gradient(0x4C1D80, 0x190830));
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_CLEAR);
    // The opening is 948 across and the wheel's disc 940, which leaves a gap of 4 all around at
    // equal scale.
    picture.ellipse({66, 66, SIZE - 132.0, SIZE - 132.0}, Paint{0});
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_OVER);
    for (int i = 0; i < BULBS; ++i) {
        // A radius of 497 puts the bulbs on the purple ring, which reaches from 474 to 518. Bulb 0
        // is at the top, and the pointer drawn later covers it.
        const double x = MIDDLE + 497 * std::sin(i * TURN / BULBS),
                     y = MIDDLE - 497 * std::cos(i * TURN / BULBS);
        picture.light(x, y, 24, {bulb, 0.8});
        picture.ellipse({x - 8, y - 8, 16, 16}, Gradient(0xFFFFFF, lighter(bulb, 0.5)));
    }
    picture.polygon({{MIDDLE - 46, 14}, {MIDDLE + 46, 14}, {MIDDLE, 124}}, Gradient(0x5A0A12, 0x2A0206));
    picture.polygon({{MIDDLE - 40, 12}, {MIDDLE + 40, 12}, {MIDDLE, 108}}, Gradient(0xFF8A7A, 0xB0142E));
    return picture;
}

/// All bulbs lit, for a win.
Picture light() {
    constexpr int SIZE = 1080, BULBS = 30;
    Picture picture(SIZE, SIZE);
    for (int i = 0; i < BULBS; ++i) {
        // Centre, radius and number of bulbs repeat those in frame(). They must change together,
        // or the lights would miss the bulbs.
        const double x = 540 + 497 * std::sin(i * TURN / BULBS), y = 540 - 497 * std::cos(i * TURN / BULBS);
        picture.light(x, y, 60, {0xFFF6C0, 1});
    }
    return picture;
}

// The button in the middle of the wheel. If a sign is given, it takes the place of the text, which
// is then ignored.
Picture hub(const Gradient& face, std::string_view text, std::string_view sign = {}) {
    Picture picture = parts::roundButton(236, face);
    if (!sign.empty())
        picture.withShadow(6, 5, 0.5, [&](Picture& on) { on.emoji(sign, {56, 48, 124, 124}); });
    else
        picture.text(
            text, {20, 60, 196, 104},
            {.size = 66, .fill = 0xFFFFFF, .outline = {0x1A0630, 0.6}, .outlineWidth = 5, .shadow = 0.5});
    return picture;
}

void drawWheel(Art& art) {
    Atlas atlas;
    atlas.add("background", wheel({0x8E3AD0, 0x2E6AD8, 0xC03080}, 0xB8720F));
    atlas.add("background_buy", wheel({0xC0203A, 0x0F8A6A, 0xE0701A}, 0xB8720F));
    // The first tuple sets the type of the whole list. The "u" makes the colours unsigned, as
    // frame() takes them.
    for (const auto& [name, metal, bulb] :
         {std::tuple{"1", house::gold(), 0xFFE08Au}, {"2", Gradient(0xFFFFFF, 0x7A86A0), 0xFF9AF0u}}) {
        atlas.add(fmt::format("wheel_{}", name), frame(metal, bulb));
        atlas.add(fmt::format("frame_{}", name), frame(metal, bulb));
    }
    atlas.add("spin_1", hub(parts::green(), "SPIN"));
    atlas.add("spin_2", hub(parts::blue(), "SPIN"));
    atlas.add("stop_1", hub(parts::red(), "STOP"));
    atlas.add("stop_2", hub(parts::red(), "STOP"));
    atlas.add("prize_1", hub(parts::purple(), "", "🎁"));
    atlas.add("prize_2", hub(parts::gold(), "", "💎"));
    atlas.add("light", light());
    art.bundles.at("main").file("rotary_table_ui", std::string(Pack::LOAD_PATH) + "common/rotary_table_ui.ta",
                                atlas.pack("rotary_table_ui"));
}

}

// The two parts do not depend on each other's order: each builds its own atlas and adds it to the
// bundle "main" under its own name.
void drawRewards(Art& art) {
    drawCalendar(art);
    drawWheel(art);
}

}
