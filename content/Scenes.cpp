// The places of the machines. Each kind of place is a function that builds a stage: its surfaces, lamps and
// objects. The machine covers the middle of the screen, so the characteristic objects stand at the sides.
#include "content/Scenes.h"

#include "content/Pine.h"
#include "content/Stage.h"
#include "content/noise.h"

#include <cairo.h>
#include <fmt/format.h>

#include <numbers>
#include <sstream>
#include <stdexcept>

namespace dunmire::content {

namespace {

constexpr double PI = std::numbers::pi;

/// A stage and the colours of its machine.
struct Site : Stage {
    Site(int width, int height, const Air& air, const Scene& scene)
        : Stage(width, height, air), accent(rgb(scene.accent)), glowing(rgb(scene.glow)), things(scene.things) {
    }
    Rgb accent, glowing;
    // Refers to the list inside the scene that was given to the constructor, so that scene must
    // outlive the site. paintScene keeps to this, because its parameter lives until the function
    // returns.
    const Value& things;
    // Besides room, underWater reads this flag: it then raises the sea bed to a slope and leaves
    // out the water plants.
    bool bare = false; ///< a room's back wall has neither windows nor lamps, because something stands there
    // Dusk counts as dark here. A painter that needs to tell dusk from night compares the time
    // itself, as forest does for its lamp and field for the colour of its leaves.
    bool dark() const { return air().time != Air::DAY; }
    // The number is chosen by seed * 131 + n alone, so callers keep their uses apart by adding
    // offsets such as 30 or 500 to n. Ranges of neighbouring seeds overlap: seed 2 with n = 5 asks
    // for 267, and so does seed 1 with n = 136.
    double chance(int n) const { return hashed(air().seed * 131 + n, 17); }
    /// The n-th object of the scene; the list is repeated.
    std::string_view thing(size_t n) const { return things[n % things.size()].text(); }
    /// Puts objects at the sides, the farthest first. The first object in the list gets the last place.
    void furnish(std::initializer_list<std::pair<Point3, double>> places) {
        // n counts down before it is used, so four places ask for the things 3, 2, 1 and 0. With
        // two things in the list they show 1, 0, 1, 0. The test for an empty list is essential,
        // because thing() divides by the size of the list.
        size_t n = places.size();
        for (const auto& [foot, height] : places)
            if (--n; !things.empty()) emoji(thing(n), foot, height);
    }
};

Rgb tone(uint32_t color) { return rgb(color); }

// --- materials of surfaces

Matter planks(double along, double across, double width, Rgb wood) {
    // Rounding down, rather than toward zero, lets the pattern continue evenly across negative
    // positions. With a width of 0.3, a point at 0.75 lies in plank 2, halfway across it. Each
    // plank gets its own shift, so the joints between boards, 2.6 apart, don't line up from plank
    // to plank.
    const int plank = int(std::floor(across / width));
    const double in = across / width - plank, shift = hashed(plank, 3) * 4;
    const int board = int(std::floor((along + shift) / 2.6));
    const double grain = rough(along * 1.3 + plank * 7, across * 24), end = (along + shift) / 2.6 - board;
    // The fractions are turned back into lengths before they are compared. Otherwise a joint at
    // the end of a board would be much wider than one along its side, as a board is 2.6 long but
    // only `width` wide.
    const double gap = std::min({in * width, (1 - in) * width, end * 2.6, (1 - end) * 2.6});
    return {.color = wood * float(0.55 + 0.35 * hashed(plank, board) + 0.5 * (grain - 0.5)) *
                     float(step(0, 0.02, gap)),
            .height = 0.012 * grain + 0.02 * step(0, 0.03, gap)};
}

Matter bricks(double along, double up, double width, double height, Rgb stone) {
    // Odd rows are moved by half a brick. `row & 1` is also 1 for negative odd rows, where `row %
    // 2` would give -1. For bricks of 0.5 by 0.2, the point (0.6, 0.3) lies in row 1 at 1.2 + 0.5
    // = 1.7, so in brick 1, with x = 0.35 and y = 0.1.
    const int row = int(std::floor(up / height));
    const double shifted = along / width + 0.5 * (row & 1);
    const int brick = int(std::floor(shifted));
    const double x = (shifted - brick) * width, y = up - row * height;
    const double edge = std::min({x, width - x, y, height - y}), worn = rough(along * 5, up * 5);
    // The noise moves the distance to the edge a little, which makes the edges ragged. Colour and
    // height both follow this one value, so that the dark mortar is also the recessed part.
    const double flat = step(0.008, 0.05, edge + 0.03 * (worn - 0.5));
    return {.color =
                blend(stone * 0.25f, stone * float(0.6 + 0.5 * hashed(brick, row) + 0.5 * (worn - 0.5)), flat),
            .height = 0.05 * flat + 0.03 * worn};
}

Matter cobbles(double x, double z, double size, Rgb stone) {
    const int row = int(std::floor(z / size));
    const double shifted = x / size + 0.5 * (row & 1);
    const int place = int(std::floor(shifted));
    const double dx = shifted - place - 0.5, dz = z / size - row - 0.5;
    // Each stone is the cap of a ball in the middle of its cell. Halfway along a cell's side the
    // root is taken of 0.27 - 0.25 = 0.02, so neighbours almost touch. In a corner the value is
    // 0.27 - 0.5, and the maximum with 0 keeps the root defined.
    const double dome = std::sqrt(std::max(0.0, 0.27 - dx * dx - dz * dz));
    return {.color = stone * float((0.45 + 0.5 * hashed(place, row)) * step(0, 0.2, dome)),
            .height = size * 0.4 * dome};
}

Matter tiles(double x, double z, double size, Rgb one, Rgb other) {
    const int column = int(std::floor(x / size)), row = int(std::floor(z / size));
    const double u = x / size - column, v = z / size - row;
    // The edge is a fraction of the tile, so joints grow with the tile's size, unlike those of
    // planks and bricks. The vein is thin because it follows the line on which the noise crosses
    // 0.5. Ripples and cracks in other places are made the same way.
    const double edge = std::min({u, 1 - u, v, 1 - v}), vein = std::abs(rough(x * 1.7, z * 1.7) - 0.5);
    const Rgb color = (column + row) & 1 ? one : other;
    return {.color = color * float((0.8 + 0.25 * step(0, 0.06, vein)) * step(0, 0.03, edge)),
            .height = 0.01 * step(0, 0.04, edge)};
}

Matter earth(double x, double z, Rgb low, Rgb high, double bumps) {
    // Two scales of noise share the work: the broad one picks the mixture of the two colours and
    // makes the swells, while the fine one varies the brightness and adds small bumps. `bumps`
    // scales the height alone and leaves the colours as they are.
    const double ground = rough(x * 1.1, z * 1.1), fine = rough(x * 7, z * 7);
    return {.color = blend(low, high, step(0.3, 0.75, ground)) * float(0.7 + 0.6 * fine),
            .height = bumps * (0.5 * ground + 0.14 * fine)};
}

Matter water(double x, double z, Rgb deep, Rgb light) {
    // The noise runs about three times as fast in z as in x, which draws the waves out sideways.
    // Callers that want larger or smaller waves scale both coordinates before the call, as deck
    // and junction do.
    const double waves = rough(x * 0.8, z * 2.4) + 0.4 * rough(x * 3, z * 8);
    return {.color = blend(deep, light, step(0.72, 1.15, waves)), .height = 0.05 * waves, .glow = 0.25};
}

/// A window with its frame, lit from within or showing the night. Positions are fractions of the window.
Matter pane(double x, double y, Rgb frame, Rgb light, double lit, int across, int down) {
    auto bar = [](double at, int count) {
        // Gives the distance to the nearest dividing line as a fraction of the whole window. For
        // at = 0.3 and two parts, the place within the part is 0.6, the nearer end is 0.4 away,
        // and half of that is 0.2, which is the distance from 0.3 to the bar at 0.5.
        const double in = at * count - std::floor(at * count);
        return std::min(in, 1 - in) / count;
    };
    if (std::min({x, 1 - x, y, 1 - y}) < 0.08 || bar(x, across) < 0.025 || bar(y, down) < 0.02)
        return {.color = frame, .height = 0.06};
    return {.color = light * float(lit * (0.55 + 0.6 * (1 - y))), .glow = 1};
}

// --- flat objects

using Points = std::vector<std::pair<double, double>>;

struct Branch {
    double x, y, toX, toY, width; ///< from the tree's foot to the right and up
};
// Adds a branch and then, from its end, two thinner ones. A branch narrower than 2 is still added
// but doesn't fork, which ends the recursion: from 30, the factor 0.66 gives 1.64 at the eighth
// level, so 255 branches. The seed is passed by reference and advanced for each child, since both
// halves of the tree would otherwise repeat the same turns.
void branchOut(std::vector<Branch>& tree, double x, double y, double angle, double length, double width,
               int& seed) {
    const double toX = x + length * std::cos(angle), toY = y + length * std::sin(angle);
    tree.push_back({x, y, toX, toY, width});
    if (width < 2) return;
    for (const double side : {-1.0, 1.0}) {
        const double turn = side * (0.25 + 0.5 * hashed(++seed, 5));
        branchOut(tree, toX, toY, angle + turn, length * (0.66 + 0.2 * hashed(seed, 8)), width * 0.66, seed);
    }
}
/// A tree without leaves, as large as the picture allows without cutting a branch off.
Picture bareTree(int seed, Paint bark = {0x2A2018}) {
    // The tree is first laid out around its foot, with y upward and without regard to the picture.
    // The last loop moves the foot to the middle of the lower edge, flips y and divides positions
    // and widths by the same excess, so the proportions are kept.
    constexpr double HALF = 250, TALL = 500;
    std::vector<Branch> tree;
    const double lean = 0.1 * (hashed(seed, 1) - 0.5);
    branchOut(tree, 0, 0, PI / 2 + lean, 125, 30, seed);
    double excess = 1;
    // Testing the ends is enough, because each branch starts at the foot or at the end of another
    // branch in the list. An end at 290 with a width of 10 gives 300 / 250 = 1.2, and the whole
    // tree is divided by that. The excess starts at 1, so a small tree is not enlarged.
    for (const Branch& each : tree)
        excess = std::max({excess, (std::abs(each.toX) + each.width) / HALF, (each.toY + each.width) / TALL});
    Picture picture(int(2 * HALF), int(TALL));
    for (const Branch& each : tree)
        picture.line({{HALF + each.x / excess, TALL - each.y / excess},
                      {HALF + each.toX / excess, TALL - each.toY / excess}},
                     each.width / excess, bark);
    return picture;
}
Picture leafyTree(uint32_t leaves, int seed) {
    Picture picture(500, 500);
    picture.picture(bareTree(seed, {0x3A2818}), {60, 120, 380, 380}); // the leaves hide all branches
    for (int i = 0; i < 260; ++i) {
        // The square root spreads the leaves evenly over the crown. Without it they would crowd
        // around the middle, because rings near the centre have less area than outer ones.
        const double angle = 2 * PI * hashed(seed, i), out = std::sqrt(hashed(seed + 1, i)),
                     size = 34 + 22 * hashed(i, 3);
        const double x = 250 + 190 * out * std::cos(angle), y = 190 + 150 * out * std::sin(angle);
        // The crown gets darker downward. Its leaves are centred between y = 40 and y = 340, so
        // the share runs from about 0 to 1; the random part can push it past either end, which is
        // why it is clamped.
        const uint32_t shade = mixed(lighter(leaves, 0.25), darker(leaves, 0.65),
                                     std::clamp((y - 50) / 290 + 0.25 * (hashed(i, 9) - 0.5), 0.0, 1.0));
        picture.ellipse({x - size / 2, y - size / 2, size, size * 0.8},
                        Gradient(lighter(shade, 0.1), darker(shade, 0.2)));
    }
    return picture;
}

Picture lampPost() {
    Picture picture(120, 500);
    picture.panel({54, 110, 12, 390}, 0, Gradient(0x30343C, 0x14161C));
    picture.panel({40, 470, 40, 30}, 6, 0x1A1C22);
    picture.panel({46, 200, 28, 10}, 4, 0x3A3E48);
    picture.polygon({{30, 40}, {90, 40}, {76, 110}, {44, 110}}, Gradient(0xFFF8D0, 0xFFC050));
    picture.polygon({{22, 40}, {98, 40}, {60, 8}}, 0x22252C);
    picture.line({{30, 40}, {44, 110}, {76, 110}, {90, 40}}, 5, {0x22252C});
    return picture;
}

// The remainder by 3 chooses the shape: 1 is a cross, 0 a stone with a corner radius of 74, half
// its width of 148, so that its top is a full arch, and 2 a slab with slightly rounded corners.
// Callers can pass a running number to mix the shapes.
Picture tomb(int kind) {
    Picture picture(200, 280);
    const Gradient stone(0x9AA0A0, 0x44484C);
    if (kind % 3 == 1) {
        picture.panel({84, 10, 34, 260}, 4, stone);
        picture.panel({34, 70, 134, 34}, 4, stone);
    } else {
        picture.panel({26, 20, 148, 260}, kind % 3 ? 14 : 74, stone);
        picture.frame({38, 32, 124, 260}, kind % 3 ? 10 : 62, 5, Paint{0x2A2E32, 0.6});
        picture.text("RIP", {50, 90, 100, 50}, {.size = 50, .fill = Paint{0x2A2E32, 0.75}});
    }
    picture.panel({10, 258, 180, 22}, 6, Gradient(0x70767A, 0x303438));
    return picture;
}

void wall(Picture& on, const Box& box, uint32_t stone, int seed, double windows, uint32_t light) {
    on.panel(box, 0, Gradient(lighter(stone, 0.1), darker(stone, 0.5)));
    // There is one possible window for each full 46 pixels of height, so a box lower than that has
    // none. A height of 400 gives 8 rows, the first 24 below the top. `windows` is the limit for
    // the hash of a row: rows above it stay dark.
    for (int i = 0; i < int(box.height / 46); ++i) {
        const double x = box.x + box.width * (0.3 + 0.4 * hashed(seed, i)), y = box.y + 24 + i * 46;
        if (hashed(seed + 3, i) > windows) continue;
        on.panel({x - 5, y, 10, 20}, 5, light);
        on.light(x, y + 10, 26, {light, 0.5});
    }
}
Picture castle(uint32_t stone, uint32_t light, int seed) {
    Picture picture(600, 600);
    // Each entry is the left edge, the top and the width. The order is the order of painting, so
    // the broad keep covers parts of the first three towers, and the last, slim tower stands in
    // front of it. Roofs rise 1.5 times the width above the top: 140 - 90 = 50 for the slim tower.
    // A result below 0 would be cut off.
    constexpr double TOWERS[][3] = {
        {250, 200, 100}, {90, 320, 74}, {430, 290, 80}, {180, 400, 250}, {350, 140, 60}};
    for (const auto& [x, top, width] : TOWERS) {
        wall(picture, {x, top, width, 600 - top}, stone, seed + int(x), 0.7, light);
        if (width > 200) {
            // Leaving 14 pixels at the end keeps the last merlon on the wall: for the keep from
            // 180 to 430 they begin at 180, 208 and so on up to 404, and the last one ends at 420.
            for (double at = x; at < x + width - 14; at += 28)
                picture.panel({at, top - 14, 16, 16}, 0, lighter(stone, 0.1));
            continue;
        }
        picture.polygon({{x - 12, top + 4}, {x + width + 12, top + 4}, {x + width / 2, top - width * 1.5}},
                        Gradient(lighter(darker(stone, 0.5), 0.1), darker(stone, 0.75)));
    }
    return picture;
}

Picture cottage(uint32_t walls, bool snow) {
    Picture picture(420, 340);
    // The chimney comes first because the roof, painted later, must cover its lower part. Its cap
    // of snow is painted after the roof.
    picture.panel({300, 20, 40, 120}, 0, Gradient(0x8A5A48, 0x4A2A20));
    picture.panel({50, 160, 320, 180}, 0, Gradient(walls, darker(walls, 0.4)));
    const Gradient roof = snow ? Gradient(0xFFFFFF, 0xC0D4F0) : Gradient(0x7A4030, 0x3A1A14);
    picture.polygon({{20, 180}, {110, 60}, {310, 60}, {400, 180}}, roof);
    if (snow) picture.panel({294, 10, 52, 20}, 8, 0xFFFFFF);
    for (const double x : {90.0, 270.0}) {
        picture.panel({x, 210, 60, 60}, 4, Gradient(0xFFF0A0, 0xFFB040));
        picture.frame({x - 4, 206, 68, 68}, 4, 7, 0x3A2014);
        picture.line({{x + 30, 210}, {x + 30, 270}}, 5, {0x3A2014});
        picture.line({{x, 240}, {x + 60, 240}}, 5, {0x3A2014});
        picture.light(x + 30, 240, 90, {0xFFC050, 0.45});
    }
    picture.panel({184, 220, 56, 120}, 26, Gradient(0x6A3A1E, 0x3A1C0C));
    return picture;
}

Picture tent(uint32_t one, uint32_t other) {
    Picture picture(500, 460);
    constexpr int STRIPES = 10;
    // Maps an even share of the round tent to its place in the flat picture, so the stripes narrow
    // toward the sides. Share 0 is at 40, 0.5 at 250 and 1 at 460. The first of ten stripes is
    // about 10 pixels wide, but the one right of the middle about 65.
    auto edge = [](double share) { return 250 + 210 * std::sin((share - 0.5) * PI); };
    for (int i = 0; i < STRIPES; ++i) {
        // Adding 0.05 takes the middle of the stripe, and the brightest place is at 0.4, slightly
        // left of the centre. The fourth and fifth stripes are darkened by about 0.04, the last
        // one by 0.41.
        const double from = double(i) / STRIPES, to = double(i + 1) / STRIPES,
                     shade = 0.75 * std::abs(from + 0.05 - 0.4);
        const uint32_t color = darker(i % 2 ? one : other, shade);
        picture.polygon({{250, 60}, {edge(from), 230}, {edge(to), 230}}, Gradient(lighter(color, 0.1), color));
        picture.panel({edge(from), 228, edge(to) - edge(from) + 1, 232}, 0,
                      Gradient(darker(color, 0.15), darker(color, 0.5)));
        // The scallops take the colour that the stripe below them does not have, so they stand
        // out. The extra pixel of width makes neighbours overlap, which leaves no seam between
        // them.
        picture.ellipse({edge(from), 214, edge(to) - edge(from) + 1, 44},
                        Gradient(lighter(i % 2 ? other : one, 0.1), darker(i % 2 ? other : one, shade)));
    }
    picture.polygon({{250, 260}, {210, 460}, {290, 460}}, Gradient(0x3A1020, 0x0A0208));
    picture.line({{250, 62}, {250, 6}}, 5, {0xD8B070});
    picture.polygon({{250, 8}, {316, 24}, {250, 40}}, one);
    return picture;
}

Picture pyramid(uint32_t stone) {
    Picture picture(700, 440);
    picture.polygon({{350, 0}, {0, 440}, {430, 440}}, Gradient(lighter(stone, 0.35), lighter(stone, 0.05)));
    picture.polygon({{350, 0}, {430, 440}, {700, 440}}, Gradient(darker(stone, 0.3), darker(stone, 0.6)));
    // Each course bends at the corner between the two faces, which runs from (350, 0) to (430,
    // 440). At y = 220 the share is 0.5, and the line goes through x = 175, 390 and 525. The loop
    // ends before row 22, which would be the base itself.
    for (int row = 1; row < 22; ++row) {
        const double y = row * 20, share = y / 440;
        picture.line({{350 - 350 * share, y}, {350 + 80 * share, y}, {350 + 350 * share, y}}, 2,
                     {0x2A1608, 0.35});
    }
    return picture;
}

// --- kinds of places

/// A row of mountains, or the treetops of a distant forest.
void ridge(Site& site, double height, double jagged, Rgb color, int seed) {
    Picture& picture = site.picture();
    // The foot lies four pixels below the horizon so that no gap opens above the ground. Callers
    // paint the ridge after the land, because it has to cover the land's far edge.
    const double w = picture.width(), base = site.horizon() + 4;
    Points points{{0, base}};
    for (double x = 0; x <= w; x += 4) {
        // `jagged` is how many units of noise pass across the picture: the callers use about 5 to
        // 9 for hills and 40 for treetops. The seed moves the section of noise that is used, so
        // two ridges in one scene differ.
        const double place = x / w * jagged + seed * 13;
        // the ridge is low in the middle, behind the machine
        const double side = 0.45 + 0.55 * std::abs(2 * x / w - 1);
        points.emplace_back(x, base - height * side * picture.height() *
                                          (0.25 + 0.5 * noise(place, seed) + 0.25 * rough(place * 4, seed)));
    }
    points.emplace_back(w, base);
    // The lower colour is mostly haze, so the foot of the ridge dissolves into the distance.
    // Colours that go straight to the picture, and not through build, are converted with seen().
    picture.polygon(points, {seen(color), seen(blend(color, site.haze, 0.75))});
}

void street(Site& site) {
    constexpr double HALF = 7.5, HOUSE = 5.2;
    const Rgb warm = rgb(0xFFB050);
    for (const double z : {6.8, 12.5, 20.0})
        for (const double x : {-5.2, 5.2})
            if (site.dark()) site.lamps.push_back({{x, 3.2, z}, warm * 1.5f, 4});
    const int seed = site.air().seed;
    site.build({.left = HALF, .right = HALF}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR) {
            if (std::abs(at.u) > 5.6) return tiles(at.u, at.v, 0.9, tone(0x8A8480), tone(0x7A7672));
            return cobbles(at.u, at.v, 0.42, tone(0x80787A));
        }
        // Numbers the houses so that both sides of the street and different seeds differ. At u =
        // 12 on the left side with seed 1, it is 2 * 2 + 1 + 50 = 55. All random choices about a
        // house use this number, so each point of its front gets the same answer.
        const int house = int(std::floor(at.u / HOUSE)) * 2 + (at.side == Side::LEFT) + 50 * seed;
        const double x = at.u - std::floor(at.u / HOUSE) * HOUSE, eaves = 4.4 + 1.6 * hashed(house, 1);
        // The slope is 1 at both edges of the front and 0 in its middle, so the top edge forms a
        // gable that rises 2.4 above the eaves. What lies above it is left open and shows the sky.
        const double slope = std::abs(x - HOUSE / 2) / (HOUSE / 2), top = eaves + 2.4 * (1 - slope);
        if (at.v > top) return {.open = true};
        const Rgb paint = blend(rgb(0xC8A888), site.accent * 1.4f, 0.25 + 0.6 * hashed(house, 2));
        // One hash decides the style: below 0.45 a house is of brick, above 0.6 it is
        // half-timbered, and between these it is plainly plastered, so brick never gets beams.
        // This wall is the fallback: the tests below return earlier for the edge of the roof,
        // beams, windows and door, in that order of precedence.
        Matter wall = hashed(house, 3) < 0.45
                          ? bricks(at.u, at.v, 0.5, 0.2, paint * 0.8f)
                          : Matter{.color = paint * float(0.75 + 0.4 * (rough(at.u * 4, at.v * 4) - 0.5))};
        if (at.v > top - 0.22) return {.color = tone(0x5A3A30), .height = 0.15};
        // half-timbered houses have beams
        const bool timber = hashed(house, 3) > 0.6;
        if (timber && (std::abs(at.v - 2.75) < 0.12 || std::abs(at.v - eaves) < 0.1 || x < 0.18 ||
                       std::abs(x - HOUSE / 2) < 0.1))
            return {.color = tone(0x4A3020), .height = 0.08};
        const double columns[] = {1.25, HOUSE - 1.25};
        for (int column = 0; column < 2; ++column) {
            for (int floor = 0; floor < 2; ++floor) {
                // Turns the point into fractions of a window 1.2 wide and 1.4 high. The two
                // columns cover 0.65 to 1.85 and 3.35 to 4.55 of the front, which leaves room for
                // the door between 2.1 and 3.1. The two floors begin at heights of 1.0 and 3.2.
                const double u = (x - columns[column]) / 1.2 + 0.5, v = (at.v - 1.0 - 2.2 * floor) / 1.4;
                if (u < 0 || u > 1 || v < 0 || v > 1) continue;
                // The key is made of house, column and floor but not of the point, so a window is
                // lit or dark as a whole.
                const bool lit = site.dark() && hashed(house * 4 + column * 2 + floor, 5) < 0.62;
                return pane(u, v, tone(0x3A2820), lit ? warm : site.haze, lit ? 1.1 : 0.5, 2, 3);
            }
        }
        if (std::abs(x - HOUSE / 2) < 0.5 && at.v < 2.1)
            return {.color = site.accent * float(0.5 + 0.3 * (std::abs(x - HOUSE / 2) < 0.42)),
                    .height = -0.05};
        return wall;
    });
    const Picture post = lampPost();
    // The depths are those of the lamps above, but the farthest comes first, so near posts cover
    // distant ones.
    for (const double z : {20.0, 12.5, 6.8}) {
        for (const double x : {-5.2, 5.2}) {
            site.stand(post, {x, 0, z}, 3.7, site.dark() ? 0.5 : 0);
            // The glass of the post fills rows 40 to 110 of 500. At a height of 3.7 that is
            // roughly 2.9 to 3.4, so the glow, like the light source at the top of this function,
            // sits inside it at 3.2. A change to the height of the post needs a change to both.
            if (site.dark()) site.glow({x, 3.2, z}, 2.2, {0xFFC860, 0.75});
        }
    }
    site.furnish({{{-5.6, 0, 11}, 2.6}, {{5.8, 0, 10.5}, 2.6}, {{-4.6, 0, 6.2}, 1.8}, {{4.7, 0, 6.1}, 1.8}});
}

/// A room: a wall with two windows. The wall's decoration distinguishes rooms.
struct Interior {
    enum Kind { PAPER, BOOKS, TILES, STONE, BOARDS } kind;
};
void room(Site& site, Interior::Kind kind) {
    // With a bare back wall the windows move to the side walls, so the room becomes deeper and
    // narrower to bring them into view.
    const double BACK = site.bare ? 8 : 6.4, HALF = site.bare ? 5.6 : 6.0, CEILING = 5.0;
    const Rgb warm = rgb(0xFFB860);
    const Rgb light = kind == Interior::TILES ? rgb(0xD8F0E8) : warm;
    // 5.0 * 0.86 is 4.3, the place at which the last loop draws the flames or bulbs if the back
    // wall has its windows. The light stands 0.9 in front of the wall so that it can fall on it.
    for (const double x : {-5.0, 5.0})
        site.lamps.push_back({{x * 0.86, 2.4, BACK - 0.9}, light * (site.dark() ? 1.5f : 0.7f), 3.2});
    site.lamps.push_back({{0, 3.4, 3}, light * 0.5f, 5});
    site.ambient = blend(site.ambient, site.accent * 0.3f, 0.3);
    const Rgb paper = blend(site.accent, rgb(0x8A6A50), 0.25), wood = rgb(0x8A5230);
    site.sight = 90;
    // The wall without its windows, chosen by a chain of returns. PAPER has no test of its own: it
    // reaches the panelling and the wallpaper at the end. The lowest 0.3 of a library falls
    // through to the panelling as well, which serves as its plinth.
    auto surface = [&](double along, double up) -> Matter {
        if (kind == Interior::STONE) return bricks(along, up, 1.0, 0.5, blend(rgb(0x9A9088), site.accent, 0.3));
        if (kind == Interior::BOARDS) return planks(up, along, 0.34, blend(wood, site.accent, 0.25));
        if (kind == Interior::TILES) {
            if (up > 2.6)
                return {.color = blend(rgb(0xB8C8B8), site.accent, 0.3) *
                                 float(0.6 + 0.5 * rough(along * 1.4, up * 1.4))};
            Matter tile = tiles(along, up, 0.3, rgb(0xC8D8D0), rgb(0xB8CCC4));
            tile.color *= float(0.55 + 0.6 * step(0.3, 0.6, rough(along * 1.2, up)));
            return tile;
        }
        if (kind == Interior::BOOKS && up > 0.3) {
            // Shelves are 0.62 apart and books 0.1 wide. The point (1.23, 1.5) is on shelf 2, 0.26
            // above its lower edge, and a third of the way across book 12. The first 0.07 is the
            // board, then comes the book up to its own height, and then the dark space above it.
            const int shelf = int(std::floor(up / 0.62));
            const double in = up - shelf * 0.62, post = along / 2.2 - std::floor(along / 2.2);
            if (in < 0.07 || post < 0.04) return {.color = wood * 0.8f, .height = 0.2};
            const int book = int(std::floor(along / 0.1));
            const double tall = 0.3 + 0.18 * hashed(book, shelf), across = along / 0.1 - book;
            if (in > tall + 0.07) return {.color = wood * 0.08f};
            // The remainder by the number of covers keeps the index inside the array even if the
            // hash is exactly 1. Book and shelf together are the key, so a cover keeps its colour
            // over the whole spine.
            constexpr uint32_t COVERS[] = {0x8A2A2A, 0x2A5A3A, 0x2A3A7A, 0x9A6A2A, 0x5A2A5A, 0xB89A6A};
            const bool band = std::abs(in - 0.16) < 0.015 || std::abs(in - tall + 0.02) < 0.015;
            return {.color = band ? rgb(0xE8B850)
                                  : rgb(COVERS[int(hashed(book, shelf + 9) * 6) % 6]) *
                                        float(0.5 + std::sin(across * PI) * 0.7),
                    .height = 0.12 + 0.03 * std::sin(across * PI)};
        }
        if (up < 1.15) {
            // The distance to the edge of a panel that is 0.9 wide and reaches from 0.15 to 1.0.
            // Above and below that it is negative, so the wood stays flat there, and the rail
            // above 1.05 adds its own height.
            const double panel = along / 0.9 - std::floor(along / 0.9),
                         edge = std::min({panel * 0.9, (1 - panel) * 0.9, up - 0.15, 1.0 - up});
            return {.color = wood * float(0.6 + 0.3 * rough(along * 2, up * 14)),
                    .height = 0.05 * step(0.06, 0.12, edge) + 0.08 * (up > 1.05)};
        }
        // wallpaper with ornaments on stripes
        const double stripe = along / 0.5 - std::floor(along / 0.5), row = up / 0.5 - std::floor(up / 0.5);
        // A circle whose radius depends on the direction. The cosine is -1 on the diagonals, so
        // the ornament reaches farthest there and least along the axes: four petals. For the limit
        // 0.2 that is 0.29 on the diagonals and 0.11 on the axes.
        const double petals =
            std::hypot(stripe - 0.5, row - 0.5) + 0.09 * std::cos(4 * std::atan2(row - 0.5, stripe - 0.5));
        return {.color =
                    paper * float((std::abs(stripe - 0.5) < 0.3 ? 1.05 : 0.8) + 0.5 * step(0.26, 0.2, petals)),
                .height = 0.004 * step(0.26, 0.2, petals)};
    };
    site.build({.left = HALF, .right = HALF, .back = BACK, .ceiling = CEILING}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR) {
            if (kind == Interior::STONE) return tiles(at.u, at.v, 1.1, rgb(0x8A8078), rgb(0x7A7068));
            if (kind == Interior::TILES) return tiles(at.u, at.v, 0.6, rgb(0xA8B8B0), rgb(0x6A8078));
            return planks(at.v, at.u, 0.3, wood * 1.1f);
        }
        if (at.side == Side::CEILING) {
            const double beam = at.v / 1.6 - std::floor(at.v / 1.6);
            return {.color = wood * (beam < 0.2 ? 0.7f : 0.3f), .height = beam < 0.2 ? 0.0 : 0.1};
        }
        if (site.bare ? at.side != Side::BACK : at.side == Side::BACK) {
            // windows are in the back wall, or in the side walls if that is bare
            const double x = site.bare ? (at.u - 4.4) / 1.7 : (std::abs(at.u) - 3.55) / 1.5,
                         y = (at.v - 1.55) / 2.3;
            // Lowers the top edge toward the sides: by nothing in the middle and by 0.3 of the
            // window's height at its edges. The other kinds of room have straight windows, so the
            // same tests work with 0.
            const double arch = kind == Interior::STONE ? 0.3 * std::pow(std::abs(2 * x - 1), 2) : 0;
            if (x > 0 && x < 1 && y > 0 && y < 1 - arch) {
                const double fold = std::min(x, 1 - x);
                // The curtains are tested before the panes, so they hang in front of them. Each
                // one covers 0.2 of the window's width at the sill and 0.32 at the top.
                if (kind == Interior::PAPER && fold < 0.2 + 0.12 * y * y)
                    return {.color = site.accent * float(0.75 + 0.35 * std::sin(fold * 90)) * 1.2f,
                            .height = 0.05 * std::sin(fold * 90)};
                const Matter glass = pane(x, y, kind == Interior::STONE ? rgb(0x2A2A30) : wood * 0.7f, {}, 0,
                                          kind == Interior::STONE ? 4 : 2, 3);
                // pane() is used here just to tell the bars from the glass: glass has a glow, the
                // frame has not. The glass is then opened, so the view outside replaces the black
                // light that was passed in.
                return glass.glow > 0 ? Matter{.open = true} : glass;
            }
            if (x > -0.09 && x < 1.09 && y > -0.07 && y < 1.06 - arch)
                return {.color = wood * 0.9f, .height = 0.12};
        }
        return surface(at.u, at.v);
    });
    for (const double side : {-1.0, 1.0}) {
        // With windows in the back wall, 4.3 is the middle of a window that reaches from 3.55 to
        // 5.05, and 1.55 is its sill, so the candle or fire stands in the window. The bulbs of a
        // tiled room hang at 4.1, above the window's top at 3.85.
        const double up = kind == Interior::TILES ? (site.bare ? 3.3 : 4.1) : 1.55;
        const double x = side * (site.bare ? 5.2 : 4.3), z = site.bare ? 7.5 : BACK - 0.2;
        site.glow({x, up + 0.4, z}, 1.5, {seen(light), 0.6});
        site.emoji(kind == Interior::TILES   ? "💡"
                   : kind == Interior::STONE ? "🔥"
                                             : "🕯️",
                   {x, up, z}, 0.7, 0.9);
    }
    site.furnish({{{-4.9, 0, 5.9}, 1.7}, {{4.9, 0, 5.9}, 1.7}, {{-2.9, 0, 5.6}, 1.4}, {{2.9, 0, 5.6}, 1.4}});
}

void underWater(Site& site) {
    const Rgb sea = rgb(site.air().sky);
    site.haze = blend(sea, site.glowing, 0.12) * 0.75f;
    site.sight = 11;
    site.ambient = blend(sea, site.glowing, 0.5) * 0.9f + 0.1f;
    const int seed = site.air().seed;
    // a bare sea bed rises like a hill, with room for three rows of things
    Room room{.ceiling = 7};
    if (site.bare) room.slope = {.from = 3.3, .to = 6.6, .rise = 1.2};
    site.build(room, [&](const Where& at) -> Matter {
        // Near 0 on the winding lines where the noise crosses 0.5. Both the surface of the water
        // overhead and the sand use it, as bright ripples above and as the net of light that they
        // throw on the ground.
        const double ripples = std::abs(rough(at.u * 0.9 + seed, at.v * 0.9) - 0.5);
        if (at.side == Side::CEILING)
            return {.color = blend(sea, site.glowing, 0.6) * float(0.6 + 1.2 * step(0.07, 0, ripples)),
                    .glow = 1};
        Matter sand = earth(at.u, at.v, rgb(0x8A8A6A), rgb(0xD8C89A), 0.5);
        sand.color += site.glowing * float(0.35 * step(0.05, 0, ripples));
        return sand;
    });
    // the light comes from the right or from the left
    const double from = seed % 2 ? 0.25 : 0.75;
    site.shine([&](double x, double y) {
        // The quotient is constant along each line through a point 0.35 above the picture, so the
        // rays fan out from there. With from = 0.25, the points (0.6, 0) and (0.95, 0.35) both
        // give 1. The 0.35 also keeps the division defined at the upper edge, where y is 0.
        const double ray = rough((x - from) / (y + 0.35) * 9 + seed, 0.5);
        return site.glowing * float(0.3 * step(0.5, 0.75, ray) * std::exp(-y * 1.6));
    });
    // water plants in front of distant rocks
    Picture& picture = site.picture();
    // Layers go from far to near: the share of haze falls from 0.7 to 0.4 to 0.1, while the foot
    // moves down and the plants grow. Their places are within 27 percent of the width from either
    // edge, which leaves the middle to the machine.
    for (int layer = 0; layer < (site.bare ? 0 : 3); ++layer) {
        const Rgb color = blend(blend(rgb(0x1E6A3A), site.accent, 0.4) * 0.4f, site.haze, 0.7 - 0.3 * layer);
        for (int i = 0; i < 14; ++i) {
            const double side = i % 2 ? 1 : 0,
                         x = (side + (side > 0 ? -1 : 1) * 0.27 * hashed(i, layer + seed)) * picture.width();
            const double foot = site.horizon() + (60 + 60 * layer),
                         tall = (150 + 190 * hashed(i, layer + 4)) * (0.7 + 0.3 * layer);
            Points left, right;
            for (double share = 0; share <= 1; share += 0.05) {
                // Multiplying the sway by the share holds the foot still and moves the tip the
                // most. The half width shrinks to 0 at the tip, and the second sine gives the
                // blade its wavy edge.
                const double sway = 16 * std::sin(share * 7 + i) * share,
                             half = (5 + 3 * layer) * (1 - share) * (1 + 0.6 * std::sin(share * 34));
                left.emplace_back(x + sway - half, foot - tall * share);
                right.emplace_back(x + sway + half, foot - tall * share);
            }
            // The right edge is appended from the tip down, so that the outline goes up one side
            // and back down the other. In its own order it would jump from the tip to the foot and
            // cross itself.
            left.insert(left.end(), right.rbegin(), right.rend());
            picture.polygon(left, {seen(color * 1.5f), seen(color * 0.7f)});
        }
    }
    // The heights follow the slope, which starts at 3.3 and climbs 1.2 for each unit of depth:
    // 3.48 at 6.2, 3.24 at 6 and 0.72 at 3.9. If the slope changes, these places must change with
    // it.
    if (site.bare)
        return site.furnish(
            {{{-4.2, 3.4, 6.2}, 1.4}, {{4.3, 3.2, 6}, 1.3}, {{-3.1, 0.7, 3.9}, 0.7}, {{3.1, 0.7, 3.9}, 0.7}});
    site.furnish({{{-9.2, 0, 10.5}, 5.2}, {{9.0, 0, 10}, 5.0}, {{-5.4, 0, 7.2}, 2.4}, {{5.6, 0, 7.4}, 2.4}});
}

/// A cave of bare rock. If `hot` is set, a river of lava flows through it.
void hollow(Site& site, bool hot) {
    const int seed = site.air().seed;
    const Rgb fire = rgb(0xFF7A1E);
    site.haze = hot ? blend(fire, site.glowing, 0.4) * 0.35f : site.glowing * 0.35f;
    site.sight = 22;
    site.ambient = site.haze * 0.5f + 0.05f;
    for (const double x : {-3.6, 3.6}) {
        site.lamps.push_back({{x, 1.2, 7}, (hot ? fire : site.glowing) * 1.3f, 4.5});
        site.lamps.push_back({{x * 0.6, 3, 14}, site.glowing * 1.4f, 6});
    }
    const Rgb rock = blend(rgb(0x8A7A70), site.accent, 0.3);
    site.build({.bore = 6.5}, [&](const Where& at) -> Matter {
        const double crack = std::abs(rough(at.u * 0.7 + seed, at.v * 0.9) - 0.5);
        if (at.side == Side::FLOOR) {
            // The distance from the river's bank: negative in the river, positive on the shore.
            // The sine bends the middle of the river, and the noise widens it here and there
            // beyond its half width of 1.1.
            const double bank =
                std::abs(at.u + 1.6 * std::sin(at.v * 0.5 + seed)) - 1.1 - 0.5 * rough(at.u, at.v);
            if (bank < 0) {
                if (!hot) return water(at.u, at.v, site.glowing * 0.12f, site.glowing * 0.9f);
                return {.color = blend(rgb(0xFFE070), rgb(0xD83A0A), rough(at.u * 2, at.v * 2)), .glow = 1};
            }
            Matter ground = earth(at.u, at.v, rock * 0.5f, rock * 0.9f, 0.6);
            // The shine of the lava on the ground fades with the distance from the bank: full at
            // the edge, about a twelfth of that one unit away. It is added to the colour, so the
            // texture of the ground stays visible.
            if (hot) ground.color += fire * float(std::exp(-bank * 2.5));
            return ground;
        }
        const double bulges = rough(at.u * 0.5 + seed, at.v * 0.6), fine = rough(at.u * 2.5, at.v * 2.5);
        Matter wall{.color = rock * float(0.4 + 0.9 * bulges * fine), .height = 1.4 * bulges + 0.35 * fine};
        // The bounds are in descending order, so the vein is strongest where the crack is closest
        // to 0. For a cave without lava the test below hashes the seed alone: it has veins
        // everywhere or nowhere.
        const double vein = step(0.022, 0.004, crack);
        if (vein > 0 && (hot || hashed(seed, 3) < 0.6)) {
            wall.color = blend(wall.color, (hot ? fire : site.glowing) * 1.2f, vein);
            wall.glow = vein;
        }
        return wall;
    });
    Picture& picture = site.picture();
    const double w = picture.width(), h = picture.height();
    for (int i = 0; i < 26; ++i) {
        const double x = w * hashed(seed, i + 40), half = w * (0.008 + 0.016 * hashed(i, 2));
        // Stalactites are shortest in the middle, where the last factor is 0.4, and longest at the
        // sides, where it is 1. Thus they stay clear of the machine.
        const double long_ = h * (0.1 + 0.32 * hashed(i, seed)) * (0.4 + 0.6 * std::abs(2 * x / w - 1));
        const uint32_t color = seen(rock * float(0.06 + 0.12 * hashed(i, 7)) + site.haze * 0.1f);
        // Two triangles share the tip and one upper corner and form a lighter and a darker face.
        // They start two pixels above the picture, so their upper edge is not seen.
        picture.polygon({{x - half, -2}, {x, long_}, {x + half * 0.2, -2}},
                        {darker(color, 0.5), lighter(color, 0.12)});
        picture.polygon({{x + half * 0.2, -2}, {x, long_}, {x + half, -2}},
                        {darker(color, 0.8), darker(color, 0.2)});
    }
    site.furnish({{{-4.6, 0, 9}, 2.6}, {{4.7, 0, 9.2}, 2.6}, {{-4.5, 0, 6.6}, 1.7}, {{4.5, 0, 6.8}, 1.7}});
}

/// A brick tunnel with a canal, or with rails, on its floor.
void tunnel(Site& site, bool rails) {
    const Rgb light = blend(site.glowing, rgb(0xFFE0A0), 0.4);
    for (double z = 6; z < 30; z += 5.5)
        for (const double x : {-4.0, 4.0}) site.lamps.push_back({{x, 3.2, z}, light * 1.2f, 3.4});
    site.haze = site.glowing * 0.2f;
    site.ambient = site.haze * 0.6f + 0.05f;
    site.sight = 24;
    const Rgb brick = blend(rgb(0x9A7A68), site.accent, 0.45);
    site.build({.bore = 5.6}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR) {
            const double side = std::abs(at.u);
            // From the middle outward: the rail at 1.5, the sleepers up to 2.1, the gravel up to
            // 2.6, then the bricks of the platform. The rail is tested first because it lies on
            // top of the sleepers. Without rails, the canal takes the inner 2.3 instead.
            if (rails) {
                if (std::abs(side - 1.5) < 0.09) return {.color = tone(0xC8D0D8), .height = 0.2};
                const double sleeper = at.v / 0.9 - std::floor(at.v / 0.9);
                if (side < 2.1 && sleeper < 0.35) return {.color = tone(0x5A4030), .height = 0.08};
                if (side < 2.6) return cobbles(at.u, at.v, 0.16, tone(0x6A6460));
            } else if (side < 2.3) {
                return water(at.u, at.v, site.glowing * 0.1f, site.glowing * 0.9f);
            }
            return bricks(at.v, at.u, 0.8, 0.8, tone(0x807A74));
        }
        const double ring = at.u / 5.5 - std::floor(at.u / 5.5);
        if (ring < 0.08) return {.color = brick * 0.9f, .height = 0.5};
        Matter wall = bricks(at.u, at.v, 0.6, 0.26, brick);
        const double slime = step(0.55, 0.72, rough(at.u * 0.8, at.v * 0.35));
        // With rails the share is 0, so a metro has clean walls and only the canal tunnel gets
        // slime.
        wall.color = blend(wall.color, site.glowing * 0.35f, rails ? 0 : 0.7 * slime);
        return wall;
    });
    // Runs through the depths of the light sources above in reverse: 28, 22.5, 17, 11.5 and 6. The
    // start must remain 6 plus a multiple of 5.5, or the bulbs would no longer hang where the wall
    // is lit.
    for (double z = 28; z > 5; z -= 5.5) {
        for (const double x : {-4.3, 4.3}) {
            site.glow({x, 3.3, z}, 1.3, {seen(light), 0.9});
            site.emoji("💡", {x, 3.0, z}, 0.6, 1);
        }
    }
    site.furnish({{{-4.3, 0, 8.4}, 2.2}, {{4.3, 0, 8.6}, 2.2}, {{-3.9, 0, 6.2}, 1.5}, {{3.9, 0, 6.3}, 1.5}});
}

/// A wall with the mouths of three tunnels that are lit from within, and a basin below them.
void junction(Site& site) {
    constexpr double BACK = 6, RADIUS = 1.32, HIGH = 2.1, APART = 3.2;
    const Rgb brick = blend(rgb(0x8A7A68), site.accent, 0.35), light = blend(site.glowing, rgb(0xFFF0A0), 0.3);
    for (const double x : {-APART, 0.0, APART})
        site.lamps.push_back({{x, HIGH - 0.4, BACK - 1.3}, light * 0.9f, 1.7});
    for (const double x : {-APART / 2, APART / 2})
        site.lamps.push_back({{x, 4.4, BACK - 0.7}, rgb(0xFFD890) * 0.9f, 2});
    site.haze = site.glowing * 0.15f;
    site.ambient = site.ambient * 0.5f + 0.02f;
    site.build({.left = 6.6, .right = 6.6, .back = BACK, .ceiling = 5.6}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR) {
            if (at.v > BACK - 0.45) return bricks(at.u, at.v, 0.7, 0.5, tone(0x9A948C));
            Matter slime = water(at.u * 1.4, at.v * 1.4, site.glowing * 0.16f, light);
            // Below each mouth a streak of light lies on the basin. It is brightest straight in
            // front of the mouth and fades to both sides, and the noise breaks it up like a
            // reflection on moving liquid.
            for (const double x : {-APART, 0.0, APART})
                slime.color +=
                    light * float(0.5 * std::exp(-4 * (at.u - x) * (at.u - x)) * rough(at.u * 5, at.v * 2));
            return slime;
        }
        Matter wall = bricks(at.u, at.v, 0.62, 0.27, brick);
        wall.color =
            blend(wall.color, site.glowing * 0.3f, 0.6 * step(0.55, 0.72, rough(at.u * 0.9, at.v * 0.4)));
        if (at.side != Side::BACK) return wall;
        // Finds the nearest mouth. At u = 2.5 the quotient 0.78 rounds to 1, so the middle is 3.2
        // and x is -0.7. At u = 6 it would round to 2, where there is no mouth, and the clamp
        // brings it back to 1.
        const double middle = APART * std::clamp(std::round(at.u / APART), -1.0, 1.0), x = at.u - middle,
                     y = at.v - HIGH;
        const double out = std::hypot(x, y);
        // slime runs from each mouth into the basin
        const double stream = 0.34 + 0.1 * noise(at.v * 4, middle) - std::abs(x + 0.05 * std::sin(at.v * 5));
        // The stream is tested before the wall and the ring of stones because it runs over both.
        // It exists only below the middle of the mouth and outside the opening, apart from an
        // overlap of 0.04 that closes the seam at the rim.
        if (y < 0 && out > RADIUS - 0.04 && stream > 0)
            return {.color = light * float(0.35 + 0.6 * rough(at.u * 12, at.v * 1.5)),
                    .height = 0.5 * stream,
                    .glow = 0.8};
        if (out > RADIUS + 0.24) return wall;
        if (out > RADIUS) {
            // The angle times 3.2 grows by about 20 in a full circle, so the ring has about 20
            // stones. The joints are where the product is a whole number.
            const double block = std::atan2(y, x) * 3.2, gap = std::abs(block - std::round(block));
            return {.color = blend(tone(0xB0A898), site.accent, 0.2) *
                             float((0.7 + 0.4 * rough(at.u * 6, at.v * 6)) * step(0, 0.06, gap)),
                    .height = 0.3};
        }
        // each tunnel leads straight away from the viewer, toward a light
        const double deep = BACK * (RADIUS / std::max(out, 0.02) - 1), inX = x / out * RADIUS,
                     inY = y / out * RADIUS;
        // The depth follows from perspective: a line of sight that passes the mouth at half its
        // radius meets the tunnel's wall at twice the distance, so 6 behind the mouth. The lower
        // limit of 0.02 keeps the depth finite near the middle. The lowest part of the tunnel's
        // round is water, the rest is brick, laid by depth and by length around the tunnel.
        const Rgb surface =
            inY < -RADIUS * 0.72
                ? water(inX * 2, deep, light * 0.4f, light * 1.2f).color
                : bricks(deep, std::atan2(inX, inY) * RADIUS, 0.7, 0.34, brick * 1.2f + light * 0.1f).color;
        // The surface is dark just behind the mouth and brightens over the first 7 units. From a
        // depth of 3 to 22 the light at the far end takes over, so the middle of each mouth
        // shines.
        return {.color =
                    blend(surface * float(0.12 + 0.9 * step(0, 7, deep)), light * 1.25f, step(3, 22, deep)),
                .glow = 1};
    });
    for (const double x : {-APART / 2, APART / 2}) {
        site.glow({x, 3.9, BACK - 0.2}, 0.9, {0xFFD890, 0.6});
        site.emoji("💡", {x, 3.55, BACK - 0.2}, 0.5, 1);
    }
    site.furnish({{{-5.3, 0, 5.7}, 1.2}, {{5.3, 0, 5.7}, 1.2}});
}

/// The hall of a wooden house. Something green shines through its five open doors.
void doors(Site& site) {
    constexpr double BACK = 9, APART = 2.93, HIGH = 3.3, WIDE = 0.78;
    const Rgb wood = rgb(0x8A5230), warm = rgb(0xFFB860), mist = site.glowing;
    for (const double x : {-1.5, 1.5}) {
        site.lamps.push_back({{x * APART, 2.4, BACK - 0.9}, warm * 1.6f, 2.6});
        site.lamps.push_back({{x * APART, 1, 4}, warm * 0.5f, 3});
    }
    for (int i = -2; i <= 2; ++i) site.lamps.push_back({{i * APART, 1, BACK - 1}, mist * 0.8f, 1.8});
    site.ambient = site.ambient * 0.6f;
    site.sight = 60;
    site.build({.left = 7.8, .right = 7.8, .back = BACK, .ceiling = 5.2}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR) {
            Matter floor = planks(at.v, at.u, 0.3, wood * 1.1f);
            // Negative inside a rectangle 3.4 wide that reaches from 3.6 to 7.6 in depth, with the
            // size as the distance to its nearest edge. That makes the border of the rug a simple
            // test for the outermost 0.18.
            const double rug = std::max(std::abs(at.u) - 1.7, std::abs(at.v - 5.6) - 2);
            if (rug < 0)
                return {.color = site.accent *
                                 float((rug > -0.18 ? 1.3 : 0.75) * (0.7 + 0.5 * rough(at.u * 8, at.v * 8)))};
            return floor;
        }
        if (at.side == Side::CEILING) {
            const double beam = at.v / 1.6 - std::floor(at.v / 1.6);
            return {.color = wood * (beam < 0.2 ? 0.7f : 0.3f), .height = beam < 0.2 ? 0.0 : 0.1};
        }
        if (at.side != Side::BACK) return planks(at.v, at.u, 0.36, wood * 0.8f);
        // Numbers the doors from -2 to 2 and measures from the nearest one. The clamp makes the
        // wall beyond the last door belong to it: at u = 7 the door is 2 and x is 1.14, which is
        // 0.36 outside the opening, so plain wall.
        const int door = int(std::clamp(std::round(at.u / APART), -2.0, 2.0));
        const double x = at.u - door * APART, side = std::abs(x) - WIDE, over = at.v - HIGH;
        if (std::max(side, over) < 0) {
            // the remains of a barricade
            const double board = at.v - HIGH + 0.5 + (door % 2 ? 0.35 : -0.3) * x;
            // The middle door has no board. On the others it starts at the side nearer to the
            // middle of the hall and breaks off a little past the centre of the door, with noise
            // making the broken end ragged.
            if (door != 0 && std::abs(board) < 0.14 && (door > 0 ? x : -x) < 0.2 + 0.1 * noise(at.v * 30, door))
                return {.color = wood * float(0.6 + 0.5 * rough(x * 2, at.v * 20)), .height = 0.2};
            const double fog = rough(at.u * 1.3, at.v * 0.9 + door * 7), low = std::exp(-at.v * 0.55);
            return {.color = mist * float((0.1 + 1.3 * fog * low) * std::exp(-x * x * 2.4)), .glow = 1};
        }
        if (std::max(side, over) < 0.2)
            return {.color = wood * float(1.2 + 0.3 * rough(at.u * 3, at.v * 12)), .height = 0.25};
        if (at.v < 0.3) return {.color = wood * 1.1f, .height = 0.12};
        return planks(at.v, at.u, 0.36, wood * 0.75f);
    });
    for (const double x : {-1.5 * APART, 1.5 * APART}) {
        site.glow({x, 2.5, BACK - 0.2}, 1.6, {0xFFC060, 0.7});
        site.emoji("🕯️", {x, 1.95, BACK - 0.2}, 0.85, 1);
    }
    site.furnish({{{-6.6, 0, 7.2}, 1.6}, {{6.6, 0, 7.2}, 1.6}});
}

/// Tree trunks that fade into the haze, on both sides of a path or of standing water.
void forest(Site& site, bool wet) {
    Room room;
    for (int i = 0; i < 22; ++i) {
        // Trunks alternate between the sides, and their distance from the middle grows with the
        // depth: x / z is at least 0.5. So on the screen none of them comes near the middle,
        // however far away it is. The scenes with rows of trees or graves place them by the same
        // rule.
        const double z = 5.2 + 0.9 * i, side = i % 2 ? 1 : -1;
        room.posts.push_back(
            {side * (z * (0.5 + 0.42 * site.chance(i))), z, 0.24 + 0.24 * site.chance(i + 50)});
    }
    if (site.air().time == Air::NIGHT) site.lamps.push_back({{0, 3, 12}, site.glowing * 0.9f, 8});
    site.sight = site.air().weather == Air::FOG ? 15 : 26;
    site.haze = blend(site.haze, site.glowing * 0.5f, 0.35);
    const Rgb bark = blend(rgb(0x7A5A40), site.accent, 0.2), moss = blend(rgb(0x4A7A2A), site.accent, 0.35);
    site.build(room, [&](const Where& at) -> Matter {
        if (at.side == Side::POST) {
            // The trunks end at a height of 9, where the leaves that are painted later hang over
            // them.
            if (at.v > 9) return {.open = true};
            const double ridges = rough(at.u * 16 + at.post, at.v * 1.6);
            return {.color = blend(bark * float(0.35 + 0.9 * ridges), moss * 0.8f,
                                   step(0.55, 0.7, rough(at.u * 3 + at.post, at.v))),
                    .height = 0.09 * ridges};
        }
        // How far the point lies outside the path, or outside the water if the forest is wet;
        // negative values are inside. The sine makes it wind through the trees.
        const double path = std::abs(at.u - 1.2 * std::sin(at.v * 0.35)) - (wet ? 3.4 : 1.2);
        if (wet && path < 0.8 * (rough(at.u, at.v) - 0.3))
            return water(at.u, at.v, moss * 0.12f, blend(moss, site.glowing, 0.6) * 0.8f);
        const Matter ground = earth(at.u, at.v, moss * 0.5f, moss, 0.4),
                     sand = earth(at.u, at.v, rgb(0x6A5038), rgb(0xA88A60), 0.2);
        // One share mixes both the colour and the height of sand and grass, so the bumps change
        // exactly where the colours do. The noise makes the border uneven.
        const double grown = step(0, 0.7, path + 0.5 * (rough(at.u * 2, at.v * 2) - 0.5));
        return {.color = blend(sand.color, ground.color, grown),
                .height = std::lerp(sand.height, ground.height, grown)};
    });
    // foliage at the top; near leaves are dark
    Picture& picture = site.picture();
    const double w = picture.width(), h = picture.height();
    for (int layer = 0; layer < 3; ++layer) {
        const Rgb leaf = blend(moss * (site.dark() ? 0.35f : 0.8f), site.haze, 0.65 - 0.3 * layer);
        for (int i = 0; i < 300; ++i) {
            // Adding 400 for each layer gives the 300 leaves of one layer other numbers than those
            // of the next. The height below depends on the square of `side`, so the leaves hang
            // far down at the edges and leave the middle open.
            const double x = w * hashed(i + layer * 400, 71), side = std::abs(2 * x / w - 1);
            const double y = h *
                             (0.02 + 0.3 * side * side - 0.07 * layer + 0.16 * (hashed(i, layer + 9) - 0.6)),
                         size = h * (0.03 + 0.035 * hashed(i, 5));
            const uint32_t color = seen(leaf * float(0.5 + 0.8 * hashed(i, 12)));
            picture.ellipse({x - size, y - size * 0.6, 2 * size, 1.1 * size},
                            Gradient(lighter(color, 0.08), darker(color, 0.35)));
        }
    }
    site.shine([&](double x, double y) {
        // Adding half of y makes the rays parallel and slanted: one that is at x = 0.7 on the
        // upper edge is at 0.2 on the lower edge. Those under water spread from a point instead.
        const double ray = rough((x - 0.5 + 0.5 * y) * 9 + site.air().seed, 1.5);
        return site.glowing * float((site.dark() ? 0.08 : 0.22) * step(0.52, 0.75, ray) * (1 - y));
    });
    site.furnish({{{-5.4, 0, 9}, 2.7}, {{5.5, 0, 9.4}, 2.7}, {{-4.7, 0, 6.8}, 1.9}, {{4.8, 0, 7}, 1.9}});
}

void deck(Site& site) {
    constexpr double HALF = 6.2;
    const Rgb warm = rgb(0xFFB050), wood = blend(rgb(0x9A6A40), site.accent, 0.15), sea = rgb(site.air().sky);
    for (const double x : {-4.4, 4.4})
        site.lamps.push_back({{x, 3.0, 6.2}, warm * (site.dark() ? 1.6f : 0.3f), 3.4});
    site.build(
        {.left = HALF, .right = HALF, .posts = {{-5.1, 7.6, 0.26}, {5.1, 7.6, 0.26}, {0, 16, 0.4}}},
        [&](const Where& at) -> Matter {
            if (at.side == Side::POST) {
                // Compares the height with the nearest multiple of 1.3, so an iron hoop 0.14 wide
                // surrounds the mast at each of them.
                const bool hoop = std::abs(at.v - std::round(at.v / 1.3) * 1.3) < 0.07;
                return {.color = hoop ? tone(0x4A4038) : wood * float(0.7 + 0.4 * rough(at.u * 14, at.v)),
                        .height = hoop ? 0.06 : 0};
            }
            if (at.side == Side::FLOOR) {
                // The floor continues beyond the railing and beyond the bow at 22, and there it is
                // the sea. It can be seen because the railing further down returns open surfaces
                // between its posts.
                if (std::abs(at.u) > HALF || at.v > 22)
                    return water(at.u * 0.5, at.v * 0.5, sea * 0.16f, blend(sea, site.glowing, 0.6) * 0.8f);
                return planks(at.v, at.u, 0.32, wood);
            }
            if (at.u > 22) return {.open = true};
            const double post = at.u / 0.7 - std::floor(at.u / 0.7);
            if (std::abs(at.v - 1.15) < 0.1 || at.v < 0.22) return {.color = wood * 0.9f, .height = 0.1};
            if (at.v < 1.1 && std::abs(post - 0.5) < 0.13 + 0.06 * std::sin(at.v * 9))
                return {.color = wood * 0.75f, .height = 0.06};
            return {.open = true};
        });
    Picture& picture = site.picture();
    const uint32_t rope = seen(wood * (site.dark() ? 0.16f : 0.5f));
    for (const double side : {-1.0, 1.0}) {
        const Point3 top{side * 5.1, 9, 7.6};
        // rigging with rungs, and a sail
        for (int i = 0; i < 4; ++i) {
            const Point3 foot{side * 6.2, 1.1, 7.2 + i * 1.1};
            picture.line({{site.x(top), site.y(top)}, {site.x(foot), site.y(foot)}}, 2.5, {rope});
        }
        // These are pixels, taken at 7.6, the depth of the two near masts. The distances that the
        // sail and the yard add to them are pixels as well, so they don't grow with the size of
        // the picture.
        const double mast = site.x({side * 5.1, 5, 7.6}), yard = site.y({0, 5.6, 7.6});
        const uint32_t cloth = seen(blend(rgb(0xE8DCC0), site.glowing, 0.3) * (site.dark() ? 0.3f : 0.85f));
        // The outline runs along the sagging lower edge toward the middle of the picture and
        // returns 30 pixels above the upper border, where the end of the cloth is out of sight.
        Points sail;
        for (double share = 0; share <= 1; share += 0.1)
            sail.emplace_back(mast - side * 20 + side * -190 * share, yard + 12 * std::sin(share * PI));
        for (double share = 1; share >= 0; share -= 0.1)
            sail.emplace_back(mast - side * 10 - side * 150 * share, -30);
        picture.polygon(sail, {darker(cloth, 0.25), lighter(cloth, 0.1)});
        picture.line({{mast + side * 60, yard - 2}, {mast - side * 220, yard + 2}}, 9, {rope});
        site.glow({side * 4.4, 3.0, 6.2}, 1.3, {0xFFC050, site.dark() ? 0.9 : 0.3});
    }
    site.furnish({{{-5.3, 0, 9.8}, 1.9}, {{5.3, 0, 9.6}, 1.9}, {{-4.9, 0, 6.6}, 1.5}, {{4.9, 0, 6.6}, 1.5}});
}

// KINDS fills this by position, so the order of the members matters there. The last one may be
// left out, which means no stairs.
struct Hall {
    uint32_t stone;
    enum Walls { RELIEFS, GLASS, PANELS, GALLERY, OPEN } walls;
    const char* flame;
    bool stairs = false; ///< broad stairs between the columns, with room for things on their four steps
};
/// A step is `length` long, measured up the slope. Its riser has a frieze and a golden edge.
Matter stair(double across, double up, double length, Rgb stone) {
    // Divides the slope into steps and finds the place within one: the first 0.3 is the riser, up
    // to 0.35 the golden edge, and the rest the tread. The shade on the riser makes an even slope
    // look like steps.
    const int row = int(std::floor(up / length));
    const double in = up / length - row, worn = rough(across * 3, up * 3);
    if (in < 0.3) {
        const double sign = noise(across * 7 + row * 5, up * 9);
        const bool carved = in > 0.06 && in < 0.24 && sign > 0.6;
        return {.color = stone * float((0.16 + 0.12 * worn) * (carved ? 0.45 : 1)),
                .height = carved ? -0.02 : 0};
    }
    if (in < 0.35) return {.color = rgb(0xFFC850) * float(0.4 + 0.3 * worn), .height = 0.05};
    const double slab = across / 1.6 + 0.5 * (row & 1), gap = std::abs(slab - std::round(slab));
    return {.color = stone * float((0.3 + 0.3 * worn) * step(0, 0.02, gap)), .height = 0.02 * worn};
}
void temple(Site& site, const Hall& hall) {
    constexpr double HALF = 7.4;
    const Rgb warm = rgb(0xFFA840), stone = blend(rgb(hall.stone), site.accent, 0.22);
    Room room{.left = HALF, .right = HALF, .ceiling = 9};
    if (hall.stairs) {
        room.slope = {.from = 3.55, .to = 6.4, .rise = 1.5, .half = 3.1};
        site.lamps.push_back({{0, 7, 7}, site.glowing * 1.5f, 5});
    }
    if (hall.walls == Hall::GLASS) room.back = 24;
    // The columns stand 3.3 apart, the same length that divides the walls into bays further down.
    for (double z = 22; z > 5; z -= 3.3) {
        for (const double side : {-1.0, 1.0}) room.posts.push_back({side * 5.2, z, 0.55});
    }
    for (const double z : {7.2, 13.8})
        for (const double side : {-1.0, 1.0})
            site.lamps.push_back({{side * 5.0, 2.0, z}, warm * (site.dark() ? 1.6f : 0.7f), 4});
    if (hall.walls == Hall::GLASS) site.lamps.push_back({{0, 5, 14}, site.glowing * 0.8f, 8});
    site.build(room, [&](const Where& at) -> Matter {
        // 1.2845 is a quarter of the slope: it runs from 3.55 to 6.4 and climbs 1.5 per unit, so
        // its length is 2.85 * 1.8028 = 5.138, which gives exactly four steps. A change to the
        // slope needs a new length here.
        if (at.side == Side::SLOPE) return stair(at.u, at.v, 1.2845, stone);
        if (at.side == Side::FLOOR) {
            if (std::abs(at.u) < 1.6 && hall.walls != Hall::OPEN)
                return {.color = site.accent * float(std::abs(at.u) < 1.4 ? 0.8 : 1.6)};
            return tiles(at.u, at.v, 1.2, stone * 0.85f, stone * 0.5f);
        }
        if (at.side == Side::CEILING)
            return hall.walls == Hall::OPEN ? Matter{.open = true} : bricks(at.u, at.v, 1.6, 1.6, stone * 0.4f);
        if (at.side == Side::POST) {
            if (at.v > 7.6)
                return hall.walls == Hall::OPEN ? Matter{.open = true} : Matter{.color = stone * 0.5f};
            if (at.v < 0.5 || at.v > 6.9) return {.color = stone * 1.1f, .height = 0.2};
            if (hall.walls == Hall::PANELS) {
                const bool band = std::abs(at.v - 1.2) < 0.1 || std::abs(at.v - 5.6) < 0.1;
                return {.color = band ? rgb(0xE8B040) : site.accent * float(1.1 + 0.2 * rough(at.u * 8, at.v)),
                        .height = band ? 0.05 : 0};
            }
            if (hall.walls == Hall::RELIEFS) {
                // bands of painted signs on the wall
                const double row = at.v / 0.6 - std::floor(at.v / 0.6),
                             mark = noise(at.u * 9 + at.post, at.v * 9);
                if (row < 0.1) return {.color = rgb(0x2A6A9A), .height = 0.02};
                return {.color = stone * (mark > 0.62 ? 0.45f : 1.f), .height = mark > 0.62 ? -0.02 : 0};
            }
            const double flute = std::cos(at.u * 22);
            return {.color = stone * float(0.9 + 0.15 * rough(at.u * 3, at.v * 2)), .height = 0.035 * flute};
        }
        const double along = at.side == Side::BACK ? at.u + 1.65 : at.u - 0.5;
        // The place within a bay, from -0.5 to 0.5 with 0 in its middle. The offset of 1.65 for
        // the back wall is half a bay, so a bay is centred behind the machine.
        const double bay = along / 3.3 - std::floor(along / 3.3) - 0.5;
        if (hall.walls == Hall::OPEN)
            return at.v < 0.9 ? bricks(at.u, at.v, 1.1, 0.45, stone * 0.8f) : Matter{.open = true};
        if (hall.walls == Hall::GLASS) {
            // The window has its full width up to a height of 5.2 and narrows to nothing at 7.4,
            // which makes a rounded arch: at 6.3 the half width is 0.18 instead of 0.26. The clamp
            // keeps the root defined above the tip.
            const double half = 0.26 * std::sqrt(std::clamp((7.4 - at.v) / 2.2, 0.0, 1.0));
            if (at.v > 1.9 && std::abs(bay) < half) {
                // The glass is a grid whose lead lies on whole numbers of u and v. The pane's
                // number is rounded after adding 0.5, so it also changes at whole numbers and each
                // pane keeps one colour up to its lead.
                const double u = bay * 9, v = at.v * 2.6,
                             lead = std::min(std::abs(u - std::round(u)), std::abs(v - std::round(v)) * 0.8);
                constexpr uint32_t PANES[] = {0xE84A3A, 0x3A7AE8, 0xF0C040, 0x4AC87A, 0xB05AE8};
                if (lead < 0.07) return {.color = stone * 0.1f, .height = 0.05};
                return {
                    .color =
                        blend(
                            rgb(PANES[int(hashed(int(std::round(u + 0.5)), int(std::round(v + 0.5))) * 5) % 5]),
                            site.glowing, 0.25) *
                        0.95f,
                    .glow = 1};
            }
        }
        if (hall.walls == Hall::PANELS) {
            // The bay is a fraction of 3.3 while the height is a length. Dividing the height's
            // distance by 3 brings them to nearly the same scale, so upright and level bars look
            // about equally thick.
            const double edge = std::min(std::abs(bay), std::abs(std::fmod(at.v, 1.4) - 0.7) / 3);
            const Rgb paper = blend(rgb(0xFFE0A8), site.glowing, 0.3);
            return edge < 0.02 || at.v < 0.8
                       ? Matter{.color = rgb(0x4A2010), .height = 0.1}
                       : Matter{.color = paper * float(site.dark() ? 0.42 : 0.7), .glow = 0.8};
        }
        if (hall.walls == Hall::GALLERY) {
            // a painting between each pair of columns
            const double x = std::abs(bay) * 3.3 - 0.75, y = std::abs(at.v - 3.1) - 1.05, edge = std::max(x, y);
            const Rgb canvas = blend(site.accent * 0.4f, site.glowing, rough(at.u * 2, at.v * 1.4) * 0.8);
            // `edge` is negative on the canvas, which is 1.5 wide and 2.1 high, and up to 0.16 on
            // the frame. The frame is highest along its middle, at 0.12, and slopes to 0.04 at
            // both borders.
            if (edge < 0) return {.color = canvas};
            if (edge < 0.16) return {.color = rgb(0xE8B040), .height = 0.12 - std::abs(edge - 0.08)};
            const double stripe = at.u / 0.4 - std::floor(at.u / 0.4);
            return {.color = at.v < 1 ? stone * 0.8f : site.accent * (stripe < 0.5 ? 0.9f : 0.65f),
                    .height = at.v < 1 ? 0.1 : 0.0};
        }
        Matter wall = bricks(at.u, at.v, 1.5, 0.7, stone * 0.8f);
        if (hall.walls == Hall::RELIEFS && at.v > 1.2 && at.v < 5) {
            const double mark = noise(at.u * 5, at.v * 4);
            if (mark > 0.66) wall.color = blend(wall.color, rgb(0xA03A1E), 0.5), wall.height -= 0.04;
        }
        return wall;
    });
    if (hall.stairs) {
        site.glow({0, 5.6, 7.3}, 4.5, {seen(site.glowing), 0.55});
        // These flames stand higher than the others because the stairs hide the floor at their
        // usual places.
        for (const double x : {-4.85, 4.85}) {
            site.glow({x, 3.8, 8.2}, 2.4, {0xFFB040, 0.8});
            site.emoji(hall.flame, {x, 3.4, 8.2}, 1, 0.95);
        }
    }
    for (const double z : {13.8, 7.2}) {
        // Both depths of this loop are beyond the end of the stairs at 6.4, so a hall with stairs
        // gets none of these flames and has just the raised ones above.
        if (hall.stairs && z > room.slope.to) continue; // behind the stairs
        for (const double side : {-1.0, 1.0}) {
            site.glow({side * 5.0, 2.0, z}, 2, {0xFFB040, site.dark() ? 0.7 : 0.4});
            site.emoji(hall.flame, {side * 5.0, 1.3, z}, 1.1, 0.95);
        }
    }
    // With stairs the scene's things are not placed at the sides.
    if (hall.stairs) return;
    site.furnish({{{-4.6, 0, 10.4}, 2.8}, {{4.6, 0, 10.6}, 2.8}, {{-3.9, 0, 8}, 1.7}, {{3.9, 0, 8}, 1.7}});
}

/// Open land; `ground` is its surface.
template <typename Ground>
void land(Site& site, const Ground& ground) {
    // The room is the default one, with no walls or ceiling set, so the side is not checked and
    // `ground` gets each point as x and depth. Whatever stands on the land is painted after this
    // call.
    site.build({}, [&](const Where& at) -> Matter { return ground(at.u, at.v); });
}

void snowfield(Site& site) {
    const Rgb snow = blend(rgb(0xF0F6FF), site.glowing, 0.15);
    for (const double x : {-7.0, 7.5})
        if (site.dark()) site.lamps.push_back({{x, 1, 9}, rgb(0xFFB050) * 1.3f, 3.5});
    land(site, [&](double x, double z) { return earth(x, z * 0.8, snow * 0.85f, snow, 0.2); });
    ridge(site, 0.34, 5, blend(snow * (site.dark() ? 0.25f : 0.8f), site.haze, 0.4), site.air().seed);
    ridge(site, 0.16, 40, blend(rgb(0x2A5A4A) * 0.5f, site.haze, 0.55), site.air().seed + 1);
    for (int i = 0; i < 16; ++i) {
        const double z = 26 - 1.15 * i, side = i % 2 ? 1 : -1;
        site.stand(pine(0x2A6A4A, true, i), {side * z * (0.62 + 0.36 * site.chance(i)), 0, z},
                   4.4 + 2 * site.chance(i + 30));
        // The parity of i picks the side: 9 is the right cottage and 12 the left one. They are
        // painted inside the loop so that the nearer pines that follow can overlap them.
        if (i == 9 || i == 12)
            site.stand(cottage(0x9A5A34, true), {side * 8.2, 0, 11.5}, 3.6, site.dark() ? 0.45 : 0);
    }
    site.furnish({{{-6.2, 0, 8.6}, 2.2}, {{6.3, 0, 8.6}, 2.2}});
}

void graveyard(Site& site) {
    const Rgb grass = blend(rgb(0x4A5A3A), site.accent, 0.25);
    site.lamps.push_back({{-6.4, 2.2, 8}, site.glowing * 0.9f, 4});
    site.lamps.push_back({{6.4, 2.2, 9}, site.glowing * 0.9f, 4});
    land(site, [&](double x, double z) { return earth(x, z, grass * 0.5f, grass, 0.5); });
    ridge(site, 0.2, 9, blend(rgb(site.air().sky) * 0.12f, site.haze, 0.55), site.air().seed);
    for (int i = 0; i < 20; ++i) {
        const double z = 24 - 0.92 * i, side = i % 2 ? 1 : -1;
        // A tree at each fifth place is painted before the grave of the same depth, so the grave
        // stands in front of it.
        if (i % 5 == 1)
            site.stand(bareTree(i + site.air().seed), {side * z * (0.75 + 0.2 * site.chance(i)), 0, z}, 6.5);
        site.stand(tomb(i + site.air().seed), {side * z * (0.5 + 0.4 * site.chance(i + 30)), 0, z},
                   1.7 + 0.5 * site.chance(i), 0.12);
        // A veil of mist follows each grave. It also covers those painted before it, so the
        // farther a grave is, the more veils lie over it.
        site.glow({side * z * 0.6, 0.1, z}, 3, {seen(site.haze * 1.6f), 0.12});
    }
    site.furnish({{{-6.6, 0, 10.5}, 3.2}, {{6.6, 0, 10.5}, 3.2}, {{-5.2, 0, 7}, 1.7}, {{5.2, 0, 7}, 1.7}});
}

/// A graveyard on a hill, whose slope has room for three rows of graves.
void hillside(Site& site) {
    const Rgb grass = blend(rgb(0x4A6A3A), site.accent, 0.2), soil = rgb(0x5A4632);
    const Room::Slope hill{.from = 3.3, .to = 6.6, .rise = 1.2};
    const double top = hill.height(hill.to);
    site.ambient = site.ambient * 1.3f;
    for (const double x : {-3.0, 0.0, 3.0})
        site.lamps.push_back({{x, 4, 4.2}, blend(site.glowing, rgb(0xFFF0C0), 0.4), 3});
    // On a slope, v is measured along the surface. The 3.3 units of depth become 3.3 * 1.562 =
    // 5.155 for a rise of 1.2, and the test below needs this length to cut a ragged edge into the
    // top.
    const double length = (hill.to - hill.from) * std::hypot(hill.rise, 1);
    site.build({.slope = hill}, [&](const Where& at) -> Matter {
        if (at.side == Side::SLOPE &&
            at.v > length - 0.3 * rough(at.u * 0.7 + 5, 2) - 0.05 * noise(at.u * 16, 1))
            return {.open = true};
        const double path = std::abs(at.u - 0.7 * std::sin(at.v * 1.1)) - 0.3,
                     blades = rough(at.u * 14, at.v * 5);
        Matter ground = earth(at.u * 1.6, at.v * 1.6, grass * 0.35f, grass, 0.25);
        ground.color *= float(0.9 + 0.5 * blades);
        ground.height = 0.02 * blades;
        const double bare = step(0.25, 0, path + 0.3 * (rough(at.u * 4, at.v * 4) - 0.5));
        ground.color = blend(ground.color, soil * float(0.5 + 0.7 * rough(at.u * 9, at.v * 9)), bare);
        return ground;
    });
    // what stands behind the hill begins at its top
    auto behind = [&](double x, double z) {
        // Puts a point on the line of sight that passes 0.3 below the hill's top, so that it
        // appears at the same height on the screen whatever its depth. x is a ratio to the depth,
        // which fixes the place across the screen too. The hedge uses the same line and is painted
        // last, so it covers the feet of castle and trees.
        return Point3{x * z, site.EYE + (top - 0.3 - site.EYE) / hill.to * z, z};
    };
    site.stand(castle(seen(blend(rgb(0x5A6A78), site.accent, 0.3)), 0xFFC860, site.air().seed),
               behind(0.62, 26), 8.5, 0.2);
    for (int i = 0; i < 9; ++i) {
        const double x = -1.2 + 0.3 * i;
        // Leaves out three of the nine trees, at -0.3, 0 and 0.3, which keeps the sky behind the
        // machine free.
        if (std::abs(x) < 0.35) continue;
        site.stand(bareTree(i + site.air().seed), behind(x, 7 + 3 * site.chance(i)),
                   1.9 + 1.3 * site.chance(i + 9));
    }
    // a hedge along the top
    for (int i = 0; i < 900; ++i) {
        const Point3 at = behind(-1.45 + 2.9 * site.chance(i), 6.6);
        const double size = site.size(0.05 + 0.07 * site.chance(i + 500), at.z);
        const uint32_t leaf = seen(grass * float(0.03 + 0.12 * site.chance(i + 900)));
        site.picture().ellipse(
            {site.x(at) - size, site.y(at) - size * (0.4 + site.chance(i + 70)), 2 * size, size * 1.4},
            Gradient(lighter(leaf, 0.08), leaf));
    }
    for (int i = 0; i < 12; ++i) site.glow(behind(-1.3 + 0.23 * i, 6.6), 1.3, {seen(site.haze * 1.7f), 0.16});
    // The foot is taken from the hill itself, so these objects stay on the slope if its shape is
    // changed.
    site.furnish({{{-5.9, hill.height(4.7), 4.7}, 1.5}, {{5.9, hill.height(4.7), 4.7}, 1.5}});
}

void desert(Site& site) {
    const Rgb sand = blend(rgb(0xE8B870), site.accent, 0.15);
    land(site, [&](double x, double z) {
        // The dunes are broad and high, the ripples narrow and low. The noise inside the sine
        // bends the ripples, which would otherwise be straight parallel lines.
        const double dune = rough(x * 0.25, z * 0.25), ripples = std::sin((x * 0.5 + z) * 9 + 5 * noise(x, z));
        return Matter{.color = sand * float(0.75 + 0.4 * dune), .height = 1.6 * dune + 0.018 * ripples};
    });
    ridge(site, 0.1, 6, blend(sand * 0.5f, site.haze, 0.5), site.air().seed);
    // The side of the larger and more distant pyramid; -1 would swap the two. Other open scenes
    // use such a constant for their landmarks in the same way.
    constexpr double side = 1;
    site.stand(pyramid(0xC89050), {side * 30, 0, 42}, 17);
    site.stand(pyramid(0xC89050), {-side * 24, 0, 30}, 15);
    site.furnish({{{-8.6, 0, 11}, 4.6}, {{8.7, 0, 11.4}, 4.6}, {{-5.8, 0, 7.6}, 2.2}, {{5.9, 0, 7.6}, 2.2}});
}

void castleHill(Site& site) {
    const Rgb grass = blend(rgb(0x4A5A3A), site.accent, 0.3);
    const uint32_t light = 0xFFC050;
    land(site, [&](double x, double z) {
        const double path = std::abs(x - 2 * std::sin(z * 0.2)) - 1.3;
        if (path < 0.3 * rough(x * 3, z * 3)) return cobbles(x, z, 0.5, tone(0x8A8078));
        return earth(x, z, grass * 0.5f, grass, 0.5);
    });
    ridge(site, 0.3, 7, blend(rgb(site.air().sky) * 0.15f, site.haze, 0.6), site.air().seed);
    constexpr double side = 1;
    const uint32_t stone = seen(blend(rgb(0x8A8698), site.accent, 0.3));
    site.stand(castle(stone, light, site.air().seed), {side * 17, 0.5, 20}, 14, site.dark() ? 0.12 : 0);
    for (int i = 0; i < 12; ++i) {
        // Two of three trees stand opposite the castle, which balances the picture and keeps the
        // castle visible.
        const double z = 22 - 1.3 * i, where = i % 3 ? -side : side;
        if (site.air().time == Air::DAY)
            site.stand(leafyTree(0x4A8A3A, i), {where * z * (0.72 + 0.25 * site.chance(i)), 0, z}, 4.5);
        else
            site.stand(i % 2 ? bareTree(i + site.air().seed) : pine(0x1E3A34, false, i),
                       {where * z * (0.72 + 0.25 * site.chance(i)), 0, z}, 5.5);
    }
    site.furnish({{{-5.9, 0, 8}, 2.1}, {{5.9, 0, 8}, 2.1}});
}

void field(Site& site) {
    const Rgb straw = blend(rgb(0xD8A840), site.accent, 0.2);
    land(site, [&](double x, double z) {
        // In spite of its name, `path` is 0 on the path and 1 in the crop: it changes between 1.2
        // and 1.6 from the middle. It therefore serves as the share of straw and also flattens the
        // furrows on the path.
        const double row = std::abs(std::sin(x * 2.2)), path = step(1.2, 1.6, std::abs(x));
        const Matter earthy = earth(x, z, rgb(0x6A4A2A), rgb(0x9A7040), 0.2);
        return Matter{.color = blend(earthy.color, straw * float(0.45 + 0.8 * row * rough(x * 8, z * 8)), path),
                      .height = 0.5 * path * row};
    });
    ridge(site, 0.14, 5, blend(rgb(0x5A7A3A) * (site.dark() ? 0.2f : 0.7f), site.haze, 0.5), site.air().seed);
    constexpr double side = 1;
    site.stand(cottage(0xA83A28, false), {side * 12, 0, 14}, 6.4, site.dark() ? 0.3 : 0);
    for (int i = 0; i < 6; ++i)
        site.stand(leafyTree(site.air().time == Air::DUSK ? 0xC8702A : 0x5A9A3A, i),
                   {-side * (20 - 2 * i), 0, 22 - 2.2 * i}, 5.6);
    // fences at the sides
    Picture fence(600, 160);
    for (double x = 10; x < 600; x += 72) fence.panel({x, 4, 24, 156}, 6, Gradient(0xC8A070, 0x6A4A2A));
    for (const double y : {36.0, 96.0}) fence.panel({0, y, 600, 20}, 4, Gradient(0xB08A5A, 0x6A4A2A));
    for (const double x : {-8.4, 8.4}) site.stand(fence, {x, 0, 9}, 1.5);
    site.furnish({{{-5.6, 0, 8}, 2.7}, {{5.7, 0, 8}, 2.7}});
}

void shrine(Site& site) {
    const Rgb moss = blend(rgb(0x5A7A3A), site.accent, 0.35);
    for (const double x : {-5.0, 5.0})
        site.lamps.push_back({{x, 2, 7}, rgb(0xFFA050) * (site.dark() ? 1.5f : 0.4f), 4});
    land(site, [&](double x, double z) {
        if (std::abs(x) < 2.4) return tiles(x, z, 0.8, tone(0x9A9690), tone(0x86827C));
        return earth(x, z, moss * 0.5f, moss, 0.4);
    });
    ridge(site, 0.14, 5, blend(rgb(site.air().sky) * 0.3f, site.haze, 0.6), site.air().seed);
    // the volcano
    Picture cone(800, 400);
    cone.polygon({{0, 400}, {330, 24}, {400, 10}, {470, 24}, {800, 400}}, Gradient(0x7A88B8, 0x4A5480));
    // The snow repeats the four points of the summit, so that its upper edge matches the mountain.
    // If the mountain's outline is changed, these points must follow.
    cone.polygon({{250, 112},
                  {330, 24},
                  {400, 10},
                  {470, 24},
                  {550, 112},
                  {500, 96},
                  {470, 130},
                  {420, 92},
                  {380, 134},
                  {330, 94},
                  {300, 124}},
                 Gradient(0xFFFFFF, 0xD0DCF0));
    constexpr double side = 1;
    site.stand(cone, {side * 27, 0, 36}, 17, site.dark() ? 0.15 : 0);
    Picture gate(700, 620);
    for (const double x : {120.0, 520.0}) gate.panel({x, 70, 60, 550}, 10, Gradient(0xE8482A, 0x8A1A10));
    gate.panel({60, 150, 580, 44}, 6, Gradient(0xE8482A, 0xA02414));
    gate.polygon({{0, 40}, {40, 56}, {350, 66}, {660, 56}, {700, 40}, {672, 110}, {28, 110}},
                 Gradient(0xF05A34, 0xA02414));
    gate.polygon({{0, 30}, {40, 46}, {350, 56}, {660, 46}, {700, 30}, {696, 58}, {350, 78}, {4, 58}},
                 Gradient(0x3A2A30, 0x14080C));
    for (int i = 0; i < 8; ++i) {
        const double z = 21 - 1.7 * i, where = i % 2 ? 1 : -1;
        site.stand(leafyTree(0xF0A0C0, i + site.air().seed), {where * z * (0.85 + 0.12 * site.chance(i)), 0, z},
                   5.2);
        // The comma makes both calls one statement, so both gates depend on the test. They are
        // painted between the trees: the ones that follow are in front of them.
        if (i == 4) site.stand(gate, {-6.9, 0, 11}, 6), site.stand(gate, {6.9, 0, 11}, 6);
    }
    for (const double x : {-5.0, 5.0}) {
        site.glow({x, 2.2, 7}, 1.6, {0xFFB050, site.dark() ? 0.7 : 0.2});
        site.emoji("🏮", {x, 1.7, 7}, 0.9, 0.9);
    }
    site.furnish({{{-6.0, 0, 8}, 2}, {{6.0, 0, 8}, 2}});
}

/// A battlefield after the war.
void wasteland(Site& site) {
    const Rgb mud = blend(rgb(0x7A6048), site.accent, 0.2);
    land(site, [&](double x, double z) {
        // One crater lies in the middle of each cell of 4 by 4. `out` is the distance from its
        // centre, with 1 at the rim. A radius of at most 1.8 stays inside the cell, so the craters
        // don't meet.
        const double column = std::floor(x / 4), row = std::floor(z / 4),
                     out = std::hypot(x - column * 4 - 2, z - row * 4 - 2) /
                           (0.8 + hashed(int(column), int(row)));
        if (out < 0.6) return water(x, z, mud * 0.1f, site.haze);
        Matter ground = earth(x, z, mud * 0.4f, mud, 0.7);
        ground.height += 0.35 * std::exp(-14 * (out - 1) * (out - 1));
        return ground;
    });
    ridge(site, 0.12, 14, blend(mud * 0.2f, site.haze, 0.6), site.air().seed);
    Picture wire(800, 200);
    for (int post = 0; post < 5; ++post)
        wire.line({{40 + post * 180.0, 10}, {20 + post * 180.0, 200}}, 11, {0x4A3828});
    for (int strand = 0; strand < 3; ++strand) {
        Points coil;
        for (double x = 0; x <= 800; x += 5)
            coil.emplace_back(x, 50 + strand * 46 + 16 * std::sin(x * 0.11 + strand) + 7 * std::cos(x * 0.31));
        wire.line(coil, 4, {0x6A6460});
    }
    for (int i = 0; i < 10; ++i) {
        const double z = 22 - 1.45 * i, side = i % 2 ? 1 : -1;
        site.stand(bareTree(i + site.air().seed), {side * z * (0.7 + 0.25 * site.chance(i)), 0, z}, 5.4);
        site.glow({side * z * 0.8, 2, z}, 5, {seen(site.haze * 1.5f), 0.25});
    }
    for (const double x : {-8.0, 8.0}) site.stand(wire, {x, 0, 9.4}, 1.7);
    site.furnish({{{-6.4, 0, 8.6}, 2.2}, {{6.4, 0, 8.6}, 2.2}});
}

/// A circus tent, seen from the edge of the ring.
void bigTop(Site& site) {
    for (const double x : {-4.5, 0.0, 4.5}) site.lamps.push_back({{x, 5, 8}, rgb(0xFFD8A0) * 1.5f, 5});
    site.ambient = site.ambient * 0.5f + 0.12f;
    site.haze = site.accent * 0.25f;
    site.build({.posts = {{-5.4, 8.4, 0.2}, {5.4, 8.4, 0.2}}, .bore = 8}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR) {
            const double ring = std::hypot(at.u, at.v - 11);
            // atan2 can be negative, and fmod keeps the sign of its first argument, so without the
            // 60 one half of the ring would have a single colour. The factor 6 turns the range of
            // -3.14 to 3.14 into -18.8 to 18.8, so 60 is enough. The post below adds 40 for the
            // same reason.
            if (std::abs(ring - 6.6) < 0.35)
                return {.color = std::fmod(std::atan2(at.u, at.v - 11) * 6 + 60, 2.0) < 1 ? site.accent * 1.5f
                                                                                          : rgb(0xFFF0D0),
                        .height = 0.2};
            return earth(at.u, at.v, rgb(0xB08048), rgb(0xE8C080), 0.08);
        }
        if (at.side == Side::POST)
            return {.color =
                        std::fmod(at.v * 1.6 + at.u * 2 + 40, 2.0) < 1 ? site.accent * 1.6f : rgb(0xFFF0D0)};
        // The 8 is the bore given to build, so the quotient is an angle and the 11 is the number
        // of stripes per radian. If the bore changes, this number must change with it.
        const double angle = at.v / 8 * 11, stripe = angle - std::floor(angle);
        const Rgb cloth = int(std::floor(angle)) & 1 ? site.accent * 1.5f : rgb(0xFFF0D0);
        return {.color = cloth * float(0.55 + 0.45 * std::sin(stripe * PI)),
                .height = 0.25 * std::sin(stripe * PI)};
    });
    constexpr uint32_t BULBS[] = {0xFFD040, 0xFF5A7A, 0x5AC8FF};
    // The absolute value of the sine gives four arcs that sag between points at 0.08 of the
    // picture's height and reach 0.15 at their lowest.
    for (int i = 0; i <= 40; ++i) {
        const double share = i / 40.0, x = site.picture().width() * share,
                     y = site.picture().height() * (0.08 + 0.07 * std::abs(std::sin(share * 4 * PI)));
        site.picture().light(x, y, 18, {BULBS[i % 3], 0.9});
        site.picture().ellipse({x - 5, y - 5, 10, 10}, 0xFFFFFF);
    }
    site.furnish({{{-6.2, 0, 9.4}, 2.7}, {{6.2, 0, 9.4}, 2.7}, {{-4.6, 0, 7}, 1.8}, {{4.6, 0, 7}, 1.8}});
}

void fair(Site& site) {
    constexpr uint32_t BULBS[] = {0xFFD040, 0xFF5A7A, 0x5AC8FF, 0x8AFF7A};
    const uint32_t cloth = seen(site.accent * 1.4f);
    for (const double x : {-6.0, 6.0}) site.lamps.push_back({{x, 3.5, 8}, rgb(0xFFC070) * 1.6f, 5});
    land(site, [&](double x, double z) { return earth(x, z, rgb(0x7A5A40), rgb(0xB08A60), 0.15); });
    // the Ferris wheel
    constexpr double side = 1;
    Picture wheel(600, 640);
    for (const double x : {-90.0, 90.0}) wheel.line({{300, 290}, {300 + x, 640}}, 12, {0x8A6AA8});
    // the far side of the wheel; the near side is a layout that moves
    for (int i = 0; i < 12; ++i) {
        const double angle = i * PI / 6 + 0.2;
        wheel.line({{300, 290}, {300 + 260 * std::cos(angle), 290 + 260 * std::sin(angle)}}, 4, {0x8A6AA8});
    }
    wheel.frame({40, 30, 520, 520}, 260, 7, 0xD8C0F0);
    site.stand(wheel, {side * 15, 0, 17}, 13, 0.7);
    site.stand(tent(cloth, 0xFFF0D8), {-side * 11.5, 0, 13.5}, 8.4, 0.25);
    site.stand(tent(0xFFE9C0, darker(cloth, 0.2)), {side * 9.5, 0, 11}, 3.8, 0.25);
    // strings of lights that hang from the upper corners
    Picture& picture = site.picture();
    // Both corners lie slightly outside the picture, so the strings seem to come from beyond it.
    // Each runs to the middle, and the sine lets it sag in between. The colours start one bulb
    // later on each string.
    for (const double from : {-0.02, 1.02}) {
        for (int string = 0; string < 3; ++string) {
            const double w = picture.width(), h = picture.height();
            for (int i = 0; i <= 26; ++i) {
                const double share = i / 26.0, x = w * std::lerp(from, 0.5, share),
                             y = h * (0.06 + 0.11 * string + 0.16 * std::sin(share * PI) - 0.05 * share);
                picture.light(x, y, 15, {BULBS[(i + string) % 4], 0.9});
                picture.ellipse({x - 4, y - 4, 8, 9}, 0xFFFFFF);
            }
        }
    }
    site.furnish({{{-5.8, 0, 8}, 2.4}, {{5.8, 0, 8}, 2.4}});
}

void space(Site& site) {
    const Rgb rock = blend(rgb(0x9A94A8), site.accent, 0.4);
    site.haze = site.glowing * 0.25f;
    site.lamps.push_back({{-6, 4, 8}, site.glowing, 6});
    land(site, [&](double x, double z) {
        // The cells are 3 wide and the radius is at most 1.3, so a crater and most of its rim fit
        // into the cell.
        const double column = std::floor(x / 3), row = std::floor(z / 3),
                     radius = 0.5 + 0.8 * hashed(int(column), int(row));
        const double out = std::hypot(x - column * 3 - 1.5, z - row * 3 - 1.5) / radius;
        // A raised ring around out = 1 minus a flat bowl inside it. The result is multiplied by
        // the radius below, so large craters are also deeper than small ones.
        const double rim = 0.3 * std::exp(-16 * (out - 1) * (out - 1)) - 0.25 * step(1, 0.6, out);
        Matter dust = earth(x, z, rock * 0.5f, rock, 0.25);
        dust.height += rim * radius;
        return dust;
    });
    const int seed = site.air().seed;
    site.shine([&](double x, double y) {
        // The nebula belongs to the sky. Without this limit its light would also be added to the
        // ground in the lower part of the picture.
        if (y > 0.54) return Rgb{};
        const double cloud = rough(x * 4 + seed, y * 4), other = rough(x * 3, y * 5 + seed);
        return site.glowing * float(0.5 * step(0.45, 0.85, cloud)) +
               site.accent * float(0.9 * step(0.45, 0.8, other));
    });
    constexpr double side = 1;
    Picture planet(500, 500);
    planet.ellipse({90, 90, 320, 320},
                   {seen(blend(site.accent, rgb(0xFFFFFF), 0.35)), seen(site.accent * 0.25f)});
    // This operator paints only where the picture is already covered, so the bands and the shadow
    // stay within the planet's disc although they are larger. It must be reset before the rings,
    // which reach beyond the disc.
    cairo_set_operator(planet.cairo(), CAIRO_OPERATOR_ATOP);
    for (int i = 0; i < 9; ++i)
        planet.ellipse({60, 90 + i * 36.0, 380, 14 + 16 * hashed(i, 2)}, Paint{seen(site.glowing), 0.25});
    planet.light(420, 420, 330, {0x000010, 0.95});
    cairo_set_operator(planet.cairo(), CAIRO_OPERATOR_OVER);
    cairo_save(planet.cairo());
    cairo_translate(planet.cairo(), 250, 250);
    cairo_rotate(planet.cairo(), -0.4);
    for (int ring = 0; ring < 4; ++ring) {
        const double wide = 205 + ring * 12;
        // The scale applies to the path alone. It is undone before the stroke, because a line
        // drawn under it would be flattened as well and become thin in front of the planet. Cairo
        // keeps the path when the state is restored.
        cairo_save(planet.cairo());
        cairo_scale(planet.cairo(), 1, 0.22);
        // y points down, so the angles from 0 to PI are the lower half of the ring, which passes
        // in front of the planet. The rest of the ring is behind it and is not drawn, except for
        // 0.25 at either end.
        cairo_arc(planet.cairo(), 0, 0, wide, -0.25, PI + 0.25);
        cairo_restore(planet.cairo());
        cairo_set_source_rgba(planet.cairo(), 1, 0.9, 0.75, 0.65 - 0.12 * ring);
        cairo_set_line_width(planet.cairo(), 8);
        cairo_stroke(planet.cairo());
    }
    cairo_restore(planet.cairo());
    site.stand(planet, {side * 8.1, 3.2, 10}, 5, 0.95);
    site.furnish({{{-side * 8.5, 0, 10.5}, 4.2}, {{side * 6.5, 0, 8.5}, 2}, {{-side * 5.6, 0, 7.4}, 1.8}});
}

/// A room high above a city, with windows from floor to ceiling.
void penthouse(Site& site) {
    const int seed = site.air().seed;
    for (const double x : {-4.5, 4.5}) site.lamps.push_back({{x, 3.6, 5}, rgb(0xFFC880) * 1.1f, 4});
    const Rgb marble = blend(rgb(0xD8D0C8), site.accent, 0.25);
    site.build({.left = 8, .right = 8, .back = 7, .ceiling = 5.4}, [&](const Where& at) -> Matter {
        if (at.side == Side::FLOOR)
            return at.v > 7 ? Matter{.color = rgb(site.air().ground)}
                            : tiles(at.u, at.v, 1.4, marble, marble * 0.4f);
        if (at.side == Side::CEILING)
            return {.color = marble * (std::fmod(at.v + 9, 2.0) < 0.15 ? 1.6f : 0.35f)};
        if (at.side != Side::BACK) return {.color = site.accent * 0.7f};
        const double column = at.u / 2.9 - std::floor(at.u / 2.9);
        if (std::min(column, 1 - column) < 0.025 || at.v < 0.25 || at.v > 5.1)
            return {.color = rgb(0xC89A50), .height = 0.1};
        // three rows of towers behind the glass, then the sky
        for (int layer = 0; layer < 3; ++layer) {
            const double scale = 0.55 + 0.25 * layer, x = at.u * 1.2 / scale + layer * 37 + seed * 11;
            const int tower = int(std::floor(x));
            const double top = 0.9 + (3.6 - 0.7 * layer) * hashed(tower, layer), gap = x - tower;
            // The first layer that has a tower here returns, so layer 0 covers the other two. A
            // point above a tower or in the gap beside it goes on to the next layer, and after the
            // last one to the sky.
            if (at.v > top || gap < 0.04) continue;
            const double u = gap * 9, v = at.v * 9 / scale;
            const bool window = u - std::floor(u) > 0.35 && v - std::floor(v) > 0.4;
            // A tower has nine columns of windows, numbered 0 to 8. Ten numbers per tower are
            // therefore enough to keep its windows apart from those of its neighbour.
            if (window && hashed(int(u) + tower * 10, int(v) + layer) < 0.5)
                return {.color = blend(rgb(0xFFD080), site.glowing, hashed(int(v), tower)) *
                                 float(0.4 + 0.25 * layer),
                        .glow = 1};
            return {.color = blend(rgb(site.air().sky), site.glowing, 0.2) * float(0.3 - 0.09 * layer),
                    .glow = 1};
        }
        return {.open = true};
    });
    site.furnish({{{-5.5, 0, 6.4}, 2.1}, {{5.5, 0, 6.4}, 2.1}, {{-3.4, 0, 6}, 1.5}, {{3.4, 0, 6}, 1.5}});
}

struct Kind {
    const char* name;
    // A plain function pointer, which allows the table to be constexpr. Painters with more
    // parameters are wrapped in a lambda, and that converts to a pointer only as long as it
    // captures nothing.
    void (*paint)(Site&);
    // Several names are separated by spaces, and sceneMotions splits them. Dusk uses the second
    // list.
    const char *byDay, *byNight; ///< layouts that move in the scene, without the prefix "scene_"
    bool outside = false;        ///< true: the scene has weather
};
// A name must be a single word, because the text is split at spaces, and it must differ from the
// words for time and weather: the kinds are searched first and would hide them.
constexpr Kind KINDS[] = {
    {"street", street, "birds", "lamps", true},
    {"castle", castleHill, "birds", "bats", true},
    {"graveyard", graveyard, "leaves", "ghosts", true},
    {"hillside", hillside, "leaves", "bats fireflies", true},
    {"shrine", shrine, "petals", "petals fireflies", true},
    {"forest", [](Site& site) { forest(site, false); }, "leaves", "fireflies", true},
    {"swamp", [](Site& site) { forest(site, true); }, "birds", "fireflies", true},
    {"field", field, "birds leaves", "bats", true},
    {"desert", desert, "birds", "dust", true},
    {"ruins", [](Site& site) { temple(site, {0xE0DCD0, Hall::OPEN, "🔥"}); }, "birds torches", "torches", true},
    {"snowfield", snowfield, "snow", "snow", true},
    {"wasteland", wasteland, "embers", "embers", true},
    {"fair", fair, "wheel", "wheel bulbs", true},
    {"deck", deck, "lanterns birds", "lanterns", true},
    {"sea", underWater, "fish", "fish"},
    {"space", space, "comets", "comets"},
    {"parlour", [](Site& site) { room(site, Interior::PAPER); }, "candles", "candles"},
    {"library", [](Site& site) { room(site, Interior::BOOKS); }, "candles dust", "candles dust"},
    {"ward", [](Site& site) { room(site, Interior::TILES); }, "tubes", "tubes"},
    {"dungeon", [](Site& site) { room(site, Interior::STONE); }, "candles", "candles"},
    {"attic", [](Site& site) { room(site, Interior::BOARDS); }, "dust", "candles dust"},
    {"penthouse", penthouse, "tower", "tower"},
    {"palace", [](Site& site) { temple(site, {0xE8DCC8, Hall::GALLERY, "🕯️"}); }, "torches", "torches"},
    {"church", [](Site& site) { temple(site, {0x9A98A0, Hall::GLASS, "🕯️"}); }, "dust", "torches dust"},
    {"pagoda", [](Site& site) { temple(site, {0x8A6A58, Hall::PANELS, "🏮"}); }, "torches", "torches"},
    {"tomb", [](Site& site) { temple(site, {0xD8A868, Hall::RELIEFS, "🔥"}); }, "torches", "torches"},
    {"treasury", [](Site& site) { temple(site, {0xD8A868, Hall::RELIEFS, "🔥", true}); }, "braziers dust",
     "braziers dust"},
    {"bigtop", bigTop, "trapeze", "trapeze"},
    {"cave", [](Site& site) { hollow(site, false); }, "bats", "bats"},
    {"inferno", [](Site& site) { hollow(site, true); }, "embers", "embers"},
    {"sewer", [](Site& site) { tunnel(site, false); }, "tubes", "tubes"},
    {"junction", junction, "drips", "drips"},
    {"doors", doors, "sconces dust", "sconces dust"},
    {"metro", [](Site& site) { tunnel(site, true); }, "tubes", "tubes"}};

constexpr std::pair<const char*, Air::Time> TIMES[] = {
    {"day", Air::DAY}, {"dusk", Air::DUSK}, {"night", Air::NIGHT}};
// Each word also names a layout, as sceneMotions puts "scene_" before it for weather that moves.
// Clouds have no such layout in use.
constexpr std::pair<const char*, Air::Weather> WEATHERS[] = {
    {"clouds", Air::CLOUDS}, {"fog", Air::FOG}, {"rain", Air::RAIN}, {"snow", Air::SNOW}};

struct Described {
    const Kind* kind = nullptr;
    Air air;
    // The word as it was written, kept beside the value because the layout's name is built from
    // it. It is empty if the text names no weather.
    std::string weather;
    bool bare = false;
};
// Splits a text such as "graveyard night fog" into words and sorts each into its group. The order
// doesn't matter between groups; within one, the last word wins. An unknown word throws, and so
// does a text without a kind, including an empty one. `kind` is therefore never null in the
// result, and callers use it without a test.
Described described(std::string_view text) {
    Described place;
    std::istringstream words{std::string(text)};
    for (std::string word; words >> word;) {
        const auto* named = std::ranges::find(KINDS, word, &Kind::name);
        const auto* time = std::ranges::find(TIMES, word, [](const auto& each) { return each.first; });
        const auto* weather = std::ranges::find(WEATHERS, word, [](const auto& each) { return each.first; });
        if (named != std::end(KINDS)) {
            place.kind = named;
        } else if (time != std::end(TIMES)) {
            place.air.time = time->second;
        } else if (weather != std::end(WEATHERS)) {
            place.air.weather = weather->second;
            place.weather = word;
        } else if (word == "bare") {
            place.bare = true;
        } else {
            throw std::runtime_error("unknown word in \"scene\": " + word);
        }
    }
    if (!place.kind) throw std::runtime_error(fmt::format("\"scene\": \"{}\" contains no kind of place", text));
    return place;
}

}

std::vector<std::string> sceneMotions(std::string_view words) {
    const Described place = described(words);
    std::istringstream names(place.air.time == Air::DAY ? place.kind->byDay : place.kind->byNight);
    std::vector<std::string> rows;
    for (std::string name; names >> name;) rows.push_back("scene_" + name);
    // Without weather this is just the prefix, but then the test below has to fail. That relies on
    // the order of the values in Air: weather that moves must be greater than CLOUDS, and the
    // default must not be.
    const std::string weather = "scene_" + place.weather;
    // Indoor places ignore the weather. The search avoids a second row of the same name:
    // "snowfield snow" already has "scene_snow" from its own list.
    if (place.kind->outside && place.air.weather > Air::CLOUDS &&
        std::ranges::find(rows, weather) == rows.end())
        rows.push_back(weather);
    return rows;
}

Picture paintScene(const Scene& scene, int width, int height) {
    // The binding makes a local copy, so the colours, the moon and the seed can be written into
    // `air`. This has to be finished before the site is made, because the stage takes its air in
    // the constructor.
    auto [kind, air, weather, bare] = described(scene.words);
    air.sky = scene.sky;
    air.ground = scene.ground;
    air.glow = scene.glow;
    air.moon = scene.moon;
    air.seed = scene.seed;
    Site site(width, height, air, scene);
    site.bare = bare;
    kind->paint(site);
    site.grade();
    Picture& picture = site.picture();
    // darken the lower part, where the buttons are
    const double w = width, h = height;
    // The two paints have the same colour and run from transparent to 0.85, so the shade has no
    // visible upper edge. It comes after grade(), which therefore doesn't change it.
    picture.panel({0, h * 0.8, w, h * 0.2}, 0,
                  {Paint{darker(scene.ground, 0.5), 0}, Paint{darker(scene.ground, 0.5), 0.85}});
    // `picture` is a reference into the site, so the compiler would not move it by itself. The
    // site ends here, and its picture can be taken over instead of copied.
    return std::move(picture);
}

}
