/*
 * Encodes a picture's pixels as JPEG bytes in memory through SDL_image, and throws if that fails.
 */
#include "content/Picture.h"

#include <SDL_image.h>

#include <stdexcept>

namespace dunmire::content {

std::string Picture::jpeg(int quality) const {
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels(), _width, _height, 32, _width * 4, SDL_PIXELFORMAT_ARGB8888);
    std::string bytes(size_t(_width) * size_t(_height) * 4 + 4096, '\0');
    SDL_RWops* file = SDL_RWFromMem(bytes.data(), int(bytes.size()));
    bool written = IMG_SaveJPG_RW(surface, file, 0, quality) == 0;
    // The stream's position after encoding is the JPEG's length, so it is read before the stream
    // is closed.
    bytes.resize(written ? size_t(SDL_RWtell(file)) : 0);
    SDL_RWclose(file);
    SDL_FreeSurface(surface);
    if (!written) throw std::runtime_error("a picture could not be encoded as JPEG");
    return bytes;
}

}
