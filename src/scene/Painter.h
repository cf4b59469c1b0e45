#pragma once
#include "scene/DisplayObject.h"
#include "scene/Shapes.h"
#include "scene/Texture.h"

#include <memory>
#include <span>

namespace dunmire {

/// Draws one pass over the tree in few large batches: objects of one blend mode share a draw call, whatever
/// textures they use. Display objects hand it quads in their own space; it knows where they lie.
class Painter {
public:
    Painter();
    ~Painter();

    struct Vertex {
        Point position; ///< in the space of the object that paints
        Point texture;  ///< 0 to 1 within the shared pixels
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

    const Matrix& matrix() const; ///< from the painting object's space to the target's
    float alpha() const;
    float pixelsPerUnit() const; ///< on the screen, for text that wants to be sharp

    struct Statistics {
        int drawCalls = 0, quads = 0, textures = 0, filters = 0;
    };
    const Statistics& statistics() const; ///< of the last frame

    class Backend; ///< targets, shaders and state; shared by masks, filters and render textures
    Backend& backend() { return *_backend; }

private:
    std::unique_ptr<Backend> _backend;
};

}
