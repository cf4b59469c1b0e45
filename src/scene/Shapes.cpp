/*
 * Turns coloured rectangles, textures and convex outlines into geometry for a Painter. Methods
 * that change an object store their values and call invalidate(); the geometry is built anew in
 * paint(). An image with a grid is cut into up to nine pieces. Outlines reach a shape through
 * add(), which fixes their direction and extends the bounds; covers() and the smoothed edges in
 * paint() depend on that direction. Quads and shapes use the shared white texture, so that the
 * vertex colours alone decide what is seen.
 */
#include "scene/Shapes.h"

#include "scene/Painter.h"

namespace dunmire {

// --- Quad

Quad::Quad(float width, float height, Color color) : _width(width), _height(height) { _colors.fill(color); }

// Overwrites all corner colours but keeps the corner opacities, so the quad becomes plain again
// only if these are all exactly 1.
void Quad::setColor(Color color) {
    _colors.fill(color);
    _plain = _alphas == std::array<float, 4>{1, 1, 1, 1};
    invalidate();
}

void Quad::setVertexColor(int corner, Color color) {
    if (corner < 0 || corner > 3) return;
    _colors[size_t(corner)] = color;
    _plain = false;
    invalidate();
}

// Leaves the quad non-plain even if the value is 1 again; only setColor() checks for a return to
// the simple case.
void Quad::setVertexAlpha(int corner, float alpha) {
    if (corner < 0 || corner > 3) return;
    _alphas[size_t(corner)] = alpha;
    _plain = false;
    invalidate();
}

void Quad::resize(float width, float height) {
    _width = width;
    _height = height;
    invalidate();
}

// Opacity is interpolated between the corners, so four opaque corners mean that no point inside is
// translucent.
bool Quad::fillsBounds() const {
    return std::all_of(_alphas.begin(), _alphas.end(), [](float alpha) { return alpha >= 1; });
}

void Quad::paint(Painter& painter) {
    static Texture& white = *Texture::white();
    if (_plain) return painter.picture(white, {0, 0, _width, _height}, _colors[0]);
    Painter::Vertex corners[4];
    // Bit 0 of the index selects the right side and bit 1 the bottom, which matches the order of
    // Quad::Corner: 2 is {0, _height}, the bottom left.
    for (size_t i = 0; i < 4; ++i) {
        corners[i] = {{i & 1 ? _width : 0, i & 2 ? _height : 0}, {0.5f, 0.5f}, _colors[i], _alphas[i]};
    }
    painter.quad(white, corners);
}

const Class& Quad::staticType() {
    static const Class type = [] {
        Class quad("scene.display.Quad", &DisplayObject::staticType());
        quad.property<&Quad::color, &Quad::setColor>("color");
        return quad;
    }();
    return type;
}

// --- Image

Image::Image(Ref<Texture> texture) { setTexture(std::move(texture)); }

// Setting the same texture again returns early and so keeps a size given by resize(). A different
// one resets the size, to 0 by 0 for null, unless a grid is set: then the picture keeps its size
// and only its content changes.
void Image::setTexture(Ref<Texture> texture) {
    if (_texture == texture) return;
    _texture = std::move(texture);
    if (!_grid) {
        _width = _texture ? _texture->width() : 0;
        _height = _texture ? _texture->height() : 0;
    }
    invalidate();
}

void Image::setColor(Color color) {
    if (_color == color) return;
    _color = color;
    invalidate();
}

void Image::setSmoothing(Smoothing smoothing) {
    _smoothing = smoothing;
    invalidate();
}

// The current size stays as it is, both when a grid is set and when an empty rectangle removes it.
void Image::setGrid(const Rect& stretching, float edgeScale) {
    _grid = stretching.empty() ? nullptr : std::make_unique<Grid>(stretching, edgeScale);
    invalidate();
}

void Image::resize(float width, float height) {
    _width = width;
    _height = height;
    invalidate();
}

// Divides by the scale, so that the scaled picture gets the requested width: with scaleX -2 and
// value 100, _width becomes 50. The absolute value keeps a mirrored picture's size positive, and a
// scale of 0 goes to the base class because it can't be divided by.
void Image::setWidth(float value) {
    if (!_grid || scaleX() == 0) return DisplayObject::setWidth(value);
    resize(value / std::fabs(scaleX()), _height);
}

void Image::setHeight(float value) {
    if (!_grid || scaleY() == 0) return DisplayObject::setHeight(value);
    resize(_width, value / std::fabs(scaleY()));
}

void Image::paint(Painter& painter) {
    if (!_texture) return;
    if (_grid) return paintGrid(painter);
    painter.picture(*_texture, {0, 0, _width, _height}, _color, 1, _smoothing);
}

void Image::paintGrid(Painter& painter) {
    // positions of the cuts in the texture, and in the stretched picture
    struct Cuts {
        // Example: a texture 100 wide with a grid from 20 to 80, shown 300 wide at scale 1, gives
        // from = 0, 20, 80, 100 and to = 0, 20, 280, 300. Shown 30 wide, the edges' 40 units don't
        // fit, so scale becomes 0.75, to is 0, 15, 15, 30 and the middle vanishes.
        float from[4], to[4];
        Cuts(float start, float length, float natural, float size, float scale) {
            // Clamping the end first and then the start against it keeps the cuts in ascending
            // order, even if the grid reaches beyond the texture.
            float end = std::clamp(start + length, 0.f, natural);
            start = std::clamp(start, 0.f, end);
            float edges = start + natural - end;
            // if the picture is smaller than its edges, shrink them
            if (edges * scale > size && edges > 0) scale = size / edges;
            std::copy_n(std::array{0.f, start, end, natural}.begin(), 4, from);
            std::copy_n(std::array{0.f, start * scale, size - (natural - end) * scale, size}.begin(), 4, to);
        }
    };
    const Rect& grid = _grid->stretching;
    Cuts x(grid.x, grid.width, _texture->width(), _width, _grid->edgeScale),
        y(grid.y, grid.height, _texture->height(), _height, _grid->edgeScale);

    std::array<Painter::Piece, 9> pieces;
    size_t count = 0;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            Rect cell{x.from[column], y.from[row], x.from[column + 1] - x.from[column],
                      y.from[row + 1] - y.from[row]};
            // Only the part of the cell within placed() is drawn. Skipping empty parts also keeps
            // cells without width or height away from the divisions below.
            Rect shown = cell.intersected(_texture->placed());
            if (shown.empty()) continue;
            float scaleX = (x.to[column + 1] - x.to[column]) / cell.width;
            float scaleY = (y.to[row + 1] - y.to[row]) / cell.height;
            // The visible part keeps its relative position in the stretched cell. If a cell from
            // 20 to 80 is stretched to 20 to 280 and its visible part starts at 50, the piece
            // starts at 20 + 30 * 260 / 60 = 150.
            pieces[count++] = {{x.to[column] + (shown.x - cell.x) * scaleX,
                                y.to[row] + (shown.y - cell.y) * scaleY, shown.width * scaleX,
                                shown.height * scaleY},
                               _texture->sourceOf(shown)};
        }
    }
    painter.pieces(*_texture, {pieces.data(), count}, _color, 1, _smoothing);
}

const Class& Image::staticType() {
    static const Class type = [] {
        Class image("scene.display.Image", &DisplayObject::staticType());
        image.property<&Image::texture, &Image::setTexture>("texture")
            .property<&Image::color, &Image::setColor>("color");
        image.property({
            .name = "smoothing",
            .get = [](const Object& object) -> Value {
                // Indexed by the enum's value, so the names must stay in the order of Smoothing.
                constexpr const char* names[] = {"none", "bilinear", "trilinear"};
                return names[int(static_cast<const Image&>(object).smoothing())];
            },
            .set =
                [](Object& object, const Value& value) {
                    // Any text other than "none" and "trilinear" selects bilinear.
                    static_cast<Image&>(object).setSmoothing(value.text() == "none" ? Smoothing::none
                                                             : value.text() == "trilinear"
                                                                 ? Smoothing::trilinear
                                                                 : Smoothing::bilinear);
                },
        });
        image.property({
            .name = "scale9Grid",
            .set =
                [](Object& object, const Value& value) {
                    auto part = [&](const char* key) { return float(value.get<double>(key)); };
                    static_cast<Image&>(object).setGrid({part("x"), part("y"), part("width"), part("height")},
                                                        float(value.get<double>("scale", 1)));
                },
        });
        return image;
    }();
    return type;
}

// --- Shape

/// A filled convex outline.
struct Shape::Fan {
    std::vector<Point> points;
    Color color;
    float alpha;
    bool upright; ///< an upright rectangle, which needs no smoothed edges
};

// Constructor and destructor are defined here because the header only declares Fan, and the vector
// needs the complete type to destroy its elements.
Shape::Shape() = default;
Shape::~Shape() = default;

// Outlines with fewer than three points are dropped before they can affect the bounds. The outline
// must be convex, which isn't checked: covers() and the triangles in paint() rely on it.
void Shape::add(std::vector<Point> outline, Color color, float alpha, bool upright) {
    if (outline.size() < 3) return;
    auto [left, right] =
        std::minmax_element(outline.begin(), outline.end(), [](Point a, Point b) { return a.x < b.x; });
    auto [top, bottom] =
        std::minmax_element(outline.begin(), outline.end(), [](Point a, Point b) { return a.y < b.y; });
    _bounds = _bounds.united({left->x, top->y, right->x - left->x, bottom->y - top->y});
    // give all outlines the same direction, so that "outside" is always on the same side
    float turn = 0;
    // Sums up twice the signed area. The square (0,0), (1,0), (1,1), (0,1) gives 2, which is
    // clockwise on the screen as y points down; the opposite order gives -2 and is reversed.
    for (size_t i = 0; i < outline.size(); ++i) {
        Point a = outline[i], b = outline[(i + 1) % outline.size()];
        turn += a.x * b.y - b.x * a.y;
    }
    if (turn < 0) std::reverse(outline.begin(), outline.end());
    _fans.push_back({std::move(outline), color, alpha, upright});
    invalidate();
}

void Shape::clear() {
    _fans.clear();
    _bounds = {};
    invalidate();
}

void Shape::rectangle(const Rect& area, Color color, float alpha) {
    if (area.empty()) return;
    add({{area.x, area.y}, {area.right(), area.y}, {area.right(), area.bottom()}, {area.x, area.bottom()}},
        color, alpha, true);
}

void Shape::ellipse(const Rect& area, Color color, float alpha) {
    if (area.empty()) return;
    Point center = area.center();
    // The number of corners grows with the square root of the longer side: 40 for 100 units, at
    // least 16, and 128 from 1024 units on. It is fixed here, so scaling the object later adds no
    // corners.
    int corners = std::clamp(int(4 * std::sqrt(std::max(area.width, area.height))), 16, 128);
    std::vector<Point> outline;
    for (int i = 0; i < corners; ++i) {
        float angle = float(i) * 6.2831853f / float(corners);
        outline.push_back(
            {center.x + std::cos(angle) * area.width / 2, center.y + std::sin(angle) * area.height / 2});
    }
    add(std::move(outline), color, alpha);
}

void Shape::circle(Point center, float radius, Color color, float alpha) {
    ellipse({center.x - radius, center.y - radius, radius * 2, radius * 2}, color, alpha);
}

void Shape::polygon(std::vector<Point> points, Color color, float alpha) {
    add(std::move(points), color, alpha);
}

void Shape::line(const std::vector<Point>& points, float thickness, Color color, float alpha) {
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        Point a = points[i], b = points[i + 1], along = b - a;
        float length = along.length();
        // A repeated point has no direction, and its length of 0 would be a divisor below.
        if (length == 0) continue;
        // The perpendicular, half the thickness long. From (0,0) to (10,0) with thickness 4 it is
        // (0,2), so the strip reaches from y = -2 to y = 2.
        Point side = Point{-along.y, along.x} * (thickness / 2 / length);
        add({a + side, b + side, b - side, a - side}, color, alpha);
        // round joints
        if (i > 0 && thickness > 2) circle(a, thickness / 2, color, alpha);
    }
}

// A point is inside a fan if it lies on the inner side of every edge or on the edge itself.
// Opacity doesn't matter, so fully transparent outlines count too.
bool Shape::covers(Point local) const {
    return std::any_of(_fans.begin(), _fans.end(), [&](const Fan& fan) {
        for (size_t i = 0; i < fan.points.size(); ++i) {
            Point a = fan.points[i], b = fan.points[(i + 1) % fan.points.size()];
            if ((b.x - a.x) * (local.y - a.y) - (b.y - a.y) * (local.x - a.x) < 0) return false;
        }
        return true;
    });
}

bool Shape::fillsBounds() const { return _fans.size() == 1 && _fans[0].upright && _fans[0].alpha >= 1; }

void Shape::paint(Painter& painter) {
    static Texture& white = *Texture::white();
    constexpr Point middle{0.5f, 0.5f};
    // The size of a screen pixel in the shape's own units. With 0, inner and outer corners
    // coincide and the edges become hard.
    float pixel = painter.pixelsPerUnit() > 0 ? 1 / painter.pixelsPerUnit() : 0;
    std::vector<Painter::Vertex> vertices;
    std::vector<uint16_t> indices;
    for (const Fan& fan : _fans) {
        // Smoothed outlines need two vertices per corner, so the limit keeps the indices below
        // 20000, within 16 bits.
        auto count = uint16_t(std::min(fan.points.size(), size_t(10000)));
        vertices.clear();
        indices.clear();
        auto triangle = [&](int a, int b, int c) {
            for (int corner : {a, b, c}) indices.push_back(uint16_t(corner));
        };
        if (fan.upright) {
            for (Point point : fan.points) vertices.push_back({point, middle, fan.color, fan.alpha});
        } else {
            // the edge fades within one pixel: each corner exists twice, half a pixel inside and half a pixel
            // outside
            for (size_t i = 0; i < count; ++i) {
                Point before = fan.points[(i + count - 1) % count], here = fan.points[i],
                      after = fan.points[(i + 1) % count];
                auto outward = [](Point from, Point to) {
                    Point along = to - from;
                    float length = along.length();
                    return length > 0 ? Point{along.y / length, -along.x / length} : Point{};
                };
                Point first = outward(before, here), second = outward(here, after), out = first + second;
                // Dividing the sum of both normals by this value puts the corner half a pixel from
                // both edges: at a right angle it is 1, and the offset is half a pixel along each
                // normal. It approaches 0 at very sharp corners, where the lower limit of 0.3
                // prevents long spikes.
                float reach = 1 + first.x * second.x + first.y * second.y;
                out = out * (pixel / 2 / std::max(reach, 0.3f));
                vertices.push_back({here - out, middle, fan.color, fan.alpha});
                vertices.push_back({here + out, middle, fan.color, 0});
            }
        }
        int step = fan.upright ? 1 : 2;
        // Fills the inside from corner 0. Smoothed outlines have their inner vertices at even
        // indices, hence the step of 2: four corners give the triangles 0, 2, 4 and 0, 4, 6.
        for (int i = 1; i + 1 < count; ++i) triangle(0, i * step, (i + 1) * step);
        // Joins the inner and outer vertices of each edge with two triangles, across which the
        // opacity falls to 0. The last edge wraps around to the first corner.
        for (int i = 0; i < count && !fan.upright; ++i) {
            int next = (i + 1) % count;
            triangle(i * 2, i * 2 + 1, next * 2);
            triangle(next * 2, i * 2 + 1, next * 2 + 1);
        }
        painter.triangles(white, vertices, indices);
    }
}

const Class& Shape::staticType() {
    static const Class type("scene.display.Shape", &DisplayObject::staticType());
    return type;
}

}
