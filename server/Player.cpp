/*
 * Applies the casino's rules to one player's record: coins, levels, items, mail, missions and
 * bonuses. The record is a tree of shared values: part(), machine() and today() hand out an object
 * inside it, and a change to that object is a change to the account. Nothing runs on a timer. The
 * parts for a day or a week store its number and are renewed when a method next asks for them,
 * measured against the fixed time `now`. Mission counting loads the stored progress into rule
 * objects, lets the caller advance them and writes them back. userData() draws on nearly all of
 * this for the client.
 */
#include "server/Player.h"

#include "base/Json.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "datas/StoreSetting.h"
#include "definition/Base.h"
#include "definition/GameQuest.h"
#include "definition/LetterKind.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

// Only a reference to `rules` is kept, so they must outlive the player.
Player::Player(GameServices& rules, std::string uid, Value record, double now)
    : uid(std::move(uid)), record(std::move(record)), now(now), _rules(rules) {}

Value Player::create(GameServices& rules, const NewPlayer& start, double now) {
    const bool known = LevelSetting::exists(rules, start.level);
    // Experience starts at the threshold of the starting level, so that the two agree; a level
    // outside the table starts with 0.
    Value record = Value::object({{"name", start.name},
                                  {"icon", start.icon},
                                  {"coin", start.coins},
                                  {"exp", known ? LevelSetting(rules, start.level).exp() : 0},
                                  {"level", start.level},
                                  {"vp", start.vipPoints}});
    // The temporary player shares its object with `record`, which is why the welcome letter added
    // through it is part of the returned value.
    Player player(rules, "", record, now);
    record.set("since", player.day());
    player.addMail(Value::list({LetterKind::MESSAGE,
                                "Welcome to Dunmire Slots! Here's a little something to get you started.",
                                double(Base::BETA_GIFT_COINS)}));
    return record;
}

// --- coins, levels, VIP

bool Player::spend(double amount) {
    // Written as a negation so that an amount that is not a number is refused too: a comparison
    // with NaN is false.
    if (!(coins() >= amount)) return false;
    addCoins(-amount);
    return true;
}

void Player::addExperience(double amount) {
    const double experience = record.get<double>("exp") + amount;
    record.set("exp", experience);
    const int before = level();
    // A level that the table lacks keeps the new experience but brings neither a level nor
    // rewards.
    if (!LevelSetting::exists(_rules, before)) return;
    const int after = LevelSetting::reached(_rules, before, experience);
    record.set("level", after);
    // Pays for each level passed, not just the last: from level 4 to 6, the rewards of 5 and 6 are
    // both credited.
    for (int gained = before + 1; gained <= after; ++gained) {
        const LevelSetting reached(_rules, gained);
        addCoins(double(reached.reward()));
        addVipPoints(reached.vp_reward());
    }
    // Runs after the level is stored, and advances the goal by 1 per call, however many levels
    // were gained.
    if (after > before) countMissions([](MissionRules& missions) { missions.advance(GameQuest::LEVELUP, 1); });
}

void Player::keepLevel() {
    const auto startOf = [this](int level) { return LevelSetting(_rules, level).exp(); };
    // Both thresholds are needed to check the range, so at the last level of the table the
    // experience stays as it is.
    if (!LevelSetting::exists(_rules, level()) || !LevelSetting::exists(_rules, level() + 1)) return;
    const double experience = record.get<double>("exp"), start = startOf(level());
    // If a level spans 500 to 900, then 700 stays, while 450 and 900 both become 500.
    if (experience < start || experience >= startOf(level() + 1)) record.set("exp", start);
}

void Player::forgetFuture() {
    // a clock that is corrected by some seconds at midnight must not give a bonus twice
    const int tomorrow = day() + 1;
    // The time of the next hourly bonus normally lies ahead, so it is dropped only when it is more
    // than a day away.
    if (record.get<double>("hourly") > now + DAY) record.remove("hourly");
    if (record.get<int>("since") > tomorrow) record.set("since", day());
    Value calendar = part("calendar");
    for (const char* time : {"last", "offered"})
        if (calendar.get<int>(time) > tomorrow) calendar.set(time, day());
}

void Player::addVipPoints(int points) { record.set("vp", record.get<int>("vp") + points); }

// The first VipData only translates points into a level; the second holds the data of that level.
VipData Player::vip() const { return VipData(_rules, VipData(_rules).getVipLevel(record.get<double>("vp"))); }

static double maximumBetOf(GameServices& rules, int level) {
    return LevelSetting::exists(rules, level) ? double(LevelSetting(rules, level).maxbet()) : Base::MIN_BET;
}

double Player::maximumBet() const { return maximumBetOf(_rules, level()); }

// Gives 0 for a level outside the table, where maximumBet() falls back to MIN_BET. Quest goals and
// stakes are multiplied by this value.
double Player::maximumQuestBet() const {
    return LevelSetting::exists(_rules, level()) ? double(LevelSetting(_rules, level()).questbet()) : 0;
}

double Player::storeCoins(double units) const {
    // Levels below 30 buy as if at level 30. With a maximum bet of 1,000 there, 5 units are 5 * 20
    // * 1,000 = 100,000 coins before the VIP level is applied.
    return vip().storeCoinsOf(units * 20 * maximumBetOf(_rules, std::max(level(), 30)));
}

// --- possessions

Value Player::part(std::string_view name) {
    // Replaces whatever is not an object, so callers can set fields in the result without checking
    // it.
    if (!record[name].isObject()) record.set(name, Value::object());
    return record[name];
}

Value Player::machine(int id) {
    Value machines = part("machines");
    const std::string key = std::to_string(id);
    if (!machines[key].isObject()) machines.set(key, Value::object());
    return machines[key];
}

bool Player::isUnfinished(int machine) const {
    // Reads the record directly instead of through machine(), which would create an entry for each
    // machine asked about.
    const Value state = record["machines"][std::to_string(machine)];
    // lucky spins of the day belong to no machine
    const auto isOwn = [](const Value& block) { return !block.get<bool>("reward"); };
    return state.has("bonus") || std::ranges::any_of(state["spins"].items(), isOwn) || !state["held"].empty();
}

Value Player::today(std::string_view name) {
    Value part = this->part(name);
    // Clears the object in place, so everything stored in such a part is lost at the change of
    // day. Other code detects the new day by a missing field.
    if (part.get<int>("day") != day()) {
        part.clear();
        part.set("day", day());
    }
    return part;
}

int Player::counter(std::string_view name) {
    Value counters = part("counters");
    counters.set(name, counters.get<int>(name) + 1);
    return counters.get<int>(name);
}

void Player::addJackpotItem(int item, double jackpot) {
    // Item 0 stands for no item.
    if (item == 0) return;
    Value items = part("items");
    const std::string key = std::to_string(item);
    if (!items[key].isObject()) items.set(key, Value::object());
    Value held = items[key];
    held.set("count", held.get<int>("count") + 1);
    held.set("jp", std::max(held.get<double>("jp"), jackpot));
    // The mark is set only if missing. An item already exchanged in the current collection has 0
    // here, and another copy must not make it exchangeable again. Completing the collection
    // removes the mark.
    if (!held.has("consumable")) held.set("consumable", 1);
}

// A letter with an id already in use replaces the earlier one.
void Player::addMail(const std::string& id, const Value& letter) { part("mail").set(id, toJson(letter)); }

// --- missions

bool Player::isOnTrial(double ago) const {
    // With "since" 100, the trial falls on days 102, 109, 116 and so on. For a time before the
    // account began the difference is negative, and so its remainder cannot be 2.
    return (int((now - ago) / DAY) - record.get<int>("since", day())) % 7 == 2;
}

int Player::trialSeconds() const { return isOnTrial() ? secondsOfDay() : 0; }

// Ranges from 1 to 86,400: exactly at midnight a whole day is left, so trialSeconds() is above 0
// throughout a trial day.
int Player::secondsOfDay() const { return int(std::ceil(DAY - std::fmod(now, DAY))); }
int Player::secondsOfWeek() const { return int(std::ceil(7 * DAY - std::fmod(now - MONDAY, 7 * DAY))); }

Value Player::weeklyMissions() {
    Value set = part("weekly");
    // Counts weeks from the first Monday: day 18 gives (18 - 4) / 7 = 2.
    const int week = int((now - MONDAY) / (7 * DAY));
    if (set.get<int>("week") != week) {
        // the rewards are paid at the next login, whose answer contains all possessions
        Value uncollected = set["uncollected"].get<Value>(Value::list());
        // The old missions must be examined before the new set replaces them below. Ids still
        // waiting from earlier weeks stay in the list.
        for (const auto& [id, mission] : set["missions"].entries()) {
            const WeeklyQuest old(_rules, toInt32(id), mission.get<double>("progress"));
            if (old.aimValue() > 0 && old.hasCompleted() && !mission.get<bool>("collected"))
                uncollected.push(old.id());
        }
        set.set("uncollected", uncollected);
        Value missions = Value::object();
        const Value table = _rules.getData("weekly_quest");
        for (const auto& [id, row] : table.entries())
            missions.set(id, Value::object({{"progress", 0}, {"collected", false}}));
        set.set("week", week);
        set.set("missions", missions);
    }
    return set;
}

Value Player::dailyMissions() {
    Value set = today("daily");
    // today() has emptied the part if the day changed, so a missing field means that the day's set
    // is yet to be made.
    if (!set.has("missions")) {
        // every mission starts at level 1
        Value missions = Value::object();
        const Value table = _rules.getData("daily_quest");
        // The hundreds of the row id are the level: 103 is taken, 203 is not.
        for (const auto& [id, row] : table.entries())
            if (row.get<int>("id") / 100 == 1)
                missions.set(id, Value::object({{"progress", 0}, {"day", day()}}));
        set.set("missions", missions);
    }
    return set;
}

void Player::countMissions(const Play& play) {
    // Fetching both sets first renews them if a day or week has passed, so that play counts toward
    // the current ones. `play` must not call countMissions() itself: the progress stored by the
    // inner call would be overwritten below.
    Value weeklySet = weeklyMissions(), dailySet = dailyMissions();
    WeeklyQuests weekly;
    DailyQuests daily;
    for (const auto& [id, mission] : weeklySet["missions"].entries())
        weekly[toInt32(id)] = make<WeeklyQuest>(_rules, toInt32(id), mission.get<double>("progress"),
                                                mission.get<bool>("collected"));
    for (const auto& [id, mission] : dailySet["missions"].entries())
        daily[toInt32(id)] =
            make<DailyQuest>(_rules, toInt32(id), mission.get<double>("progress"), mission.get<int>("day"));

    MissionRules rules(weekly, daily);
    // Called while `play` runs. It touches the mail, not the mission sets being counted.
    rules.onDailyFinished = [this](DailyQuest& mission) {
        // the player redeems the lottery ticket in the mail
        if (mission.aimId() == GameQuest::DAILY_QUEST_COMPLETE)
            addMail(mission.mailId(),
                    Value::list({LetterKind::TICKET, mission.reward_ticketId(), mission.id()}));
    };
    play(rules);

    Value missions = Value::object();
    for (const auto& [id, mission] : weekly)
        missions.set(std::to_string(id),
                     Value::object({{"progress", mission->progress}, {"collected", mission->hasCollected}}));
    weeklySet.set("missions", missions);
    // A fresh object drops the row ids under which missions were loaded, in case they have moved
    // on to others.
    missions = Value::object();
    // a mission at a higher level has another row id
    for (const auto& [id, mission] : daily)
        missions.set(std::to_string(mission->id()),
                     Value::object({{"progress", mission->progress}, {"day", mission->day}}));
    dailySet.set("missions", missions);
}

// --- data for the client

Player::DailyBonus Player::dailyBonus() {
    const Value calendar = part("calendar");
    const int last = calendar.get<int>("last", -1), offered = calendar.get<int>("offered", -1);
    // With last 9, offered 10 and today 11, the bonus counts for day 10 and the series goes on.
    // Had it not been offered on day 10, it would count for day 11, and the gap would reset the
    // run to 0.
    const int day = offered > last ? offered : this->day();
    return {.day = day, .run = last < day - 1 ? 0 : calendar.get<int>("run") % 7, .isDue = last < day};
}

/// Gives lucky spins to a player who returns on another day. They are played at the next machine, before free
/// spins that wait there, so they are not given while any free spins wait.
void Player::giveLuckySpins() {
    constexpr int SPINS = 3;
    Value given = today("luckySpins");
    // "count" marks the day's spins as given. The day of registration brings none.
    if (given.has("count") || record.get<int>("since", day()) >= day()) return;
    const Value machines = part("machines");
    for (const auto& [id, state] : machines.entries())
        if (isUnfinished(std::stoi(id))) return;
    // Set only after the check of the machines, so a player who finishes the waiting spins can
    // still get these later the same day.
    given.set("count", SPINS);
    // Spins left from an earlier day are not topped up, so they don't accumulate.
    if (record["lucky"].empty())
        record.set("lucky", Value::list(std::vector<Value>(SPINS, Base::PROMOTE_LUCKY_BET)));
}

Value Player::userData() {
    constexpr int TRIAL_EVENT = 1;
    // Must come before the data is assembled, which includes the lucky spins.
    giveLuckySpins();
    const DailyBonus bonus = dailyBonus();
    // If the last session ended in a bonus game or in free spins, the player returns to that machine, provided
    // that the content still has it.
    const int left = part("visit").get<int>("slot");
    // Reports the machine to return to only if both hold; otherwise "enterSlot" is 0.
    const bool goesOn = isUnfinished(left) && _rules.slots().hasSlotById(left);

    Value data = Value::object({
        {"name", record["name"]},
        {"icon", record["icon"]},
        {"coin", coins()},
        {"exp", record["exp"]},
        {"level", level()},
        {"vp", record["vp"]},
        {"lucky", record["lucky"].get<Value>(Value::list())},
        {"items", part("items")},
        {"jp_symbols", part("jp_symbols")},
        {"mail", toJson(part("mail"))},
        {"weeklyQuest", weeklyMissions()["missions"]},
        {"weeklyQuestTime", secondsOfWeek()},
        {"dailyQuest", dailyMissions()["missions"]},
        {"dailyQuestTime", secondsOfDay()},
        {"bonus_time", std::max(0.0, std::ceil(record.get<double>("hourly") - now))},
        {"day_bonus", bonus.isDue ? 1 : 0},
        {"day", bonus.run},
        {"daily_premium_count", record.get<int>("premiumDays")},
        {"daily_premium_level", record.get<double>("premiumLevel")},
        {"buy_rotary_table", record.get<int>("wheelSpins")},
        {"trial", trialSeconds()},
        {"activityId", trialSeconds() > 0 ? TRIAL_EVENT : 0},
        {"enterSlot", goesOn ? left : 0},
        {"firstSlot", 105},
        {"retention", day() - record.get<int>("since", day())},
    });
    // Merged from the same method that answers the daily missions command, so both replies agree.
    const Value daily = ofToday();
    for (const auto& [name, value] : daily.entries()) data.set(name, value);
    return data;
}

Value Player::ofToday() {
    // `this->` is needed because the local variable hides the method of the same name, also in its
    // own initializer.
    const int offer = this->offer();
    const std::string deal = this->deal();
    // "onsale" is the time until midnight if there is an offer or a deal, and 0 if there is
    // neither.
    return Value::object({{"offer", offer},
                          {"deal", deal},
                          {"onsale", offer < 0 && deal.empty() ? 0 : secondsOfDay()},
                          {"daily_rotary_table", wheelTurns()},
                          {"adreward", ADVERTS - today("adverts").get<int>("seen")},
                          {"mailto", toJson(today("gifted")["friends"].get<Value>(Value::list()))}});
}

int Player::offer() {
    constexpr int OFFERS = 5;
    // The offers rotate by day number: day 20,003 gives 3. The result is -1 for beginners, after a
    // purchase today, or if the store lacks the product.
    const int offer = day() % OFFERS;
    if (isBeginner() || today("offer").get<bool>("bought")) return -1;
    return StoreSetting::getByIndex(_rules, StoreSetting::OFFER + 1 + offer).isExists() ? offer : -1;
}

std::string Player::deal() {
    constexpr const char* DEAL = "deal";
    // The deal has its own flag beside "bought", so using one leaves the other available.
    const bool isOver = isBeginner() || today("offer").get<bool>("dealt");
    return isOver || !StoreSetting::getById(_rules, DEAL).isExists() ? "" : DEAL;
}

}
