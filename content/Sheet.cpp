/*
 * Packs pictures into one atlas of at most 4096 x 4096 pixels. The constructor does the whole
 * arrangement: it trims the pictures if asked, sorts them by height, marks repeated ones, then
 * fills sheets of several widths with the help of `Edge` and keeps the one with the smallest area.
 * `file` only copies the stored parts to the positions found, so the pictures behind the pointers
 * in `Placed` must live until then.
 */
#include "content/Sheet.h"

#include "content/Blocks.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>
#include <stdexcept>
#include <tuple>

namespace dunmire::content {

namespace {

constexpr int GAP = 2, LARGEST = 4096; ///< in pixels; LARGEST is the largest texture of common phones
/// The format compresses blocks of 4 x 4 pixels, so every picture starts at a new block.
constexpr int cell(int size) { return (size + GAP + 3) & ~3; }

/// The lower outline of the pictures on a sheet that is filled from the top, as steps from left to right.
class Edge {
public:
    explicit Edge(int width) : _width(width), _steps{{0, 0}} {}

    /// Finds the place for a picture at which its lower edge is highest.
    std::pair<int, int> take(int width, int height) {
        // This stays empty only if the picture is wider than the sheet, and `value` throws then.
        // The constructor prevents it by making no sheet narrower than the widest cell.
        std::optional<std::pair<int, int>> best;
        for (size_t i = 0; i < _steps.size() && _steps[i].x + width <= _width; ++i) {
            // The picture must lie below all steps it spans, so their largest y counts. With steps
            // (0, 12) and (8, 0), a width of 8 gets y 12 at x 0, but y 0 at x 8.
            int y = 0;
            for (size_t j = i; j < _steps.size() && _steps[j].x < _steps[i].x + width; ++j)
                y = std::max(y, _steps[j].y);
            if (!best || y < best->second) best = {_steps[i].x, y};
        }
        auto [x, y] = best.value();
        cover(x, x + width, y + height);
        return {x, y};
    }
    int height() const {
        return std::max_element(_steps.begin(), _steps.end(), [](Step a, Step b) { return a.y < b.y; })->y;
    }

private:
    struct Step {
        int x, y;
    };

    // Replaces the steps between `left` and `right` by one at y. The last step removed may reach
    // beyond `right`, so its height goes on there: on a sheet 32 wide with the step (0, 0), a cell
    // of 8 x 12 leaves (0, 12) and (8, 0).
    void cover(int left, int right, int y) {
        auto first = std::find_if(_steps.begin(), _steps.end(), [&](Step step) { return step.x >= left; });
        int behind = y;
        while (first != _steps.end() && first->x < right) {
            behind = first->y;
            first = _steps.erase(first);
        }
        bool isOpen = right < _width && (first == _steps.end() || first->x > right);
        first = _steps.insert(first, {left, y});
        if (isOpen) _steps.insert(first + 1, {right, behind});
    }

    int _width;
    std::vector<Step> _steps;
};

const uint32_t* rowOf(const Sheet::Placed& placed, int row) {
    return placed.picture->pixels() + size_t(placed.top + row) * size_t(placed.picture->width()) + placed.left;
}

bool equal(const Sheet::Placed& a, const Sheet::Placed& b) {
    if (a.width != b.width || a.height != b.height) return false;
    for (int row = 0; row < a.height; ++row)
        if (std::memcmp(rowOf(a, row), rowOf(b, row), size_t(a.width) * sizeof(uint32_t)) != 0) return false;
    return true;
}

/// Cuts off transparent edges, except for one pixel, because a picture fades there when it is turned or
/// scaled.
void trim(Sheet::Placed& placed) {
    const int width = placed.picture->width(), height = placed.picture->height();
    const uint32_t* pixels = placed.picture->pixels();
    // An empty range at first; `right` and `bottom` are exclusive. A picture without any seen
    // pixel ends up as a part of 1 x 1 pixel.
    int left = width, top = height, right = 0, bottom = 0;
    for (int y = 0; y < height; ++y, pixels += width) {
        auto isSeen = [](uint32_t pixel) { return pixel >> 24 > 1; };
        const uint32_t* first = std::find_if(pixels, pixels + width, isSeen);
        if (first == pixels + width) continue;
        const uint32_t* last = pixels + width;
        while (!isSeen(last[-1])) --last;
        left = std::min(left, int(first - pixels));
        right = std::max(right, int(last - pixels));
        top = std::min(top, y);
        bottom = y + 1;
    }
    // cut at block borders, so that equal parts of different pictures are compressed equally
    placed.left = std::clamp(left - 1, 0, width - 1) & ~3;
    placed.top = std::clamp(top - 1, 0, height - 1) & ~3;
    // If columns 10 to 20 are seen, `right` is 21; the part starts at 9 & ~3 = 8 and is 22 - 8 =
    // 14 wide.
    placed.width = std::max(std::min(right + 1, width) - placed.left, 1);
    placed.height = std::max(std::min(bottom + 1, height) - placed.top, 1);
}

}

Sheet::Sheet(std::vector<Placed> all, bool trimmed) : _all(std::move(all)) {
    for (Placed& placed : _all) {
        placed.width = placed.picture->width();
        placed.height = placed.picture->height();
        if (trimmed) trim(placed);
    }
    std::sort(_all.begin(), _all.end(), [](const Placed& a, const Placed& b) {
        return std::pair(-a.height, *a.name) < std::pair(-b.height, *b.name);
    });
    std::map<const Placed*, const Placed*> twins;
    double area = 0;
    int widest = cell(0);
    for (auto placed = _all.begin(); placed != _all.end(); ++placed) {
        // The search ends at `placed` itself if no earlier picture is equal. The first equal one
        // can't be a repetition, so it gets a position of its own. The pointers in `twins` stay
        // valid because `_all` is neither sorted nor resized after this.
        auto twin =
            std::find_if(_all.begin(), placed, [&](const Placed& earlier) { return equal(earlier, *placed); });
        placed->again = twin != placed;
        if (placed->again) {
            twins[&*placed] = &*twin;
            continue;
        }
        area += double(cell(placed->width)) * cell(placed->height);
        widest = std::max(widest, cell(placed->width));
    }
    for (double share = 0.9; share < 1.6; share += 0.05) {
        const int width = std::clamp(int(std::sqrt(area) * share) & ~3, widest, std::max(widest, LARGEST));
        Edge edge(width);
        std::vector<Placed> tried = _all;
        for (Placed& placed : tried) {
            if (!placed.again)
                std::tie(placed.x, placed.y) = edge.take(cell(placed.width), cell(placed.height));
        }
        const int height = std::max(edge.height(), cell(0)); // a sheet without pictures is valid, too
        // `_width` is 0 until a try fits. Among equal areas the earlier try stays.
        if (height > LARGEST || (_width && double(width) * height >= double(_width) * _height)) continue;
        _width = width;
        _height = height;
        for (size_t i = 0; i < _all.size(); ++i) {
            _all[i].x = tried[i].x;
            _all[i].y = tried[i].y;
        }
    }
    if (_width == 0 || _width > LARGEST)
        throw std::runtime_error("an atlas is larger than 4096 pixels; split it");
    // Twins follow last, when the positions are final. They keep their own `left` and `top`, as
    // the equal part may lie elsewhere in their picture.
    for (Placed& placed : _all) {
        if (placed.again) std::tie(placed.x, placed.y) = std::pair(twins[&placed]->x, twins[&placed]->y);
    }
}

std::string Sheet::file() const {
    Picture sheet(_width, _height);
    uint32_t* pixels = sheet.pixels();
    for (const Placed& placed : _all) {
        for (int row = 0; row < placed.height && !placed.again; ++row)
            std::copy_n(rowOf(placed, row), placed.width,
                        pixels + size_t(placed.y + row) * size_t(_width) + placed.x);
    }
    return packed(pixels, _width, _height);
}

}
