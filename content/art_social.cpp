// Atlases "mail_ui", "rank_ui" and "vip_ui": mailbox, ranking and VIP Club.
#include "content/art.h"
#include "content/parts.h"

#include <fmt/format.h>

namespace dunmire::content {

namespace {

// The face lies 5 pixels inside the gold, and its radius is 5 smaller (23 instead of 28), so the
// rim is equally wide around the corners.
Picture portrait(std::string_view sign, const Gradient& face) {
    Picture picture(160, 160);
    picture.panel(picture.all(), 28, house::gold());
    picture.panel(picture.all().inset(5), 23, face);
    picture.gloss({9, 8, 142, 66}, 20, 0.3);
    picture.withShadow(5, 4, 0.5, [&](Picture& on) { on.emoji(sign, {28, 28, 104, 104}); });
    return picture;
}

/// Friends around a gift.
Picture group() {
    struct Seat {
        const char* face;
        double x, y, size;
        Gradient ground;
    };
    // The order is the drawing order. The bag of money covers x from 360 to 600 and overlaps the
    // neighbours that end at 414 and begin at 546, so it must stay last to be in front.
    const Seat seats[] = {{"🧛", 26, 84, 188, parts::red()},
                          {"👸", 214, 44, 200, parts::purple()},
                          {"🧟", 758, 84, 188, parts::green()},
                          {"🧙", 546, 44, 200, parts::blue()},
                          {"💰", 360, 66, 240, Gradient(0x7A3A02)}};
    Picture picture(960, 340);
    picture.light(480, 180, 160, {house::GOLD, 0.7});
    for (const Seat& seat : seats) {
        const double size = seat.size;
        // The string_view makes this compare the characters; two plain pointers would compare
        // addresses. The bag is drawn at full size without a disc, and the rest of the loop is for
        // faces only.
        if (seat.face == std::string_view("💰")) {
            picture.withShadow(9, 9, 0.6,
                               [&](Picture& on) { on.emoji(seat.face, {seat.x, seat.y, size, size}); });
            continue;
        }
        // Ring, disc and face are drawn in one call, so they get a shadow as one object.
        picture.withShadow(7, 7, 0.5, [&](Picture& on) {
            on.ellipse({seat.x, seat.y, size, size}, house::gold());
            on.ellipse({seat.x + 9, seat.y + 9, size - 18, size - 18}, seat.ground);
            // 34 pixels are left free on both sides: a seat of 188 gets a face of 120. It sits 2
            // pixels above the middle.
            on.emoji(seat.face, {seat.x + 34, seat.y + 32, size - 68, size - 68});
        });
    }
    return picture;
}

/// A row of a table; the player's own row shines.
Picture row(bool isOwn) {
    Picture picture(400, 112);
    // The outer panel becomes the rim, 5 pixels wide for the player's own row and 3 for others.
    // The inner radius is 30 less that width.
    picture.panel(picture.all(), 30, isOwn ? house::gold() : Gradient(Paint{0x7A3CC2, 0.7}));
    picture.panel(picture.all().inset(isOwn ? 5 : 3), isOwn ? 25 : 27,
                  isOwn ? Gradient(0x8E4AD0, 0x4A1A86) : Gradient(0x251040, 0x12051F));
    return picture;
}

// The place must be 1, 2 or 3, as it picks the metal at place - 1. The picture holds no number.
Picture medal(int place) {
    constexpr uint32_t METALS[] = {0xFFC83A, 0xC8D0E0, 0xD08850};
    const uint32_t metal = METALS[place - 1];
    Picture picture(100, 100);
    // A dark disc 6 pixels lower gives the medal its thickness. The last disc runs from dark to
    // light, against the face around it, and so looks hollow.
    picture.ellipse({4, 8, 92, 92}, Gradient(darker(metal, 0.6)));
    picture.ellipse({4, 2, 92, 92}, Gradient(lighter(metal, 0.5), darker(metal, 0.25)));
    picture.ellipse({13, 11, 74, 74}, Gradient(darker(metal, 0.3), lighter(metal, 0.15)));
    return picture;
}

// --- VIP

Picture column(const Gradient& face) {
    Picture picture(384, 600);
    picture.panel(picture.all(), 30, house::gold());
    picture.panel(picture.all().inset(4), 26, face);
    picture.gloss({8, 8, 368, 66}, 24, 0.25);
    // The first line closes the heading. After a taller field of 136 pixels the lines follow every
    // 72, so a text placed on the column has to keep to these steps.
    for (double y : {84.0, 220.0, 292.0, 364.0, 436.0, 508.0})
        picture.panel({18, y, 348, 2}, 0, Paint{0xFFE9A8, 0.25});
    return picture;
}

// Both pictures have the same size, so the full bar can lie on the empty one at the same position.
// It starts 6 pixels in, just inside the rim of 5.
Picture bar(bool isFull) {
    Picture picture(460, 64);
    if (isFull) {
        picture.panel({6, 6, 448, 52}, 26, Gradient(0x7AF4FF, 0x1470A0));
        picture.gloss({10, 8, 440, 26}, 13, 0.45);
    } else {
        picture.panel(picture.all(), 32, house::gold());
        picture.panel(picture.all().inset(5), 27, Gradient(0x0C0316, 0x251040));
    }
    return picture;
}

Picture glow(uint32_t color) {
    Picture picture(440, 170);
    // The 30 pixels left free on every side give the blur room to fade out before the picture's
    // edge.
    picture.panel({30, 30, 380, 110}, 44, Paint{color, 0.9});
    return picture.blurred(12);
}

Picture crown() {
    Picture picture(176, 176);
    picture.light(88, 88, 88, {house::GOLD, 0.6});
    // The same star twice, the dark one 6 pixels lower, makes a thick edge. The disc that follows
    // has its centre at 88, 90, like the golden star.
    picture.star(88, 96, 84, 12, 0.86, Gradient(0x5A2E06, 0x2E1402));
    picture.star(88, 90, 84, 12, 0.86, house::gold());
    picture.ellipse({28, 30, 120, 120}, parts::purple());
    picture.ellipse({44, 36, 88, 50}, Gradient(Paint{0xFFFFFF, 0.4}, Paint{0xFFFFFF, 0.03}));
    return picture;
}

}

void drawSocial(Art& art) {
    // The name is used three times: as the bundle's entry, as the file name and inside the atlas.
    // The atlas must be complete before the call.
    auto add = [&art](const std::string& name, Atlas& atlas) {
        art.bundles.at("main").file(name, fmt::format("{}common/{}.ta", Pack::LOAD_PATH, name),
                                    atlas.pack(name));
    };
    Atlas mail;
    mail.add("gift", portrait("🎁", parts::purple()));
    mail.add("friends", group());
    add("mail_ui", mail);

    Atlas rank;
    rank.add("row", row(false));
    rank.add("me", row(true));
    for (int place = 1; place <= 3; ++place) rank.add(fmt::format("medal{}", place), medal(place));
    add("rank_ui", rank);

    Atlas vip;
    // The two columns differ only in colour, so one can take the other's place without a new
    // layout.
    vip.add("column", column(Gradient(0x3A1766, 0x190830)));
    vip.add("own", column(Gradient(0x9A5AE0, 0x45117A)));
    vip.add("bar", bar(true));
    vip.add("bar_back", bar(false));
    vip.add("glow_1", glow(0xFFD25A));
    vip.add("glow_2", glow(0xFF6AD8));
    vip.add("crown", crown());
    add("vip_ui", vip);
}

}
