#pragma once
#include "base/Event.h"
#include "base/Scope.h"
#include "utils/MissionRules.h"

#include <functional>
#include <optional>

namespace dunmire {

class GameServices;
class ServiceEvent;
class SlotConnection;
class UserData;

/// Counts the player's progress in missions, collects the rewards of finished weekly missions, and requests new
/// missions when the time of the old ones is over. The server's count decides.
class QuestManager : public Object {
public:
    struct Surroundings {
        GameServices& services;
        UserData& user;
        std::function<SlotConnection&()> connection; ///< a function, because a restart creates a new connection
        /// Kind of the present spin; empty if no machine is open.
        std::function<std::optional<MissionRules::Spin>()> spin;
    };
    explicit QuestManager(Surroundings surroundings);

    /// Starts counting. Call it when the tables are loaded.
    void init();
    /// Loads the missions, and the letters with their tickets. Call it when the server has counted a round that
    /// the game could not, because its machine was left.
    void reload();

private:
    enum Set { WEEKLY, DAILY };

    void on(EventDispatcher& dispatcher, const char* event, std::function<void(const Value& data)> count);
    void countRound(const Value& data);
    void countBonus(const Value& data);
    void weekly_onFinished(WeeklyQuest& mission);
    void daily_onFinished(DailyQuest& mission);
    void query(Set set);
    void queryLater(Set set);
    void service_onCollect(ServiceEvent& event);
    void receive(const Value& data);

    Surroundings _around;
    MissionRules _rules;
    /// Kind of the last spin when it started. Its result may have won lucky spins, and is not one of them.
    std::optional<MissionRules::Spin> _spin;
    bool _initialized = false;
    Scope::Id _waiting[2] = {}; ///< pending queries: daily, weekly
    Scope _alive;
};

}
