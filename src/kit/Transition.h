#pragma once
#include "base/Ease.h"

#include <functional>

namespace dunmire {
class Sprite3D;
}

namespace dunmire::kit {

/// How one screen takes the place of another. It only says what both look like after a part of the way, 0 to
/// 1; `from` may be null. After 1 both must look as if nothing had happened. Empty for a plain change.
struct Transition {
    std::function<void(Sprite3D* from, Sprite3D& to, float width, double part)> show = {};
    double seconds = 0;
    Ease ease = ease::linear;
    explicit operator bool() const { return bool(show); }

    /// The new screen appears over the old one.
    static Transition fadeIn(double seconds = 0.5);
    /// Both turn to the left, like two sides of a cube.
    static Transition cubeLeft(double seconds = 0.5);
};

}
