#pragma once
#include "base/Value.h"
#include "content/Pack.h"

namespace dunmire::content {

/// Paints pictures that a machine's file describes, so that a theme needs no painting code:
///
///     "pumpkin": "🎃",
///     "curtain": {"size": [200, 300], "frames": 8, "paint": [
///         {"panel": [0, 0, 200, 300], "fill": ["0xC03040", "0x601020"], "to": {"panel": [0, 0, 30, 300]}},
///         {"emoji": "👻", "box": [50, 100, 100, 100], "turn": 10, "alpha": 0.5}]}
///
/// Later strokes cover earlier ones. Each has one shape: panel, frame, ellipse, light, star, polygon, line,
/// pine, emoji, text or wheel, whose sectors have the given colours in turn, clockwise from the top. "turn",
/// "scale" and "width" change a shape around its centre. "of" gives it the surface of "wood", "stone", "gold",
/// "iron" or "cloth". "to" contains the values of the last frame of an animation.
/// Measures are those on the screen; the pictures are twice as large.
///
/// The names become regions of the atlas "bonus", or of the named atlas: "smoke::smoke1". Frames of an
/// animation have a number: "curtain_00".
std::map<std::string, Atlas> paintThings(const Value& things);
Picture paintThing(const Value& thing);

/// Expands lists of equal objects in a layout that differ only in their positions:
///
///     {"_many": "pumpkin", "at": [[10, 20], [110, 20]], "_class": ...}
///
/// This creates "pumpkin1" and "pumpkin2". "first" sets another first number, and "{}" in a text is replaced by
/// the number. "around": [x, y, radius, count] instead of "at" puts the objects on a circle, clockwise from the
/// top; "turned" also turns them.
Value writtenOut(const Value& layout);

}
