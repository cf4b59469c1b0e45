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

/// Pixels in memory: RGBA, 8 bits each, alpha not multiplied in.
struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; ///< width * height * 4, top row first
    uint8_t alpha(int x, int y) const { return pixels[(size_t(y) * size_t(width) + size_t(x)) * 4 + 3]; }
};

/// PNG, JPEG or BMP. Works on any thread; damaged and oversized pictures are errors.
Result<Bitmap> decodePicture(std::span<const std::byte> file);
Result<std::string> encodeJpeg(const Bitmap& bitmap, int quality);
Result<std::string> encodePng(const Bitmap& bitmap);

/// A picture on the GPU, or a region of one. Regions share the pixels of the picture they were cut from.
/// When that is disposed, all of them draw nothing; disposing a region never frees anything.
class Texture : public Object {
public:
    /// Uploaded when it is drawn first, so that a texture can also be made without a window.
    static Ref<Texture> create(Bitmap bitmap, bool mipmaps = false);
    /// ETC2 data in a KTX container, alpha multiplied in.
    static Result<Ref<Texture>> createCompressed(std::string file);
    /// Makes the same picture again, for when the GPU has lost this one.
    void setSource(std::function<Result<Ref<Texture>>()> source);
    /// One white pixel; the same one for everybody.
    static Ref<Texture> white();

    struct Region {
        Rect area;            ///< within this texture, in its own size
        Rect frame = {};      ///< where the untrimmed picture lies around it; empty: not trimmed
        bool rotated = false; ///< stored turned by 90 degrees clockwise
    };
    Ref<Texture> region(const Region& region);
    /// Replaces a part of the shared picture: for one that is filled bit by bit, as letters are needed.
    void write(int x, int y, const Bitmap& part);

    float width() const { return _width; } ///< of the untrimmed picture
    float height() const { return _height; }
    void dispose();
    bool disposed() const;
    const Class& type() const override;

    /// The shared pixels; only the renderer looks inside.
    class Storage;
    Storage& storage() const { return *_storage; }
    /// Where the visible part lies: within the untrimmed picture, and in pixels of the shared picture.
    const Rect& placed() const { return _placed; }
    const Rect& source() const { return _source; }
    bool rotated() const { return _rotated; }
    /// The same for a part of the untrimmed picture.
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
    /// Left, top, right and bottom in quarters of a pixel, as the renderer writes them into every corner.
    static std::array<uint16_t, 4> packed(const Rect& source) {
        auto quarters = [](float pixels) { return uint16_t(std::clamp(pixels * 4 + 0.5f, 0.f, 65535.f)); };
        return {quarters(source.x), quarters(source.y), quarters(source.right()), quarters(source.bottom())};
    }
    std::array<uint16_t, 4> _packed{};
    Rect _share{0, 0, 1, 1}; ///< of the untrimmed picture that the visible part takes
};

/// Regions of one texture, by name.
class TextureAtlas : public Object {
public:
    explicit TextureAtlas(Ref<Texture> texture) : _texture(std::move(texture)) {}
    /// Reads a "TextureAtlas" document of "SubTexture" entries; regions outside the picture are errors.
    static Result<Ref<TextureAtlas>> create(Ref<Texture> texture, std::string_view xml);

    void add(const std::string& name, const Texture::Region& region);
    /// Null when there is none.
    Ref<Texture> get(std::string_view name) const;
    /// Sorted without regard to letter case.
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
