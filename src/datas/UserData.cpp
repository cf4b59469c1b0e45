/*
 * Holds the player's record on the client and announces changes to it as events. initialize()
 * loads a whole reply and starts a timer, whose tick() then lowers the countdowns; purchases,
 * mails and quests change single parts later. The VIP level ties several parts together: it sets
 * the store's coins and the value of friends' gifts. Ids in _openedMail outlive a reload of the
 * record, so that mails and tickets already used do not come back until beginSession() clears
 * them.
 */
#include "datas/UserData.h"

#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/ItemPack.h"
#include "datas/LevelSetting.h"
#include "datas/SlotSetting.h"
#include "definition/LetterKind.h"
#include "definition/MailType.h"
#include "events/UserDataEvent.h"
#include "utils/NumberUtil.h"

namespace dunmire {

UserData::UserData(GameServices& services) : _services(services), _alive(services.scheduler()) {}

// initialize() leaves these values alone, because it can run again within a session. Without this
// reset, the ids of opened mails would hide mails of the next player.
void UserData::beginSession() {
    _isFirstLogin = true;
    friendList = Value::list();
    _quest.clear();
    _completedQuest.clear();
    unfinishedSlots.clear();
    _openedMail.clear();
}

/// Reads a number that the server may send as text. The fallback replaces a missing value.
static double real(const Value& value, double fallback) {
    // NaN stands for "no number" here, so a value whose conversion gives NaN gets the fallback as
    // well.
    double number = value.isNone() ? NAN : toNumber(value);
    return std::isnan(number) ? fallback : number;
}

static Value objectOrEmpty(const Value& value) { return value.isObject() ? value : Value::object(); }

/// Reads a part of the record that is JSON text inside JSON. A damaged part counts as missing, so that the
/// player can still sign in.
static Value parsePart(const Value& reply, const char* key) {
    // A part that has arrived as plain JSON rather than as text is returned unchanged.
    const Value& part = reply[key];
    if (!part.isText() || part.text().empty()) return part;
    auto parsed = parseJson(part.text());
    if (parsed) return *parsed;
    logWarning(fmt::format("user data: \"{}\" is skipped: {}", key, parsed.error()));
    return {};
}

void UserData::initialize(const Value& reply) {
    auto integer = [&reply](const char* key) { return toInt32(reply[key]); };
    _mail.clear();
    // Must be emptied before the mail is read below, because processSystemMail() puts the tickets
    // back in.
    _jackpotTicket = Value::object();
    resetWeeklyQuest(reply["weeklyQuest"], integer("weeklyQuestTime"));
    resetDailyQuest(reply["dailyQuest"], integer("dailyQuestTime"));

    dailyPremiumCount = integer("daily_premium_count");
    dailyPremiumValue = real(reply["daily_premium_level"], 0);
    firstSlot = integer("firstSlot") == 0 ? 105 : integer("firstSlot");
    music = integer("music");
    setActivityId(integer("activityId"));

    enterSlot = integer("enterSlot");
    extra = integer("extra");
    lucky.clear();
    for (const Value& bet : reply["lucky"].items()) lucky.push_back(real(bet, 0));
    promote = integer("promote");
    _jpItems = objectOrEmpty(reply["items"]);
    dailyBonus = integer("day_bonus");
    level_time = integer("level_time");
    day_sp = integer("day_sp");
    day = integer("day");
    _buyRotaryTable = integer("buy_rotary_table");
    beginDay(reply);
    // Must come before the mail is read below, because processSystemMail() computes gifts with the
    // VIP level.
    setVipPoints(integer("vp"));
    // The points just read are the server's total, so purchases announced earlier must not be
    // added to them again.
    _expectedVipPoints = 0;

    coin = real(reply["coin"], 0);
    _exp = real(reply["exp"], 0);
    newbie = integer("newbie");
    // A missing time becomes NaN, which countDown() leaves alone; 0 would mean that the time is
    // over.
    setBonusTime(real(reply["bonus_time"], NAN));

    trial = real(reply["trial"], 0);
    // Assigned directly instead of through setExp(), so that loading a record announces no
    // level-up.
    level = integer("level");
    _jpSymbols = objectOrEmpty(reply["jp_symbols"]);
    if (!reply["mail"].isNone()) addMail(processSystemMail(parsePart(reply, "mail")));
    icon = reply["icon"].text();
    name = reply["name"].text();

    _alive.end();
    // The times in the reply count from now. With the old value, the first tick would also
    // subtract the time that passed before the reply.
    _ticked = _services.milliseconds();
    _alive.every(1, [this] { tick(); });
}

void UserData::beginDay(const Value& reply) {
    offer = toInt32(reply["offer"]);
    deal = reply["deal"].text();
    setOnsaleTime(real(reply["onsale"], NAN));
    adreward = toInt32(reply["adreward"]);
    _recipients = parsePart(reply, "mailto");
    // addRecipients() appends to this value, so it must be a list even if the part is missing or
    // damaged.
    if (!_recipients.isList()) _recipients = Value::list();
    setDailyRotaryTable(toInt32(reply["daily_rotary_table"]));
}

// --- coins and prices

void UserData::addToCoin(double amount, double time) {
    // There is no lower limit: a bet larger than the balance makes it negative. The event carries
    // the new balance, not the difference.
    coin += amount;
    dispatch(UserDataEvent::UPDATE_COIN, Value::object({{"value", coin}, {"time", time}}));
}

double UserData::getCoinBase() const {
    // Levels below 30 count as 30, so a beginner's prices do not start from a tiny bet. A maxbet
    // of 5,000 gives a base of 100,000.
    return double(LevelSetting(_services, std::max(level, 30)).maxbet()) * 20;
}

double UserData::getStoreCoin(double units) const {
    // Points of packs not yet collected count already: with 900 points and 200 expected, the level
    // for 1,100 points applies. Otherwise the shown coins would differ from what the server
    // computes.
    const int vip = _expectedVipPoints > 0 ? vipData().getVipLevel(_vipPoints + _expectedVipPoints) : _vip;
    return VipData(_services, vip).storeCoinsOf(units * getCoinBase());
}

double UserData::dailyPremium() const {
    constexpr double MILLION = 1e6;
    // Rounds down: 12,700,000 becomes 12,000,000, and less than one million becomes 0.
    return std::floor(getStoreCoin(dailyPremiumValue) / MILLION) * MILLION;
}

// Several packs may be pending at once, so their points add up until addItemPack() takes them off
// one by one.
void UserData::expectItemPack(const ItemPack& pack) { _expectedVipPoints += pack.vp_points; }

void UserData::addItemPack(const ItemPack& pack, double delay) {
    // Taken off before addVipPoints() below, or listeners that ask for a price during its events
    // would count the points twice. The limit 0 covers packs that were never announced.
    _expectedVipPoints = std::max(0, _expectedVipPoints - pack.vp_points);
    if (pack.coins > 0) addToCoin(pack.coins, delay);
    if (pack.rotary > 0) setBuyRotaryTable(_buyRotaryTable + pack.rotary);
    if (pack.vp_points > 0) addVipPoints(pack.vp_points);
    // The second argument must be above 0, since addJackpotItem() would otherwise not raise the
    // count.
    for (int item : pack.jp_items) addJackpotItem(item, 1);
}

// --- experience, level, VIP

void UserData::setExp(double value) {
    // UPDATE_EXP goes out before the level is computed, so its listeners still see the old level.
    // A large gain can skip levels; a single UPDATE_LEVEL then names both ends, such as origin 4
    // and current 6.
    _exp = value;
    dispatch(UserDataEvent::UPDATE_EXP, value);
    int origin = level;
    level = LevelSetting::reached(_services, level, _exp);
    if (level > origin)
        dispatch(UserDataEvent::UPDATE_LEVEL, Value::object({{"origin", origin}, {"current", level}}));
}

void UserData::setVipPoints(int points) {
    _vipPoints = points;
    _vip = vipData().getVipLevel(points);
    for (const auto& mail : _mail) {
        // A friend's gift is worth more or less with the VIP level, so its reward is computed anew
        // from the amount sent. Mails without such an amount have NaN there and keep their reward.
        if (!std::isnan(mail->sent)) mail->reward = vipData().giftOf(mail->sent);
    }
}

void UserData::addVipPoints(int points) {
    // Remembered first, because setVipPoints() overwrites the level. The events for points go out
    // on each call, those for the level and its screen only if it has changed.
    int before = _vip;
    setVipPoints(_vipPoints + points);
    dispatch(UserDataEvent::UPDATE_VIP_POINTS, _vipPoints);
    if (_vip == before) return;
    dispatch(UserDataEvent::UPDATE_VIP_LEVEL_UP, Value::list({before, _vip}));
    _services.showVipLevelUp(before, _vip);
}

// --- countdowns

void UserData::setBonusTime(double seconds) {
    _bonusTime = seconds;
    dispatch(UserDataEvent::BONUS_TIME_CHANGE, seconds);
}

void UserData::setOnsaleTime(double seconds) {
    _onsaleTime = seconds;
    dispatch(UserDataEvent::ONSALE_TIME_CHANGE, seconds);
}

void UserData::setActivityId(int id) {
    _activityId = id;
    dispatch(UserDataEvent::UPDATE_ACTIVITY_ID, id);
}

// Needs both the time left and the activity 1; once tick() has counted the trial down to 0, it is
// over.
bool UserData::isTrial() const { return truthy(trial) && _activityId == 1; }

// A template because the quest times are integers and the others are not. The condition is written
// so that NaN fails it too, hence a countdown that is not running or has ended sends no event.
// With 3 seconds left and 5 elapsed the result is 0, which is announced once.
template <typename T>
void UserData::countDown(T& seconds, int elapsed, const char* event) {
    if (!(seconds > 0)) return;
    seconds = std::max<T>(seconds - elapsed, 0);
    dispatch(event, seconds);
}

/// Runs every second, except while the game is in the background. The first tick after a pause counts the whole
/// pause.
void UserData::tick() {
    constexpr double EARLY = 250; // milliseconds that a tick may come before the second is over
    // A tick after 980 ms counts as (980 + 250) / 1000 = 1 second; one after 700 ms counts as 0
    // and waits for the next. A pause of 61,300 ms counts 61 seconds, and 300 ms remain.
    const int elapsed = int((_services.milliseconds() - _ticked + EARLY) / 1000);
    // after a pause several ticks can run in one frame; the first has counted the whole time
    if (elapsed <= 0) return;
    _ticked += elapsed * 1000; // the rest of a second counts with the next tick
    countDown(_onsaleTime, elapsed, UserDataEvent::ONSALE_TIME_CHANGE);
    countDown(_bonusTime, elapsed, UserDataEvent::BONUS_TIME_CHANGE);
    countDown(trial, elapsed, UserDataEvent::TRIAL_TIME_CHANGE);
    countDown(_weeklyQuestTime, elapsed, UserDataEvent::WEEKLY_QUEST_TIME);
    countDown(_dailyQuestTime, elapsed, UserDataEvent::DAILY_QUEST_TIME);
}

void UserData::setDailyRotaryTable(int spins) {
    // Free and bought spins share one event without a value, so listeners must read both counters
    // themselves.
    _dailyRotaryTable = spins;
    dispatch(UserDataEvent::UPDATE_ROTARY_TABLE);
}

void UserData::setBuyRotaryTable(int spins) {
    _buyRotaryTable = spins;
    dispatch(UserDataEvent::UPDATE_ROTARY_TABLE);
}

// --- jackpot items, symbols, tickets

bool UserData::hasJackpotItem(int id) const { return _jpItems[std::to_string(id)].has("consumable"); }

void UserData::addJackpotItem(int id, double jp) {
    std::string key = std::to_string(id);
    // With jp 0 the call ends after this step: the item is listed with the count 0, and no event
    // is sent.
    if (!_jpItems[key].isObject()) _jpItems.set(key, Value::object({{"count", 0}}));
    if (!(jp > 0)) return;
    Value item = _jpItems[key];
    item.set("count", toInt32(item["count"]) + 1);
    // The item keeps its highest jp: adding 3 to an item that has 5 leaves 5.
    item.set("jp", std::max(real(item["jp"], 0), jp));
    // hasJackpotItem() tests for this key, so an item counts as owned only once it is set. An
    // existing value is left as it is.
    if (!item.has("consumable")) item.set("consumable", 1);
    dispatch(UserDataEvent::UPDATE_ITEM);
}

void UserData::addJackpotSymbol(int slotId, int count) {
    std::string key = std::to_string(slotId);
    _jpSymbols.set(key, toInt32(_jpSymbols[key]) + count);
    dispatch(UserDataEvent::UPDATE_JACKPOT_SYMBOL);
}

/// Letters that were asked for before may still name it.
Value UserData::spendJackpotTicket(const std::string& id) {
    const Value ticket = _jackpotTicket[id];
    _jackpotTicket.remove(id);
    // Keeps processSystemMail() from storing the ticket again when such a letter arrives.
    _openedMail.insert(id);
    return ticket;
}

void UserData::returnJackpotTicket(const std::string& id, const Value& ticket) {
    // Undoes both steps of spendJackpotTicket(); if the id stayed in the set, later letters could
    // not bring the ticket.
    _openedMail.erase(id);
    _jackpotTicket.set(id, ticket);
}

std::string UserData::firstJackpotTicketId() const {
    // Ids are compared as text, so "10" comes before "9".
    std::string first;
    for (const auto& [id, ticket] : _jackpotTicket.entries())
        if (first.empty() || id < first) first = id;
    return first;
}

// --- mail

std::vector<Ref<MailData>> UserData::processSystemMail(const Value& mails) {
    auto combine = [this](int id, std::vector<Value> values) {
        return _services.getStringAndCombine(id, values);
    };
    auto money = [](const Value& value) { return NumberUtil::toCurrency(real(value, 0)); };

    std::vector<Ref<MailData>> result;
    // Each value is JSON text of a list: the kind of letter, then up to four fields. An entry that
    // is not text or cannot be parsed is skipped, and the others are still read.
    for (const auto& [id, text] : mails.entries()) {
        if (!text.isText()) continue;
        auto parsed = parseJson(text.text());
        if (!parsed) {
            logWarning(fmt::format("mail {} is skipped: {}", id, parsed.error()));
            continue;
        }
        const Value& entry = *parsed;
        // The meaning of the fields depends on the kind: the coins are in b for a ranking prize,
        // but in d for a tournament prize.
        const Value &a = entry[1], &b = entry[2], &c = entry[3], &d = entry[4];
        Mail mail{.mailId = id};
        switch (toInt32(entry[0])) {
        case LetterKind::FRIENDS_GIFT:
            mail.from = toText(c), mail.fromUID = toText(a), mail.msg = _services.getString(9);
            // The amount sent is kept beside the reward, because setVipPoints() needs it to
            // compute the reward again.
            mail.type = MailType::SENT_COINS, mail.sent = real(b, 0);
            mail.reward = vipData().giftOf(mail.sent);
            break;
        case LetterKind::NOTICE: mail.msg = _services.getString(toInt32(a)); break;
        case LetterKind::NOTICE_WITH_COINS:
            // A missing amount gives NaN, which keeps "no reward" distinct from a reward of 0.
            mail.msg = combine(toInt32(a), {b}), mail.reward = real(b, NAN);
            break;
        case LetterKind::MESSAGE: mail.msg = toText(a), mail.reward = real(b, NAN); break;
        case LetterKind::DAILY: {
            // The amount appears only in the text, computed with the present VIP level. A later
            // change of level does not alter it, unlike a friend's gift.
            double value = real(_services.getDataRow("daily", toText(a))["value"], 0);
            mail.msg = combine(109, {NumberUtil::toCurrency(value * vipData().dailyMail(), "")});
            break;
        }
        case LetterKind::TOURNAMENT_PRIZE:
            mail.msg = combine(107, {b, c, money(d)}), mail.reward = real(d, NAN);
            break;
        case LetterKind::RANKING_PRIZE:
            mail.msg = combine(108, {a, c, money(b)}), mail.reward = real(b, NAN);
            break;
        case LetterKind::INVITED:
        case LetterKind::WELCOME:
            mail.from = MailType::INVITE_REWARD, mail.fromUID = toText(a);
            mail.msg = _services.getString(toInt32(entry[0]) == LetterKind::INVITED ? 1500 : 1501),
            mail.reward = real(b, NAN);
            break;
        case LetterKind::PRESENT: mail.msg = combine(110, {a, money(b)}), mail.reward = real(b, NAN); break;
        case LetterKind::TICKET:
            // A ticket is kept in its own table and never becomes a mail, so the loop continues
            // without reaching the end of its body.
            if (!_openedMail.contains(id)) _jackpotTicket.set(id, entry);
            continue;
        // Letters of an unknown kind are dropped, so the mailbox does not show an empty message.
        default: continue;
        }
        result.push_back(make<MailData>(std::move(mail)));
    }
    return result;
}

void UserData::addMail(const std::vector<Ref<MailData>>& mails) {
    for (const auto& mail : mails) {
        // The mailbox grows during the loop, so a duplicate within the same batch is found too.
        bool known =
            std::ranges::any_of(_mail, [&](const auto& other) { return other->mailId == mail->mailId; });
        if (!known && !_openedMail.contains(mail->mailId)) _mail.push_back(mail);
    }
    // Sent even if no mail was new, so listeners must not take it as a sign of new mail.
    dispatch(UserDataEvent::UPDATE_MAIL, mailLength());
}

void UserData::deleteMail(int index) {
    if (index < 0 || index >= mailLength()) return;
    // Must happen before the erasure, which removes the mail that holds the id. The entry stops
    // addMail() from adding the mail again.
    _openedMail.insert(_mail[size_t(index)]->mailId);
    _mail.erase(_mail.begin() + index);
    dispatch(UserDataEvent::UPDATE_MAIL, mailLength());
}

void UserData::addRecipients(const Value& ids) {
    for (const Value& id : ids.items()) _recipients.push(id);
}

// --- missions

WeeklyQuests& UserData::resetWeeklyQuest(const Value& missions, int seconds) {
    // The missions are made anew, so one held from before this call no longer belongs to the list,
    // and numberOf() returns 0 for it.
    _weeklyQuest.clear();
    for (const auto& [key, mission] : missions.entries()) {
        // skip missions that the tables lack, because they could not be shown
        if (!_services.hasDataRow("weekly_quest", key)) continue;
        _weeklyQuest[toInt32(key)] = make<WeeklyQuest>(_services, toInt32(key), real(mission["progress"], 0),
                                                       truthy(mission["collected"]));
    }
    // Set before the event, so that listeners find the new missions and their time together.
    _weeklyQuestTime = seconds;
    dispatch(UserDataEvent::UPDATE_WEEKLY_QUEST);
    return _weeklyQuest;
}

DailyQuests& UserData::resetDailyQuest(const Value& missions, int seconds) {
    // Works like resetWeeklyQuest(), but a daily mission takes the column "day" where a weekly one
    // takes "collected".
    _dailyQuest.clear();
    for (const auto& [key, mission] : missions.entries()) {
        if (!_services.hasDataRow("daily_quest", key)) continue;
        _dailyQuest[toInt32(key)] =
            make<DailyQuest>(_services, toInt32(key), real(mission["progress"], 0), mission.get<int>("day"));
    }
    _dailyQuestTime = seconds;
    dispatch(UserDataEvent::UPDATE_DAILY_QUEST);
    return _dailyQuest;
}

std::vector<Ref<WeeklyQuest>> UserData::sortedWeeklyQuest() const {
    std::vector<Ref<WeeklyQuest>> sorted;
    for (const auto& [id, mission] : _weeklyQuest) sorted.push_back(mission);
    return sorted;
}

int UserData::numberOf(const WeeklyQuest& mission) const {
    const auto missions = sortedWeeklyQuest();
    // Compares addresses, not ids: a mission with the same id from an earlier reset does not
    // match.
    const auto place = std::ranges::find(missions, &mission, &Ref<WeeklyQuest>::get);
    return place == missions.end() ? 0 : int(place - missions.begin()) + 1;
}

std::vector<Ref<DailyQuest>> UserData::sortedDailyQuest() const {
    std::vector<Ref<DailyQuest>> sorted;
    for (const auto& [id, mission] : _dailyQuest) sorted.push_back(mission);
    // Only the last digit of the id decides: 13, 21, 32 become 21, 32, 13. Missions with the same
    // digit keep their former order.
    std::ranges::stable_sort(sorted, {}, [](const auto& mission) { return mission->id() % 10; });
    return sorted;
}

// --- quests of the quest machines

void UserData::setQuest(const Value& quests) {
    // Replaces the quests of the machines named and leaves those of other machines in place.
    for (const auto& [slotId, quest] : quests.entries()) _quest[toInt32(slotId)] = make<QuestData>(quest);
}

int UserData::questSlotId() const {
    SlotSetting* machine = _services.slotSetting();
    // 0 means that no machine is open. updateQuest() then ignores its data, since it could not
    // tell which machine it belongs to.
    return machine ? machine->id() : 0;
}

static QuestData* find(const std::map<int, Ref<QuestData>>& quests, int slotId) {
    auto found = quests.find(slotId);
    return found == quests.end() ? nullptr : found->second.get();
}

QuestData* UserData::slotQuest() const { return find(_quest, questSlotId()); }
QuestData* UserData::completedQuest() const { return find(_completedQuest, questSlotId()); }

void UserData::updateQuest(const Value& quest) {
    int slotId = questSlotId();
    if (slotId == 0) return;
    if (QuestData* present = slotQuest())
        present->_data = quest.isObject() ? quest : Value::object();
    else
        _quest[slotId] = make<QuestData>(quest);
    dispatch(UserDataEvent::QUEST_UPDATE);
    // A separate object, because the next update overwrites the data of the present quest while
    // completedQuest() must still return this one. A multiplier above 0 marks completion.
    // Listeners of QUEST_UPDATE run before it is stored and still see the former completed quest.
    auto completed = make<QuestData>(quest);
    if (completed->multiply() <= 0) return;
    _completedQuest[slotId] = completed;
    dispatch(UserDataEvent::QUEST_COMPLETE);
}

}
