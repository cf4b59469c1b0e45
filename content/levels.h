#pragma once
#include "base/Value.h"

namespace dunmire::content {

/// The table "level": what each level asks, gives and lets a player bet.
Value levels();

/// The level that opens a machine of the main hall, by its place among them, from 0.
int levelThatOpens(int place);

}
