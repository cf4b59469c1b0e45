// Bonus games that collect coins over respins.

#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"
#include "simulation/FreeSpinWilds.h"
#include "simulation/machines/families.h"
#include "utils/ArrayUtil.h"

namespace dunmire::machines {

namespace {

using Values = BonusDraw::Values;

// Each call uses up one bonus game of the plan, so the result depends on the calls before it. The
// first position with something left also chooses the entry of "coinCount". The plan 0, 2, 1 gives
// position 1 twice, then position 2, and a fourth call returns an empty list.
Values getChristmas2019(BonusDraw& draw) {
    for (size_t i = 0; i < draw.coinPlan.size(); ++i) {
        double left = draw.coinPlan[i].number();
        if (left <= 0) continue;
        // The lower number must be stored before the return, or the next call would find the same
        // bonus game again.
        draw.coinPlan.set(i, left - 1);
        return draw.many(draw.payout["coinCount"][i].number(), draw.payout["score"], draw.payout["scoreProb"]);
    }
    return {};
}

// The number of reels is drawn first and selects the range for the number of coins. "reelProb" and
// "coinCount" therefore need the same order, starting with one reel. Four reels add "extra" as the
// last value.
Values getCthulhu(BonusDraw& draw) {
    const Value& of = draw.payout;
    int reels = draw.weighted(of["reelProb"]) + 1;
    Values list = draw.many(draw.below(of["coinCount"][reels - 1]), of["score"], of["prob"]);
    if (reels == 4) list.push_back(of.get<double>("extra"));
    return list;
}

// One drawn index selects both the number of coins and the multiple, so the two lists belong
// together entry by entry.
Values getMaya(BonusDraw& draw) {
    const Value& of = draw.payout;
    int result = draw.weighted(of["prob"]);
    Values list = draw.many(of["count"][result].number(), of["score"], of["scoreProb"]);
    // The coins already count once, so only the rest of the multiple is added. Coins worth 100
    // with the multiple 3 add 200. The maximum keeps a multiple of 0 from adding a negative value.
    list.push_back(ArrayUtil::sum(list) * std::max(of["multiple"][result].number() - 1, 0.0));
    return list;
}

// Only the number of values is random. They are the first scores of the table in their order, and
// the count cannot exceed the number of scores.
Values getHauntedDoll(BonusDraw& draw) {
    Value scores = draw.payout["score"];
    int count = std::min(draw.weighted(draw.payout["prob"]) + 1, int(scores.size()));
    Values list;
    for (int i = 0; i < count; ++i) list.push_back(scores[i].number());
    return list;
}

// The draw that magic lamp, wax museum and church share: first the number of coins, then their
// scores. Their tables need the same four keys, and each caller puts its jackpots after the coins.
Values coins(BonusDraw& draw) {
    const Value& of = draw.payout;
    return draw.many(draw.one(of["count"], of["prob"]), of["score"], of["scoreProb"]);
}

Values getMagicLamp(BonusDraw& draw) {
    Values list = coins(draw);
    // The jackpot does not depend on the number of coins. If it comes, it is the last value.
    if (draw.random.chance(draw.payout.get<double>("jpProb")))
        list.push_back(draw.one(draw.payout["jpScore"], draw.payout["jpScoreProb"]));
    return list;
}

Values getWaxMuseumBonus(BonusDraw& draw) {
    Values list = coins(draw);
    // Exactly 15 coins win the third jackpot, so a list of 16 values is one with a jackpot.
    if (list.size() == 15) list.push_back(draw.payout["jpScore"][2].number());
    return list;
}

/// If the table has no "count", the list is fixed and shows every coin and jackpot.
Values getChurchBonus(BonusDraw& draw) {
    const Value& of = draw.payout;
    // This check comes first because coins() reads "count".
    if (!of.has("count")) return {1000, 3000, 50000, 1000, 3000, 50000};
    Values list = coins(draw);
    for (int i = 0; i < int(of["jpScore"].size()); ++i) {
        // Each jackpot has its own chance, so none, some or all of them can follow, in the order
        // of the table.
        if (draw.percent(of["jpProb"][i])) list.push_back(of["jpScore"][i].number());
    }
    return list;
}

/// The list has the coins of each level. A 0 follows the coins if the level is passed. After the last level a
/// jackpot follows.
Values getJackRipperBonus(BonusDraw& draw) {
    const Value& of = draw.payout;
    Values list;
    size_t level = 0;
    do {
        // The number of sure coins starts again at 5 on each level. The first five cells always
        // get a coin and the other 70 by chance, so a level has 5 to 75 coins.
        for (int cell = 0, sure = 5; cell < 75; ++cell) {
            if (sure-- > 0 || draw.percent(of["prob"][level]))
                list.push_back(draw.one(of["scores"], of["scoreProb"]));
        }
        // A failed level ends the list with its coins, without a 0 and without a jackpot.
        if (!draw.percent(of["nextProb"][level])) return list;
        list.push_back(0);
    } while (++level < of["nextProb"].size());
    // Reached only when every level was passed, so the value before the jackpot is a 0.
    list.push_back(draw.one(of["jp"], of["jpProb"]));
    return list;
}

/// Three jackpots follow the coins. The player gets them for 13, 14 and 15 coins, and sometimes for a few coins
/// less.
Values getDoorOfHellBonus(BonusDraw& draw) {
    const Value& of = draw.payout;
    Values list = draw.many(draw.one(of["count"], of["countProb"]), of["score"], of["scoreProb"]);
    int coins = int(list.size());
    for (int jackpot = 0; jackpot < 3; ++jackpot) {
        // With 12 coins, 1, 2 and 3 coins are missing for the three jackpots. With 14 coins the
        // first two are sure and 1 is missing for the third.
        int missing = 13 + jackpot - coins;
        Value early = of["jpProb"][jackpot];
        // The chances are read from the end: the last entry is for one missing coin, the one
        // before it for two. Each list must be long enough for the smallest number of coins. The
        // test for missing <= 0 must come first, because otherwise the index would lie past the
        // end of the list.
        if (missing <= 0 || draw.percent(early[int(early.size()) - missing]))
            list.push_back(of["jp"][jackpot].number());
    }
    return list;
}

Values getSamuraiOfGhost(BonusDraw& draw) {
    const Value& of = draw.payout;
    // Three symbols use row 0, and numbers beyond the table use its last row.
    int row = std::min(draw.count - 3, int(of["countProbs"].size()) - 1);
    double coins = draw.one(of["count"], of["countProbs"][row]);
    // The drawn index is itself the number of jackpots, so the first weight is for none.
    int jackpots = draw.weighted(of["jpProb"]);
    // The room for coins is the last entry of "count" less the "grid" value of the row. With 15
    // and 6 there is room for 9, so a draw of 12 with one jackpot gives 9 coins and not 11.
    double room = of["count"][int(of["count"].size()) - 1].number() - of["grid"][row].number();
    Values list = draw.many(std::min(coins - jackpots, room), of["score"], of["scoreProb"]);
    // The jackpots are the first ones of the table, in order: two jackpots are always jp[0] and
    // jp[1].
    for (int i = 0; i < jackpots; ++i) list.push_back(of["jp"][i].number());
    return list;
}

// There are at least five coins, and the drawn index is the number of further ones. The last value
// is the sum times an index, on top of the coins: a sum of 40 and the index 2 add 80, which makes
// 120. The index 0 adds 0.
Values getNightOfZombie(BonusDraw& draw) {
    const Value& of = draw.payout;
    Values list = draw.many(5 + draw.weighted(of["countProbs"]), of["scores"], of["scoreProbs"]);
    list.push_back(ArrayUtil::sum(list) * draw.weighted(of["multiplierProbs"]));
    return list;
}

// The same steps as coins(), but this table names its weights "countProbs", so coins() cannot read
// it.
Values getShark(BonusDraw& draw) {
    const Value& of = draw.payout;
    return draw.many(draw.one(of["count"], of["countProbs"]), of["scores"], of["scoreProb"]);
}

Value getMagicLampScatter(BonusDraw&) { return 3; }

// The factor drawn here is what promiseFactor later takes from args2 and stores as "times".
Value getWaxMuseumScatter(BonusDraw& draw) { return draw.one(draw.payout["multiply"], draw.payout["prob"]); }

Value getDoorOfHellScatter(BonusDraw&) { return 5; }

/// The doll's wilds multiply wins; in free spins the factor grows by 1 with each spin.
void growFactor(const RuledSpin& spin, Value) {
    // The table's keys are text, hence the conversion of the wild's id. The entry is overwritten
    // each time, so no factor is left over from earlier free spins: with "played" at 0 it is 1
    // again.
    Value(spin.machine.bonusPayout()["multiplier"])
        .set(std::to_string(spin.machine.payTable().wildId()), spin.freeSpins.get<int>("played") + 1);
}

// Every column with a scatter becomes wild from top to bottom and stays so.
Value magicLampWilds(SlotSetting& machine, const SpinResult& won) {
    return FreeSpinWilds::staying(FreeSpinWilds::columns(machine, FreeSpinWilds::scatters(machine, won)));
}

/// The number of wild columns that move grows with the number of scatters.
Value churchWilds(SlotSetting& machine, const SpinResult& won) {
    const auto scatter = won.getScatterBingo();
    int place = 0;
    for (const Value& count : machine.scatterPayout().items()) {
        ++place;
        // The place counts from 1. With the list 3, 4, 5 and a scatter payout of 4, two columns
        // move. Without a scatter win nothing matches, and the function returns an empty value.
        if (scatter && count.number() == double(scatter->payout)) return FreeSpinWilds::walking(4, -1, place);
    }
    return {};
}

/// Stores the factor for wins in the free spins, which the small reel beside the machine shows.
void promiseFactor(SlotSetting&, const SpinResult& won, Value block) { block.set("times", won.args2()); }

}

// Where a machine has both a feature and a promise, as the wax museum does, the promise passes on
// what the feature drew. growFactor is the only change function here, and it alters the machine's
// pay table rather than the window.
Family respins() {
    return {
        {SlotId::CHRISTMAS2019,
         {.bonus = getChristmas2019,
          .wilds = FreeSpinWilds::onScatters,
          .moreWilds = FreeSpinWilds::whereScattersWin}},
        {SlotId::CTHULHU, {.bonus = getCthulhu}},
        {SlotId::MAYA, {.bonus = getMaya}},
        {SlotId::HAUNTED_DOLL, {.bonus = getHauntedDoll, .change = growFactor}},
        {SlotId::MAGIC_LAMP, {.bonus = getMagicLamp, .feature = getMagicLampScatter, .wilds = magicLampWilds}},
        {SlotId::WAX_MUSEUM,
         {.bonus = getWaxMuseumBonus, .feature = getWaxMuseumScatter, .promise = promiseFactor}},
        {SlotId::CHURCH, {.bonus = getChurchBonus, .wilds = churchWilds}},
        {SlotId::JACK_RIPPER, {.bonus = getJackRipperBonus}},
        {SlotId::DOOR_OF_HELL,
         {.bonus = getDoorOfHellBonus, .feature = getDoorOfHellScatter, .wilds = FreeSpinWilds::onScatters}},
        {SlotId::SAMURAI_OF_GHOST, {.bonus = getSamuraiOfGhost}},
        {SlotId::NIGHT_OF_ZOMBIE,
         {.bonus = getNightOfZombie, .wilds = FreeSpinWilds::onScatters, .moreWilds = FreeSpinWilds::scatters}},
        {SlotId::SHARK, {.bonus = getShark, .wilds = FreeSpinWilds::noneYet}},
    };
}

}
