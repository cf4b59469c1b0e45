/*
 * Percent-encodes and decodes text byte by byte, so "a b" becomes "a%20b" and back; a plus sign is
 * not decoded to a space.
 */
#include "base/Url.h"

#include <fmt/format.h>

#include <charconv>
#include <cstring>

namespace dunmire {

std::string urlEncoded(std::string_view text) {
    std::string result;
    for (char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        // Zero is excluded because strchr would find it as the end of the list.
        if (byte < 128 && byte > 0 && (std::isalnum(byte) || std::strchr("-_.!~*'()", c)))
            result += c;
        else
            result += fmt::format("%{:02X}", byte);
    }
    return result;
}

std::optional<std::string> urlDecoded(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            result += text[i];
            continue;
        }
        unsigned byte = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must exist and be hexadecimal: "%4" at the end and "%4x" yield none.
        if (i + 2 >= text.size() || std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) return {};
        result += char(byte);
        i += 2;
    }
    return result;
}
}
