#pragma once
#include <string>
#include <string_view>

namespace dunmire {

/// The letters and digits after the last "." in the text. If the text is a URL with a query, that "." may be in
/// the query.
std::string getFilenameExtension(std::string_view filename);

}
