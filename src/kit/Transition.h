#pragma once
#include <functional>

namespace dunmire {
class DisplayObject;
}

namespace dunmire::kit {

/// How what is shown gives way to what comes next: moves the two as long as it takes, then calls onComplete.
/// Empty for a plain change.
using Transition =
    std::function<void(DisplayObject& before, DisplayObject& after, std::function<void()> onComplete)>;

}
