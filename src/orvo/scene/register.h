#pragma once
#include "base/Class.h"

namespace dunmire {

/// Makes the engine's own display kinds known under the names that layouts use.
void registerUIClasses(ClassRegistry& registry);

}
