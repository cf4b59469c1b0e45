#include "orvo/engine/resource/Picture.h"

namespace dunmire {

Result<Ref<Picture>> Picture::decode(std::string file) {
    auto bitmap = decodePicture(std::as_bytes(std::span(file)));
    if (!bitmap) return Error{bitmap.error()};
    auto picture = Ref<Picture>::adopt(new Picture);
    picture->_file = std::move(file);
    picture->_width = bitmap->width;
    picture->_height = bitmap->height;
    picture->_ready = Texture::create(*std::move(bitmap));
    return picture;
}

Picture::Picture(Bitmap bitmap) : _drawn(std::move(bitmap)), _width(_drawn.width), _height(_drawn.height) {}

Ref<Texture> Picture::texture(bool mipmaps) {
    if (_ready && !mipmaps) return std::exchange(_ready, nullptr);
    if (!_drawn.pixels.empty()) return Texture::create(_drawn, mipmaps);
    auto bitmap = decodePicture(std::as_bytes(std::span(_file)));
    return bitmap ? Texture::create(*std::move(bitmap), mipmaps) : Ref<Texture>();
}

void Picture::unload() {
    _file = {};
    _drawn = {};
    _ready = nullptr;
}

}
