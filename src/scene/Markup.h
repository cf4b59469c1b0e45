#pragma once
#include "scene/Text.h"

namespace dunmire {

/// A stretch of text in one format.
struct StyledText {
    std::string_view text; ///< part of what was parsed, or constant
    size_t format;         ///< which of the formats
};

/// Takes a text with <font face color size>, <b>, <i>, <u>, <p> and <br> apart. Whatever is none of these
/// stands there as it is written, and so does what only looks like a tag: a player may be called "<3". The
/// formats begin with the one of the text itself.
std::vector<StyledText> parseMarkup(std::string_view text, std::vector<TextFormat>& formats);

}
