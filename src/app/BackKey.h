#pragma once
#include "base/Object.h"

#include <array>
#include <functional>

namespace dunmire {

class KeyEvent;
class Stage;

/// Closes the open popup with the device's back key. If no popup is open, the key goes to the highest layer
/// that has registered for it. From the first registration on, the key no longer ends the program by itself.
class BackKey : public Object {
public:
    explicit BackKey(Stage& stage) : _stage(stage) {}
    void set(int layer, bool resetLayer, std::function<void()> callback);

private:
    void stage_onKeyDown(KeyEvent& event);

    Stage& _stage;
    std::array<std::function<void()>, 5> _layers;
    int _current = 0;
};

}
