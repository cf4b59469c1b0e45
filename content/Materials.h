#pragma once
#include "content/Pack.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// What cabinets are made of: "bone", "ice", "velvet" and so on. Machines name one, and tint it by their layouts;
/// each is painted once for all of them.
std::vector<std::string> materials();
/// The frame around the reels with the posts between them, "frame", and the plates "win_plate" and
/// "jackpot_plate".
Atlas cabinetOf(std::string_view material);
/// A playing card's letter, carved from the same and tinted, in a face that goes with it.
Picture carvedLetter(std::string_view letter, std::string_view material, uint32_t tint, int size);
/// The front of a house of it, around what is painted there already; and the font of its signs.
void frontOf(std::string_view material, Picture& picture);
const char* signFaceOf(std::string_view material);
/// Where the pack has it.
std::string cabinetPath(std::string_view material);
/// So far the frame's picture reaches over its rim, for ornaments.
inline constexpr int CABINET_MARGIN = 30;

}
