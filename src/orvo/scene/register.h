#pragma once
#include "base/Class.h"

namespace dunmire {

/// Registers the engine's own display classes under the names that layouts use.
void registerUIClasses(ClassRegistry& registry);

}
