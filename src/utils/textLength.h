#pragma once
#include <string_view>

namespace dunmire {

/// How long a text is for the limits and widths that belong to the content: counted in units of 16 bits.
inline size_t textLength(std::string_view text) {
    size_t units = 0;
    for (unsigned char c : text) units += (c & 0xC0) != 0x80 ? (c >= 0xF0 ? 2 : 1) : 0;
    return units;
}

}
