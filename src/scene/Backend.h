#pragma once
#include "scene/Painter.h"
#include "scene/Storage.h"

#include <deque>

namespace dunmire {

/// A corner of a quad, in the vertex shader's format. Everything is drawn as quads, so that one constant index
/// buffer serves all batches.
struct Corner {
    static constexpr uint8_t FREE = 4;

    float x, y; ///< position in the target's pixels
    /// Left, top, right and bottom of the texture's region, see Texture::_packed; sampling never leaves it
    std::array<uint16_t, 4> source;
    uint32_t color; ///< multiplied by alpha
    /// The corner of `source` that is shown here. If FREE, `source` is one point: quarters of a pixel, then
    /// fractions.
    uint8_t corner;
    uint8_t sampler;
    uint16_t depth; ///< distance from the eye as a half-precision float, for objects that are tilted in space
};
static_assert(sizeof(Corner) == 24);

/// The GPU's blend states. BlendMode::add needs none of its own: colours are multiplied by alpha, so a corner
/// with alpha 0 adds. `cut` keeps only what lies under a mask.
enum class Mixing : uint8_t { normal, multiply, screen, erase, overlay, none, cut };

struct PixelRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool empty() const { return right <= left || bottom <= top; }
    PixelRect intersected(const PixelRect& r) const {
        return {std::max(left, r.left), std::max(top, r.top), std::min(right, r.right),
                std::min(bottom, r.bottom)};
    }
    Rect rect() const { return {float(left), float(top), float(right - left), float(bottom - top)}; }
    friend bool operator==(const PixelRect&, const PixelRect&) = default;
};

/// Quads that are painted for one target and not yet drawn. Each target has its own recording, because a
/// phone's GPU is fast only if it draws a target without interruption.
struct Painter::Recording {
    static constexpr int SAMPLERS = 8;
    struct Batch {
        size_t first = 0; ///< index of the batch's first quad
        Mixing mixing = Mixing::normal;
        PixelRect clip;
        int samplers = 0;
        std::array<Ref<Texture::Storage>, SAMPLERS> storages;
        std::array<Smoothing, SAMPLERS> smoothings{};
        // `area` is the number of pixels that the first `measured` quads cover
        size_t measured = 0;
        float area = 0;
    };

    Texture::Storage* target = nullptr; ///< null for the window
    int width = 0, height = 0;
    PixelRect clip;
    unsigned serial = 0; ///< number of the last batch, see Storage::batch; 0 makes the next quad call join()
    Mixing mixing = Mixing::normal;
    std::vector<Batch> batches;
    std::unique_ptr<Corner[]> corners;
    size_t used = 0, capacity = 0;
    int oversized = 0; ///< frames in a row in which less than an eighth of the capacity was used
    void grow(size_t corners);
    /// Pixels that the last batch covers, summed over its quads.
    float area();
};

/// The OpenGL part of Painter: targets, shaders and state.
class Painter::Backend {
public:
    Backend();
    ~Backend();
    void restore();
    static Backend* current(); ///< null without a window

    void upload(Texture::Storage& storage, size_t most = SIZE_MAX);
    /// Uploads the texture in parts over the next frames, unless it is shown or released earlier.
    void expect(Ref<Texture::Storage> storage) { _expected.push_back(std::move(storage)); }
    /// Uploads the texture, and clears a canvas that nothing has been drawn on, so that it can be shown.
    void settle(Texture::Storage& storage);
    /// Replaces a part of a texture. The rest of a new canvas stays undefined.
    void write(Texture::Storage& storage, int x, int y, int width, int height, const uint8_t* pixels);
    void forget(Texture::Storage& storage);
    Ref<Texture::Storage> canvas(int width, int height);
    void submit(Recording& recording, Statistics& statistics);
    void clear(Texture::Storage* target, int width, int height, Color color, float alpha);
    void pass(Texture::Storage& target, const Shader& shader, Texture::Storage& source,
              std::span<const float> values);
    Bitmap read(Texture::Storage* target, int width, int height);
    size_t textureBytes() const;
    /// Called once a frame: uploads expected textures and frees unused memory.
    void tidy();

    /// True if OpenGL runs on the processor. Then every texture that a batch can use costs time for every
    /// pixel.
    bool software = false;
    /// Bytes that textures may take, with 4 bytes per pixel, before unseen ones are released; see limitMemory()
    size_t textureLimit = SIZE_MAX;

    std::vector<std::unique_ptr<Recording>> spare;
    unsigned lastSerial = 0, frame = 0;

private:
    struct Program;
    void start();
    void limitMemory();
    void bind(Texture::Storage* target, int width, int height);
    size_t send(const Recording& recording);
    const Program& program(int samplers);

    struct Gl;
    std::unique_ptr<Gl> _gl;
    std::vector<Ref<Texture::Storage>> _pool;
    std::deque<Ref<Texture::Storage>> _expected;
    struct Old {
        unsigned texture;
        size_t bytes;
    };
    std::vector<Old> _old; ///< released textures, deleted a few per frame
    Texture::Storage* _first = nullptr;
};

}
