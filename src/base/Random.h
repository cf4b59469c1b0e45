#pragma once
#include <cstdint>
#include <functional>

namespace dunmire {

/// The only source of random numbers. It is passed to all code that draws, so that tests and playthroughs can
/// repeat the draws from a seed or script them.
class Random {
public:
    explicit Random(uint64_t seed) : _state(seed) {}
    /// The source replaces the generator; it returns numbers in [0, 1).
    explicit Random(std::function<double()> source) : _source(std::move(source)) {}
    /// Seeded by the operating system.
    static Random unpredictable();

    /// Uniform in [0, 1).
    double next();
    /// A whole number from min to max, both included.
    int64_t range(int64_t min, int64_t max) { return min + int64_t(double(max - min + 1) * next()); }
    /// An index from 0 to count - 1; 0 if count is 0.
    size_t index(size_t count) { return size_t(double(count) * next()); }
    bool chance(double probability) { return next() < probability; }

private:
    uint64_t _state = 0;
    std::function<double()> _source;
};

}
