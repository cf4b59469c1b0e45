#pragma once
#include "base/Event.h"
#include "scene/Geometry.h"

namespace dunmire {

class DisplayObject;

/// The names of the events that the display engine and the controls dispatch.
struct SceneEvent {
    static constexpr const char *ADDED_TO_STAGE = "addedToStage", *REMOVED_FROM_STAGE = "removedFromStage",
                                *FRAME = "enterFrame", ///< on the stage, once a frame; data: the seconds
                                    *TOUCH = "touch",  ///< a TouchEvent, bubbles up to the stage
                                        *TRIGGERED = "triggered", ///< a button was pressed and let go
                                            *COMPLETE =
                                                "complete", ///< a clip, sound, picture or particle system
                                                *CHANGE = "change", *RESIZE = "resize", ///< on the stage
                                                                        *KEY_DOWN = "keyDown",
                                *KEY_UP = "keyUp", ///< on the stage, a KeyEvent
                                    *SCROLL = "scroll", *SCROLL_COMPLETE = "scrollComplete";
    /// On the engine, once a frame: everything has moved, and what waits to be laid out has its last chance.
    static constexpr const char* RENDER = "render";
};

/// What a finger or the mouse does over a display object. It goes to the topmost touchable object under it
/// and bubbles. A finger that is down stays with the object on which it began, wherever it moves.
class TouchEvent : public Event {
public:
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
    KeyEvent(std::string type, int key, bool shift, bool control, bool alt)
        : Event(std::move(type)), key(key), shift(shift), control(control), alt(alt) {}
    const int key;
    const bool shift, control, alt;
};

}
