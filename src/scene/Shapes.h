#pragma once
#include "scene/DisplayObject.h"
#include "scene/Texture.h"

#include <array>

namespace dunmire {

/// A coloured rectangle; each corner can have its own colour and opacity.
class Quad : public DisplayObject {
public:
    enum Corner { topLeft, topRight, bottomLeft, bottomRight };
    Quad(float width, float height, Color color = 0xFFFFFF);

    Color color() const { return _colors[0]; }
    void setColor(Color color);
    void setVertexColor(int corner, Color color);
    void setVertexAlpha(int corner, float alpha);
    /// Changes the rectangle's size, not the object's scale.
    void resize(float width, float height);

    Rect ownBounds() const override { return {0, 0, _width, _height}; }
    bool fillsBounds() const override;
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    float _width, _height;
    std::array<Color, 4> _colors;
    std::array<float, 4> _alphas{1, 1, 1, 1};
    bool _plain = true; ///< all corners have the same colour, and opacity 1
};

enum class Smoothing : uint8_t { none, bilinear, trilinear };

/// Shows a texture, whose colours are multiplied by color().
class Image : public DisplayObject {
public:
    explicit Image(Ref<Texture> texture = {});

    Texture* texture() const { return _texture.get(); }
    /// Replaces the texture. The object takes the new texture's size and keeps its scale.
    void setTexture(Ref<Texture> texture);
    Color color() const { return _color; }
    void setColor(Color color);
    Smoothing smoothing() const { return _smoothing; }
    void setSmoothing(Smoothing smoothing);
    /// Sets the part of the texture that stretches when the object is resized, while the edges around it keep
    /// their size, times edgeScale. An empty rectangle stretches everything. Layouts write "scale9Grid": {x, y,
    /// width, height, scale}.
    void setGrid(const Rect& stretching, float edgeScale = 1);
    void resize(float width, float height);
    /// With a grid, these two resize the picture; otherwise they change the scale.
    void setWidth(float value) override;
    void setHeight(float value) override;

    Rect ownBounds() const override { return {0, 0, _width, _height}; }
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Ref<Texture> _texture;
    void paintGrid(Painter& painter);

    struct Grid {
        Rect stretching;
        float edgeScale;
    };
    std::unique_ptr<Grid> _grid;
    float _width = 0, _height = 0;
    Color _color = 0xFFFFFF;
    Smoothing _smoothing = Smoothing::bilinear;
};

/// Filled shapes with smooth edges, mostly used as masks.
class Shape : public DisplayObject {
public:
    Shape();
    ~Shape() override;
    void clear();
    void rectangle(const Rect& area, Color color = 0xFFFFFF, float alpha = 1);
    void ellipse(const Rect& area, Color color = 0xFFFFFF, float alpha = 1);
    void circle(Point center, float radius, Color color = 0xFFFFFF, float alpha = 1);
    void polygon(std::vector<Point> points, Color color = 0xFFFFFF, float alpha = 1); ///< convex
    void line(const std::vector<Point>& points, float thickness, Color color = 0xFFFFFF, float alpha = 1);

    Rect ownBounds() const override { return _bounds; }
    bool covers(Point local) const override;
    bool fillsBounds() const override;
    void paint(Painter& painter) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    struct Fan;
    void add(std::vector<Point> outline, Color color, float alpha, bool upright = false);

    std::vector<Fan> _fans;
    Rect _bounds;
};

}
