// Bonus games that draw a total and cut it into parts.

#include "base/Random.h"
#include "definition/SlotId.h"
#include "simulation/machines/families.h"

#include <algorithm>
#include <cmath>

namespace dunmire::machines {

namespace {

using Values = BonusDraw::Values;

constexpr int TRIES = 1000; // limit for repeated draws, because some tables would never give a valid one
/// Position of the last row for a number of symbols. In some machines' tables the next entry has another
/// meaning.
constexpr int LAST_ROW = 4;

// Each call draws a new total, so a caller that needs the number twice must keep it.
double total(BonusDraw& draw) { return draw.below(draw.lastRow()); }

// The total is also the limit for a single part, so no part is held below it.
Values split(BonusDraw& draw, int parts) {
    double sum = total(draw);
    return draw.getArgs({.parts = parts, .total = sum, .max = sum});
}

Values getHalloween(BonusDraw& draw) {
    // The cap keeps the index away from entry 5, which holds the weights for additional parts and
    // not a range.
    const int row = std::min(draw.count - draw.rows, LAST_ROW);
    // The drawn index is the number of parts beyond the symbols: four symbols and the index 2 give
    // six parts.
    const int parts = draw.count + draw.weighted(BonusDraw::lastRow(draw.entry(5), row));
    const double sum = draw.below(BonusDraw::lastRow(draw.payout, row));
    return draw.getArgs({.parts = parts, .total = sum, .max = sum});
}

Values getAbyss(BonusDraw& draw) { return split(draw, draw.count); }

// The number of parts is one less than the symbols, equal to them or one more.
Values getCreature(BonusDraw& draw) { return split(draw, draw.count - 1 + int(draw.random.index(3))); }

Values getSewer(BonusDraw& draw) {
    // The draw gives -1 to 2, and -1 counts as 0. So two of the four results add no part.
    int more = int(draw.random.index(4)) - 1;
    return split(draw, draw.count + std::max(more, 0));
}

Values getHanselAndGretel(BonusDraw& draw) {
    int parts = draw.count + int(draw.random.index(4));
    // The limit for one part is the row's upper limit shared among the parts: 100 with six parts
    // gives 16.
    return draw.getArgs(
        {.parts = parts, .total = total(draw), .max = std::trunc(draw.lastRow()[1].number() / parts)});
}

Values getSnow(BonusDraw& draw) {
    double rest = total(draw);
    Values list;
    for (int i = 0; i < 2; ++i) {
        // Cuts off a whole number of at least 3 while rest is above 4. With a rest of 20, the cut
        // is 3 to 18.
        list.push_back(std::trunc(draw.random.next() * (rest - 4) + 3));
        rest -= list.back();
    }
    // The last value is whatever remains, so the three values add up to the total.
    list.push_back(rest);
    return list;
}

Values getHell(BonusDraw& draw) {
    Value row = draw.lastRow();
    double least = row[2].number();
    Values list;
    // The total only decides when to stop, and the values need not add up to it. With a total of
    // 50, a least value of 10 and draws of 20 and 25, the rest is 5 and the loop ends at 45. TRIES
    // bounds the list for tables whose draws do not lower the rest.
    for (double rest = total(draw); rest > least && list.size() < TRIES; rest -= list.back())
        list.push_back(draw.below(least, row[3].number()));
    return list;
}

// The first two entries of the row are the range of the total, the next two the range for the
// number of parts.
Values getHospital(BonusDraw& draw) {
    Value row = draw.lastRow();
    double rest = draw.within(row[0].number(), row[1].number());
    Values list;
    for (double missing = draw.within(row[2].number(), row[3].number()); missing > 0; --missing) {
        // A part takes between 10 and 90 percent of the rest, so something is left for the next
        // one. The last part takes all of it, which keeps the sum exact.
        list.push_back(missing == 1 ? rest : std::trunc(draw.random.next() * rest * 0.8 + rest * 0.1));
        rest -= list.back();
    }
    // The early cuts tend to be larger, and sorting removes that order.
    std::ranges::sort(list);
    return list;
}

/// Some places stay empty; the others share the total.
Values getChineseZombie(BonusDraw& draw) {
    Value row = draw.lastRow();
    double low = row[0].number(), high = row[1].number(), count = draw.count;
    // Mirrors row[2] within the range. With 10, 50 and 20, the middle is 40 and the lower part is
    // chosen with a chance of 30 / 40 = 0.75.
    double middle = low + high - row[2].number();
    bool isLow = draw.random.next() < (middle - low) / (high - low);
    double rest = isLow ? draw.below(low, middle) : draw.below(middle, high);

    // At least one place may stay empty, and for six places at most three.
    double zeros = std::trunc(draw.random.next() * (count / 2) + 1);
    double least = std::trunc(low / count - zeros), most = std::trunc(high / count - zeros);
    Values list(draw.count);
    double filled = 0;
    for (double& place : list) {
        // Zeros is an upper bound: each place uses one up only by chance, so fewer places may be
        // skipped.
        if (zeros > 0 && draw.random.next() > 0.5) {
            --zeros;
            continue;
        }
        // The clamp stops a place from taking more than is left or going below 0, so the places
        // never exceed the total. A place can get 0 here without being skipped.
        place = std::clamp(draw.below(least, most), 0.0, rest);
        rest -= place;
        filled += place > 0;
    }
    if (list.empty()) return list;
    // With no filled place, one random place gets everything. This also avoids the division by 0
    // below.
    if (filled == 0) {
        list[draw.random.index(list.size())] = rest;
        return list;
    }
    // The remainder is first shared evenly among the filled places, then handed out one by one.
    // With 11 left for three places, each gets 3, and then the first two get 1 more. Empty places
    // stay empty.
    for (double share = std::trunc(rest / filled); rest > 0; share = 1) {
        for (double& place : list) {
            double part = place > 0 ? std::min(share, rest) : 0;
            place += part;
            rest -= part;
        }
    }
    return list;
}

}

// Many machines share a function here, so a change to getHalloween or getHell affects four
// machines each, and their tables must keep the same layout of rows.
Family totals() {
    return {
        {SlotId::TUT, {.bonus = getHalloween}},
        {SlotId::REAPER, {.bonus = getHalloween}},
        {SlotId::HALLOWEEN, {.bonus = getHalloween}},
        {SlotId::HYAKKI, {.bonus = getHalloween}},
        {SlotId::ABYSS, {.bonus = getAbyss}},
        {SlotId::CREATURE, {.bonus = getCreature}},
        {SlotId::VALENTINE, {.bonus = getCreature}},
        {SlotId::SEWER, {.bonus = getSewer}},
        {SlotId::HANSEL_AND_GRETEL, {.bonus = getHanselAndGretel}},
        {SlotId::SNOW, {.bonus = getSnow}},
        {SlotId::HELL, {.bonus = getHell}},
        {SlotId::BATTLEGROUND, {.bonus = getHell}},
        {SlotId::OSIRIS, {.bonus = getHell}},
        {SlotId::CHRISTMAS, {.bonus = getHell}},
        {SlotId::HOSPITAL, {.bonus = getHospital}},
        {SlotId::THANKSGIVING, {.bonus = getHospital}},
        {SlotId::CHINESE_ZOMBIE, {.bonus = getChineseZombie}},
    };
}

}
