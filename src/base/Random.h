#pragma once
#include <cstdint>
#include <functional>

namespace dunmire {

/// The one source of chance. Whoever draws gets it handed in, so that a test or a playthrough can repeat
/// every draw from its seed, or script the draws themselves.
class Random {
public:
    explicit Random(uint64_t seed) : _state(seed) {}
    /// Draws come from a function, which returns numbers in [0, 1).
    explicit Random(std::function<double()> source) : _source(std::move(source)) {}
    /// A seed that no other start has.
    static Random unpredictable();

    /// Uniform in [0, 1).
    double next();
    /// A whole number from min to max, both included.
    int64_t range(int64_t min, int64_t max) { return min + int64_t(double(max - min + 1) * next()); }
    /// 0 to count - 1; 0 when there is nothing to choose from.
    size_t index(size_t count) { return size_t(double(count) * next()); }
    bool chance(double probability) { return next() < probability; }

private:
    uint64_t _state = 0;
    std::function<double()> _source;
};

}
