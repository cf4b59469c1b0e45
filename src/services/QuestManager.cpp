/*
 * Turns events of the game into progress of the weekly and daily missions, and loads new sets of
 * missions from the server. Events on the bus are counted by _rules, which calls back for a
 * finished mission: a weekly one is then collected at the server, a daily one is announced on the
 * bus. Answers to query() go to receive(), which schedules another query while a countdown has run
 * out. Until init() has run, events other than the countdowns are ignored.
 */
#include "services/QuestManager.h"

#include "datas/GameServices.h"
#include "datas/RankData.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "definition/GameQuest.h"
#include "events/ServiceEvent.h"
#include "events/UserDataEvent.h"
#include "net/SlotConnection.h"

namespace dunmire {

QuestManager::QuestManager(Surroundings surroundings)
    : _around(std::move(surroundings)), _rules(_around.user.weeklyQuest(), _around.user.dailyQuest()),
      _alive(_around.services.scheduler()) {
    _rules.onWeeklyFinished = [this](WeeklyQuest& mission) { weekly_onFinished(mission); };
    _rules.onDailyFinished = [this](DailyQuest& mission) { daily_onFinished(mission); };

    auto advance = [this](int aim) { return [this, aim](const Value&) { _rules.advance(aim, 1); }; };
    EventDispatcher& bus = _around.services.eventBus();
    // The kind of spin is kept in _spin, because the result arrives as a separate event and
    // countRound() needs to know whether the round was paid. An unknown kind counts as paid.
    on(bus, "slot_spin", [this](const Value&) {
        _spin = _around.spin();
        _rules.countSpin(_spin.value_or(MissionRules::Spin::paid));
    });
    on(bus, "slot_spin_result", [this](const Value& data) { countRound(data); });
    on(bus, "slot_bonus_win", [this](const Value& data) { countBonus(data); });
    on(bus, "slot_tournament_result", [this](const Value& data) {
        auto* rank = data.handle<RankData>();
        // Places count from 0, so 0 to 5 are the first six. Without a rank the place is -1, which
        // counts for nothing.
        double place = rank ? rank->me().number(-1) : -1;
        if (place >= 0 && place <= 5) _rules.advance(GameQuest::TOURNAMENT_IN_TOP6, 1);
    });
    on(bus, ServiceEvent::SYSTEM_HOURS_REWARD, advance(GameQuest::COLLECT_SPECIAL_BONUS));
    on(bus, ServiceEvent::SYSTEM_DAILY_BONUS_REWARD, advance(GameQuest::COLLECT_DAILY_BONUS));
    on(bus, ServiceEvent::PURCHASE_COMPLETE, advance(GameQuest::PURCHASE_COUNT));
    on(bus, ServiceEvent::PERMANENT_QUEST_REWARD,
       [this](const Value& coins) { _rules.advance(GameQuest::WIN_COIN, coins.number()); });
    on(bus, ServiceEvent::SEND_INVITATION, [this](const Value& friends) {
        double count = double(friends.size());
        _rules.advance(GameQuest::SEND_INVITATION, count);
        // Invitations are reported to the server as well as counted here, with the same number:
        // three friends advance both by 3.
        _around.connection().weeklyQuestService().update(GameQuest::SEND_INVITATION, count);
    });
    on(_around.user, UserDataEvent::UPDATE_LEVEL, advance(GameQuest::LEVELUP));
    // UserData dispatches the end of a countdown once, possibly before the tables are loaded, so init() is not
    // awaited
    for (auto [event, set] :
         {std::pair(UserDataEvent::WEEKLY_QUEST_TIME, WEEKLY), {UserDataEvent::DAILY_QUEST_TIME, DAILY}})
        _alive.on(_around.user, event, [this, set](Event& countdown) {
            if (countdown.data().number() <= 0) query(set);
        });
}

void QuestManager::on(EventDispatcher& dispatcher, const char* event,
                      std::function<void(const Value& data)> count) {
    // The flag is tested when the event arrives, not when the listener is added, so listeners can
    // be set up in the constructor before the missions are loaded.
    _alive.on(dispatcher, event, [this, count = std::move(count)](Event& e) {
        if (_initialized) count(e.data());
    });
}

void QuestManager::init() {
    _initialized = true;
    // cancel pending queries, because a restarted game has loaded its missions anew
    for (Scope::Id& call : _waiting) _alive.cancel(std::exchange(call, 0));
    // Catches up on missions whose collection was skipped, for instance because the connection was
    // down when the delay ended: they are still marked as not collected.
    for (const auto& [id, mission] : _around.user.weeklyQuest())
        if (mission->hasCompleted() && !mission->hasCollected) weekly_onFinished(*mission);
}

void QuestManager::reload() {
    if (!_initialized) return;
    for (const Set set : {WEEKLY, DAILY}) query(set);
    if (_around.connection().isConnected()) _around.connection().systemMailService().fetch();
}

void QuestManager::countRound(const Value& data) {
    std::vector<Ref<SpinResult>> results;
    // The event carries either a single result or a list under "resultData"; both forms end up in
    // one list.
    if (auto* single = data.handle<SpinResult>()) results.push_back(single);
    for (const Value& item : data["resultData"].items())
        if (auto* result = item.handle<SpinResult>()) results.push_back(result);
    using Spin = MissionRules::Spin;
    _rules.countRound(results, _spin ? _around.services.slotSetting() : nullptr,
                      _spin.value_or(Spin::paid) != Spin::paid);
}

void QuestManager::countBonus(const Value& data) {
    if (auto* result = data["spinResult"].handle<SpinResult>())
        _rules.countBonus(data["win"].number(), *result, _around.services.slotSetting());
}

// --- finished missions

void QuestManager::weekly_onFinished(WeeklyQuest& mission) {
    // Keeps the id instead of the mission, because receive() can replace the whole set before the
    // delay ends. service_onCollect() looks the mission up again for the same reason.
    _alive.after(2, [this, id = mission.id()] {
        if (!_around.connection().isConnected()) return;
        _around.connection().weeklyQuestService().collect(id).on(ServiceEvent::WEEKLY_QUEST, this,
                                                                 &QuestManager::service_onCollect);
    });
}

/// Handles all answers of the service. Only an answer with "questId" belongs to a collected mission.
void QuestManager::service_onCollect(ServiceEvent& event) {
    // An error means that the server has counted less than the client. The server's missions are loaded, and
    // the reward is requested again when the mission is complete.
    if (event.error() != 0) return queryLater(WEEKLY);
    int id = event.data().get<int>("questId");
    if (id <= 0) return;
    auto& missions = _around.user.weeklyQuest();
    auto found = missions.find(id);
    if (found == missions.end()) return;
    // The reference keeps the mission alive during the dispatch, even if a listener replaces the
    // set.
    Ref<WeeklyQuest> mission = found->second;
    mission->hasCollected = true;
    mission->collectedAt = event.data().get<int>("level", _around.user.level);
    mission->setTicketReward(event.data().get<double>("ticketReward"));
    _around.services.eventBus().dispatch(ServiceEvent::FINISH_WEEKLY_QUEST, mission);
}

void QuestManager::daily_onFinished(DailyQuest& mission) {
    constexpr int FROM_DAILY_MISSION = 10;
    if (mission.aimId() == GameQuest::DAILY_QUEST_COMPLETE) {
        _around.user.jackpotTicket().set(
            mission.mailId(), Value::list({FROM_DAILY_MISSION, mission.reward_ticketId(), mission.id()}));
    }
    _around.services.eventBus().dispatch(ServiceEvent::FINISH_DAILY_QUEST, mission.clone());
}

// --- new missions

void QuestManager::query(Set set) {
    SlotConnection& connection = _around.connection();
    if (!connection.isConnected()) return; // the next login loads new missions
    Service& service =
        set == WEEKLY ? connection.weeklyQuestService().query() : connection.dailyQuestService().query();
    // The answer can arrive after this object is gone, so the callback holds a weak reference and
    // then does nothing.
    service.onAnswer([self = WeakRef<QuestManager>(this)](int, const Value& data) {
        if (self) self->receive(data);
    });
}

// The first mission's day stands for the whole set. An empty set gives 0, so the first set with a
// positive day begins a new day.
static int dayOf(const DailyQuests& missions) { return missions.empty() ? 0 : missions.begin()->second->day; }

/// Handles the answer to a query for new missions, not the answer to a collection, which can arrive at the same
/// time.
void QuestManager::receive(const Value& data) {
    UserData& user = _around.user;
    if (data["weeklyQuest"].isObject()) {
        user.resetWeeklyQuest(data["weeklyQuest"], data.get<int>("weeklyQuestTime"));
        init();
    }
    if (data["dailyQuest"].isObject()) {
        // Has to be read before the reset replaces the missions. If the day goes from 12 to 13, a
        // new day begins; if a set for day 12 is loaded again, nothing more happens.
        const int before = dayOf(user.dailyQuest());
        user.resetDailyQuest(data["dailyQuest"], data.get<int>("dailyQuestTime"));
        if (dayOf(user.dailyQuest()) > before) {
            user.beginDay(data);
            _around.connection().systemMailService().fetch(); // the prizes of yesterday's ranking
        }
    }
    // A countdown that is still at 0 or below means that the answer brought no current missions,
    // so the query is repeated. This must follow init(), which cancels waiting queries.
    if (user.weeklyQuestTime() <= 0) queryLater(WEEKLY);
    if (user.dailyQuestTime() <= 0) queryLater(DAILY);
}

void QuestManager::queryLater(Set set) {
    if (_waiting[set]) return;
    // At most one query per set is waiting. The random part varies the delay: a value of 0.5 gives
    // 7.5.
    _waiting[set] = _alive.after(5 + 5 * _around.services.random().next(), [this, set] {
        // Cleared before the query, so that its answer can schedule the next attempt.
        _waiting[set] = 0;
        query(set);
    });
}

}
