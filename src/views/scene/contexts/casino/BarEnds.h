#pragma once
#include <vector>

namespace dunmire {

class Sprite;

/// Keeps the ends of a bar at the edges of a screen that is wider than the design.
class BarEnds {
public:
    /// The names of what belongs to the left edge, and to the right one.
    BarEnds(std::vector<const char*> left, std::vector<const char*> right)
        : _left(std::move(left)), _right(std::move(right)) {}
    /// Call it when the bar opens, and when the screen changes. Tells how much further the edges are than
    /// before.
    float fit(Sprite& bar);

private:
    std::vector<const char*> _left, _right;
    float _aside = 0; ///< how far the screen reaches over the design, on both sides
};

}
