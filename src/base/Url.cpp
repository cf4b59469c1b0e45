#include "base/Url.h"

#include <fmt/format.h>

#include <cstring>

namespace dunmire {

std::string urlEncoded(std::string_view text) {
    std::string result;
    for (char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte < 128 && byte > 0 && (std::isalnum(byte) || std::strchr("-_.!~*'()", c)))
            result += c;
        else
            result += fmt::format("%{:02X}", byte);
    }
    return result;
}

}
