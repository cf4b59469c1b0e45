#pragma once
#include "base/Random.h"
#include "base/Value.h"

#include <vector>

namespace dunmire {

class SlotSetting;

/// One bonus to be drawn: what the machine says about it, and the ways to draw.
struct BonusDraw {
    using Values = std::vector<double>;

    Value payout; ///< the machine's "bonus_payout"; every theme has a layout of its own
    int count;    ///< symbols that started the bonus
    int rows;     ///< of the window
    Random& random;
    Value coinPlan = {}; ///< of machine 238: bonuses still to come, by number of coins

    static BonusDraw of(SlotSetting& machine, int count);

    /// An entry by position; some machines have objects with numbers as keys.
    static Value entry(const Value& list, int position);
    Value entry(int position) const { return entry(payout, position); }
    /// The row for this many symbols. More symbols than the list has rows for get the last row.
    Value lastRow() const { return lastRow(payout, count - rows); }
    /// The entry at the position, or the last one before it.
    static Value lastRow(const Value& list, int position);

    double below(double low, double high); ///< a whole number from low to high - 1
    double below(const Value& range) { return below(range[0].number(), range[1].number()); }
    double within(double low, double high); ///< both included
    int weighted(const Value& weights);     ///< a position
    bool percent(const Value& chance) { return random.next() * 100 < chance.number(); }
    /// One of the values, by the weights at the same positions; as it is stored.
    double one(const Value& values, const Value& weights) { return values[weighted(weights)].number(); }
    Values many(double howMany, const Value& values, const Value& weights);

    struct Split {
        int parts;
        double total;
        double max, min = 2; ///< of a part as it is cut; the rest is then spread over all
    };
    Values getArgs(Split split);
    /// What a later round adds to the score so far.
    double getVoodooOneRound(double totalScore, int roundIndex);
};

}
