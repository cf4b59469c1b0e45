#pragma once
#include "base/Loose.h"

#include <string>

namespace dunmire {

/// The part of a machine's rules that says how many special symbols win. The pay table's texts are written with
/// it, too.
struct SymbolRules {
    Value conditions; ///< "special_bingo_condition" of the machine's row in "paytable_list"
    int rows = 3, cols = 5;

    /// Number of these symbols, anywhere in the window, that wins what the symbol stands for. `key` is the
    /// symbol, or "bonus" for the bonus symbol of a machine with such a condition.
    int needed(const std::string& key) const {
        constexpr int COUNT = 1;
        const Value& own = conditions[key];
        return toInt32(own[0]) == COUNT ? toInt32(own[1]) : rows;
    }
    /// The jackpot needs one symbol on each reel; one more, if these already win on a line.
    int neededForJackpot(bool paysOnLine) const { return paysOnLine ? cols + 1 : cols; }
};

}
