// Atlas "collections_ui": niches for the treasures, and the pictures of the help pages.
#include "content/art.h"
#include "content/parts.h"

#include <cmath>
#include <fmt/format.h>

namespace dunmire::content {

namespace {

/// A niche of dark glass, lit from above.
Picture niche(int size) {
    Picture picture(size, size);
    // All measures are shares of the size, so that the niches of 224 and 400 look alike; the
    // golden edge is 2.5 % of it, 5.6 at 224.
    const double s = size, radius = s * 0.12;
    const Box inside = picture.all().inset(s * 0.025);
    picture.panel(picture.all(), radius, house::gold());
    picture.panel(inside, radius * 0.85, Gradient(0x2A1050, 0x0C0316));
    picture.light(s / 2, s * 0.42, s * 0.5, {house::VIOLET, 0.75});
    picture.ellipse({s * 0.2, s * 0.82, s * 0.6, s * 0.09}, Gradient(Paint{0x000000, 0.5}));
    picture.gloss(inside, radius * 0.85, 0.12);
    return picture;
}

Picture questionMark(int size) {
    Picture picture(size, size);
    picture.text(
        "?", picture.all(),
        {.size = size * 0.9, .fill = house::gold(), .outline = {0x2A0C48}, .outlineWidth = size * 0.05});
    return picture;
}

Picture rays(int size) {
    constexpr int RAYS = 14;
    Picture picture(size, size);
    const double middle = size / 2.0;
    for (int i = 0; i < RAYS; ++i) {
        // A ray takes half of its 1/14 of the circle, 12.9 of 25.7 degrees, so rays and gaps are
        // equally wide.
        const double angle = i * 6.2832 / RAYS, half = 3.1416 / RAYS / 2;
        auto at = [&](double turn) {
            return std::pair(middle + middle * std::cos(angle + turn),
                             middle + middle * std::sin(angle + turn));
        };
        picture.polygon({{middle, middle}, at(-half), at(half)}, Paint{0xFFE9A8, 0.3});
    }
    // fade the picture's edges out
    Picture soft(size, size);
    soft.light(middle, middle, middle, {0xFFFFFF, 1});
    uint32_t *to = picture.pixels(), *mask = soft.pixels();
    for (int i = 0; i < size * size; ++i) {
        const uint32_t alpha = mask[i] >> 24;
        // The mask's alpha scales all four channels alike, which cairo's premultiplied colours
        // need. A channel of 200 under an alpha of 128 becomes 200 * 128 / 255 = 100. Shifting
        // back after the division keeps each result in its own byte.
        auto channel = [&](int shift) { return ((to[i] >> shift & 255) * alpha / 255) << shift; };
        to[i] = channel(24) | channel(16) | channel(8) | channel(0);
    }
    return picture;
}

Picture arrow() {
    Picture picture(96, 72);
    picture.polygon({{0, 24}, {52, 24}, {52, 4}, {94, 36}, {52, 68}, {52, 48}, {0, 48}}, house::gold());
    return picture;
}

}

void drawCollections(Art& art) {
    Atlas atlas;
    atlas.add("niche", niche(224));
    atlas.add("niche_large", niche(400));
    atlas.add("unknown", questionMark(72));
    atlas.add("unknown_large", questionMark(200));
    atlas.add("rays", rays(640));
    atlas.add("arrow", arrow());
    int number = 0;
    for (const char* icon : {"💍", "🏆", "🎭", "💎", "👑"}) {
        Picture treasure = parts::treasure(icon, 176);
        // The silhouette must be made before the next line moves the picture away. This line also
        // advances the number, which the next one shares: missing1 and treasure1 show the same
        // object.
        atlas.add(fmt::format("missing{}", ++number), treasure.silhouette({0x000000}));
        atlas.add(fmt::format("treasure{}", number), std::move(treasure));
    }
    // at throws std::out_of_range if there is no bundle "main", so it must exist before this call.
    art.bundles.at("main").file("collections_ui", std::string(Pack::LOAD_PATH) + "common/collections_ui.ta",
                                atlas.pack("collections_ui"));
}

}
