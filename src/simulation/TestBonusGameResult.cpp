#include "simulation/TestBonusGameResult.h"

#include "base/Log.h"
#include "datas/GameServices.h"
#include "definition/SlotId.h"
#include "utils/ArrayUtil.h"

#include <numeric>

namespace dunmire {

using Values = BonusDraw::Values;

namespace {

Values getEvilritualOther(BonusDraw& draw, double myScore, int otherCount) {
    Value limits = draw.lastRow()["score"];
    int top = int(limits.size()) - 2;
    auto from = [&](int band) { return draw.within(limits[band].number(), limits[band + 1].number()); };
    Values list;
    for (int i = 0; i < otherCount; ++i)
        list.push_back(from(i == 0 && myScore <= limits[top].number() ? top : 0));
    return ArrayUtil::shuffle(std::move(list), draw.random);
}

// --- scatter features; the payout is the machine's "scatter_bonus"

Value getSeaMonsterScatter(BonusDraw& draw) {
    return 1 + draw.weighted(BonusDraw::lastRow(draw.payout["wheelProb"], draw.count - draw.rows));
}
Value getMagicLampScatter(BonusDraw&) { return 3; }
Value getWaxMuseumScatter(BonusDraw& draw) { return draw.one(draw.payout["multiply"], draw.payout["prob"]); }
Value getDoorOfHellScatter(BonusDraw&) { return 5; }
/// What a cell of a table win is worth in the free spins.
Value getAlienScatter(BonusDraw& draw) { return draw.one(draw.payout["cell"], draw.payout["prob"]); }

Value getLittleRedRidingHoodScatter(BonusDraw& draw) {
    logInfo(fmt::format("LittleRed Scatter bingoCount={}", draw.count));
    int sum = 0;
    for (int i = 0; i < draw.count; ++i) sum += 1 + draw.weighted(draw.payout["spinProb"]);
    return sum;
}

/// An item, and the cells that it turns wild.
Value getBlueBeardScatter(BonusDraw& draw) {
    int item = draw.weighted(draw.payout["prob"]);
    std::vector<int> cells{1, 2, 3, 6, 7, 8, 11, 12, 13};
    if (item < 3) {
        cells.resize(15);
        std::iota(cells.begin(), cells.end(), 0);
        cells = ArrayUtil::shuffle(std::move(cells), draw.random);
        cells.resize(3 + 2 * size_t(item));
    }
    return Value::list({item, Value::list(std::vector<Value>(cells.begin(), cells.end()))});
}

const std::unordered_map<int, Value (*)(BonusDraw&)> SCATTER_GENERATORS = {
    {SlotId::SEA_MONSTER, getSeaMonsterScatter},
    {SlotId::MAGIC_LAMP, getMagicLampScatter},
    {SlotId::WAX_MUSEUM, getWaxMuseumScatter},
    {SlotId::DOOR_OF_HELL, getDoorOfHellScatter},
    {SlotId::ALIEN, getAlienScatter},
    {SlotId::LITTLE_RED_RIDING_HOOD, getLittleRedRidingHoodScatter},
    {SlotId::BLUEBEARD, getBlueBeardScatter},
};

}

TestBonusGameResult::TestBonusGameResult(Ref<SlotSetting> setting) : _setting(std::move(setting)) { reset(); }

void TestBonusGameResult::reset() {
    if (_setting->id() == SlotId::CHRISTMAS2019) _coinPlan = _setting->bonusPayout()["coinResult"].clone();
}

BonusDraw TestBonusGameResult::draw(int count) {
    return {.payout = _setting->bonusPayout(),
            .count = std::max(count, 0),
            .rows = _setting->rows(),
            .random = _setting->services().random(),
            .coinPlan = _coinPlan};
}

Values TestBonusGameResult::getBonusArgs(int count) {
    BonusGenerator generator = bonusGenerator(_setting->id());
    if (!generator) return getOtherBonusArgs(count);
    BonusDraw draw = this->draw(count);
    return generator(draw);
}

Values TestBonusGameResult::getOtherBonusArgs(int count) {
    Values list;
    for (int i = 0; i < count; ++i) list.push_back(double(_setting->services().random().range(1, 99)));
    return list;
}

Values TestBonusGameResult::getBonusOtherArgs(int count, double myScore, int otherCount) {
    switch (_setting->id()) {
    case SlotId::EVILRITUAL:
    case SlotId::FOREST:
    case SlotId::GHOST_SHIP:
    case SlotId::DIA_DE_MUERTOS: {
        BonusDraw draw = this->draw(count);
        return getEvilritualOther(draw, myScore, otherCount);
    }
    default: return getOtherBonusArgs(count);
    }
}

bool TestBonusGameResult::hasScatterBonus(int slotId) { return SCATTER_GENERATORS.contains(slotId); }

Value TestBonusGameResult::getScatterArgs(int count) {
    auto generator = SCATTER_GENERATORS.find(_setting->id());
    if (generator == SCATTER_GENERATORS.end()) return {};
    BonusDraw draw = this->draw(count);
    draw.payout = _setting->scatterBonus();
    return generator->second(draw);
}

double TestBonusGameResult::getVoodooOneRound(double totalScore, int count, int roundIndex) {
    return draw(count).getVoodooOneRound(totalScore, roundIndex);
}

}
