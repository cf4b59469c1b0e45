#pragma once
#include "scene/Sprite.h"

#include <map>

namespace dunmire {

/// The root of the display tree, with a design size and its place in the window. Dispatches "enterFrame" every
/// frame and "resize" when the window changes; gets all touches and keys.
class Stage : public Sprite {
public:
    Stage(float width, float height);

    float stageWidth() const { return _stageWidth; }
    float stageHeight() const { return _stageHeight; }
    void setStageSize(float width, float height);
    /// The rectangle of the window, in pixels, that shows the stage.
    const Rect& viewPort() const { return _viewPort; }
    void setViewPort(const Rect& viewPort);
    float pixelsPerUnit() const { return _stageWidth > 0 ? _viewPort.width / _stageWidth : 1; }
    Matrix view() const; ///< matrix from the stage to the window's pixels
    Color color() const { return _color; }
    void setColor(Color color);
    /// Position of the eye for 3D sprites, as an offset from the stage's centre.
    Point projectionOffset() const { return _projectionOffset; }
    void setProjectionOffset(Point offset);

    /// A touch at a position on the stage; tests and the automatic player call this, too. `began` finds the
    /// object under the finger, and later phases go to that object.
    void touch(TouchEvent::Touch touch);
    /// Ends a pointer's touch without a tap, because the mouse left the window or the system ended the touch.
    void cancelTouch(int pointer);
    /// Presses and releases an object at its centre. False if it can't be touched there.
    bool tap(DisplayObject& object);
    Point lastTouch() const { return _lastTouch; }
    /// The object that a finger would touch there: with a near miss, the button beside it.
    DisplayObject* reach(Point finger) { return hitTest(finger + missedBy(finger)); }
    /// The object under the mouse, or null.
    DisplayObject* hovered() const { return _hovered.get(); }
    bool touched() const { return !_touched.empty(); }

    Rect ownBounds() const override { return {0, 0, _stageWidth, _stageHeight}; }
    DisplayObject* hitTest(Point local) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    Point missedBy(Point finger);
    void hover(DisplayObject* object, const TouchEvent::Touch& touch);
    void tell(DisplayObject* object, const TouchEvent::Touch& touch);

    float _stageWidth, _stageHeight;
    Rect _viewPort;
    Color _color = 0;
    Point _projectionOffset, _lastTouch;
    struct Touched {
        WeakRef<DisplayObject> object;
        Point missed; ///< distance from the finger to the object if the touch was beside it
    };
    std::map<int, Touched> _touched; ///< the object on which each finger's touch began
    WeakRef<DisplayObject> _hovered;
};

}
