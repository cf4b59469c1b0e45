#pragma once
#include <vector>

namespace dunmire {

class Sprite;

/// Keeps the ends of a bar at the edges of a screen that is wider than the design.
class BarEnds {
public:
    /// `left` and `right` name the parts that belong to each edge.
    BarEnds(std::vector<const char*> left, std::vector<const char*> right)
        : _left(std::move(left)), _right(std::move(right)) {}
    /// To be called when the bar opens, and when the screen changes. Returns how much further out the edges are
    /// than before.
    float fit(Sprite& bar);

private:
    std::vector<const char*> _left, _right;
    float _aside = 0; ///< width of the screen beyond the design, on each side
};

}
