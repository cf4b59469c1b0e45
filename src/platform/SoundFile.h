#pragma once
#include "base/Result.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace dunmire {

/// A sound as the loudspeaker wants it.
struct Samples {
    int channels = 1; ///< one or two, alternating
    int rate = 44100;
    std::vector<int16_t> values;

    size_t frames() const { return values.size() / size_t(channels); }
    double milliseconds() const { return 1000.0 * double(frames()) / rate; }
};

Result<Samples> decodeSound(std::span<const std::byte> file);

}
