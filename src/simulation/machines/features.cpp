// Machines with special rules for free spins or wins.

#include "base/Log.h"
#include "base/Random.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"
#include "simulation/CountingScatters.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/machines/families.h"
#include "utils/NumberUtil.h"

namespace dunmire::machines {

namespace {

using Base = TestDefaultSpinResult;

/// Draws the value that each cell of a table win has in the free spins.
Value getAlienScatter(BonusDraw& draw) { return draw.one(draw.payout["cell"], draw.payout["prob"]); }

Value getLittleRedRidingHoodScatter(BonusDraw& draw) {
    logInfo(fmt::format("LittleRed Scatter bingoCount={}", draw.count));
    int sum = 0;
    for (int i = 0; i < draw.count; ++i) sum += 1 + draw.weighted(draw.payout["spinProb"]);
    return sum;
}

/// Each cell of a table win pays the value that was drawn when the free spins were won.
double alienWin(const RuledSpin& spin, SpinResult& result) {
    if (!spin.isScatter()) return result.win();
    double win = 0;
    for (const auto& its : result.bingos()) {
        if (its->type == BingoData::TYPE_LINE) win += double(its->payout) * spin.bet;
        if (its->type == BingoData::TYPE_TABLE) win += its->count() * result.args2().number() * spin.bet;
    }
    return win;
}

double witchWin(const RuledSpin& spin, SpinResult& result) {
    if (result.win() <= 0) return result.win();
    const Value rules = spin.machine.bonusPayout();
    const char* weights = spin.isScatter() ? "scatterMultiplyProb" : "normalMultiplyProb";
    const Value times = rules["multiply"][int(NumberUtil::getRandIndexByWeight(rules[weights], spin.random))];
    result.setArgs2(times);
    return result.win() * times.number();
}

/// Lets each scatter show the number of free spins that it gives. Those that come within free spins are not
/// golden, because golden ones turn into wilds at the beginning.
void numberScatters(const RuledSpin& spin, Value window) {
    const Value rules = spin.machine.scatterBonus();
    const double golden = spin.isScatter() ? 0 : rules.get<double>("golden");
    CountingScatters::number(window, rules["spinProb"], golden, spin.random);
}
int worthOfAll(const SpinResult& won) { return CountingScatters::worthOfAll(won.data()["result"]); }
Value goldenWilds(SlotSetting&, const SpinResult& won) {
    return FreeSpinWilds::staying(CountingScatters::golden(won.data()["result"]));
}

/// In free spins the last column consists of one symbol.
struct TestFrankensteinSpinResult : Base {
    using Base::Base;
    Window getLuckyResult(int) override { return {10, 10, 10, 1, 2, 3, 8, 8, 3, 2, 4, 9, 9, 1, 8}; }
    Window getJackpotResult() override { return {2, 7, 2, 2, 2, 1, 2, 3, 4, 5, 8, 4, 4, 8, 8}; }
    Window getBonusResult(int) override { return {9, 9, 9, 9, 9, 2, 3, 8, 3, 4, 5, 4, 9, 6, 8}; }
    Window getResultByType(int, Reels reels) override { return getRandomResult(reels); }
    Window getRandomResult(Reels reels) override {
        Window window = Base::getRandomResult(reels);
        if (reels == Reels::FREE_SPIN) window.at(4) = window.at(9) = window.at(14) = 9;
        return window;
    }
    Script getBonusTestResult(int) override { return each({getBonusResult(3), getBonusResult(3)}); }
    Script getFastTestResult(int) override { return getResultArray({0, 0, 0, 0, 0, 0, 0}); }
    Script getCustomTestResult(int) override {
        std::vector<Window> windows{{9, 9, 9, 9, 2, 2, 3, 8, 3, 4, 5, 4, 9, 6, 8}, getBonusResult(3)};
        while (windows.size() < 7) windows.push_back(getRandomResult(Reels::FREE_SPIN));
        return each(std::move(windows));
    }
};

/// In free spins a window has at most one scatter, and rarely one, unless keepScatters() was called.
struct TestWitchSpinResult : Base {
    using Base::Base;
    Window getRandomResult(Reels reels) override {
        Window window = Base::getRandomResult(reels);
        if (reels == Reels::BASE || keepsScatters()) return window;
        int scatter = payTable().scatterId();
        auto left = std::ranges::count(window, scatter);
        if (left == 0) return window;
        auto stays = random().next() <= 0.3 ? 1 : 0;
        for (int& icon : window) {
            if (icon == scatter && left-- > stays) icon = 1;
        }
        return window;
    }
};

}

Family features() {
    return {
        {SlotId::ALIEN, {.feature = getAlienScatter, .win = alienWin}},
        {SlotId::LITTLE_RED_RIDING_HOOD,
         {.feature = getLittleRedRidingHoodScatter,
          .wilds = goldenWilds,
          .freeSpins = worthOfAll,
          .number = numberScatters}},
        {SlotId::WITCH, {.win = witchWin, .windows = windows<TestWitchSpinResult>}},
        {SlotId::SCARECROW, {.wilds = FreeSpinWilds::noneYet, .moreWilds = FreeSpinWilds::wilds}},
        {SlotId::FRANKENSTEIN, {.windows = windows<TestFrankensteinSpinResult>}},
    };
}

}
