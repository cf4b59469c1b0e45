#pragma once
#include <map>
#include <span>
#include <vector>

namespace dunmire {

class Random;

/// A fixed, endless strip of symbols. A reel walks it backwards, so that from top to bottom its column reads
/// forwards.
class ReelStrip {
public:
    explicit ReelStrip(std::vector<int> symbols);

    const std::vector<int>& symbols() const { return _symbols; }
    int at(int position) const; ///< any position, because the strip is endless in both directions
    /// The symbols that stand somewhere directly below or above another one.
    const std::vector<int>& below(int symbol) const { return neighbours(_below, symbol); }
    const std::vector<int>& above(int symbol) const { return neighbours(_above, symbol); }

    struct Search {
        int from, to;
        int steps;         ///< length that the way should have
        int tolerance = 0; ///< how much the length may differ
    };
    /// A way from the symbol `from` down to `to`, over neighbours on the strip, both included; empty if none is
    /// found soon.
    std::vector<int> path(const Search& search) const;
    /// The position of a run of symbols, searched from `from` on; -1 if the strip doesn't contain it.
    int find(std::span<const int> run, int from) const;

private:
    using Neighbours = std::map<int, std::vector<int>>;
    static const std::vector<int>& neighbours(const Neighbours& map, int symbol);
    std::vector<int> _symbols;
    Neighbours _below, _above;
};

}
