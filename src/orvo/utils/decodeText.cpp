/*
 * Chooses the encoding by the byte-order mark. Text without a mark is returned unchanged and
 * unchecked; UTF-16 is read in units of two bytes, joined to code points and written as UTF-8 by
 * append().
 */
#include "orvo/utils/decodeText.h"

#include <cstdint>

namespace dunmire {

namespace {

// Writes one code point as one to four bytes, with six bits in each byte after the first: 0x20AC
// becomes E2 82 AC.
void append(std::string& text, char32_t code) {
    if (code < 0x80) {
        text += char(code);
    } else if (code < 0x800) {
        text += char(0xC0 | code >> 6);
        text += char(0x80 | (code & 0x3F));
    } else if (code < 0x10000) {
        text += char(0xE0 | code >> 12);
        text += char(0x80 | (code >> 6 & 0x3F));
        text += char(0x80 | (code & 0x3F));
    } else {
        text += char(0xF0 | code >> 18);
        text += char(0x80 | (code >> 12 & 0x3F));
        text += char(0x80 | (code >> 6 & 0x3F));
        text += char(0x80 | (code & 0x3F));
    }
}

}

std::string decodeText(std::string_view bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) return std::string(bytes.substr(3));
    const bool little = bytes.starts_with("\xFF\xFE");
    if (!little && !bytes.starts_with("\xFE\xFF")) return std::string(bytes);

    auto unit = [&](size_t at) {
        const auto first = static_cast<unsigned char>(bytes[at]),
                   second = static_cast<unsigned char>(bytes[at + 1]);
        return char32_t(little ? second << 8 | first : first << 8 | second);
    };
    auto surrogate = [](char32_t code, char32_t from) { return code >= from && code < from + 0x400; };
    std::string text;
    // Starts behind the mark; an odd byte at the end is dropped.
    for (size_t at = 2; at + 1 < bytes.size(); at += 2) {
        char32_t code = unit(at);
        // A pair makes one code point: D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600.
        if (surrogate(code, 0xD800) && at + 3 < bytes.size() && surrogate(unit(at + 2), 0xDC00)) {
            at += 2;
            code = 0x10000 + ((code - 0xD800) << 10) + (unit(at) - 0xDC00);
        } else if (surrogate(code, 0xD800) || surrogate(code, 0xDC00)) {
            // Half a pair has no valid UTF-8 form, so the replacement character stands in.
            code = 0xFFFD;
        }
        append(text, code);
    }
    return text;
}

}
