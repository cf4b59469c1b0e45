#pragma once
#include "content/Pack.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire::content {

/// Names of the cabinets' materials: "bone", "ice", "velvet" and so on. A machine names one, and its layouts
/// tint it, so each material is painted once.
std::vector<std::string> materials();
/// The pictures of a material: "frame", the frame around the reels with the posts between them, and the plates
/// "win_plate" and "jackpot_plate".
Atlas cabinetOf(std::string_view material);
/// A playing card's letter, carved from the material and tinted, in the material's font.
Picture carvedLetter(std::string_view letter, std::string_view material, uint32_t tint, int size);
/// Paints the front of a house of this material around the existing picture, and returns the font for its
/// signs.
void frontOf(std::string_view material, Picture& picture);
const char* signFaceOf(std::string_view material);
/// The path of the material's atlas in the pack.
std::string cabinetPath(std::string_view material);
/// Distance by which the frame's picture extends beyond the frame, for ornaments.
inline constexpr int CABINET_MARGIN = 30;

}
