#pragma once
#include "base/Class.h"

namespace dunmire {

/// Makes the display kinds known under the names that layouts use ("scene.display.Sprite" ...).
void registerSceneClasses(ClassRegistry& registry);

}
