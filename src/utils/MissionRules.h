#pragma once
#include "datas/DailyQuest.h"
#include "datas/WeeklyQuest.h"

#include <functional>
#include <span>

namespace dunmire {

class SlotSetting;
class SpinResult;

/// Computes the progress of a player's missions. The client uses it to show progress at once, the local server
/// to decide which missions are complete.
class MissionRules {
public:
    MissionRules(WeeklyQuests& weekly, DailyQuests& daily) : _weekly(weekly), _daily(daily) {}

    std::function<void(WeeklyQuest&)> onWeeklyFinished = {};
    /// Called before the mission goes on with its next level.
    std::function<void(DailyQuest&)> onDailyFinished = {};

    /// Adds the amount to all incomplete missions with that goal (a GameQuest).
    void advance(int aim, double amount);

    enum class Spin {
        paid,
        lucky,
        scatter,
        /// A bonus game turns the reels; the server does not see it as a spin, so missions do not count it.
        bonus
    };
    void countSpin(Spin spin);
    /// Counts the results of one round, one for each machine of a room. If `machine` is null, no win counts as
    /// big.
    void countRound(std::span<const Ref<SpinResult>> results, const SlotSetting* machine, bool freeSpin);
    /// Counts a bonus game at its end. `result` belongs to the spin that has started it.
    void countBonus(double win, const SpinResult& result, const SlotSetting* machine);

private:
    void finish(DailyQuest& mission);

    WeeklyQuests& _weekly;
    DailyQuests& _daily;
};

}
