/*
 * Checks filters by what they leave in the drawn picture and by how often the painter has to run
 * them. A test puts objects on the fixture's stage, calls draw(), and then reads single pixels,
 * the whole picture or the painter's statistics. Colour matrices are compared with expected
 * colours, glows and shadows by how they spread beyond the object, and kept results by the number
 * of filters run in the latest frame.
 */
#include "scene/Filter.h"
#include "scene/Text.h"
#include "tests/scene/Drawn.h"

namespace dunmire {

using Filters = Drawn;

// A case fills one row, 22 pixels high, with two quads that share its filter: the half transparent
// one from x = 20, the opaque one from x = 40. The second loop finds them again at x = 30 and x =
// 50 by counting rows in the same order.
TEST_F(Filters, ColorMatrix) {
    struct Case {
        const char* name;
        void (*change)(ColorMatrixFilter&);
        Color from, to;
    };
    // Results are clamped per channel. "brighter" adds a quarter of 255, about 0x40: 0x20 becomes
    // 0x60, and 0xE0 stops at 0xFF. "in order" ends in black only if the inversion comes first;
    // the other way round it would end in white.
    const Case cases[] = {
        {"unchanged", [](auto&) {}, 0x204080, 0x204080},
        {"brighter", [](auto& f) { f.adjustBrightness(0.25f); }, 0x2040E0, 0x6080FF},
        {"darker", [](auto& f) { f.adjustBrightness(-0.25f); }, 0x2040E0, 0x0000A0},
        {"contrast", [](auto& f) { f.adjustContrast(1); }, 0x2060E0, 0x0040FF},
        {"grey", [](auto& f) { f.adjustSaturation(-1); }, 0xFF0000, 0x4C4C4C},
        {"hue, half way round", [](auto& f) { f.adjustHue(1); }, 0xFF0000, 0x006D6D},
        {"tint", [](auto& f) { f.tint(0xFF8000); }, 0xFFFFFF, 0xFF8000},
        {"half a tint", [](auto& f) { f.tint(0x000000, 0.5f); }, 0xFFFFFF, 0x808080},
        {"inverted", [](auto& f) { f.invert(); }, 0x204080, 0xDFBF7F},
        {"twice", [](auto& f) { f.invert(), f.invert(); }, 0x204080, 0x204080},
        {"in order", [](auto& f) { f.invert(), f.adjustBrightness(-1); }, 0x204080, 0x000000},
        {"reset", [](auto& f) { f.invert(), f.reset(); }, 0x204080, 0x204080},
    };
    int row = 0;
    for (const Case& c : cases) {
        auto filter = make<ColorMatrixFilter>();
        c.change(*filter);
        // half transparent pixels must get the same colours with half the opacity
        for (float alpha : {1.f, 0.5f}) {
            auto& quad = stage().add<Quad>(20.f, 20.f, c.from);
            for (int corner = 0; corner < 4; ++corner) quad.setVertexAlpha(corner, alpha);
            quad.setPosition(alpha * 40, float(row * 22));
            quad.setFilter(filter);
        }
        ++row;
    }
    draw();
    row = 0;
    auto near = [](Color a, Color b, int tolerance) {
        for (int shift : {16, 8, 0}) {
            if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > tolerance) return false;
        }
        return true;
    };
    for (const Case& c : cases) {
        // Over black, half the opacity means half the colour. The mask removes the bit that the
        // shift moves from one channel into the next: 0xFF8000 becomes 0x7FC000, then 0x7F4000.
        Color half = (c.to >> 1) & 0x7F7F7F, whole = at(50, row * 22 + 10), weak = at(30, row * 22 + 10);
        EXPECT_TRUE(near(whole, c.to, 2)) << c.name << fmt::format(": {:06x}", whole);
        EXPECT_TRUE(near(weak, half, 3)) << c.name << fmt::format(", half transparent: {:06x}", weak);
        ++row;
    }
}

TEST_F(Filters, GlowsFadeOutward) {
    auto& quad = stage().add<Quad>(100.f, 100.f, 0x0000FF);
    quad.setPosition(100, 100);
    auto glow = make<GlowFilter>(0xFF0000, 1.f, 10.f);
    quad.setFilter(glow);
    // The quad ends at x = 200 and has no red of its own, so red there is the strength of the glow
    // at that distance from the edge.
    auto red = [&](int distance) { return int(at(200 + distance, 150) >> 16); };

    draw();
    EXPECT_EQ(at(150, 150), 0x0000FFu);
    EXPECT_EQ(at(198, 150), 0x0000FFu) << "the object itself must stay sharp";
    EXPECT_GT(red(1), 100);
    for (int x = 2; x < 40; x += 2) {
        EXPECT_LE(red(x), red(x - 1)) << x;
        EXPECT_LE(red(x - 1) - red(x), 16) << "the brightness jumps at " << x;
    }
    EXPECT_EQ(red(60), 0);

    int normal = red(10);
    glow->setAlpha(15);
    draw();
    EXPECT_GT(red(10), std::max(normal, 230));
    EXPECT_LE(std::abs(red(25) - red(24)), 24) << "a strong glow must fade smoothly, too";
    glow->setAlpha(0.5f);
    draw();
    EXPECT_NEAR(red(10), normal / 2, 3);
    // No opacity and no blur are two separate ways to have no glow; neither may leave a rim or
    // change the object.
    for (auto [alpha, blur] : {std::pair{1.f, 0.f}, {0.f, 10.f}}) {
        glow->setAlpha(alpha);
        glow->setBlur(blur);
        draw();
        EXPECT_EQ(red(1), 0);
        EXPECT_EQ(at(150, 150), 0x0000FFu);
    }

    // The shadow is the quad's square moved 20 pixels to the right. It reaches x = 219, so 215
    // shows plain green, while nothing appears on the left.
    quad.setFilter(make<DropShadowFilter>(20.f, 0.f, 0x00FF00, 1.f, 0.f, 1.f));
    draw();
    EXPECT_EQ(at(215, 150), 0x00FF00u);
    EXPECT_EQ(at(90, 150), 0u);
}

TEST_F(Filters, ResultsAreKept) {
    auto shared = make<GlowFilter>();
    std::vector<Quad*> quads;
    for (int i = 0; i < 5; ++i) {
        quads.push_back(&stage().add<Quad>(20.f, 20.f));
        quads.back()->setX(float(i * 50));
        quads.back()->setFilter(shared);
    }
    auto filtered = [&] {
        draw();
        return engine->painter()->statistics().filters;
    };
    EXPECT_EQ(filtered(), 5);
    EXPECT_EQ(filtered(), 0);
    // Moving an object keeps its result, a new colour renews that one only, and a changed filter
    // renews the results of the five objects that share it. Setting a property to the value it
    // already has must not count as a change.
    quads[0]->setY(10);
    EXPECT_EQ(filtered(), 0);
    quads[0]->setColor(0xFF0000);
    EXPECT_EQ(filtered(), 1);
    setProperty(*shared, "blur", 3);
    EXPECT_EQ(filtered(), 5);
    setProperty(*shared, "blur", 3);
    EXPECT_EQ(filtered(), 0);
}

TEST_F(Filters, TextBeyondItsBoxIsNotCutOff) {
    // a number that is too long for its box, in a container with a filter
    auto plain = [&](bool filtered) {
        stage().disposeAll();
        auto& sprite = stage().add<Sprite>();
        sprite.setPosition(200, 100);
        // Taking the saturation from white text changes nothing, so both pictures must be equal to
        // the pixel unless the filter cuts off the letters outside the box.
        auto grey = make<ColorMatrixFilter>();
        grey->adjustSaturation(-1);
        if (filtered) sprite.setFilter(grey);
        sprite.add<TextField>(20.f, 20.f, "888888888", TextFormat{.size = 30, .color = 0xFFFFFF});
        draw();
        return picture.pixels;
    };
    EXPECT_EQ(plain(true), plain(false));
}

}
