/*
 * Returns a scripted source's number if there is one, otherwise scrambles a stepped 64-bit state
 * and keeps 53 bits, so that 1.0 never comes out.
 */
#include "base/Random.h"

#include <random>

namespace dunmire {

Random Random::unpredictable() {
    std::random_device device;
    return Random(uint64_t(device()) << 32 | device());
}

double Random::next() {
    if (_source) return _source();
    // splitmix64
    _state += 0x9E3779B97F4A7C15;
    uint64_t bits = _state;
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
    bits ^= bits >> 31;
    return double(bits >> 11) * 0x1p-53;
}

}
