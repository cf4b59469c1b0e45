#pragma once
#include "base/Value.h"

#include <map>
#include <string>

namespace dunmire {

class GameServices;

/// A mission of the day: a row of "daily_quest" with the player's progress. A finished one climbs to its next
/// level, which is another row: 203 is the second level of the mission in the third place.
class DailyQuest : public Object {
public:
    /// The day, as a number from the server, tells its ticket from that of another day.
    DailyQuest(GameServices& services, int id, double progress = 0, int day = 0);

    int id() const { return _row.get<int>("id"); }
    int next() const { return _row.get<int>("next_id"); } ///< the next level, 0 at the top
    int aimId() const { return _row.get<int>("aim_id"); } ///< a GameQuest
    double aimValue() const { return _row.get<double>("aim_value"); }
    int reward_ticketId() const { return _row.get<int>("reward_ticketId"); } ///< 0 for none
    double ticketReward() const { return _row.get<double>("ticketReward"); }
    void setTicketReward(double value) { _row.set("ticketReward", value); }
    bool hasCollected() const { return _row.get<bool>("collected"); }
    bool hasCompleted() const { return progress >= aimValue(); }
    int level() const { return (hasCompleted() ? id() : id() - 100) / 100; } ///< levels completed
    std::string mailId() const;                                              ///< the key of its lottery ticket

    std::string aimHtmlString() const;
    Ref<DailyQuest> clone() const { return make<DailyQuest>(_services, id(), progress, day); }
    void upgrade(); ///< to the next level, if there is one

    double progress;
    const int day;

private:
    GameServices& _services;
    Value _row;
};

using DailyQuests = std::map<int, Ref<DailyQuest>>; ///< by the id with which they came

}
