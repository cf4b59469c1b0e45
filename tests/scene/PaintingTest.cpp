/*
 * Draws small scenes and checks the resulting pixels: exact copies, regions, seams, blend modes,
 * masks, stretched images, compressed textures and drawing into textures. The fixture makes
 * textures from plain colour cells, and draw() leaves a picture that the tests read pixel by pixel
 * or count by colour. Other tests watch the life of textures and kept pictures: what stays, what
 * is painted again after a change, and what comes back after a loss. These draw the same scene
 * several times and compare the pictures or the painter's statistics for the latest frame, so the
 * order of changes and draw() calls matters.
 */
#include "base/Random.h"
#include "scene/Backend.h"
#include "scene/Filter.h"
#include "scene/Particles.h"
#include "scene/PixelMask.h"
#include "scene/RenderTexture.h"
#include "scene/Sprite3D.h"
#include "scene/Storage.h"
#include "tests/scene/Drawn.h"
#include "tests/support/ktx.h"

namespace dunmire {

class Painting : public Drawn {
protected:
    static constexpr Color RED = 0xFF0000, GREEN = 0x00FF00, BLUE = 0x0000FF, WHITE = 0xFFFFFF;

    /// A texture with cells of 8 by 8 pixels, side by side without a gap.
    static Ref<Texture> cells(std::initializer_list<Color> colors) {
        Bitmap bitmap{int(colors.size()) * 8, 8, {}};
        for (int y = 0; y < 8; ++y) {
            for (Color color : colors) {
                // Shifts 16, 8 and 0 pick red, green and blue; -1 marks the fourth byte, the
                // opacity, which is full.
                for (int x = 0; x < 8; ++x)
                    for (int shift : {16, 8, 0, -1})
                        bitmap.pixels.push_back(shift < 0 ? 255 : uint8_t(color >> shift));
            }
        }
        return Texture::create(std::move(bitmap));
    }
    /// Counts the pixels of each colour in the drawn picture.
    std::map<Color, int> colors() const {
        std::map<Color, int> found;
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) ++found[at(x, y)];
        return found;
    }
    void expectNear(int x, int y, Color expected) const {
        // Blending and interpolation round, so a channel may be off by 3.
        Color found = at(x, y);
        for (int shift : {16, 8, 0})
            EXPECT_NEAR(int(found >> shift & 255), int(expected >> shift & 255), 3)
                << fmt::format("at {}, {}: {:06x} instead of {:06x}", x, y, found, expected);
    }
};

TEST_F(Painting, CopiesPixelsExactly) {
    Bitmap noise{64, 64, {}};
    Random random(1);
    for (int i = 0; i < 64 * 64 * 4; ++i) noise.pixels.push_back(i % 4 == 3 ? 255 : uint8_t(random.index(256)));
    auto texture = Texture::create(noise);
    stage().add<Image>(texture).setPosition(20, 30);
    // The region starts at 16, 8 in the texture and is drawn at 100, 30. Texture pixel x, y
    // therefore appears at 100 + x - 16 = 84 + x and 30 + y - 8 = 22 + y, as the loop below
    // expects.
    stage().add<Image>(texture->region({{16, 8, 24, 40}})).setPosition(100, 30);
    draw();
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            const uint8_t* pixel = &noise.pixels[size_t(y * 64 + x) * 4];
            Color color = Color(pixel[0] << 16 | pixel[1] << 8 | pixel[2]);
            ASSERT_EQ(at(20 + x, 30 + y), color) << x << ", " << y;
            if (x >= 16 && x < 40 && y >= 8 && y < 48) ASSERT_EQ(at(84 + x, 22 + y), color) << x << ", " << y;
        }
    }
}

TEST_F(Painting, RegionsDoNotShowNeighbouringPixels) {
    // The green cell lies between a red and a blue one, so a sample taken just outside the region
    // shows up as a wrong colour on either side. Broken positions, scales and a slight turn move
    // the samples away from the pixel centres.
    auto cell = cells({RED, GREEN, BLUE})->region({{8, 0, 8, 8}});
    float x = 5;
    for (float scale : {0.7f, 1.f, 1.3f, 3.f, 9.f}) {
        for (float turn : {0.f, 0.3f}) {
            auto& image = stage().add<Image>(cell);
            image.setPosition(x + 0.37f, 20.21f);
            image.setScale(scale);
            image.setRotation(turn);
            x += 9 * scale;
        }
    }
    auto& solid = stage().add<Sprite3D>();
    solid.setPosition(100, 200);
    solid.setRotationX(1);
    solid.setScale(8);
    solid.add<Image>(cell);
    draw();
    // Colours are counted exactly, so two entries also rule out mixed shades along the edges of
    // the images.
    auto found = colors();
    EXPECT_EQ(found.size(), 2u) << "only green and the black of the window";
    EXPECT_GT(found[GREEN], 1000);
}

TEST_F(Painting, TilesHaveNoSeamsAtAnySize) {
    auto cell = cells({RED, GREEN})->region({{8, 0, 8, 8}});
    // Ten columns and six rows of 8 units cover 80 by 48 units. The last view port scales them by
    // a broken factor, so that tile borders fall between pixels, where a gap or the red neighbour
    // could shine through.
    for (int i = 0; i < 60; ++i) stage().add<Image>(cell).setPosition(float(i % 10 * 8), float(i / 10 * 8));
    for (Rect port : {Rect{0, 0, 480, 320}, Rect{0, 0, 800, 480}, Rect{13, 7, 1187, 791}}) {
        stage().setViewPort(port);
        draw();
        // only pixels inside the tiles, because their outer edge is smoothed
        float scaleX = port.width / WIDTH, scaleY = port.height / HEIGHT;
        // Stays 4 units inside the right and lower edges, 76 of 80 and 44 of 48, and within the
        // picture, which is smaller than the larger view ports.
        for (int y = int(port.y) + 4; y < std::min(HEIGHT, int(port.y + 44 * scaleY)); ++y)
            for (int x = int(port.x) + 4; x < std::min(WIDTH, int(port.x + 76 * scaleX)); ++x)
                ASSERT_EQ(at(x, y), GREEN) << x << ", " << y << " at " << port.width;
    }
}

TEST_F(Painting, TrimmedAndRotatedRegionsAreDrawnInPlace) {
    // red, green and blue from left to right; a region that is stored rotated has them from top to bottom
    auto atlas = cells({RED, GREEN, BLUE});
    // The second rectangle is the untrimmed frame, 20 by 16. Its offset of -4, -2 puts the green
    // cell 4 pixels from the left and 2 from the top, so the cell covers x = 4 to 11 and y = 2 to
    // 9.
    auto trimmed = atlas->region({{8, 0, 8, 8}, {-4, -2, 20, 16}});
    EXPECT_EQ(trimmed->width(), 20);
    auto& image = stage().add<Image>(trimmed);
    // The area is given as it is stored, 24 by 8; once turned back, the region is 8 wide and 24
    // high, with blue on top.
    auto rotated = atlas->region({.area = {0, 0, 24, 8}, .rotated = true});
    EXPECT_EQ(rotated->height(), 24);
    stage().add<Image>(rotated).setPosition(100, 0);
    // a particle that is rotated by 180 degrees
    auto& turned = stage().add<ParticleSystem>(
        ParticleSystem::Config{.maximum = 1, .lifespan = 1, .startRotation = 180, .endRotation = 180}, trimmed);
    turned.setPosition(200, 100);
    turned.start();
    turned.advanceTime(1);
    draw();
    EXPECT_EQ(image.width(), 20);
    EXPECT_EQ(at(4, 2), GREEN);
    EXPECT_EQ(at(11, 9), GREEN);
    // The colours are joined by "or", so the result is 0 only if the four pixels around the cell
    // are black.
    EXPECT_EQ(at(3, 2) | at(4, 1) | at(12, 9) | at(11, 10), 0u);
    EXPECT_EQ(at(104, 4), BLUE) << "the region must be rotated back";
    EXPECT_EQ(at(104, 12), GREEN);
    EXPECT_EQ(at(104, 20), RED);
    EXPECT_EQ(at(198, 98), GREEN);
    EXPECT_EQ(at(205, 105), GREEN);
    EXPECT_EQ(at(197, 100) | at(206, 100) | at(200, 97) | at(200, 106), 0u);
}

TEST_F(Painting, BlendModes) {
    struct Case {
        BlendMode mode;
        Color result;
    };
    int x = 0;
    // The red channel as an example, 0xFF at half opacity over 0x60: normal gives 128 + 48 = 176
    // or 0xB0, add gives 128 + 96 = 224 or 0xE0, and erase leaves half of the backdrop, 0x30. With
    // none, the backdrop has no part: the halved colour replaces it.
    for (auto [mode, result] : {Case{BlendMode::normal, 0xB07030}, Case{BlendMode::add, 0xE0A060},
                                Case{BlendMode::multiply, 0x604830}, Case{BlendMode::screen, 0xB08860},
                                Case{BlendMode::erase, 0x303030}, Case{BlendMode::overlay, 0xA08060},
                                Case{BlendMode::none, 0x804000}}) {
        SCOPED_TRACE(int(mode));
        stage().add<Quad>(10.f, 10.f, 0x606060u).setX(float(x));
        // orange with half the opacity
        auto& quad = stage().add<Quad>(10.f, 10.f, 0xFF8000u);
        quad.setX(float(x));
        quad.setAlpha(0.5f);
        quad.setBlendMode(mode);
        draw();
        expectNear(x + 5, 5, result);
        x += 10;
    }
}

TEST_F(Painting, MasksShowOnlyWhatIsUnderTheirPixels) {
    // Makes a red box of 40 by 40 at x. A mask without a parent is placed relative to the box, so
    // the same circle can serve at 50 and at 100.
    auto masked = [&](float x, Ref<DisplayObject> mask, bool inverted) {
        auto& box = stage().add<Sprite>();
        box.setPosition(x, 0);
        box.add<Quad>(40.f, 40.f, RED);
        box.setMask(mask);
        box.setMaskInverted(inverted);
    };
    auto circle = [] {
        auto shape = make<Shape>();
        shape->circle({20, 20}, 15);
        return shape;
    };
    auto window = make<Quad>(20.f, 20.f);
    window->setPosition(10, 10);
    masked(0, window, false);
    masked(50, circle(), false);
    masked(100, circle(), true);
    // a mask of two squares, which has its own place in the tree and stays there
    auto& squares = stage().add<Sprite>();
    squares.setPosition(150, 0);
    squares.add<Quad>(10.f, 10.f);
    squares.add<Quad>(10.f, 10.f).setPosition(15, 15);
    masked(150, Ref<DisplayObject>(&squares), false);
    // a pixel mask that fades from opaque to transparent
    auto& soft = stage().add<PixelMaskSprite>();
    soft.setPosition(200, 0);
    soft.add<Quad>(40.f, 40.f, RED);
    auto fading = make<Quad>(40.f, 40.f);
    // The opacity falls from the left edge to the right. The centre of pixel 220 is 20.5 of 40
    // units along, which leaves 0.4875 of 255, or 124: the 0x7C expected below.
    fading->setVertexAlpha(Quad::topRight, 0);
    fading->setVertexAlpha(Quad::bottomRight, 0);
    soft.setPixelMask(fading);
    draw();

    struct Case {
        int x, y;
        Color color;
    };
    for (auto [x, y, color] : {Case{5, 5, 0}, Case{10, 10, RED}, Case{29, 29, RED}, Case{30, 30, 0},
                               Case{52, 2, 0}, Case{70, 20, RED}, Case{102, 2, RED}, Case{120, 20, 0},
                               Case{155, 5, RED}, Case{170, 20, RED}, Case{162, 5, 0}, Case{220, 20, 0x7C0000}})
        expectNear(x, y, color);
    int first = engine->painter()->statistics().drawCalls;
    draw();
    EXPECT_LT(engine->painter()->statistics().drawCalls, first / 2) << "unchanged masked pictures are kept";
    // The mask moves while the box it belongs to stays unchanged. The box's kept picture must be
    // renewed all the same: the first square now covers 155 to 164 instead of 150 to 159.
    squares.setX(155);
    draw();
    expectNear(152, 5, 0);
    expectNear(162, 5, RED);
}

TEST_F(Painting, GridStretchesOnlyTheMiddle) {
    auto& image = stage().add<Image>(cells({RED, GREEN, BLUE}));
    // The grid cuts the 24 pixels into three parts of 8. At a width of 200 the outer two keep
    // their 8 pixels and green fills the 184 between them, from 8 to 191.
    image.setGrid({8, 0, 8, 8});
    image.setWidth(200);
    draw();
    EXPECT_EQ(image.width(), 200);
    EXPECT_EQ(at(7, 4), RED);
    EXPECT_EQ(at(8, 4), GREEN);
    EXPECT_EQ(at(191, 4), GREEN);
    EXPECT_EQ(at(192, 4), BLUE);

    // edges at half their size
    image.setGrid({8, 0, 8, 8}, 0.5f);
    draw();
    EXPECT_EQ(at(3, 4), RED);
    EXPECT_EQ(at(4, 4), GREEN);
    EXPECT_EQ(at(195, 4), GREEN);
    EXPECT_EQ(at(196, 4), BLUE);
}

TEST_F(Painting, DisposedTexturesDrawNothing) {
    auto atlas = cells({RED, GREEN});
    auto region = atlas->region({{8, 0, 8, 8}});
    auto& first = stage().add<Image>(region);
    stage().add<Image>(cells({BLUE})).setX(20);
    // A region shares the pixels of its atlas, so they go only with the atlas, and the region then
    // counts as disposed, too.
    region->dispose();
    draw();
    EXPECT_EQ(at(4, 4), GREEN) << "disposing a region frees nothing";
    atlas->dispose();
    EXPECT_TRUE(region->disposed());
    draw();
    EXPECT_EQ(at(4, 4), 0u);
    EXPECT_EQ(at(24, 4), BLUE);
    // An image may be left without a texture; drawing it has only to succeed.
    first.setTexture({});
    draw();
}

TEST_F(Painting, CompressedPictures) {
    // one block of four by four red pixels
    auto texture = Texture::createCompressed(ktx(ETC2_RGB, 4, 4, 8, std::string("\xFF\0\0\0\0\0\0\0", 8)));
    ASSERT_TRUE(texture) << texture.error();
    stage().add<Image>(*texture).setScale(10);
    draw();
    expectNear(20, 20, 0xFF0202);
}

TEST_F(Painting, UnpackedTexturesLookAsOnTheGpu) {
    // random bytes are a valid texture, and use every kind of block
    Random random(7);
    std::string noise(size_t(WIDTH * HEIGHT), '\0');
    for (char& byte : noise) byte = char(random.index(256));
    // The switch is static and would reach other tests. A destructor resets it even when a failed
    // ASSERT leaves the test early.
    struct Restored {
        ~Restored() { Texture::Storage::drawsBlocks = false; }
    } restored;
    for (unsigned format : {blocks::RGB, blocks::RGB_WITH_HOLES, blocks::RGBA}) {
        Bitmap drawn[2];
        for (bool onGpu : {false, true}) {
            // Set before the texture is created, so that it is loaded and drawn under the same
            // setting.
            Texture::Storage::drawsBlocks = onGpu;
            const auto bytes = uint32_t(blocks::bytesOf(format, WIDTH, HEIGHT));
            auto texture = Texture::createCompressed(ktx(format, WIDTH, HEIGHT, bytes, noise));
            ASSERT_TRUE(texture) << texture.error();
            Image& image = stage().add<Image>(*texture);
            draw();
            drawn[onGpu] = picture;
            // Otherwise the next round would draw its texture together with this one.
            image.removeFromParent();
        }
        // Two empty pictures would be equal as well, so pixels from two different blocks must
        // differ first.
        EXPECT_NE(at(1, 1), at(5, 5)) << "nothing was drawn";
        EXPECT_EQ(drawn[0].pixels, drawn[1].pixels) << format;
    }
}

TEST_F(Painting, DrawsIntoTexturesAndBitmaps) {
    Quad white(40, 40), hole(20, 20);
    hole.setBlendMode(BlendMode::erase);
    auto frame = make<RenderTexture>(40, 40, 2);
    frame->draw(white);
    // The matrix moves the hole by 10, 10, so it covers 10 to 29 of the texture. Erasing takes
    // away opacity, and the blue stage shows through there.
    frame->draw(hole, {1, 0, 0, 1, 10, 10});
    stage().setColor(BLUE);
    auto& image = stage().add<Image>(frame);
    image.setPosition(100, 100);
    draw();
    EXPECT_EQ(at(105, 105), WHITE);
    EXPECT_EQ(at(120, 120), BLUE);

    Bitmap own = drawBitmap(image, image.ownBounds());
    EXPECT_EQ(own.width, 40);
    EXPECT_EQ(own.alpha(5, 5), 255);
    EXPECT_EQ(own.alpha(20, 20), 0);
    // The area is measured on the stage and starts 10 units before the image. At half size its 60
    // units become 30 pixels and the image begins at pixel 5: pixel 2 lies before it, pixel 7 in
    // its white rim.
    Bitmap placed = drawBitmap(image, {90, 90, 60, 60}, 0.5f, &stage());
    EXPECT_EQ(placed.width, 30);
    EXPECT_EQ(placed.alpha(2, 2), 0) << "the bitmap must not contain the stage's colour";
    EXPECT_EQ(placed.alpha(7, 7), 255);
}

TEST_F(Painting, TexturesAreRestoredAfterTheGpuHasLostThem) {
    stage().setColor(0x102030);
    auto made = [] { return Result(cells({RED, GREEN, BLUE, WHITE})); };
    Ref<Texture> loaded = *made();
    // The scene collects contents that come back in different ways: a texture with a source to
    // call again, a render texture that keeps the object drawn into it, and letters, a glow and a
    // mask, for which nothing is registered here.
    loaded->setSource(made);
    stage().add<Image>(loaded->region({.area = {8, 0, 16, 8}})).setScale(5);
    auto drawn = make<RenderTexture>(40, 40);
    drawn->keep(make<Quad>(30, 20, 0xFFAA00));
    stage().add<Image>(drawn).setPosition(100, 10);
    auto& text = stage().add<TextField>(200, 40, "kept letters", TextFormat{.size = 24, .color = WHITE});
    text.setPosition(10, 60);
    text.setFilter(make<GlowFilter>(0x00FF00, 1.f, 4.f));
    auto& masked = stage().add<Quad>(60, 60, 0xFF00FF);
    masked.setPosition(10, 120);
    auto circle = make<Shape>();
    circle->ellipse({0, 0, 60, 60}, 0);
    masked.setMask(circle);
    draw();
    draw(); // the second frame without changes
    const Bitmap before = picture;
    // Makes sure that there is a rich picture to compare; an empty one would survive any loss.
    ASSERT_GT(colors().size(), 10u);

    // Twice, because what has been restored must itself be restorable.
    for (int times = 0; times < 2; ++times) {
        platform->window->push({.kind = Input::Kind::graphicsLost});
        engine->turn(0);
        draw();
        EXPECT_EQ(picture.pixels, before.pixels);
    }
    loaded->dispose();
    draw();
    EXPECT_EQ(at(5, 5), 0x102030u) << "disposed textures are not restored";
}

TEST_F(Painting, AtlasesOutOfSightAreReleasedAboveTheLimitAndLoadedAgain) {
    int loads = 0;
    auto load = [&] {
        ++loads;
        return Texture::createCompressed(ktx(ETC2_RGB, 4, 4, 8, std::string("\xFF\0\0\0\0\0\0\0", 8)));
    };
    auto texture = *load();
    texture->setSource(load);
    auto& image = stage().add<Image>(texture);
    auto& drawn = stage().add<Image>(cells({GREEN}));
    drawn.setX(50);
    draw();
    const Bitmap before = picture;

    // With a limit of 0 any texture is too much, so from here on only being in sight protects one.
    Painter::Backend::current()->textureLimit = 0;
    constexpr int LONG = 300; // frames
    for (int frame = 0; frame < LONG; ++frame) engine->turn(0);
    EXPECT_TRUE(texture->storage().texture) << "a texture in sight stays";
    image.setVisible(false);
    drawn.setVisible(false);
    for (int frame = 0; frame < LONG; ++frame) engine->turn(0);
    EXPECT_FALSE(texture->storage().texture);
    // Releasing must not load anything; the second load belongs to the frame that shows the image
    // again.
    EXPECT_EQ(loads, 1);
    image.setVisible(true);
    drawn.setVisible(true);
    draw();
    EXPECT_EQ(loads, 2);
    // The green texture has no source to load it from again, so this also requires that its
    // picture was not lost while it was hidden.
    EXPECT_EQ(picture.pixels, before.pixels);
}

TEST_F(Painting, KeptPicturesAreDrawnAgainAfterChanges) {
    // a filter that inverts the colours; its result is kept until something in the box changes
    auto& box = stage().add<Sprite>();
    auto& inner = box.add<Sprite>();
    auto& quad = inner.add<Quad>(20.f, 20.f, RED);
    auto filter = make<ColorMatrixFilter>();
    filter->invert();
    box.setFilter(filter);
    auto drawnFilters = [&] {
        draw();
        return engine->painter()->statistics().filters;
    };
    EXPECT_EQ(drawnFilters(), 1);
    EXPECT_EQ(at(5, 5), 0x00FFFFu);
    EXPECT_EQ(drawnFilters(), 0);
    box.setX(50);
    EXPECT_EQ(drawnFilters(), 0) << "a kept picture is used again after a move by whole pixels";
    EXPECT_EQ(at(55, 5), 0x00FFFFu);
    quad.setColor(GREEN);
    EXPECT_EQ(drawnFilters(), 1);
    EXPECT_EQ(at(55, 5), 0xFF00FFu);
    // The colour changes while the parent is hidden. The kept result must not be taken for current
    // when the parent is shown again.
    inner.setVisible(false);
    draw();
    quad.setColor(BLUE);
    inner.setVisible(true);
    draw();
    EXPECT_EQ(at(55, 5), 0xFFFF00u) << "a change of the hidden object must be shown";
    filter->reset();
    draw();
    EXPECT_EQ(at(55, 5), BLUE);

    // a filter inside another filter; only the inner one changes
    auto own = make<ColorMatrixFilter>();
    quad.setFilter(own);
    draw();
    own->invert();
    draw();
    EXPECT_EQ(at(55, 5), 0xFFFF00u);
}

TEST_F(Painting, UnchangedObjectsOutOfSightAreNotPainted) {
    auto& box = stage().add<Sprite>();
    box.setX(5000);
    auto& quad = box.add<Quad>(10.f, 10.f, RED);
    auto quads = [&] {
        draw();
        return engine->painter()->statistics().quads;
    };
    // The first frame after a change may still paint the object, so its count is ignored; the next
    // frame must skip it.
    quads();
    EXPECT_EQ(quads(), 0);
    // 5000 - 4990 puts the quad at x = 10, in sight again, although its box still stands far
    // outside.
    quad.setX(-4990);
    EXPECT_EQ(quads(), 1);
    EXPECT_EQ(at(15, 5), RED);
    quad.setX(0);
    quads();
    EXPECT_EQ(quads(), 0);
    // Here the parent moves and the quad itself is unchanged, yet it must be painted.
    box.setX(0);
    EXPECT_EQ(quads(), 1);
    box.setAlpha(0);
    EXPECT_EQ(quads(), 0);
}

TEST_F(Painting, DifferentTexturesShareADrawCall) {
    std::vector<Ref<Texture>> textures;
    for (Color color : {RED, GREEN, BLUE, WHITE}) textures.push_back(cells({color}));
    // Neighbours in drawing order have different textures, so a draw call per change of texture
    // would mean 400 instead of one.
    for (int i = 0; i < 400; ++i)
        stage().add<Image>(textures[size_t(i % 4)]).setPosition(float(i % 40 * 10), float(i / 40 * 10));
    draw();
    EXPECT_EQ(engine->painter()->statistics().drawCalls, 1);
    EXPECT_EQ(at(4, 4), RED);
    EXPECT_EQ(at(34, 4), WHITE);
}

}
