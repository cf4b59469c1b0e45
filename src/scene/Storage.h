#pragma once
#include "scene/Texture.h"

namespace dunmire {

/// The pixels behind one or more textures: in memory until they are drawn first, then on the GPU.
class Texture::Storage : public Object {
public:
    static constexpr int LARGEST = 8192;

    Storage(int width, int height) : width(width), height(height) {}
    ~Storage() override { free(); }
    void free();

    const int width, height;
    bool disposed = false;
    bool mipmaps = false;
    bool kept = false;           ///< the pixels stay in memory, so that another window can show them too
    std::vector<uint8_t> pixels; ///< RGBA with alpha multiplied in; gone once they are uploaded
    std::string compressed;      ///< or a block of ETC2 data
    unsigned format = 0;         ///< OpenGL's name for it; 0: RGBA

    // what the renderer knows of it; it forgets all of it when the window goes
    unsigned texture = 0, framebuffer = 0;
    bool blank = false;                           ///< to be cleared before it is drawn on or shown
    unsigned shown = 0;                           ///< the frame in which it was last shown or drawn on
    unsigned batch = 0;                           ///< in which its places below hold
    uint8_t places[3] = {};                       ///< by smoothing: its sampler in that batch, counted from 1
    Storage *next = nullptr, *previous = nullptr; ///< all that are on the GPU
};

}
