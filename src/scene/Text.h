#pragma once
#include "base/Result.h"
#include "scene/DisplayObject.h"
#include "scene/Texture.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_map>

namespace dunmire {

enum class Align : uint8_t { start, center, end }; ///< start is left or top, end is right or bottom
/// Converts the names of layouts: "left", "top", "center", "right", "bottom"; start for any other name.
Align alignNamed(std::string_view name);

/// Font, size, colour and alignment of a text.
struct TextFormat {
    std::string font = "Verdana"; ///< name of a registered bitmap font, otherwise of a system font
    float size = 12;              ///< 0 or less means a bitmap font's own size
    Color color = 0;
    Align horizontal = Align::center, vertical = Align::center;
    float leading = 0; ///< extra distance between lines
    bool bold = false, italic = false, underline = false;
    friend bool operator==(const TextFormat&, const TextFormat&) = default;
};

/// A TextFormat as an object that layouts create by name and set as a text's property "format".
class TextFormatObject : public Object {
public:
    explicit TextFormatObject(TextFormat format = {}) : format(std::move(format)) {}
    TextFormat format;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

/// A font whose glyphs are parts of a texture. Texts that show a font keep it alive, even if it was removed
/// from Fonts.
class BitmapFont : public Object {
public:
    struct Glyph {
        Ref<Texture> texture;
        float xOffset = 0, yOffset = 0, advance = 0;
        /// Change of the distance, by the preceding character
        std::unordered_map<char32_t, float> kerning = {};
        /// The letter without its outline, for letters that join: drawn above the outlines of its neighbours
        Ref<Texture> face = {};
        float faceX = 0, faceY = 0;
    };
    BitmapFont(std::string name, float size, float lineHeight, float baseline);
    /// Reads the XML form of the usual bitmap-font description. The font takes over the texture.
    static Result<Ref<BitmapFont>> create(Ref<Texture> texture, std::string_view xml);

    const std::string& name() const { return _name; }
    float size() const { return _size; }
    float lineHeight() const { return _lineHeight; }
    float baseline() const { return _baseline; }
    void add(char32_t code, Glyph glyph) { _glyphs[code] = std::move(glyph); }
    const Glyph* glyph(char32_t code) const;
    void dispose(); ///< disposes the font's texture, too

private:
    std::string _name;
    float _size, _lineHeight, _baseline;
    std::unordered_map<char32_t, Glyph> _glyphs;
    Ref<Texture> _texture;
};

/// All fonts: bitmap fonts by name, and system fonts. The engine owns the only instance; texts use current().
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;
    static Fonts* current(); ///< the latest instance; null if there is none
    void add(const std::string& name, Ref<BitmapFont> font);
    BitmapFont* get(std::string_view name) const; ///< null if no font has exactly this name
    Ref<BitmapFont> remove(std::string_view name);
    /// Makes all texts draw their letters again, because the GPU has lost them.
    void drawAnew();
    /// Increases with every change, so that texts notice added and removed fonts.
    unsigned version() const { return _version; }

    /// The fonts installed on the device; see SystemFonts.h.
    class System;
    System& system() const { return *_system; }

private:
    std::map<std::string, Ref<BitmapFont>, std::less<>> _fonts;
    std::unique_ptr<System> _system;
    unsigned _version = 1;
    Fonts* _previous;
};

/// A text in a box, wrapped at the box's width. With html, the tags <font face color size>, <b>, <i>, <u>, <p>
/// and <br> set formats, even if unclosed; other tags are shown as text.
class TextField : public DisplayObject {
public:
    enum class AutoSize : uint8_t { none, horizontal, vertical, both };
    TextField(float width, float height, std::string text = {}, TextFormat format = {});
    ~TextField() override;

    const std::string& text() const { return _text; }
    void setText(std::string text);
    bool html() const { return _html; }
    void setHtml(bool html);
    const TextFormat& format() const { return _format; }
    void setFormat(TextFormat format);
    void setColor(Color color);
    AutoSize autoSize() const { return _autoSize; }
    void setAutoSize(AutoSize autoSize);
    bool autoScale() const { return _autoScale; } ///< shrinks the text until it fits the box
    void setAutoScale(bool autoScale);
    bool wordWrap() const { return _wordWrap; }
    void setWordWrap(bool wordWrap);
    /// Sets the size of the box, not the scale.
    void setWidth(float value) override;
    void setHeight(float value) override;
    Rect textBounds() const; ///< the area of the letters, in the own space

    Rect ownBounds() const override;
    Rect paintedBounds() const override;
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    struct Layout;
    const Layout& layout() const;
    void changed();
    Value formatValue() const;
    void setFormatValue(Value value);

    std::string _text;
    TextFormat _format;
    float _boxWidth, _boxHeight;
    AutoSize _autoSize = AutoSize::none;
    bool _html = false, _autoScale = false, _wordWrap = true;
    mutable std::unique_ptr<Layout> _layout;
};

}
