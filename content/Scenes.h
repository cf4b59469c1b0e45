#pragma once
#include "base/Value.h"
#include "content/Picture.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// Description of a machine's place: its kind, time of day and weather, as in "street night fog".
struct Scene {
    std::string_view words;
    uint32_t sky, ground, glow, accent;
    const Value& things; ///< emoji that stand in the scene
    bool moon = true;
    int seed = 0;
};
/// Names of the rows of "ui_slot_common" that move in the scene.
std::vector<std::string> sceneMotions(std::string_view words);
Picture paintScene(const Scene& scene, int width, int height);

}
