#pragma once
#include "base/Value.h"
#include "content/Picture.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// Where a machine stands: a kind of place, and its time and weather, as in "street night fog".
struct Scene {
    std::string_view words;
    uint32_t sky, ground, glow, accent;
    const Value& things; ///< emoji that stand in it
    bool moon = true;
    int seed = 0;
};
/// Rows of "ui_slot_common" that move in it.
std::vector<std::string> sceneMotions(std::string_view words);
Picture paintScene(const Scene& scene, int width, int height);

}
