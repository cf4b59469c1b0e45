#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace dunmire {

/// A text as a value in an address: what must not stand there as it is becomes percent escapes of its bytes.
std::string urlEncoded(std::string_view text);
/// The bytes behind percent escapes, which need not be UTF-8; none if an escape is broken.
std::optional<std::string> urlDecoded(std::string_view text);
}
