// Atlas "mission_ui": missions of the day and of the week, and the strip that reports a complete mission.
// Atlas "jackpot_ticket": lottery tickets, and the window of the drawing.
#include "content/art.h"
#include "content/parts.h"

#include <cairo.h>
#include <fmt/format.h>

#include <cmath>

namespace dunmire::content {

namespace {

// --- missions

/// A star; a reflection moves over it from frame to frame.
Picture star(int frame, int frames) {
    Picture picture(96, 96);
    picture.star(48, 52, 44, 5, 0.5, Gradient(0x5A2E06, 0x2E1402));
    picture.star(48, 48, 43, 5, 0.5, house::gold());
    picture.star(48, 48, 34, 5, 0.5, Gradient(0xFFF3B0, 0xFFB020));
    Picture light(96, 96);
    // The band is 22 wide and leans 30 to the left toward the bottom. In frame 0 it covers x -60
    // to -8, outside the picture, and in frame 11 of 12 it has passed the star's right points. The
    // animation can thus repeat without a visible jump.
    const double x = 150.0 * frame / frames - 30;
    light.polygon({{x, 0}, {x + 22, 0}, {x - 8, 96}, {x - 30, 96}}, Paint{0xFFFFFF, 0.8});
    // The mask has the outline of the golden star. Its colour does not matter, because the
    // operator below uses nothing but its opacity.
    Picture shape(96, 96);
    shape.star(48, 48, 43, 5, 0.5, 0xFFFFFF);
    // DEST_IN keeps the band where the mask is opaque and erases the rest. It has to happen on a
    // picture of its own, since on the star it would work on everything drawn so far. The operator
    // is not set back because `light` is not drawn on again.
    cairo_set_operator(light.cairo(), CAIRO_OPERATOR_DEST_IN);
    light.picture(shape, light.all());
    picture.picture(light, picture.all());
    return picture;
}

// The place of a star not yet earned. Centre and radius match the golden star, so one can replace
// the other without shifting.
Picture emptyStar() {
    Picture picture(96, 96);
    picture.star(48, 48, 43, 5, 0.5, Paint{0x8A5AC8, 0.7});
    picture.star(48, 48, 36, 5, 0.5, Gradient(0x1A0A30, 0x2A1250));
    return picture;
}

/// The button that opens a ticket; `glow` is its brightness.
Picture ticketButton(double glow) {
    // The button is 484 by 124 and sits 18 from the sides and 13 from the top and bottom, which
    // leaves room for the blurred halo. Both change with `glow`.
    Picture picture(520, 150), light = parts::button(484, 124, Gradient(0xFFF6C0, 0xFFB838));
    Picture halo(520, 150);
    halo.panel({24, 20, 472, 110}, 44, Paint{0xFFE27A, glow});
    picture.picture(halo.blurred(9), picture.all());
    picture.picture(parts::button(484, 124, parts::gold()), {18, 13, 484, 124});
    // A paler copy over the golden button brightens it, at no more than half opacity. Ticket and
    // text follow later, so they keep their colours while the button pulses.
    picture.picture(light, {18, 13, 484, 124}, glow * 0.5);
    picture.emoji("🎟️", {46, 34, 72, 72});
    picture.text("Open your ticket", {122, 22, 350, 92},
                 {.size = 42, .fill = 0xFFFFFF, .outline = {0x5A2A02}, .outlineWidth = 4, .shadow = 0.5});
    return picture;
}

/// The sign for a mission's goal.
Picture kind(std::string_view sign) {
    Picture picture(128, 128);
    // The dark disc lies 6 lower than the golden one and shows as a thick lower edge. It ends
    // exactly at the bottom of the picture.
    picture.ellipse({4, 8, 120, 120}, Gradient(0x5A2E06, 0x2E1402));
    picture.ellipse({4, 2, 120, 120}, house::gold());
    picture.ellipse({11, 9, 106, 106}, parts::purple());
    picture.withShadow(4, 3, 0.5, [&](Picture& on) { on.emoji(sign, {29, 27, 70, 70}); });
    return picture;
}

/// A mission's symbol in the row of the week. Its number is written on it.
Picture weekIcon(bool isDone) {
    Picture picture(148, 148);
    picture.panel({4, 10, 140, 136}, 38, Gradient(0x5A2E06, 0x2E1402));
    picture.panel({4, 2, 140, 136}, 38, isDone ? Gradient(0xC8FFD0, 0x2A8A3A) : house::gold());
    const Box face{12, 10, 124, 120};
    picture.panel(face, 30, isDone ? parts::green() : parts::purple());
    picture.gloss({18, 14, 112, 58}, 24, 0.35);
    if (isDone) {
        // The same tick, 4 pixels lower and half transparent, serves as the shadow of the white
        // one and must be drawn first.
        picture.line({{42, 74}, {65, 98}, {108, 46}}, 17, {0x0A4A16, 0.6});
        picture.line({{42, 70}, {65, 94}, {108, 42}}, 17, {0xFFFFFF});
    }
    return picture;
}

/// A ticket's jackpot. The amount is written on it.
Picture meter(std::string_view name, uint32_t color) {
    Picture picture(496, 148);
    picture.panel(picture.all(), 40, house::gold());
    picture.panel(picture.all().inset(5), 35, Gradient(lighter(color, 0.12), darker(color, 0.72)));
    picture.gloss({9, 8, 478, 60}, 32, 0.22);
    // A darker field for the amount, from x 96 to 478 and y 62 to 132. The name above ends where
    // it begins, at y 62.
    picture.panel({96, 62, 382, 70}, 30, Gradient(Paint{0x0A0314, 0.75}, Paint{0x0A0314, 0.5}));
    picture.withShadow(4, 4, 0.5, [](Picture& on) { on.emoji("🎟️", {14, 34, 78, 78}); });
    picture.text(name, {100, 8, 374, 54},
                 {.size = 38, .fill = house::gold(), .outline = {0x2A0C48}, .outlineWidth = 3, .shadow = 0.4});
    return picture;
}

/// The strip that reports a complete mission between the top bar and the reels.
Picture strip() {
    Picture picture(900, 100);
    // A radius of half the height makes the ends round. The inner panel is 5 further in with a
    // radius 5 smaller, which keeps the golden edge even.
    picture.panel(picture.all(), 50, house::gold());
    picture.panel(picture.all().inset(5), 45, Gradient(0x5C2396, 0x190830));
    picture.gloss({16, 8, 868, 40}, 36, 0.14);
    return picture;
}

/// The strip's left part, which covers the old mission when the next one appears.
Picture stripStart() {
    Picture picture(624, 100);
    const Picture whole = strip();
    // The strip is drawn at its full width of 900, and the canvas cuts it off at 624. Drawing it
    // into picture.all() would squeeze it, and the part would no longer match the strip it lies
    // on.
    picture.picture(whole, whole.all());
    return picture;
}

Picture ticketSign() {
    Picture picture(96, 96);
    picture.withShadow(4, 4, 0.5, [](Picture& on) { on.emoji("🎟️", {6, 6, 84, 84}); });
    return picture;
}

/// The light around the button that opens a ticket.
Picture ticketLight() {
    // The panel keeps 30 and 28 pixels from the edges, so that the blur can fade out before the
    // picture ends.
    Picture picture(484, 172);
    picture.panel({30, 28, 424, 112}, 50, Paint{0xFFE27A});
    return picture.blurred(12);
}

// --- tickets

void punch(Picture& ticket) {
    // Cuts a half circle of radius 30 out of both short sides, halfway up. CLEAR erases whatever
    // the shape covers, whatever its colour. Without the return to OVER, later drawing on the
    // ticket, such as the words of a jackpot ticket, would erase too.
    cairo_set_operator(ticket.cairo(), CAIRO_OPERATOR_CLEAR);
    const double right = ticket.width(), middle = ticket.height() / 2.0;
    for (double x : {0.0, right}) ticket.ellipse({x - 30, middle - 30, 60, 60}, Paint{0});
    cairo_set_operator(ticket.cairo(), CAIRO_OPERATOR_OVER);
}

Picture ticket(const Gradient& face, std::string_view sign) {
    constexpr int WIDTH = 840, HEIGHT = 316;
    Picture picture(WIDTH, HEIGHT);
    picture.panel(picture.all(), 34, house::gold());
    picture.panel(picture.all().inset(8), 27, face);
    picture.gloss({14, 12, WIDTH - 28.0, 130}, 24, 0.3);
    picture.frame(picture.all().inset(24), 18, 4, Gradient(Paint{0xFFF6D0, 0.8}, Paint{0xFFE08A, 0.5}));
    for (int i = 0; i < 9; ++i) {
        // Nine dots from y 48 to 268 mark the line where the stub tears off. Their middle is 158,
        // half the ticket's height, level with the notches.
        const double y = 48 + i * 27.5;
        picture.ellipse({206, y - 5, 10, 10}, Paint{0xFFF6D0, 0.75});
    }
    picture.withShadow(6, 6, 0.5, [&](Picture& on) { on.emoji(sign, {52, 92, 132, 132}); });
    // The notches come last, because a panel or frame drawn afterwards would fill them again.
    punch(picture);
    return picture;
}

// A ticket with the jackpot's name on it. The words start at x 226, to the right of the dotted
// line, and stay clear of the notches, which are already cut.
Picture jackpotTicket(std::string_view name, const Gradient& face, std::string_view sign) {
    Picture picture = ticket(face, sign);
    const Lettering word{.size = 104,
                         .fill = Gradient(0xFFFFFF, 0xFFD25A),
                         .outline = {0x3A0A4A},
                         .outlineWidth = 9,
                         .title = true,
                         .shadow = 0.7};
    picture.text(name, {226, 36, 570, 140}, word);
    picture.text("JACKPOT", {226, 168, 570, 110},
                 {.size = 76, .fill = house::gold(), .outline = {0x3A0A4A}, .outlineWidth = 7, .shadow = 0.6});
    return picture;
}

/// The frame at which the winning ticket stops.
Picture window() {
    constexpr int WIDTH = 1000, HEIGHT = 400;
    Picture picture(WIDTH, HEIGHT);
    picture.panel(picture.all().inset(40), 40, house::gold());
    // The golden panel becomes a frame 14 wide when its inside is erased, so the tickets can show
    // through. OVER must be back before the shading below.
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_CLEAR);
    picture.panel(picture.all().inset(54), 28, Paint{0});
    cairo_set_operator(picture.cairo(), CAIRO_OPERATOR_OVER);
    // shade the inside like a drum: dark at the top and bottom
    for (int i = 0; i < 46; ++i) {
        // The shade falls with the square of the distance: 0.75 in the outermost row, about 0.19
        // in row 23 and almost nothing in row 45. The rows run inward from y 54 and from y 345,
        // the first and last rows of the opening.
        const double shade = 0.75 * std::pow(1 - i / 46.0, 2);
        picture.panel({54, 54.0 + i, WIDTH - 108.0, 1}, 0, Paint{0x0A0314, shade});
        picture.panel({54, HEIGHT - 55.0 - i, WIDTH - 108.0, 1}, 0, Paint{0x0A0314, shade});
    }
    for (const bool left : {true, false}) {
        // The two arrows mirror each other and point inward. Their tips reach 30 pixels into the
        // opening, over the ticket's edge.
        const double edge = left ? 4 : WIDTH - 4, tip = left ? 84 : WIDTH - 84;
        picture.polygon({{edge, 154}, {tip, 202}, {edge, 250}}, Gradient(0x5A2E06, 0x2E1402));
        picture.polygon({{edge, 150}, {tip, 198}, {edge, 246}}, Gradient(0xFF8A7A, 0xB0142E));
    }
    return picture;
}

}

// Fills two separate atlases for the bundle "main", one for missions and one for tickets. Each is
// packed after its last picture was added.
void drawMissions(Art& art) {
    constexpr int STAR_FRAMES = 12, BUTTON_FRAMES = 8;
    Atlas missions;
    for (int i = 0; i < STAR_FRAMES; ++i) missions.add(fmt::format("star_{:02}", i), star(i, STAR_FRAMES));
    missions.add("empty", emptyStar());
    // The cosine lets the glow rise and fall once: 0 in frame 0, 0.5 in frame 2, 1 in frame 4, 0.5
    // again in frame 6. A ninth frame would equal the first, so the series loops smoothly.
    for (int i = 0; i < BUTTON_FRAMES; ++i)
        missions.add(fmt::format("collect_{}", i),
                     ticketButton(0.5 - 0.5 * std::cos(i * 6.2832 / BUTTON_FRAMES)));
    for (const auto& [aim, sign] : {std::pair{1, "🎰"}, {4, "🎡"}, {10, "🎉"}, {11, "🪙"}, {12, "💰"}})
        missions.add(fmt::format("quest{}", aim), kind(sign));
    missions.add("goal", kind("🎯"));
    missions.add("gift", kind("🎁"));
    missions.add("week_open", weekIcon(false));
    missions.add("week_done", weekIcon(true));
    missions.add("meter1", meter("Minor", 0x2E9A5A));
    missions.add("meter2", meter("Major", 0x3A6AD8));
    missions.add("meter3", meter("Grand", 0xC03060));
    missions.add("strip", strip());
    missions.add("strip_start", stripStart());
    missions.add("ticket", ticketSign());
    missions.add("ticket_light", ticketLight());
    art.bundles.at("main").file("mission_ui", std::string(Pack::LOAD_PATH) + "common/mission_ui.ta",
                                missions.pack("mission_ui"));

    Atlas tickets;
    const std::pair<Gradient, const char*> cards[] = {{Gradient(0xD89A6A, 0x7A3A12), "🍀"},
                                                      {Gradient(0xB8C2D8, 0x4A5470), "🔔"},
                                                      {Gradient(0xFFC84A, 0xB06A08), "🍒"},
                                                      {Gradient(0x8ADCFF, 0x1A6AB0), "💎"},
                                                      {Gradient(0xF08AE8, 0x7A1A9A), "👑"}};
    // The names card_0 to card_4 follow the order of the array, so moving an entry gives its
    // picture another name.
    for (size_t i = 0; i < std::size(cards); ++i)
        tickets.add(fmt::format("card_{}", i), ticket(cards[i].first, cards[i].second));
    tickets.add("ticket_minor", jackpotTicket("Minor", Gradient(0x5BE08A, 0x0F6A3A), "🎟️"));
    tickets.add("ticket_major", jackpotTicket("Major", Gradient(0x6AA8FF, 0x1A3AA0), "🏆"));
    tickets.add("ticket_grand", jackpotTicket("Grand", Gradient(0xFF7A9A, 0x8A0F3A), "💰"));
    tickets.add("window", window());
    // "Minor" becomes "word_minor". tolower returns an int, and the cast makes it a character
    // again so that it can be joined to the rest of the word.
    for (const char* name : {"Minor", "Major", "Grand"})
        tickets.add(
            fmt::format("word_{}", char(std::tolower(name[0])) + std::string(name + 1)),
            parts::title(fmt::format("{} Jackpot", name), 900, 165, 110, {0xFFF6C0, 0xFFA020}, 0x5A0F2E));
    art.bundles.at("main").file("jackpot_ticket", std::string(Pack::LOAD_PATH) + "common/jackpot_ticket.ta",
                                tickets.pack("jackpot_ticket"));
}

}
