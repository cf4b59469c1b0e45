#pragma once
#include <string>
#include <string_view>

namespace dunmire {

/// The first run of letters and digits after the last "." of the whole text, a query included.
std::string getFilenameExtension(std::string_view filename);

}
