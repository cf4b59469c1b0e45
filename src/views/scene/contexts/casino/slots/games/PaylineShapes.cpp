/*
 * Computes where the pieces of a payline lie; it draws nothing itself. bends() lays out segments
 * for all pairs of incoming and outgoing slope, and throughCells() refers to them by name to build
 * a line across the grid. throughPoints() instead makes segments of its own for each line, with
 * lengths that fit its points. In both cases mitre() later gives the corner to cut off, and the
 * angles are clockwise, since y grows downwards.
 */
#include "views/scene/contexts/casino/slots/games/PaylineShapes.h"

#include "base/Loose.h"

namespace dunmire::Payline {

namespace {

/// Slopes 0 to 4 lead from two rows up to two rows down, LEVEL stays in its row. GAP separates pictures in the
/// texture.
constexpr int SLOPES = 5, LEVEL = 2, GAP = 8;

// Slope 2 gives 0, slope 3 gives 45 degrees down, and slope 0 about 63 degrees up.
float angleOf(int slope) { return std::atan2(float(slope - LEVEL), 1.f); }
float bendOf(int in, int out) { return (angleOf(out) - angleOf(in)) / 2; }
/// How far before the corner of a segment the mitre meets the middle of the line.
float mitreOffset(float bend) { return WIDTH / 2.f * std::fabs(std::tan(bend)); }
// The numbers are two slopes in bends(), but line and point in throughPoints(). The names clash if
// both kinds share one texture.
std::string nameOf(int a, int b) { return fmt::format("line_{}_{}", a, b); }

}

std::vector<Point> mitre(const Segment& segment) {
    // The cut crosses the whole width, so its reach is twice mitreOffset(). A bend of 22.5 degrees
    // gives about 1.66 for a width of 4. A downward turn loses the lower corner, an upward one the
    // upper.
    const float right = segment.area.width, reach = WIDTH * std::fabs(std::tan(segment.bend));
    if (reach < 0.001f) return {};
    if (segment.bend > 0) return {{right, 0}, {right, WIDTH}, {right - reach, WIDTH}};
    return {{right - reach, 0}, {right, 0}, {right, WIDTH}};
}

std::vector<Segment> bends(const Grid& grid, const std::vector<Color>& colors) {
    std::vector<Segment> segments;
    const float length = float(grid.segment());
    for (int in = 0; in < SLOPES; ++in) {
        for (int out = 0; out < SLOPES; ++out) {
            // The incoming slope picks the column in the texture, the outgoing one the row. With a
            // cell of 100 and a gap of 5 a segment is 60 long, so slopes 1 and 2 lie at (68, 24).
            Segment segment{nameOf(in, out),
                            {(length + GAP) * float(in), float(WIDTH + GAP) * float(out), length, WIDTH},
                            bendOf(in, out)};
            for (size_t corner = 0; corner < std::min<size_t>(colors.size(), 4); ++corner)
                segment.colors[corner] = colors[corner];
            segments.push_back(std::move(segment));
        }
    }
    return segments;
}

std::vector<Piece> throughCells(const Grid& grid, const std::vector<int>& cells) {
    std::vector<Piece> pieces;
    if (cells.empty()) return pieces;
    const int columns = int(cells.size());
    const float length = float(grid.segment());
    // Cell 7 of five columns is in row 1. Columns beyond the edges repeat the outermost one, so
    // each line begins and ends level.
    auto row = [&](int column) { return cells[size_t(std::clamp(column, 0, columns - 1))] / columns; };
    auto slope = [&](int from) { return std::clamp(row(from + 1) - row(from) + LEVEL, 0, SLOPES - 1); };

    for (int column = 0; column < columns; ++column) {
        const int in = slope(column - 1), out = slope(column);
        const float offset = mitreOffset(bendOf(in, out));
        const Point joint{float(grid.cell) / 2 + float(column * grid.step()), float(row(column) * grid.step())};
        // the two segments that meet in a level run are long enough for it; a steep run needs plain pieces in
        // between
        if (in != LEVEL) {
            // At 45 degrees and a step of 105, the run is about 118.5, and one plain piece of 60
            // is enough; two rows per column give about 204.8 and three pieces. They overlap by 1,
            // which leaves no slits.
            const float run = float(grid.step()) / std::cos(angleOf(in)) - 30;
            for (int i = 0; float(i) < run / length - 1; ++i)
                pieces.push_back({nameOf(3, 3), joint, angleOf(in), run - offset - float(i) * (length - 1)});
        }
        // The same picture leads to the joint and, mirrored, away from it. `hold` is where the
        // mitre crosses the middle of the line, so both cuts meet there.
        pieces.push_back({nameOf(in, out), joint, angleOf(in), length - offset});
        pieces.push_back({nameOf(in, out), joint, angleOf(out), length - offset, true});
    }
    return pieces;
}

Drawn throughPoints(const Value& colors, const Value& lines) {
    Drawn drawn;
    for (size_t line = 0; line < lines.size(); ++line) {
        std::vector<Point> points;
        for (const Value& point : lines[line].items())
            points.push_back({float(toNumber(point[0])), float(toNumber(point[1]))});
        auto angle = [&](size_t i) {
            return std::atan2(points[i + 1].y - points[i].y, std::trunc(points[i + 1].x - points[i].x));
        };
        std::vector<Piece> pieces;
        const Color color = toUint32(colors[line]);
        float x = 0;
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            const float run = std::trunc(points[i + 1].x - points[i].x);
            // The last segment is cut as if a level one followed.
            const float bend = ((i + 2 < points.size() ? angle(i + 1) : 0) - angle(i)) / 2;
            // The slanted length plus the reach of the mitre. From (0, 0) to (100, 100), with a
            // level segment after it, this is 141 + 1.66, cut to 142.
            const float length =
                std::trunc(std::trunc(run / std::fabs(std::cos(angle(i)))) + WIDTH * std::fabs(std::tan(bend)));
            const std::string name = nameOf(int(line), int(i));
            // Each line has its own row in the texture, and its segments follow each other from
            // left to right.
            drawn.segments.push_back({name,
                                      {x, float((WIDTH + GAP) * int(line)), length, WIDTH},
                                      bend,
                                      {color, color, color, color}});
            pieces.push_back({name, points[i], angle(i)});
            x += length + GAP;
        }
        // A line with fewer than two points is added empty, so that the indices of the others
        // still fit.
        drawn.lines.push_back(std::move(pieces));
    }
    return drawn;
}

}
