#pragma once
#include "scene/DisplayObject.h"

#include <bit>

namespace dunmire {

/// Sine and cosine of an angle from -pi to pi, with the precision of a float. Without branches, because
/// thousands of objects with different angles are rotated in every frame.
inline std::pair<float, float> sineAndCosine(float angle) {
    constexpr float rounding = 12582912;
    float shifted = angle * 0.636619772f + rounding, quarters = shifted - rounding;
    auto quarter = std::bit_cast<uint32_t>(shifted);
    // subtracts the quarter turns in two parts to keep the precision
    float rest = angle - quarters * 1.5703125f - quarters * 4.83826794897e-4f;
    float square = rest * rest;
    float sine =
        rest + rest * square * (-1.6666654611e-1f + square * (8.3321608736e-3f - square * 1.9515295891e-4f));
    float cosine =
        1 - 0.5f * square +
        square * square *
            (4.166664568298827e-2f + square * (-1.388731625493765e-3f + square * 2.443315711809948e-5f));
    // odd quarter turns swap sine and cosine; each of them is negative in two of the four quarters
    auto first = std::bit_cast<uint32_t>(sine), second = std::bit_cast<uint32_t>(cosine);
    uint32_t exchanged = (first ^ second) & (0u - (quarter & 1));
    first ^= exchanged ^ (quarter & 2) << 30;
    second ^= exchanged ^ ((quarter + 1) & 2) << 30;
    return {std::bit_cast<float>(first), std::bit_cast<float>(second)};
}

/// Inline, so that the renderer uses the result from registers instead of waiting for memory.
[[gnu::always_inline]] inline Matrix DisplayObject::newMatrix() const {
    _state &= uint8_t(~MATRIX_OLD);
    float a = _scaleX, b = 0, c = 0, d = _scaleY;
    if (_skewX != 0 || _skewY != 0) [[unlikely]] {
        a = _scaleX * std::cos(_rotation + _skewY);
        b = _scaleX * std::sin(_rotation + _skewY);
        c = -_scaleY * std::sin(_rotation + _skewX);
        d = _scaleY * std::cos(_rotation + _skewX);
    } else if (_rotation != 0) {
        auto [sine, cosine] = sineAndCosine(_rotation);
        a = _scaleX * cosine;
        b = _scaleX * sine;
        c = -_scaleY * sine;
        d = _scaleY * cosine;
    }
    Matrix made{a, b, c, d, _x - a * _pivotX - c * _pivotY, _y - b * _pivotX - d * _pivotY};
    _matrix = made;
    return made;
}

}
