#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace dunmire {

inline constexpr char32_t REPLACEMENT_CHARACTER = 0xFFFD;

/// Removes the first character from a UTF-8 text and returns it. An invalid byte yields REPLACEMENT_CHARACTER.
inline char32_t takeCharacter(std::string_view& text) {
    const auto byte = [&text](size_t at) { return uint8_t(text[at]); };
    const uint8_t first = byte(0);
    const size_t more = first >= 0xF0 && first < 0xF5   ? 3
                        : first >= 0xE0 && first < 0xF0 ? 2
                        : first >= 0xC2 && first < 0xE0 ? 1
                                                        : 0;
    const auto take = [&text](size_t bytes, char32_t code) {
        text.remove_prefix(bytes);
        return code;
    };
    if (first < 0x80) return take(1, first);
    if (more == 0 || text.size() <= more) return take(1, REPLACEMENT_CHARACTER);
    char32_t code = first & (0x3F >> more);
    for (size_t i = 1; i <= more; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return take(1, REPLACEMENT_CHARACTER);
        code = code << 6 | (byte(i) & 0x3F);
    }
    constexpr char32_t SMALLEST[] = {0, 0x80, 0x800, 0x10000};
    const bool isSurrogate = code >= 0xD800 && code < 0xE000;
    if (code < SMALLEST[more] || code > 0x10FFFF || isSurrogate) return take(1, REPLACEMENT_CHARACTER);
    return take(more + 1, code);
}

/// Byte positions of the characters before and after a position in a UTF-8 text.
inline size_t characterBefore(std::string_view text, size_t at) {
    while (at > 0 && (text[--at] & 0xC0) == 0x80) {
    }
    return at;
}
inline size_t characterAfter(std::string_view text, size_t at) {
    if (at < text.size()) ++at;
    while (at < text.size() && (text[at] & 0xC0) == 0x80) ++at;
    return at;
}

bool isUtf8(std::string_view text);
/// A copy in which REPLACEMENT_CHARACTER stands for each invalid byte.
std::string asUtf8(std::string_view text);

}
