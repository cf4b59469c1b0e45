#pragma once
#include <cstdint>
#include <string>

namespace dunmire::content {

/// Compresses a picture to ETC2 in a KTX container, the format that phones use directly. It has one byte for
/// each pixel, or half a byte if no pixel is translucent. `pixels` are premultiplied BGRA, row by row.
std::string packed(const uint32_t* pixels, int width, int height);

}
