#pragma once
#include "base/Value.h"

#include <filesystem>
#include <string_view>

namespace dunmire::content {

/// Reads a JSON file of the pack's sources. An error names the file and the line.
Value readJson(const std::filesystem::path& file);

/// The line of the first mistake in a text that is not JSON, counted from 1.
int lineOfMistake(std::string_view text);

}
