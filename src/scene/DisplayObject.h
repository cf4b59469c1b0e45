#pragma once
#include "base/Class.h"
#include "base/Event.h"
#include "scene/Geometry.h"
#include "scene/SceneEvents.h"

#include <string>

namespace dunmire {

class Filter;
class Painter;
class Sprite;
class Stage;

/// How pixels meet those below them; layouts name them "normal", "add", "multiply", "screen", "erase",
/// "overlay", "none".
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

    void setX(float value);
    void setY(float value);
    void setScaleX(float value);
    void setScaleY(float value);
    void setScale(float value);
    void setRotation(float value);
    void setSkewX(float value);
    void setSkewY(float value);
    void setPivotX(float value);
    void setPivotY(float value);
    virtual void setWidth(float value);
    virtual void setHeight(float value);
    void setPosition(float x, float y);
    void setPosition(Point p) { setPosition(p.x, p.y); }
    void setPivot(float x, float y);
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
    const std::string& name() const { return _name; }
    void setName(std::string name) { _name = std::move(name); }
    Sprite* parent() const { return _parent; }
    Stage* stage() const;                             ///< null while it is not shown
    const DisplayObject& root() const;                ///< the topmost ancestor
    bool contains(const DisplayObject* object) const; ///< itself, or anything below it
    /// Hands back the parent's hold; empty without a parent.
    Ref<DisplayObject> removeFromParent();

    // --- spaces; null is the space of the topmost ancestor
    virtual Rect ownBounds() const = 0;
    Rect bounds(const DisplayObject* space) const;
    const Matrix& matrix() const; ///< from the own space to the parent's
    Matrix matrixTo(const DisplayObject* space) const;
    Point localToGlobal(Point local) const;
    Point globalToLocal(Point global) const;

    /// The deepest touchable object under a point of the own space, or null.
    virtual DisplayObject* hitTest(Point local);

    /// Draws itself, once a frame, with the painter's transformation and opacity already set.
    virtual void paint(Painter& painter) = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    DisplayObject();
    EventDispatcher* bubbleParent() const override;
    /// The picture changes: everything that keeps a drawn copy of it, up to the root, draws anew.
    void invalidate();

private:
    friend class Painter;
    friend class Sprite;
    friend class Stage;
    struct Extras; ///< filter and mask, which few objects have

    Sprite* _parent = nullptr;
    std::unique_ptr<Extras> _extras;
    std::string _name;
    mutable Matrix _matrix;
    float _x = 0, _y = 0, _scaleX = 1, _scaleY = 1, _rotation = 0, _skewX = 0, _skewY = 0, _pivotX = 0,
          _pivotY = 0, _alpha = 1;
    BlendMode _blendMode = BlendMode::normal;
    bool _visible = true, _touchable = true, _useHandCursor = false, _disposed = false;
    mutable bool _matrixChanged = false;
};

}
