#pragma once
#include <string>
#include <string_view>

namespace dunmire {

/// Converts a file to UTF-8. A byte-order mark is removed; after that of UTF-16 the text is read as UTF-16.
std::string decodeText(std::string_view bytes);

}
