#pragma once
#include "base/Class.h"

namespace dunmire::kit {

/// Makes the controls known under the names that layouts use ("kit.controls.Button" ...).
void registerKitClasses(ClassRegistry& registry);

}
