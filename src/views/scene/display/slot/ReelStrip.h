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
    int at(int position) const; ///< round and round, in both directions
    /// The symbols that stand somewhere directly below or above another one.
    const std::vector<int>& below(int symbol) const { return neighbours(_below, symbol); }
    const std::vector<int>& above(int symbol) const { return neighbours(_above, symbol); }

    struct Search {
        int from, to;
        int steps;         ///< that the way should have
        int tolerance = 0; ///< more or fewer
    };
    /// A way from one symbol down to another over neighbours, both included; empty when none is found soon.
    std::vector<int> path(const Search& search) const;
    /// Where a run of symbols stands, looking on from a position; -1 when it doesn't.
    int find(std::span<const int> run, int from) const;

private:
    using Neighbours = std::map<int, std::vector<int>>;
    static const std::vector<int>& neighbours(const Neighbours& map, int symbol);
    std::vector<int> _symbols;
    Neighbours _below, _above;
};

}
