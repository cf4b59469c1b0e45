#pragma once
#include "base/Class.h"
#include "scene/Geometry.h"
#include "scene/Texture.h"

#include <array>
#include <utility>

namespace dunmire {

class Painter;

/// Changes the picture of the objects that have it. Its fields can be tweened while it is shown; one filter
/// may serve many objects. The drawn result is kept until the filter or what is under it changes.
class Filter : public Object {
public:
    /// Makes what is shown out of what was drawn, alpha multiplied in; both cover the padded bounds. The
    /// painter asks again only when the picture or the filter has changed. Canvases and shaders come from the
    /// painter.
    virtual Ref<Texture> apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const;
    /// Whether the result lies under the object, which is then drawn as sharp as without a filter.
    virtual bool under() const { return false; }
    /// Raised by every change, so that kept pictures are known to be old.
    unsigned version() const { return _version; }
    float resolution() const { return _resolution; } ///< below 1 it is drawn coarser
    void setResolution(float value);
    /// How far the result reaches over the edges of the picture, in units of the stage.
    virtual Rect padded(const Rect& bounds) const { return bounds; }
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    template <typename T>
    void change(T& field, T value) {
        if (std::exchange(field, value) == value) return;
        ++_version;
        ++_changes;
    }

private:
    friend class Painter;
    unsigned _version = 1;
    static inline unsigned _changes = 0; ///< of all filters: a kept picture may hold others in it
    float _resolution = 1;
};

/// A blur of 1 is a soft edge that one can just see, 20 one of about fifty units. All measures are units of the
/// stage, whatever the size of the object.
class BlurFilter : public Filter {
public:
    explicit BlurFilter(float x = 1, float y = 1) : _x(x), _y(y) {}
    float blurX() const { return _x; }
    float blurY() const { return _y; }
    void setBlurX(float value) { change(_x, value); }
    void setBlurY(float value) { change(_y, value); }
    float blur() const { return _x; }
    void setBlur(float value) {
        setBlurX(value);
        setBlurY(value);
    }
    Ref<Texture> apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const override;
    Rect padded(const Rect& bounds) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    float _x, _y;
};

/// A soft edge in one colour, under the picture.
class GlowFilter : public Filter {
public:
    explicit GlowFilter(Color color = 0xFFFF00, float alpha = 1, float blur = 1, float resolution = 0.5f);
    Color color() const { return _color; }
    float alpha() const { return _alpha; } ///< above 1 it gets stronger
    float blur() const { return _blur; }
    void setColor(Color value) { change(_color, value); }
    void setAlpha(float value) { change(_alpha, value); }
    void setBlur(float value) { change(_blur, value); }
    Ref<Texture> apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const override;
    bool under() const override { return true; }
    Rect padded(const Rect& bounds) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    virtual Point offset() const { return {}; } ///< of the glow from the picture

private:
    Color _color;
    float _alpha, _blur;
};

/// A glow that lies to one side.
class DropShadowFilter : public GlowFilter {
public:
    explicit DropShadowFilter(float distance = 4, float angle = 0.785f, Color color = 0, float alpha = 0.5f,
                              float blur = 1, float resolution = 0.5f);
    float distance() const { return _distance; }
    float angle() const { return _angle; } ///< 0 is to the right, then clockwise
    void setDistance(float value) { change(_distance, value); }
    void setAngle(float value) { change(_angle, value); }
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Point offset() const override;

private:
    float _distance, _angle;
};

/// Adjustments add up in the order of the calls, until reset().
class ColorMatrixFilter : public Filter {
public:
    using Values = std::array<float, 20>; ///< four rows of r, g, b, a and an offset of 0 to 255
    const Values& matrix() const { return _matrix; }
    void setMatrix(const Values& matrix) { change(_matrix, matrix); }
    /// First what there is, then this one.
    void concat(const Values& matrix);
    void reset();
    void invert();
    void adjustBrightness(float value); ///< -1 to 1, as are the next three
    void adjustContrast(float value);
    void adjustSaturation(float value);
    void adjustHue(float value);
    /// Gives the picture the shades of one colour.
    void tint(Color color, float amount = 1);
    Ref<Texture> apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    static constexpr Values UNCHANGED{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};
    Values _matrix = UNCHANGED;
};

}
