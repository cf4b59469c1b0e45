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

/// How pixels meet those below them; layouts name them "normal", "add", "multiply", "screen", "erase",
/// "overlay", "none". What lies in a container with a mode of its own takes that one, unless it has another.
enum class BlendMode : uint8_t { normal, add, multiply, screen, erase, overlay, none };

/// Anything on the screen: a place in the tree, a transformation, an opacity.
///
/// Its parent holds it, and whoever keeps it while it is out of the tree. Taking it out hands it back.
/// dispose() ends it for everybody at once: listeners, tweens, children; a second call does nothing.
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
    float rotation() const { return _rotation; } ///< radians, always between -pi and pi
    float skewX() const { return _skewX; }
    float skewY() const { return _skewY; }
    float pivotX() const { return _pivotX; } ///< the own point that lies at x, y and around which it turns
    float pivotY() const { return _pivotY; }
    virtual float width() const; ///< of the bounds in the parent's space; setting it scales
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
    /// Puts the pivot in the middle of the own bounds, or at another part of them.
    virtual void alignPivot(float horizontal = 0.5f, float vertical = 0.5f);

    // --- looks
    float alpha() const { return _alpha; }
    bool visible() const { return _visible; }
    bool touchable() const { return _touchable; } ///< off also for all its children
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
    /// One filter may serve many objects.
    void setFilter(Ref<Filter> filter);
    /// Shows only what lies under the mask's pixels. A mask outside the tree moves with this object,
    /// one inside the tree stays where it is, and is not drawn itself.
    void setMask(Ref<DisplayObject> mask);
    void setMaskInverted(bool value);

    // --- tree
    const std::string& name() const;
    void setName(std::string name);
    Sprite* parent() const;
    Stage* stage() const;                             ///< null while it is not shown
    const DisplayObject& root() const;                ///< the topmost ancestor
    bool contains(const DisplayObject* object) const; ///< itself, or anything below it
    /// Hands back the parent's hold; empty without a parent.
    Ref<DisplayObject> removeFromParent();

    // --- spaces; null is the space of the topmost ancestor
    virtual Rect ownBounds() const = 0;
    /// Where the picture reaches: letters hang over the edges of their box, and glows over those of their
    /// object.
    virtual Rect paintedBounds() const { return ownBounds(); }
    /// The own bounds as they are in a space to which the matrix leads.
    virtual Rect boundsThrough(const Matrix& matrix) const { return matrix.apply(ownBounds()); }
    Rect bounds(const DisplayObject* space) const;
    const Matrix& matrix() const { ///< from the own space to the parent's
        if (_state & MATRIX_OLD) updateMatrix();
        return _matrix;
    }
    Matrix matrixTo(const DisplayObject* space) const;
    Point localToGlobal(Point local) const;
    Point globalToLocal(Point global) const;

    /// The deepest touchable object under a point of the own space, or null.
    virtual DisplayObject* hitTest(Point local);
    /// Whether the picture, touchable or not, has something at a point of the own space.
    virtual bool covers(Point local) const { return ownBounds().contains(local); }
    /// Whether it fills its own bounds without a gap; as a mask such an object costs next to nothing.
    virtual bool fillsBounds() const { return false; }

    /// Draws itself, once a frame, with the painter's transformation and opacity already set.
    virtual void paint(Painter& painter) = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    DisplayObject();
    EventDispatcher* bubbleParent() const override;
    /// The own picture changes, or its size: everything that keeps a drawn copy of it, up to the root, draws
    /// anew. Every setter that changes what paint() does must call it.
    void invalidate() {
        _state |= PICTURE_OLD | BOUNDS_OLD;
        invalidateAbove();
    }
    /// False when it is hidden, not touchable, or masked away at this point.
    bool reachable(Point local) const;

private:
    friend class Painter;
    friend class PixelMaskSprite;
    friend class Sprite;
    friend class Sprite3D;
    friend class Stage;
    struct Extras; ///< filter, mask and kept pictures, which few objects have

    enum State : uint8_t {
        MATRIX_OLD = 1,
        PICTURE_OLD = 2, ///< something in it changed since it was painted last
        BOUNDS_OLD = 4,  ///< the same for the bounds that a container remembers
        SPECIAL = 8,     ///< it cannot be painted the short way: see Painter::special
        CONTAINER = 16,
        STAGE = 32,
        MASKING = 64, ///< it is somebody's mask, so it is not painted in its own place
        TURNED = 128  ///< a Sprite3D out of the stage's plane
    };

    void place(float& field, float value) {
        if (field == value) return;
        field = value;
        _state |= MATRIX_OLD;
        invalidateAbove();
    }
    /// An ancestor that knows already has told those above it, so this mostly ends with the parent.
    void invalidateAbove() {
        constexpr uint8_t both = PICTURE_OLD | BOUNDS_OLD;
        if ((_state & MASKING) || (_parent && (_parent->_state & both) != both)) spreadUp();
    }
    void spreadUp();
    void updateMatrix() const;
    Matrix newMatrix() const;
    Extras& extras();
    /// Puts an object into a place for masks: it is not painted in its own place any more, and its changes
    /// count as changes of this object.
    void exchangeMask(Ref<DisplayObject>& place, Ref<DisplayObject> mask);
    void dropMasks();
    bool shownBy(const DisplayObject* mask, bool inverted, Point local) const;
    void updateSpecial();

    // what painting and moving need lies together, so that ten thousand of them go quickly through the cache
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
