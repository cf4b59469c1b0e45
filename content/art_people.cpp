// Atlas "head_portrait": faces of the invented players and of players without a picture, named like the picture
// files; "headframe_01" and the following are the frames of the VIP levels.
#include "content/art.h"
#include "content/parts.h"

#include <cairo.h>
#include <fmt/format.h>

namespace dunmire::content {

namespace {

Picture portrait(std::string_view face, uint32_t color) {
    Picture picture(160, 160);
    picture.fill(Gradient(lighter(color, 0.3), darker(color, 0.55)));
    picture.light(80, 60, 90, {0xFFFFFF, 0.35});
    picture.withShadow(5, 4, 0.5, [&](Picture& on) { on.emoji(face, {22, 24, 116, 116}); });
    return picture;
}

/// A frame for a VIP level: bronze, silver, gold, diamond. The number of stars distinguishes levels with the
/// same metal.
Picture headFrame(int level) {
    constexpr Gradient (*METALS[])() = {[] { return Gradient(0xF2B98A, 0x7A3A12); },
                                        [] { return Gradient(0xFFFFFF, 0x6E7688); }, house::gold,
                                        [] { return Gradient(0xE6FFFF, 0x3AA0D8); }};
    const Gradient metal = METALS[std::min(3, (level - 1) / 2)]();
    Picture picture(184, 184);
    auto ring = [&](double inset, double width, const Gradient& gradient) {
        Picture whole(184, 184);
        whole.ellipse(whole.all().inset(inset), gradient);
        cairo_set_operator(whole.cairo(), CAIRO_OPERATOR_CLEAR);
        whole.ellipse(whole.all().inset(inset + width), Paint{0});
        picture.picture(whole, picture.all());
    };
    ring(2, 16, Gradient(0x2A1202, 0x1A0A01));
    ring(4, 11, metal);
    const int stars = level == 9 ? 5 : level % 2 ? 1 : 3;
    for (int i = 0; i < stars; ++i) {
        const double x = 92 + (i - (stars - 1) / 2.0) * 32;
        picture.star(x, 168, 17, 5, 0.45, Gradient(0x2A1202, 0x1A0A01));
        picture.star(x, 167, 13, 5, 0.45, metal);
    }
    return picture;
}

}

void drawPeople(Art& art) {
    Atlas atlas;
    struct Person {
        const char *name, *face;
        uint32_t color;
    };
    for (const auto& [name, face, color] :
         {Person{"guest", "🎩", 0x7A3CC2}, Person{"house1", "👸", 0xB0305A}, Person{"house2", "🧟", 0x2E8B57},
          Person{"house3", "🦉", 0x3A5A9A}, Person{"house4", "🧛", 0x8A1420}, Person{"house5", "👴", 0x6B5A3A},
          Person{"house6", "🧙", 0x5B2A9A}, Person{"house7", "👻", 0x2A7A8A}, Person{"house8", "🕷️", 0xC4560A}})
        atlas.add(name, portrait(face, color));
    for (int level = 1; level <= 9; ++level) atlas.add(fmt::format("headframe_0{}", level), headFrame(level));
    art.bundles.at("main").file("head_portrait", std::string(Pack::LOAD_PATH) + "common/head_portrait.ta",
                                atlas.pack("head_portrait"));
}

}
