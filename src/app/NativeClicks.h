#pragma once
#include "base/Object.h"
#include "scene/Geometry.h"

#include <functional>
#include <vector>

namespace dunmire {

class DisplayObject;
class Stage;
class TouchEvent;

/// Objects that react to clicks even if other objects cover them; only windows block them. The click goes to
/// the first registered object under the finger.
class NativeClicks : public Object {
public:
    explicit NativeClicks(Stage& stage) : _stage(stage) {}
    /// Registers an object. A second callback for the same object replaces the first.
    void add(DisplayObject* display, std::function<void()> callback);
    void remove(DisplayObject* display);
    void clear();

private:
    struct Entry {
        WeakRef<DisplayObject> display;
        std::function<void()> callback;
    };
    Entry* find(const TouchEvent& touch);
    void stage_onTouch(TouchEvent& event);

    Stage& _stage;
    std::vector<Entry> _entries;
    WeakRef<DisplayObject> _pressed; ///< object on which the finger went down
};

}
