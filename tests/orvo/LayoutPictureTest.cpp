/*
 * Draws whole layouts at 960 by 640 and compares the colours of single pixels with what must be
 * seen there. The fixture first paints its own atlas with the engine and stores it as resources,
 * then loads the layout tables that refer to it. A test opens a layout with show(), lets time
 * pass, calls draw() and reads pixels, so the coordinates below depend on both the painted art and
 * the JSON tables. The other tests check values out of range, hits between pictures pixel by
 * pixel, and a transition between two screens.
 */
#include "kit/controls/List.h"
#include "orvo/scene/ui/PageList.h"
#include "orvo/utils/HitTest.h"
#include "scene/PixelMask.h"
#include "scene/RenderTexture.h"
#include "tests/orvo/UiFixture.h"
#include "tests/scene/Drawn.h"

namespace dunmire {

/// Draws layouts that use every feature of their format.
struct LayoutPictureTest : Drawn {
    LayoutPictureTest() : Drawn(960, 640) {}
    std::unique_ptr<Runtime> runtime;

    // The runtime is built on the engine, so the base fixture has to come first. The art is stored
    // ahead of the tables, whose layouts name its textures.
    void SetUp() override {
        Drawn::SetUp();
        runtime = std::make_unique<Runtime>(*engine);
        ORVO::startup({});
        engine->nativeStage().setVisible(false); // hides the button of the developer console
        paintArt();
        for (const char* table : {"own", "builder", "badge"}) {
            auto text = platform->files->read(fmt::format("tests/orvo/data/{}.json", table));
            ASSERT_TRUE(text) << text.error();
            // The file "own" is stored under the name "sample", the others under their own names.
            ORVO::resourceManager().setData(std::string(table) == "own" ? "sample" : table, json(*text));
        }
        ORVO::resourceManager().setData("string", json(R"({"12": {"text": "from the table"}})"));
    }
    void TearDown() override {
        Drawn::TearDown();
        runtime = nullptr;
    }

    /// Stores the atlas "art" with all textures of the layouts, drawn by the engine itself.
    void paintArt() {
        Sprite sheet;
        std::string xml = "<TextureAtlas>", regions;
        float x = 0, y = 0;
        // Reserves the next free place in the sheet and returns a sprite there to draw into. The
        // same rectangle is noted in both atlas formats, as XML and as plain lines, so they can't
        // differ.
        auto place = [&](const std::string& name, float width, float height) -> Sprite& {
            // Starts a new row when the part would pass the right edge at 512. Rows are 64 apart,
            // so a part may be at most 64 high; the tallest here is 60.
            if (x + width > 512) x = 0, y += 64;
            auto& part = sheet.add<Sprite>();
            part.setPosition(x, y);
            xml += fmt::format(R"(<SubTexture name="{}" x="{}" y="{}" width="{}" height="{}"/>)", name, x, y,
                               width, height);
            regions += fmt::format("{} {} {} {} {}\n", x, y, width, height, name);
            // The gap keeps smoothed edges from picking up colour from the neighbouring part.
            x += width + 2;
            return part;
        };
        auto& star = place("star", 60, 60).add<Shape>();
        star.circle({30, 31}, 13, 0xFFC030);
        for (float i = 0; i < 5; ++i) {
            // Gives a point around the centre 30, 31, where one turn is a fifth of a circle
            // (1.2566371 radians). For i = 0 the outer tip is at 30, 1, and the two inner corners
            // lie half a turn to either side at radius 12.
            auto tip = [&](float turn, float radius) {
                return Point{30 + radius * std::sin((i + turn) * 1.2566371f),
                             31 - radius * std::cos((i + turn) * 1.2566371f)};
            };
            star.polygon({{30, 31}, tip(-0.5f, 12), tip(0, 30), tip(0.5f, 12)}, 0xFFC030);
        }
        for (int i = 0; i < 4; ++i) {
            // The coin seems to spin: its widths are 40, 28, 16 and 4.
            float width = 40 - 12 * float(i);
            auto& coin = place(fmt::format("coin_{}", i), 48, 48).add<Shape>();
            coin.ellipse({24 - width / 2, 4, width, 40}, 0xB07010);
            // For the last coin width - 6 is -2, so max() keeps a line of 1 pixel.
            coin.ellipse({24 - width / 2 + 3, 7, std::max(1.f, width - 6), 34}, 0xFFD860);
        }
        auto& button = place("button", 120, 44).add<Shape>();
        button.ellipse({0, 0, 24, 44}, 0xC02040);
        button.ellipse({96, 0, 24, 44}, 0xC02040);
        // Covers the inner halves of both ellipses, which leaves round ends. The bright strip
        // above makes it visible whether stretching keeps the edges.
        button.rectangle({12, 0, 96, 44}, 0xC02040);
        button.rectangle({12, 2, 96, 16}, 0xE06080);
        place("bar", 200, 16).add<Quad>(200.f, 16.f, 0x40E060u);
        place("groove", 200, 16).add<Quad>(200.f, 16.f, 0x303030u);
        place("limb", 16, 60).add<Quad>(16.f, 60.f, 0x70A0FFu);
        place("head", 40, 40).add<Shape>().circle({20, 20}, 20, 0xFFE0C0);
        for (char digit : std::string("0123456789,")) {
            TextFormat format{.font = "Arial", .size = 34, .color = 0xFFE060, .bold = true};
            place(std::string("n_") + digit, digit == ',' ? 10 : 22, 40)
                .add<TextField>(digit == ',' ? 10.f : 22.f, 40.f, std::string(1, digit), format);
        }
        // The parts fill three rows, the last of which ends at 128 + 40 = 168, so 256 leaves room
        // for one more row.
        Value picture = make<Picture>(drawBitmap(sheet, {0, 0, 512, 256}));
        // The arm is turned by -60 at the first and the last key alike. The figure holds still,
        // and its pixels don't depend on the moment of drawing.
        Value figure =
            json(R"({"name": "man", "bones": [{"name": "hip"}, {"name": "arm", "parent": "hip", "y": -55}],
            "pictures": [{"name": "limb", "y": -30}, {"name": "held", "region": "limb", "y": 30}, {"name": "head"}],
            "slots": [{"name": "body", "bone": "hip", "picture": "limb"}, {"name": "arm", "bone": "arm", "picture": "held", "color": "0xff8080"},
                      {"name": "head", "bone": "arm", "picture": "head"}],
            "animations": [{"name": "wave", "length": 10, "tracks": [{"bone": "arm", "turn": [[0, -60], [10, -60]]}]}]})");
        auto& resources = ORVO::resourceManager();
        resources.setData("art", Value::object({{"bitmapData", picture},
                                                {"xml", *Xml::parse(xml + "</TextureAtlas>")},
                                                {"ske", Value::object({{"framesPerSecond", 10},
                                                                       {"figures", Value::list({figure})}})}}));
        // The same picture and figure again in the second form, with regions as text and a single
        // figure in place of a list.
        resources.setData("clown",
                          Value::object({{"bitmapData", picture}, {"atlas", regions}, {"json", figure}}));
    }
    void show(const std::string& table, const std::string& key = {}) {
        int id = ORVO::uiManager().createUI(table, key);
        ORVO::uiManager().openUI(id);
        // Opening takes effect in later turns, so the object is fetched after some time has
        // passed.
        engine->advance(0.2);
        shown = ORVO::uiManager().getUI(id);
        ASSERT_TRUE(shown);
    }
    struct Spot {
        int x, y;
    };
    struct Sample {
        Spot spot;
        Color color;
        const char* what;
    };
    // Compares the colours as six hex digits, so that a failure prints them the way they are
    // written in the tests.
    void expect(std::initializer_list<Sample> samples) {
        for (const Sample& sample : samples)
            EXPECT_EQ(fmt::format("{:06x}", at(sample.spot.x, sample.spot.y)),
                      fmt::format("{:06x}", sample.color))
                << sample.what;
    }
    Ref<DisplayObject> shown;
};

TEST_F(LayoutPictureTest, OwnFormat) {
    show("sample", "panel");
    // The mask and the list are found by their index, which must match the order of the children
    // in the JSON table.
    auto* masked = look(shown, "masks").handle<Sprite>()->child(size_t(2));
    static_cast<PixelMaskSprite*>(masked)->setPixelMask(make<Image>(Assets::getTexture("art::star")));
    auto* list = dynamic_cast<PageList*>(look(shown, "controls").handle<Sprite>()->child(size_t(5)));
    ASSERT_TRUE(list);
    // This colour is not used by the art, so finding it in the picture proves that the background
    // was drawn.
    list->setPageBackground(Value::list({make<Quad>(420.f, 60.f, 0x9090D0u)}));
    list->setDataProvider(make<kit::ListCollection>(json(R"([{"label": "first"}, {"label": "second"}])")));
    engine->advance(0.1);
    draw();
    expect({{{100, 298}, 0x40E060, "the filled part of the bar"},
            {{190, 298}, 0x303030, "its empty part"},
            {{434, 298}, 0x40E060, "an almost full bar"},
            {{437, 298}, 0x303030, "ends before its end"},
            {{514, 34}, 0xFF8000, "inside the rectangular mask"},
            {{615, 182}, 0xFFC030, "a picture with a glow"},
            {{433, 374}, 0x9090D0, "the background of a page"}});
    // Compared with a pixel beside the mask and not with a fixed colour: where something is
    // hidden, the plain background must show.
    EXPECT_EQ(at(505, 60), at(495, 60)) << "hidden by the mask";
    EXPECT_EQ(at(626, 34), at(495, 34)) << "outside the star";
}

TEST_F(LayoutPictureTest, BuilderFormat) {
    show("builder");
    engine->advance(2);
    draw();
    // The two colours of the skin are the body and the bright strip that paintArt() gives the
    // button.
    expect({{{600, 70}, 0x306060, "an external layout begins at its own corner"},
            {{190, 355}, 0xC02040, "a stretched skin"},
            {{300, 320}, 0xE06080, "keeps its edges"},
            {{400, 600}, 0x203048, "nothing of what is only for the editor"}});
}

TEST_F(LayoutPictureTest, AbsurdNumbersDoNotBreakDrawing) {
    // Tries the 8 properties with 3 bad values each, on a text that already has a glow and an
    // enormous scale. Nothing is compared beyond the check in show(): it is enough that creating
    // the text and running a turn don't fail.
    for (const char* key : {"x", "width", "height", "scaleX", "rotation", "fontSize", "color", "leading"}) {
        for (Value wrong : {Value(1e30), Value(-1e30), Value("red")}) {
            // Made anew in each round, so that one wrong property doesn't carry over to the next.
            Value text = json(R"({"_class": "scene.text.TextField", "width": 200, "height": 50, "text": "odd",
                                  "_filter": {"type": "glow"}, "scaleY": 1e20})");
            text.set(key, wrong);
            ORVO::resourceManager().setData("odd", text);
            show("odd");
            engine->turn(0.01);
        }
    }
}

TEST_F(LayoutPictureTest, ObjectsHitOnlyWhereBothHavePixels) {
    auto star = [&](float x, float y) -> DisplayObject* {
        auto& image = stage().add<Image>(Assets::getTexture("art::star"));
        image.setPosition(x, y);
        return &image;
    };
    DisplayObject* first = star(100, 100);
    // The first star covers 100 to 160 in both directions. At 150, 100 the right tip of one meets
    // the left tip of the other at the same height. At 150, 150 the corners overlap, but neither
    // star has pixels there. An area that ends at 110.5 shares half a pixel with a star that
    // begins at 110, which is too little for a hit.
    struct Case {
        const char* what;
        DisplayObject* second;
        HitAreas areas;
        bool hit;
    } cases[] = {
        {"tip in tip", star(150, 100), {}, true},
        {"corner over empty corner", star(150, 150), {}, false},
        {"the same in finer pixels", star(150, 100), {.scale = 2}, true},
        {"areas that lie apart", star(110, 100), {.first = Rect{0, 0, 10, 10}}, false},
        {"areas that hardly touch", star(110, 100), {.first = Rect{100, 100, 10.5f, 60}}, false},
        {"nothing", nullptr, {}, false},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(HitTest::complexHitTestObject(first, each.second, each.areas), each.hit) << each.what;
        // A hit doesn't depend on the order of the objects, so both they and their areas are
        // swapped.
        EXPECT_EQ(HitTest::complexHitTestObject(each.second, first,
                                                {each.areas.second, each.areas.first, each.areas.scale}),
                  each.hit);
    }
    // The reference keeps the star alive after the stage lets go of it. Its position hasn't
    // changed, but off the stage it can't hit anything.
    Ref<DisplayObject> away = first->removeFromParent();
    EXPECT_FALSE(HitTest::complexHitTestObject(first, cases[0].second));
}

TEST_F(LayoutPictureTest, ATransitionStartsFromTheEarlierPicture) {
    // The green band lies only at the top, so a flipped picture would show red at y = 50.
    ORVO::resourceManager().setData("screens", json(R"({
        "old": {"_child": [{"_class": "scene.display.Quad", "_width": 960, "_height": 640, "_color": "0xff0000"},
                           {"_class": "scene.display.Quad", "_width": 960, "_height": 100, "_color": "0x00ff00"}]},
        "new": {"_class": "scene.display.Quad", "_width": 960, "_height": 640, "_color": "0x0000ff"}})"));
    show("screens", "old");
    int id = ORVO::uiManager().createUI("screens", "new");
    // Lets the new screen be created first, so that the time of the fade counts from openUI().
    engine->advance(0.1);
    ORVO::uiManager().openUI(id, kit::Transition::fadeIn(1));
    engine->advance(0.05);
    draw();
    // Colours are 0xRRGGBB: shifting by 8 gives green, by 16 red. After 0.05 of 1 second about 95
    // % of the old picture is left, roughly 242 of 255 and above 0xE0.
    EXPECT_GT(at(480, 50) >> 8 & 255, 0xE0u) << "the picture must not be upside down";
    EXPECT_GT(at(480, 600) >> 16, 0xE0u);
    engine->advance(0.46);
    draw();
    // 0.51 seconds have passed, so red has fallen to about 125 and blue has risen to about 130.
    // Both lie within 12 of the middle.
    EXPECT_NEAR(double(at(480, 600) >> 16), 128, 12);
    EXPECT_NEAR(double(at(480, 600) & 255), 128, 12);
    engine->advance(0.6);
    draw();
    // At 1.11 seconds the fade is over, and nothing of the old picture may shine through.
    EXPECT_EQ(at(480, 50), 0x0000FFu);
}

}
