/*
 * Paints shapes, lettering and emoji onto in-memory images with Cairo and Pango, and derives
 * blurred, one-coloured, turned or PNG-encoded results from them. Panels, frames, ellipses,
 * polygons and lines build a path, let `source` set a vertical gradient as the current pattern,
 * then fill or stroke. Shadows are painted on a temporary picture of the same size, blurred, and
 * laid below the real drawing with `picture`. The Cairo context keeps its state between calls, so
 * code that changes the matrix puts it back. Code that writes through `pixels` bypasses Cairo and
 * has to mark the surface dirty before Cairo uses it again.
 */
#include "content/Picture.h"

#include "content/Figures.h"

#include <cairo.h>
#include <pango/pangocairo.h>

#include <cmath>
#include <numbers>

namespace dunmire::content {

namespace {

// Angles are in radians and y grows downward, so -TAU / 4 points up and positive angles run
// clockwise.
constexpr double TAU = 2 * std::numbers::pi;

// Cairo takes channels from 0 to 1: 0xFFD25A becomes about 1, 0.82 and 0.35.
double red(uint32_t color) { return ((color >> 16) & 255) / 255.0; }
double green(uint32_t color) { return ((color >> 8) & 255) / 255.0; }
double blue(uint32_t color) { return (color & 255) / 255.0; }

// Owns one Pango layout and releases it in the destructor. A copy would release the same layout
// twice, so `lettered` returns a temporary that is constructed directly in the caller's variable.
struct Layout {
    PangoLayout* layout;
    Layout(cairo_t* cairo, std::string_view text, const char* family, double size, bool bold) {
        layout = pango_cairo_create_layout(cairo);
        PangoFontDescription* font = pango_font_description_new();
        pango_font_description_set_family(font, family);
        // An absolute size is in pixels rather than points, in units of 1 / PANGO_SCALE.
        pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
        if (bold) pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
        if (std::string_view(family) == "Lobster Two")
            pango_font_description_set_style(font, PANGO_STYLE_ITALIC);
        pango_layout_set_font_description(layout, font);
        // The layout keeps its own copy of the description, so this one can go at once.
        pango_font_description_free(font);
        // The length is passed because a string_view need not end with a zero byte.
        pango_layout_set_text(layout, text.data(), int(text.size()));
        pango_layout_set_alignment(layout, PANGO_ALIGN_CENTER);
    }
    ~Layout() { g_object_unref(layout); }
    // The bounds of the pixels actually drawn, relative to the layout's origin. They can start
    // away from 0, which is why callers subtract `ink.x` and `ink.y`.
    PangoRectangle ink() const {
        PangoRectangle ink;
        pango_layout_get_pixel_extents(layout, &ink, nullptr);
        return ink;
    }
    // The bounds by advance and line height, including spaces and the room above and below the
    // letters.
    PangoRectangle logical() const {
        PangoRectangle logical;
        pango_layout_get_pixel_extents(layout, nullptr, &logical);
        return logical;
    }
};

Layout lettered(cairo_t* cairo, std::string_view text, const Lettering& lettering) {
    const char* usual = lettering.title ? "Lobster Two" : "League Spartan";
    return Layout(cairo, text, lettering.face ? lettering.face : usual, lettering.size, true);
}

}

// Mixes each channel by itself and rounds it: black and white at 0.5 give 127.5, hence 0x808080.
// The share must stay within 0 to 1, because a channel that leaves 0 to 255 would spill into its
// neighbours. Bits above the lowest 24 are dropped.
uint32_t mixed(uint32_t a, uint32_t b, double share) {
    auto channel = [&](int shift) {
        double from = (a >> shift) & 255, to = (b >> shift) & 255;
        return uint32_t(std::lround(from + (to - from) * share)) << shift;
    };
    return channel(16) | channel(8) | channel(0);
}
uint32_t darker(uint32_t color, double by) { return mixed(color, 0x000000, by); }
uint32_t lighter(uint32_t color, double by) { return mixed(color, 0xFFFFFF, by); }

Picture::Picture(int width, int height)
    : _width(width), _height(height), _surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)),
      _cairo(cairo_create(_surface)) {
    // Round joins and caps stay set for the life of the context, so every later stroke has them
    // unless a caller changes them.
    cairo_set_line_join(_cairo, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(_cairo, CAIRO_LINE_CAP_ROUND);
}

Picture::~Picture() {
    // Both pointers are null after the picture has been moved from.
    if (_cairo) cairo_destroy(_cairo);
    if (_surface) cairo_surface_destroy(_surface);
}

Picture::Picture(Picture&& other) noexcept
    : _width(other._width), _height(other._height), _surface(std::exchange(other._surface, nullptr)),
      _cairo(std::exchange(other._cairo, nullptr)) {}

// Swapping hands the old surface and context to `other`, whose destructor releases them.
Picture& Picture::operator=(Picture&& other) noexcept {
    std::swap(_width, other._width);
    std::swap(_height, other._height);
    std::swap(_surface, other._surface);
    std::swap(_cairo, other._cairo);
    return *this;
}

// Sets the gradient between two heights of the current coordinate system. Beyond them Cairo
// continues the end colours, so a plain colour may be given any range, such as 0 to 1.
void Picture::source(const Gradient& gradient, double top, double bottom) const {
    cairo_pattern_t* pattern = cairo_pattern_create_linear(0, top, 0, bottom);
    auto stop = [&](double at, Paint paint) {
        cairo_pattern_add_color_stop_rgba(pattern, at, red(paint.color), green(paint.color), blue(paint.color),
                                          paint.alpha);
    };
    stop(0, gradient.top);
    stop(1, gradient.bottom);
    cairo_set_source(_cairo, pattern);
    // The context holds its own reference to the pattern.
    cairo_pattern_destroy(pattern);
}

void Picture::outline(const Box& box, double radius) const {
    // A radius over half the shorter side would make the arcs overlap: 20 in a box 24 wide becomes
    // 12.
    double r = std::min({radius, box.width / 2, box.height / 2});
    // Without a new sub-path, Cairo would join the first arc to any point left over from earlier
    // drawing. The arcs then run clockwise from the top right corner, and Cairo adds the straight
    // sides between them.
    cairo_new_sub_path(_cairo);
    cairo_arc(_cairo, box.x + box.width - r, box.y + r, r, -TAU / 4, 0);
    cairo_arc(_cairo, box.x + box.width - r, box.y + box.height - r, r, 0, TAU / 4);
    cairo_arc(_cairo, box.x + r, box.y + box.height - r, r, TAU / 4, TAU / 2);
    cairo_arc(_cairo, box.x + r, box.y + r, r, TAU / 2, TAU * 3 / 4);
    cairo_close_path(_cairo);
}

void Picture::fill(const Gradient& gradient) { panel(all(), 0, gradient); }

void Picture::panel(const Box& box, double radius, const Gradient& gradient) {
    outline(box, radius);
    source(gradient, box.y, box.y + box.height);
    cairo_fill(_cairo);
}

void Picture::frame(const Box& box, double radius, double thickness, const Gradient& gradient) {
    // A stroke lies half on each side of its path, so the path moves inward by half the thickness
    // and the outer edge meets the box. With thickness 4, a 100 by 100 box gets a path of 96 by
    // 96, and radius 10 becomes 8.
    outline(box.inset(thickness / 2), std::max(0.0, radius - thickness / 2));
    source(gradient, box.y, box.y + box.height);
    cairo_set_line_width(_cairo, thickness);
    cairo_stroke(_cairo);
}

void Picture::ellipse(const Box& box, const Gradient& gradient) {
    cairo_save(_cairo);
    cairo_translate(_cairo, box.x + box.width / 2, box.y + box.height / 2);
    cairo_scale(_cairo, box.width / 2, box.height / 2);
    cairo_arc(_cairo, 0, 0, 1, 0, TAU);
    // Cairo transforms points as they are added, so the unit circle is already an ellipse here.
    // Restoring the matrix before `source` keeps the gradient in picture coordinates.
    cairo_restore(_cairo);
    source(gradient, box.y, box.y + box.height);
    cairo_fill(_cairo);
}

void Picture::light(double x, double y, double radius, Paint paint) {
    cairo_pattern_t* pattern = cairo_pattern_create_radial(x, y, 0, x, y, radius);
    // The light falls faster than a straight line: at 0.3 of the radius 62% of the opacity is
    // left, at 0.6 only 22%.
    for (auto [at, share] : {std::pair{0.0, 1.0}, {0.3, 0.62}, {0.6, 0.22}, {1.0, 0.0}}) {
        cairo_pattern_add_color_stop_rgba(pattern, at, red(paint.color), green(paint.color), blue(paint.color),
                                          paint.alpha * share);
    }
    cairo_set_source(_cairo, pattern);
    cairo_arc(_cairo, x, y, radius, 0, TAU);
    cairo_fill(_cairo);
    cairo_pattern_destroy(pattern);
}

void Picture::polygon(const std::vector<std::pair<double, double>>& points, const Gradient& gradient) {
    // Starts beyond any usable coordinate, so that the gradient ends up spanning exactly the
    // highest and lowest corner.
    double top = 1e9, bottom = -1e9;
    for (auto [x, y] : points) {
        cairo_line_to(_cairo, x, y);
        top = std::min(top, y);
        bottom = std::max(bottom, y);
    }
    cairo_close_path(_cairo);
    source(gradient, top, bottom);
    cairo_fill(_cairo);
}

void Picture::line(const std::vector<std::pair<double, double>>& points, double thickness, Paint paint) {
    cairo_new_path(_cairo); // drawing text leaves a current point, which the next path must not start from
    for (auto [x, y] : points) cairo_line_to(_cairo, x, y);
    source(paint, 0, 1);
    cairo_set_line_width(_cairo, thickness);
    cairo_stroke(_cairo);
}

void Picture::star(double x, double y, double radius, int points, double inner, const Gradient& gradient) {
    std::vector<std::pair<double, double>> corners;
    for (int i = 0; i < points * 2; ++i) {
        // Even corners lie on the full radius, odd ones on `inner` times it, starting at the top.
        // Five points give ten corners, 36 degrees apart.
        double r = i % 2 ? radius * inner : radius, angle = TAU * i / (points * 2) - TAU / 4;
        corners.emplace_back(x + r * std::cos(angle), y + r * std::sin(angle));
    }
    polygon(corners, gradient);
}

void Picture::gloss(const Box& box, double radius, double alpha) {
    // For a box of 200 by 100, the upper part is 48 high, and the inset of 4 leaves a reflection
    // of 192 by 40.
    Box upper{box.x, box.y, box.width, box.height * 0.48};
    panel(upper.inset(std::min(box.width, box.height) * 0.04), radius * 0.85,
          Gradient(Paint{0xFFFFFF, alpha}, Paint{0xFFFFFF, alpha * 0.12}));
}

void Picture::emoji(std::string_view emoji, const Box& box) {
    // A drawn figure takes precedence over the font. It keeps its proportions and is centred: 100
    // by 200 in a box of 100 by 100 becomes 50 by 100, moved right by 25.
    if (const std::optional<Picture> figure = figures::find(emoji)) {
        const double scale = std::min(box.width / figure->_width, box.height / figure->_height);
        const double width = figure->_width * scale, height = figure->_height * scale;
        return picture(*figure,
                       {box.x + (box.width - width) / 2, box.y + (box.height - height) / 2, width, height});
    }
    Layout layout(_cairo, emoji, "Noto Color Emoji", 100, false);
    PangoRectangle ink = layout.ink();
    // Nothing visible would be drawn, and the scale below would divide by zero.
    if (ink.width <= 0 || ink.height <= 0) return;
    // the font's clown lacks the top of its head, so the picture is moved down
    const double missing = emoji == "🤡" ? ink.height * 0.03 : 0;
    const double height = ink.height + missing;
    double scale = std::min(box.width / ink.width, box.height / height);
    cairo_save(_cairo);
    cairo_translate(_cairo, box.x + (box.width - ink.width * scale) / 2,
                    box.y + (box.height - height * scale) / 2);
    cairo_scale(_cairo, scale, scale);
    // The white ellipse lies behind the glyph and reaches up into the added strip. Its numbers are
    // in unscaled glyph units, because the matrix is already set.
    if (missing > 0) ellipse({ink.width * 0.02, 0, ink.width * 0.95, height}, Paint{0xFFFFFF});
    // Cancels the ink's offset, so that the drawn pixels start at the left edge and just below the
    // added strip.
    cairo_move_to(_cairo, -ink.x, missing - ink.y);
    pango_cairo_show_layout(_cairo, layout.layout);
    cairo_restore(_cairo);
}

// Measures at the full size asked for, whereas `text` may shrink the same lettering to fit its
// box.
double Picture::textWidth(std::string_view text, const Lettering& lettering) const {
    return lettered(_cairo, text, lettering).logical().width;
}

void Picture::text(std::string_view text, const Box& box, const Lettering& lettering) {
    Lettering fitted = lettering;
    PangoRectangle size = lettered(_cairo, text, fitted).logical();
    // Text is shrunk but never enlarged: 200 pixels wide in a box of 100 halves the size. The line
    // height may exceed the box by 30%, since it includes empty room around the letters. The
    // maximum with 1 keeps empty text from dividing by zero.
    double fit =
        std::min({1.0, box.width / std::max(1, size.width), box.height * 1.3 / std::max(1, size.height)});
    fitted.size *= fit;
    Layout layout = lettered(_cairo, text, fitted);
    PangoRectangle ink = layout.ink();
    // centre by the height of a digit, so that commas and descenders do not move the text
    PangoRectangle digit = lettered(_cairo, "0", fitted).ink();
    // The ink, not the advance, is aligned: 0 puts its left edge on the box's, 1 its right edge.
    // Letters that start from the pen keep their own side bearing instead.
    double x = lettering.fromPen ? box.x : box.x + (box.width - ink.width) * lettering.align - ink.x;
    double y = box.y + (box.height - digit.height) / 2 - digit.y;

    auto trace = [&](Picture& on, double dy) {
        cairo_move_to(on._cairo, x, y + dy);
        pango_cairo_layout_path(on._cairo, layout.layout);
    };
    if (lettering.shadow > 0) {
        // As large as this picture, so the same x and y apply. The shadow includes the outline,
        // hence the stroke that preserves its path for the fill.
        Picture below(_width, _height);
        trace(below, fitted.size * 0.07);
        below.source(Paint{0x000000, lettering.shadow}, 0, 1);
        cairo_set_line_width(below._cairo, lettering.outlineWidth * 2);
        cairo_stroke_preserve(below._cairo);
        cairo_fill(below._cairo);
        picture(below.blurred(fitted.size * 0.05), all());
    }
    if (lettering.outlineWidth > 0) {
        trace(*this, 0);
        source(lettering.outline, 0, 1);
        // Only the outer half of the stroke stays visible, because the fill is painted over the
        // inner half. Twice the width therefore shows the width asked for.
        cairo_set_line_width(_cairo, lettering.outlineWidth * 2);
        cairo_stroke(_cairo);
    }
    trace(*this, 0);
    // The gradient spans a digit's height, so separate texts of one size are shaded alike whatever
    // letters they hold.
    source(lettering.fill, y + digit.y, y + digit.y + digit.height);
    cairo_fill(_cairo);
}

void Picture::picture(const Picture& other, const Box& box, double alpha) {
    cairo_save(_cairo);
    cairo_translate(_cairo, box.x, box.y);
    cairo_scale(_cairo, box.width / other._width, box.height / other._height);
    cairo_set_source_surface(_cairo, other._surface, 0, 0);
    // The filter belongs to the current source pattern, so it can only be set after the surface
    // has become the source.
    cairo_pattern_set_filter(cairo_get_source(_cairo), CAIRO_FILTER_GOOD);
    cairo_paint_with_alpha(_cairo, alpha);
    cairo_restore(_cairo);
}

void Picture::withShadow(double blur, double distance, double alpha,
                         const std::function<void(Picture&)>& paint) {
    // The function has to paint on the layer it is given. The layer has this picture's size, so
    // coordinates are the same, and its shadow is taken from everything painted there together.
    Picture layer(_width, _height);
    paint(layer);
    picture(layer.silhouette({0x000000, alpha}).blurred(blur), {0, distance, double(_width), double(_height)});
    picture(layer, all());
}

// Runs a sliding average over rows and columns three times. Pixels beyond the picture count as
// transparent, so an opaque picture fades at its borders. The blur spreads up to three times the
// rounded radius; a radius that rounds to 0 gives a plain copy.
Picture Picture::blurred(double radius) const {
    Picture result(_width, _height);
    int reach = int(std::lround(radius));
    std::copy_n(pixels(), size_t(_width) * size_t(_height), result.pixels());
    if (reach < 1) return result;
    cairo_surface_flush(_surface);
    // three box blurs approximate a Gaussian blur; the vector sums the four channels at once
    using Colours = float __attribute__((vector_size(16)));
    auto colours = [](uint32_t pixel) {
        return Colours{float(pixel & 255), float(pixel >> 8 & 255), float(pixel >> 16 & 255),
                       float(pixel >> 24)};
    };
    const float share = 1 / float(2 * reach + 1);
    std::vector<Colours> line;
    // Averages `lines` lines of `count` pixels; `step` leads to the next pixel in a line and
    // `stride` to the next line. Each line is copied first, so results written back do not enter
    // later sums.
    auto pass = [&](int count, int lines, int step, int stride) {
        line.resize(size_t(count));
        for (int l = 0; l < lines; ++l) {
            uint32_t* at = result.pixels() + l * stride;
            for (int i = 0; i < count; ++i) line[size_t(i)] = colours(at[i * step]);
            Colours sum{};
            for (int i = 0; i <= std::min(reach, count - 1); ++i) sum += line[size_t(i)];
            for (int i = 0; i < count; ++i) {
                // The small addition keeps float error from truncating an even area, such as
                // 254.99998 to 254.
                const Colours mean = sum * share + 0.001f;
                at[i * step] = uint32_t(mean[0]) | uint32_t(mean[1]) << 8 | uint32_t(mean[2]) << 16 |
                               uint32_t(mean[3]) << 24;
                // Moves the window on by one: the next pixel enters and the leftmost leaves, so
                // the cost does not depend on the radius.
                if (i + reach + 1 < count) sum += line[size_t(i + reach + 1)];
                if (i - reach >= 0) sum -= line[size_t(i - reach)];
            }
        }
    };
    for (int i = 0; i < 3; ++i) {
        pass(_width, _height, 1, _width);
        pass(_height, _width, _width, 1);
    }
    cairo_surface_mark_dirty(result._surface);
    return result;
}

Picture Picture::silhouette(Paint paint) const {
    Picture result(_width, _height);
    result.source(paint, 0, 1);
    // Uses only this picture's opacity as a mask, multiplied by the paint's own.
    cairo_mask_surface(result._cairo, _surface, 0, 0);
    return result;
}

Picture Picture::turned(double degrees) const {
    Picture result(_width, _height);
    // Cairo applies the last transformation first: centre to origin, turn, then back. Corners that
    // leave the picture are cut off.
    cairo_translate(result._cairo, _width / 2.0, _height / 2.0);
    cairo_rotate(result._cairo, degrees * TAU / 360);
    cairo_translate(result._cairo, -_width / 2.0, -_height / 2.0);
    result.picture(*this, all());
    // Later painting on the result must not be turned as well.
    cairo_identity_matrix(result._cairo);
    return result;
}

// Flushing completes pending drawing before the memory is read. An ARGB32 row takes exactly four
// bytes per pixel, so the next row is `width()` elements further on.
uint32_t* Picture::pixels() const {
    cairo_surface_flush(_surface);
    return reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(_surface));
}

void Picture::painted() { cairo_surface_mark_dirty(_surface); }

std::string Picture::png() const {
    std::string out;
    cairo_surface_write_to_png_stream(
        _surface,
        [](void* closure, const unsigned char* data, unsigned length) {
            static_cast<std::string*>(closure)->append(reinterpret_cast<const char*>(data), length);
            return CAIRO_STATUS_SUCCESS;
        },
        &out);
    return out;
}

}
