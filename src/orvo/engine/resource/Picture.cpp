/*
 * Turns picture files into textures. decode() makes the first texture at once and keeps it in
 * _ready, together with a function that returns the file. texture() gives _ready away and decodes
 * again on later calls, unless prepare() has refilled it through the worker. After unload() there
 * is nothing left to make a texture from.
 */
#include "orvo/engine/resource/Picture.h"

#include "orvo/engine/Runtime.h"
#include "orvo/engine/Worker.h"
#include "scene/Painter.h"

namespace dunmire {

namespace {

using Source = std::function<Picture::File()>;

Result<Ref<Texture>> textureOf(const std::string& file, const Source& source, bool mipmaps = false) {
    Ref<Texture> texture;
    // KTX is recognized by its first bytes, not by a file extension; other data goes to the
    // picture decoder.
    if (file.starts_with("\xABKTX")) {
        auto compressed = Texture::createCompressed(file);
        if (!compressed) return compressed;
        texture = *std::move(compressed);
    } else {
        auto bitmap = decodePicture(std::as_bytes(std::span(file)));
        if (!bitmap) return Error{bitmap.error()};
        texture = Texture::create(*std::move(bitmap), mipmaps);
    }
    // The texture holds just the source, so no decoded pixels stay in main memory for making it
    // again.
    texture->setSource([source]() -> Result<Ref<Texture>> {
        const auto file = source();
        return file ? textureOf(*file, source) : Error{"the picture's file is gone"};
    });
    return texture;
}

Ref<Texture> textureOf(const Source& source, bool mipmaps = false) {
    const auto file = source();
    auto texture = file ? textureOf(*file, source, mipmaps) : Error{};
    return texture ? *std::move(texture) : Ref<Texture>();
}

}

Result<Ref<Picture>> Picture::decode(std::string file) {
    const auto kept = std::make_shared<const std::string>(std::move(file));
    // The first decoding and all later ones share this buffer, and the function's reference keeps
    // it alive.
    return decode(*kept, [kept] { return kept; });
}

Result<Ref<Picture>> Picture::decode(const std::string& file, std::function<File()> again) {
    auto picture = Ref<Picture>::adopt(new Picture);
    auto texture = textureOf(file, again);
    if (!texture) return Error{texture.error()};
    picture->_file = std::move(again);
    picture->_ready = *std::move(texture);
    picture->_width = int(picture->_ready->width());
    picture->_height = int(picture->_ready->height());
    return picture;
}

// The size is read from _drawn, because the parameter is already moved from. So _drawn must stay
// declared before the two numbers.
Picture::Picture(Bitmap bitmap) : _drawn(std::move(bitmap)), _width(_drawn.width), _height(_drawn.height) {}

Ref<Texture> Picture::texture(bool mipmaps) {
    // _ready was made without mipmaps, so a request with mipmaps leaves it for a later call.
    if (_ready && !mipmaps) return std::exchange(_ready, nullptr);
    if (!_drawn.pixels.empty()) return Texture::create(_drawn, mipmaps);
    return _file ? textureOf(_file, mipmaps) : Ref<Texture>();
}

Picture* Picture::of(const Value& resource) {
    if (!resource.isObject()) return resource.handle<Picture>();
    return resource[resource.has("ctex") ? "ctex" : "bitmapData"].handle<Picture>();
}

void Picture::expect(const Value& resource) {
    const auto* picture = of(resource);
    Painter* painter = Runtime::current().engine.painter();
    if (picture && picture->_ready && painter) painter->expect(*picture->_ready);
}

void Picture::prepare() {
    if (!_file || _ready) return;
    auto made = std::make_shared<Ref<Texture>>();
    // The job has its own copy of _file, so unload() can't take it away during decoding. The
    // second function's reference keeps the picture alive until the result arrives in `made`.
    Runtime::current().worker->add([file = _file, made] { *made = textureOf(file); },
                                   [self = Ref(this), made] {
                                       // If unload() was called while the worker was decoding, the
                                       // new texture is dropped.
                                       if (!self->_file) return;
                                       self->_ready = std::move(*made);
                                       expect(self);
                                   });
}

void Picture::unload() {
    _file = nullptr;
    _drawn = {};
    _ready = nullptr;
}

}
