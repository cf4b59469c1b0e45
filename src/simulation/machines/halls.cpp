// Quest machines, classic machines and rooms.

#include "datas/PayTableData.h"
#include "definition/SlotId.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/machines/families.h"
#include "utils/ArrayUtil.h"

namespace dunmire::machines {

namespace {

using Values = BonusDraw::Values;
using Base = TestDefaultSpinResult;

/// Position of the last row for a number of symbols. In some machines' tables the next entry has another
/// meaning.
constexpr int LAST_HALL_ROW = 4;

// The row for the number of symbols gives the range for how many prizes there are, not what they
// are worth. Every prize is then drawn from entry 5, which is why the row index is capped at
// LAST_HALL_ROW: with count - rows = 6, the index 4 is used.
Values getToyStorage(BonusDraw& draw) {
    Value row = BonusDraw::lastRow(draw.payout, std::min(draw.count - draw.rows, LAST_HALL_ROW));
    Values list;
    // The number of prizes is drawn once, before the loop. A drawn 3 gives three prizes, and 0
    // gives an empty list.
    for (double missing = draw.within(row[0].number(), row[1].number()); missing > 0; --missing)
        list.push_back(draw.below(draw.entry(5)));
    return list;
}

// Band i runs from limits[i] to limits[i + 1], so "score" needs one entry more than "prob". With
// the limits 10, 20, 50 and band 1, the value lies between 20 and 50.
Values getEvilritual(BonusDraw& draw) {
    Value row = draw.lastRow(), limits = row["score"];
    int band = draw.weighted(row["prob"]);
    return {draw.within(limits[band].number(), limits[band + 1].number())};
}

// Draws the values of the options that were not taken, from the same limits as getEvilritual. The
// last band starts at index size - 2: with four limits, top is 2. If the player's score did not
// get past the start of that band, one value comes from it, and the others come from the lowest
// band. If it did, all of them come from the lowest band. The table needs at least two limits.
Values getEvilritualOther(BonusDraw& draw, double myScore, int otherCount) {
    Value limits = draw.lastRow()["score"];
    int top = int(limits.size()) - 2;
    auto from = [&](int band) { return draw.within(limits[band].number(), limits[band + 1].number()); };
    Values list;
    for (int i = 0; i < otherCount; ++i)
        list.push_back(from(i == 0 && myScore <= limits[top].number() ? top : 0));
    // The value from the top band is drawn first, so without the shuffle it would stand at index 0
    // whenever there is one.
    return ArrayUtil::shuffle(std::move(list), draw.random);
}

/// A window of three by three cells that is blank except for the middle row.
TestDefaultSpinResult::Window middle(int left, int center, int right) {
    return {0, 0, 0, left, center, right, 0, 0, 0};
}

struct TestOnlineClassicSpinResult : Base {
    using Base::Base;
    Window getResultByType(int, Reels) override { return middle(1, 1, 1); }
    std::optional<Script> getFullTestResult(int) override {
        // The first window has symbols in the outer rows and a blank middle row, the reverse of
        // the others. Four mixed rows follow, then the symbols 1 to 8 each fill the row.
        return each({{1, 7, 4, 0, 0, 0, 2, 2, 7},
                     middle(1, 2, 3),
                     middle(2, 3, 6),
                     middle(3, 4, 7),
                     middle(1, 1, 6),
                     middle(1, 1, 1),
                     middle(2, 2, 2),
                     middle(3, 3, 3),
                     middle(4, 4, 4),
                     middle(5, 5, 5),
                     middle(6, 6, 6),
                     middle(7, 7, 7),
                     middle(8, 8, 8)});
    }
    Script getFastTestResult(int) override { return each({middle(1, 1, 1)}); }
    Script getBonusTestResult(int) override { return each({middle(1, 1, 1)}); }
    // The optional can be read without a check because getFullTestResult above returns a script
    // for any slot count.
    Script getCustomTestResult(int slotCount) override { return *getFullTestResult(slotCount); }
};

/// Several machines, whose first free spin shows wilds.
struct TestKrampusSpinResult : Base {
    using Base::Base;
    std::optional<Script> getFullTestResult(int slotCount) override {
        int W = payTable().wildId();
        Script script;
        if (payTable().jackpotId()) script.push_back({getJackpotResult()});
        if (hasFreeSpins()) {
            script.push_back({getLuckyResult(3)});
            // This answer must directly follow the lucky one, so that it becomes the first free
            // spin. A second machine gets the same three wilds at the start of its top row.
            script.push_back({{W, W, W, 6, 9, 4, 8, 3, 6, 5, 4, 8, 6, 5, 4}});
            if (slotCount > 1) script.back().push_back({W, W, W, 3, 4, 8, 7, 6, 2, 1, 8, 7, 6, 2, 8});
        }
        // An answer needs one window per machine. With three machines the lucky answer gets two
        // random windows here and the wild answer gets one.
        for (Answer& answer : script) {
            while (int(answer.size()) < slotCount) answer.push_back(getRandomResult());
        }
        return script;
    }
};

/// One to four machines of three by three cells. A machine of another size has the usual script.
struct TestClassicSpinResult : Base {
    using Base::Base;
    std::optional<Script> getFullTestResult(int slotCount) override {
        if (_setting->reelCount() != 9) return Base::getFullTestResult(slotCount);
        // X fills the machines that have nothing to show in an answer. NONE has three different
        // symbols in the middle row; the others repeat one symbol.
        const Window X{0, 1, 0, 6, 0, 6, 0, 2, 0},
            NONE = middle(3, 4, 2), ONE = middle(1, 1, 1), TWO = middle(2, 2, 2), THREE = middle(3, 3, 3),
            FOUR = middle(4, 4, 4), FIVE = middle(5, 5, 5), SIX = middle(6, 6, 6);
        // The seven named windows are dealt out in order, and X fills the last answer: two
        // machines need four answers with one X, three machines need three answers with two.
        switch (slotCount) {
        case 1: return each({NONE, ONE, TWO, THREE, FOUR, FIVE, SIX});
        case 2: return Script{{NONE, ONE}, {TWO, THREE}, {FOUR, FIVE}, {SIX, X}};
        case 3: return Script{{NONE, ONE, TWO}, {THREE, FOUR, FIVE}, {SIX, X, X}};
        case 4:
            // With four machines only the first one goes through the windows. The second shows ONE
            // until the last answer, and the other two show X.
            return Script{{NONE, ONE, X, X}, {TWO, ONE, X, X},  {THREE, ONE, X, X},
                          {FOUR, ONE, X, X}, {FIVE, ONE, X, X}, {SIX, middle(1, 2, 1), X, X}};
        // Another number of machines gives an empty optional, which getCustomTestResult turns into
        // an empty script.
        default: return {};
        }
    }
    Window getResultByType(int, Reels) override { return middle(1, 1, 1); }
    // One answer in which every machine shows the same window.
    Script getFastTestResult(int slotCount) override { return {Answer(slotCount, middle(1, 1, 1))}; }
    Script getBonusTestResult(int slotCount) override { return getFastTestResult(slotCount); }
    Script getCustomTestResult(int slotCount) override {
        return getFullTestResult(slotCount).value_or(Script());
    }
};

}

// The table links a machine to its functions, and entries that are not named keep their defaults.
// Four machines share getEvilritual and getEvilritualOther. Both read "score" from the last row,
// so a change to that layout concerns both functions and all four tables. Named initializers must
// stay in the order in which the fields are declared.
Family halls() {
    return {
        {SlotId::EVILRITUAL, {.bonus = getEvilritual, .missed = getEvilritualOther}},
        {SlotId::FOREST, {.bonus = getEvilritual, .missed = getEvilritualOther}},
        {SlotId::GHOST_SHIP, {.bonus = getEvilritual, .missed = getEvilritualOther}},
        {SlotId::DIA_DE_MUERTOS, {.bonus = getEvilritual, .missed = getEvilritualOther}},
        {SlotId::TOY_STORAGE, {.bonus = getToyStorage}},
        {SlotId::ONLINE_CASSIC, {.windows = windows<TestOnlineClassicSpinResult>}},
        {SlotId::KRAMPUS,
         {.wilds = FreeSpinWilds::onWilds,
          .moreWilds = FreeSpinWilds::wilds,
          .windows = windows<TestKrampusSpinResult>}},
        {SlotId::CLASSIC, {.windows = windows<TestClassicSpinResult>}},
    };
}

}
