#pragma once
#include <string>
#include <string_view>

namespace dunmire {

/// The UTF-8 text of a file: a byte-order mark is dropped, and one of UTF-16 is obeyed.
std::string decodeText(std::string_view bytes);

}
