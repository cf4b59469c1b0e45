// Bonus games whose values are drawn from ranges. Each number of bonus symbols has a range.

#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/machines/families.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

namespace dunmire::machines {

namespace {

using Values = BonusDraw::Values;
using Base = TestDefaultSpinResult;

// Draws three values from neighbouring ranges that share a limit, so a row needs four numbers. The
// row 10, 20, 40, 80 gives one value from 10 to 20, one from 20 to 40 and one from 40 to 80.
// Without a row, all three come from 10 to 20.
Values getDracula(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list;
    for (int i = 0; i < 3; ++i)
        list.push_back(row.isNone() ? draw.below(10, 20) : draw.below(row[i].number(), row[i + 1].number()));
    return list;
}

// Three values from one range. The rows of this table have the upper limit first, so the two
// entries are swapped in the call.
Values getToxic(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list;
    for (int i = 0; i < 3; ++i) list.push_back(draw.within(row[1].number(), row[0].number()));
    return list;
}

// The result is a multiple of row[0]. The limits are divided by the step and cut to whole numbers,
// then the drawn number is multiplied by the step again. With step 50 and the limits 120 and 430,
// the draw runs from 2 to 8, so the lowest result is 100. The step must not be 0.
Values getTorture(BonusDraw& draw) {
    Value row = draw.lastRow();
    double step = row[0].number();
    return {step * draw.below(std::trunc(row[1].number() / step), std::trunc(row[2].number() / step))};
}

// One value per bonus symbol: a random element of entry 0 times the factor that entry 1 has for
// the symbol's position. An element 5 with the factor 3 gives 15.
Values getCircus(BonusDraw& draw) {
    const Value factors = draw.entry(1);
    Values list;
    for (int i = 0; i < draw.count; ++i)
        list.push_back(NumberUtil::getRandElement(draw.entry(0), draw.random) *
                       BonusDraw::lastRow(factors, i).number());
    return list;
}

Values getSuccubus(BonusDraw& draw) {
    Value row = draw.lastRow();
    // The doubling is drawn once and holds for all parts, so either every value is doubled or none
    // is.
    double count = row[2].number(), factor = draw.random.chance(row[3].number()) ? 2 : 1;
    // The limits are for the sum, so they are divided by the number of parts. The upper one is
    // also halved to leave room for the doubling. With the row 100, 600, 3, each part lies between
    // 33 and 100; three parts give at most 300, or 600 when doubled.
    double low = std::trunc(row[0].number() / count), high = std::trunc(row[1].number() / 2 / count);
    Values list;
    for (int i = 0; i < count; ++i) list.push_back(draw.below(low, high) * factor);
    return list;
}

// Returns one, two or three values, and a single random number decides which. The third value is
// the sum of the first two.
Values getMedusa(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list{draw.below(row)};
    // row[4] is the chance of one value and row[5] the chance of exactly two, not a running total.
    // With 0.5 and 0.3, a random 0.4 ends with one value, 0.6 leaves 0.1 and gives two, and 0.9
    // leaves 0.4 and gives three.
    double drawn = draw.random.next() - row[4].number();
    if (drawn < 0) return list;
    list.push_back(draw.below(row[2].number(), row[3].number()));
    if (drawn >= row[5].number()) list.push_back(list[0] + list[1]);
    return list;
}

// Plays the rounds in order until one fails. The chances are percentages, and there are at most as
// many rounds as "roundProb" has entries. If the first round fails, the list is empty.
Values getVoodoo(BonusDraw& draw) {
    Value chances = draw.lastRow()["roundProb"];
    Values list;
    double sum = 0;
    for (int round = 0; round < int(chances.size()); ++round) {
        if (draw.random.next() * 100 > chances[round].number()) break;
        // A round's draw depends on the sum of the rounds before it, so the sum may grow only
        // after the draw.
        list.push_back(draw.getVoodooOneRound(sum, round));
        sum += list.back();
    }
    return list;
}

// The entries of "prob" are chances to stop, not to go on. The base is drawn once and doubles
// after each value: a base of 10 that lasts three steps gives 10, 20, 40.
Values getWerewolf(BonusDraw& draw) {
    Value row = draw.lastRow(), ends = row["prob"];
    double value = draw.below(row["base"]);
    Values list;
    for (const Value& end : ends.items()) {
        // The stop is drawn before the value is added, so the list can be empty. It has at most
        // one value per entry of "prob".
        if (draw.random.chance(end.number())) break;
        list.push_back(value);
        value *= 2;
    }
    return list;
}

// One value per symbol, then a last value that lifts the sum to the drawn multiple.
Values getDragon(BonusDraw& draw) {
    Value row = draw.lastRow();
    Values list;
    for (int i = 0; i < draw.count; ++i)
        list.push_back(draw.within(row.get<double>("min"), row.get<double>("max")));
    double sum = ArrayUtil::sum(list);
    // The coins are already in the list, so their sum is taken off again. Coins of 10, 20 and 30
    // with the multiple 3 add 120, which makes 180 in all. The multiple 1 adds 0.
    list.push_back(sum * draw.one(row["resultMultiple"], row["resultMultipleProb"]) - sum);
    return list;
}

/// In this machine's table the keys are the weights of the ranges.
Values getGhostMetro(BonusDraw& draw) {
    double sum = 0;
    for (const auto& [weight, range] : draw.payout.entries()) sum += toNumber(weight);
    // A whole number below the sum of the weights picks the range. With the weights 5, 3 and 2,
    // the place 6 becomes 1, then -2, and the second range is chosen.
    double place = std::trunc(sum * draw.random.next());
    for (const auto& [weight, range] : draw.payout.entries()) {
        place -= toNumber(weight);
        // The comparison must be strict. With a first weight of 5, the places 0 to 4 belong to the
        // first range, and 5 becomes 0 and goes on to the second.
        if (place < 0) return {draw.below(range)};
    }
    // Reached with an empty table or with weights that are all 0.
    return {};
}

/// The table has ranges by number of symbols, then the probabilities that all nine boxes are filled.
Values getSeaMonster(BonusDraw& draw) {
    // The last entry holds probabilities, so the rows with ranges end at last - 1. Three symbols
    // use row 0. In a table of five entries, six symbols use row 3, and so do seven. Fewer than
    // three symbols would give a negative row.
    int last = int(draw.payout.size()) - 1, row = std::min(draw.count - 3, last - 1);
    bool hasAll = draw.random.next() <= draw.entry(last)[row].number();
    Values list;
    // All values come from the same range, whether there are nine or one per symbol.
    for (int i = 0; i < (hasAll ? 9 : draw.count); ++i) list.push_back(draw.below(draw.entry(row)));
    return list;
}

// The result counts from 1, and seaMonsterWilds takes the 1 off again before it looks up the
// reels. Both must change together.
Value getSeaMonsterScatter(BonusDraw& draw) {
    return 1 + draw.weighted(BonusDraw::lastRow(draw.payout["wheelProb"], draw.count - draw.rows));
}

/// Completes the ghost train's picture more often. The strips alone would do so once in a thousand spins, so
/// few players would see the bonus game. Therefore the last columns often match the first three.
void completePicture(const RuledSpin& spin, Value window) {
    constexpr double OFTEN = 0.25;
    constexpr int FIRST = 3;
    SlotSetting& machine = spin.machine;
    // The pieces are numbered down the columns, while a window lists its cells row by row. With
    // three rows and five columns, the top row of the finished picture is 1, 4, 7, 10, 13.
    const auto piece = [&](int column, int row) { return machine.rows() * column + row + 1; };
    for (int cell = 0; cell < machine.reelCount(); ++cell) {
        const int column = cell % machine.cols();
        // One wrong cell in the first three columns leaves the window as it was drawn. The later
        // columns are not looked at.
        if (column < FIRST && window[cell] != Value(piece(column, cell / machine.cols()))) return;
    }
    // The chance is drawn only for windows that passed the check, so it is a share of those
    // windows and not of all spins.
    if (!spin.random.chance(OFTEN)) return;
    for (int cell = 0; cell < machine.reelCount(); ++cell)
        window.set(size_t(cell), piece(cell % machine.cols(), cell / machine.cols()));
}

/// The scatters' wheel (args2) determines the wild reels.
Value seaMonsterWilds(SlotSetting& machine, const SpinResult& won) {
    Value tops = Value::list();
    // args2 counts from 1, the rows of "wild" from 0.
    const Value reels = machine.scatterBonus()["wild"][int(won.args2().number()) - 1];
    for (int reel = 0; reel < int(reels.size()); ++reel) {
        // The row has one number per reel, and any number except 0 makes the reel wild: 0, 1, 0,
        // 1, 0 gives the reels 1 and 3. The index of a reel is also the position of its top cell,
        // from which the whole column is marked.
        if (reels[reel].number() != 0) tops.push(reel);
    }
    return FreeSpinWilds::staying(FreeSpinWilds::columns(machine, tops));
}

struct TestGhostMetroSpinResult : Base {
    using Base::Base;
    Window getJackpotResult() override { return {19, 18, 19, 19, 19, 1, 19, 7, 16, 17, 2, 16, 8, 17, 18}; }
    // The finished picture for three rows of five, in the numbering that completePicture uses.
    Window getBonusResult(int) override { return {1, 4, 7, 10, 13, 2, 5, 8, 11, 14, 3, 6, 9, 12, 15}; }
    Window getLuckyResult(int) override { return {20, 16, 20, 18, 16, 1, 17, 18, 16, 20, 2, 16, 16, 10, 17}; }
    Script getCustomTestResult(int) override {
        return each({getJackpotResult(),
                     getBonusResult(3),
                     {18, 18, 16, 18, 18, 19, 19, 19, 19, 18, 1, 16, 7, 16, 20},
                     {18, 18, 16, 18, 18, 19, 18, 18, 19, 18, 1, 18, 17, 16, 20}});
    }
};

struct TestFarmSpinResult : Base {
    using Base::Base;
    Window getBonusResult(int count) override {
        const auto [J, B, L] = rareIcons();
        if (count == 3) return {B, 3, B, 2, 2, 11, 1, 11, B, J, 12, B, 12, 1, 8};
        return {3, 4, L, 1, 2, B, B, 8, 3, J, 11, 4, 9, B, 8};
    }
    Script getBonusTestResult(int) override { return each({getBonusResult(3), getBonusResult(4)}); }
    Script getFastTestResult(int) override { return getResultArray({0, 0, 0, 0, 0, 0, 0}); }
    Script getCustomTestResult(int) override {
        // Eleven windows: the first is replaced by its own one, the next five share another, and
        // the last five keep the one given here.
        std::vector<Window> windows(11, {6, 4, 2, 7, 4, 5, 4, 8, 7, 3, 5, 4, 5, 2, 4});
        windows[0] = {6, 4, 6, 1, 5, 6, 4, 10, 1, 5, 10, 4, 10, 6, 10};
        std::fill_n(&windows[1], 5, Window{4, 3, 9, 7, 3, 4, 9, 9, 2, 5, 4, 9, 1, 2, 7});
        return each(std::move(windows));
    }
};

// Takes the bonus windows and the bonus script from the farm's class. For results by type and for
// the fast and custom scripts it uses getRealResult instead of fixed windows.
struct TestDragonSpinResult : TestFarmSpinResult {
    using TestFarmSpinResult::TestFarmSpinResult;
    Window getLuckyResult(int) override {
        const auto [J, B, L] = rareIcons();
        return {L, L, L, 1, 2, 3, 8, 8, 3, J, 4, 9, 9, B, 8};
    }
    Window getJackpotResult() override {
        const int J = rareIcons().jackpot;
        return {2, 7, 2, 2, 2, J, J, J, J, J, 8, 4, 4, 8, 8};
    }
    Window getResultByType(int, Reels reels) override { return getRealResult(reels); }
    Script getFastTestResult(int) override { return each({getRealResult()}); }
    Script getCustomTestResult(int) override { return each({getRealResult()}); }
};

struct TestWerewolfSpinResult : Base {
    using Base::Base;
    Window getLuckyResult(int) override {
        const int L = rareIcons().lucky;
        // Three lucky symbols, in three different columns.
        return {L, L, 1, 1, 2, 3, 8, 8, 3, L, 4, 9, 9, 4, 8};
    }
    Window getResultByType(int, Reels reels) override { return getRandomResult(reels); }
    Script getFastTestResult(int) override { return getResultArray({0, 0, 0, 0, 0, 0, 0}); }
    Script getCustomTestResult(int) override {
        std::vector<Window> windows{
            {4, 3, 9, 7, 9, 4, 1, 10, 2, 5, 4, 9, 1, 2, 7},   getLuckyResult(3),
            {11, 3, 9, 7, 3, 4, 1, 2, 2, 5, 4, 9, 1, 2, 7},   {10, 11, 1, 7, 3, 4, 1, 9, 2, 5, 4, 9, 1, 2, 7},
            {10, 10, 11, 7, 3, 4, 9, 2, 2, 5, 4, 9, 1, 2, 7}, {10, 10, 10, 7, 3, 4, 9, 11, 2, 5, 4, 9, 1, 2, 7},
            {10, 10, 10, 7, 3, 4, 1, 10, 2, 5, 4, 1, 1, 2, 7}};
        // Seven windows are listed, the second of which has the lucky symbols. The last five of
        // the twelve are copies of this one.
        windows.resize(12, {6, 4, 2, 7, 4, 5, 4, 8, 7, 3, 5, 4, 5, 2, 4});
        return each(std::move(windows));
    }
};

}

// Sea monster's functions depend on one another: getSeaMonsterScatter draws the number that
// seaMonsterWilds later reads as args2. For the ghost metro, getGhostMetro draws the prize, while
// completePicture changes the window and so decides how often the picture is complete. The farm
// has only test windows here.
Family ranges() {
    return {
        {SlotId::DRACULA, {.bonus = getDracula}},
        {SlotId::TOXIC, {.bonus = getToxic}},
        {SlotId::TORTURE, {.bonus = getTorture}},
        {SlotId::CIRCUS, {.bonus = getCircus}},
        {SlotId::SUCCUBUS, {.bonus = getSuccubus}},
        {SlotId::MEDUSA, {.bonus = getMedusa}},
        {SlotId::GHOST_METRO,
         {.bonus = getGhostMetro, .change = completePicture, .windows = windows<TestGhostMetroSpinResult>}},
        {SlotId::VOODOO, {.bonus = getVoodoo}},
        {SlotId::DRAGON, {.bonus = getDragon, .windows = windows<TestDragonSpinResult>}},
        {SlotId::FARM, {.windows = windows<TestFarmSpinResult>}},
        {SlotId::WEREWOLF,
         {.bonus = getWerewolf,
          .wilds = FreeSpinWilds::onScatters,
          .moreWilds = FreeSpinWilds::whereScattersWin,
          .windows = windows<TestWerewolfSpinResult>}},
        {SlotId::SEA_MONSTER,
         {.bonus = getSeaMonster,
          .feature = getSeaMonsterScatter,
          .wilds = seaMonsterWilds,
          .renewsFeature = true}},
    };
}

}
