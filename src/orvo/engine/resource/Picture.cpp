#include "orvo/engine/resource/Picture.h"

#include "orvo/engine/Runtime.h"
#include "orvo/engine/Worker.h"
#include "scene/Painter.h"

namespace dunmire {

Result<Ref<Picture>> Picture::decode(std::string file) {
    auto bitmap = decodePicture(std::as_bytes(std::span(file)));
    if (!bitmap) return Error{bitmap.error()};
    auto picture = Ref<Picture>::adopt(new Picture);
    picture->_file = std::make_shared<const std::string>(std::move(file));
    picture->_width = bitmap->width;
    picture->_height = bitmap->height;
    picture->_ready = Texture::create(*std::move(bitmap));
    return picture;
}

Picture::Picture(Bitmap bitmap) : _drawn(std::move(bitmap)), _width(_drawn.width), _height(_drawn.height) {}

Ref<Texture> Picture::texture(bool mipmaps) {
    if (_ready && !mipmaps) return std::exchange(_ready, nullptr);
    if (!_drawn.pixels.empty()) return Texture::create(_drawn, mipmaps);
    if (!_file) return {};
    auto bitmap = decodePicture(std::as_bytes(std::span(*_file)));
    return bitmap ? Texture::create(*std::move(bitmap), mipmaps) : Ref<Texture>();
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
            if (auto bitmap = decodePicture(std::as_bytes(std::span(*file))))
                *made = Texture::create(*std::move(bitmap));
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
