#pragma once
#include "base/Utf8.h"

namespace dunmire {

/// How long a text is for the limits and widths that belong to the content: counted in units of 16 bits.
inline size_t textLength(std::string_view text) {
    size_t units = 0;
    while (!text.empty()) units += takeCharacter(text) >= 0x10000 ? 2 : 1;
    return units;
}

/// Only its beginning when it has more letters than that, as names of players can.
inline std::string shortened(const std::string& text, size_t letters) {
    size_t end = 0;
    while (letters-- > 0) end = characterAfter(text, end);
    return end < text.size() ? text.substr(0, end) + "..." : text;
}

}
