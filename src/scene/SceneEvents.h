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
    static constexpr Name FRAME = "enterFrame";    ///< on the stage, once a frame; data: the seconds
    static constexpr Name TOUCH = "touch";         ///< a TouchEvent, bubbles up to the stage
    static constexpr Name WHEEL = "wheel";         ///< bubbles from the object under the mouse; data: lines
    static constexpr Name TRIGGERED = "triggered"; ///< a button was pressed and let go
    static constexpr Name COMPLETE = "complete";   ///< a clip, sound, picture or particle system
    static constexpr Name CHANGE = "change";
    static constexpr Name SCROLL = "scroll";
    static constexpr Name SCROLL_COMPLETE = "scrollComplete";

    // on both stages
    static constexpr Name RESIZE = "resize";
    static constexpr Name KEY_DOWN = "keyDown"; ///< a KeyEvent, as the next
    static constexpr Name KEY_UP = "keyUp";
    static constexpr Name TEXT = "textInput"; ///< data: what was typed

    // on the engine
    /// Once a frame: everything has moved, and what waits to be laid out has its last chance.
    static constexpr Name RENDER = "render";
    static constexpr Name ACTIVATE = "activate";     ///< the game comes to the foreground
    static constexpr Name DEACTIVATE = "deactivate"; ///< and goes to the background
};

/// What a finger or the mouse does over a display object. It goes to the topmost touchable object under it
/// and bubbles. A finger that is down stays with the object on which it began, wherever it moves.
class TouchEvent : public Event {
public:
    /// `left`: the mouse has gone elsewhere, or the system has taken a finger away; then no `ended` comes.
    enum class Phase { hover, left, began, moved, ended };
    struct Touch {
        Phase phase;
        Point global; ///< on the stage, in design units
        int pointer = 0;
        float pressure = 1;
    };

    explicit TouchEvent(const Touch& touch) : Event(SceneEvent::TOUCH, {}, true), _touch(touch) {}
    Phase phase() const { return _touch.phase; }
    Point global() const { return _touch.global; }
    Point in(const DisplayObject& space) const;
    int pointer() const { return _touch.pointer; }
    float pressure() const { return _touch.pressure; }
    /// The deepest object under the finger.
    DisplayObject* object() const;

private:
    Touch _touch;
};

class KeyEvent : public Event {
public:
    /// The device's back key. Unless a listener prevents it, it ends the program.
    static constexpr int BACK = 16777238;

    KeyEvent(std::string type, int key, bool shift, bool control, bool alt)
        : Event(std::move(type)), key(key), shift(shift), control(control), alt(alt) {}
    const int key;
    const bool shift, control, alt;
};

}
