#pragma once
#include "scene/DisplayObject.h"

#include <bit>

namespace dunmire {

/// Sine and cosine of an angle between -pi and pi, to the last digits of a float. Without a branch: thousands
/// of objects turn in every frame, each another way.
inline std::pair<float, float> sineAndCosine(float angle) {
    constexpr float rounding = 12582912;
    float shifted = angle * 0.636619772f + rounding, quarters = shifted - rounding;
    auto quarter = std::bit_cast<uint32_t>(shifted);
    // the quarter turns go in two parts, so that nothing is lost
    float rest = angle - quarters * 1.5703125f - quarters * 4.83826794897e-4f;
    float square = rest * rest;
    float sine =
        rest + rest * square * (-1.6666654611e-1f + square * (8.3321608736e-3f - square * 1.9515295891e-4f));
    float cosine =
        1 - 0.5f * square +
        square * square *
            (4.166664568298827e-2f + square * (-1.388731625493765e-3f + square * 2.443315711809948e-5f));
    // the odd quarters exchange them, and each has its sign in two of the four
    auto first = std::bit_cast<uint32_t>(sine), second = std::bit_cast<uint32_t>(cosine);
    uint32_t exchanged = (first ^ second) & (0u - (quarter & 1));
    first ^= exchanged ^ (quarter & 2) << 30;
    second ^= exchanged ^ ((quarter + 1) & 2) << 30;
    return {std::bit_cast<float>(first), std::bit_cast<float>(second)};
}

/// Inline, since the renderer works on with the numbers at once: read back from memory, they would be late.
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
