/*
 * Validates UTF-8 with simdjson and repairs text one character at a time, copying valid characters
 * unchanged.
 */
#include "base/Utf8.h"

#include <simdjson.h>

namespace dunmire {

bool isUtf8(std::string_view text) { return simdjson::validate_utf8(text.data(), text.size()); }

std::string asUtf8(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        const std::string_view before = text;
        const char32_t code = takeCharacter(text);
        // A genuine U+FFFD in the input also comes here and yields its own three bytes.
        if (code == REPLACEMENT_CHARACTER)
            result += "\xEF\xBF\xBD";
        else
            result += before.substr(0, before.size() - text.size());
    }
    return result;
}

}
