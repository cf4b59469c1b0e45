#pragma once
#include "base/Value.h"
#include "content/Pack.h"

namespace dunmire::content {

/// Pictures that a machine's file describes, so that a theme needs no code to be painted:
///
///     "pumpkin": "🎃",
///     "curtain": {"size": [200, 300], "frames": 8, "paint": [
///         {"panel": [0, 0, 200, 300], "fill": ["0xC03040", "0x601020"], "to": {"panel": [0, 0, 30, 300]}},
///         {"emoji": "👻", "box": [50, 100, 100, 100], "turn": 10, "alpha": 0.5}]}
///
/// Strokes lie over each other. Each has one shape: panel, frame, ellipse, light, star, polygon, line, emoji,
/// text or wheel, whose sectors have the colours in turn, the first at the top. "turn", "scale" and "width"
/// change it about its middle; "to" is how it looks in the last frame of an animation. Measures are those on
/// the screen; the pictures are twice as large.
///
/// The names are regions of the atlas "bonus", or of the one that they name: "smoke::smoke1". Those of an
/// animation get the number of the frame: "curtain_00".
std::map<std::string, Atlas> paintThings(const Value& things);
Picture paintThing(const Value& thing);

/// Writes out the lists of like things in a layout, in which only the place differs:
///
///     {"_many": "pumpkin", "at": [[10, 20], [110, 20]], "_class": ...}
///
/// makes "pumpkin1" and "pumpkin2". "first" is another first number, and "{}" in a text stands for the number.
/// With {"around": [x, y, radius, count]} in the place of "at" they stand in a ring, from the top clockwise,
/// and "turned" with it.
Value writtenOut(const Value& layout);

}
