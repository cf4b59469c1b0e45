// Cabinets of different materials. Each material is a function that returns height and colour of the frame's
// surface at a point. The light from above is computed from the heights.
#include "content/Materials.h"

#include "content/Relief.h"
#include "content/noise.h"
#include "content/parts.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace dunmire::content {

namespace {

// Paints cabinet frames, plates, house fronts and carved letters by asking a material for its
// surface at one point after another. Callers name a material by string, and material() finds its
// row in MATERIALS or throws. rim(), the posts in frame() and carvedLetter() then give `carve` a
// callback that turns a pixel into a Spot in material units, passes it to the row's function and
// adjusts the Surface that comes back. In rim() the surface's `reach` decides how far the pixel is
// covered, so a material shapes its own outline. Finished layers are stacked from back to front,
// with a blurred silhouette as shadow below the painted layer.
constexpr double PI = std::numbers::pi;
constexpr double HALF = 30; ///< half of the frame's width

/// A point of the frame. `along` is the distance from the middle of the side, `across` the distance from the
/// middle of the frame's width, outward.
struct Spot {
    // Both are signed and in material units, not pixels: `across` is -30 at the inner edge and 30
    // at the outer edge. Icicles, lace and other hanging parts use values above 30.
    double along, across;
    // Position in the whole picture, in the same units. Grain taken from x and y runs on around a
    // corner, where `along` changes its axis.
    double x, y;
    // Both are false on the left and right sides. Posts and letters leave them out, which also
    // makes them false, so snow, icicles and slime stay away from those.
    bool above, below; ///< the point is on the upper side; on the lower side
};

// --- patterns

double tube(double across, double radius) {
    return std::sqrt(std::max(0.0, radius * radius - across * across));
}
/// Distance from the middle of the nearest piece, if the side consists of pieces of the given length.
double inPiece(double along, double length) { return along - length * std::round(along / length); }
// Number of the piece that inPiece() measures from. It is negative on one half of the side, so
// code that takes a remainder of it must allow for that.
int piece(double along, double length) { return int(std::round(along / length)); }
double dome(double along, double across, double radius) {
    return std::sqrt(std::max(0.0, radius * radius - along * along - across * across));
}

// --- materials

Surface bone(const Spot& at) {
    const double in = inPiece(at.along, 176), joint = std::abs(in) / 88;
    // `joint` is 0 in the middle of a bone and 1 at its ends. The sixth power keeps the shaft at a
    // reach of about 15 for most of its length and widens it to 29 only near the joint.
    Surface is{.shine = 0.35, .reach = 15 + 14 * std::pow(joint, 6)};
    const double cracks = rough(at.x / 9, at.y / 9);
    is.color = mixed(0xF4E8C8, 0x9A7C50, step(0.5, 0.8, cracks) * 0.8);
    is.height = tube(at.across, is.reach) + 2 * cracks;
    // The last 11 units at both ends of a bone form a metal cuff, 22 units wide across the joint.
    // The dome adds rivets at 83 units from the bone's middle, 14 to either side of the bar's
    // centre line.
    if (std::abs(in) > 77) {
        is.reach = 29;
        is.height = tube(at.across, 36) + 2 + dome(std::abs(in) - 83, std::abs(at.across) - 14, 5);
        is.color = mixed(0x4A4A54, 0x6E4630, rough(at.x / 6, at.y / 6));
        is.shine = 0.7;
    }
    return is;
}

Surface bamboo(const Spot& at) {
    const bool outer = at.across > 0;
    // Two canes lie side by side, each 29 wide, so `across` is measured again from the axis of the
    // nearer cane. The outer one is shifted by 40 units, so that the nodes of the two don't line
    // up.
    const double across = std::abs(at.across) - 14.5, in = inPiece(at.along + (outer ? 40 : 0), 112);
    Surface is{.shine = 0.7};
    const double node = std::exp(-in * in / 14);
    is.height = tube(across, 14.5) + 3 * node;
    is.color = mixed(mixed(0xC8B04A, 0x7A9A3A, rough(at.along / 60, at.across / 3)), 0x5A4214, 0.7 * node);
    if (std::abs(inPiece(at.along + 28, 224)) < 9) { // bound with a red cord
        is.height = tube(at.across, 34) + 1.5 * std::cos(at.along * PI / 3);
        is.color = 0xB8141E;
    }
    return is;
}

Surface ice(const Spot& at) {
    Surface is{.shine = 1.3};
    const double facets = std::abs(noise(at.x / 34, at.y / 34) - noise(at.y / 27 + 9, at.x / 31));
    const double deep = rough(at.x / 14, at.y / 14);
    is.height = 42 * facets + 6 * deep + 0.7 * tube(at.across, HALF);
    is.color = mixed(mixed(0x3A8AD0, 0xBCE8FF, step(0.1, 0.55, facets + 0.5 * deep)), 0xFFFFFF,
                     step(0.66, 0.8, deep));
    const double drop = noise(at.along / 11, 3);
    // Icicles hang every 38 units, only outward and only from the lower side. The fifth power
    // makes them narrow, and the noise varies their length. rim() drops points beyond 61 units, so
    // a longer reach would be cut off flat.
    if (at.below) is.reach = at.across > 0 ? HALF + 29 * std::pow(std::abs(std::sin(at.along * PI / 38)), 5) * drop : HALF;
    if (at.above && at.across > 8 - 8 * noise(at.along / 30, 1)) { // snow on top of the ice
        is.reach = HALF + 13 * noise(at.along / 40, 8);
        is.height = 34 + 9 * noise(at.along / 22, at.across / 22);
        is.color = 0xF4FAFF;
        is.shine = 0.1;
    }
    return is;
}

Surface gingerbread(const Spot& at) {
    Surface is{.shine = 0.15};
    const double crumbs = rough(at.x / 5, at.y / 5);
    is.height = std::min(9.0, (HALF - std::abs(at.across)) * 0.9) + 3 * crumbs;
    is.color = mixed(0xC07A34, 0x7A3E12, crumbs);
    // The icing's wave has a period of 76, the same as the spacing of the candies, so it passes
    // the middle of the bar exactly where a candy sits. The candy is tested later and covers it.
    const double wave = at.across - 15 * std::sin(at.along * PI / 38), icing = tube(wave * 0.8, 5.5);
    const double in = inPiece(at.along, 76), candy = dome(in, at.across + 1, 11);
    constexpr uint32_t CANDIES[] = {0xE8283A, 0x2FBF62, 0xFFC83A, 0x3D8BFF, 0xFF6AB8};
    if (icing > 0) {
        is.height = 12 + icing;
        is.color = 0xFFF8EE;
        is.shine = 0.5;
    }
    if (candy > 0) {
        is.height = 13 + candy;
        // The 50 keeps the remainder from being negative for pieces down to -50, because a
        // negative one would become a huge index. Piece -2 gives 48 % 5 = 3, the blue candy; it
        // must stay a multiple of 5 for piece 0 to take the first colour.
        is.color = CANDIES[size_t(piece(at.along, 76) + 50) % 5];
        is.shine = 1.4;
    }
    return is;
}

Surface brass(const Spot& at) {
    const double in = inPiece(at.along, 148), ring = std::abs(in) > 66 ? 1 : 0;
    Surface is{.shine = 1.3, .reach = ring ? 30.0 : 22.0};
    // The tube's radius is 2 more than the reach, so the pipe still has some height at its outline
    // instead of running down to 0: at across 22 it is sqrt(24 * 24 - 22 * 22), about 9.6.
    is.height = tube(at.across, is.reach + 2) + (ring ? 3 + 1.5 * std::cos((std::abs(in) - 74) * 0.9) : 0);
    is.color = mixed(0xE0A23A, 0x8A5014, rough(at.along / 40, at.across / 6));
    // `pane` is 0 along the middle 68 units and then grows, so the distance below describes a
    // window with straight sides and round ends, 94 long and 26 wide.
    const double pane = std::max(std::abs(in) - 34, 0.0);
    if (const double glass = tube(std::hypot(pane, at.across), 13); glass > 0) {
        is.height = 20 + 0.5 * glass;
        is.color = mixed(0x0E5A52, 0x8AFFD8, step(-8, 12, at.across + 5 * std::sin(at.along / 5)));
        is.shine = 2;
        is.glow = 0.3;
    }
    return is;
}

Surface stone(const Spot& at) {
    const int row = at.across > 0 ? 1 : 0;
    // The outer row is shifted by half a stone, plus a small amount that depends on the row, so
    // that the joints of the two rows are staggered.
    const double length = 92, along = at.along + (row ? 46 : 0) + 10 * hashed(row, 4), in = inPiece(along, length);
    // Distance to the nearest joint, either between two stones of a row or along the line between
    // the rows. With in = 40 and across = 20 it is min(46 - 40, 20) = 6.
    const double edge = std::min(length / 2 - std::abs(in), std::abs(at.across));
    const double grain = rough(at.x / 12, at.y / 12), shade = hashed(piece(along, length), row);
    Surface is{.shine = 0.08, .reach = HALF - 3 + 6 * noise(at.along / 14, 5)};
    is.height = 11 * step(0, 6, edge) + 9 * grain + 4 * shade;
    is.color = mixed(mixed(0x8E8E86, 0x55564E, grain), 0xA89C84, 0.5 * shade);
    const double moss = rough(at.x / 24 + 5, at.y / 24) + (at.above ? 0.12 : 0.0) - 0.05 * row;
    if (moss > 0.56) {
        is.height += 5 + 6 * noise(at.x / 3, at.y / 3);
        is.color = mixed(0x3E6A1E, 0x8ABF3A, noise(at.x / 4, at.y / 4));
        if (at.below && at.across > 0) is.reach += 26 * std::pow(noise(at.along / 7, 2), 2);
    }
    return is;
}

Surface canvas(const Spot& at) {
    Surface is{.shine = 0.2};
    // The cosine is positive for 40 units and negative for the next 40, which gives the two
    // colours. It is 0 at each seam, so the awning's outer edge below swings from 30 in a stripe's
    // middle to 16 at the seam. Bulbs come every 80 units, on the middle of the red stripes.
    const double stripe = std::cos(at.along * PI / 40);
    is.height = 12 + 5 * std::sin(at.along * PI / 40) + 0.3 * tube(at.across, HALF);
    is.color = mixed(stripe > 0 ? 0xE02A34 : 0xFFF4DC, 0x3A0A14, 0.1 * rough(at.x / 3, at.y / 3));
    is.reach = at.across > 0 ? 16 + 14 * std::sqrt(std::abs(stripe)) : HALF;
    if (at.across < -17) { // a golden rope along the inner edge
        is.height = 12 + tube(at.across + 23.5, 7) + 1.6 * std::sin((at.along + at.across * 1.6) * 0.7);
        is.color = 0xF0B83A;
        is.shine = 0.8;
    }
    if (const double bulb = dome(inPiece(at.along, 80), at.across - 1, 9); bulb > 0) {
        is.height = 18 + bulb;
        is.color = 0xFFF2B0;
        is.glow = 0.75;
    }
    return is;
}

Surface coral(const Spot& at) {
    Surface is{.shine = 0.4};
    // A ridge stands where the noise crosses 0.5, and falls off on both sides. The value can drop
    // below 0 (noise 0 gives -0.2), so it is clamped before it mixes colours.
    const double branches = 1 - 2.4 * std::abs(noise(at.x / 17, at.y / 17) - 0.5), fine = noise(at.x / 4, at.y / 4);
    is.reach = 22 + 24 * noise(at.along / 13, at.across > 0 ? 2 : 6);
    // Branches may grow outward past the frame, but on the inner side they stop at its edge, or
    // they would cover the reels.
    if (at.across < 0) is.reach = std::min(is.reach, HALF);
    is.height = 22 * branches + 5 * fine + 0.4 * tube(at.across, 40);
    is.color = mixed(mixed(0x8A1E4A, 0xFF7A6A, std::clamp(branches, 0.0, 1.0)), 0xFFE0C8, 0.5 * step(0.6, 0.9, fine));
    if (const double pearl = dome(inPiece(at.along + 40, 190), at.across, 13); pearl > 0) {
        is.height = 26 + pearl;
        is.color = 0xF8F0FF;
        is.shine = 1.6;
    }
    return is;
}

Surface velvet(const Spot& at) {
    Surface is{.shine = 0.35};
    // Each sine is 0 on one set of diagonals, 44 units apart. Their product is therefore 0 on a
    // lattice of diamonds, which becomes the golden seams, and rises to a cushion inside each
    // diamond.
    const double a = std::sin((at.along + at.across) * PI / 44), b = std::sin((at.along - at.across) * PI / 44);
    const double tuft = std::sqrt(std::abs(a * b));
    is.height = 10 + 15 * tuft;
    is.color = mixed(0x4A0620, 0xB81E48, tuft);
    if (tuft < 0.16) {
        is.color = 0xF0C060;
        is.shine = 1.2;
    }
    if (at.across > 17) { // lace along the outer edge
        const double arch = std::abs(std::sin(at.along * PI / 30));
        is.reach = 27 + 15 * std::sqrt(arch);
        // Negative inside a hole of radius 4.5. The holes sit at along = 15, 45 and so on, below
        // the peaks of the arches. The same value sinks the height: 16 - 4.5 = 11.5 in a hole's
        // centre, against 20 on the lace.
        const double hole = std::hypot(inPiece(at.along + 15, 30), at.across - 30) - 4.5;
        is.color = hole < 0 ? 0x6A4A58 : mixed(0xFFF6EA, 0xD8B8B0, 0.5 + 0.5 * std::sin(at.across * 2));
        is.height = 16 + std::min(4.0, hole);
    }
    if (at.across < -22) {
        is.height = 14 + tube(at.across + 26, 5);
        is.color = 0xE8B04A;
        is.shine = 1;
    }
    return is;
}

Surface pipes(const Spot& at) {
    const double in = inPiece(at.along + 60, 210), rust = rough(at.x / 15, at.y / 15);
    const bool flange = std::abs(in) < 13;
    Surface is{.shine = 0.5 * (1 - rust), .reach = flange ? 30.0 : 23.0};
    is.height = tube(at.across, is.reach + 1) + 2 * rust;
    is.color = mixed(0x7A8488, 0xA8501A, step(0.34, 0.62, rust));
    if (flange) {
        // A groove 2.4 wide marks where the two halves of the flange meet. The bolts stand 7 units
        // to either side of it, in rows of three at across -18, 0 and 18.
        is.height = 22 + (std::abs(in) < 1.2 ? -6 : 0) + dome(std::abs(in) - 7, inPiece(at.across, 18), 4);
        is.color = mixed(0x4E5658, 0x7A3A14, rust);
    }
    const double slime = 15 * noise(at.along / 12, 4) - 2;
    // Slime starts between the middle and the outer edge: noise of 0 puts its upper border at 20,
    // noise of 1 at 5. This comes last because it covers pipe and flange alike.
    if (at.below && at.across > 18 - slime) {
        is.reach = 23 + 30 * std::pow(noise(at.along / 9, 7), 3);
        is.height = 24;
        is.color = 0x7ADA3A;
        is.shine = 1.3;
        is.glow = 0.25;
    }
    return is;
}

Surface wood(const Spot& at) {
    Surface is{.shine = 0.22};
    const double grain = noise(at.along / 50, at.across / 2.6 + 3 * noise(at.along / 70, at.across / 20));
    is.color = mixed(0x9A6230, 0x4A2A10, grain);
    is.height = std::min(12.0, 1.5 * (HALF - std::abs(at.across))) + 1.6 * grain;
    // a carved vine
    const double vine = at.across - 9 * std::sin(at.along * PI / 58);
    // Leaves come every 58 units, where the vine crosses the middle, and alternate sides. An odd
    // negative piece has remainder -1, which also counts as true, so the alternation holds on both
    // halves of the side.
    const double in = inPiece(at.along, 58), side = piece(at.along, 58) % 2 ? 1 : -1;
    const double leaf = std::hypot(in / 17, (at.across - side * 9) / 8);
    if (std::abs(vine) < 2.8 || leaf < 1) {
        // Inside the leaf's ellipse the height is a dome of up to 7 with a midrib 2 lower; the
        // rest of the vine is a flat 4. The shape is added to the plank's height, so the grain
        // stays visible in the carving.
        is.height += leaf < 1 ? 7 * (1 - leaf * leaf) - (std::abs(at.across - side * 9) < 0.9 ? 2 : 0) : 4;
        is.color = mixed(is.color, 0xE0A860, 0.5);
    }
    if (std::abs(at.across) > 23 && std::abs(at.across) < 25) is.height -= 4;
    return is;
}

Surface neon(const Spot& at) {
    Surface is{.shine = 0.6};
    is.height = std::min(8.0, HALF - std::abs(at.across));
    is.color = 0x1E1A34;
    const double pink = std::abs(at.across - 12), blue = std::abs(at.across + 12);
    const bool gap = std::abs(inPiece(at.along, 236)) > 112;
    // The pink tube is interrupted for 12 units in every 236. There a distance of 40 stands in for
    // the tube's own, so that it gives practically no light and the blue one decides alone.
    const double near = std::min(gap ? 40 : pink, blue);
    const uint32_t light = !gap && pink < blue ? 0xFF4AC0 : 0x3AE8FF;
    // Falls from 1 on the tube's axis to about 0.86 at 3 units and 0.19 at 10. The same value
    // tints the dark board, so this must precede the colour.
    is.glow = std::exp(-near * near / 60);
    is.color = near < 3 ? lighter(light, 0.75) : mixed(is.color, light, is.glow);
    if (near < 5) is.height = 9 + tube(near, 5);
    return is;
}

Surface sandstone(const Spot& at) {
    Surface is{.shine = 0.1};
    const double grain = rough(at.x / 7, at.y / 7);
    is.color = mixed(0xE8BE78, 0xA87434, grain);
    is.height = std::min(10.0, 1.3 * (HALF - std::abs(at.across))) + 3 * grain;
    if (const double edge = std::abs(at.across); edge > 19) {
        const bool blue = piece(at.along, 26) % 2;
        is.color = edge < 21 ? 0x5A3A14 : blue ? 0x1E6AA8 : 0xE0A020;
        is.shine = 0.7;
        // Returning here keeps the carved signs out of the painted border.
        return is;
    }
    // carved signs: eye, wave, feather, sun
    const double in = inPiece(at.along, 46), across = at.across;
    bool cut = false;
    // The 40 keeps the remainder from being negative for pieces down to -40: piece -3 gives 37 % 4
    // = 1, the wave. A negative remainder would land in the default case, the sun.
    switch ((piece(at.along, 46) + 40) % 4) {
        case 0: cut = std::abs(std::hypot(in / 1.7, across) - 7) < 1.5 || std::hypot(in, across) < 3; break;
        case 1: cut = std::abs(in) < 16 && std::abs(std::abs(across) - 5 - 3 * std::sin(in * 0.6)) < 1.6; break;
        case 2: cut = (std::abs(in) < 1.6 && std::abs(across) < 13) || (std::abs(across) < 12 && std::abs(std::abs(in) - 7 + across / 3) < 1.6); break;
        default: cut = std::hypot(in, across) < 6 || (std::hypot(in, across) < 13 && std::hypot(in, across) > 8.5 && std::sin(8 * std::atan2(across, in)) > 0.2);
    }
    if (cut) {
        is.height -= 6;
        is.color = darker(is.color, 0.55);
    }
    return is;
}

Surface marble(const Spot& at) {
    Surface is{.shine = 0.8};
    const double vein = std::abs(rough(at.x / 50, at.y / 50) - 0.5);
    is.color = mixed(0x8A94A0, 0xF6F4EE, step(0, 0.07, vein));
    is.height = std::min(10.0, 1.4 * (HALF - std::abs(at.across)));
    // a golden meander
    const double in = inPiece(at.along, 44), across = at.across;
    // Each bracket is one stroke, 4 units wide: the absolute value fixes its line, and the other
    // limits fix its ends. The third, for example, runs across the bar at in = -18. All limits lie
    // within -22 to 22, the extent of one piece.
    const bool line = (std::abs(across - 15) < 2 && in < 14) || (std::abs(across + 15) < 2 && in > -18) ||
                      (std::abs(in + 18) < 2 && std::abs(across) < 17) || (std::abs(in - 14) < 2 && across > -3 && across < 17) ||
                      (std::abs(across + 3) < 2 && in > -6 && in < 16) || (std::abs(in + 6) < 2 && across > -5 && across < 7);
    if (line) {
        is.height += 3;
        is.color = 0xD8A02A;
        is.shine = 1.2;
    }
    return is;
}

Surface gold(const Spot& at) {
    Surface is{.shine = 1.1};
    is.height = std::abs(at.across) > 17 ? 12 + tube(std::abs(at.across) - 23.5, 7) : 10;
    is.color = std::abs(at.across) > 17 ? 0xF0B43A : 0x8A1E2E;
    if (const double bulb = dome(inPiece(at.along, 52), at.across, 9); bulb > 0) {
        is.height = 12 + bulb;
        is.color = 0xFFF4C0;
        is.glow = 0.8;
    }
    return is;
}

struct Material {
    const char* name;
    Surface (*surface)(const Spot&);
    const char* corner; ///< emoji on the frame's corners
    uint32_t socket;    ///< colour of the disc below the corner's emoji
    const char* face;   ///< font of the letters A, K, Q, J
};
// A row is all that connects a material with the rest: its name is the key for material() and part
// of the atlas path, and materials() lists the rows in this order. The strings are literals, so
// pointers to them stay valid for the whole run.
constexpr Material MATERIALS[] = {
    {"bone", bone, "💀", 0x3A3A44, "StayPuft"},
    {"bamboo", bamboo, "🏮", 0x8A1018, "Kaushan Script"},
    {"ice", ice, "❄️", 0xDCF2FF, "League Spartan"},
    {"gingerbread", gingerbread, "🍬", 0xFFF4E4, "StayPuft"},
    {"brass", brass, "⚙️", 0xB8762A, "GFS Theokritos"},
    {"stone", stone, "🌿", 0x5E6056, "League Spartan"},
    {"canvas", canvas, "🎪", 0xE8B43A, "GFS Theokritos"},
    {"coral", coral, "🐚", 0xFF9A8A, "StayPuft"},
    {"velvet", velvet, "🌹", 0xD89A3A, "Averia Serif GWF"},
    {"pipes", pipes, "☣️", 0x5E4A3A, "Bebas Neue"},
    {"wood", wood, "🍂", 0x7A4A20, "Averia Serif GWF"},
    {"neon", neon, "⭐", 0x2A2450, "Bebas Neue"},
    {"sandstone", sandstone, "🪲", 0x1E5A98, "Averia Serif GWF"},
    {"marble", marble, "🏺", 0xE8E4DA, "Averia Serif GWF"},
    {"gold", gold, "💎", 0xB87A1A, "League Spartan"}};

const Material& material(std::string_view name) {
    for (const Material& known : MATERIALS)
        if (name == known.name) return known;
    throw std::runtime_error("unknown material of a cabinet: " + std::string(name));
}

// --- the frame

/// Paints the frame of a window with round corners.
void rim(Picture& picture, const Box& middle, double radius, double scale, const Material& of) {
    const double halfWidth = middle.width / 2, halfHeight = middle.height / 2;
    const double centreX = middle.x + halfWidth, centreY = middle.y + halfHeight;
    carve(picture, picture.all(), [&](double x, double y, double& cover) {
        const double fromX = x - centreX, fromY = y - centreY;
        const double overX = std::abs(fromX) - halfWidth + radius, overY = std::abs(fromY) - halfHeight + radius;
        // Signed distance to the rounded rectangle, negative inside. For a box of 200 by 100 with
        // radius 20, a point 110 right of the centre has overX = 30 and overY = -30, so across =
        // 30 + 0 - 20 = 10: ten pixels outside.
        const double across = std::hypot(std::max(overX, 0.0), std::max(overY, 0.0)) +
                              std::min(std::max(overX, overY), 0.0) - radius;
        // The band is wider outward than inward, to leave room for hanging parts. A material's
        // reach has no effect outside it.
        if (across * scale < -HALF - 1 || across * scale > 2 * HALF + 1) return Surface{};
        // The side a point belongs to changes on the corner's diagonal, where `along` switches
        // from x to y. Patterns that depend on `along` have a seam there; frame() puts its corner
        // discs over it.
        const bool flat = overY > overX;
        const Spot spot{.along = (flat ? fromX : fromY) * scale,
                        .across = across * scale,
                        .x = x * scale,
                        .y = y * scale,
                        .above = flat && fromY < 0,
                        .below = flat && fromY > 0};
        const Surface surface = of.surface(spot);
        // Back in pixels, so that the outline is softened over one pixel at any scale: cover is
        // 0.5 exactly at the reach and 1 from half a pixel further in.
        cover = std::clamp((surface.reach - std::abs(spot.across)) / scale + 0.5, 0.0, 1.0);
        return surface;
    });
}

Picture frame(const Material& of) {
    // The edge is 90 pixels: 60 for the bar and 30 for ornaments. The picture is thus 1240 by 820
    // around a window of 1060 by 640.
    constexpr int EDGE = int(2 * HALF) + CABINET_MARGIN, WIDTH = 1060 + 2 * EDGE, HEIGHT = 640 + 2 * EDGE;
    Picture picture(WIDTH, HEIGHT);
    const Box window = picture.all().inset(EDGE);
    picture.panel(window.inset(-12), 8, Gradient(0x0A0612, 0x14101C));
    // the reels are dark, with a little light from the front
    for (int reel = 0; reel < 5; ++reel) {
        // Five strips of 200 with a pitch of 210 leave gaps of 10, which the posts below fill.
        // Changing one of these numbers means changing both loops.
        const Box strip{window.x + 10 + 210 * reel, window.y, 200, window.height};
        picture.panel(strip, 0, Gradient(0x221C2C, 0x221C2C));
        const Paint lit{0x8A7CA0, 0.5}, dark{0x8A7CA0, 0};
        picture.panel({strip.x, strip.y + strip.height * 0.2, strip.width, strip.height * 0.3}, 0, {dark, lit});
        picture.panel({strip.x, strip.y + strip.height * 0.5, strip.width, strip.height * 0.3}, 0, {lit, dark});
    }
    // posts of the same material between the reels
    for (int post = 1; post < 5; ++post) {
        const Box box{window.x + 210 * post, window.y, 10, window.height};
        carve(picture, box, [&](double x, double y, double& cover) {
            const double across = (x - box.x - 5) * 4.6;
            Surface surface = of.surface({.along = (y - HEIGHT / 2.0) * 2, .across = across, .x = x * 2, .y = y * 2});
            // The posts fill their box completely, whatever the material's reach. Their shape
            // comes from the tube, in pixels, and the material only adds a quarter of its own
            // relief.
            cover = 1;
            surface.height = 0.25 * surface.height + tube(across / 4.6, 6);
            return surface;
        });
    }
    Picture material(WIDTH, HEIGHT);
    // Painted into a picture of its own, because the shadow needs the silhouette of the bar alone.
    // The centre line lies 30 outside the window, so the bar's inner edge meets the window's edge.
    rim(material, window.inset(-HALF), 34, 1, of);
    picture.picture(material.silhouette({0x000000, 0.75}).blurred(7), {0, 5, double(WIDTH), double(HEIGHT)});
    picture.picture(material, picture.all());
    picture.frame(window.inset(-3), 6, 3, Paint{0x000000, 0.55});

    constexpr double SIZE = 84;
    for (const double x : {window.x - HALF, window.x + window.width + HALF}) {
        for (const double y : {window.y - HALF, window.y + window.height + HALF}) {
            const Box corner{x - SIZE / 2, y - SIZE / 2, SIZE, SIZE};
            picture.withShadow(5, 5, 0.7, [&](Picture& layer) {
                layer.ellipse(corner, {lighter(of.socket, 0.45), darker(of.socket, 0.6)});
                layer.ellipse(corner.inset(6), {darker(of.socket, 0.45), lighter(of.socket, 0.1)});
                layer.emoji(of.corner, corner.inset(13));
            });
        }
    }
    return picture;
}

/// A dark plate for numbers, with a thin frame of the material.
Picture plate(const Material& of, int width, int height) {
    Picture picture(width, height);
    constexpr double RIM = 7;
    picture.panel(picture.all().inset(RIM), height / 2.0 - RIM, Gradient(0x0A0612, 0x241C30));
    // so thin, the grain would be speckles: it melts into a bar between two edges, but for tubes, which have none
    Picture bar(width, height);
    rim(bar, picture.all().inset(RIM + 1), height / 2.0 - RIM - 1, HALF / RIM, of);
    if (std::string_view(of.name) == "neon") {
        picture.picture(bar, picture.all());
    } else {
        const Picture smooth = bar.blurred(1);
        // Blurring thins out the bar's edges, so it is laid on three times to make it solid again.
        for (int i = 0; i < 3; ++i) picture.picture(smooth, picture.all());
        const uint32_t light = lighter(of.socket, 0.5), dark = darker(of.socket, 0.5);
        picture.frame(picture.all().inset(1), height / 2.0 - 1, 2, {light, dark});
        picture.frame(picture.all().inset(2 * RIM - 1), height / 2.0 - 2 * RIM, 2, {dark, light});
    }
    picture.gloss(picture.all().inset(2 * RIM), height / 2.0 - 2 * RIM, 0.12);
    return picture;
}

}

std::vector<std::string> materials() {
    std::vector<std::string> names;
    for (const Material& known : MATERIALS) names.emplace_back(known.name);
    return names;
}

std::string cabinetPath(std::string_view name) {
    // Uses the name from the table, so an unknown material throws here instead of giving a path to
    // nothing.
    return fmt::format("{}slots/cabinets/{}.ta", Pack::LOAD_PATH, material(name).name);
}

void frontOf(std::string_view name, Picture& picture) {
    constexpr double WIDE = 13; // half of the width of the front's posts
    Picture front(picture.width(), picture.height());
    // The bar's outer edge falls one pixel outside the picture, so no gap shows along the border.
    rim(front, front.all().inset(WIDE - 1), 10, HALF / WIDE, material(name));
    picture.frame(picture.all(), 0, WIDE, Paint{0x0A0612, 0.9});
    picture.picture(front.silhouette({0x000000, 0.8}).blurred(5), {0, 5, picture.all().width, picture.all().height});
    picture.picture(front, picture.all());
}

const char* signFaceOf(std::string_view name) {
    // the material's own font is hard to read in small sizes, so signs may use another one
    const std::string_view face = material(name).face;
    // data() can serve as a C string only because `face` views a whole literal from the table.
    return face == "StayPuft" ? "Lobster Two" : face.data();
}

Picture carvedLetter(std::string_view letter, std::string_view name, uint32_t tint, int size) {
    const Material& of = material(name);
    const double s = size;
    Picture shape(size, size);
    shape.text(letter, shape.all().inset(s * 0.03), {.size = s, .fill = 0xFFFFFF, .face = of.face});
    // the surface rises with the distance from the letter's edge
    const Picture inner = shape.blurred(s * 0.02), outer = shape.blurred(s * 0.05);
    const uint32_t *cover = shape.pixels(), *near = inner.pixels(), *far = outer.pixels();
    auto alpha = [](uint32_t pixel) { return double(pixel >> 24) / 255; };
    Picture body(size, size);
    carve(body, {0, 0, s - 1, s - 1}, [&](double x, double y, double& covered) {
        // Row by row index into the three pictures, which all have this size. For size 200 the
        // point (10, 3) is pixel 610. x and y must stay below `size`, or the read leaves the
        // pixels.
        const size_t at = size_t(y) * size_t(size) + size_t(x);
        covered = alpha(cover[at]);
        const double scale = 200 / s;
        // The letter counts as 200 units wide at any size, so its texture scales with it. The
        // factor 0.3 squeezes its height to -30 to 30, the full width of the frame's bar.
        Surface is = of.surface({.along = (x - s / 2) * scale, .across = (y - s / 2) * scale * 0.3, .x = x * scale, .y = y * scale});
        // Only the green channel serves as the material's brightness. It gives 0.8 to 1.05,
        // limited to 1 below, so the tint decides the letter's colour and the material merely
        // shades it.
        const double shade = 0.8 + 0.25 * (double(is.color >> 8 & 255) / 255);
        const uint32_t color = mixed(lighter(tint, 0.6), lighter(tint, 0.05), y / s);
        is.color = mixed(mixed(0, color, std::min(shade, 1.0)), is.color, 0.12);
        is.height = s * 0.016 * alpha(near[at]) + s * 0.03 * alpha(far[at]) + 0.08 * is.height;
        is.glow = 0.55;
        return is;
    });
    Picture picture(size, size);
    const Picture rim = shape.silhouette({darker(tint, 0.75)});
    picture.picture(shape.silhouette({0x000000, 0.8}).blurred(s * 0.03), {0, s * 0.03, s, s});
    // Sixteen copies shifted around a full circle, 22.5 degrees apart, form a dark outline; at
    // size 200 it is 3.6 pixels wide. The body has to follow, because it covers their middle.
    for (int i = 0; i < 16; ++i)
        picture.picture(rim, {s * 0.018 * std::cos(i * PI / 8), s * 0.018 * std::sin(i * PI / 8), s, s});
    picture.picture(body, picture.all());
    return picture;
}

Atlas cabinetOf(std::string_view name) {
    const Material& of = material(name);
    Atlas atlas;
    atlas.add("frame", frame(of));
    atlas.add("win_plate", plate(of, 960, 92));
    Picture jackpot = plate(of, 780, 84);
    // The word takes the left end of the plate and leaves the rest free. It must be drawn before
    // the picture is moved into the atlas.
    jackpot.text("JACKPOT", {28, 2, 200, 84}, {.size = 38, .fill = house::gold()});
    atlas.add("jackpot_plate", std::move(jackpot));
    return atlas;
}

}
