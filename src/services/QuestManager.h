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

/// Moves the player's missions forward as the game runs, collects the finished weekly ones from the server, and
/// asks for new missions when their time has run out. The server has the last word on all of them.
class QuestManager : public Object {
public:
    struct Surroundings {
        GameServices& services;
        UserData& user;
        std::function<SlotConnection&()> connection; ///< asked every time: a restart can bring another
        /// The kind of the open machine's present spin; empty when no machine is open.
        std::function<std::optional<MissionRules::Spin>()> spin;
    };
    explicit QuestManager(Surroundings surroundings);

    /// Once the tables are loaded; until then nothing counts.
    void init();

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
    bool _initialized = false;
    Scope::Id _waiting[2] = {}; ///< the calls that ask again for a set
    Scope _alive;
};

}
