/*
 * Builds display objects from layouts written as JSON and checks the result by reading properties
 * along paths such as "title.format.size". The helpers of the fixture first store the atlases and
 * tables that the layouts refer to, since a reference to something absent is an error. The tests
 * go through the elements, the messages for invalid layouts, the names of the roots, the
 * animations and the bitmap fonts. The font tests also check how long a font lives: it belongs to
 * the layout that registered it.
 */
#include "tests/orvo/UiFixture.h"

namespace dunmire {

struct LayoutBuilderTest : Ui {
    // Wraps the elements in a root sprite. Doubled braces are how fmt writes a single one, so just
    // the two {} are filled in. Since the rest follows the layout inside the same object, it must
    // begin with a comma or be empty.
    Ref<DisplayObject> build(std::string_view children, std::string_view rest = "") {
        return ui().createInstanceBySetting(json(fmt::format(
            R"({{"version": "2.0", "layout": {{"cls": "scene.display.Sprite", "params": {{"name": "root"}}, "children": [{}]}} {}}})",
            children, rest)));
    }
};

TEST_F(LayoutBuilderTest, BuildsElements) {
    putAtlas("game_ui", {"lastwin"}, 20, 10);
    // The quad lies at 70, 30 and not in the corner, to show that an external layout is moved:
    // inside "holder" its x becomes 0.
    put("badge",
        R"({"version": "2.0", "layout": {"cls": "scene.display.Sprite", "params": {"name": "badge"}, "children":
        [{"cls": "scene.display.Quad", "constructorParams": [{"value": 5}, {"value": 5}], "params": {"name": "q", "x": 70, "y": 30}}]}})");
    Value root = build(R"(
        {"cls": "scene.display.Image", "params": {"name": "win", "scaleX": 2, "width": 100}, "customParams": {},
         "constructorParams": [{"cls": "scene.textures.Texture", "textureName": "game_ui::lastwin"}]},
        {"cls": "scene.display.Sprite", "params": {"name": "notes"}, "customParams": {"forEditor": true}},
        {"cls": "scene.display.Sprite", "params": {"name": "holder"}, "customParams": {"source": "badge"}},
        {"cls": "scene.text.TextField", "constructorParams": [{"value": 200}, {"value": 100}, {"value": ""}],
         "params": {"name": "title", "text": "Hi", "width": 80, "height": 30, "unknown": 1,
                    "format": {"cls": "scene.text.TextFormat", "params": {"size": 33, "font": "arial"}},
                    "filter": {"cls": "scene.filters.GlowFilter", "params": {"resolution": 0.25}}}},
        {"cls": "scene.display.Quad", "constructorParams": [{"value": 4}, {"value": 6}], "params": {"name": "quad"},
         "customParams": {"customComponentClass": "no.such.Class"}})");
    // The picture is 20 wide, so a width of 100 would mean a scale of 5, yet the given scaleX of 2
    // must hold. "notes" is meant for the editor and is left out. The params of "title" override
    // the 200 by 100 of its constructor, and its unknown property does no harm. A component class
    // that doesn't exist doesn't keep "quad" from being built.
    struct Case {
        const char* path;
        Value expected;
    } cases[] = {
        {"win.scaleX", 2},       {"notes", {}},
        {"holder.badge.q.x", 0}, {"title.text", "Hi"},
        {"title.width", 80},     {"title.format.size", 33},
        {"quad.height", 6},      {"title.filter.resolution", 0.25},
    };
    // Compared as text, so that one table can hold numbers, strings and the empty value of an
    // absent object.
    for (const Case& each : cases) EXPECT_EQ(toText(look(root, each.path)), toText(each.expected)) << each.path;
}

TEST_F(LayoutBuilderTest, ErrorsNameTheInvalidPartOfALayout) {
    // Includes itself. Without a check for this the builder would nest it without end.
    put("mirror",
        R"({"version": "2.0", "layout": {"cls": "scene.display.Sprite", "customParams": {"source": "mirror"}}})");
    // References that can't be resolved are named in the message. The last case is a class that
    // exists but can't be placed on the stage, which must be told apart from an unknown class.
    struct Case {
        const char* element;
        const char* message;
    } cases[] = {
        {R"({"cls": "scene.display.Image", "constructorParams": [{"cls": "scene.textures.Texture", "textureName": "x"}]})",
         "Texture x not found"},
        {R"({"cls": "scene.display.Sprite", "params": {"data": {"cls": "Object", "name": "x"}}})",
         "Object x not found"},
        {R"({"cls": "scene.display.Sprite", "customParams": {"source": "x"}})", "ExternalData x not found"},
        {R"({"cls": "scene.display.Sprite", "customParams": {"source": "mirror"}})",
         "ExternalData mirror refers to itself"},
        {R"({"cls": "no.Class"})", "class no.Class is not exist."},
        {R"({"cls": "scene.display.Quad", "constructorParams": [1,2,3,4,5,6,7,8,9,10]})",
         "Number of arguments not supported!"},
        {R"({"cls": "scene.text.TextFormat"})", "scene.text.TextFormat is not a display object"},
    };
    for (const Case& each : cases) EXPECT_EQ(thrown([&] { build(each.element); }), each.message);
}

TEST_F(LayoutBuilderTest, TheRootIsNamedByTheLayoutOrItsRow) {
    // "root" counts as no name, so row "a" is named by its key, while "own" in row "b" is kept.
    // Rows without a layout use their name, or else their key. An empty key stands for the whole
    // table, which then gives its own name.
    put("screens", R"({
        "a": {"version": "2", "layout": {"cls": "scene.display.Sprite", "params": {"name": "root"}}},
        "b": {"version": "2", "layout": {"cls": "scene.display.Sprite", "params": {"name": "own"}}},
        "c": {"name": "row"},
        "d": {"x": 1}})");
    struct Case {
        const char* key;
        const char* name;
    } cases[] = {{"a", "a"}, {"b", "own"}, {"c", "row"}, {"d", "d"}, {"", "screens"}};
    for (const Case& each : cases) EXPECT_EQ(ui().createInstance("screens", each.key)->name(), each.name);
    EXPECT_EQ(thrown([&] { ui().createInstance("screens", "e"); }), "not found ui setting: screens,e");
}

TEST_F(LayoutBuilderTest, StoppedAnimationsRestoreTheOriginalValues) {
    // "fade" waits 2 seconds and runs for 1, which makes it the longest with 3. "back" starts at
    // 10 + 50 = 60 and returns to 10 within 2.5 seconds. "on" moves from 10 to 10 + 30 = 40 in 1
    // second.
    Ref<DisplayObject> root = build(R"(
        {"cls": "scene.display.Sprite", "params": {"name": "fade", "alpha": 0.8},
         "tweenData": {"time": 1, "from": {"alpha": 0}, "properties": {"alpha": 1, "delay": 2}}},
        {"cls": "scene.display.Sprite", "params": {"name": "back", "x": 10}, "tweenData": [{"time": 2.5, "fromDelta": {"x": 50}}, {"delta": {"x": 1}}]},
        {"cls": "scene.display.Sprite", "params": {"name": "on", "x": 10}, "tweenData": {"time": 1, "delta": {"x": 30}}})");
    auto number = [&](const char* path) { return look(root, path).number(); };
    EXPECT_DOUBLE_EQ(ui().getActionTime(*root), 3);
    ui().startActionBuilder(*root);
    // The start value applies at once, even though the animation itself is delayed by 2 seconds.
    EXPECT_EQ(number("fade.alpha"), 0);
    EXPECT_EQ(number("back.x"), 60);
    engine.advance(1.25);
    // Half of 2.5 seconds has passed, so half of the 50 is left: 10 + 25.
    EXPECT_NEAR(number("back.x"), 35, 0.5);
    EXPECT_NEAR(number("on.x"), 40, 0.01);
    engine.advance(1.25);
    EXPECT_NEAR(number("back.x"), 10, 0.01);
    // At 2.5 seconds "fade" is half a second into its single second, hence halfway from 0 to 1.
    EXPECT_NEAR(number("fade.alpha"), 0.5, 0.02);
    // Must bring back the values of the layout, not those at the start or the end of the
    // animations.
    ui().stopActionBuilder(*root);
    EXPECT_FLOAT_EQ(float(number("fade.alpha")), 0.8f);
    EXPECT_EQ(number("on.x"), 10);
    // Time goes on to show that no stopped animation writes to the objects any more.
    engine.advance(2);
    EXPECT_FLOAT_EQ(float(number("fade.alpha")), 0.8f);
}

TEST_F(LayoutBuilderTest, FontsAreRemovedWithTheLayoutThatAddedThem) {
    // The layout takes the textures that begin with "font_" and uses the rest of the name as the
    // letter, here 0 and 1. "other" doesn't match.
    putAtlas("bonus_font", {"font_0", "font_1", "other"}, 12, 20);
    // Registered outside the layout, which merely uses it. It must outlive both instances.
    engine.fonts().add("arial", make<BitmapFont>("arial", 12, 12, 12));
    auto bonus = [&] {
        return build(R"(
            {"cls": "scene.text.TextField", "params": {"format": {"cls": "scene.text.TextFormat", "params": {"font": "arial"}}}},
            {"cls": "scene.text.TextField", "params": {"format": {"cls": "scene.text.TextFormat", "params": {"font": "bonus_font::font"}}}})",
                     R"(, "setting": {"fonts": [{"cls": "orvo.scene.ui.EmptyBitmapFont", "params": [],
                "constructorParams": [{"cls": "TextureList", "value": "bonus_font::font_"}]}]})");
    };
    Ref<DisplayObject> first = bonus();
    BitmapFont* font = ui().getBitmapFont("bonus_font::font");
    ASSERT_TRUE(font);
    EXPECT_EQ(font->size(), 32);
    ASSERT_TRUE(font->glyph('1'));
    // The advance of a letter is the width of its texture.
    EXPECT_EQ(font->glyph('1')->advance, 12);
    // The atlas has no picture for the space, so the font must supply it by itself.
    EXPECT_TRUE(font->glyph(' '));

    // The name is taken, so this instance shares the font without owning it. Its disposal leaves
    // the font alone, and only that of the first one removes it.
    Ref<DisplayObject> second = bonus();
    EXPECT_TRUE(logged("BitmapFont has registered, name = bonus_font::font"));
    ui().disposeInstance(second);
    EXPECT_TRUE(ui().getBitmapFont("bonus_font::font"));
    ui().disposeInstance(first);
    EXPECT_FALSE(ui().getBitmapFont("bonus_font::font"));
    EXPECT_TRUE(ui().getBitmapFont("arial"));
}

TEST_F(LayoutBuilderTest, FontsOfRowsAndTheirMissingLetters) {
    // There is no "n_1" although the row asks for the letters 0, 1 and 2. The font is still
    // registered, without the 1.
    putAtlas("digits", {"n_0", "n_2"}, 9, 15);
    put("ui_common", R"({"coinFont": {"_class": "orvo.scene.ui.EmptyBitmapFont", "textureatlas": "digits",
                                      "textureName": "n_", "chars": "012"}})");
    // One name with too many parts, one valid name and one entry without a name. The invalid ones
    // are logged and skipped, and the valid one between them must still be registered.
    ui().registerBitmapFontByNames(
        json(R"(["a::b::c", "ui_common::coinFont", {"constructorParams": [{"value": ""}]}])"));
    BitmapFont* font = ui().getBitmapFont("coinFont");
    ASSERT_TRUE(font);
    EXPECT_TRUE(font->glyph('2') && font->glyph(' ') && !font->glyph('1'));
    EXPECT_EQ(lines,
              (std::vector<std::string>{"BitmapFont name is invalid, name = a::b::c",
                                        "bitmap char is not exist, char = 1, table =ui_common, name = coinFont",
                                        "BitmapFont registering, name = coinFont", "BitmapFont has no name"}));
    // Takes the same "table::row" form as the registration, while the font itself is known by its
    // row alone.
    ui().unregisterBitmapFontByNames(json(R"(["ui_common::coinFont"])"), true);
    EXPECT_FALSE(ui().getBitmapFont("coinFont"));
}

}
