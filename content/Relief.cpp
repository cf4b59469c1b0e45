/*
 * Shades height maps into lit surfaces and uses that to turn flat shapes into wood, stone, gold,
 * iron or cloth. `madeOf` looks up a material, blurs the shape's opacity into a rounded edge, and
 * passes `carve` a function that returns height, colour and shine for each point. `carve` samples
 * this function first and then derives light from height differences between neighbours.
 */
#include "content/Relief.h"

#include "content/noise.h"

#include <cairo.h>

#include <stdexcept>
#include <string>
#include <vector>

namespace dunmire::content {

// The function receives pixel centres in picture coordinates and sets `cover`; where it leaves 0,
// the pixel stays untouched. The box is cut to whole numbers and must lie inside the picture,
// since pixels are addressed without a bounds check.
void carve(Picture& picture, const Box& box,
           const std::function<Surface(double x, double y, double& cover)>& at) {
    const int left = int(box.x), top = int(box.y), width = int(box.width), height = int(box.height);
    struct Point {
        Surface is;
        double cover = 0;
    };
    // One extra column and row give the last pixels a neighbour to compare with, so the function
    // is also called just beyond the box.
    std::vector<Point> points(size_t(width + 1) * size_t(height + 1));
    auto point = [&](int x, int y) -> Point& { return points[size_t(y) * size_t(width + 1) + size_t(x)]; };
    for (int y = 0; y <= height; ++y)
        for (int x = 0; x <= width; ++x) point(x, y).is = at(left + x + 0.5, top + y + 0.5, point(x, y).cover);
    uint32_t* pixels = picture.pixels();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Point& here = point(x, y);
            if (here.cover <= 0) continue;
            auto slope = [&](const Point& next) {
                // The limit of 3 tames abrupt steps in height. A neighbour without cover counts as
                // one unit lower, which gives the shape a visible rim.
                return next.cover > 0 ? std::clamp(here.is.height - next.is.height, -3.0, 3.0) : 1.0;
            };
            const double dx = slope(point(x + 1, y)), dy = slope(point(x, y + 1));
            const double length = std::sqrt(dx * dx + dy * dy + 1);
            // brightness by the angle between surface and light
            const double light = (-0.32 * -dx - 0.62 * -dy + 0.72) / length;
            const double spark = std::pow(std::clamp((-0.2 * -dx - 0.45 * -dy + 0.87) / length, 0.0, 1.0), 22);
            // A flat point has light 0.72 and so brightness of about 0.9. Full glow replaces the
            // shading with 1, the plain colour.
            const double bright = std::lerp(0.22 + 0.95 * std::max(0.0, light), 1.0, here.is.glow);
            uint32_t& pixel = pixels[y * picture.width() + x + left + top * picture.width()];
            uint32_t mixture = 0;
            const double cover = std::min(1.0, here.cover);
            for (int shift : {0, 8, 16}) {
                // The reflection adds the same amount to each channel, so it tends to white.
                const double own = double(here.is.color >> shift & 255) * bright + 200 * here.is.shine * spark;
                const double below = double(pixel >> shift & 255);
                // Clamping keeps a bright channel from carrying into the next one. Pixels are
                // premultiplied, so weighting by cover is all the blending needed.
                mixture |= uint32_t(std::clamp(own, 0.0, 255.0) * cover + below * (1 - cover)) << shift;
            }
            // Half cover on a transparent pixel gives 127.
            const double alpha = 255 * cover + double(pixel >> 24) * (1 - cover);
            pixel = uint32_t(alpha) << 24 | mixture;
        }
    }
    cairo_surface_mark_dirty(cairo_get_target(picture.cairo()));
}

namespace {

/// Grain of a material: height and brightness at a point.
struct Grain {
    double height, bright;
};
struct Texture {
    const char* name;
    Grain (*at)(double x, double y);
    double edge;  ///< height of the rounded edge
    double shine; ///< strength of reflections
};
constexpr Texture TEXTURES[] = {{"wood",
                                 [](double x, double y) -> Grain {
                                     // The noise changes about 22 times faster across than along,
                                     // which makes vertical streaks; the inner noise bends them.
                                     const double grain = noise(x / 3.2 + 3 * noise(x / 22, y / 60), y / 70);
                                     return {0.9 * grain, 0.85 + 0.3 * grain};
                                 },
                                 8, 0.16},
                                {"stone",
                                 [](double x, double y) -> Grain {
                                     // Cracks follow the lines where the coarse noise passes 0.5;
                                     // `open` lowers and darkens the stone there.
                                     const double pits = rough(x / 9, y / 9),
                                                  crack = std::abs(rough(x / 95 + 3, y / 95) - 0.5);
                                     const double open = step(0.008, 0.002, crack);
                                     return {2.6 * pits - 1.5 * open, (0.8 + 0.35 * pits) * (1 - 0.35 * open)};
                                 },
                                 10, 0.05},
                                {"gold",
                                 [](double x, double y) -> Grain {
                                     const double dents = noise(x / 17, y / 17);
                                     return {2 * dents, 0.9 + 0.16 * dents};
                                 },
                                 11, 0.75},
                                {"iron",
                                 [](double x, double y) -> Grain {
                                     const double rust = rough(x / 13, y / 13);
                                     return {0.9 * rust, 0.85 + 0.25 * rust};
                                 },
                                 8, 0.25},
                                {"cloth",
                                 [](double x, double y) -> Grain {
                                     // The folds repeat about every 53 pixels across, shifted by
                                     // noise so that they do not run straight.
                                     const double fold =
                                         0.5 + 0.5 * std::sin(x / 8.5 + 2.2 * noise(x / 60, y / 150));
                                     return {6 * fold, 0.72 + 0.34 * fold};
                                 },
                                 3, 0.02}};

}

Picture madeOf(std::string_view material, const Picture& shape) {
    // The comparison is by content, as `material` is a string_view.
    const auto* texture = std::ranges::find(TEXTURES, material, &Texture::name);
    if (texture == std::end(TEXTURES)) throw std::runtime_error("unknown material: " + std::string(material));
    const int width = shape.width(), height = shape.height();
    const uint32_t* own = shape.pixels();
    // a shape that the picture's edge cuts off goes on behind it, so it isn't rounded there
    constexpr int MARGIN = 12;
    // The margin of 12 equals three blur passes of 4, so the transparency outside it cannot reach
    // the picture itself.
    Picture around(width + 2 * MARGIN, height + 2 * MARGIN);
    for (int y = 0; y < around.height(); ++y)
        for (int x = 0; x < around.width(); ++x)
            around.pixels()[y * around.width() + x] =
                own[std::clamp(y - MARGIN, 0, height - 1) * width + std::clamp(x - MARGIN, 0, width - 1)];
    const Picture edge = around.blurred(4);
    const uint32_t* near = edge.pixels();
    Picture picture(width, height);
    carve(picture, picture.all(), [&](double x, double y, double& cover) -> Surface {
        // `carve` also samples one column and row past the end, which repeat the last ones here.
        const int column = std::min(int(x), width - 1), row = std::min(int(y), height - 1);
        const int at = row * width + column, behind = (row + MARGIN) * around.width() + column + MARGIN;
        const uint32_t alpha = own[at] >> 24;
        cover = alpha / 255.0;
        // Leaves the pixel untouched, and avoids dividing by zero opacity below.
        if (!alpha) return {};
        const Grain grain = texture->at(x, y);
        uint32_t color = 0;
        // Undoes the premultiplication, since `carve` applies the cover again: a channel of 64 at
        // opacity 128 is 127.5, and with brightness 1 becomes 142.
        for (const int shift : {16, 8, 0})
            color = color << 8 |
                    uint32_t(std::min(255.0, (own[at] >> shift & 255) * 255.0 / alpha * grain.bright * 1.12));
        // The blurred opacity falls toward the outline, so the height does too and `carve` sees a
        // slope there.
        return {.height = grain.height + texture->edge * (near[behind] >> 24) / 255.0,
                .color = color,
                .shine = texture->shine};
    });
    return picture;
}

}
