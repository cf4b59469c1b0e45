#pragma once
#include "scene/Blocks.h"
#include "scene/Texture.h"

#include <atomic>
#include <functional>
#include <utility>

namespace dunmire {

/// The pixels of one or more textures: in main memory until they are first drawn, then on the GPU.
class Texture::Storage : public Object {
public:
    static constexpr int LARGEST = 8192;
    /// Whether the GPU draws ETC2 textures. Phones do. Desktop drivers decompress them on the main thread, so
    /// there they are decompressed by the thread that reads the file.
#if defined(__ANDROID__) || defined(__ENVIRONMENT_IPHONE_OS_VERSION_MIN_REQUIRED__)
    static inline bool drawsBlocks = true;
#else
    static inline bool drawsBlocks = false;
#endif

    Storage(int width, int height) : width(width), height(height) {}
    ~Storage() override { free(); }
    void free();
    /// Frees the memory of the pixels. Assigning {} would keep the capacity.
    void dropPixels() {
        std::vector<uint8_t>().swap(pixels);
        std::string().swap(compressed);
        countCopy();
    }
    /// Bytes on a phone's GPU.
    size_t bytesOnGpu() const {
        if (packed) return blocks::bytesOf(packed, width, height);
        const size_t bytes = size_t(width) * size_t(height) * 4;
        return mipmaps ? bytes * 4 / 3 : bytes;
    }
    /// Must be called whenever the pixels in main memory were allocated or freed.
    void countCopy() {
        const size_t now = pixels.capacity() + compressed.capacity();
        copies += now - std::exchange(_counted, now);
    }
    static inline std::atomic<size_t> copies = 0; ///< bytes of all textures' pixels in main memory

    const int width, height;
    bool disposed = false;
    bool mipmaps = false;
    bool kept = false;           ///< the pixels stay in main memory, so that another window can show them
    std::vector<uint8_t> pixels; ///< RGBA, multiplied by alpha; freed after the upload
    std::string compressed;      ///< ETC2 data, used instead of `pixels` if the GPU draws them
    unsigned packed = 0;         ///< OpenGL's name of the file's compressed format; 0 if it has none
    unsigned format() const { return drawsBlocks ? packed : 0; } ///< format on the GPU; 0 for RGBA
    /// Loads the pixels or draws the picture. Called when the texture is to be shown and the GPU doesn't have
    /// it.
    std::function<void()> refill;

    // state of the renderer; reset when the OpenGL context is lost
    unsigned texture = 0, framebuffer = 0;
    int sent = 0;                                 ///< number of uploaded rows
    bool blank = false;                           ///< must be cleared before it is drawn on or shown
    unsigned shown = 0;                           ///< last frame in which it was created, shown or drawn on
    unsigned batch = 0;                           ///< the batch for which `places` is valid
    uint8_t places[3] = {};                       ///< by Smoothing: 1 + sampler in the batch
    Storage *next = nullptr, *previous = nullptr; ///< list of all textures on the GPU

private:
    size_t _counted = 0;
};

}
