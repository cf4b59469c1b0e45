#pragma once
#include "content/Picture.h"

#include <cmath>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// A colour of light or of a surface; lights can be added.
using Rgb = float __attribute__((vector_size(16)));
Rgb rgb(uint32_t color);
uint32_t seen(Rgb color);
inline Rgb blend(Rgb a, Rgb b, double share) { return a + (b - a) * float(share); }

/// A point in metres: x to the right, y up from the floor, z away from the viewer.
struct Point3 {
    double x, y, z;
};

/// Time, weather and light of a place.
struct Air {
    enum Time { DAY, DUSK, NIGHT };
    enum Weather { CLEAR, CLOUDS, FOG, RAIN, SNOW };
    Time time = NIGHT;
    Weather weather = CLEAR;
    uint32_t sky = 0, ground = 0, glow = 0;
    bool moon = true;
    int seed = 0; ///< start value for random details, so that equal kinds of places differ
};

enum class Side { FLOOR, CEILING, LEFT, RIGHT, BACK, POST, SLOPE };

/// A point on a surface: distance along the wall and height; on floors distance to the right and away; on a
/// slope distance to the right and up the slope.
struct Where {
    Side side;
    double u, v;
    Point3 at;
    int post = 0;
};

struct Matter {
    Rgb color{};
    double height = 0; ///< relief in metres, which the light makes visible
    double glow = 0;   ///< light that the surface emits
    bool open = false; ///< a hole through which the background is seen
};

/// A room of these measures in metres. Infinite measures give open land up to the horizon.
struct Room {
    double left = 1e9, right = 1e9, back = 1e9, ceiling = 1e9;
    struct Post {
        double x, z, radius;
    };
    std::vector<Post> posts = {};
    double bore = 0; ///< radius of a round tunnel around the viewer; 0: a rectangular room
    /// Ground that rises away from the viewer, between two distances and up to `half` to each side: a hill, or
    /// stairs.
    struct Slope {
        double from = 0, to = 0, rise = 0, half = 1e9;
        double height(double z) const { return rise * (z - from); }
    } slope = {};
};

/// Paints a scene in perspective: surfaces and objects at their distance, with the scene's light. The view is
/// 1280 x 720; a larger picture shows more of the place around it.
class Stage {
public:
    Stage(int width, int height, const Air& air);

    struct Lamp {
        Point3 at;
        Rgb color;
        double reach = 4;
    };
    std::vector<Lamp> lamps;
    Rgb ambient;       ///< light from everywhere
    Rgb haze;          ///< colour that distant objects fade into
    double sight = 40; ///< distance in metres at which objects have nearly faded

    /// Paints the room's visible surfaces and the sky. The function returns the material at a point.
    template <typename Made>
    void build(const Room& room, const Made& made);

    /// Adds light over the whole picture. The function gets the position as fractions of width and height.
    template <typename Light>
    void shine(const Light& light) {
        for (int row = 0; row < _picture.height(); ++row)
            for (int column = 0; column < _picture.width(); ++column)
                set(column, row, at(column, row) + light((column + 0.5) / _width, (row + 0.5) / _height));
        finished();
    }

    /// Colour grading: cool shadows, warm lights and a darker upper edge, so that a scene does not consist of
    /// one colour.
    void grade();

    /// Puts an upright object into the scene: a flat picture, or whatever the function paints into a square.
    /// Paint distant objects first.
    void stand(const Picture& flat, const Point3& foot, double height, double ownLight = 0);
    void emoji(std::string_view icon, const Point3& foot, double height, double ownLight = 0);
    void glow(const Point3& at, double radius, Paint paint);

    double x(const Point3& at) const { return _width * 0.5 + at.x / at.z * FOCAL; }
    double y(const Point3& at) const { return _horizon - (at.y - EYE) / at.z * FOCAL; }
    double size(double metres, double z) const { return metres / z * FOCAL; }
    double horizon() const { return _horizon; }
    Picture& picture() { return _picture; }
    const Air& air() const { return _air; }

    static constexpr double EYE = 1.7;

private:
    Rgb skyAt(double x, double y) const; ///< colour of the sky in a direction
    Rgb lightAt(const Point3& at, const Point3& normal) const;
    double clearness(double z) const { return std::exp(-std::max(0.0, z - NEAR) / sight); }
    static constexpr double NEAR = 5; ///< distance in metres from which haze begins
    Rgb at(int x, int y) const { return rgb(_pixels[y * _picture.width() + x]); }
    void set(int x, int y, Rgb color);
    void finished();
    Air _air;
    Picture _picture;
    double _width, _height, _horizon;
    static constexpr double FOCAL = 640; ///< distance of the picture from the eye, in pixels
    double _bodyX, _bodyY; ///< direction of sun or moon
    uint32_t* _pixels;
};

template <typename Made>
void Stage::build(const Room& room, const Made& made) {
    const int width = _picture.width(), height = _picture.height();
    std::vector<float> above(size_t(width), 0.f); // heights of the previous row of pixels
    std::vector<Side> aboveSide(size_t(width), Side::BACK);
    for (int row = 0; row < height; ++row) {
        const double dy = (_horizon - row - 0.5) / FOCAL;
        float before = 0;
        Side beforeSide = Side::BACK;
        for (int column = 0; column < width; ++column) {
            const double dx = (column + 0.5 - _width / 2) / FOCAL;
            double from = 0;
            Rgb color{};
            for (int depth = 0;; ++depth) {
                Where hit{.side = Side::BACK, .u = 0, .v = 0, .at = {0, 0, 1e9}};
                Point3 normal{0, 0, -1};
                auto meet = [&](double z, Side side, const Point3& facing) {
                    if (z <= from || z >= hit.at.z) return;
                    hit.side = side;
                    hit.at.z = z;
                    normal = facing;
                };
                if (room.bore > 0) {
                    const double steep = std::hypot(dx, dy);
                    meet(room.bore / std::max(steep, 1e-6), Side::LEFT, {-dx / steep, -dy / steep, 0});
                } else {
                    meet(dx < 0 ? -room.left / dx : room.right / std::max(dx, 1e-9),
                         dx < 0 ? Side::LEFT : Side::RIGHT, {dx < 0 ? 1.0 : -1.0, 0, 0});
                    if (dy > 0) meet((room.ceiling - EYE) / dy, Side::CEILING, {0, -1, 0});
                }
                if (dy < 0) meet(-EYE / dy, Side::FLOOR, {0, 1, 0});
                if (const auto& hill = room.slope; dy < hill.rise) {
                    const double z = (EYE + hill.rise * hill.from) / (hill.rise - dy);
                    const double steep = std::hypot(hill.rise, 1);
                    if (z > hill.from && z < hill.to && std::abs(z * dx) < hill.half)
                        meet(z, Side::SLOPE, {0, 1 / steep, -hill.rise / steep});
                }
                meet(room.back, Side::BACK, {0, 0, -1});
                for (size_t i = 0; i < room.posts.size(); ++i) {
                    const auto& post = room.posts[i];
                    const double a = dx * dx + 1, b = dx * post.x + post.z;
                    const double root =
                        b * b - a * (post.x * post.x + post.z * post.z - post.radius * post.radius);
                    if (root <= 0) continue;
                    const double z = (b - std::sqrt(root)) / a;
                    const Point3 out{(z * dx - post.x) / post.radius, 0, (z - post.z) / post.radius};
                    const double nearest = hit.at.z;
                    meet(z, Side::POST, out);
                    if (hit.at.z < nearest) {
                        hit.post = int(i);
                        hit.u = std::atan2(out.x, -out.z) * post.radius;
                    }
                }
                if (hit.at.z > 1e6 || depth > 12) {
                    color = skyAt(dx, dy);
                    before = 0;
                    break;
                }
                hit.at.x = hit.at.z * dx;
                hit.at.y = EYE + hit.at.z * dy;
                switch (hit.side) {
                case Side::FLOOR:
                case Side::CEILING: hit.u = hit.at.x, hit.v = hit.at.z; break;
                case Side::BACK: hit.u = hit.at.x, hit.v = hit.at.y; break;
                case Side::POST: hit.v = hit.at.y; break;
                case Side::SLOPE:
                    hit.u = hit.at.x;
                    hit.v = (hit.at.z - room.slope.from) * std::hypot(room.slope.rise, 1);
                    break;
                default: hit.u = hit.at.z, hit.v = hit.at.y;
                }
                if (room.bore > 0 && hit.side == Side::LEFT) hit.v = std::atan2(dx, dy) * room.bore;
                const Matter matter = made(hit);
                if (matter.open) {
                    from = hit.at.z;
                    continue;
                }
                // slopes toward the light are brighter
                const double metre = FOCAL / hit.at.z;
                const float rise = float(matter.height);
                double relief = 0;
                if (beforeSide == hit.side) relief += 0.5 * double(rise - before) * metre;
                if (aboveSide[size_t(column)] == hit.side)
                    relief += double(rise - above[size_t(column)]) * metre;
                before = rise;
                beforeSide = hit.side;
                above[size_t(column)] = rise;
                aboveSide[size_t(column)] = hit.side;
                const Rgb lit = lightAt(hit.at, normal) * float(1 + std::clamp(relief, -0.65, 1.2));
                color = matter.color * blend(lit, Rgb{1, 1, 1, 1}, matter.glow);
                color = blend(haze, color, clearness(hit.at.z));
                break;
            }
            set(column, row, color);
        }
    }
    finished();
}

}
