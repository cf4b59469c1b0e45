// Bonus games whose prizes are free spins, or include free spins.

#include "datas/SlotSetting.h"
#include "definition/SlotId.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/machines/families.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

#include <algorithm>
#include <stdexcept>

namespace dunmire::machines {

namespace {

using Values = BonusDraw::Values;
using Base = TestDefaultSpinResult;

/// The list begins with the number of wild reels; then the free spins of each pick.
Values getChristmas2(BonusDraw& draw) {
    // Each pick has its own list in "freespins", so that table needs an entry for the highest
    // "pickCount".
    double picks = draw.one(draw.payout["pickCount"], draw.payout["pickProb"]);
    Values list{draw.one(draw.payout["wildReels"], draw.payout["wildProb"])};
    for (int i = 0; i < picks; ++i)
        list.push_back(NumberUtil::getRandElement(draw.payout["freespins"][i], draw.random));
    return list;
}

/// The sector in which the wheel stops, then the sector's value.
Values getAmusementPark(BonusDraw& draw) {
    const Value& of = draw.payout;
    // The index of the weight is also the sector. amusementParkWorth() relies on this order:
    // sector 1 holds free spins, the others coins.
    switch (draw.weighted(of["typeProb"])) {
    case 0: return {0, draw.one(of["score"], of["scoreProb"])};
    case 1: return {1, draw.one(of["lucky"], of["luckyProb"])};
    case 2: return {2, draw.below(of["jackpot"])};
    default: throw std::runtime_error("getAmusementPark not found type");
    }
}

Values getChineseZombie2(BonusDraw& draw) {
    const Value& of = draw.payout;
    // The tables begin at the count that equals `rows`: with 3 rows, a count of 4 reads row 1.
    const int row = draw.count - draw.rows;
    return {BonusDraw::lastRow(of["count"], row).number(),
            draw.one(of["multiply"], BonusDraw::lastRow(of["multiplyProb"], row))};
}

// The second value is an index into "reels", where nightmareWorth() finds the strip for the free
// spins.
Values getNightmare(BonusDraw& draw) {
    return {BonusDraw::lastRow(draw.payout["count"], draw.count - draw.rows).number(),
            double(draw.weighted(draw.payout["prob"]))};
}

Values getRagnarok(BonusDraw& draw) { return {double(draw.weighted(draw.payout["prob"]))}; }

BonusWorth freeSpins(const Value& count) {
    return {.spins = Value::object({{"count", count}, {"scatter", true}})};
}

/// The list's first value is the number of wild reels, counted from the right.
BonusWorth christmas2Worth(SlotSetting& machine, const Value& list) {
    // The sum includes the number of wild reels, which must come off again: 2, 5, 8 gives 13 free
    // spins.
    BonusWorth worth = freeSpins(ArrayUtil::sum(list) - list[0].number());
    Value last = Value::list();
    // Reels count from 0, so on five columns a first value of 2 makes the reels 4 and 3 wild. The
    // limit keeps the indices from falling below 0.
    for (int reel = 0; reel < std::min(int(list[0].integer()), machine.cols()); ++reel)
        last.push(machine.cols() - 1 - reel);
    worth.spins.set("wilds", FreeSpinWilds::staying(FreeSpinWilds::columns(machine, last)));
    return worth;
}

/// The first outcomes make a symbol stay where it lands; the others make reels wild.
BonusWorth ragnarokWorth(SlotSetting& machine, const Value& list) {
    constexpr int SYMBOLS = 7, REELS[] = {2, 3, 1};
    const int outcome = int(list[0].integer());
    BonusWorth worth = freeSpins(machine.bonusPayout()["freespin"][outcome]);
    worth.spins.set("args2", outcome + 1);
    if (outcome < SYMBOLS) {
        // Outcomes 0 to 6 stand for the symbols 1 to 7. The list of cells is empty because none
        // has landed yet.
        worth.spins.set("wilds", Value::object({{"cells", Value::list()}, {"symbol", outcome + 1}}));
        return worth;
    }
    Value tops = Value::list();
    // Outcome 7 makes reel 2 wild, outcome 8 the reels 2 and 3, outcome 9 the reels 2, 3 and 1.
    // Later outcomes add none, because REELS ends there.
    for (int i = 0; i <= outcome - SYMBOLS && i < 3; ++i) tops.push(REELS[i]);
    worth.spins.set("wilds", FreeSpinWilds::staying(FreeSpinWilds::columns(machine, tops)));
    return worth;
}

BonusWorth amusementParkWorth(SlotSetting&, const Value& list) {
    constexpr int LUCKY_SPINS = 1;
    // Unlike the spins from freeSpins(), these carry no "scatter" entry.
    if (list[0] == Value(LUCKY_SPINS)) return {.spins = Value::object({{"count", list[1]}})};
    return {.score = list[1].number()};
}

BonusWorth chineseZombie2Worth(SlotSetting&, const Value& list) {
    BonusWorth worth = freeSpins(list[0]);
    // The drawn multiplier goes into both entries, "times" and "args2".
    worth.spins.set("times", list[1]);
    worth.spins.set("args2", list[1]);
    return worth;
}

BonusWorth nightmareWorth(SlotSetting& machine, const Value& list) {
    BonusWorth worth = freeSpins(list[0]);
    const Value strip = machine.bonusPayout()["reels"][int(list[1].integer())];
    // All columns get the same strip, so the drawn index changes the whole machine for these
    // spins.
    worth.spins.set("reels", Value::list(std::vector<Value>(size_t(machine.cols()), strip)));
    return worth;
}

struct TestChineseZombie2SpinResult : Base {
    using Base::Base;
    Window getLuckyResult(int) override { return {13, 13, 13, 1, 4, 1, 4, 4, 3, 1, 2, 6, 5, 5, 6}; }
    Script getCustomTestResult(int) override {
        // One winning window and 15 for the free spins after it. The script is built in one go,
        // before those spins begin, so the free spin strips must be named here instead of coming
        // from currentReels().
        std::vector<Window> windows{getLuckyResult(3)};
        while (windows.size() < 16) windows.push_back(getRealResult(Reels::FREE_SPIN));
        return each(std::move(windows));
    }
};

}

// Each record pairs a draw function with the worth function that reads its list. The two must
// agree on the order of the values, so change them together.
Family choices() {
    return {
        {SlotId::CHRISTMAS2, {.bonus = getChristmas2, .worth = christmas2Worth, .promised = 0}},
        {SlotId::AMUSEMENT_PARK, {.bonus = getAmusementPark, .worth = amusementParkWorth}},
        {SlotId::CHINESE_ZOMBIE2,
         {.bonus = getChineseZombie2,
          .worth = chineseZombie2Worth,
          .promised = 1,
          .isChoice = true,
          .windows = windows<TestChineseZombie2SpinResult>}},
        {SlotId::NIGHTMARE, {.bonus = getNightmare, .worth = nightmareWorth, .isChoice = true}},
        {SlotId::RAGNAROK, {.bonus = getRagnarok, .worth = ragnarokWorth}},
    };
}

}
