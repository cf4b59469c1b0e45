/*
 * Computes stakes, bet levels, jackpot numbers and free spins for rooms with several machines, and
 * combines the machines' results into one outcome. The functions keep no state and depend only on
 * their arguments and fixed tables.
 */
#include "utils/RoomRules.h"

#include "datas/SpinResult.h"

#include <algorithm>

namespace dunmire {

int RoomRules::freeSpins(int scatters) {
    constexpr int SPINS[] = {0, 0, 5, 6, 12, 20};
    // The number of scatters is the index: 3 give 6 spins. Numbers outside the table give none.
    return scatters >= 0 && scatters < int(std::size(SPINS)) ? SPINS[scatters] : 0;
}

int64_t RoomRules::betLevel(const Value& levels, double value) {
    if (levels.empty()) return int64_t(value);
    double found = levels[0].number();
    for (const Value& level : levels.items()) {
        if (level.number() <= value) found = level.number();
    }
    return int64_t(found);
}

int RoomRules::levelOf(const Value& levels, double bet) {
    for (size_t i = 0; i < levels.size(); ++i) {
        if (levels[i].number() == bet) return int(i);
    }
    return -1;
}

double RoomRules::openingStake(double coins) {
    constexpr double ROUNDS = 10;
    // The tenth applies below 300 million coins: 50 million give a stake of 5 million.
    return std::min(USUAL_STAKE, coins / ROUNDS);
}

bool RoomRules::reachesJackpot(int symbols, int level) { return symbols - level <= 3; }

int RoomRules::jackpotPlace(int levels, int machines, int level) {
    // With 5 levels, level 0 on two machines gets 5 * 1 + 0 + 1 = 6, right after the five numbers
    // for one machine.
    return level < 0 || machines < 1 ? 0 : levels * (machines - 1) + level + 1;
}

double RoomRules::totalWin(const Value& wins) {
    double total = 0;
    for (const Value& win : wins.items()) total += win.number();
    return total;
}

RoomRules::Outcome RoomRules::judge(std::span<const Ref<SpinResult>> results) {
    Outcome outcome;
    for (const auto& result : results) {
        if (!result) continue;
        outcome.win += result->win();
        if (result->bingos().empty()) continue;
        const BingoData& first = *result->bingos().front();
        const bool isSpecial = first.type == BingoData::TYPE_SCATTER || first.type == BingoData::TYPE_VIPJP;
        const int type = isSpecial ? first.type : BingoData::TYPE_LINE;
        // Free spins are added before the comparison of types, so scatters count on each machine
        // whose first win is a scatter win, even if another machine has a better one.
        if (type == BingoData::TYPE_SCATTER) outcome.freeSpins += freeSpins(first.count());
        if (type <= outcome.type) continue;
        outcome.type = type;
        if (type != BingoData::TYPE_VIPJP) continue;
        outcome.jackpot = result->win();
        outcome.jackpotSymbols = first.count();
    }
    return outcome;
}

}
