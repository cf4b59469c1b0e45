/*
 * Turns spins, round results and bonus games into progress on weekly and daily missions. The count
 * methods translate a game event into goals and amounts, and advance applies an amount to the
 * missions that have this goal. A daily mission that becomes complete goes through finish, which
 * feeds one more goal back into advance before it reports and upgrades the mission.
 */
#include "utils/MissionRules.h"

#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "datas/WinWeight.h"
#include "definition/GameQuest.h"
#include "simulation/MachineRules.h"

namespace dunmire {

/// Adds to a mission's progress. True if that completes the mission.
template <typename Mission>
static bool move(Mission& mission, int aim, double amount) {
    // A mission that is already complete gives false, so its listeners are not called again.
    // Progress stops at the aim: 90 of 100 plus 25 becomes 100.
    if (mission.aimId() != aim || mission.hasCompleted()) return false;
    mission.progress = std::min(mission.progress + amount, mission.aimValue());
    return mission.hasCompleted();
}

void MissionRules::advance(int aim, double amount) {
    // iterate over copies, because a listener may replace the lists when a mission is complete
    for (auto [id, mission] : WeeklyQuests(_weekly))
        if (move(*mission, aim, amount) && onWeeklyFinished) onWeeklyFinished(*mission);
    for (auto [id, mission] : DailyQuests(_daily))
        if (move(*mission, aim, amount)) finish(*mission);
}

void MissionRules::finish(DailyQuest& mission) {
    // The recursion ends here, because a mission with the goal DAILY_QUEST_COMPLETE does not
    // advance that goal again.
    if (mission.aimId() != GameQuest::DAILY_QUEST_COMPLETE) advance(GameQuest::DAILY_QUEST_COMPLETE, 1);
    if (onDailyFinished) onDailyFinished(mission);
    mission.upgrade();
}

void MissionRules::countSpin(Spin spin) {
    if (spin == Spin::bonus) return;
    advance(spin == Spin::paid    ? GameQuest::SPIN
            : spin == Spin::lucky ? GameQuest::LUCKY_SPIN
                                  : GameQuest::FREE_SPIN,
            1);
}

static bool isBigWin(int64_t payout, const SlotSetting& machine) {
    return WinWeight::getWinType(machine.mode(), payout, machine.winWeight()) >= WinWeight::BIG_WIN;
}

static bool isJackpot(const BingoData& win) {
    return win.type == BingoData::TYPE_JP || win.type == BingoData::TYPE_VIPJP;
}

void MissionRules::countRound(std::span<const Ref<SpinResult>> results, const SlotSetting* machine,
                              bool freeSpin) {
    double win = 0, bet = 0;
    bool jackpot = false;
    for (const auto& result : results) {
        if (freeSpin)
            advance(GameQuest::LUCKY_OR_FREE_SPIN_WIN_COIN, result->win());
        else
            advance(GameQuest::BET_COIN, double(result->totalBet()));
        if (!result->bingos().empty()) {
            if (isJackpot(*result->bingos().front())) advance(GameQuest::JACKPOT, 1);
            advance(GameQuest::WIN_COIN, result->win());
        }
        win += result->win();
        bet += double(result->totalBet());
        jackpot |= std::ranges::any_of(result->bingos(), [](const auto& bingo) { return isJackpot(*bingo); });
    }
    // The payout is the total win divided by the total bet of the round: 600 won for 30 gives 20.
    // The test of the bet prevents a division by zero, and a round with a jackpot does not count
    // as a big win too.
    if (machine && !jackpot && bet > 0 && isBigWin(Value(win / bet).wide(), *machine))
        advance(GameQuest::BIG_WIN, 1);
}

void MissionRules::countBonus(double win, const SpinResult& result, const SlotSetting* machine) {
    advance(GameQuest::WIN_COIN, win);
    if (machine && isBigWin(result.payout(), *machine)) advance(GameQuest::BIG_WIN, 1);
    // For a machine with isChoice, only the coins and the big win count. Without a machine, both
    // bonus goals below advance.
    if (machine && MachineRules::of(machine->id()).isChoice) return;
    advance(GameQuest::BONUS, 1);
    advance(GameQuest::BONUS_WIN_COIN, win);
}

}
