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

/// Draws the tree in few large batches: objects with the same blend mode share a draw call, even with different
/// textures. Display objects pass quads in their own space.
///
/// Colours passed to the painter are not multiplied by alpha; inside the painter, and on canvases, they are.
class Painter {
public:
    Painter(); ///< the OpenGL context must exist as long as the painter
    ~Painter();
    static Painter* current(); ///< null without a window

    // --- for DisplayObject::paint

    /// Draws a texture in an upright rectangle of the object's space. The fastest way to draw.
    void picture(Texture& texture, const Rect& area, Color color = 0xFFFFFF, float alpha = 1,
                 Smoothing smoothing = Smoothing::bilinear);

    struct Piece {
        Rect area;   ///< target rectangle in the space of the painting object
        Rect source; ///< rectangle in pixels of the shared texture, see Texture::source()
    };
    /// Draws many parts of one texture in one colour, such as the letters of a text.
    void pieces(Texture& texture, std::span<const Piece> pieces, Color color = 0xFFFFFF, float alpha = 1,
                Smoothing smoothing = Smoothing::bilinear);

    struct Vertex {
        Point position; ///< point in the space of the painting object
        Point texture;  ///< texture coordinates from 0 to 1
        Color color = 0xFFFFFF;
        float alpha = 1;
    };
    /// Draws a quad; its corners are top left, top right, bottom left, bottom right.
    void quad(Texture& texture, const Vertex (&corners)[4], Smoothing smoothing = Smoothing::bilinear);
    /// Draws triangles; three indices into `vertices` for each.
    void triangles(Texture& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   Smoothing smoothing = Smoothing::bilinear);

    /// Paints a child with its transformation, opacity, blend mode, mask and filter.
    void child(DisplayObject& object);
    /// Like child(), but first checks whether the object is in sight. For containers with many children of
    /// which few are visible, such as long lists.
    void childInSight(DisplayObject& object);

    Matrix matrix() const; ///< matrix from the painting object's space to the target's pixels
    /// Pixels of the target per unit of the painting object's space; text needs it to be sharp.
    float pixelsPerUnit() const;
    /// False on the plane of a turned sprite, where aligning to whole pixels has no effect.
    bool onPixels() const;
    /// True if the target is a canvas that is kept, not the window.
    bool offScreen() const;

    // --- pictures drawn off the screen, for filters, masks and render textures

    /// A transparent texture to draw on. Its memory is reused when nothing refers to it any more. If it isn't
    /// shown for a second, its content is lost; see lost().
    Ref<Texture> canvas(int width, int height);
    static bool lost(const Texture& canvas);
    /// Draws over the canvas's content what `paint` draws; the matrix leads to the canvas's pixels.
    void onto(Texture& canvas, const Matrix& matrix, const std::function<void()>& paint);
    void clear(Texture& canvas, Color color, float alpha);

    /// The code of a fragment shader. It defines `vec4 shade(vec2 at)`, which returns the colour at a point,
    /// multiplied by alpha. It can read
    ///     uniform sampler2D picture;   // texture(picture, at), at from 0 to 1
    ///     uniform vec2 pixel;          // the size of one pixel in these units
    ///     uniform vec4 values[8];
    /// Define it as a static constant, because the painter compiles one program per address.
    struct Shader {
        const char* code;
    };
    /// Fills the canvas with the shader's result; the source is stretched over the whole canvas.
    void pass(Texture& canvas, const Shader& shader, Texture& source, std::span<const float> values = {});

    // --- for the engine

    /// Uploads a texture that will be shown soon, in parts over the next frames, so that no frame takes long.
    void expect(Texture& texture);
    /// Must be called when the OpenGL context was replaced. Textures are uploaded again when they are next
    /// shown.
    void restore();
    /// Draws one frame of width x height pixels in the window; the last stage is on top.
    void frame(int width, int height, std::span<Stage* const> stages);
    /// Draws an object without its own and its parent's transformation: its space is the current one.
    void alone(DisplayObject& object, float alpha = 1);
    /// Reads the pixels of a canvas, or of the window after the last frame. Colours are not multiplied by
    /// alpha.
    Bitmap read(Texture* canvas, int width, int height);

    struct Statistics {
        int drawCalls = 0, quads = 0, textures = 0, filters = 0;
    };
    const Statistics& statistics() const { return _statistics; } ///< counts of the last frame
    struct Memory {
        size_t textures = 0; ///< bytes on the GPU, canvases included
        size_t copies = 0;   ///< bytes of pictures in main memory that are not uploaded yet, or kept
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
    // each function handles one feature of the object and calls the next one to draw the rest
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
    Recording* _recording = nullptr; ///< the recording of the current target
    const State* _state = nullptr;   ///< the state of the object that is being painted
    Statistics _statistics;
    unsigned _filtered = 0; ///< number of objects with filters that were painted so far
};

}
