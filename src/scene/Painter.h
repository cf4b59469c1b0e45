#pragma once
#include "scene/DisplayObject.h"
#include "scene/Shapes.h"
#include "scene/Texture.h"

#include <functional>
#include <memory>
#include <span>

namespace dunmire {

struct Corner;
struct KeptPicture;

/// Draws one pass over the tree in few large batches: objects of one blend mode share a draw call, whatever
/// textures they use. Display objects hand it quads in their own space; it knows where they lie.
///
/// Colours and opacities go in as the setters take them; inside, and in pictures drawn off the screen, alpha is
/// multiplied into the colour.
class Painter {
public:
    Painter(); ///< needs a current OpenGL context, for as long as it lives
    ~Painter();
    static Painter* current(); ///< null without a window

    // --- for DisplayObject::paint

    /// A texture on an upright rectangle of the own space. The quick way.
    void picture(Texture& texture, const Rect& area, Color color = 0xFFFFFF, float alpha = 1,
                 Smoothing smoothing = Smoothing::bilinear);

    struct Piece {
        Rect area;   ///< in the space of the object that paints
        Rect source; ///< in pixels of the shared picture, see Texture::source()
    };
    /// Many pieces of one texture in one colour: the letters of a text.
    void pieces(Texture& texture, std::span<const Piece> pieces, Color color = 0xFFFFFF, float alpha = 1,
                Smoothing smoothing = Smoothing::bilinear);

    struct Vertex {
        Point position; ///< in the space of the object that paints
        Point texture;  ///< 0 to 1 within the texture
        Color color = 0xFFFFFF;
        float alpha = 1;
    };
    /// Corners in the order top left, top right, bottom left, bottom right.
    void quad(Texture& texture, const Vertex (&corners)[4], Smoothing smoothing = Smoothing::bilinear);
    /// Triangles by index.
    void triangles(Texture& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   Smoothing smoothing = Smoothing::bilinear);

    /// A child with its transformation, opacity, blend mode, mask and filter.
    void child(DisplayObject& object);
    /// The same for one of many that mostly lie outside the part that can be seen: those cost next to nothing,
    /// however much moves in them.
    void childInSight(DisplayObject& object);

    Matrix matrix() const; ///< from the painting object's space to the target's pixels
    float alpha() const;   ///< of the painting object with all above it
    /// Pixels of the target for a unit of the painting object's space, for text that wants to be sharp.
    float pixelsPerUnit() const;
    /// Whether the matrix leads to whole pixels that can be hit; not so on a plane in space.
    bool onPixels() const;
    /// Whether this is a picture that is kept, not the window itself.
    bool offScreen() const;

    // --- pictures drawn off the screen, for filters, masks and render textures

    /// A transparent picture to draw on. Its memory is used again once nobody holds it; when it has not been
    /// shown for a second, it is lost (see `lost`).
    Ref<Texture> canvas(int width, int height);
    static bool lost(const Texture& canvas);
    /// What `paint` draws goes onto the canvas, over what is there; the matrix leads to its pixels.
    void onto(Texture& canvas, const Matrix& matrix, const std::function<void()>& paint);
    void clear(Texture& canvas, Color color, float alpha);

    /// The code of a fragment shader: defines `vec4 shade(vec2 at)`, which returns the colour at a point of the
    /// picture, alpha multiplied in. It can read
    ///     uniform sampler2D picture;   // texture(picture, at), at from 0 to 1
    ///     uniform vec2 pixel;          // the size of one pixel in these units
    ///     uniform vec4 values[8];
    /// Keep it as a static constant: it is compiled once for each address.
    struct Shader {
        const char* code;
    };
    /// Fills the whole canvas with what the shader makes of the source, which is stretched over it.
    void pass(Texture& canvas, const Shader& shader, Texture& source, std::span<const float> values = {});

    // --- for the engine

    /// The texture will be shown soon: it goes to the GPU in the next frames, a part in each, so that none of
    /// them has to wait for all of it.
    void expect(Texture& texture);
    /// To be called when the OpenGL context is a new one. Every picture comes back when it is shown next.
    void restore();
    /// One frame on the window of so many pixels: the stages, the last one on top.
    void frame(int width, int height, std::span<Stage* const> stages);
    /// An object without its place and its parent's: its own space is the current one.
    void alone(DisplayObject& object, float alpha = 1);
    /// The pixels of a canvas, or of the window as the last frame left it; alpha no longer multiplied in.
    Bitmap read(Texture* canvas, int width, int height);

    struct Statistics {
        int drawCalls = 0, quads = 0, textures = 0, filters = 0;
    };
    const Statistics& statistics() const { return _statistics; } ///< of the last frame
    struct Memory {
        size_t textures = 0; ///< bytes on the GPU, canvases included
        size_t copies = 0;   ///< of pictures in the program's own memory: not uploaded yet, or kept
    };
    Memory memory() const;

    class Backend;
    struct Recording;

private:
    struct Surroundings;
    struct State;
    struct Layer;
    struct Loose;

    Corner* room(Texture& texture, Smoothing smoothing, size_t quads, uint8_t& sampler);
    bool join(Texture::Storage& storage, Smoothing smoothing);
    void loose(Texture& texture, const Loose* corners, Smoothing smoothing);
    void piecesInSpace(Texture& texture, std::span<const Piece> pieces, uint32_t tint, Smoothing smoothing);

    State stateOf(const DisplayObject& child) const;
    void show(DisplayObject& object, const State& state);
    bool inSight(const DisplayObject& object, const State& state) const;
    Rect reach(const DisplayObject& object, const State& state) const;
    Rect paddedOnPlane(const Filter& filter, const Rect& area, const State& state) const;
    // each draws what the next one does, changed in its way
    void special(DisplayObject& object, const State& state);
    void masked(DisplayObject& object, const State& state);
    void filtered(DisplayObject& object, const State& state);
    void pixelMasked(DisplayObject& object, const State& state);

    void through(DisplayObject& object, DisplayObject& mask, bool inverted, Rect area, const State& state,
                 std::unique_ptr<KeptPicture>& keeper, const std::function<void(const State&)>& paint);
    bool stillGood(KeptPicture& kept, const DisplayObject& object, const State& state, Point& moved) const;
    void renew(KeptPicture& kept, const State& state, Rect& area, const std::function<Layer()>& draw);
    void stamp(const KeptPicture& kept, Point moved, const State& state);
    Layer layer(const Rect& area, float density, const std::function<void()>& paint);
    void stamp(const Layer& layer, const Matrix& plane, const State& state, BlendMode blend);
    void record(Texture::Storage* target, int width, int height, const std::function<void()>& paint);

    std::unique_ptr<Backend> _backend;
    Recording* _recording = nullptr; ///< of the target that is painted now
    const State* _state = nullptr;   ///< of the object that is painting
    Statistics _statistics;
    unsigned _filtered = 0; ///< objects with filters met so far
};

}
