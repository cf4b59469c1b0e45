// Bonus games whose prizes are drawn by weight.

#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "datas/SymbolConfig.h"
#include "definition/SlotId.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/machines/families.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

namespace dunmire::machines {

namespace {

using Values = BonusDraw::Values;
using Base = TestDefaultSpinResult;

constexpr int MOST_DRAWS = 1000; // limit for repeated draws, because some tables would never give a valid one

// The number of symbols selects a row, which gives the number of zombies and the weights of their
// kinds. Each zombie then draws its kind, and the kind has its own weighted score ranges.
Values getZombieBonusArgs(BonusDraw& draw) {
    // Larger numbers of symbols use the last row of "count".
    const int row = std::min(draw.count - draw.rows, int(draw.payout["count"].size()) - 1);
    Values list;
    for (int i = 0; i < draw.payout["count"][row].number(); ++i) {
        Value kind = draw.payout["zombie"][draw.weighted(draw.payout["prob"][row])];
        list.push_back(draw.below(kind["score"][draw.weighted(kind["scoreProb"])]));
    }
    return list;
}

Values getZombieSurvival(BonusDraw& draw) {
    Values list = getZombieBonusArgs(draw);
    // The survival score is read from the table and not drawn. It must be the first value, before
    // those of the zombies.
    list.insert(list.begin(),
                BonusDraw::lastRow(draw.payout["survivalScore"], draw.count - draw.rows).number());
    return list;
}

// Each pick gives a multiple before the chance to go on is drawn, so one pick in the table is
// enough for at least one value. The list cannot be longer than "pick".
Values getHorseman(BonusDraw& draw) {
    Value picks = draw.payout["pick"];
    Values list;
    for (const Value& pick : picks.items()) {
        list.push_back(NumberUtil::getRandElement(draw.payout["multiple"], draw.random));
        if (!draw.random.chance(pick.get<double>("nextProb"))) break;
    }
    return list;
}

// The table starts at six symbols, so six read its first entry.
Values getRainforest(BonusDraw& draw) { return {BonusDraw::lastRow(draw.payout, draw.count - 6).number()}; }

Values getJackAndTheBeanstalk(BonusDraw& draw) {
    // Two numbers of symbols share an entry, because the division drops the remainder: 5 and 6
    // read entry 0, 7 and 8 read entry 1.
    return {BonusDraw::lastRow(draw.payout, (draw.count - 5) / 2).number()};
}

// The first symbol draws with "prob1", the second with "prob2" and so on, all from the same
// scores.
Values getDoctorPlague(BonusDraw& draw) {
    Value scores = draw.payout["score"];
    Values list;
    for (int i = 1; i <= draw.count; ++i) {
        Value weights = draw.payout[fmt::format("prob{}", i)];
        // Each weight belongs to the score at the same position, so a list of another length is
        // refused with an exception that names the key.
        if (!weights.isList() || weights.size() != scores.size())
            throw std::runtime_error(fmt::format("DoctorPlague Bonus設定錯誤: prob{}", i));
        list.push_back(draw.one(scores, weights));
    }
    // Afterwards the order no longer shows which symbol drew which score.
    std::ranges::sort(list);
    return list;
}

// The first value is the number of the outcome, counted from 1, and the second its score.
// worthOfRest depends on this order and skips the first.
Values getZombie3(BonusDraw& draw) {
    int result = draw.weighted(draw.payout["result"]);
    return {double(result + 1), draw.payout["score"][result].number()};
}

/// If the first wheel stops at an empty sector, a second wheel turns.
Values getBanshee(BonusDraw& draw) {
    const Value& of = draw.payout;
    // Sector 0 is the empty one and is worth 0, so the entry 0 of "reward" is not read.
    auto reward = [&](double sector) { return sector > 0 ? of["reward"][int(sector)].number() : 0; };
    double sector = draw.one(of["roulette1"], of["roulette1Prob"]);
    Values list{reward(sector)};
    // The empty first wheel stays in the list as a 0, so two values mean that the second wheel
    // turned. That one can also stop at 0.
    if (sector == 0) list.push_back(reward(draw.one(of["roulette2"], of["roulette2Prob"])));
    return list;
}

Values getWizardOfOz(BonusDraw& draw) {
    const Value& of = draw.payout;
    // the bonus game reads the same row of the table
    int row = draw.count;
    while (row > draw.rows && !of.has(fmt::format("count{}", row))) --row;
    double factor = draw.one(of["multiply"], of["multiplyProb"]);
    // The keys use the row found above, not the number of symbols. If seven symbols have no
    // "count7" or "count6", the row is 5. The search stops at draw.rows without a check, so the
    // table must have that row.
    double times = draw.one(of[fmt::format("count{}", row)], of[fmt::format("prob{}", row)]);
    Values list{double(row)};
    // The factor is drawn once and repeated. Row 4 with the factor 5 and three times gives 4, 5,
    // 5, 5, and worthOfRest counts 15.
    for (int i = 0; i < times; ++i) list.push_back(factor);
    return list;
}

// Draws by weight until the outcome's count is at least the number of symbols on the window, then
// returns the score of that outcome.
Values getAlice(BonusDraw& draw) {
    Value counts = draw.payout["count"];
    int drawn = 0, tries = 0;
    do drawn = draw.weighted(draw.payout["prob"]);
    while (counts[drawn].number() < draw.count && ++tries < MOST_DRAWS);
    // Only failed draws are counted, so this holds after MOST_DRAWS failures in a row. The outcome
    // with the largest count is then used.
    if (tries == MOST_DRAWS) {
        auto less = [](const Value& a, const Value& b) { return a.number() < b.number(); };
        drawn = int(std::ranges::max_element(counts.items(), less) - counts.items().begin());
    }
    return {draw.payout["score"][drawn].number()};
}

Values getUndeadHarbor(BonusDraw& draw) { return draw.many(1, draw.payout["score"], draw.payout["prob"]); }

Values getOldCastleBonus(BonusDraw& draw) {
    return draw.many(1, draw.payout["scores"], draw.payout["scoreProb"]);
}

// One score per bonus symbol, all with the same weights.
Values getBluebeard(BonusDraw& draw) {
    return draw.many(draw.count, draw.payout["scores"], draw.payout["scoreProb"]);
}

/// The item that the scatters show, and the cells that the item turns wild.
Value getBlueBeardScatter(BonusDraw& draw) {
    int item = draw.weighted(draw.payout["prob"]);
    // The three middle columns of a window with three rows of five.
    std::vector<int> cells{1, 2, 3, 6, 7, 8, 11, 12, 13};
    if (item < 3) {
        cells.resize(15);
        std::iota(cells.begin(), cells.end(), 0);
        // Shuffling all 15 cells and keeping the first ones gives different cells without a repeat
        // check. The items 0, 1 and 2 keep 3, 5 and 7 cells; other items use the nine middle cells
        // above.
        cells = ArrayUtil::shuffle(std::move(cells), draw.random);
        cells.resize(3 + 2 * size_t(item));
    }
    // bluebeardWilds reads the cells at index 1, so this order must stay.
    return Value::list({item, Value::list(std::vector<Value>(cells.begin(), cells.end()))});
}

/// The list's first value is the outcome or the number of symbols, so only the rest is paid.
BonusWorth worthOfRest(SlotSetting&, const Value& list) {
    double score = 0;
    // Starts at index 1, so a list with one value or none is worth 0.
    for (int i = 1; i < int(list.size()); ++i) score += list[i].number();
    return {.score = score};
}

/// Each free spin adds a wild reel at the right, and all wild reels move one reel to the left.
Value zombieWilds(SlotSetting& machine, const SpinResult& won) {
    // Three scatters start with one wild reel, and each further scatter adds one.
    return FreeSpinWilds::walking(4, -1, int(FreeSpinWilds::scatters(machine, won).size()) - 2);
}

Value bluebeardWilds(SlotSetting&, const SpinResult& won) {
    // The clone gives the free spins a list of their own, apart from the one in the spin's result.
    return FreeSpinWilds::staying(won.args2()[1].clone());
}

// The reverse of zombieWilds: it starts at reel 0 with one wild and moves to the right.
Value wizardWilds(SlotSetting&, const SpinResult&) { return FreeSpinWilds::walking(0, 1, 1); }

/// The first free spin pays once, the second twice, and so on.
double wizardWin(const RuledSpin& spin, SpinResult& result) {
    if (!spin.isScatter()) return result.win();
    // "before" and "played" together count the earlier free spins. With 0 and 2 this is the third
    // one, so a win of 50 becomes 150.
    const int times = spin.freeSpins.get<int>("before") + spin.freeSpins.get<int>("played") + 1;
    // The result keeps the factor, while its own win stays as it was; only the returned number is
    // multiplied.
    result.setArgs2(times);
    return result.win() * times;
}

/// Chooses the strips of the free spins: the more free spins, the more wilds are on the strips.
void richerReels(SlotSetting& machine, const SpinResult&, Value block) {
    const Value counts = machine.scatterPayout(), strips = machine.scatterBonus()["reels"];
    int place = 0;
    while (place < int(counts.size()) && counts[place] != block["count"]) ++place;
    // Every column gets the same strip. If the counts are 8, 10, 12 and the block has 10, strip 1
    // is used. A count that is not in the list uses strip 0.
    block.set("reels", Value::list(std::vector<Value>(size_t(machine.cols()),
                                                      strips[place < int(counts.size()) ? place : 0])));
}

struct TestDrPlagueSpinResult : Base {
    using Base::Base;
    Window getBonusResult(int) override {
        const int B = rareIcons().bonus;
        // Shows six bonus symbols, whatever number is asked for.
        return {8, 4, 7, B, 8, B, 3, B, 1, B, 3, B, B, 3, 3};
    }
};

/// For machines whose free-spin symbol can lack a picture; such a symbol must never appear.
struct TallSymbols : Base {
    using Base::Base;
    bool showsFreeSpins() const {
        // The scatter is preferred, and the lucky symbol is used if there is none. If both are 0,
        // the machine has no free spins to show.
        int symbol = payTable().scatterId() ? payTable().scatterId() : payTable().luckyId();
        SymbolConfig* config = _setting->symbolConfig();
        return symbol &&
               !(config && symbol <= int(config->height().size()) && config->height()[symbol - 1] == 0);
    }
};

struct TestJackAndTheBeanstalkSpinResult : TallSymbols {
    using TallSymbols::TallSymbols;
    std::optional<Script> getFullTestResult(int) override {
        std::vector<Window> windows;
        if (payTable().jackpotId()) windows.push_back(getJackpotResult());
        // The next three windows have nine, seven and five of symbol 9, the numbers at which
        // getJackAndTheBeanstalk changes to another entry.
        windows.push_back({1, 9, 9, 9, 1, 1, 9, 9, 9, 1, 1, 9, 9, 9, 1});
        windows.push_back({1, 2, 9, 2, 1, 1, 9, 9, 9, 1, 1, 9, 9, 9, 1});
        windows.push_back({1, 9, 9, 9, 1, 1, 2, 9, 2, 1, 1, 2, 9, 2, 1});
        if (showsFreeSpins()) windows.push_back(getLuckyResult(3));
        // From here the number of symbol 10 falls by one per window, from nine to five.
        windows.push_back({1, 10, 10, 10, 1, 1, 10, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 10, 1, 1, 10, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 3, 1, 1, 10, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 3, 1, 1, 2, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 3, 1, 1, 2, 10, 3, 1, 1, 10, 10, 10, 1});
        return each(std::move(windows));
    }
};

struct TestBluebeardSpinResult : TallSymbols {
    using TallSymbols::TallSymbols;
    std::optional<Script> getFullTestResult(int) override {
        const int B = rareIcons().bonus;
        std::vector<Window> windows;
        if (payTable().jackpotId()) windows.push_back(getJackpotResult());
        windows.push_back({1, B, B, B, 1, 2, B, 1, 2, 3, 1, 3, 2, B, 1});
        if (showsFreeSpins()) windows.push_back(getLuckyResult(3));
        // The five windows at the end have symbol 11 in the same nine cells that
        // getBlueBeardScatter uses for its larger items.
        windows.resize(windows.size() + 5, {1, 11, 11, 11, 1, 1, 11, 11, 11, 1, 1, 11, 11, 11, 1});
        return each(std::move(windows));
    }
};

}

// Some entries work only together. getZombie3 and getWizardOfOz put a number that is not a prize
// first, so both need worthOfRest. bluebeardWilds expects the list that getBlueBeardScatter
// returns.
Family weights() {
    return {
        {SlotId::ZOMBIE, {.bonus = getZombieBonusArgs}},
        {SlotId::ZOMBIE_SURVIVAL, {.bonus = getZombieSurvival}},
        {SlotId::HORSEMAN, {.bonus = getHorseman, .hasMeter = true}},
        {SlotId::RAINFOREST, {.bonus = getRainforest}},
        {SlotId::JACK_AND_THE_BEANSTALK,
         {.bonus = getJackAndTheBeanstalk, .windows = windows<TestJackAndTheBeanstalkSpinResult>}},
        {SlotId::DOCTOR_PLAGUE, {.bonus = getDoctorPlague, .windows = windows<TestDrPlagueSpinResult>}},
        {SlotId::ZOMBIE3, {.bonus = getZombie3, .worth = worthOfRest, .wilds = zombieWilds}},
        {SlotId::BANSHEE, {.bonus = getBanshee}},
        {SlotId::THE_WIZARD_OF_OZ,
         {.bonus = getWizardOfOz,
          .worth = worthOfRest,
          .wilds = wizardWilds,
          .countsFreeSpins = true,
          .win = wizardWin}},
        {SlotId::ALICE, {.bonus = getAlice, .promise = richerReels}},
        {SlotId::UNDEAD_HARBOR, {.bonus = getUndeadHarbor, .hasFixedFreeSpins = true}},
        {SlotId::OLD_CASTLE, {.bonus = getOldCastleBonus}},
        {SlotId::BLUEBEARD,
         {.bonus = getBluebeard,
          .feature = getBlueBeardScatter,
          .wilds = bluebeardWilds,
          .windows = windows<TestBluebeardSpinResult>}},
    };
}

}
