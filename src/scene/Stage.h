#pragma once
#include "scene/Sprite.h"

#include <map>

namespace dunmire {

/// The root of what is shown: a design size, and where on the window it lies.
/// Dispatches "enterFrame" each frame, "resize" when the window changes, and hears all touches and keys.
class Stage : public Sprite {
public:
    Stage(float width, float height);

    float stageWidth() const { return _stageWidth; }
    float stageHeight() const { return _stageHeight; }
    void setStageSize(float width, float height);
    /// The rectangle of the window, in pixels, onto which the design size is scaled.
    const Rect& viewPort() const { return _viewPort; }
    void setViewPort(const Rect& viewPort);
    float pixelsPerUnit() const { return _stageWidth > 0 ? _viewPort.width / _stageWidth : 1; }
    Matrix view() const; ///< from the stage to pixels of the window
    Color color() const { return _color; }
    void setColor(Color color);
    /// Where the eye stands over 3D sprites, as an offset from the middle of the stage.
    Point projectionOffset() const { return _projectionOffset; }
    void setProjectionOffset(Point offset);

    /// A finger or the mouse at a stage position. Also how a test or the automatic player touches:
    /// `began` finds the object under it, later phases stay with that object.
    void touch(TouchEvent::Touch touch);
    /// The mouse has left the window, or the system has taken a finger away: it touches nothing any more.
    void cancelTouch(int pointer);
    /// Down and up again at the middle of an object, if it can be touched there.
    bool tap(DisplayObject& object);
    Point lastTouch() const { return _lastTouch; }
    /// What is under the mouse, or null.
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
        Point missed; ///< the finger is so far beside it
    };
    std::map<int, Touched> _touched; ///< what each finger went down on
    WeakRef<DisplayObject> _hovered;
};

}
