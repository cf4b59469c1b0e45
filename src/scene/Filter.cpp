/*
 * Turns a drawn picture into a softened, glowing or recoloured one. Each apply() takes the picture
 * and returns either the same one, if nothing would change, or a canvas from the painter that a
 * shader pass has filled. Blur and glow share blurred(), which chains soften() passes, and their
 * padded() methods grow the bounds by the same softness() that apply() blurs with, so the two must
 * change together. The colour methods only multiply into one matrix, which a single pass applies
 * later, so their order of calls matters.
 */
#include "scene/Filter.h"

#include "scene/Painter.h"

namespace dunmire {

Ref<Texture> Filter::apply(Painter&, Ref<Texture> drawn, float) const { return drawn; }

void Filter::setResolution(float value) { change(_resolution, value); }

// The type is built once, at the first call. Subclasses pass the address of their parent's type,
// so the parent's is built before theirs.
const Class& Filter::staticType() {
    static const Class type = Class("scene.filters.Filter", nullptr)
                                  .property<&Filter::resolution, &Filter::setResolution>("resolution");
    return type;
}

// --- soft edges

namespace {

/// Converts a filter's blur to the standard deviation of a Gaussian. Values up to 1 count double, because most
/// highlights have a blur of 1 and must be visible.
float softness(float blur) {
    // 0 stays 0, which callers take as no blur; 0.5 gives 1, 1 gives 2 and 4 gives 5. The two
    // parts meet at 1 without a jump, and the result is at most 101.
    blur = std::clamp(blur, 0.f, 100.f);
    return blur + std::min(blur, 1.f);
}

constexpr float REACH = 2.5f; ///< radius of the Gaussian in standard deviations

// Empty bounds stay empty, and an axis without blur keeps its size. A standard deviation of 2 adds
// 2 * 2.5 * 1.1 + 2 = 7.5 on both sides.
Rect grown(const Rect& bounds, float x, float y) {
    if (bounds.empty()) return bounds;
    // a few pixels more, because blurring at a lower resolution reaches further
    if (x > 0) x = x * REACH * 1.1f + 2;
    if (y > 0) y = y * REACH * 1.1f + 2;
    return {bounds.x - x, bounds.y - y, bounds.width + 2 * x, bounds.height + 2 * y};
}

// The shader compares these as numbers 0, 1 and 2, so their order must stay. In fine, red holds
// whole steps of 1/255 and green the rest: an opacity of 0.5 is 127.5 steps, stored as 127/255 and
// 0.5, and read back as 127/255 + 0.5/255. Both parts can be averaged separately without spoiling
// the number.
enum Content { colors, opacity, fine }; ///< two channels hold one number, so that strong glows show no steps

/// Averages pixels along a line, in pairs on both sides of the centre.
constexpr Painter::Shader SOFT{R"(
    vec4 content(vec2 at) {
        vec4 found = texture(picture, at);
        if (values[2].z < 0.5) return found;
        return vec4(values[2].z < 1.5 ? found.a : found.r + found.g / 255.0);
    }
    vec4 shade(vec2 at) {
        vec2 along = values[0].xy * pixel;
        at -= values[2].xy * pixel;
        vec4 sum = content(at) * values[0].w;
        int pairs = int(values[0].z);
        for (int i = 0; i < pairs; ++i) {
            vec4 two = values[3 + i / 2];
            vec2 pair = i % 2 == 0 ? two.xy : two.zw; // distance, weight
            sum += (content(at + along * pair.x) + content(at - along * pair.x)) * pair.y;
        }
        if (values[2].w < 0.5) return sum;
        float opacity = clamp(sum.a, 0.0, 1.0);
        if (values[2].w > 1.5) return vec4(floor(opacity * 255.0) / 255.0, fract(opacity * 255.0), 0.0, 1.0);
        // looks like 1 + strength glows above each other, and at least two, so that thin shapes shine, too
        float strength = values[1].w;
        opacity = min(strength, 1.0) * (1.0 - pow(1.0 - opacity, 1.0 + max(strength, 1.0)));
        return vec4(values[1].rgb, 1.0) * opacity;
    }
)"};

// Settings of one shader pass. With the default direction and deviation the pass is a plain copy,
// which blurred() uses to reduce the resolution.
struct Step {
    Point along = {};
    float deviation = 0; ///< standard deviation in pixels of the source
    Point offset = {};
    Content from = colors, to = colors;
    std::array<float, 4> paint = {}; ///< colour and strength of the result, if `from` is opacity
};

// Runs one pass into a new canvas of the given size. The 32 floats are the shader's eight vectors:
// direction, number of pairs and centre weight; paint; offset, from and to; then five vectors with
// two pairs each. That is room for ten pairs, so a higher limit needs a larger array. Paint takes
// effect only if the pass writes opacity.
Ref<Texture> soften(Painter& painter, Texture& source, int width, int height, const Step& step) {
    constexpr int most = 10;
    std::array<float, 32> values{step.along.x, step.along.y, 0, 1};
    std::copy(step.paint.begin(), step.paint.end(), &values[4]);
    std::copy_n(std::array{step.offset.x, step.offset.y, float(step.from), float(step.to)}.begin(), 4,
                &values[8]);
    if (step.deviation > 0) {
        auto weight = [&](int pixel) {
            return std::exp(-0.5f * float(pixel * pixel) / (step.deviation * step.deviation));
        };
        // a sample between two pixels reads both at once
        int pairs = std::clamp(int(std::ceil(step.deviation * REACH / 2)), 1, most);
        // The centre counts 1 before scaling. Pair i stands for the pixels 2i + 1 and 2i + 2 and
        // is read at their weighted mean distance: with a deviation of 1 the weights 0.607 and
        // 0.135 give about 1.18.
        float sum = 1;
        for (int i = 0; i < pairs; ++i) {
            float near = weight(i * 2 + 1), far = weight(i * 2 + 2);
            // For a tiny deviation both weights underflow to 0, and the division below would give
            // NaN without this floor.
            float both = std::max(near + far, 1e-9f);
            values[size_t(12 + i * 2)] = (near * float(i * 2 + 1) + far * float(i * 2 + 2)) / both;
            values[size_t(13 + i * 2)] = both;
            sum += both * 2;
        }
        // Centre and pairs, which count twice, now add up to 1, so that blurring keeps the overall
        // brightness.
        for (int i = 0; i < pairs; ++i) values[size_t(13 + i * 2)] /= sum;
        values[2] = float(pairs);
        values[3] = 1 / sum;
    }
    Ref<Texture> canvas = painter.canvas(width, height);
    painter.pass(*canvas, SOFT, source, values);
    return canvas;
}

/// Blurs a picture by a standard deviation in pixels, per axis. For wide blurs it first reduces the resolution,
/// so that a few samples are enough.
Ref<Texture> blurred(Painter& painter, Ref<Texture> picture, Point deviation, Step step = {}) {
    constexpr float enough = 4;
    auto [x, y] = deviation;
    int width = int(picture->width()), height = int(picture->height());
    const Content result = step.to;
    // Passes in between keep the bare opacity; colour and glow curve belong to the last pass
    // alone, or they would be applied repeatedly.
    if (result != colors) step.to = fine;
    // The first pass uses up the offset and the original content. Later ones must not shift again,
    // and must read what the pass before wrote.
    auto next = [&] {
        picture = soften(painter, *picture, width, height, step);
        step.offset = {};
        step.from = step.to;
    };
    // Halving the size also halves the deviation in pixels: 10 becomes 5, then 2.5. The axes are
    // reduced independently, and not below about 8 pixels. The returned picture keeps the reduced
    // size.
    while ((x > enough && width > 8) || (y > enough && height > 8)) {
        if (x > enough && width > 8) {
            width = (width + 1) / 2;
            x /= 2;
        }
        if (y > enough && height > 8) {
            height = (height + 1) / 2;
            y /= 2;
        }
        next();
    }
    // A Gaussian can be split into a horizontal and a vertical pass, which takes far fewer samples
    // than a square of pixels.
    step.along = {1, 0};
    step.deviation = x;
    next();
    step.along = {0, 1};
    step.deviation = y;
    step.to = result;
    next();
    return picture;
}

}

Ref<Texture> BlurFilter::apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const {
    // A blur of 4 at two pixels per unit gives a deviation of 10 pixels.
    Point deviation = Point{softness(_x), softness(_y)} * pixelsPerUnit;
    return deviation == Point{} ? drawn : blurred(painter, drawn, deviation);
}

Rect BlurFilter::padded(const Rect& bounds) const { return grown(bounds, softness(_x), softness(_y)); }

const Class& BlurFilter::staticType() {
    static const Class type = Class("scene.filters.BlurFilter", &Filter::staticType())
                                  .property<&BlurFilter::blur, &BlurFilter::setBlur>("blur")
                                  .property<&BlurFilter::blurX, &BlurFilter::setBlurX>("blurX")
                                  .property<&BlurFilter::blurY, &BlurFilter::setBlurY>("blurY");
    return type;
}

GlowFilter::GlowFilter(Color color, float alpha, float blur, float resolution)
    : _color(color), _alpha(alpha), _blur(blur) {
    setResolution(resolution);
}

Ref<Texture> GlowFilter::apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const {
    // The result holds the glow alone, without the object. Alpha serves as strength: at 1 an
    // opacity of 0.5 becomes 1 - 0.5² = 0.75, at 3 it becomes 1 - 0.5⁴ = 0.94, and below 1 the
    // result also fades in proportion. The negated comparisons let NaN count as no glow.
    Point offset = this->offset();
    // a glow without blur and offset is hidden by the object itself
    if (!(_alpha > 0) || (!(_blur > 0) && offset == Point{})) return painter.canvas(1, 1);
    auto channel = [&](int shift) { return float(_color >> shift & 255) / 255; };
    float deviation = softness(_blur) * pixelsPerUnit;
    return blurred(painter, drawn, {deviation, deviation},
                   {.offset = offset * pixelsPerUnit,
                    .from = opacity,
                    .to = opacity,
                    .paint = {channel(16), channel(8), channel(0), _alpha}});
}

// Covers the soft area both in place and shifted, so that the object stays inside when its shadow
// lies to one side.
Rect GlowFilter::padded(const Rect& bounds) const {
    Rect soft = grown(bounds, softness(_blur), softness(_blur));
    Point offset = this->offset();
    return soft.united({soft.x + offset.x, soft.y + offset.y, soft.width, soft.height});
}

const Class& GlowFilter::staticType() {
    static const Class type = Class("scene.filters.GlowFilter", &Filter::staticType())
                                  .property<&GlowFilter::color, &GlowFilter::setColor>("color")
                                  .property<&GlowFilter::alpha, &GlowFilter::setAlpha>("alpha")
                                  .property<&GlowFilter::blur, &GlowFilter::setBlur>("blur");
    return type;
}

DropShadowFilter::DropShadowFilter(float distance, float angle, Color color, float alpha, float blur,
                                   float resolution)
    : GlowFilter(color, alpha, blur, resolution), _distance(distance), _angle(angle) {}

Point DropShadowFilter::offset() const {
    // The limit keeps the padded area from growing without bound. The angle is in radians: 0
    // points right, and a negative distance points the opposite way.
    float distance = std::clamp(_distance, -1000.f, 1000.f);
    return {std::cos(_angle) * distance, std::sin(_angle) * distance};
}

const Class& DropShadowFilter::staticType() {
    static const Class type =
        Class("scene.filters.DropShadowFilter", &GlowFilter::staticType())
            .property<&DropShadowFilter::distance, &DropShadowFilter::setDistance>("distance")
            .property<&DropShadowFilter::angle, &DropShadowFilter::setAngle>("angle");
    return type;
}

// --- colours

namespace {

// Colours come multiplied by their opacity, so they are divided first and multiplied by the new
// opacity at the end. The lower limit of 0.001 avoids dividing by zero in transparent pixels.
constexpr Painter::Shader COLORS{R"(
    vec4 shade(vec2 at) {
        vec4 found = texture(picture, at);
        found.rgb /= max(found.a, 0.001);
        vec4 mixed = vec4(dot(values[0], found), dot(values[1], found), dot(values[2], found), dot(values[3], found));
        mixed = clamp(mixed + values[4], 0.0, 1.0);
        return vec4(mixed.rgb * mixed.a, mixed.a);
    }
)"};

/// Weights of the channels in perceived brightness
constexpr float RED = 0.299f, GREEN = 0.587f, BLUE = 0.114f;

}

Ref<Texture> ColorMatrixFilter::apply(Painter& painter, Ref<Texture> drawn, float) const {
    if (_matrix == UNCHANGED) return drawn;
    std::array<float, 20> values;
    // The matrix has four rows of five, but the shader takes vectors of four, so the fifth column
    // moves to a vector of its own. It counts in steps of 0 to 255, the shader from 0 to 1.
    for (size_t row = 0; row < 4; ++row) {
        std::copy_n(&_matrix[row * 5], 4, &values[row * 4]);
        values[16 + row] = _matrix[row * 5 + 4] / 255;
    }
    Ref<Texture> canvas = painter.canvas(int(drawn->width()), int(drawn->height()));
    painter.pass(*canvas, COLORS, *drawn, values);
    return canvas;
}

// The present matrix acts first, then the new one. Brightness 0.2 followed by invert() gives an
// offset of 255 - 51 = 204; the other way round it is 306. Nothing is clamped until the shader
// runs.
void ColorMatrixFilter::concat(const Values& matrix) {
    // The product needs a separate array, because the old values are read again for later rows.
    Values both;
    for (size_t row = 0; row < 4; ++row) {
        for (size_t column = 0; column < 5; ++column) {
            float sum = column == 4 ? matrix[row * 5 + 4] : 0;
            for (size_t i = 0; i < 4; ++i) sum += matrix[row * 5 + i] * _matrix[i * 5 + column];
            both[row * 5 + column] = sum;
        }
    }
    setMatrix(both);
}

void ColorMatrixFilter::reset() { setMatrix(UNCHANGED); }

void ColorMatrixFilter::invert() {
    concat({-1, 0, 0, 0, 255, 0, -1, 0, 0, 255, 0, 0, -1, 0, 255, 0, 0, 0, 1, 0});
}

void ColorMatrixFilter::adjustBrightness(float value) {
    value *= 255;
    concat({1, 0, 0, 0, value, 0, 1, 0, 0, value, 0, 0, 1, 0, value, 0, 0, 0, 1, 0});
}

void ColorMatrixFilter::adjustContrast(float value) {
    // The offset keeps 128 in place: with a value of 1, s is 2 and o is -128. A value of -1 turns
    // everything to that grey.
    float s = value + 1, o = 128 * (1 - s);
    concat({s, 0, 0, 0, o, 0, s, 0, 0, o, 0, 0, s, 0, o, 0, 0, 0, 1, 0});
}

void ColorMatrixFilter::adjustSaturation(float value) {
    // The three weights of a row add up to 1, so greys stay as they are. At -1 only the perceived
    // brightness remains.
    float s = value + 1, r = (1 - s) * RED, g = (1 - s) * GREEN, b = (1 - s) * BLUE;
    concat({r + s, g, b, 0, 0, r, g + s, b, 0, 0, r, g, b + s, 0, 0, 0, 0, 0, 1, 0});
}

// The value counts half turns: 1 is 180 degrees, and 0 changes nothing.
void ColorMatrixFilter::adjustHue(float value) {
    // rotation about the grey axis, which keeps the brightness
    float cosine = std::cos(value * 3.14159265f), sine = std::sin(value * 3.14159265f);
    constexpr float r = 0.213f, g = 0.715f, b = 0.072f;
    // Without a turn this yields whole, the entry of the identity matrix. The sine terms of a row
    // cancel out for grey and are matched to the weights above, so neither can be changed alone.
    auto mix = [&](float base, float whole, float turned) {
        return base + cosine * (whole - base) + sine * turned;
    };
    concat({mix(r, 1, -r),
            mix(g, 0, -g),
            mix(b, 0, 1 - b),
            0,
            0, //
            mix(r, 0, 0.143f),
            mix(g, 1, 0.14f),
            mix(b, 0, -0.283f),
            0,
            0, //
            mix(r, 0, r - 1),
            mix(g, 0, g),
            mix(b, 1, b),
            0,
            0, //
            0,
            0,
            0,
            1,
            0});
}

// Blends the colour with its brightness times the tint: an amount of 0 changes nothing, while 1
// with pure red leaves the brightness in red, and green and blue at 0.
void ColorMatrixFilter::tint(Color color, float amount) {
    float rest = 1 - amount;
    auto row = [&](int shift) { return float(color >> shift & 255) / 255 * amount; };
    float r = row(16), g = row(8), b = row(0);
    concat({rest + r * RED,
            r * GREEN,
            r * BLUE,
            0,
            0, //
            g * RED,
            rest + g * GREEN,
            g * BLUE,
            0,
            0, //
            b * RED,
            b * GREEN,
            rest + b * BLUE,
            0,
            0, //
            0,
            0,
            0,
            1,
            0});
}

const Class& ColorMatrixFilter::staticType() {
    static const Class type("scene.filters.ColorMatrixFilter", &Filter::staticType());
    return type;
}

}
