#pragma once
#include "datas/DailyQuest.h"
#include "datas/WeeklyQuest.h"

#include <functional>
#include <span>

namespace dunmire {

class SlotSetting;
class SpinResult;

/// How play moves a player's missions forward. The client runs it to show progress between the server's
/// answers, and the local server to know what is finished.
class MissionRules {
public:
    MissionRules(WeeklyQuests& weekly, DailyQuests& daily) : _weekly(weekly), _daily(daily) {}

    std::function<void(WeeklyQuest&)> onWeeklyFinished = {};
    std::function<void(DailyQuest&)> onDailyFinished = {}; ///< before it climbs to its next level

    /// Adds to every mission of that aim (a GameQuest) that isn't finished.
    void advance(int aim, double amount);

    enum class Spin {
        paid,
        lucky,
        scatter,
        bonus ///< a bonus game turns the machine's reels; the server knows of no spin, and none is counted
    };
    void countSpin(Spin spin);
    /// The results of one round, one for each machine of the room. Without a machine no win counts as big.
    void countRound(std::span<const Ref<SpinResult>> results, const SlotSetting* machine, bool freeSpin);
    /// A bonus game has ended; the result is that of the spin which started it.
    void countBonus(double win, const SpinResult& result, const SlotSetting* machine);

private:
    void finish(DailyQuest& mission);

    WeeklyQuests& _weekly;
    DailyQuests& _daily;
};

}
