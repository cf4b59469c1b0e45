#pragma once
#include "content/Picture.h"

namespace dunmire::content {

/// Parts that many screens use. Every picture is painted at twice the size in which it is shown.
namespace parts {

inline Gradient green() { return {0x5BE070, 0x0F7A2A}; }
inline Gradient gold() { return {0xFFC04A, 0xC4560A}; }
inline Gradient purple() { return {0xA45BE8, 0x45117A}; }
inline Gradient red() { return {0xFF6B5E, 0xA0141E}; }
inline Gradient blue() { return {0x58B4FF, 0x1450A8}; }
inline Gradient grey() { return {0x9A92A8, 0x4A4356}; }

/// A glossy button with a golden edge. If pressed, it lies lower.
Picture button(int width, int height, const Gradient& face, bool down = false);
/// A round button.
Picture roundButton(int size, const Gradient& face, bool down = false);
/// A round button with a cross, 64 units wide.
Picture closeButton(bool down = false);
Picture arrowButton(bool left, bool down = false);
/// The background of windows, with a golden edge.
Picture panel(int width, int height);
/// A dark plate with a thin golden edge, for numbers and names.
Picture plate(int width, int height, double radius);
/// The control bar below the machines, 104 units high. `plates` are the left edge and the width of each plate.
Picture bar(int width, std::initializer_list<std::pair<int, int>> plates = {});
Picture coin(int size);
/// The style for words on coloured backgrounds.
Lettering words(double size, const Gradient& fill = 0xFFFFFF);
/// A golden title in the script font.
Picture title(std::string_view text, int width, int height, double size, const Gradient& fill = house::gold(),
              uint32_t outline = 0x3A1102);
/// A treasure with a golden edge.
Picture treasure(std::string_view icon, int size);

}

}
