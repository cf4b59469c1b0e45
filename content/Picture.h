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

/// 0xRRGGBB with an opacity.
struct Paint {
    uint32_t color;
    double alpha = 1;
};

/// From top to bottom.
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

/// How the pack writes: titles in a brush script, everything else in one clear bold face.
struct Lettering {
    double size = 24;
    Gradient fill = 0xFFFFFF;
    Paint outline = {0, 0};
    double outlineWidth = 0;
    bool title = false;
    const char* face = nullptr; ///< another font than those two
    double align = 0.5;   ///< 0 left, 1 right
    bool fromPen = false; ///< starts where a pen would, as the letters of a font must
    double shadow = 0;    ///< opacity of a soft shadow below
};

/// A picture to paint on. Everything the player sees is made of these few strokes, which gives the whole pack
/// one look: night purple, gold rims, light from above.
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
    /// A soft round light, full in the middle.
    void light(double x, double y, double radius, Paint paint);
    void polygon(const std::vector<std::pair<double, double>>& points, const Gradient& gradient);
    void line(const std::vector<std::pair<double, double>>& points, double thickness, Paint paint);
    void star(double x, double y, double radius, int points, double inner, const Gradient& gradient);
    /// The light that falls on the upper half of something made of glass.
    void gloss(const Box& box, double radius, double alpha = 0.35);
    void emoji(std::string_view emoji, const Box& box);
    void text(std::string_view text, const Box& box, const Lettering& lettering);
    double textWidth(std::string_view text, const Lettering& lettering) const;
    /// Another picture, stretched into the box.
    void picture(const Picture& other, const Box& box, double alpha = 1);
    /// What the function paints gets a soft shadow below it.
    void withShadow(double blur, double distance, double alpha, const std::function<void(Picture&)>& paint);

    Picture blurred(double radius) const;
    /// Only the shape, in one colour.
    Picture silhouette(Paint paint) const;
    Picture scaled(int width, int height) const;
    Picture turned(double degrees) const; ///< about its middle, within its size

    std::string png() const;
    std::string jpeg(int quality = 88) const;
    /// Premultiplied BGRA, row after row.
    uint32_t* pixels() const;
    void painted(); ///< after pixels were written by hand
    cairo_t* cairo() const { return _cairo; }

private:
    void outline(const Box& box, double radius) const;
    void source(const Gradient& gradient, double top, double bottom) const;
    int _width, _height;
    cairo_surface_t* _surface;
    cairo_t* _cairo;
};

/// A deep and a light shade of a colour, for rims and gradients.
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
