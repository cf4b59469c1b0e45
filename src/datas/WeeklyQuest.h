#pragma once
#include "base/Value.h"

#include <map>
#include <string>

namespace dunmire {

class GameServices;

/// A mission of the week: a row of the table "weekly_quest" and the player's progress.
class WeeklyQuest : public Object {
public:
    WeeklyQuest(GameServices& services, int id, double progress = 0, bool collected = false);

    int id() const { return _row.get<int>("id"); }
    int aimId() const { return _row.get<int>("aim_id"); } ///< goal of the mission, one of GameQuest
    double aimValue() const { return _row.get<double>("aim_value"); }
    /// Kind of the reward: 1 and 2 coins, 3 experience in percent of the level, 4 VIP points, 6 spins of the
    /// bonus wheel.
    int rewardId() const { return _row.get<int>("reward_id"); }
    int64_t rewardValue() const { return _row.get<int64_t>("reward_value"); }
    int reward_ticketId() const { return _row.get<int>("reward_ticketId"); }
    double ticketReward() const { return _row.get<double>("ticketReward"); }
    void setTicketReward(double value) { _row.set("ticketReward", value); }
    bool hasCompleted() const { return progress >= aimValue(); }

    /// The reward of a completed mission, without its lottery ticket.
    struct Reward {
        double coins = 0, exp = 0;
        int vipPoints = 0, wheelSpins = 0;
        bool operator==(const Reward&) const = default;
    };
    Reward reward(int playerLevel) const;

    std::string aimHtmlString() const;
    std::string rewardHtmlString() const;

    double progress;
    bool hasCollected;
    int collectedAt = 0; ///< player's level at which the server has paid the reward

private:
    GameServices& _services;
    Value _row;
};

using WeeklyQuests = std::map<int, Ref<WeeklyQuest>>; ///< by id

}
