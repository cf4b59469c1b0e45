#pragma once
#include "scene/Text.h"

namespace dunmire {

/// A part of a text in one format.
struct StyledText {
    std::string_view text; ///< points into the parsed text or to a constant
    size_t format;         ///< index into `formats`
};

/// Splits a text with the tags <font face color size>, <b>, <i>, <u>, <p> and <br> into parts of one format.
/// Everything else stays as written, because a player may be called "<3". `formats` must contain the text's own
/// format; the others are appended.
std::vector<StyledText> parseMarkup(std::string_view text, std::vector<TextFormat>& formats);

}
