#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "scene/Geometry.h"

#include <array>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace dunmire {

/// Pixels in main memory: RGBA, 8 bits each, colours not multiplied by alpha.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; ///< width * height * 4, top row first
    uint8_t alpha(int x, int y) const { return pixels[(size_t(y) * size_t(width) + size_t(x)) * 4 + 3]; }
};

/// Decodes PNG, JPEG or BMP. Thread-safe. An error if the picture is damaged or too large.
Result<Bitmap> decodePicture(std::span<const std::byte> file);
Result<std::string> encodeJpeg(const Bitmap& bitmap, int quality);
Result<std::string> encodePng(const Bitmap& bitmap);

/// A picture on the GPU, or a region of one. Regions share the pixels of the whole picture. Disposing the whole
/// picture makes its regions invisible; disposing a region frees nothing.
class Texture : public Object {
public:
    /// The bitmap is uploaded when the texture is first drawn, so no window is needed here.
    static Ref<Texture> create(Bitmap bitmap, bool mipmaps = false);
    /// Reads ETC2 data in a KTX container, with colours multiplied by alpha. Thread-safe.
    static Result<Ref<Texture>> createCompressed(std::string_view file);
    /// Sets a function that loads the same picture again. Called when the GPU has lost the texture.
    void setSource(std::function<Result<Ref<Texture>>()> source);
    /// One white pixel, shared by all callers.
    static Ref<Texture> white();

    struct Region {
        Rect area; ///< within this texture, in its units
        /// The untrimmed picture's rectangle, relative to `area`; empty if the picture wasn't trimmed
        Rect frame = {};
        bool rotated = false; ///< stored rotated by 90 degrees clockwise
    };
    Ref<Texture> region(const Region& region);
    /// Replaces a part of the shared pixels. For textures that are filled step by step, such as pages of
    /// letters.
    void write(int x, int y, const Bitmap& part);

    float width() const { return _width; } ///< width of the untrimmed picture
    float height() const { return _height; }
    void dispose();
    bool disposed() const;
    const Class& type() const override;

    /// The shared pixels; only for the renderer.
    class Storage;
    Storage& storage() const { return *_storage; }
    /// The visible part: placed() within the untrimmed picture, source() in pixels of the shared texture.
    const Rect& placed() const { return _placed; }
    const Rect& source() const { return _source; }
    bool rotated() const { return _rotated; }
    /// The shared texture's pixels that show a part of the untrimmed picture.
    Rect sourceOf(const Rect& part) const;

protected:
    explicit Texture(Ref<Storage> storage);
    ~Texture() override;

    Ref<Storage> _storage;
    Rect _placed, _source;
    float _width = 0, _height = 0;
    bool _rotated = false, _owner = true;

private:
    friend class Painter;
    void pack();
    /// Left, top, right and bottom in quarters of a pixel, the format of Corner::source.
    static std::array<uint16_t, 4> packed(const Rect& source) {
        auto quarters = [](float pixels) { return uint16_t(std::clamp(pixels * 4 + 0.5f, 0.f, 65535.f)); };
        return {quarters(source.x), quarters(source.y), quarters(source.right()), quarters(source.bottom())};
    }
    std::array<uint16_t, 4> _packed{};
    Rect _share{0, 0, 1, 1}; ///< the visible part, in shares of the untrimmed picture
};

/// Named regions of a texture.
class TextureAtlas : public Object {
public:
    explicit TextureAtlas(Ref<Texture> texture) : _texture(std::move(texture)) {}
    /// Reads a "TextureAtlas" document with "SubTexture" entries. An error if a region lies outside the
    /// picture.
    static Result<Ref<TextureAtlas>> create(Ref<Texture> texture, std::string_view xml);

    void add(const std::string& name, const Texture::Region& region);
    /// The region with this name, or null.
    Ref<Texture> get(std::string_view name) const;
    /// Names that begin with the prefix, sorted without regard to letter case.
    std::vector<std::string> names(std::string_view prefix = {}) const;
    std::vector<Ref<Texture>> textures(std::string_view prefix = {}) const;
    Texture& texture() const { return *_texture; }
    void dispose() { _texture->dispose(); }
    const Class& type() const override;

private:
    Ref<Texture> _texture;
    std::map<std::string, Ref<Texture>, std::less<>> _regions;
};

}
