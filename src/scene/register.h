#pragma once
#include "base/Class.h"

namespace dunmire {

/// Registers the display classes under the names that layouts use ("scene.display.Sprite" ...).
void registerSceneClasses(ClassRegistry& registry);

}
