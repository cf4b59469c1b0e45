/*
 * Checks how text is split, measured and drawn, from markup and damaged UTF-8 up to the pixels of
 * a rendered frame. Tests on the Text fixture create a TextField and read its textBounds(), which
 * needs no frame. Many expected sizes come from measuring a reference string in the same font, so
 * they hold for whatever font the system supplies. Tests on DrawnText add fields to the stage and
 * read pixels, so a change has to be followed by draw() before it can be checked.
 */
#include "scene/Text.h"
#include "scene/Markup.h"
#include "scene/SystemFonts.h"
#include "tests/scene/Drawn.h"

namespace dunmire {

/// Text layout needs fonts, but no window.
class Text : public testing::Test {
protected:
    // googletest builds a new fixture object for each test, so every test starts with its own
    // Fonts. Fields are never handed this object, yet they find the fonts added to it by name.
    Fonts fonts;

    // Lays the text out in a throwaway field and returns the area of the letters, not of the box.
    // The default box is wide enough to keep short strings on one line; callers pass a smaller one
    // to force wrapping.
    static Rect measure(std::string text, float width = 1000, float height = 1000) {
        return make<TextField>(width, height, std::move(text), TextFormat{.font = "Arial", .size = 20})
            ->textBounds();
    }
    /// A bitmap font with the digits "0" to "9", each 10 wide.
    static Ref<BitmapFont> digits() {
        // Four bytes of 255 per pixel make the picture solid white: 100 * 20 * 4 = 8000 bytes.
        // Digit i takes the strip that starts at x = i * 10, so "3" covers 30 to 40.
        auto picture = Texture::create({100, 20, std::vector<uint8_t>(100 * 20 * 4, 255)});
        auto font = make<BitmapFont>("digits", 20.f, 20.f, 16.f);
        for (int i = 0; i < 10; ++i)
            font->add(char32_t('0' + i),
                      {.texture = picture->region({{float(i * 10), 0, 10, 20}}), .advance = 10});
        return font;
    }
};

TEST_F(Text, ChineseAndJapaneseLettersComeFromOneFont) {
    Fonts::System::Face& face = fonts.system().face("Arial");
    const auto& korean = face.letter(U'안');
    EXPECT_TRUE(korean.glyph) << "the letter must not be missing";
    // the Korean font contains the first of these characters, but not the second
    EXPECT_EQ(face.letter(U'恭').file, face.letter(U'贏').file);
    // Both comparisons share their first character, so together they show that all three
    // characters come from one file.
    EXPECT_EQ(face.letter(U'恭').file, face.letter(U'こ').file);
}

TEST_F(Text, Markup) {
    // Writes each piece as its format's differences from the base format, so unformatted text is
    // just the text in brackets. A colour of 0 counts as no colour, and a line break is written as
    // a slash. Italic hides underline: a piece with both shows only "i:".
    auto shown = [](std::string_view html) {
        // The parser adds the formats it needs to this list, and each piece carries an index into
        // it. The loop's range is evaluated first, so the list is complete before formats[which]
        // is read.
        std::vector<TextFormat> formats{{.font = "f", .size = 10}};
        std::string all;
        for (auto [text, which] : parseMarkup(html, formats)) {
            const TextFormat& f = formats[which];
            all += fmt::format("[{}{}{}{}{}{}]", f.font == "f" ? "" : f.font + ":",
                               f.size == 10 ? "" : fmt::format("{}:", f.size),
                               f.color ? fmt::format("{:06x}:", f.color) : "", f.bold ? "b:" : "",
                               f.italic      ? "i:"
                               : f.underline ? "u:"
                                             : "",
                               text == "\n" ? "/" : std::string(text));
        }
        return all;
    };
    // Closing italic also ends the underline opened inside it, so the c is plain and the late
    // closing tag does nothing. A size with a plus sign is relative, 20 + 4 = 24, and the old size
    // returns when that font tag closes. A decoded entity becomes a piece of its own and is not
    // decoded a second time. Unusable attribute values leave the format unchanged, while unknown
    // entities and unfinished tags stay visible as typed.
    const std::pair<const char*, const char*> cases[] = {
        {"plain", "[plain]"},
        {"<font face='Times New Roman'>a</font>b", "[Times New Roman:a][b]"},
        {"<font color='#ff0000'><B>Tom</B> left", "[ff0000:b:Tom][ff0000: left]"},
        {"<FONT SIZE=20 color=\"#00ff00\">x<font size='+4'>y</font>z",
         "[20:00ff00:x][24:00ff00:y][20:00ff00:z]"},
        {"<font color='red' size='big' face=''>x", "[x]"},
        {"a<br />b<br>c", "[a][/][b][/][c]"},
        {"<p>a</p><p>b</p>c", "[a][/][b][/][c]"},
        {"<i>a<u>b</i>c</u>", "[i:a][i:b][c]"},
        {"I <3 you & <you> 5<6", "[I <3 you & <you> 5<6]"},
        {"&lt;b&gt; &amp;amp; &copy;", "[<][b][>][ ][&][amp; &copy;]"},
        {"x<font color='#ff0000", "[x<font color='#ff0000]"},
        {"x<b a", "[x<b a]"},
        {"</font>x<", "[x<]"},
    };
    for (auto [html, expected] : cases) EXPECT_EQ(shown(html), expected) << html;
}

TEST_F(Text, InvalidUtf8ShowsReplacementCharacters) {
    // each invalid byte is shown as one replacement character
    float replacement = measure("\uFFFD").width;
    // If the replacement character had no width, the comparisons below would also hold for damaged
    // text that isn't shown at all, so the test stops here.
    ASSERT_GT(replacement, 0);
    // The list holds stray and cut-off bytes, an overlong form, a surrogate and a value above
    // U+10FFFF. The expected width is the byte count times the replacement's width: ED A0 80 must
    // give three replacement characters, not one. No string contains a zero byte, so strlen counts
    // them fully.
    for (const char* damaged :
         {"\xFF", "\x80", "\xC3", "\xE7\x8E", "\xC0\xAF", "\xED\xA0\x80", "\xF5\x80\x80\x80"})
        EXPECT_NEAR(measure(damaged).width, replacement * float(std::strlen(damaged)), 0.01f)
            << testing::PrintToString(damaged);
    // A zero-width space, a control character and a variation selector are valid UTF-8, so they
    // get no replacement character and must add no width.
    EXPECT_EQ(measure("a\u200B\x01\uFE0F").width, measure("a").width);
}

TEST_F(Text, WrapsLines) {
    // The height of one line is the unit for the cases below, which state their expected height as
    // a number of lines.
    const float line = measure("x").height;
    struct Case {
        const char* text;
        float width, height;
        float lines;
    };
    // Most widths are measured from a part of the text, so the rest has to wrap in whatever font
    // is used. The height limits wrapping too: 1.2 lines of height have no room for a second line,
    // so the number stays on one. A line feed, a carriage return and the pair of both each end one
    // line, which puts a, b, c and d on four lines. An empty text still has the height of one
    // line.
    const Case cases[] = {
        {"one two three", 1000, 100, 1},
        {"one two three", measure("one two").width, 100, 2},
        // no room for another line: the text reaches over the edges
        {"one two three", measure("one two").width, line, 1},
        {"a\nb\r\nc\rd", 1000, 200, 4},
        {"123,456,789", measure("123,456").width, 100, 2},
        {"123,456,789", measure("123,456").width, 1.2f * line, 1},
        {"\u738B\u5C0F\u660E\u738B\u5C0F\u660E", measure("\u738B\u5C0F\u660E").width, 100, 2},
        {"\u738B\u5C0F\u660E\u3002", measure("\u738B\u5C0F\u660E").width, 100,
         2}, // the full stop takes the last character along to the next line
        {"", 100, 100, 1},
    };
    for (const Case& c : cases)
        EXPECT_NEAR(measure(c.text, c.width, c.height).height, c.lines * line, 0.1f) << c.text;
}

TEST_F(Text, BoxesFollowAutoSizeAndAutoScale) {
    auto field = make<TextField>(
        200, 100, "Win",
        TextFormat{.font = "Arial", .size = 20, .horizontal = Align::end, .vertical = Align::end});
    // End alignment puts the letters against the right and bottom edges of the 200 by 100 box.
    Rect letters = field->textBounds();
    EXPECT_NEAR(letters.right(), 200, 0.01f);
    EXPECT_NEAR(letters.bottom(), 100, 0.01f);

    // Auto size replaces the given 200 by 100 with the size of the letters, and the box follows
    // later texts as well. "Win Win" is more than twice as wide as "Win" because of the space.
    field->setAutoSize(TextField::AutoSize::both);
    EXPECT_EQ(field->ownBounds(), (Rect{0, 0, letters.width, letters.height}));
    field->setText("Win Win");
    EXPECT_GT(field->width(), letters.width * 2);

    field->setAutoSize(TextField::AutoSize::none);
    field->setScale(2);
    // Without auto size, a new width changes the field's box and leaves its scale alone. The size
    // is given in the parent's units, so at scale 2 the box becomes 60 / 2 = 30 wide and 20 / 2 =
    // 10 high.
    field->setWidth(60);
    field->setHeight(20);
    EXPECT_EQ(field->scaleX(), 2);
    EXPECT_EQ(field->ownBounds(), (Rect{0, 0, 30, 10}));
    // Auto scale shrinks the letters until they fit the box of 30 by 10. The lower limit of 25
    // catches letters made much smaller than needed, which the first two checks would let through.
    field->setAutoScale(true);
    EXPECT_LE(field->textBounds().width, 30.1f);
    EXPECT_LE(field->textBounds().height, 10.1f);
    EXPECT_GT(field->textBounds().width, 25);
}

TEST_F(Text, TakesFormatsFromLayouts) {
    auto field = make<TextField>(200, 100);
    auto format = make<TextFormatObject>();
    // Values arrive as text or numbers and are converted to the property's type: "18" becomes 18,
    // and the layout names "right" and "top" become Align::end and Align::start.
    for (auto [name, value] : {std::pair<const char*, Value>{"font", "Arial"},
                               {"size", "18"},
                               {"color", 0xFF0000},
                               {"horizontalAlign", "right"},
                               {"verticalAlign", "top"},
                               {"leading", 3}})
        EXPECT_TRUE(setProperty(*format, name, value)) << name;
    setProperty(*field, "format", format);
    EXPECT_EQ(field->format(), (TextFormat{.font = "Arial",
                                           .size = 18,
                                           .color = 0xFF0000,
                                           .horizontal = Align::end,
                                           .vertical = Align::start,
                                           .leading = 3}));
    // a plain object changes only the fields that it contains
    setProperty(*field, "format", Value::object({{"size", 20}}));
    EXPECT_EQ(field->format().size, 20);
    EXPECT_EQ(field->format().font, "Arial");
    // The field's format is read as an object with properties of its own. The alignment comes back
    // under its layout name, and it has survived the partial change above.
    EXPECT_EQ(getProperty(*getProperty(*field, "format").handle<Object>(), "horizontalAlign").text(), "right");
}

TEST_F(Text, BitmapFonts) {
    // The font isn't registered yet, so the field falls back to another one. That width is kept to
    // check at the end that removing the font leads back to the same fallback. A size of 0 stands
    // for the font's own size, which is 20 for digits().
    auto field = make<TextField>(200, 40, "12", TextFormat{.font = "table::digits", .size = 0});
    float other = field->textBounds().width;
    fonts.add("table::digits", digits());
    EXPECT_EQ(field->textBounds().width, 20) << "the font was added after the text was created";
    // At twice the font's own size both digits double: 2 * 10 * 40 / 20 = 40.
    field->setFormat({.font = "table::digits", .size = 40});
    EXPECT_EQ(field->textBounds().width, 40);
    // A letter that the bitmap font lacks is left out and takes no width. A space is missing from
    // the font too, but it still separates the digits.
    field->setText("1x2");
    EXPECT_EQ(field->textBounds().width, 40) << "the font has no letter x";
    field->setText("1 2");
    EXPECT_GT(field->textBounds().width, 40);

    // a bitmap font for a device font's name takes missing letters from the device font
    fonts.add("arial", digits());
    field->setFormat({.font = "arial", .size = 20});
    field->setText("1\u738B");
    EXPECT_NEAR(field->textBounds().width, 10 + measure("\u738B").width, 0.01f);

    EXPECT_TRUE(fonts.remove("table::digits"));
    EXPECT_FALSE(fonts.remove("table::digits"));
    // The field was switched to another font above, so the first format and text are put back
    // before the widths are compared.
    field->setFormat({.font = "table::digits", .size = 0});
    field->setText("12");
    EXPECT_EQ(field->textBounds().width, other);
}

TEST_F(Text, ReadsFontDocuments) {
    auto texture = Texture::create({64, 64, {}});
    auto font =
        BitmapFont::create(texture, R"(<font><info face="score" size="-20"/><common lineHeight="24" base="18"/>
        <chars><char id="49" x="1" y="2" width="10" height="20" xoffset="1" yoffset="2" xadvance="12"/>
               <char id="50" x="20" y="2" width="10" height="20" xadvance="11"/></chars>
        <kernings><kerning first="49" second="50" amount="-2"/></kernings></font>)");
    ASSERT_TRUE(font) << font.error();
    EXPECT_EQ((*font)->name(), "score");
    // The document's size of -20 is read as its absolute value.
    EXPECT_EQ((*font)->size(), 20);
    fonts.add("score", *font);
    // The advances and the kerning between the digits give 12 - 2 + 11 = 21 units of width, and
    // the line height gives 24. Centred in the field, this starts at (100 - 21) / 2 = 39.5 and (50
    // - 24) / 2 = 13. The offsets of the first letter don't move these bounds.
    EXPECT_EQ(make<TextField>(100, 50, "12", TextFormat{.font = "score", .size = 0})->textBounds(),
              (Rect{39.5f, 13, 21, 24}));

    // Creating a font must fail for values that layout or drawing can't use: a letter outside the
    // 64 by 64 texture, such as 60 + 10 = 70 or a position of -1, an advance that isn't a number,
    // or a huge line height. Documents that are empty, cut off or without letters are refused as
    // well.
    for (const char* damaged :
         {"", "<font", "<font/>", "<fnt><chars/></fnt>",
          R"(<font><chars><char id="49" x="60" y="0" width="10" height="20"/></chars></font>)",
          R"(<font><chars><char id="49" x="-1" y="0" width="10" height="20"/></chars></font>)",
          R"(<font><chars><char id="49" width="1" height="1" xadvance="nan"/></chars></font>)",
          R"(<font><common lineHeight="1e30"/><chars><char id="49" width="1" height="1"/></chars></font>)"})
        EXPECT_FALSE(BitmapFont::create(texture, damaged)) << damaged;
}

using DrawnText = Drawn;

TEST_F(DrawnText, RestingTextIsAlignedToPixels) {
    // "l" is one vertical stroke: aligned to whole pixels, each edge is at most one pixel wide
    TextFormat format{.font = "Microsoft JhengHei",
                      .size = 40,
                      .color = 0xFFFFFF,
                      .horizontal = Align::start,
                      .vertical = Align::start};
    auto& text = stage().add<TextField>(100, 60, "l", format);
    // Draws a frame and counts the pixels in row 22 that are neither black nor white, which are
    // the stroke's blurred edges. The row has to cross the letter in each layout below, or the
    // count would be 0.
    auto soft = [&] {
        draw();
        int count = 0;
        for (int x = 0; x < 60; ++x) count += at(x, 22) != 0 && at(x, 22) != 0xFFFFFF;
        return count;
    };
    int least = soft();
    EXPECT_TRUE(least == 1 || least == 2) << least;
    text.setPosition(10.4f, 10.3f);
    // This frame shows the move. The one drawn inside soft() then finds the text resting at the
    // same place, and that one is counted.
    draw();
    EXPECT_EQ(soft(), least) << "a resting text between two pixels";
    // A stage of 240 by 160 in this view port is shown at twice its size, so size 20 appears as 40
    // and x = 5.2 as 10.4. The stroke therefore has the same width and horizontal place on the
    // screen as before, and the count must match.
    stage().setStageSize(240, 160);
    stage().setViewPort({0, 0, 480, 320});
    text.setPosition(5.2f, 0);
    text.setFormat({.font = "Microsoft JhengHei",
                    .size = 20,
                    .color = 0xFFFFFF,
                    .horizontal = Align::start,
                    .vertical = Align::start});
    draw();
    EXPECT_EQ(soft(), least) << "on a larger screen";
}

TEST_F(DrawnText, ChangesAreShownInTheNextFrame) {
    // The full block character fills its cell, so the middle of the field, (50, 30), shows the
    // plain text colour.
    auto& text = stage().add<TextField>(100, 60, "\u2588", TextFormat{.size = 50, .color = 0xFF0000});
    draw();
    EXPECT_EQ(at(50, 30), 0xFF0000u);
    text.setColor(0x00FF00);
    draw();
    EXPECT_EQ(at(50, 30), 0x00FF00u);
    text.setText("");
    draw();
    EXPECT_EQ(at(50, 30), 0u);

    // a font that was removed is still shown; a disposed one draws nothing
    auto picture = Texture::create({10, 20, std::vector<uint8_t>(800, 255)});
    auto font = BitmapFont::create(
        picture,
        R"(<font><info size="20"/><chars><char id="49" width="10" height="20" xadvance="10"/></chars></font>)");
    ASSERT_TRUE(font);
    engine->fonts().add("one", *font);
    // At size 40 the 10 by 20 letter is doubled to 20 by 40. Centred in the field, it covers x
    // from 40 to 60 and so the tested pixel.
    text.setFormat({.font = "one", .size = 40, .color = 0x0000FF});
    text.setText("1");
    draw();
    EXPECT_EQ(at(50, 30), 0x0000FFu);
    engine->fonts().remove("one");
    // The new text makes the field lay out letters after the font's name is gone. Two letters of
    // 20 units span 30 to 70, which still covers x = 50.
    text.setText("11");
    draw();
    EXPECT_EQ(at(50, 30), 0x0000FFu);
    (*font)->dispose();
    draw();
    EXPECT_EQ(at(50, 30), 0u);
}

TEST_F(DrawnText, OutlinesStayBelowLettersThatJoin) {
    std::vector<uint8_t> pixels; // a green outline of 20 by 20 pixels, and a white letter of half its width
    // The inner list yields red, green, blue and alpha: 0, 255, 0, 255 in the 20 left columns and
    // four times 255 in the 10 right ones.
    for (int i = 0; i < 30 * 20; ++i)
        for (const int value : {i % 30 < 20 ? 0 : 255, 255, i % 30 < 20 ? 0 : 255, 255})
            pixels.push_back(uint8_t(value));
    auto font = BitmapFont::create(Texture::create({30, 20, pixels}), R"(<font><info size="20"/>
        <chars><char id="49" width="20" height="20" xoffset="-5" xadvance="10"/></chars>
        <faces><char id="49" x="20" width="10" height="20"/></faces></font>)");
    ASSERT_TRUE(font) << font.error();
    engine->fonts().add("joined", *font);
    stage().add<TextField>(100, 60, "11", TextFormat{.font = "joined", .size = 20, .color = 0xFFFFFF});
    draw();
    // The letters start at x = 40 and 50, and their outlines, shifted by -5, cover 35 to 55 and 45
    // to 65. Pixel 37 has just the first outline. Pixels 47 and 53 also lie within the other
    // letter's outline, so drawing letter by letter would turn 47 green; both outlines have to
    // come first.
    EXPECT_EQ(at(37, 30), 0x00FF00u);
    for (const int x : {42, 47, 53, 58}) EXPECT_EQ(at(x, 30), 0xFFFFFFu) << x;
}

TEST_F(DrawnText, RightToLeftNamesAreShaped) {
    // Places each word in a field of its own, moving on by the measured width, and returns the
    // pixels of that frame. The row is taken off the stage again so that the next call doesn't
    // draw over it.
    auto drawn = [&](const std::vector<const char*>& words) {
        auto row = make<Sprite>();
        stage().add(row);
        float x = 4;
        for (const char* word : words) {
            TextFormat format{.font = "Arial", .size = 40, .color = 0xFFFFFF, .horizontal = Align::start};
            auto& text = row->add<TextField>(400, 60, word, format);
            text.setX(x);
            x += text.textBounds().width;
        }
        draw();
        row->removeFromParent();
        return picture.pixels;
    };
    // the same words, composed by hand from left to right
    const std::pair<const char*, std::vector<const char*>> names[] = {
        {"\u05D3\u05E0\u05D4", {"\u05D4", "\u05E0", "\u05D3"}}, // Dana
        {"Dana (\u05D3\u05E0\u05D4)", {"Dana (", "\u05D4", "\u05E0", "\u05D3", ")"}},
        {"\u05D3\u05E0 77", {"77\u00A0", "\u05E0", "\u05D3"}}, // a number is read from left to right
        {"\u0645\u062D\u0645\u062F", {"\uFEAA", "\uFEE4", "\uFEA4", "\uFEE3"}}, // Muhammad, joined
        {"\u0628\u0644\u0627\u0644", {"\uFEDD", "\uFEFC", "\uFE91"}}, // Bilal: two characters share one letter
    };
    for (const auto& [name, parts] : names) EXPECT_TRUE(drawn({name}) == drawn(parts)) << name;
}

TEST_F(DrawnText, LettersStayCorrectWhenPagesAreFull) {
    // more large letters than fit on the pages: the first ones must still be drawn correctly
    auto& first = stage().add<TextField>(60, 60, "\u2588", TextFormat{.size = 50, .color = 0xFF0000});
    draw();
    auto& many = stage().add<TextField>(420, 300, "", TextFormat{.size = 200, .color = 0x202020});
    // The large letters start to the right of the first field, whose pixel is tested at the end.
    many.setX(60);
    // Thirty texts of ten new characters each are drawn one after the other, so letters keep being
    // added while the first field stays on the stage.
    for (char32_t from = 0x4E00; from < 0x4E00 + 300; from += 10) {
        std::string text;
        for (char32_t code = from; code < from + 10; ++code) {
            // Encodes the character as three bytes of UTF-8, which suits codes from U+0800 to
            // U+FFFF. The shift binds tighter than the mask: U+4E00 gives E0 | 04, 80 | 38 and 80
            // | 00, which is E4 B8 80.
            for (int shift : {12, 6, 0}) text += char((shift == 12 ? 0xE0 : 0x80) | (code >> shift & 0x3F));
        }
        many.setText(text);
        draw();
    }
    EXPECT_EQ(at(30, 30), 0xFF0000u);
    // The check above covers a field left alone while other letters were added; a new text makes
    // this field look up its letter again.
    first.setText("\u2588\u2588");
    draw();
    EXPECT_EQ(at(30, 30), 0xFF0000u);
}

}
