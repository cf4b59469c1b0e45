/*
 * Turns a field's text into positioned letters, caches them, and hands them to the painter.
 * Setters only mark the cached Layout as old; layout() rebuilds it on demand in a fixed order:
 * styles, letters, shaping where a script needs it, lines, then alignment in the box. Positions
 * stay in unshrunk units until the end, so autoScale can try several factors without touching the
 * letters. paint() then converts them to pixels, and does so again only if the layout, the density
 * or the offset has changed. The current Fonts object is shared by all fields, and its version
 * number tells them when their layouts are out of date.
 */
#include "scene/Text.h"

#include "base/Utf8.h"
#include "scene/Markup.h"
#include "scene/Painter.h"
#include "scene/SystemFonts.h"

#include <numeric>

namespace dunmire {

// Serves both directions, so "right" and "bottom" mean the same. Every name that isn't listed,
// also an empty one, gives start.
Align alignNamed(std::string_view name) {
    if (name == "center") return Align::center;
    return name == "right" || name == "bottom" ? Align::end : Align::start;
}

namespace {

// Makes a property from a member pointer; the type of the member selects the conversion in the
// setter. Objects are cast without a check, so the property may only be used on a
// TextFormatObject.
template <auto FIELD>
Property formatField(const char* name) {
    using Field = std::remove_cvref_t<decltype(std::declval<TextFormat>().*FIELD)>;
    return {
        .name = name,
        .get =
            [](const Object& object) {
                return Value(static_cast<const TextFormatObject&>(object).format.*FIELD);
            },
        .set =
            [](Object& object, const Value& value) {
                Field& field = static_cast<TextFormatObject&>(object).format.*FIELD;
                // Whole-number fields go through int64_t first, so that a negative number wraps
                // around in an unsigned field, where a direct conversion from a floating-point
                // number would be undefined.
                if constexpr (std::is_same_v<Field, std::string>)
                    field = detail::propertyText(value);
                else if constexpr (std::is_integral_v<Field>)
                    field = Field(int64_t(detail::propertyNumber(value)));
                else
                    field = Field(detail::propertyNumber(value));
            },
    };
}

template <auto FIELD>
Property alignField(const char* name) {
    // Both directions store the same three values of Align, and only the names differ. The
    // constant is static so that the getter can use it without a capture, as a captureless lambda.
    static constexpr bool vertical = FIELD == &TextFormat::vertical;
    return {
        .name = name,
        .get = [](const Object& object) -> Value {
            switch (static_cast<const TextFormatObject&>(object).format.*FIELD) {
            case Align::start: return vertical ? "top" : "left";
            case Align::center: return "center";
            case Align::end: return vertical ? "bottom" : "right";
            }
            // Reached only if the field holds a number that is none of the three enumerators.
            return {};
        },
        .set =
            [](Object& object, const Value& value) {
                static_cast<TextFormatObject&>(object).format.*FIELD = alignNamed(value.text());
            },
    };
}

}

const Class& TextFormatObject::staticType() {
    static const Class type = Class("scene.text.TextFormat", nullptr)
                                  .property(formatField<&TextFormat::font>("font"))
                                  .property(formatField<&TextFormat::size>("size"))
                                  .property(formatField<&TextFormat::color>("color"))
                                  .property(alignField<&TextFormat::horizontal>("horizontalAlign"))
                                  .property(alignField<&TextFormat::vertical>("verticalAlign"))
                                  .property(formatField<&TextFormat::leading>("leading"));
    return type;
}

// --- fonts

namespace {
Fonts* theFonts = nullptr;
}

// Fonts objects form a stack: the newest is the current one, and its destructor makes the one
// before it current again. They must therefore be destroyed in the reverse order of their
// creation, or theFonts would point to a destroyed object.
Fonts::Fonts() : _system(std::make_unique<System>()), _previous(std::exchange(theFonts, this)) {}
Fonts::~Fonts() { theFonts = _previous; }
Fonts* Fonts::current() { return theFonts; }

// A font with the same name is replaced. The new version number makes each text choose its fonts
// again at its next layout().
void Fonts::add(const std::string& name, Ref<BitmapFont> font) {
    _fonts[name] = std::move(font);
    ++_version;
}

// Returns null for an unknown name. The map keeps its own reference, so a caller that needs the
// font for longer must hold a Ref, as Style::bitmap does.
BitmapFont* Fonts::get(std::string_view name) const {
    auto known = _fonts.find(name);
    return known == _fonts.end() ? nullptr : known->second.get();
}

// Finished layouts contain rectangles of the lost pages. The new version number makes layout()
// clear `drawn`, so that paint() asks for the letters again.
void Fonts::drawAnew() {
    _system->drawAnew();
    ++_version;
}

// Hands the map's reference to the caller. An unknown name gives an empty Ref and leaves the
// version as it is, so no text is laid out again for nothing.
Ref<BitmapFont> Fonts::remove(std::string_view name) {
    auto known = _fonts.find(name);
    if (known == _fonts.end()) return {};
    Ref<BitmapFont> font = std::move(known->second);
    _fonts.erase(known);
    ++_version;
    return font;
}

// --- layout: from a text to positioned letters

namespace {

/// Zero-width characters that control whether their neighbours join.
bool joiner(char32_t code) { return code == 0x200C || code == 0x200D; }

/// Characters without a visible shape, for which fonts would show a box.
bool invisible(char32_t code) {
    // The ranges include line feed, tab and both joiners, so shape() must handle these before it
    // drops a character. 0x1F3FB to 0x1F3FF are the skin tones of emoji, and 0xFE00 to 0xFE0F the
    // variation selectors.
    return code < 0x20 || code == 0x7F || (code >= 0x80 && code < 0xA0) || code == 0xAD ||
           (code >= 0x200B && code < 0x2010) || (code >= 0x2028 && code < 0x202F) ||
           (code >= 0x2060 && code < 0x2070) || (code >= 0xFE00 && code < 0xFE10) || code == 0xFEFF ||
           (code >= 0x1F3FB && code < 0x1F400) || code >= 0xE0000;
}

/// Characters of Chinese, Japanese and Korean, between which a line can break anywhere.
bool ideographic(char32_t code) {
    // The ranges also contain punctuation such as 0x3001, so a line break between two such
    // characters needs closing() and opening() as further tests.
    return (code >= 0x2E80 && code < 0xD7B0) || (code >= 0xF900 && code < 0xFB00) ||
           (code >= 0xFF00 && code < 0xFFF0) || (code >= 0x20000 && code < 0x30000);
}

/// Punctuation that must not begin a line; opening() is punctuation that must not end one.
bool closing(char32_t code) {
    return std::u32string_view(U"、。，．！？：；）」』】》〉…·").find(code) != std::u32string_view::npos;
}
bool opening(char32_t code) {
    return std::u32string_view(U"（「『【《〈").find(code) != std::u32string_view::npos;
}

/// Rounds to the nearest whole number, much faster than std::round.
int nearest(float value) { return int(value + (value < 0 ? -0.5f : 0.5f)); }

// Setting bit 32 maps capitals to small letters, as 0x41 to 0x61. The neighbours of the capitals
// stay outside: '@' becomes 0x60, just below 'a', and '[' becomes 0x7B, just above 'z'.
bool alphabetic(char32_t code) { return (code | 32) >= 'a' && (code | 32) <= 'z'; }

}

// Holds the results of all stages, so that each can be reused. Letters refer to styles by index,
// and lines to letters by index; clearing or rebuilding one of them makes the later ones invalid.
struct TextField::Layout {
    struct Style {
        TextFormat format;
        Ref<BitmapFont> bitmap; ///< null for a system font
        Fonts::System::Face* face = nullptr;
        float size = 0;  ///< size of the letters, also if the format has none
        float scale = 1; ///< scale of the bitmap font's glyphs
        float ascent = 0, descent = 0;
    };
    // At most one of `system` and `picture` is set. Both are null for line feeds, for joiners that
    // shaping leaves alone, and for a space that the bitmap font lacks. The advance already
    // contains the kerning to the next letter.
    struct Letter {
        char32_t code;
        uint16_t style;
        bool breakable; ///< a line can begin with this letter
        const Fonts::System::Letter* system;
        const BitmapFont::Glyph* picture;
        float advance, x;
    };
    // The letters from `first` up to, but not including, `end`. A line feed belongs to no line,
    // and `width` leaves out the spaces at the end.
    struct Line {
        size_t first, end;
        float width;
        float ascent, descent;
        float x = 0, baseline = 0;
    };
    /// The position of a letter that doesn't simply follow the one before it.
    struct Place {
        unsigned order; ///< index in the line from left to right
        float dx, dy;
    };
    std::vector<Style> styles;
    std::vector<Letter> letters; ///< letters in reading order
    std::vector<Place> places;   ///< one per letter, or empty if the order is simple
    std::vector<Line> lines;
    unsigned fonts = 0; ///< Fonts::version() at the time of the layout
    // `old` asks for new letters and lines, `stylesOld` also for new styles. A change of the text
    // alone sets only `old`, so the fonts needn't be looked up again.
    bool stylesOld = true, old = true;
    float shrink = 1; ///< factor of autoScale; positions of lines and letters are not yet multiplied by it
    Rect box, inked;

    // the result of the last draw()
    struct Batch {
        Ref<Texture> texture;
        Color color;
        size_t first, count;
    };
    struct Single {
        Ref<Texture> texture;
        Rect area;
        Color color;
        Smoothing smoothing = Smoothing::bilinear;
    };
    bool drawn = false;
    // Zero until the first draw(), by which paint() recognises a text that was never drawn.
    float density = 0;
    Point offset;
    Matrix last;
    std::vector<Painter::Piece> pieces;
    std::vector<Batch> batches;
    std::vector<Single> singles;

    void setStyles(std::vector<TextFormat> formats, Fonts& fonts);
    void shape(std::string_view text, uint16_t style, Fonts& fonts);
    void join(size_t first, Fonts::System& system);
    void order(const Line& line);
    void flow(float width, float height, bool breakWords, float leading);
    void addLine(size_t first, size_t end, float width);
    float height(float leading) const;
    void draw(Fonts::System& system, float density, Point offset);
    void drawSystem(Fonts::System& system, const Letter& letter, const Style& style, Point pen, float density,
                    Fonts::System::Strike*& strike);
};

// Builds one style for each format, in the same order, because letters and markup refer to them by
// index. The old styles are kept in `before` until the end, since they may hold the last reference
// to a font that was removed.
void TextField::Layout::setStyles(std::vector<TextFormat> formats, Fonts& fonts) {
    auto before = std::exchange(styles, {});
    constexpr float largest = 10000;
    for (TextFormat& format : formats) {
        format.size = std::min(format.size, largest);
        Style style;
        style.bitmap = fonts.get(format.font);
        // if a font was removed from Fonts, texts that show it keep it
        for (size_t i = 0; i < before.size() && !style.bitmap; ++i) {
            if (before[i].format.font == format.font) style.bitmap = before[i].bitmap;
        }
        if (style.bitmap) {
            const BitmapFont& font = *style.bitmap;
            // A size of zero or less means the font's own size. With a font of size 32, baseline
            // 26 and line height 40, a format of size 48 gives a scale of 1.5, an ascent of 39 and
            // a descent of 60 - 39 = 21.
            style.size = format.size > 0 ? format.size : font.size();
            style.scale = style.size / font.size();
            style.ascent = font.baseline() * style.scale;
            style.descent = font.lineHeight() * style.scale - style.ascent;
            // the system font of the same name provides letters that the bitmap font lacks
            if (Fonts::System::named(format.font))
                style.face = &fonts.system().face(format.font, format.bold, format.italic);
        } else {
            // Without a bitmap font there is always a face, whatever the name. shape() relies on
            // this: if a style has no face, it has a bitmap font.
            style.face = &fonts.system().face(format.font, format.bold, format.italic);
            style.size = format.size > 0 ? format.size : 12;
            style.ascent = style.face->ascent * style.size;
            style.descent = style.face->descent * style.size;
        }
        // The format is moved last, because the font lookups above still need its name.
        style.format = std::move(format);
        styles.push_back(std::move(style));
    }
}

// Appends the letters of one style to those already there. Each character takes its picture from
// the bitmap font, else from the system face; if neither is there, a space becomes a gap and other
// characters are dropped.
void TextField::Layout::shape(std::string_view text, uint16_t which, Fonts& fonts) {
    const size_t first = letters.size();
    bool needsShaping = false;
    const Style& style = styles[which];
    const BitmapFont* bitmap = style.bitmap.get();
    const float size = style.size;
    // The last letter of the part before counts as a neighbour, so a word can continue across a
    // change of style without becoming breakable there. At the start of the text a space stands
    // in.
    char32_t before = letters.empty() ? ' ' : letters.back().code;
    while (!text.empty()) {
        char32_t code = takeCharacter(text);
        // Both "\r\n" and a single '\r' become one line feed, so "a\r\n\rb" contains two.
        if (code == '\r') {
            if (text.starts_with('\n')) text.remove_prefix(1);
            code = '\n';
        }
        if (code == '\t') code = ' ';
        // Joiners stay as letters without width, because the shaping in join() has to see them.
        if (code != '\n' && invisible(code) && !joiner(code)) continue;
        needsShaping = needsShaping || Fonts::System::needsShaping(code);

        const Fonts::System::Letter* system = nullptr;
        const BitmapFont::Glyph* picture = nullptr;
        float advance = 0;
        bool breakable = false;
        if (code != '\n' && !joiner(code)) {
            if (bitmap) picture = bitmap->glyph(code);
            if (picture) {
                advance = picture->advance * style.scale;
                if (!picture->kerning.empty()) {
                    // Kerning is stored with the right letter, under the code of the left one, but
                    // it changes the advance of the left one, which is already in the list.
                    auto kerning = picture->kerning.find(before);
                    if (kerning != picture->kerning.end() && !letters.empty())
                        letters.back().advance += kerning->second * style.scale;
                }
            } else if (style.face) {
                system = &style.face->letter(code);
                advance = system->advance * size;
                // `before` is alphabetic only if there is a letter before, so back() is valid
                // here. Kerning needs two system letters of one style, since its values are for
                // size 1 and both must be in the same font size.
                if (alphabetic(code) && alphabetic(before) && letters.back().system &&
                    letters.back().style == which)
                    letters.back().advance += Fonts::System::kerning(*letters.back().system, *system) * size;
            } else if (code == ' ' || code == 0xA0) {
                // The bitmap font has no space, so a quarter of the line height is used: 40 at a
                // scale of 0.5 gives 5 units.
                advance = bitmap->lineHeight() * style.scale * 0.25f;
            } else {
                // A dropped character leaves `before` unchanged, so the letters around it are
                // treated as direct neighbours.
                continue;
            }
            // A break is possible after a space, after a hyphen if a letter follows, so
            // "well-known" can be divided but "-5" can't, and next to an ideographic character
            // unless the punctuation forbids it.
            breakable = before == ' ' || (before == '-' && alphabetic(code)) ||
                        ((ideographic(before) || ideographic(code)) && !closing(code) && !opening(before));
        }
        // the new item is filled in place, because a copy would have to wait for the memory writes
        Letter& letter = letters.emplace_back();
        letter.code = code;
        letter.style = which;
        letter.breakable = breakable;
        letter.system = system;
        letter.picture = picture;
        letter.advance = advance;
        before = code;
    }
    if (needsShaping && style.face) join(first, fonts.system());
}

/// Shapes the letters from `first` on, all of one style, whose forms depend on their neighbours.
void TextField::Layout::join(size_t first, Fonts::System& system) {
    // Shaping can change the number of letters, so they are taken out and added again one by one.
    const std::vector<Letter> plain(letters.begin() + std::ptrdiff_t(first), letters.end());
    letters.resize(first);
    // Letters before this part get places that change nothing, because places are found by the
    // index of the letter. Letters of later parts that need no shaping get none, so users of
    // `places` must check its size.
    for (size_t i = places.size(); i < first; ++i) places.push_back({unsigned(i), 0, 0});
    auto add = [this](const Letter& letter, const Place& place) {
        letters.push_back(letter);
        places.push_back(place);
    };
    for (size_t begin = 0; begin < plain.size();) {
        std::u32string line;
        while (begin + line.size() < plain.size() && plain[begin + line.size()].code != '\n')
            line += plain[begin + line.size()].code;
        const Style& style = styles[plain[begin].style];
        const float size = style.size;
        const auto shaped = system.shape(*style.face, line);
        // The shaped letters come from left to right, but line breaking needs reading order. Two
        // characters of a right-to-left word arrive with the indices 1, 0; `read` becomes {1, 0},
        // so the first character is stored first with order 1. The sort is stable to keep several
        // letters of one character in their drawn order.
        std::vector<unsigned> read(shaped.size());
        std::iota(read.begin(), read.end(), 0U);
        std::ranges::stable_sort(read, {}, [&](unsigned i) { return shaped[i].index; });

        const size_t start = letters.size();
        // No character has this index, so the first letter never counts as a repetition.
        size_t last = line.size();
        for (unsigned i : read) {
            const auto& [its, index, advance, dx, dy] = shaped[i];
            Letter letter = plain[begin + index];
            // a letter that shaping doesn't change keeps its bitmap glyph and its kerning
            if (its != &style.face->letter(letter.code) || Fonts::System::needsShaping(letter.code)) {
                letter.system = its;
                letter.picture = nullptr;
                letter.advance = advance * size;
            }
            // Further letters from the same character, such as separate marks, get the code 0 and
            // can't begin a line, so a line break never parts them from the first.
            if (std::exchange(last, index) == index) {
                letter.code = 0;
                letter.breakable = false;
            }
            // The order counts from the start of `letters`, not of the line, so that order() can
            // compare it with the plain index of letters that have no place.
            add(letter, {unsigned(start) + i, dx * size, dy * size});
        }
        begin += line.size();
        if (begin < plain.size()) add(plain[begin++], {unsigned(letters.size()), 0, 0});
    }
}

/// Computes the x position of each letter in a line.
void TextField::Layout::order(const Line& line) {
    // Spaces at the end in reading order would stand on the left in a right-to-left line and push
    // the visible letters away from its edge.
    size_t end = line.end;
    while (end > line.first && letters[end - 1].code == ' ') --end;
    std::vector<size_t> seen(end - line.first);
    std::iota(seen.begin(), seen.end(), line.first);
    // Two letters with the orders 1, 0 and the advances 5, 7 are visited as 1, 0: the second gets
    // x = 0 and the first x = 7.
    std::ranges::sort(seen, {}, [this](size_t i) { return i < places.size() ? places[i].order : i; });
    float x = 0;
    for (size_t i : seen) {
        letters[i].x = x;
        x += letters[i].advance;
    }
}

void TextField::Layout::addLine(size_t first, size_t end, float width) {
    // an empty line is as high as the text around it
    uint16_t last = letters.empty() ? 0 : letters[std::min(first, letters.size() - 1)].style;
    Line line{first, end, width, styles[last].ascent, styles[last].descent};
    for (size_t i = first; i < end; ++i) {
        // The heights are compared only where the style changes; the first style is already in the
        // line.
        if (std::exchange(last, letters[i].style) == letters[i].style) continue;
        line.ascent = std::max(line.ascent, styles[last].ascent);
        line.descent = std::max(line.descent, styles[last].descent);
    }
    lines.push_back(line);
}

float TextField::Layout::height(float leading) const {
    // The leading lies only between lines: three lines of height 12 with a leading of 2 are 40
    // high.
    float sum = lines.empty() ? 0 : leading * float(lines.size() - 1);
    for (const Line& line : lines) sum += line.ascent + line.descent;
    return sum;
}

/// Breaks the letters into lines of at most `width`. Words are only broken if there is room for another line,
/// because a slightly too long number looks better reaching over its box.
void TextField::Layout::flow(float width, float height, bool breakWords, float leading) {
    lines.clear();
    // A small allowance, so that rounding doesn't wrap a text that is exactly as wide as its box.
    width += 0.01f;
    size_t first = 0, next = 0; ///< index where the line begins, and the last index at which it can be broken
    float x = 0, inked = 0, inkedBeforeNext = 0;
    // Ends a line before `at` and begins the next at `following`. The two differ only for a line
    // feed, which is skipped.
    auto end = [&](size_t at, size_t following, float inkedWidth) {
        addLine(first, at, inkedWidth);
        first = next = following;
        x = inked = 0;
    };
    for (size_t i = 0; i < letters.size(); ++i) {
        Letter& letter = letters[i];
        if (letter.code == '\n') {
            end(i, i + 1, inked);
            continue;
        }
        letter.x = x;
        x += letter.advance;
        // A space moves the next letter on but is never the reason for a break and doesn't count
        // as inked, so spaces at the end of a line may reach over the width.
        if (letter.code == ' ') continue;
        if (letter.breakable && i > first) {
            next = i;
            inkedBeforeNext = inked;
        }
        // The first letter of a line stays there even if it is too wide. So each line takes at
        // least one letter and the loop advances, although `i` is set back below.
        if (x > width && i > first) {
            bool wordFits = next > first;
            if (!wordFits && breakWords) {
                float used = this->height(leading) + leading;
                float lineHeight = styles[letter.style].ascent + styles[letter.style].descent;
                // The line that would be broken and the one after it must both fit, with a
                // tolerance of a tenth. With line height 14, no leading and one finished line, 14
                // + 28 = 42 is needed: a height of 39 allows the break, a height of 38 doesn't.
                if (used + 2 * lineHeight + leading <= height * 1.1f) {
                    next = i;
                    inkedBeforeNext = inked;
                }
            }
            if (next > first) {
                size_t following = next;
                end(following, following, inkedBeforeNext);
                // Letters after the break were already placed on the old line, so they are visited
                // again to get their positions on the new one.
                i = following - 1;
                continue;
            }
        }
        inked = x;
    }
    // The last line is added even if it is empty. So a text that ends with a line feed has an
    // empty line at its end, and there is always at least one line.
    end(letters.size(), letters.size(), inked);
}

// Returns the cached layout, rebuilt first if the text, the format, the box or the fonts have
// changed. Without a current Fonts it contains only the box.
const TextField::Layout& TextField::layout() const {
    Fonts* fonts = Fonts::current();
    if (!_layout) _layout = std::make_unique<Layout>();
    Layout& layout = *_layout;
    unsigned version = fonts ? fonts->version() : 0;
    if (layout.fonts != version) layout.old = layout.stylesOld = true;
    if (!layout.old) return layout;
    layout.fonts = version;
    layout.old = layout.drawn = false;
    layout.letters.clear();
    layout.places.clear();
    layout.lines.clear();
    layout.shrink = 1;
    layout.box = {0, 0, _boxWidth, _boxHeight};
    layout.inked = {};
    if (!fonts) return layout;

    if (_html) {
        std::vector<TextFormat> formats{_format};
        // Markup must be parsed before setStyles(), since it can add formats to the list, and the
        // styles must exist before shape() refers to them by index.
        auto parts = parseMarkup(_text, formats);
        layout.setStyles(std::move(formats), *fonts);
        for (const StyledText& part : parts) layout.shape(part.text, uint16_t(part.format), *fonts);
    } else {
        if (std::exchange(layout.stylesOld, false)) layout.setStyles({_format}, *fonts);
        layout.shape(_text, 0, *fonts);
    }

    const bool growsWide = _autoSize == AutoSize::horizontal || _autoSize == AutoSize::both;
    const bool growsHigh = _autoSize == AutoSize::vertical || _autoSize == AutoSize::both;
    constexpr float endless = 1e9f;
    const float leading = _format.leading;
    float widest = 0, height = 0;
    // Tries a factor by enlarging the box instead of shrinking the letters: with a box 100 wide
    // and a factor of 0.5, lines may be 200 wide. Each call replaces the lines, `widest` and
    // `height`, so the last call decides what is shown.
    auto fits = [&](float shrink) {
        float room = growsHigh ? endless : _boxHeight / shrink;
        // in a box for one line a long text isn't wrapped, but reaches over the edges
        float twoLines = 2 * (layout.styles[0].ascent + layout.styles[0].descent) + leading;
        // Two lines of height 14 without leading need 28, so a box of height 26 still wraps the
        // text (28.6), while one of 25 doesn't (27.5).
        bool wraps = _wordWrap && !growsWide && room * 1.1f >= twoLines;
        // Words are broken only without autoScale; with it, a word that is too long makes the text
        // smaller instead.
        layout.flow(wraps ? _boxWidth / shrink : endless, room, !_autoScale, leading);
        widest = 0;
        for (const Layout::Line& line : layout.lines) widest = std::max(widest, line.width);
        height = layout.height(leading);
        constexpr float tolerance = 1.001f;
        return (growsWide || widest * shrink <= _boxWidth * tolerance) &&
               (growsHigh || height * shrink <= _boxHeight * tolerance);
    };
    // fits(1) has to come first in the condition, because it also makes the lines when autoScale
    // is off.
    if (!fits(1) && _autoScale) {
        float small = 0.05f, large = 1;
        // Eight halvings narrow the factor down to 0.95 / 256, about 0.004. If no tried factor
        // fits, `small` remains 0.05.
        for (int i = 0; i < 8; ++i) {
            float middle = (small + large) / 2;
            (fits(middle) ? small : large) = middle;
        }
        // The last factor tried may have been one that didn't fit, so the lines are made again for
        // the chosen one.
        fits(small);
        layout.shrink = small;
    }

    if (growsWide) layout.box.width = widest;
    if (growsHigh) layout.box.height = height;
    float share[] = {0, 0.5f, 1};
    // The box is converted to the unshrunk units of the lines. A box of height 40 with a factor of
    // 0.5 counts as 80, so centred lines of height 60 begin at 10. The enumerators of Align are
    // used as indices and must stay in the order start, center, end.
    float y = (layout.box.height / layout.shrink - height) * share[int(_format.vertical)];
    for (Layout::Line& line : layout.lines) {
        // flow() has placed the letters in reading order, which is already right unless shaping
        // has given them places.
        if (!layout.places.empty()) layout.order(line);
        line.x = (layout.box.width / layout.shrink - line.width) * share[int(_format.horizontal)];
        line.baseline = y + line.ascent;
        Rect area{line.x, y, line.width, line.ascent + line.descent};
        layout.inked = layout.inked.united(area);
        y += area.height + leading;
    }
    Rect& inked = layout.inked;
    float shrink = layout.shrink;
    inked = {inked.x * shrink, inked.y * shrink, inked.width * shrink, inked.height * shrink};
    return layout;
}

// --- drawing

/// Computes the positions of the drawn letters. To be sharp, letters stand on whole pixels, small ones on
/// fractions like 1/4. `offset` moves the text's corner to a whole pixel.
void TextField::Layout::draw(Fonts::System& system, float density, Point offset) {
    pieces.clear();
    batches.clear();
    singles.clear();
    // Faces are collected apart and added after all other pictures, so that the glyph of a
    // neighbour can't cover them.
    std::vector<Single> faces;
    const float pixels = density * shrink; // pixels per unit of the lines' positions
    auto whole = [](float value) { return float(nearest(value)); };
    for (const Line& line : lines) {
        // data files may place a text so far away that whole numbers overflow
        constexpr float far = 1e6f;
        // Written as a negation so that positions that aren't numbers are skipped too.
        if (!(std::fabs(line.x * pixels) < far && std::fabs(line.baseline * pixels) < far)) continue;
        Point start{whole(line.x * pixels), whole(line.baseline * pixels)};
        Fonts::System::Strike* strike = nullptr;
        // No style has this index, so the first letter always counts as a change of style.
        uint16_t last = uint16_t(styles.size());
        for (size_t i = line.first; i < line.end; ++i) {
            const Letter& letter = letters[i];
            const Style& style = styles[letter.style];
            if (last != letter.style) {
                last = letter.style;
                strike = nullptr;
            }
            float x = start.x + letter.x * pixels;
            if (style.format.underline) {
                // The line is at least one pixel thick. For letters of 50 pixels it is 3 pixels
                // thick and begins 6 below the baseline; dividing by the density turns this back
                // into units of the text.
                float size = style.size * pixels, thickness = std::max(1.f, whole(size * 0.06f));
                Rect area{x / density + offset.x, (start.y + whole(size * 0.12f)) / density + offset.y,
                          letter.advance * shrink, thickness / density};
                if (!singles.empty() && singles.back().texture == Texture::white() &&
                    singles.back().area.y == area.y)
                    singles.back().area.width = area.right() - singles.back().area.x;
                else
                    singles.push_back({Texture::white(), area, style.format.color});
            }
            if (letter.system) {
                Point pen{x, start.y};
                if (i < places.size()) {
                    pen.x += places[i].dx * pixels;
                    // Shaping measures upwards, but y grows downwards here.
                    pen.y -= places[i].dy * pixels;
                }
                drawSystem(system, letter, style, pen, density, strike);
            } else if (letter.picture && letter.picture->texture) {
                const BitmapFont::Glyph& glyph = *letter.picture;
                // Starts from the rounded baseline and goes up by the font's own baseline, so that
                // bitmap and system letters of a line stand on the same height.
                float scale = style.scale * shrink, top = start.y / density - style.bitmap->baseline() * scale;
                auto add = [&](std::vector<Single>& to, const Ref<Texture>& picture, float dx, float dy) {
                    to.push_back({picture,
                                  {x / density + dx * scale + offset.x, top + dy * scale + offset.y,
                                   picture->width() * scale, picture->height() * scale},
                                  style.format.color,
                                  scale * density < 0.6f ? Smoothing::trilinear : Smoothing::bilinear});
                };
                add(singles, glyph.texture, glyph.xOffset, glyph.yOffset);
                if (glyph.face) add(faces, glyph.face, glyph.faceX, glyph.faceY);
            }
        }
    }
    std::ranges::move(faces, std::back_inserter(singles));
    // The singles already contain the offset; only the pieces from drawSystem() still need it.
    if (offset != Point{}) {
        for (Painter::Piece& piece : pieces) {
            piece.area.x += offset.x;
            piece.area.y += offset.y;
        }
    }
}

void TextField::Layout::drawSystem(Fonts::System& system, const Letter& letter, const Style& style, Point pen,
                                   float density, Fonts::System::Strike*& strike) {
    Fonts::System::File* file = letter.system->file;
    if (!file) return;
    float size = style.size * shrink * density;
    // A face can take letters from several font files, so the strike is looked up again when the
    // file changes. The caller clears it when the style changes, as the size may then be
    // different.
    if (!strike || strike->file != file) strike = &system.strike(*file, size);

    // letters are drawn up to the size LARGEST and stretched beyond that
    float stretch = size > Fonts::System::LARGEST ? size / Fonts::System::LARGEST : 1;
    int phases = strike->phases, place = nearest(pen.x * float(phases));
    // With 4 phases a pen at 10.3 gives place 41, phase 1 and the whole pixel (41 - 1) / 4 = 10.
    // The mask also works left of zero, where place -3 gives phase 1 and pixel -1, but only if the
    // number of phases is a power of two.
    int phase = place & (phases - 1);
    const Fonts::System::Picture& picture = system.picture(*strike, *letter.system, phase);
    if (!picture.page) return;
    // White leaves the colours of the picture as they are, so emoji don't take the text's colour.
    Color color = letter.system->colored ? 0xFFFFFF : style.format.color;
    // Only the last batch is extended, which keeps the pieces in their drawing order and each
    // batch without gaps.
    if (batches.empty() || batches.back().texture != picture.page || batches.back().color != color)
        batches.push_back({picture.page, color, pieces.size(), 0});
    ++batches.back().count;
    float pixel = 1 / density, unit = stretch * pixel;
    float x = float(place - phase) / float(phases) * pixel + float(picture.left) * unit,
          y = pen.y * pixel + float(picture.top) * unit;
    // the new item is filled in place, because a copy would have to wait for the memory writes
    Painter::Piece& piece = pieces.emplace_back();
    piece.area.x = x;
    piece.area.y = y;
    piece.area.width = float(picture.width) * unit;
    piece.area.height = float(picture.height) * unit;
    piece.source.x = float(picture.x);
    piece.source.y = float(picture.y);
    piece.source.width = float(picture.width);
    piece.source.height = float(picture.height);
}

void TextField::paint(Painter& painter) {
    Fonts* fonts = Fonts::current();
    if (!fonts || _text.empty()) return;
    layout();
    Layout& text = *_layout;
    if (text.letters.empty()) return;

    Matrix matrix = painter.matrix();
    float density = painter.pixelsPerUnit();
    // This form of the test also rejects a density that isn't a number.
    if (!(density > 0.01f)) return;
    bool first = text.density == 0;
    // Compares without the translation, so a text that only moves keeps its exact density.
    // Otherwise the density is rounded up to one of four steps per doubling: 1.5 becomes 2 to the
    // power of 0.75, about 1.68, and the letters are scaled down rather than up.
    auto sameSize = [&](const Matrix& m) {
        return m.a == matrix.a && m.b == matrix.b && m.c == matrix.c && m.d == matrix.d;
    };
    // while a text changes its size, it scales letters of a few fixed sizes, so that not every size is drawn
    if (!first && !sameSize(text.last)) density = std::exp2(std::ceil(std::log2(density) * 4) / 4);
    // In units of the text, hence the division by the scale: with tx = 10.3 and a = 2 the offset
    // is -0.15, which moves the text by -0.3 pixels to 10.
    Point offset;
    bool upright = std::fabs(matrix.b) + std::fabs(matrix.c) < 1e-5f && matrix.a > 0 && matrix.d > 0;
    // a moving text may lie between pixels; a resting one is aligned to whole pixels
    if (upright && painter.onPixels() && (first || matrix == text.last || painter.offScreen()))
        offset = {(std::round(matrix.tx) - matrix.tx) / matrix.a,
                  (std::round(matrix.ty) - matrix.ty) / matrix.d};
    // Stored after the comparisons above, so the next paint() can tell whether the text has moved
    // or changed its size since this one.
    text.last = matrix;
    if (!text.drawn || text.density != density || text.offset != offset) {
        text.drawn = true;
        text.density = density;
        text.offset = offset;
        text.draw(fonts->system(), density, offset);
    }
    for (const Layout::Batch& batch : text.batches)
        painter.pieces(*batch.texture, std::span(text.pieces).subspan(batch.first, batch.count), batch.color);
    for (const Layout::Single& single : text.singles)
        painter.picture(*single.texture, single.area, single.color, 1, single.smoothing);
}

// --- the field

TextField::TextField(float width, float height, std::string text, TextFormat format)
    : _text(std::move(text)), _format(std::move(format)), _boxWidth(width), _boxHeight(height) {}

// Defined here because the unique_ptr to Layout can only be destroyed where Layout is complete.
TextField::~TextField() = default;

void TextField::changed() {
    if (_layout) _layout->old = true;
    invalidate();
}

void TextField::setText(std::string text) {
    if (_text == text) return;
    _text = std::move(text);
    changed();
}

void TextField::setHtml(bool html) {
    if (std::exchange(_html, html) == html) return;
    // With markup the styles come from the tags, without it there is just one, so they can't be
    // reused after the switch.
    if (_layout) _layout->stylesOld = true;
    changed();
}

void TextField::setFormat(TextFormat format) {
    if (_format == format) return;
    _format = std::move(format);
    if (_layout) _layout->stylesOld = true;
    changed();
}

void TextField::setColor(Color color) {
    if (_format.color == color) return;
    TextFormat format = _format;
    format.color = color;
    setFormat(std::move(format));
}

void TextField::setAutoSize(AutoSize autoSize) {
    if (std::exchange(_autoSize, autoSize) != autoSize) changed();
}

void TextField::setAutoScale(bool autoScale) {
    if (std::exchange(_autoScale, autoScale) != autoScale) changed();
}

void TextField::setWordWrap(bool wordWrap) {
    if (std::exchange(_wordWrap, wordWrap) != wordWrap) changed();
}

void TextField::setWidth(float value) {
    // The value is the width after the field's own scaling, while the box is stored before it: 300
    // at a scale of -1.5 is stored as 200. At a scale of zero the value is stored as it is.
    float scale = std::fabs(scaleX());
    if (std::exchange(_boxWidth, scale > 0 ? value / scale : value) != _boxWidth) changed();
}

void TextField::setHeight(float value) {
    float scale = std::fabs(scaleY());
    if (std::exchange(_boxHeight, scale > 0 ? value / scale : value) != _boxHeight) changed();
}

Rect TextField::textBounds() const { return layout().inked; }

// Without autoSize the box is known from the start, so asking for the bounds doesn't cause a
// layout.
Rect TextField::ownBounds() const {
    return _autoSize == AutoSize::none ? Rect{0, 0, _boxWidth, _boxHeight} : layout().box;
}

Rect TextField::paintedBounds() const {
    Rect letters = textBounds();
    if (letters.empty()) return ownBounds();
    // slanted and outlined letters reach over their layout positions
    float more = layout().lines[0].ascent * layout().shrink * 0.4f;
    return ownBounds().united(
        {letters.x - more, letters.y - more, letters.width + 2 * more, letters.height + 2 * more});
}

Value TextField::formatValue() const { return make<TextFormatObject>(_format); }

void TextField::setFormatValue(Value value) {
    // The format is passed by value, so later changes of the object don't reach the field until it
    // is set again.
    if (auto* object = value.handle<TextFormatObject>()) return setFormat(object->format);
    // a plain object contains only the fields to change
    TextFormatObject changed(_format);
    // The changes are collected in a separate object and set together, so several fields cause
    // only one new layout, and none if nothing differs.
    for (const auto& [key, field] : value.entries()) setProperty(changed, key, field);
    setFormat(changed.format);
}

const Class& TextField::staticType() {
    static const Class type = Class("scene.text.TextField", &DisplayObject::staticType())
                                  .property<&TextField::text, &TextField::setText>("text")
                                  .property<&TextField::formatValue, &TextField::setFormatValue>("format")
                                  .property<&TextField::autoScale, &TextField::setAutoScale>("autoScale");
    return type;
}

}
