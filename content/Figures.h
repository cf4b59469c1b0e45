#pragma once
#include "content/Picture.h"

#include <optional>

namespace dunmire::content {

/// Three-dimensional emoji: pictures of 256 pixels, which ./play downloads once. Without them Picture::emoji
/// uses a font.
namespace figures {

/// Sets the folder. Call it before any picture is painted.
void open(const std::string& folder);
/// The picture without its transparent edge, or nothing.
std::optional<Picture> find(std::string_view emoji);
/// A text that changes with the set of pictures.
std::string version();

}

}
