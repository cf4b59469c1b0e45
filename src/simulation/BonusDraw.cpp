/*
 * Turns the settings of one machine into the random numbers from which its bonus prizes are built.
 * The factory reads the payout table, the window's rows and the random source from the machine;
 * the draws then look up a row by the number of symbols and pick from it evenly or by weight. Each
 * draw advances the shared random source, so another order of calls gives other prizes.
 */
#include "simulation/BonusDraw.h"

#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "utils/NumberUtil.h"

namespace dunmire {

using Values = BonusDraw::Values;

BonusDraw BonusDraw::of(SlotSetting& machine, int count) {
    return {.payout = machine.bonusPayout(),
            .count = std::max(count, 0),
            .rows = machine.rows(),
            .random = machine.services().random()};
}

Value BonusDraw::entry(const Value& list, int position) {
    return list.isObject() ? list[std::to_string(position)] : list[position];
}

Value BonusDraw::lastRow(const Value& list, int position) {
    // A negative position, from fewer symbols than rows, reads the first row. The walk stops at 0
    // even if that entry is none, so the result can be none.
    position = std::max(position, 0);
    while (position > 0 && entry(list, position).isNone()) --position;
    return entry(list, position);
}

double BonusDraw::below(double low, double high) { return std::trunc(low + (high - low) * random.next()); }

double BonusDraw::within(double low, double high) {
    return double(NumberUtil::getRandomFromRange(int64_t(low), int64_t(high), random));
}

int BonusDraw::weighted(const Value& weights) { return int(NumberUtil::getRandIndexByWeight(weights, random)); }

Values BonusDraw::many(double howMany, const Value& values, const Value& weights) {
    Values list;
    for (int i = 0; i < howMany; ++i) list.push_back(one(values, weights));
    return list;
}

Values BonusDraw::getArgs(Split split) {
    double rest = split.total;
    Values list;
    for (int i = 0; i < split.parts; ++i) {
        if (rest > split.min) {
            double part = std::trunc(random.next() * (split.max - split.min)) + split.min;
            list.push_back(part > rest ? rest - split.min : part);
            rest -= list.back();
        } else if (list.empty()) {
            list.push_back(std::exchange(rest, 0));
        } else {
            double& largest = *std::ranges::max_element(list);
            double part = std::trunc(random.next() * (largest - 1 - split.min)) + split.min;
            part = std::clamp(part, 0.0, largest);
            // Must come before push_back, which may move the list and leave the reference
            // dangling.
            largest -= part;
            list.push_back(part);
        }
    }
    if (list.empty()) return list;
    double share = std::trunc(rest / double(list.size()));
    rest -= share * double(list.size());
    for (double& part : list) part += share + (rest-- > 0 ? 1 : 0);
    return list;
}

double BonusDraw::getVoodooOneRound(double totalScore, int roundIndex) {
    Value rule = lastRow(), rounds = rule["resultProb"], result = rule["result"];
    int drawn = weighted(rounds[std::min(roundIndex, int(rounds.size()) - 1)]);
    if (drawn == 0) return below(result[0].get<double>("min"), result[0].get<double>("max"));
    // The multiple covers the old total too, so only the increase is returned: 3 on a total of 300
    // adds 600.
    return (std::trunc(result[drawn].number()) - 1) * totalScore;
}

}
