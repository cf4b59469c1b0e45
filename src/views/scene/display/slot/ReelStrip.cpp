/*
 * Records which symbols stand next to each other on a ring and searches it. The constructor fills
 * both neighbour maps once; path() then walks the lower one depth first with backtracking, while
 * find() looks for a literal run through at(), which wraps positions around the ring.
 */
#include "views/scene/display/slot/ReelStrip.h"

#include <algorithm>

namespace dunmire {

ReelStrip::ReelStrip(std::vector<int> symbols) : _symbols(std::move(symbols)) {
    auto add = [](Neighbours& map, int symbol, int neighbour) {
        auto& known = map[symbol];
        if (neighbour != symbol && std::find(known.begin(), known.end(), neighbour) == known.end()) {
            known.push_back(neighbour);
        }
    };
    if (_symbols.empty()) return;
    // the strip is a ring: its last and its first symbol are neighbours, and come first in the lists
    add(_below, _symbols.back(), _symbols.front());
    add(_above, _symbols.front(), _symbols.back());
    for (size_t i = 1; i < _symbols.size(); ++i) {
        add(_below, _symbols[i - 1], _symbols[i]);
        add(_above, _symbols[i], _symbols[i - 1]);
    }
}

const std::vector<int>& ReelStrip::neighbours(const Neighbours& map, int symbol) {
    static const std::vector<int> NONE;
    auto known = map.find(symbol);
    return known == map.end() ? NONE : known->second;
}

int ReelStrip::at(int position) const {
    int length = int(_symbols.size());
    // A remainder keeps the sign of the position, so the length is added: at length 5, position -1
    // gives -1, then 4. The strip must not be empty.
    return _symbols[size_t(((position % length) + length) % length)];
}

std::vector<int> ReelStrip::path(const Search& search) const {
    constexpr int PATIENCE = 301;
    struct Node {
        int symbol;
        size_t next = 0; ///< which neighbour is tried next
    };
    std::vector<Node> way{{search.from}};
    for (int moves = 0; moves < PATIENCE; ++moves) {
        const auto& choices = below(way.back().symbol);
        // The way has one move fewer than symbols: on the strip 1, 2, 3, from 1 to 3 with steps 2,
        // it grows to 1, 2, 3 and is returned. Past `steps` it backs up by one, and the node
        // before goes on with its own `next`.
        if (int(way.size()) - 1 > search.steps) {
            way.pop_back();
        } else if (choices.empty()) {
            return {};
        } else if (way.back().next < choices.size()) {
            int symbol = choices[way.back().next++];
            way.push_back({symbol});
        } else {
            way.pop_back();
            if (way.empty()) return {};
        }
        int steps = int(way.size()) - 1;
        if (std::abs(steps - search.steps) <= search.tolerance && way.back().symbol == search.to) {
            std::vector<int> path;
            for (const Node& node : way) path.push_back(node.symbol);
            return path;
        }
    }
    return {};
}

int ReelStrip::find(std::span<const int> run, int from) const {
    int length = int(_symbols.size());
    for (int i = 0; i < length; ++i) {
        int start = (from + i) % length;
        bool same = true;
        // at() wraps, so a run may cross the end of the strip; an empty run matches at once.
        for (size_t j = 0; j < run.size() && same; ++j) same = at(start + int(j)) == run[j];
        if (same) return start;
    }
    return -1;
}

}
