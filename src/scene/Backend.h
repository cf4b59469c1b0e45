#pragma once
#include "scene/Painter.h"
#include "scene/Storage.h"

#include <deque>

namespace dunmire {

/// One corner of a quad, as the vertex shader reads it. Everything is drawn as quads: then one index buffer,
/// filled once, serves all batches.
struct Corner {
    static constexpr uint8_t FREE = 4;

    float x, y;                     ///< in pixels of the target
    std::array<uint16_t, 4> source; ///< the region, see Texture::_packed: sampling never leaves it
    uint32_t color;                 ///< alpha multiplied in
    /// Which corner of the source it shows. FREE: the source is one point, in whole quarters and what is left.
    uint8_t corner;
    uint8_t sampler;
    uint16_t depth; ///< half a float: distance from the eye, for pictures that lie tilted in space
};
static_assert(sizeof(Corner) == 24);

/// What blending differs in for the GPU. Adding needs no state of its own: with alpha multiplied into the
/// colour, a corner without alpha adds. Cutting keeps what lies under a mask.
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

/// What has been painted for one target and waits to be drawn. Other targets can be painted meanwhile: a
/// phone's GPU wants each target drawn in one go.
struct Painter::Recording {
    static constexpr int SAMPLERS = 8;
    struct Batch {
        size_t first = 0; ///< quad
        Mixing mixing = Mixing::normal;
        PixelRect clip;
        int samplers = 0;
        std::array<Ref<Texture::Storage>, SAMPLERS> storages;
        std::array<Smoothing, SAMPLERS> smoothings{};
        // how many pixels its first quads cover
        size_t measured = 0;
        float area = 0;
    };

    Texture::Storage* target = nullptr; ///< null: the window
    int width = 0, height = 0;
    PixelRect clip;
    unsigned serial = 0; ///< of the last batch, see Storage::batch; 0: the next quad needs a new look
    Mixing mixing = Mixing::normal;
    std::vector<Batch> batches;
    std::unique_ptr<Corner[]> corners;
    size_t used = 0, capacity = 0;
    int oversized = 0; ///< how often in a row it has held far less than it could
    void grow(size_t corners);
    /// Pixels that the last batch covers.
    float area();
};

/// The OpenGL side: targets, shaders and state.
class Painter::Backend {
public:
    Backend();
    ~Backend();
    void restore();
    static Backend* current(); ///< null without a window

    void upload(Texture::Storage& storage, size_t most = SIZE_MAX);
    /// Uploads it bit by bit, unless it is shown or gone before.
    void expect(Ref<Texture::Storage> storage) { _expected.push_back(std::move(storage)); }
    /// Uploaded, and cleared when nothing has been drawn on it yet: ready to be shown.
    void settle(Texture::Storage& storage);
    void write(Texture::Storage& storage, int x, int y, int width, int height, const uint8_t* pixels);
    void forget(Texture::Storage& storage);
    Ref<Texture::Storage> canvas(int width, int height);
    void submit(Recording& recording, Statistics& statistics);
    void clear(Texture::Storage* target, int width, int height, Color color, float alpha);
    void pass(Texture::Storage& target, const Shader& shader, Texture::Storage& source,
              std::span<const float> values);
    Bitmap read(Texture::Storage* target, int width, int height);
    size_t textureBytes() const;
    /// Once a frame: memory that nobody has used for a while is given back.
    void tidy();

    /// Pixels are drawn by the processor. There every picture that a batch can use costs time at every pixel.
    bool software = false;

    std::vector<std::unique_ptr<Recording>> spare;
    unsigned lastSerial = 0, frame = 0;

private:
    struct Program;
    void start();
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
    std::vector<Old> _old; ///< textures that nobody can see any more
    Texture::Storage* _first = nullptr;
};

}
