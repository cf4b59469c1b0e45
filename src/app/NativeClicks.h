#pragma once
#include "base/Object.h"
#include "scene/Geometry.h"

#include <functional>
#include <vector>

namespace dunmire {

class DisplayObject;
class Stage;
class TouchEvent;

/// Objects that are clicked whatever lies over them, but for a message: the first that has something under the
/// finger is called.
class NativeClicks : public Object {
public:
    explicit NativeClicks(Stage& stage) : _stage(stage) {}
    /// A second callback for the same object replaces the first.
    void add(DisplayObject* display, std::function<void()> callback);
    void remove(DisplayObject* display);
    void clear();

private:
    struct Entry {
        WeakRef<DisplayObject> display;
        std::function<void()> callback;
    };
    Entry* find(Point global);
    void stage_onTouch(TouchEvent& event);

    Stage& _stage;
    std::vector<Entry> _entries;
    WeakRef<DisplayObject> _pressed; ///< on which the finger went down
};

}
