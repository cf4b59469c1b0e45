/*
 * Covers the way from a JSON setting to display objects: references to rows are resolved,
 * converters turn shorthand fields into real ones, and the result is built and filled with
 * properties. Other tests ask the same factory which atlases a layout needs, or have it dispose of
 * what a layout owns. The rows and the atlas from SetUp serve most cases, and one factory lives
 * through a whole test, so state left by one build would show in the next.
 */
#include "orvo/scene/ui/UIFactory.h"
#include "kit/controls/ImageLoader.h"
#include "kit/controls/Label.h"
#include "scene/Clip.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

struct UIFactoryTest : Ui {
    UIFactory factory;

    void SetUp() override {
        Ui::SetUp();
        putAtlas("game_ui", {"lastwin", "down", "bar"}, 20, 10);
        // In JSON the doubled backslash stands for one, so the text holds a backslash and an "n",
        // not a line break. The factory is expected to pass both this and the placeholder {0} on
        // unchanged.
        put("string", R"({"7": {"text": "Bet\\n{0}"}})");
        // "twice" leads to "reel_mc" over two levels and shows where inheritance stops. "loop"
        // contains itself once, while "bomb" contains itself twice, so its objects would double
        // with each level (1024 after ten) unless the build stops early.
        put("ui_slot", R"({
            "reel_mc": {"_class": "scene.display.Image", "_texture": "game_ui::lastwin", "x": 5, "y": 3},
            "mask": {"_class": "scene.display.Quad", "_width": 30, "_height": 40, "x": 1},
            "twice": {"_extends": "ui_slot::once", "alpha": 0.5},
            "once": {"_extends": "ui_slot::reel_mc", "x": 9},
            "panel": {"_child": ["ui_slot::reel_mc", "ui_slot::mask"]},
            "loop": {"_child": "ui_slot::loop"},
            "bomb": {"_child": ["ui_slot::bomb", "ui_slot::bomb"]}
        })");
    }
};

TEST_F(UIFactoryTest, CreatesObjectsFromSettings) {
    // Extending "twice" gives x = 0, not the 9 of "once", because the "_extends" inside a base row
    // is not followed. Global positions lose the parent's: 530 - 400 = 130, and 1 - 400 = -399 for
    // the mask row. A child that sets no x stays at 0 instead of moving to -400. The width of 60
    // over a mask 30 wide gives a scale of 2.
    struct Case {
        // Some values count as unset: an empty "text" leaves the one from "_text", and a font size
        // of 0 falls back to 12. A blur of 0 is kept as given. Where both font sizes are present,
        // "size" wins over "fontSize".
        const char* setting;
        // The path is followed from the created object; children are found by name, so
        // "mask.mask.width" goes through the mask of the root to the child inside it.
        const char* path;
        // An empty value means that nothing is there, as with the unknown filter type "sepia".
        Value expected;
    } cases[] = {
        {R"({})", "name", ""},
        // inheritance: only one level; own keys override those of the base row, which also provides the name
        {R"({"_extends": "ui_slot::reel_mc", "name": "symbol1", "y": -100})", "y", -100},
        {R"({"_extends": "ui_slot::reel_mc", "name": "symbol1"})", "name", "symbol1"},
        {R"({"_extends": "ui_slot::mask", "x": 215})", "name", "mask"},
        {R"({"_extends": "ui_slot::twice"})", "x", 0},
        {R"({"_extends": "ui_slot::panel"})", "reel_mc.x", 5},
        {R"({"_extends": "ui_slot::nothing", "x": 4})", "x", 4},
        // children as a reference, as a setting and as a list
        {R"({"_child": ["ui_slot::reel_mc", {"name": "own", "x": 2}]})", "own.x", 2},
        {R"({"_child": "ui_slot::mask"})", "mask.width", 30},
        // positions in global coordinates
        {R"({"x": 400, "coordinate": "global", "_child": {"name": "a", "x": 530}})", "a.x", 130},
        {R"({"x": 400, "coordinate": "global", "_child": [{"name": "a", "y": 3}]})", "a.x", 0},
        {R"({"x": 400, "coordinate": "global", "_child": "ui_slot::mask"})", "mask.x", -399},
        // a size includes the children, and a scale overrides a size
        {R"({"width": 60, "_child": "ui_slot::mask"})", "scaleX", 2},
        {R"({"_class": "scene.display.Quad", "_width": 10, "_height": 10, "width": 100, "scaleX": 2})",
         "scaleX", 2},
        {R"({"_class": "scene.display.Quad", "_width": 10, "_height": 10, "_color": "0xff0000"})", "color",
         0xFF0000},
        {R"({"_class": "scene.display.Quad", "_width": 10, "_height": 10})", "color", 0},
        // texts
        {R"({"_class": "scene.text.TextField", "width": 90, "height": 20, "_text": 7})", "text", "Bet\\n{0}"},
        {R"({"_class": "scene.text.TextField", "width": 90, "height": 20, "_text": 7, "text": ""})", "text",
         "Bet\\n{0}"},
        {R"({"_class": "scene.text.TextField", "width": 90, "height": 20, "_text": 7, "text": "x"})", "text",
         "x"},
        {R"({"_class": "scene.text.TextField", "fontSize": 0})", "format.size", 12},
        {R"({"_class": "scene.text.TextField", "fontSize": 30, "size": 40})", "format.size", 40},
        {R"({"_class": "scene.text.TextField", "format": {"hAlign": "right"}})", "format.horizontalAlign",
         "right"},
        // objects that the instantiator creates
        {R"({"_filter": {"type": "glow"}})", "filter.color", 0xFFFF00},
        {R"({"_filter": {"type": "glow", "blur": 0}})", "filter.blur", 0},
        {R"({"_filter": {"type": "drop_shadow"}})", "filter.distance", 4},
        {R"({"_filter": {"type": "sepia"}})", "filter", {}},
        {R"({"mask": {"_width": 530, "_height": 320, "x": 7}})", "mask.width", 530},
        {R"({"mask": {"_child": "ui_slot::mask"}})", "mask.mask.width", 30},
        {R"({"_class": "kit.controls.Button", "upSkin": "game_ui::bar", "upSkinProperties": {"alpha": 0.5}})",
         "upSkin.alpha", 0.5},
        {R"({"_class": "orvo.scene.ui.loading.ProgressBar", "_texture": "game_ui::bar", "value": 0.5})",
         "value", 0.5},
        {R"({"_class": "scene.display.Button", "_upState": "game_ui::bar", "_text": 7})", "label", "Bet\\n{0}"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(std::string(each.setting) + " " + each.path);
        Value object = factory.createUI(json(each.setting));
        // Both sides are compared as text, so 5 matches whether it is stored as a whole number or
        // as a fraction.
        EXPECT_EQ(toText(look(object, each.path)), toText(each.expected));
    }
}

TEST_F(UIFactoryTest, FontStylesIgnoreLeadingAndBlack) {
    Value label = factory.createUI(json(R"({"_class": "kit.controls.Label", "text": "x",
        "fontStyles": {"color": 0, "fontSize": 30, "leading": 7, "hAlign": "right"}})"));
    // The black from the setting turns into white, and "leading" is left at its default. The size
    // and the alignment are taken over, with "right" becoming Align::end.
    TextFormat expected{.size = 30, .color = 0xFFFFFF, .horizontal = Align::end};
    EXPECT_EQ(label.handle<kit::Label>()->format(), expected);
}

TEST_F(UIFactoryTest, ErrorsNameTheInvalidPartOfALayout) {
    struct Case {
        const char* setting;
        // This is just a part of the full message, which may hold more, such as the place in the
        // layout.
        const char* message;
    } cases[] = {
        {R"({"_class": "scene.display.Nothing"})", "class scene.display.Nothing is not exist."},
        {R"({"_child": "ui_slot::nothing"})", "ui setting not found , ui_slot::nothing"},
        {R"({"_class": "scene.text.TextField", "_text": 8})", "string::8"},
        {R"({"_class": "scene.display.Quad", "_width": 1, "_height": 1, "_child": {}})", "can't have children"},
        {R"({"_class": "scene.display.Clip"})", "no textures"},
        {R"({"_class": "orvo.scene.display.SkeletonSprite", "_skeletonData": "clown"})", "clown is not loaded"},
        {R"({"_cutatlas": {"name": "nothing"}})", "no atlas nothing"},
        {R"({"itemRendererType": "a.B"})", "class [[a.B]] is not exist."},
        {R"({"_child": "ui_slot::loop"})", "name = loop"},
        {R"({"_child": "ui_slot::bomb"})", "name = bomb"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.setting);
        // The second build runs only when the check fails, to print the actual message.
        EXPECT_NE(thrown([&] { factory.createUI(json(each.setting)); }).find(each.message), std::string::npos)
            << thrown([&] { factory.createUI(json(each.setting)); });
    }
    // Searching for resources walks the same references without building anything, so it needs its
    // own protection against a row that contains itself.
    EXPECT_NE(
        thrown([&] { factory.findResource(json(R"({"_child": "ui_slot::loop"})")); }).find("ui_slot::loop"),
        std::string::npos);
    // a failed build leaves no state behind
    EXPECT_EQ(thrown([&] { factory.createUI(json(R"({"_child": "ui_slot::panel"})")); }), "");
}

TEST_F(UIFactoryTest, FindsTheFramesOfAnAnimationByName) {
    // The format comes in as a parameter, so it has to be marked as a runtime format for fmt. With
    // "{:02}", the number 7 gives "07".
    auto numbered = [](const std::string& stem, int from, int to, const char* format) {
        std::vector<std::string> names;
        for (int i = from; i <= to; ++i) names.push_back(stem + fmt::format(fmt::runtime(format), i));
        return names;
    };
    auto joined = [](std::vector<std::string> a, const std::vector<std::string>& b) {
        a.insert(a.end(), b.begin(), b.end());
        return a;
    };
    // The atlases differ in how their names are numbered: from 0, with an unnumbered first
    // picture, with a gap at 11, without leading zeros, with three digits, and with a single
    // frame.
    putAtlas("a", numbered("symbol08_", 0, 48, "{:02}"));
    putAtlas("b", joined({"symbol01"}, numbered("symbol01_", 1, 48, "{:02}")));
    putAtlas("c", joined(numbered("x", 1, 10, "{:02}"), numbered("x", 12, 20, "{:02}")));
    putAtlas("d", numbered("x", 5, 9, "{}"));
    putAtlas("e", numbered("x", 8, 12, "{:03}"));
    putAtlas("f", {"x00"});

    // The last frame is included, so 0 to 48 makes 49 frames, and a maximum of 0 still gives one.
    // In "b" the plain "symbol01" comes first, followed by "_01" to "_48". The gap in "c" ends the
    // search after x10, although x12 to x20 exist. In "e" a base of 10 finds x010, x011 and x012.
    struct Case {
        const char* description;
        size_t frames;
    } cases[] = {
        {R"({"name": "a::symbol08_", "maxframe": 48})", 49},
        {R"({"name": "a::symbol08_"})", 49},
        {R"({"name": "a::symbol08_", "maxframe": 0})", 1},
        {R"({"name": "b::symbol01", "separate": "_", "maxframe": 48})", 49},
        {R"({"name": "c::x", "maxframe": 20})", 10},
        {R"({"name": "d::x", "base": 5})", 5},
        {R"({"name": "e::x", "base": 10})", 3}, // the numbers have two digits, the names more
        {R"({"name": "f::x"})", 1},
    };
    Instantiator instantiator(factory);
    for (const Case& each : cases) {
        // The converter is called directly, without building a clip; it replaces the description
        // by a list of textures under "_textures".
        Value setting = Value::object({{"_spritesheet", json(each.description)}});
        EXPECT_EQ(instantiator.convert(setting)["_textures"].size(), each.frames) << each.description;
    }
    EXPECT_EQ(thrown([&] { instantiator.convert(json(R"({"_spritesheet": {"name": "a::none"}})")); }),
              "no texture array");
    // The log shows the values used for fields that the description leaves out, among them a
    // maximum of 60. That is why "a" above yields its 49 frames without a maximum.
    EXPECT_TRUE(logged(
        "convert_spritesheet { name: 'a::none' , separate: '' , base: '0' , suffix: '' , maxframe: '60' }"));
}

TEST_F(UIFactoryTest, CutsAnAtlasOnce) {
    putAtlas("sheet", {"all"}, 64, 32);
    // Each piece is stored in the atlas under the cut name, two underscores and its index, so the
    // second one becomes "coin__1".
    const char* setting = R"({"_class": "scene.display.Clip", "_cutatlas": {"name": "sheet", "cutName": "coin",
        "cutWidth": 16, "cutHeight": 32, "cutSheet": [{"x": 0, "y": 0}, {"x": 16, "y": 0}]}})";
    factory.createUI(json(setting));
    // Taken between the two builds: if the second build cut the atlas again, its clip would hold a
    // different texture than this one.
    Ref<Texture> region = Assets::getTexture("sheet::coin__1");
    Value clip = factory.createUI(json(setting));
    ASSERT_EQ(clip.handle<Clip>()->frameCount(), 2);
    EXPECT_EQ(clip.handle<Clip>()->frame(1), region.get());
}

// The part before "::" names the atlas, and a name without it counts as a whole. Names come in the
// order of the layout and may repeat, as "game_ui" does. A font without a row in "fonts", such as
// "arial", adds nothing, and neither does skeleton data. In the newer format the search also goes
// through constructor parameters, button skins and the fonts beside the layout.
TEST_F(UIFactoryTest, FindsTheResourcesOfBothFormats) {
    put("fonts", R"({"score": {"_class": "orvo.scene.ui.EmptyBitmapFont", "textureatlas": "bonustexture",
                               "textureName": "font_", "chars": "01"}})");
    struct Case {
        const char* setting;
        const char* names;
    } cases[] = {
        {R"({"_texture": "game_ui::lastwin"})", "game_ui"},
        {R"({"_texture": "slot_background"})", "slot_background"},
        {R"({"_class": "orvo.scene.ui.EmptyBitmapFont", "textureatlas": "t", "textureName": "font_"})", "t"},
        {R"({"_spritesheet": {"name": "slottexture::symbol08_", "maxframe": 48}})", "slottexture"},
        {R"({"_skeletonData": "clown"})", ""},
        {R"({"_child": ["ui_slot::reel_mc", {"_extends": "ui_slot::reel_mc"}], "fontNames": ["fonts::score", "arial"]})",
         "game_ui,game_ui,bonustexture"},
        {R"({"version": "2.0", "layout": {"cls": "scene.display.Sprite", "children": [
                {"cls": "scene.display.Image", "constructorParams": [{"cls": "scene.textures.Texture", "textureName": "a::b"}]},
                {"cls": "kit.controls.Button", "params": {"upSkin": {"cls": "scene.display.Image", "constructorParams":
                    [{"cls": "scene.textures.Texture", "textureName": "c"}]}}}]},
             "setting": {"fonts": [{"cls": "orvo.scene.ui.EmptyBitmapFont",
                "constructorParams": [{"cls": "TextureList", "value": "scatter_font::font2_"}], "params": []}]}})",
         "a,c,scatter_font"},
    };
    for (const Case& each : cases) {
        std::string found;
        for (const std::string& name : factory.findResource(json(each.setting)))
            found += (found.empty() ? "" : ",") + name;
        EXPECT_EQ(found, each.names) << each.setting;
    }
}

TEST_F(UIFactoryTest, ConvertersRunByPriorityOnACopy) {
    DataConverter converter;
    std::string order;
    // The text is captured by value because the returned converter outlives this call, while the
    // order is shared by all of them.
    auto note = [&](std::string text) {
        return [&, text](const std::string& field, Value& setting) {
            order += text;
            setting.set(field, text);
        };
    };
    converter.registerConverter("a", note("low"), 0);
    // Registered second but run first, because the higher priority goes first. The second
    // converter therefore overwrites the value that this one sets.
    converter.registerConverter("a", note("high "), 1000);
    // Leaving out the priority does not help: a further converter for the same field is refused by
    // name.
    EXPECT_EQ(thrown([&] { converter.registerConverter("a", note("")); }),
              "field name = a , parser already exist.");
    Value setting = json(R"({"a": null, "b": [1]})");
    Value copy = converter.convert(setting);
    copy["b"].same(setting["b"]);
    EXPECT_EQ(order, "high low");
    // The converters have replaced "a", but in the copy alone.
    EXPECT_EQ(toJson(setting), R"({"a":null,"b":[1]})");
    // Nested lists are copied too, so changing one in the result cannot alter the source.
    EXPECT_FALSE(copy["b"].same(setting["b"]));
}

TEST_F(UIFactoryTest, ImageSourcesAreTexturesOrUrls) {
    // Two red, opaque pixels of four bytes each; the width of 2 identifies the picture further
    // down.
    Bitmap red{2, 1, {255, 0, 0, 255, 255, 0, 0, 255}};
    ASSERT_TRUE(platform.files->write(testing::TempDir() + "ui/bg.png", *encodePng(red)));
    resources().addResource("bonus_bg", "app:/bg.png");
    resources().addResource("nowhere", "app:/none.png");
    auto loader = [&](const char* source) {
        Value setting = Value::object({{"_class", "kit.controls.ImageLoader"}, {"source", source}});
        // The temporary result lives until the end of this statement, so the new reference takes
        // hold before the old one lets go.
        return Ref<kit::ImageLoader>(dynamic_cast<kit::ImageLoader*>(factory.createUI(setting).get()));
    };
    // An atlas texture is there at once, without a frame in between. Braces instead name a
    // resource whose address has to be loaded; an unknown one is logged and leaves the loader
    // without a texture.
    EXPECT_EQ(loader("game_ui::lastwin")->texture(), Assets::getTexture("game_ui::lastwin").get());
    EXPECT_FALSE(loader("{unknown}")->texture());
    EXPECT_TRUE(logged("no url of the picture {unknown}"));

    auto first = loader("{bonus_bg}"), second = loader("{bonus_bg}"), missing = loader("{nowhere}");
    bool failed = false;
    // Loading ends during the frames below, so the listener is in time if it is added before them.
    missing->listen("error", [&](Event&) { failed = true; });
    engine.advance(1);
    ASSERT_TRUE(first->texture());
    EXPECT_EQ(first->texture()->width(), 2);
    // Two loaders of the same source share one texture instead of decoding the picture twice.
    EXPECT_EQ(first->texture(), second->texture());
    EXPECT_TRUE(failed);
}

// The flag in the layout decides about the object and its texture together. Its text also serves
// as the texture's name, which keeps the two cases apart.
TEST_F(UIFactoryTest, DisposesTheResourcesThatALayoutOwns) {
    for (const char* owned : {R"("autoDisposed": true)", R"("autoDisposed": false)"}) {
        Assets::push(owned, Texture::create({1, 1, {0, 0, 0, 0}}));
        Value setting = json(fmt::format(R"({{"_class": "scene.display.Image", {}}})", owned));
        setting.set("_texture", owned);
        Ref<DisplayObject> image = factory.createUI(setting);
        factory.disposeUI(setting, *image);
        bool gone = std::string_view(owned).ends_with("true");
        EXPECT_EQ(image->disposed(), gone);
        // A disposed texture can still be looked up by its name, so the result has to be checked
        // for its state and not for null.
        EXPECT_EQ(Assets::getTexture(owned)->disposed(), gone);
    }
}

}
