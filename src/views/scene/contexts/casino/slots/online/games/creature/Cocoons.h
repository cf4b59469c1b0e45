#pragma once
#include "base/Random.h"
#include "scene/Geometry.h"

#include <vector>

namespace dunmire {

/// Where a cocoon hangs.
struct Cocoon {
    Rect zone; ///< the upright box around it, which the player touches
    float scale, rotation;
    Point position; ///< of its clip, in which the cocoon begins a little to the right and below
};

/// Ten of them at random, so that no zone covers the edge or the middle of another. Where chance finds no room
/// for all, they hang as they always have.
std::vector<Cocoon> hangCocoons(Random& random);

}
