#pragma once
#include "base/Value.h"

namespace dunmire {

/// Sorts a list by the text of its items, and removes repeated and empty items.
void unique_array(Value& list);

}
