/*
 * Turns a bitmap font's XML and its picture into a font whose letters are regions of that one
 * texture. create() reads the measures first, then the letters, and only then faces and kernings,
 * because these are attached to letters that are already known. Bad XML or a region outside the
 * picture ends the loading at once, while excessive measures are only noted on the way and refused
 * at the end.
 */
#include "scene/Text.h"

#include <pugixml.hpp>

namespace dunmire {

// `_size` is above 0 whatever is passed: zero and negative sizes become 1.
BitmapFont::BitmapFont(std::string name, float size, float lineHeight, float baseline)
    : _name(std::move(name)), _size(size > 0 ? size : 1), _lineHeight(lineHeight), _baseline(baseline) {}

// Null for an unknown letter. The pointer leads into the font's own map, so it must not outlive
// the font.
const BitmapFont::Glyph* BitmapFont::glyph(char32_t code) const {
    auto known = _glyphs.find(code);
    return known == _glyphs.end() ? nullptr : &known->second;
}

void BitmapFont::dispose() {
    if (_texture) _texture->dispose();
}

Result<Ref<BitmapFont>> BitmapFont::create(Ref<Texture> texture, std::string_view xml) {
    pugi::xml_document document;
    if (auto parsed = document.load_buffer(xml.data(), xml.size()); !parsed)
        return Error{std::string("bitmap font: ") + parsed.description()};
    auto root = document.child("font");
    if (!root) return Error{"bitmap font: no font element"};
    if (!texture) return Error{"bitmap font: no texture"};

    // reject absurd measures, which would break the layout of every text
    bool sound = true;
    // A missing attribute counts as 0. `sound` can only change from true to false, so one check
    // after all elements is enough. NaN fails the comparison too.
    auto number = [&](const pugi::xml_node& node, const char* name) {
        float value = node.attribute(name).as_float(0);
        sound = sound && std::fabs(value) < 10000;
        return value;
    };
    auto info = root.child("info"), common = root.child("common");
    std::string name = info.attribute("face").as_string();
    // a negative size means the height of the letters instead of the line height
    float size = std::fabs(number(info, "size")), lineHeight = number(common, "lineHeight");
    // Without a size, a line height of 40 also serves as the size; if both are missing, both
    // become 12.
    if (size == 0) size = lineHeight > 0 ? lineHeight : 12;
    if (lineHeight <= 0) lineHeight = size;
    float baseline = number(common, "base");
    auto font = make<BitmapFont>(name, size, lineHeight, baseline > 0 ? baseline : lineHeight);
    font->_texture = texture;

    auto codeOf = [](const pugi::xml_node& entry) { return char32_t(entry.attribute("id").as_uint()); };
    auto pictureOf = [&](const pugi::xml_node& entry) -> Result<Ref<Texture>> {
        Rect area{number(entry, "x"), number(entry, "y"), number(entry, "width"), number(entry, "height")};
        if (area.x < 0 || area.y < 0 || area.width < 0 || area.height < 0 || area.right() > texture->width() ||
            area.bottom() > texture->height())
            return Error{fmt::format("bitmap font \"{}\": letter {} lies outside the picture", name,
                                     unsigned(codeOf(entry)))};
        // Letters without area, such as a space, have a null texture but still get their advance.
        return area.empty() ? Ref<Texture>() : texture->region({.area = area});
    };
    for (auto entry : root.child("chars").children("char")) {
        auto picture = pictureOf(entry);
        if (!picture) return Error{picture.error()};
        font->add(codeOf(entry), {.texture = *picture,
                                  .xOffset = number(entry, "xoffset"),
                                  .yOffset = number(entry, "yoffset"),
                                  .advance = number(entry, "xadvance")});
    }
    for (auto entry : root.child("faces").children("char")) {
        // The region is checked even if the letter is unknown, so a bad one fails the whole font;
        // a good one is skipped.
        auto letter = font->_glyphs.find(codeOf(entry));
        auto picture = pictureOf(entry);
        if (!picture) return Error{picture.error()};
        if (letter == font->_glyphs.end()) continue;
        letter->second.face = *picture;
        letter->second.faceX = number(entry, "xoffset");
        letter->second.faceY = number(entry, "yoffset");
    }
    // Kerning is kept at the second letter, under the code of the first: first 65, second 86 and
    // amount -2 set kerning[65] = -2 in letter 86. Pairs without a known second letter are
    // dropped.
    for (auto entry : root.child("kernings").children("kerning")) {
        auto second = font->_glyphs.find(char32_t(entry.attribute("second").as_uint()));
        if (second != font->_glyphs.end())
            second->second.kerning[char32_t(entry.attribute("first").as_uint())] = number(entry, "amount");
    }
    if (!sound) return Error{"bitmap font \"" + name + "\": a measure exceeds 10000"};
    if (font->_glyphs.empty()) return Error{"bitmap font \"" + name + "\": no letters"};
    return font;
}

}
