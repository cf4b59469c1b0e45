#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace dunmire::content {

/// A random number from 0 to 1 that always is the same for the same place.
inline double hashed(int x, int y) {
    uint32_t n = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u;
    n = (n ^ (n >> 13)) * 1274126177u;
    return double((n ^ (n >> 16)) & 0xFFFF) / 65535.0;
}
inline double smooth(double t) { return t * t * (3 - 2 * t); }
/// Smooth noise from 0 to 1, interpolated between integer places.
inline double noise(double x, double y) {
    const double left = std::floor(x), top = std::floor(y), u = smooth(x - left), v = smooth(y - top);
    const int i = int(left), j = int(top);
    return std::lerp(std::lerp(hashed(i, j), hashed(i + 1, j), u),
                     std::lerp(hashed(i, j + 1), hashed(i + 1, j + 1), u), v);
}
inline double rough(double x, double y) {
    return 0.5 * noise(x, y) + 0.3 * noise(2.1 * x + 7, 2.1 * y) + 0.2 * noise(4.3 * x, 4.3 * y + 3);
}
/// Rises smoothly from 0 at `from` to 1 at `to`.
inline double step(double from, double to, double at) {
    return smooth(std::clamp((at - from) / (to - from), 0.0, 1.0));
}

}
