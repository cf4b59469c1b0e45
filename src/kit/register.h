#pragma once
#include "base/Class.h"

namespace dunmire::kit {

/// Registers the controls under the names that layouts use ("kit.controls.Button" ...).
void registerKitClasses(ClassRegistry& registry);

}
