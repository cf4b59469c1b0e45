#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace dunmire {

/// Percent-encodes a text, so that it can be a value in a URL.
std::string urlEncoded(std::string_view text);
/// Decodes percent escapes to bytes, which need not be UTF-8. None if an escape is malformed.
std::optional<std::string> urlDecoded(std::string_view text);
}
