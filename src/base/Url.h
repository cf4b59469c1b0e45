#pragma once
#include <string>
#include <string_view>

namespace dunmire {

/// A text as a value in an address: what must not stand there as it is becomes percent escapes of its bytes.
std::string urlEncoded(std::string_view text);

}
