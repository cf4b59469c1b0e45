#pragma once
#include "base/Value.h"

namespace dunmire {

/// Sorts a list by the text of its items and leaves one of each; what counts as nothing goes.
void unique_array(Value& list);

}
