#pragma once
#include "base/Utf8.h"

namespace dunmire {

/// Length of a text in units of 16 bits, in which the content's limits and widths are given.
inline size_t textLength(std::string_view text) {
    size_t units = 0;
    while (!text.empty()) units += takeCharacter(text) >= 0x10000 ? 2 : 1;
    return units;
}

/// The text, cut to its first `letters` letters, for example for long names of players.
inline std::string shortened(const std::string& text, size_t letters) {
    size_t end = 0;
    while (letters-- > 0) end = characterAfter(text, end);
    return end < text.size() ? text.substr(0, end) + "..." : text;
}

}
