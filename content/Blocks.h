#pragma once
#include <cstdint>
#include <string>

namespace dunmire::content {

/// A picture as phones keep it, in a KTX container: ETC2, a byte for each pixel, or half of that without soft
/// edges. Pixels are premultiplied BGRA, row after row.
std::string packed(const uint32_t* pixels, int width, int height);

}
