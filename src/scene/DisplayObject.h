#pragma once
#include "base/Class.h"
#include "base/Event.h"
#include "scene/Geometry.h"
#include "scene/SceneEvents.h"

#include <memory>
#include <string>

namespace dunmire {

class Filter;
class Painter;
class PixelMaskSprite;
class Sprite;
class Sprite3D;
class Stage;

/// How an object's pixels blend with those below; layouts name them "normal", "add", "multiply", "screen",
/// "erase", "overlay", "none". An object with mode normal takes the mode of its container.
enum class BlendMode : uint8_t { normal, add, multiply, screen, erase, overlay, none };

/// Base of everything on the stage: position, transformation, opacity.
///
/// The parent holds its children; removing a child returns a Ref, so that the caller can keep it. dispose()
/// ends the object and its children, their listeners and tweens, even if a Ref remains; a second call does
/// nothing.
class DisplayObject : public EventDispatcher {
public:
    ~DisplayObject() override;
    virtual void dispose();
    bool disposed() const { return _disposed; }

    // --- place, in the parent's space
    float x() const { return _x; }
    float y() const { return _y; }
    float scaleX() const { return _scaleX; }
    float scaleY() const { return _scaleY; }
    float scale() const { return _scaleX; }
    float rotation() const { return _rotation; } ///< radians, from -pi to pi
    float skewX() const { return _skewX; }
    float skewY() const { return _skewY; }
    /// The point of the own space that lies at x, y; rotation and scale keep it in place
    float pivotX() const { return _pivotX; }
    float pivotY() const { return _pivotY; }
    virtual float width() const; ///< width of the bounds in the parent's space; setWidth() changes the scale
    virtual float height() const;

    void setX(float value) { place(_x, value); }
    void setY(float value) { place(_y, value); }
    void setScaleX(float value) { place(_scaleX, value); }
    void setScaleY(float value) { place(_scaleY, value); }
    void setScale(float value) {
        setScaleX(value);
        setScaleY(value);
    }
    void setRotation(float value) { place(_rotation, normalAngle(value)); }
    void setSkewX(float value) { place(_skewX, value); }
    void setSkewY(float value) { place(_skewY, value); }
    void setPivotX(float value) { place(_pivotX, value); }
    void setPivotY(float value) { place(_pivotY, value); }
    virtual void setWidth(float value);
    virtual void setHeight(float value);
    void setPosition(float x, float y) {
        setX(x);
        setY(y);
    }
    void setPosition(Point p) { setPosition(p.x, p.y); }
    void setPivot(float x, float y) {
        setPivotX(x);
        setPivotY(y);
    }
    /// Sets the pivot to a point of the own bounds: 0 is left or top, 0.5 the middle, 1 right or bottom.
    virtual void alignPivot(float horizontal = 0.5f, float vertical = 0.5f);

    // --- looks
    float alpha() const { return _alpha; }
    bool visible() const { return _visible; }
    bool touchable() const { return _touchable; } ///< if false, its children can't be touched either
    bool useHandCursor() const { return _useHandCursor; }
    BlendMode blendMode() const { return _blendMode; }
    Filter* filter() const;
    DisplayObject* mask() const;
    bool maskInverted() const;

    void setAlpha(float value);
    void setVisible(bool value);
    void setTouchable(bool value) { _touchable = value; }
    void setUseHandCursor(bool value) { _useHandCursor = value; }
    void setBlendMode(BlendMode mode);
    /// Several objects can share one filter.
    void setFilter(Ref<Filter> filter);
    /// Shows the object only where the mask has opaque pixels. A mask without a parent moves with this object;
    /// a mask in the tree stays in its place there, and is not drawn itself.
    void setMask(Ref<DisplayObject> mask);
    void setMaskInverted(bool value);

    // --- tree
    const std::string& name() const;
    void setName(std::string name);
    Sprite* parent() const;
    Stage* stage() const;                             ///< null if the object is not in a stage's tree
    const DisplayObject& root() const;                ///< the topmost ancestor, or the object itself
    bool contains(const DisplayObject* object) const; ///< true for itself and all its descendants
    /// Removes the object and returns the parent's reference; null without a parent.
    Ref<DisplayObject> removeFromParent();

    // --- spaces; a null `space` is that of the topmost ancestor
    virtual Rect ownBounds() const = 0;
    /// The area that painting may cover: letters reach over their box, glows over their object.
    virtual Rect paintedBounds() const { return ownBounds(); }
    /// The own bounds, transformed by a matrix.
    virtual Rect boundsThrough(const Matrix& matrix) const { return matrix.apply(ownBounds()); }
    Rect bounds(const DisplayObject* space) const;
    const Matrix& matrix() const { ///< matrix from the own space to the parent's
        if (_state & MATRIX_OLD) updateMatrix();
        return _matrix;
    }
    Matrix matrixTo(const DisplayObject* space) const;
    Point localToGlobal(Point local) const;
    Point globalToLocal(Point global) const;

    /// The deepest touchable object at a point of the own space, or null.
    virtual DisplayObject* hitTest(Point local);
    /// True if the object has pixels at a point of the own space, touchable or not.
    virtual bool covers(Point local) const { return ownBounds().contains(local); }
    /// True if the object fills its own bounds without gaps. As a mask it then only narrows the clip, which is
    /// fast.
    virtual bool fillsBounds() const { return false; }

    /// Draws the object, once a frame. The painter already has its transformation and opacity.
    virtual void paint(Painter& painter) = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    DisplayObject();
    EventDispatcher* bubbleParent() const override;
    /// Marks the object and its ancestors as changed, so that kept pictures of them are drawn again. Every
    /// setter that changes what paint() draws or the object's size must call it.
    void invalidate() {
        _state |= PICTURE_OLD | BOUNDS_OLD;
        invalidateAbove();
    }
    /// False if the object is hidden, not touchable, or cut off by a mask at this point.
    bool reachable(Point local) const;

private:
    friend class Painter;
    friend class PixelMaskSprite;
    friend class Sprite;
    friend class Sprite3D;
    friend class Stage;
    struct Extras; ///< filter, mask and kept pictures; allocated only for the few objects that have any

    enum State : uint8_t {
        MATRIX_OLD = 1,
        PICTURE_OLD = 2, ///< the object or a descendant has changed since it was last painted
        BOUNDS_OLD = 4,  ///< the bounds that a container has stored are out of date
        SPECIAL = 8,     ///< painting needs the slow way of Painter::special
        CONTAINER = 16,
        STAGE = 32,
        MASKING = 64, ///< the object is a mask, so it is not painted in its own place
        TURNED = 128  ///< a Sprite3D that is moved or turned out of the stage's plane
    };

    void place(float& field, float value) {
        if (field == value) return;
        field = value;
        _state |= MATRIX_OLD;
        invalidateAbove();
    }
    /// Marks the ancestors as changed. If the parent is marked, its ancestors are too, and nothing is left to
    /// do.
    void invalidateAbove() {
        constexpr uint8_t both = PICTURE_OLD | BOUNDS_OLD;
        if ((_state & MASKING) || (_parent && (_parent->_state & both) != both)) spreadUp();
    }
    void spreadUp();
    void updateMatrix() const;
    Matrix newMatrix() const;
    Extras& extras();
    /// Stores a mask in `place` (mask or pixelMask). A mask is not painted in its own place, and a change of it
    /// counts as a change of this object.
    void exchangeMask(Ref<DisplayObject>& place, Ref<DisplayObject> mask);
    void dropMasks();
    bool shownBy(const DisplayObject* mask, bool inverted, Point local) const;
    void updateSpecial();

    // members for painting and moving lie together, so that ten thousand objects pass through the cache quickly
    DisplayObject* _parent = nullptr; ///< always a Sprite
    mutable uint8_t _state = MATRIX_OLD | PICTURE_OLD | BOUNDS_OLD;
    bool _visible = true, _touchable = true, _useHandCursor = false, _disposed = false;
    BlendMode _blendMode = BlendMode::normal;
    float _alpha = 1;
    mutable Matrix _matrix;
    float _x = 0, _y = 0, _rotation = 0, _scaleX = 1, _scaleY = 1, _pivotX = 0, _pivotY = 0, _skewX = 0,
          _skewY = 0;
    std::unique_ptr<Extras> _extras;
    std::unique_ptr<std::string> _name;
};

}
