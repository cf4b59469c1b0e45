#pragma once
#include "content/Picture.h"

namespace dunmire::content {

/// A fir of 300 by 500 pixels that stands on the picture's lower edge.
Picture pine(uint32_t needles, bool snow, int seed);

}
