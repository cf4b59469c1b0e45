#pragma once
#include <string>
#include <string_view>

namespace dunmire {

/// How long a text is for the limits and widths that belong to the content: counted in units of 16 bits.
inline size_t textLength(std::string_view text) {
    size_t units = 0;
    for (unsigned char c : text) units += (c & 0xC0) != 0x80 ? (c >= 0xF0 ? 2 : 1) : 0;
    return units;
}

/// Only its beginning when it has more letters than that, as names of players can.
inline std::string shortened(const std::string& text, size_t letters) {
    // a letter can be several bytes, of which all but the first begin with 10
    for (size_t i = 0; i < text.size(); ++i)
        if ((text[i] & 0xC0) != 0x80 && letters-- == 0) return text.substr(0, i) + "...";
    return text;
}

}
