#pragma once
#include "base/Random.h"
#include "scene/Geometry.h"

#include <vector>

namespace dunmire {

/// Place and size of a hanging cocoon.
struct Cocoon {
    Rect zone; ///< the upright box around it, which the player touches
    float scale, rotation;
    Point position; ///< position of its clip, whose cocoon begins a little to the right and below
};

/// Places ten cocoons at random, so that no zone covers the edge or the middle of another. If there is no room
/// for all, returns a fixed arrangement.
std::vector<Cocoon> hangCocoons(Random& random);

}
