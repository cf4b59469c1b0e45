#pragma once
#include "base/Random.h"
#include "base/Value.h"

#include <vector>

namespace dunmire {

class SlotSetting;

/// Draws the prizes of one bonus game, from the settings of its machine.
struct BonusDraw {
    using Values = std::vector<double>;

    Value payout; ///< the machine's "bonus_payout"; its structure depends on the theme
    int count;    ///< number of symbols that have started the bonus game
    int rows;     ///< rows of the machine's window
    Random& random;
    Value coinPlan = {}; ///< machine 238 only: prepared bonus games, by number of coins

    static BonusDraw of(SlotSetting& machine, int count);

    /// An entry by position. On some machines the list is an object with numbers as keys.
    static Value entry(const Value& list, int position);
    Value entry(int position) const { return entry(payout, position); }
    /// The row of "bonus_payout" for `count` symbols, or its last row if there are more symbols than rows.
    Value lastRow() const { return lastRow(payout, count - rows); }
    /// The entry at the position, or the list's last entry if the position is beyond the end.
    static Value lastRow(const Value& list, int position);

    double below(double low, double high); ///< an integer from low to high - 1
    double below(const Value& range) { return below(range[0].number(), range[1].number()); }
    double within(double low, double high); ///< from low to high, both included
    int weighted(const Value& weights);     ///< a position in the list, drawn by its weight
    bool percent(const Value& chance) { return random.next() * 100 < chance.number(); }
    /// One of the values, drawn by the weight at the same position.
    double one(const Value& values, const Value& weights) { return values[weighted(weights)].number(); }
    Values many(double howMany, const Value& values, const Value& weights);

    struct Split {
        int parts;
        double total;
        /// Limits of a part when it is cut off; the remainder is then distributed over all parts.
        double max, min = 2;
    };
    Values getArgs(Split split);
    /// The score that a later round adds to the total score.
    double getVoodooOneRound(double totalScore, int roundIndex);
};

}
