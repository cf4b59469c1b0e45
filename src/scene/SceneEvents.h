#pragma once
#include "base/Event.h"
#include "scene/Geometry.h"

namespace dunmire {

class DisplayObject;

/// The names of the events that the display engine and the controls dispatch.
struct SceneEvent {
    using Name = const char*;
    static constexpr Name ADDED_TO_STAGE = "addedToStage";
    static constexpr Name REMOVED_FROM_STAGE = "removedFromStage";
    /// Dispatched on the stage, once a frame; data: seconds since the last frame
    static constexpr Name FRAME = "enterFrame";
    static constexpr Name TOUCH = "touch";         ///< a TouchEvent, bubbles up to the stage
    static constexpr Name WHEEL = "wheel";         ///< bubbles from the object under the mouse; data: lines
    static constexpr Name TRIGGERED = "triggered"; ///< a button was pressed and released
    static constexpr Name COMPLETE = "complete";   ///< a clip, sound, picture or particle system has finished
    static constexpr Name CHANGE = "change";
    static constexpr Name SCROLL = "scroll";
    static constexpr Name SCROLL_COMPLETE = "scrollComplete";

    // dispatched on both stages
    static constexpr Name RESIZE = "resize";
    static constexpr Name KEY_DOWN = "keyDown"; ///< a KeyEvent, like KEY_UP
    static constexpr Name KEY_UP = "keyUp";
    static constexpr Name TEXT = "textInput"; ///< data: the typed text

    // dispatched on the engine
    /// Dispatched once a frame before drawing, after all movement: the last chance to update layouts.
    static constexpr Name RENDER = "render";
    static constexpr Name ACTIVATE = "activate";     ///< the game comes to the foreground
    static constexpr Name DEACTIVATE = "deactivate"; ///< the game goes to the background
};

/// A finger or the mouse over a display object. Dispatched on the topmost touchable object under it; bubbles.
/// While a finger is down, its events go to the object on which the touch began.
class TouchEvent : public Event {
public:
    /// `left`: the mouse has left the object, or the system has ended a touch; no `ended` follows.
    enum class Phase { hover, left, began, moved, ended };
    struct Touch {
        Phase phase;
        Point global; ///< position on the stage, in design units
        int pointer = 0;
        float pressure = 1;
    };

    explicit TouchEvent(const Touch& touch) : Event(SceneEvent::TOUCH, {}, true), _touch(touch) {}
    Phase phase() const { return _touch.phase; }
    Point global() const { return _touch.global; }
    Point in(const DisplayObject& space) const;
    int pointer() const { return _touch.pointer; }
    float pressure() const { return _touch.pressure; }
    /// The deepest object under the finger, on which the event was dispatched.
    DisplayObject* object() const;

private:
    Touch _touch;
};

class KeyEvent : public Event {
public:
    /// The device's back key. If no listener prevents the event, the program exits.
    static constexpr int BACK = 16777238;

    KeyEvent(std::string type, int key, bool shift, bool control, bool alt)
        : Event(std::move(type)), key(key), shift(shift), control(control), alt(alt) {}
    const int key;
    const bool shift, control, alt;
};

}
