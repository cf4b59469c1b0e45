#pragma once
#include "base/Result.h"
#include "scene/DisplayObject.h"
#include "scene/Texture.h"

#include <map>
#include <memory>
#include <string>
#include <unordered_map>

namespace dunmire {

enum class Align : uint8_t { start, center, end }; ///< left and top, or right and bottom
/// As layouts write it: "left", "top", "center", "right", "bottom"; start for everything else.
Align alignNamed(std::string_view name);

/// How a text looks.
struct TextFormat {
    std::string font = "Verdana"; ///< a registered bitmap font, else a font of the system
    float size = 12;              ///< a bitmap font's own size when it is 0 or less
    Color color = 0;
    Align horizontal = Align::center, vertical = Align::center;
    float leading = 0; ///< added between lines
    bool bold = false, italic = false, underline = false;
    friend bool operator==(const TextFormat&, const TextFormat&) = default;
};

/// A text format that layouts build by name and hand to a text's property "format".
class TextFormatObject : public Object {
public:
    explicit TextFormatObject(TextFormat format = {}) : format(std::move(format)) {}
    TextFormat format;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

/// Glyphs that are pictures of an atlas. Texts hold the font that they show, also after it was taken out of
/// Fonts.
class BitmapFont : public Object {
public:
    struct Glyph {
        Ref<Texture> texture;
        float xOffset = 0, yOffset = 0, advance = 0;
        std::unordered_map<char32_t, float> kerning = {}; ///< by the glyph before it
    };
    BitmapFont(std::string name, float size, float lineHeight, float baseline);
    /// Reads the XML form of the usual bitmap-font description. The texture is the font's from then on.
    static Result<Ref<BitmapFont>> create(Ref<Texture> texture, std::string_view xml);

    const std::string& name() const { return _name; }
    float size() const { return _size; }
    float lineHeight() const { return _lineHeight; }
    float baseline() const { return _baseline; }
    void add(char32_t code, Glyph glyph) { _glyphs[code] = std::move(glyph); }
    const Glyph* glyph(char32_t code) const;
    void dispose(); ///< and its texture

private:
    std::string _name;
    float _size, _lineHeight, _baseline;
    std::unordered_map<char32_t, Glyph> _glyphs;
    Ref<Texture> _texture;
};

/// The bitmap fonts by name, and the system's fonts that stand for the names in the data.
/// The engine has one; texts find it through current().
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;
    static Fonts* current(); ///< the one made last; null without any
    void add(const std::string& name, Ref<BitmapFont> font);
    BitmapFont* get(std::string_view name) const; ///< exact name; null when there is none
    Ref<BitmapFont> remove(std::string_view name);
    /// What was drawn is gone; texts draw their letters again.
    void drawAnew();
    /// Raised by every change, so that texts know that their font may have come or gone.
    unsigned version() const { return _version; }

    /// The fonts that are installed on the device; see SystemFonts.h.
    class System;
    System& system() const { return *_system; }

private:
    std::map<std::string, Ref<BitmapFont>, std::less<>> _fonts;
    std::unique_ptr<System> _system;
    unsigned _version = 1;
    Fonts* _previous;
};

/// Text in a box, wrapped at its width. With html it understands <font face color size>, <b>, <i>, <u>, <p>
/// and <br>, unclosed ones too, and shows everything else as it stands.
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
    bool autoScale() const { return _autoScale; } ///< shrinks the text until it fits its box
    void setAutoScale(bool autoScale);
    bool wordWrap() const { return _wordWrap; }
    void setWordWrap(bool wordWrap);
    /// Widths and heights are those of the box, not a scale.
    void setWidth(float value) override;
    void setHeight(float value) override;
    Rect textBounds() const; ///< of the letters, in the own space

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
