#pragma once
#include "content/Picture.h"

namespace dunmire::content {

/// What many screens are made of. Every picture is painted at twice the size at which it is shown.
namespace parts {

inline Gradient green() { return {0x5BE070, 0x0F7A2A}; }
inline Gradient gold() { return {0xFFC04A, 0xC4560A}; }
inline Gradient purple() { return {0xA45BE8, 0x45117A}; }
inline Gradient red() { return {0xFF6B5E, 0xA0141E}; }
inline Gradient blue() { return {0x58B4FF, 0x1450A8}; }
inline Gradient grey() { return {0x9A92A8, 0x4A4356}; }

/// A glossy button with a golden rim; pressed it lies deeper.
Picture button(int width, int height, const Gradient& face, bool down = false);
/// The same in the round.
Picture roundButton(int size, const Gradient& face, bool down = false);
/// With a sign on it, 64 units wide.
Picture closeButton(bool down = false);
Picture arrowButton(bool left, bool down = false);
/// A window with a golden rim, in which messages and lists stand.
Picture panel(int width, int height);
/// A dark plate with a thin golden rim, for numbers and names.
Picture plate(int width, int height, double radius);
/// The bar below the machines, 104 units high, with such plates: where each begins, and how wide it is.
Picture bar(int width, std::initializer_list<std::pair<int, int>> plates = {});
Picture coin(int size);
/// Words on what has a colour.
Lettering words(double size, const Gradient& fill = 0xFFFFFF);
/// A golden word in the script of titles.
Picture title(std::string_view text, int width, int height, double size, const Gradient& fill = house::gold(),
              uint32_t outline = 0x3A1102);
/// Something to collect, rimmed with gold so that its outline is its own.
Picture treasure(std::string_view icon, int size);

}

}
