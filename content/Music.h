#pragma once
#include "base/Value.h"

#include <string>

namespace dunmire::content {

/// A machine's piece as MP3, which loops without a seam.
std::string composed(const Value& song, uint32_t seed);

}
