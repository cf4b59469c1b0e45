#pragma once
#include "base/Value.h"
#include "content/Picture.h"

#include <string_view>

namespace dunmire::content {

/// Where a machine stands: a kind of place, and its time and weather, as in "street night fog".
struct Scene {
    std::string_view words;
    uint32_t sky, ground, glow, accent;
    const Value& things; ///< emoji that stand in it
    bool moon = true;
    int seed = 0;
};
Picture paintScene(const Scene& scene, int width, int height);

}
