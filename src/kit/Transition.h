#pragma once
#include "base/Ease.h"

#include <functional>

namespace dunmire {
class Sprite3D;
}

namespace dunmire::kit {

/// The animation between two screens. `show` sets how both look at a point of the animation, 0 to 1; `from` may
/// be null. At 1 it must restore their normal look. An empty `show` changes screens without animation.
struct Transition {
    std::function<void(Sprite3D* from, Sprite3D& to, float width, double part)> show = {};
    double seconds = 0;
    Ease ease = ease::linear;
    explicit operator bool() const { return bool(show); }

    /// The new screen fades in over the old one.
    static Transition fadeIn(double seconds = 0.5);
    /// Both screens turn to the left like two sides of a cube.
    static Transition cubeLeft(double seconds = 0.5);
};

}
