#pragma once
#include "content/Picture.h"

#include <optional>

namespace dunmire::content {

/// Emoji rendered in depth: pictures of 256 pixels that ./play fetches once. Where they aren't, Picture::emoji
/// paints with the font.
namespace figures {

/// Before the first one is painted.
void open(const std::string& folder);
/// Without the transparent edge.
std::optional<Picture> find(std::string_view emoji);
/// Differs for another set of pictures.
std::string version();

}

}
