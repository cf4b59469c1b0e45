#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

typedef struct _cairo cairo_t;
typedef struct _cairo_surface cairo_surface_t;

namespace dunmire::content {

/// A colour, 0xRRGGBB, with opacity.
struct Paint {
    uint32_t color;
    double alpha = 1;
};

/// A vertical gradient from top to bottom.
struct Gradient {
    Paint top, bottom;
    Gradient(Paint both) : top(both), bottom(both) {}
    Gradient(uint32_t both) : Gradient(Paint{both}) {}
    Gradient(Paint top, Paint bottom) : top(top), bottom(bottom) {}
    Gradient(uint32_t top, uint32_t bottom) : top{top}, bottom{bottom} {}
};

struct Box {
    double x, y, width, height;
    Box inset(double by) const { return {x + by, y + by, width - 2 * by, height - 2 * by}; }
};

/// Style of a text. Titles have a script font, all other texts a bold sans-serif font.
struct Lettering {
    double size = 24;
    Gradient fill = 0xFFFFFF;
    Paint outline = {0, 0};
    double outlineWidth = 0;
    bool title = false;
    const char* face = nullptr; ///< name of another font
    double align = 0.5;         ///< 0 left, 1 right
    bool fromPen = false;       ///< starts at the pen's position, as letters of a bitmap font must
    double shadow = 0;          ///< opacity of the soft shadow
};

/// A picture to paint on. All pictures of the pack are made with these functions, which gives them one
/// style: purple night, golden edges, light from above.
class Picture {
public:
    Picture(int width, int height);
    ~Picture();
    Picture(Picture&&) noexcept;
    Picture& operator=(Picture&&) noexcept;

    int width() const { return _width; }
    int height() const { return _height; }
    Box all() const { return {0, 0, double(_width), double(_height)}; }

    void fill(const Gradient& gradient);
    void panel(const Box& box, double radius, const Gradient& gradient);
    void frame(const Box& box, double radius, double thickness, const Gradient& gradient);
    void ellipse(const Box& box, const Gradient& gradient);
    /// A round light that fades toward its edge.
    void light(double x, double y, double radius, Paint paint);
    void polygon(const std::vector<std::pair<double, double>>& points, const Gradient& gradient);
    void line(const std::vector<std::pair<double, double>>& points, double thickness, Paint paint);
    void star(double x, double y, double radius, int points, double inner, const Gradient& gradient);
    /// A reflection on the upper half of a glass surface.
    void gloss(const Box& box, double radius, double alpha = 0.35);
    void emoji(std::string_view emoji, const Box& box);
    void text(std::string_view text, const Box& box, const Lettering& lettering);
    double textWidth(std::string_view text, const Lettering& lettering) const;
    /// Paints another picture, stretched into the box.
    void picture(const Picture& other, const Box& box, double alpha = 1);
    /// Adds a soft shadow below everything that the function paints.
    void withShadow(double blur, double distance, double alpha, const std::function<void(Picture&)>& paint);

    Picture blurred(double radius) const;
    /// The picture's shape in one colour.
    Picture silhouette(Paint paint) const;
    Picture turned(double degrees) const; ///< turned around its centre; the size stays

    std::string png() const;
    std::string jpeg(int quality = 88) const;
    /// The pixels as premultiplied BGRA, row by row. Call painted() after changing them.
    uint32_t* pixels() const;
    void painted(); ///< must be called after a change of pixels()
    cairo_t* cairo() const { return _cairo; }

private:
    void outline(const Box& box, double radius) const;
    void source(const Gradient& gradient, double top, double bottom) const;
    int _width, _height;
    cairo_surface_t* _surface;
    cairo_t* _cairo;
};

/// A colour between two others: `share` 0 gives a, 1 gives b.
uint32_t mixed(uint32_t a, uint32_t b, double share);
uint32_t darker(uint32_t color, double by);
uint32_t lighter(uint32_t color, double by);

namespace house {
inline constexpr uint32_t NIGHT = 0x150726, PURPLE = 0x3A1766, VIOLET = 0x7A3CC2, GOLD = 0xFFD25A,
                          GREEN = 0x36B24A, RED = 0xD8333F;
inline Gradient gold() { return {0xFFF0B0, 0xC98217}; }
inline Gradient night() { return {0x2E1152, 0x10051F}; }
}

}
