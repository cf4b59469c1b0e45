#pragma once
#include "base/Value.h"

namespace dunmire::content {

/// The table "level": threshold, reward and highest bets of each level.
Value levels();

/// The level at which a machine of the main hall opens. `place` is its position in the hall, from 0.
int levelThatOpens(int place);

}
