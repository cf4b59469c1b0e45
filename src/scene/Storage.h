#pragma once
#include "scene/Texture.h"

#include <atomic>
#include <functional>
#include <utility>

namespace dunmire {

/// The pixels behind one or more textures: in memory until they are drawn first, then on the GPU.
class Texture::Storage : public Object {
public:
    static constexpr int LARGEST = 8192;
    static constexpr unsigned RGBA_BLOCKS = 0x9278; ///< ETC2 with soft edges: see format

    Storage(int width, int height) : width(width), height(height) {}
    ~Storage() override { free(); }
    void free();
    /// Gives the memory back. Assigning {} would empty them and keep it.
    void dropPixels() {
        std::vector<uint8_t>().swap(pixels);
        std::string().swap(compressed);
        countCopy();
    }
    /// What a GPU that draws from compressed pictures needs for it.
    size_t bytesOnGpu() const {
        if (format) return size_t((width + 3) / 4) * size_t((height + 3) / 4) * (format == RGBA_BLOCKS ? 16 : 8);
        const size_t bytes = size_t(width) * size_t(height) * 4;
        return mipmaps ? bytes * 4 / 3 : bytes;
    }
    /// To be called when the pixels in memory have come or gone.
    void countCopy() {
        const size_t now = pixels.capacity() + compressed.capacity();
        copies += now - std::exchange(_counted, now);
    }
    static inline std::atomic<size_t> copies = 0; ///< bytes of all pictures' pixels that lie in memory

    const int width, height;
    bool disposed = false;
    bool mipmaps = false;
    bool kept = false;           ///< the pixels stay in memory, so that another window can show them too
    std::vector<uint8_t> pixels; ///< RGBA with alpha multiplied in; gone once they are uploaded
    std::string compressed;      ///< or a block of ETC2 data
    unsigned format = 0;         ///< OpenGL's name for it; 0: RGBA
    /// Gets the pixels, or draws the picture, when it is to be shown and the GPU has never had it or has lost
    /// it.
    std::function<void()> refill;

    // what the renderer knows of it; it forgets all of it when the window goes
    unsigned texture = 0, framebuffer = 0;
    int sent = 0;                                 ///< rows that are on the GPU
    bool blank = false;                           ///< to be cleared before it is drawn on or shown
    unsigned shown = 0;                           ///< the frame in which it was last shown or drawn on
    unsigned batch = 0;                           ///< in which its places below hold
    uint8_t places[3] = {};                       ///< by smoothing: its sampler in that batch, counted from 1
    Storage *next = nullptr, *previous = nullptr; ///< all that are on the GPU

private:
    size_t _counted = 0;
};

}
