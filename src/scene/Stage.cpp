/*
 * Turns pointer input at stage positions into touch events on display objects, and maps the
 * stage's design size to the window. `touch` searches for the object under the finger when a touch
 * begins and stores it under the pointer's number; `moved` and `ended` then go to that object
 * without another search. The stored objects and the hovered one are weak references, so each
 * method takes a strong one before it runs handlers, which may remove objects.
 */
#include "scene/Stage.h"

namespace dunmire {

Stage::Stage(float width, float height)
    : _stageWidth(width), _stageHeight(height), _viewPort{0, 0, width, height} {
    _state |= STAGE;
}

void Stage::setStageSize(float width, float height) {
    _stageWidth = width;
    _stageHeight = height;
    invalidate();
}

void Stage::setViewPort(const Rect& viewPort) {
    _viewPort = viewPort;
    invalidate();
}

void Stage::setColor(Color color) {
    _color = color;
    invalidate();
}

void Stage::setProjectionOffset(Point offset) {
    _projectionOffset = offset;
    invalidate();
}

// Scales each axis on its own, then moves by the view port's corner. A stage 480 wide in a view
// port 960 wide at x = 100 gets the factor 2, so x = 10 lands on pixel 120. A size of 0 gives the
// factor 1 instead of a division by zero.
Matrix Stage::view() const {
    float x = _stageWidth > 0 ? _viewPort.width / _stageWidth : 1;
    float y = _stageHeight > 0 ? _viewPort.height / _stageHeight : 1;
    return {x, 0, 0, y, _viewPort.x, _viewPort.y};
}

// --- touch

DisplayObject* Stage::hitTest(Point local) {
    if (!visible() || !touchable()) return nullptr;
    if (auto* hit = Sprite::hitTest(local)) return hit;
    // if no child is hit, the stage itself is, so that its listeners get every touch
    return this;
}

void Stage::tell(DisplayObject* object, const TouchEvent::Touch& touch) {
    if (!object) return;
    TouchEvent event(touch);
    object->dispatch(event);
}

void Stage::hover(DisplayObject* object, const TouchEvent::Touch& touch) {
    Ref<DisplayObject> entered(object), left(_hovered.get());
    if (left && left != object) {
        // Cleared before the handlers run, so that they don't find the object they are just
        // leaving in `hovered()`.
        _hovered = {};
        TouchEvent::Touch leaving = touch;
        leaving.phase = TouchEvent::Phase::left;
        tell(left.get(), leaving);
    }
    _hovered = object;
    tell(object, touch);
}

namespace {

// An ancestor with a hand cursor is enough, because the hit object is often just a picture or text
// inside the button.
bool canBePressed(const DisplayObject* object) {
    while (object && !object->useHandCursor()) object = object->parent();
    return object;
}

}

/// Touches are inexact: if nothing under the finger can be pressed, returns the way to a pressable object
/// nearby.
Point Stage::missedBy(Point finger) {
    /// Radius in units of the stage; it makes the smallest buttons 7 mm high on a phone
    constexpr float NEAR = 7;
    if (canBePressed(hitTest(finger))) return {};
    for (float far : {NEAR / 2, NEAR}) {
        // 0.7 is about 1/√2, so the diagonal points are as far away as the straight ones: for 7 it
        // is 4.9 each way, a distance of 6.9. The smaller ring is tried first, so a nearer button
        // wins.
        const float askew = far * 0.7f;
        for (Point way : {Point{0, -far},
                          {0, far},
                          {-far, 0},
                          {far, 0},
                          {-askew, -askew},
                          {askew, -askew},
                          {-askew, askew},
                          {askew, askew}}) {
            if (canBePressed(hitTest(finger + way))) return way;
        }
    }
    return {};
}

void Stage::touch(TouchEvent::Touch touch) {
    using Phase = TouchEvent::Phase;
    Ref<Stage> kept(this);
    _lastTouch = touch.global;
    switch (touch.phase) {
    case Phase::hover: return hover(hitTest(touch.global), touch);
    case Phase::left: return hover(nullptr, touch);
    case Phase::began: {
        if (_touched.contains(touch.pointer)) cancelTouch(touch.pointer);
        const Point missed = missedBy(touch.global);
        touch.global = touch.global + missed;
        Ref<DisplayObject> object(hitTest(touch.global));
        if (!object) return;
        // Stored before the event is sent, so that a handler can already cancel this touch.
        _touched[touch.pointer] = {object, missed};
        return tell(object.get(), touch);
    }
    case Phase::moved:
    case Phase::ended: {
        auto known = _touched.find(touch.pointer);
        if (known == _touched.end()) return;
        Ref<DisplayObject> object(known->second.object.get());
        // The offset found at `began` is kept for the whole touch, so the reported position
        // doesn't jump between the phases.
        touch.global = touch.global + known->second.missed;
        if (touch.phase == Phase::ended) _touched.erase(known);
        if (object) tell(object.get(), touch);
        // code that follows a drag listens on the stage, and must get the end even if the touched object was
        // removed
        if (!object || object->stage() != this) tell(this, touch);
    }
    }
}

void Stage::cancelTouch(int pointer) {
    // phase `left` instead of `ended`, so that an incoming phone call presses no button
    TouchEvent::Touch touch{TouchEvent::Phase::left, _lastTouch, pointer, 0};
    if (auto known = _touched.find(pointer); known != _touched.end()) {
        Ref<DisplayObject> object(known->second.object.get());
        _touched.erase(known);
        if (object) tell(object.get(), touch);
        if (!object || object->stage() != this) tell(this, touch);
    }
    // For pointer 0 this also ends hovering: `touch` passes the phase `left` on to `hover` with
    // null.
    if (pointer == 0) this->touch(touch);
}

bool Stage::tap(DisplayObject& object) {
    Point middle = object.localToGlobal(object.ownBounds().center());
    // A hit on a descendant counts, too; if something else covers the centre, no touch is sent.
    if (!object.contains(hitTest(middle))) return false;
    Ref<DisplayObject> kept(&object);
    touch({TouchEvent::Phase::began, middle});
    touch({TouchEvent::Phase::ended, middle});
    return true;
}

Point TouchEvent::in(const DisplayObject& space) const { return space.globalToLocal(_touch.global); }
DisplayObject* TouchEvent::object() const { return static_cast<DisplayObject*>(target()); }

const Class& Stage::staticType() {
    static const Class type = [] {
        Class stage("scene.display.Stage", &Sprite::staticType());
        stage.readable<&Stage::stageWidth>("stageWidth")
            .readable<&Stage::stageHeight>("stageHeight")
            .property<&Stage::color, &Stage::setColor>("color");
        return stage;
    }();
    return type;
}

}
