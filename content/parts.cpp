/*
 * Paints the shared widgets of the screens by stacking shapes: a dark underside, a golden edge, a
 * face, then a highlight. Each shape covers part of the one before, so the order of the calls
 * decides what stays visible. Signs are strokes on a finished round button, and the bar embeds
 * finished plates. Treasures start from an emoji, are recoloured in gold pixel by pixel, and then
 * get outlines made of shifted silhouettes.
 */
#include "content/parts.h"

namespace dunmire::content::parts {

namespace {

using Points = std::vector<std::pair<double, double>>;

/// The strokes of a sign in white, with a shadow.
Picture sign(const Gradient& face, bool down, const std::vector<Points>& strokes) {
    // Strokes are given for this canvas of 128 pixels, where the raised face has its centre at
    // (64, 60).
    Picture picture = roundButton(128, face, down);
    for (const Paint& paint : {Paint{0x000000, 0.35}, Paint{0xFFFFFF}}) {
        // Colour 0 marks the shadow, which lies 4 lower. A pressed sign moves by the same 6 as the
        // face in `roundButton`: a point at y 42 gets its shadow at 52 and its white stroke at 48.
        const double lower = (paint.color ? 0 : 4) + (down ? 6 : 0);
        // Copied, so that the white pass starts from the unshifted points again.
        for (Points points : strokes) {
            for (auto& [x, y] : points) y += lower;
            picture.line(points, 14, paint);
        }
    }
    return picture;
}

/// Casts the picture in gold, so that a treasure is not taken for the symbol whose shape it has.
void gild(Picture& picture) {
    constexpr uint32_t DARK = 0x7A3F06, MIDDLE = 0xDC9416, BRIGHT = 0xFFE27A;
    uint32_t* pixels = picture.pixels();
    for (int i = 0; i < picture.width() * picture.height(); ++i) {
        const uint32_t pixel = pixels[i], alpha = pixel >> 24;
        // Empty pixels must be skipped, because the shares below are divided by alpha.
        if (alpha == 0) continue;
        // Colours are stored multiplied by alpha; the division gives the true share from 0 to 1.
        const auto part = [alpha](uint32_t color, int shift) { return double(color >> shift & 255) / alpha; };
        const double light =
            std::min(1.0, 0.3 * part(pixel, 16) + 0.59 * part(pixel, 8) + 0.11 * part(pixel, 0));
        // Two ramps that meet at MIDDLE: light 0.25 is halfway up the first, 0.75 halfway up the
        // second.
        const uint32_t gold =
            light < 0.5 ? mixed(DARK, MIDDLE, light * 2) : mixed(MIDDLE, BRIGHT, light * 2 - 1);
        // Keeps the alpha and multiplies the gold by it again: a channel of 220 at alpha 128 is
        // stored as 110.
        pixels[i] = alpha << 24;
        for (const int shift : {16, 8, 0}) pixels[i] |= (gold >> shift & 255) * alpha / 255 << shift;
    }
    picture.painted();
}

}

Picture button(int width, int height, const Gradient& face, bool down) {
    Picture picture(width, height);
    const double radius = height * 0.35;
    // The underside stays in place while the top moves 8 down, so 16 pixels of it show below a
    // raised button and 8 below a pressed one.
    const Box all = picture.all(), top{4, down ? 10.0 : 2.0, all.width - 8, all.height - 18};
    picture.panel({4, 10, all.width - 8, all.height - 10}, radius, Gradient(0x5A2E06, 0x2E1402));
    picture.panel(top, radius, house::gold());
    const Box body = top.inset(7);
    picture.panel(body, radius - 7, face);
    picture.gloss(body.inset(3), radius - 9, down ? 0.14 : 0.4);
    return picture;
}

Picture roundButton(int size, const Gradient& face, bool down) {
    Picture picture(size, size);
    const double width = size - 8, sink = down ? 6 : 0;
    picture.ellipse({4, 8, width, width}, Gradient(0x5A2E06, 0x2E1402));
    picture.ellipse({4, 2 + sink, width, width - 4}, house::gold());
    const Box body = Box{4, 2 + sink, width, width - 4}.inset(size * 0.065);
    picture.ellipse(body, face);
    picture.ellipse(
        {body.x + body.width * 0.14, body.y + body.height * 0.05, body.width * 0.72, body.height * 0.46},
        Gradient(Paint{0xFFFFFF, down ? 0.14 : 0.42}, Paint{0xFFFFFF, 0.05}));
    return picture;
}

Picture closeButton(bool down) { return sign(red(), down, {{{46, 42}, {82, 78}}, {{82, 42}, {46, 78}}}); }

Picture arrowButton(bool left, bool down) {
    // The two arrows mirror each other roughly; y 60 is the middle of the raised face.
    const double tip = left ? 48 : 80, back = left ? 74 : 54;
    return sign(purple(), down, {{{back, 34}, {tip, 60}, {back, 86}}});
}

Picture panel(int width, int height) {
    Picture picture(width, height);
    const Box all = picture.all();
    // Each radius is 60 minus the inset, which keeps the rings evenly wide round the corners. The
    // gold shows from 4 to 16.
    picture.panel(all, 60, Gradient(0x6B3A06, 0x2A1202));
    picture.panel(all.inset(4), 56, house::gold());
    picture.panel(all.inset(16), 44, Gradient(0x8E4A12, 0x4A1E04));
    picture.panel(all.inset(20), 40, Gradient(0x4C1D80, 0x190830));
    return picture;
}

Picture plate(int width, int height, double radius) {
    Picture picture(width, height);
    picture.panel(picture.all(), radius, house::gold());
    picture.panel(picture.all().inset(4), radius - 4, Gradient(0x0C0316, 0x251040));
    return picture;
}

Picture bar(int width, std::initializer_list<std::pair<int, int>> plates) {
    Picture picture(width, 208);
    const double wide = width;
    picture.panel(picture.all(), 0, Gradient(0x4A2080, 0x14062A));
    picture.panel({0, 0, wide, 6}, 0, house::gold());
    picture.panel({0, 6, wide, 40}, 0, Gradient(Paint{0xFFFFFF, 0.16}, Paint{0xFFFFFF, 0}));
    for (const auto& [x, size] : plates)
        picture.picture(plate(size, 144, 30), {double(x), 36, double(size), 144});
    return picture;
}

Lettering words(double size, const Gradient& fill) {
    return {.size = size, .fill = fill, .outline = {0x1A0630}, .outlineWidth = size * 0.07, .shadow = 0.5};
}

Picture coin(int size) {
    Picture picture(size, size);
    const double s = size;
    picture.ellipse({s * 0.03, s * 0.05, s * 0.94, s * 0.94}, Gradient(0x9A5B08, 0x5A3002));
    picture.ellipse({s * 0.03, s * 0.01, s * 0.94, s * 0.94}, house::gold());
    picture.ellipse({s * 0.11, s * 0.09, s * 0.78, s * 0.78}, Gradient(0xB8720F, 0xF2B83C));
    picture.ellipse({s * 0.14, s * 0.13, s * 0.72, s * 0.72}, Gradient(0xFFD968, 0xE09A1E));
    // The same star slightly lower serves as a shadow, so it has to come first.
    picture.star(s * 0.5, s * 0.515, s * 0.25, 5, 0.45, Paint{0x8A4E06, 0.9});
    picture.star(s * 0.5, s * 0.49, s * 0.25, 5, 0.45, Gradient(0xFFF8D8, 0xFFE08A));
    return picture;
}

Picture treasure(std::string_view icon, int size) {
    const double s = size, rim = s * 0.028;
    Picture thing(size, size);
    // The margin of 9% leaves room for the outlines, which reach out by at most 1.7 * 2.8%, about
    // 4.8%.
    thing.emoji(icon, thing.all().inset(s * 0.09));
    gild(thing);
    const Picture gold = thing.silhouette({0xFFC83A}), deep = thing.silhouette({0x7A4306});
    Picture picture(size, size);
    for (const auto& [outline, width] : {std::pair{&deep, rim * 1.7}, std::pair{&gold, rim}}) {
        for (int i = 0; i < 24; ++i) {
            // 0.2618 is a 24th of a full turn in radians, so the copies form a closed outline.
            const double angle = i * 0.2618;
            picture.picture(*outline, {width * std::cos(angle), width * std::sin(angle), s, s});
        }
    }
    picture.picture(thing, picture.all());
    return picture;
}

Picture title(std::string_view text, int width, int height, double size, const Gradient& fill,
              uint32_t outline) {
    Picture picture(width, height);
    picture.text(text, picture.all().inset(10),
                 {.size = size,
                  .fill = fill,
                  .outline = {outline},
                  .outlineWidth = size * 0.07,
                  .title = true,
                  .shadow = 0.8});
    return picture;
}

}
