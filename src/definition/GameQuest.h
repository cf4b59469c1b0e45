#pragma once

namespace dunmire {

/// Goals of missions.
namespace GameQuest {
inline constexpr int SPIN = 1, BONUS = 2, LUCKY_SPIN = 3, FREE_SPIN = 4, JACKPOT = 5, TOURNAMENT_IN_TOP6 = 6,
                     LEVELUP = 7, COLLECT_SPECIAL_BONUS = 8, COLLECT_DAILY_BONUS = 9, BIG_WIN = 10,
                     WIN_COIN = 11, BET_COIN = 12, SEND_INVITATION = 13, PURCHASE_COUNT = 14,
                     LUCKY_OR_FREE_SPIN_WIN_COIN = 15, BONUS_WIN_COIN = 16, DAILY_QUEST_COMPLETE = 18;

/// True if the goal is an amount of coins, which is shown as money.
constexpr bool isCurrencyQuest(int aim) {
    return aim == WIN_COIN || aim == BET_COIN || aim == LUCKY_OR_FREE_SPIN_WIN_COIN || aim == BONUS_WIN_COIN;
}
}

}
