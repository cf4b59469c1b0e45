#pragma once
#include "base/Result.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace dunmire {

/// Decoded samples in the format of the sound device.
struct Samples {
    int channels = 1; ///< 1 or 2; two channels alternate in `values`
    int rate = 44100;
    std::vector<int16_t> values;

    size_t frames() const { return values.size() / size_t(channels); }
    double milliseconds() const { return 1000.0 * double(frames()) / rate; }
};

Result<Samples> decodeSound(std::span<const std::byte> file);

}
