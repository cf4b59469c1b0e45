#include "orvo/engine/resource/Picture.h"

#include "orvo/engine/Runtime.h"
#include "orvo/engine/Worker.h"
#include "scene/Painter.h"

namespace dunmire {

namespace {

using File = std::shared_ptr<const std::string>;

Result<Ref<Texture>> textureOf(const File& file, bool mipmaps = false) {
    auto bitmap = decodePicture(std::as_bytes(std::span(*file)));
    if (!bitmap) return Error{bitmap.error()};
    Ref<Texture> texture = Texture::create(*std::move(bitmap), mipmaps);
    texture->setSource([file] { return textureOf(file); });
    return texture;
}

}

Result<Ref<Picture>> Picture::decode(std::string file) {
    auto picture = Ref<Picture>::adopt(new Picture);
    picture->_file = std::make_shared<const std::string>(std::move(file));
    auto texture = textureOf(picture->_file);
    if (!texture) return Error{texture.error()};
    picture->_ready = *std::move(texture);
    picture->_width = int(picture->_ready->width());
    picture->_height = int(picture->_ready->height());
    return picture;
}

Picture::Picture(Bitmap bitmap) : _drawn(std::move(bitmap)), _width(_drawn.width), _height(_drawn.height) {}

Ref<Texture> Picture::texture(bool mipmaps) {
    if (_ready && !mipmaps) return std::exchange(_ready, nullptr);
    if (!_drawn.pixels.empty()) return Texture::create(_drawn, mipmaps);
    if (!_file) return {};
    const auto texture = textureOf(_file, mipmaps);
    return texture ? *texture : Ref<Texture>();
}

void Picture::expect(const Value& resource) {
    const auto* picture = (resource.isObject() ? resource["bitmapData"] : resource).handle<Picture>();
    Painter* painter = Runtime::current().engine.painter();
    if (picture && picture->_ready && painter) painter->expect(*picture->_ready);
}

void Picture::prepare() {
    if (!_file || _ready) return;
    auto made = std::make_shared<Ref<Texture>>();
    Runtime::current().worker->add(
        [file = _file, made] {
            if (auto texture = textureOf(file)) *made = *std::move(texture);
        },
        [self = Ref(this), made] {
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
