/*
 * Turns a drawn window into a result with its win, and then carries that result over into the
 * player's free spins. `outcomeOf` first changes the icons, then evaluates them, then adds prizes,
 * feature and win; it reads the free spins only from the copy in `spin`. `countFreeSpins` comes
 * after it and changes the session, whose block hands wilds and the feature's value to the next
 * spin.
 */
#include "simulation/Outcome.h"

#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "simulation/FreeSpinSession.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/TestBonusGameResult.h"
#include "utils/BingoHandler.h"

namespace dunmire {

namespace {

template <typename T>
Value toList(const std::vector<T>& items) {
    return Value::list(std::vector<Value>(items.begin(), items.end()));
}

/// Puts the jackpot's symbols into the middle row, and removes all others.
void layJackpot(const RuledSpin& spin, Value window) {
    SlotSetting& machine = spin.machine;
    const PayTableData& payTable = machine.payTable();
    const int icon = payTable.iconOfSymbol(machine.isRoom() ? payTable.vipJackpotId() : payTable.jackpotId());
    // Start of the middle row: 3 rows of 5 cells give 5, so three symbols go to cells 5, 6 and 7.
    const int first = machine.rows() / 2 * machine.cols();
    for (int cell = 0; cell < int(window.size()); ++cell) {
        if (cell >= first && cell < first + std::min(spin.jackpotSymbols, machine.cols()))
            window.set(size_t(cell), icon);
        else if (window[size_t(cell)].integer() == icon)
            window.set(size_t(cell), payTable.iconOfSymbol(1));
    }
}

/// The coins of all line and table wins. Free spins, bonus games and jackpots are paid separately.
double lineWins(const SpinResult::Wins& wins, double bet) {
    int64_t payout = 0;
    for (const auto& win : wins)
        if (win->type == BingoData::TYPE_LINE || win->type == BingoData::TYPE_TABLE) payout += win->payout;
    return double(payout) * bet;
}

/// The value of the scatters' feature. It stays during the free spins, unless the machine renews it.
Value featureOf(const RuledSpin& spin, const SpinResult& result, TestBonusGameResult& bonuses) {
    const auto scatter = result.getScatterBingo();
    const Value kept = spin.freeSpins["args2"];
    // With "args2" already kept, another scatter win changes nothing unless the machine renews it;
    // without a scatter win, a paid spin returns none.
    const bool isNew = scatter && (kept.isNone() || MachineRules::of(spin.machine.id()).renewsFeature);
    return isNew ? bonuses.getScatterArgs(scatter->count()) : kept;
}

}

Value drawPrizes(TestBonusGameResult& bonuses, int count) { return toList(bonuses.getBonusArgs(count)); }

Ref<SpinResult> outcomeOf(const RuledSpin& spin, const std::vector<int>& drawn, const BingoHandler& evaluator,
                          TestBonusGameResult& bonuses) {
    const MachineRules& rules = MachineRules::of(spin.machine.id());
    const Value window = toList(drawn), data = Value::object({{"result", window}});
    if (spin.jackpotSymbols > 0) layJackpot(spin, window);
    if (rules.change) rules.change(spin, window);
    // Laid last, so that the wilds cover whatever icons the earlier steps left in their cells, and
    // before the evaluation, so that they count in the wins.
    FreeSpinWilds::lay(spin.machine, spin.freeSpins["wilds"], window);

    const auto result = evaluator.createSpinResult(int64_t(spin.bet), spin.line, data, spin.isScatterMode);
    if (const auto won = result->findBingosByType(BingoData::TYPE_BONUS1); !won.empty())
        result->setBonus(drawPrizes(bonuses, won.front()->count()));
    if (const Value feature = featureOf(spin, *result, bonuses); !feature.isNone()) result->setArgs2(feature);

    result->setWin(lineWins(result->bingos(), spin.bet));
    if (rules.win) result->setWin(rules.win(spin, *result));
    // Applied after the machine's own rule, so the factor covers its result as well: 300 coins
    // with `times` 3 become 900.
    result->setWin(result->win() * spin.freeSpins.get<double>("times", 1));

    // `window` shares its cells with `data`, so the new icons reach the result although the wins
    // were found with the old ones.
    if (rules.number) rules.number(spin, window);
    if (Value bonus = result->bonus(); bonus.isList() && spin.freeSpins.has("promised")) {
        // A block may carry this field only on machines whose `promised` is not -1, since the cast
        // would make a huge index of it. A drawn 3 against a promised 5 gives 5.
        const auto place = size_t(rules.promised);
        bonus.set(place, std::max(bonus[place].number(), spin.freeSpins["promised"].number()));
    }
    return result;
}

void countFreeSpins(const RuledSpin& spin, const SpinResult& result, FreeSpinSession& session) {
    SlotSetting& machine = spin.machine;
    const MachineRules& rules = MachineRules::of(machine.id());
    const auto scatter = result.getScatterBingo();
    const bool isWon = scatter && !(spin.isFree() && rules.hasFixedFreeSpins);
    const int won = !isWon ? 0 : rules.freeSpins ? rules.freeSpins(result) : int(scatter->payout);
    if (spin.isFree()) {
        const Value block = session.block(), wilds = block["wilds"];
        // The block is updated before `played`, which may remove it from the session.
        FreeSpinWilds::next(machine, wilds, result);
        if (won > 0 && rules.renewsFeature) {
            FreeSpinWilds::join(wilds, FreeSpinWilds::begin(machine, result)["cells"]);
            Value(block).set("args2", result.args2());
        }
        session.played(won);
    } else if (won > 0) {
        Value block =
            Value::object({{"count", won}, {"bet", spin.bet}, {"line", spin.line}, {"scatter", true}});
        // Stored so that `featureOf` finds the value in later spins.
        if (rules.feature) block.set("args2", result.args2());
        block.set("wilds", FreeSpinWilds::begin(machine, result));
        if (rules.promise) rules.promise(machine, result, block);
        session.grant(block);
    }
    // Lucky spins are read from the first win only, and are granted after paid and free spins
    // alike.
    if (const auto& wins = result.bingos(); !wins.empty() && wins.front()->type == BingoData::TYPE_LUCKY)
        session.grant(Value::object(
            {{"count", wins.front()->payout}, {"bet", spin.bet}, {"line", spin.line}, {"scatter", false}}));
}

}
