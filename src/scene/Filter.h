#pragma once
#include "base/Class.h"
#include "scene/Geometry.h"
#include "scene/Texture.h"

#include <array>
#include <utility>

namespace dunmire {

class Painter;

/// Changes how an object is drawn. Several objects can share a filter, and its properties can be tweened. The
/// result is kept until the filter or the object changes.
class Filter : public Object {
public:
    /// Returns the filtered picture of what was drawn. Both have colours multiplied by alpha and cover the
    /// padded bounds. Called only if the object or the filter has changed. Take canvases and shaders from the
    /// painter.
    virtual Ref<Texture> apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const;
    /// True if the result lies under the object, which is then drawn on top without the filter.
    virtual bool under() const { return false; }
    /// Increases with every change, so that kept pictures can be recognised as outdated.
    unsigned version() const { return _version; }
    /// Pixels of the result per pixel of the screen; below 1 it is coarser and faster
    float resolution() const { return _resolution; }
    void setResolution(float value);
    /// The bounds that the result covers, in units of the stage; larger than the object's bounds if the filter
    /// reaches over its edges.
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
    /// Changes of all filters, because a kept picture may contain objects with other filters
    static inline unsigned _changes = 0;
    float _resolution = 1;
};

/// Blurs an object. A blur of 1 is a barely visible soft edge, 20 an edge about 50 units wide. Measures are
/// units of the stage, whatever the object's scale.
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

/// A soft edge in one colour, drawn under the object.
class GlowFilter : public Filter {
public:
    explicit GlowFilter(Color color = 0xFFFF00, float alpha = 1, float blur = 1, float resolution = 0.5f);
    Color color() const { return _color; }
    float alpha() const { return _alpha; } ///< values above 1 make the glow stronger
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
    virtual Point offset() const { return {}; } ///< distance of the glow from the object

private:
    Color _color;
    float _alpha, _blur;
};

/// A glow that is moved to one side.
class DropShadowFilter : public GlowFilter {
public:
    explicit DropShadowFilter(float distance = 4, float angle = 0.785f, Color color = 0, float alpha = 0.5f,
                              float blur = 1, float resolution = 0.5f);
    float distance() const { return _distance; }
    float angle() const { return _angle; } ///< radians; 0 is to the right, then clockwise
    void setDistance(float value) { change(_distance, value); }
    void setAngle(float value) { change(_angle, value); }
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Point offset() const override;

private:
    float _distance, _angle;
};

/// Changes colours by a matrix. Every call adds its adjustment to the earlier ones, until reset().
class ColorMatrixFilter : public Filter {
public:
    using Values = std::array<float, 20>; ///< four rows of r, g, b, a and an offset of 0 to 255
    const Values& matrix() const { return _matrix; }
    void setMatrix(const Values& matrix) { change(_matrix, matrix); }
    /// Applies this matrix after the present one.
    void concat(const Values& matrix);
    void reset();
    void invert();
    void adjustBrightness(float value); ///< -1 to 1, as for the next three functions
    void adjustContrast(float value);
    void adjustSaturation(float value);
    void adjustHue(float value);
    /// Replaces the colours by shades of one colour; amount is 0 to 1.
    void tint(Color color, float amount = 1);
    Ref<Texture> apply(Painter& painter, Ref<Texture> drawn, float pixelsPerUnit) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    static constexpr Values UNCHANGED{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};
    Values _matrix = UNCHANGED;
};

}
