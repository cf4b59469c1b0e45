// Atlas "offer_ui": special offers. All of them have the same window, each with its own title and emblem.
#include "content/art.h"
#include "content/parts.h"

#include <cmath>
#include <fmt/format.h>

namespace dunmire::content {

namespace {

/// An offer. The icons stand for the contents of the pack besides coins: see "package" in the table "store".
struct Offer {
    // `name` is appended to "title", "emblem" and "extras" to form the names in the atlas, as in
    // "title7" or "title_christmas", so it must be unique.
    const char *name, *title, *emblem;
    Gradient light;
    std::vector<const char*> icons;
};
const Offer OFFERS[] = {
    {"7", "Moonlight Pack", "🌙", {0x8E5BFF, 0x3A1A8A}, {"🎡"}},
    {"5", "Party Pack", "🎉", {0xFF6AA8, 0x8A1450}, {"🎡", "🎡"}},
    {"6", "Lucky Deal", "🍀", {0x5BE070, 0x0F6A3A}, {}},
    {"9", "Treasure Trove", "💍", {0x58B4FF, 0x1450A8}, {"🎡", "🍭", "🎈"}},
    {"8", "Royal Pack", "👑", {0xFFC04A, 0xA4460A}, {"🎡", "🎡", "🎡"}},
    {"_christmas", "Christmas Gift", "🎄", {0xFF6B5E, 0x7A101A}, {}},
};

Picture emblem(const Offer& offer) {
    Picture picture(420, 420);
    picture.light(210, 210, 208, offer.light.top);
    // This dark disc lies 8 lower than the golden one and appears as its thick lower edge.
    picture.ellipse({52, 58, 316, 316}, Gradient(0x5A2E06, 0x2E1402));
    picture.ellipse({52, 50, 316, 316}, house::gold());
    picture.ellipse({66, 64, 288, 288}, offer.light);
    picture.ellipse({96, 72, 228, 128}, Gradient(Paint{0xFFFFFF, 0.35}, Paint{0xFFFFFF, 0.02}));
    picture.withShadow(8, 8, 0.5, [&](Picture& on) { on.emoji(offer.emblem, {112, 108, 196, 196}); });
    return picture;
}

/// The contents besides coins; empty if there are none.
Picture extras(const Offer& offer) {
    Picture picture(520, 100);
    // The transparent picture is still added to the atlas, so an entry exists for every offer,
    // with or without extras.
    if (offer.icons.empty()) return picture;
    // The field grows by 84 per icon and stays centred. Three icons make it 402 wide, starting at
    // x 59, with icons at 191, 275 and 359. Four would still fit into 520, five would not.
    const double width = 150 + 84.0 * double(offer.icons.size()), left = (520 - width) / 2;
    picture.panel({left, 4, width, 92}, 46, Gradient(Paint{0x0C0316, 0.6}));
    picture.text("plus", {left + 20, 4, 110, 92}, {.size = 38, .fill = 0xE8D8FF});
    for (size_t i = 0; i < offer.icons.size(); ++i)
        picture.emoji(offer.icons[i], {left + 132 + double(i) * 84, 14, 74, 74});
    return picture;
}

Picture helpButton(bool down) {
    Picture picture = parts::roundButton(128, parts::purple(), down);
    picture.text("?", {0, down ? 8.0 : 2.0, 128, 116}, {.size = 84, .fill = 0xFFFFFF, .shadow = 0.5});
    return picture;
}

/// Adds the letters of "vpFont", for numbers of VIP points; "_" is the points' sign.
void addPointsFont(Atlas& atlas) {
    constexpr int HEIGHT = 64;
    const Lettering letters{
        .size = 54, .fill = {0xFFFFFF, 0xD9B8FF}, .outline = {0x2A0C48}, .outlineWidth = 4, .shadow = 0.4};
    // The loop runs over a std::string because the literal itself would also yield its closing
    // null character.
    for (char letter : std::string("0123456789,+")) {
        const std::string text(1, letter);
        // The tiny picture serves to measure the letter. The width is cut to whole pixels, and 6
        // are added so that the outline has room.
        Picture picture(int(Picture(1, 1).textWidth(text, letters)) + 6, HEIGHT);
        picture.text(text, picture.all(), letters);
        atlas.add("vp_" + text, std::move(picture));
    }
    Picture crown(76, HEIGHT);
    crown.emoji("👑", {6, 0, 64, 64});
    // The name is the prefix "vp_" followed by the sign "_".
    atlas.add("vp__", std::move(crown));
}

}

// Adds three pictures per offer, then those that all offers share, and packs the atlas at the end.
void drawOffers(Art& art) {
    Atlas atlas;
    for (const Offer& offer : OFFERS) {
        atlas.add(fmt::format("title{}", offer.name), parts::title(offer.title, 1100, 190, 128));
        atlas.add(fmt::format("emblem{}", offer.name), emblem(offer));
        atlas.add(fmt::format("extras{}", offer.name), extras(offer));
    }
    atlas.add("deal", parts::title("Best Deal", 900, 190, 134));
    for (const bool down : {false, true}) atlas.add(down ? "help_down" : "help", helpButton(down));
    addPointsFont(atlas);
    art.bundles.at("main").file("offer_ui", std::string(Pack::LOAD_PATH) + "store/offer_ui.ta",
                                atlas.pack("offer_ui"));
}

}
