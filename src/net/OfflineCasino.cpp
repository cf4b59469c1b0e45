/*
 * Makes up a game server's answers from the tables, the player's data and the clock. answer()
 * copies the command's table row and then completes or replaces it according to the command. Spins
 * are answered elsewhere, but their answers pass through take(), which adds the wins to two timed
 * contests and keeps the latest quest and meter. Later answers about the tournament, the ranking
 * and entering a machine read that state, so a spin that bypasses take() is missing from them.
 */
#include "net/OfflineCasino.h"

#include "base/Random.h"
#include "datas/GameServices.h"
#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/CommandId.h"
#include "net/GameService.h"
#include "simulation/MachineRules.h"

#include <cmath>

namespace dunmire {

namespace {

constexpr double DAY = 24 * 3600;

/// A set of missions: its name in answers, its table, and how long it lasts.
struct MissionSet {
    const char *name, *table;
    double seconds;
};
constexpr MissionSet WEEKLY{"weeklyQuest", "weekly_quest", 7 * DAY}, DAILY{"dailyQuest", "daily_quest", DAY};

// Each entry of the ticket's prize list is drawn by its index; a ticket without prizes is worth 0.
double drawTicket(GameServices& services, int ticket) {
    const Value prizes = services.getDataRow("lottery_ticket", std::to_string(ticket))["reward"];
    return prizes.empty() ? 0 : prizes[services.random().index(prizes.size())].number();
}

/// Adds missions without progress, and the seconds that are left for them.
void addMissions(Value reply, GameServices& services, const MissionSet& set) {
    Value missions = Value::object();
    const Value table = services.getData(set.table);
    for (const auto& [id, row] : table.entries()) {
        // The sets are compared by address, so callers must pass the constant DAILY itself, not a
        // copy. An id of 103 gives 1 and is added; 203 gives 2 and is left out.
        const bool isLater = &set == &DAILY && row.get<int>("id") / 100 > 1; // missions of the day have levels
        if (!isLater) missions.set(id, Value::object({{"progress", 0}, {"collected", false}}));
    }
    reply.set(set.name, missions);
    // Periods are counted from time 0 of the clock, not from the first question. At 90,000 seconds
    // a day is 3,600 seconds old, so 82,800 are left.
    reply.set(set.name + std::string("Time"),
              set.seconds - std::fmod(services.milliseconds() / 1000, set.seconds));
}

/// The reward of the next treasure in the machine's collection.
double treasure(GameServices& services, const UserData& user, int machine) {
    const Value items = SlotSetting(services, machine).jp_items(), held = user.jp_items();
    const auto isPaid = [&held](const Value& item) {
        const Value record = held[std::to_string(item.integer())];
        return record.has("consumable") && record.get<int>("consumable") == 0;
    };
    // The number of paid items serves as the index of the next one: with two paid, items[2] is the
    // treasure. This relies on items being paid in the order of the list.
    const auto paid = size_t(std::ranges::count_if(items.items(), isPaid));
    return services.getDataRow("jackpot_item", std::to_string(items[paid].integer())).get<double>("reward");
}

/// What OfflineSpins pays for each of a room's jackpots, in hundredths of a coin.
Value roomJackpots() {
    constexpr size_t MOST = 40; // a hall has one for each of ten bets and four machines
    // In whole coins this is 123,456,789,012. Entering a room and spinning in it both use this
    // list, so the amounts agree.
    return Value::list(std::vector<Value>(MOST, 12'345'678'901'200));
}

/// The letters of a player without a server are tickets of finished missions of the day. The player has the
/// next mission already, so only the letter's id names the finished one.
Value openLetters(GameServices& services, const Value& ids) {
    Value answers = Value::list();
    for (const Value& id : ids.items()) {
        const int ticket = DailyQuest(services, DailyQuest::idOfMail(id.text())).reward_ticketId();
        // A letter whose mission has no ticket adds nothing, so the list can be shorter than that
        // of the ids.
        if (ticket) answers.push(Value::object({{"ticketReward", drawTicket(services, ticket)}}));
    }
    return answers;
}

}

// --- tournament and ranking

void OfflineCasino::Contest::count(double win, double now) {
    // Contests are numbered by whole periods since time 0: with 900 seconds, a time of 1,900
    // belongs to number 2. When the number changes, the wins of the previous contest are dropped
    // before the new win is added.
    const int present = int(now / seconds);
    if (present != number) won = 0;
    number = present;
    won += win;
}

/// The wins of the invented players, {id: highest win}, grow with the time.
Value OfflineCasino::Contest::standing(const Value& guests, const std::string& uid, double now) {
    // A win of 0 changes no sum but starts a new contest if the period is over, so old wins don't
    // show when no spin came in between.
    count(0, now);
    const double passed = std::fmod(now, seconds);
    // The player is put in first, and the stable sort keeps that order among equal wins, so the
    // player is placed ahead of guests with the same sum.
    std::vector<std::pair<double, std::string>> players{{won, uid}};
    for (const auto& [guest, most] : guests.entries())
        players.emplace_back(std::floor(most.number() * passed / seconds / 1000) * 1000, guest);
    // By now a guest with a highest win of 90,000 has 30,000 after 300 of 900 seconds; sums are
    // rounded down to thousands.
    std::ranges::stable_sort(players, std::greater(), &std::pair<double, std::string>::first);
    Value list = Value::object();
    for (const auto& [win, player] : players) list.set(player, win);
    // The place counts from 0, so the leader gets 0.
    const auto place =
        std::ranges::find(players, uid, &std::pair<double, std::string>::second) - players.begin();
    return Value::object({{"list", list},
                          {"top", list},
                          {"players", list.size()},
                          {"me", place},
                          {"time", std::ceil(seconds - passed)}});
}

void OfflineCasino::take(Value reply, double now) {
    const Value& win = reply["win"];
    // The win is one number or a list with a number for each machine; the sum covers both forms. A
    // list of 200, 0 and 50 counts as 250.
    double sum = win.number();
    for (const Value& machine : win.items()) sum += machine.number();
    _tournament.count(sum, now);
    _day.count(sum, now);
    // A record with an index is a quest, any other a meter. The copy keeps later changes to the
    // reply out of the stored state.
    if (const Value& quest = reply["quest"]; quest.isObject())
        (quest.has("index") ? _quest : _meter) = quest.clone();
    if (reply["jp"].isList()) reply.set("jp", roomJackpots());
}

// --- answers

Value OfflineCasino::answer(int cmdId, const Value& asked, ServiceSurroundings& around) {
    GameServices& services = around.services;
    UserData& user = around.user;
    const double now = services.milliseconds() / 1000;
    const Value row = services.getData("offline")[std::to_string(cmdId)];
    // The row is cloned because the cases below write into the reply, which would otherwise change
    // the table for later questions.
    Value reply = row.isNone() ? Value::object() : row.clone(); // also before the tables are loaded
    switch (cmdId) {
    case CommandId::QUERY_USER_DATA:
        addMissions(reply, services, WEEKLY);
        addMissions(reply, services, DAILY);
        break;
    case CommandId::QUERY_USER_NAME:
    case CommandId::QUERY_USER_ICON:
        reply = Value::object({{"id", asked}, {"name", row[asked.text()]}, {"picture", asked.text() + ".png"}});
        // The table knows only invented players, so the player's own name and picture come from
        // the user data.
        if (asked.text() == user.uid()) reply.set("name", user.name), reply.set("picture", user.icon);
        break;
    case CommandId::SYSTEM_REWARD: {
        constexpr int HOURLY = 2; // the window of the daily bonus credits it by itself
        if (asked.integer() != HOURLY) break;
        const VipData vip = user.vipData();
        reply.set("reward",
                  std::floor(vip.specialBonus() * double(LevelSetting(services, user.level).maxbet())));
        reply.set("time", vip.specialBonusTime());
        break;
    }
    case CommandId::AD_REWARD:
        reply.set("reward", user.vipData().videoReward(double(LevelSetting(services, user.level).maxbet())));
        reply.set("count", std::max(user.adreward - 1, 0));
        break;
    case CommandId::SYSTEM_MAIL:
        // A list holds the ids of letters to collect; any other question asks for the letters and
        // gets the table's row.
        if (asked.isList()) reply = openLetters(services, asked);
        break;
    case CommandId::ROTARY_TABLE: {
        const Value wheel = services.getDataRow("rotary_table", asked.text() == "buy" ? "0" : "1");
        // The answer is the bare index of the winning field, not a record.
        return services.random().index(wheel["bonus"].size());
    }
    case CommandId::QUERY_WEEKLY_QUEST:
        // Three questions share this command: a quest id collects its reward, an aim id reports
        // progress and gets the plain row, and neither of them asks for the missions.
        if (const int id = asked.get<int>("questId")) {
            const double ticket = drawTicket(services, WeeklyQuest(services, id).reward_ticketId());
            reply = Value::object({{"questId", id}, {"ticketReward", ticket}, {"level", user.level}});
        } else if (!asked.has("aimId")) {
            addMissions(reply, services, WEEKLY);
        }
        break;
    case CommandId::QUERY_DAILY_QUEST: addMissions(reply, services, DAILY); break;
    case CommandId::CONSUME_JACKPOT_COLLECTION:
        reply.set("reward", treasure(services, user, asked.get<int>("slotId")));
        break;
    case CommandId::TOURNAMET: return _tournament.standing(row["list"], user.uid(), now);
    case CommandId::QUERY_RANK:
        if (constexpr int YESTERDAY = 2; asked.integer() == YESTERDAY) break; // before the player came
        reply = _day.standing(row["list"], user.uid(), now);
        // The ranking wants a record where standing() puts the bare place, so the place is read
        // from the reply before it is overwritten.
        reply.set("me", Value::object({{"win", _day.won}, {"rank", reply["me"]}}));
        break;
    case CommandId::ENTER_SLOT: {
        const int id = asked.get<int>("slot");
        SlotSetting machine(services, id);
        if (machine.isRoom()) reply.set("jp", roomJackpots());
        // Quest machines resume the last quest, others the last meter. Before the first spin has
        // stored one, the quest in the table's row stays as the starting state.
        const Value& last = machine.isQuest() ? _quest : _meter;
        if (!machine.isQuest() && !MachineRules::of(id).hasMeter)
            reply.remove("quest");
        else if (!last.isNone())
            reply.set("quest", last.clone());
        break;
    }
    case CommandId::PERMANENT_QUEST_REWARD:
        // the next spin tells the next quest
        _quest.set("index", _quest.get<int>("index") + 1);
        // Progress restarts with the new index, and the stored quest itself is changed, so
        // entering the machine again before a spin shows the new quest, too.
        _quest.set("current", 0);
        _quest.set("multiply", 0);
        return _quest.clone();
    default: break;
    }
    return reply;
}

}
