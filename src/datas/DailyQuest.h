#pragma once
#include "base/Value.h"

#include <map>
#include <string>

namespace dunmire {

class GameServices;

/// A mission of the day: a row of the table "daily_quest" and the player's progress. A finished mission goes on
/// with its next level, which is another row: row 203 is level 2 of mission 3.
class DailyQuest : public Object {
public:
    /// `day` is a number from the server. It distinguishes the lottery tickets of different days.
    DailyQuest(GameServices& services, int id, double progress = 0, int day = 0);

    int id() const { return _row.get<int>("id"); }
    int next() const { return _row.get<int>("next_id"); } ///< row of the next level; 0 at the last level
    int aimId() const { return _row.get<int>("aim_id"); } ///< goal of the mission, one of GameQuest
    double aimValue() const { return _row.get<double>("aim_value"); }
    /// Kind of the lottery ticket; 0 for none.
    int reward_ticketId() const { return _row.get<int>("reward_ticketId"); }
    double ticketReward() const { return _row.get<double>("ticketReward"); }
    void setTicketReward(double value) { _row.set("ticketReward", value); }
    bool hasCollected() const { return _row.get<bool>("collected"); }
    bool hasCompleted() const { return progress >= aimValue(); }
    int level() const { return (hasCompleted() ? id() : id() - 100) / 100; } ///< levels completed
    /// Key of the mission's lottery ticket.
    std::string mailId() const;
    static int idOfMail(const std::string& mailId); ///< the mission to which a ticket's key belongs; 0 for none

    std::string aimHtmlString() const;
    Ref<DailyQuest> clone() const { return make<DailyQuest>(_services, id(), progress, day); }
    void upgrade(); ///< goes on with the next level, if there is one

    double progress;
    const int day;

private:
    GameServices& _services;
    Value _row;
};

/// By the id that the server sent, which stays when the mission goes on with the next level.
using DailyQuests = std::map<int, Ref<DailyQuest>>;

}
