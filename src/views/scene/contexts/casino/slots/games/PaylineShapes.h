#pragma once
#include "base/Value.h"
#include "scene/Geometry.h"

#include <array>
#include <string>
#include <vector>

namespace dunmire {

/// Paylines are put together from a few pictures of line segments, which lie in one texture. A segment ends in
/// a mitre that fits the bend of the line there; the mirrored picture is the beginning of the next segment.
namespace Payline {

constexpr int WIDTH = 4;
constexpr int WAYS = 243; ///< number of lines if all ways through a window of three by five pay

/// The window of a machine: how large a cell is, and the gap between two.
struct Grid {
    int cell = 100, gap = 5;
    int step() const { return cell + gap; }
    int segment() const { return cell / 2 + 2 * gap; }
};

/// A picture in the segments' texture.
struct Segment {
    std::string name;
    Rect area;
    float bend = 0; ///< half the angle by which the line turns at its right end, clockwise
    std::array<Color, 4> colors{0xFFFFFF, 0xFFFFFF, 0xFFFFFF, 0xFFFFFF}; ///< of each corner
};
/// The corner that the mitre takes away from a segment, in its own space; empty for a straight end.
std::vector<Point> mitre(const Segment& segment);

/// A segment's picture on the screen. Its point `hold`, measured along the middle of the line, lies at `at`.
struct Piece {
    std::string segment;
    Point at;
    float rotation = 0;
    float hold = 0;
    bool mirrored = false;
};

/// Segments for all bends that a line can take from cell to cell; a line moves at most two rows per column.
std::vector<Segment> bends(const Grid& grid, const std::vector<Color>& colors);
/// A line through one cell of each column; cells are counted row by row. Its origin is the left edge of the
/// first column, level with the middle of the top row.
std::vector<Piece> throughCells(const Grid& grid, const std::vector<int>& cells);

/// Lines from the machine's data: a colour, and the points from left to right, for each.
struct Drawn {
    std::vector<Segment> segments;
    std::vector<std::vector<Piece>> lines;
};
Drawn throughPoints(const Value& colors, const Value& lines);

}

}
