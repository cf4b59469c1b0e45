// Quests of quest machines, collections, and missions of the day and of the week.
#include "server/Quests.h"

#include "base/Json.h"
#include "datas/PayTableData.h"
#include "datas/QuestData.h"
#include "datas/SpinResult.h"
#include "definition/GameQuest.h"
#include "definition/LetterKind.h"
#include "server/Casino.h"
#include "utils/NumberUtil.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server {

namespace {

enum QuestError {
    NOT_ENOUGH_SYMBOLS = 27001,
    NOTHING_TO_CONSUME = 17001,
    NO_REWARD = 204001,
    MISSION_NOT_FINISHED = 35001
};

/// The goal of a quest for coins: the cost of `spins` spins at the player's highest bet, as a round number. A
/// fixed goal would be too easy at high bets.
double coinsToWin(Player& player, SlotSetting& machine, double spins) {
    const double coins = std::max(spins * player.maximumQuestBet() * machine.lines(), 1.0);
    const double unit = std::pow(10, std::floor(std::log10(coins)) - 1);
    return std::round(coins / unit) * unit;
}

/// The first part of a quest's reward, for a player who reaches this step of the chain for the first time.
/// Later rewards come from the bets only.
double firstStake(Player& player, SlotSetting& machine, int index) {
    constexpr double SPINS = 0.4; // spins at the highest bet
    const bool isFirst = index <= int(machine.quest().size());
    return isFirst ? std::floor(SPINS * player.maximumQuestBet() * machine.lines()) : 0;
}

/// Creates quest `index` of the machine's chain, from 1. The chain can define it as {"type", "complete",
/// "item"}; for a quest for coins "spins" replaces "complete".
Value newQuest(Player& player, SlotSetting& machine, int index) {
    const Value chain = machine.quest();
    const Value& wanted = chain[chain.empty() ? 0 : size_t(index - 1) % chain.size()];
    const double complete = wanted.has("spins") ? coinsToWin(player, machine, wanted["spins"].number())
                                                : wanted.get<double>("complete", 20.0 + 10 * index);
    return Value::object({{"type", wanted.get<int>("type", QuestData::SPINS)},
                          {"index", index},
                          {"current", 0},
                          {"complete", complete},
                          {"item", wanted.get<int>("item", 1)},
                          {"bet", firstStake(player, machine, index)},
                          {"multiply", 0}});
}

/// Draws the factor of a quest's reward: usually 5 or 10, on average 9, rarely more.
int drawMultiply(Random& random) {
    constexpr int MULTIPLY[] = {3, 5, 10, 25, 50, 100, 1000};
    constexpr double WEIGHTS[] = {250, 350, 300, 80, 15, 4, 0.5};
    return MULTIPLY[NumberUtil::getRandIndexByWeight(std::span(WEIGHTS), random)];
}

double progress(const Value& quest, const Round& round) {
    switch (quest.get<int>("type")) {
    case QuestData::SPINS_AT_MAXIMUM: return round.isMaximum ? 1 : 0;
    case QuestData::WIN_COINS: return round.result.win();
    case QuestData::COLLECT_SYMBOL:
        return double(std::ranges::count(round.result.reels(), quest.get<int>("item")));
    default: return 1;
    }
}

double drawTicket(Casino& casino, int ticket) {
    const Value prizes = casino.rules.getDataRow("lottery_ticket", std::to_string(ticket))["reward"];
    return prizes[casino.random.index(prizes.size())].number();
}

/// Credits a mission's reward. The client credits the same by itself.
void pay(Player& player, const WeeklyQuest::Reward& reward) {
    player.addCoins(reward.coins);
    if (reward.exp > 0) player.addExperience(reward.exp);
    player.addVipPoints(reward.vipPoints);
    player.record.set("wheelSpins", player.record.get<int>("wheelSpins") + reward.wheelSpins);
}

}

Value questOf(Player& player, SlotSetting& machine, Value state) {
    if (!state["quest"].isObject()) state.set("quest", newQuest(player, machine, 1));
    return state["quest"];
}

Value countForQuest(const Call& call, SlotSetting& machine, Value state, const Round& round) {
    constexpr double SHARE = 0.01;
    Value quest = questOf(call.player, machine, state);
    if (quest.get<int>("multiply") > 0) {
        // the quest is complete and the client knows it, but the reward is not collected yet
        Value told = quest.clone();
        told.set("multiply", 0);
        return told;
    }
    const double complete = quest.get<double>("complete");
    quest.set("current", std::min(quest.get<double>("current") + progress(quest, round), complete));
    quest.set("bet", quest.get<double>("bet") + std::floor(round.bet * SHARE));
    if (quest.get<double>("current") >= complete) quest.set("multiply", drawMultiply(call.casino.random));
    return quest.clone();
}

void countBonusForQuest(Value state, double win) {
    Value quest = state["quest"];
    if (!quest.isObject() || quest.get<int>("type") != QuestData::WIN_COINS) return;
    quest.set("current", std::min(quest.get<double>("current") + win, quest.get<double>("complete")));
}

void collectSymbols(const Call& call, SlotSetting& machine, const SpinResult& result) {
    const int symbol = machine.payTable().questId();
    if (symbol == 0) return;
    Value symbols = call.player.part("jp_symbols");
    const std::string key = std::to_string(machine.id());
    for (const auto& win : result.bingos())
        if (win->winId == symbol) symbols.set(key, symbols.get<int>(key) + win->count());
}

void payOldMissions(const Call& call) {
    Player& player = call.player;
    Value set = player.weeklyMissions();
    const Value uncollected = set["uncollected"];
    set.remove("uncollected");
    for (const Value& id : uncollected.items()) {
        const WeeklyQuest mission(call.casino.rules, id.integer());
        WeeklyQuest::Reward reward = mission.reward(player.level());
        const double coins = reward.coins + drawTicket(call.casino, mission.reward_ticketId());
        player.addMail(Value::list(
            {LetterKind::MESSAGE, "You completed a mission last week. Here's your reward!", coins}));
        reward.coins = 0;
        pay(player, reward);
    }
}

namespace commands {

Value collectQuest(const Call& call) {
    Player& player = call.player;
    const int id = player.part("visit").get<int>("slot");
    Value quest = player.machine(id)["quest"];
    const double reward = quest.get<double>("bet") * quest.get<int>("multiply");
    if (quest.get<int>("multiply") <= 0) throw Refusal{NO_REWARD};
    SlotSetting machine(call.casino.rules, id);
    player.addCoins(reward);
    player.countMissions([reward](MissionRules& missions) { missions.advance(GameQuest::WIN_COIN, reward); });
    call.casino.announceWin(player, " just completed a quest and won " + NumberUtil::toCurrency(reward));

    // index `last` starts the chain again, with all its steps marked as done
    const int last = int(machine.quest().size()) + 1;
    player.machine(id).set("quest", newQuest(player, machine, std::min(quest.get<int>("index") + 1, last)));
    return player.machine(id)["quest"];
}

Value exchangeSymbols(const Call& call) {
    Player& player = call.player;
    const int id = call.data.get<int>("slotId"), item = call.data.get<int>("jpId");
    if (!call.casino.rules.slots().hasSlotById(id)) throw Refusal{NOT_ENOUGH_SYMBOLS};
    SlotSetting machine(call.casino.rules, id);
    const Value items = machine.jp_items(), prices = machine.jp_count();
    const auto found = std::ranges::find(items.items(), Value(item));
    const Value& price = prices[size_t(found - items.items().begin())];
    Value symbols = player.part("jp_symbols");
    const std::string key = std::to_string(id);
    if (!price.isNumber() || symbols.get<double>(key) < price.number()) throw Refusal{NOT_ENOUGH_SYMBOLS};
    symbols.set(key, symbols.get<double>(key) - price.number());
    player.addJackpotItem(item, 1);
    return Value::object();
}

/// Exchanges the machine's next collection item for its reward. The last item completes the collection,
/// which then starts again.
Value consumeItem(const Call& call) {
    const int id = call.data.get<int>("slotId");
    if (!call.casino.rules.slots().hasSlotById(id)) throw Refusal{NOTHING_TO_CONSUME};
    SlotSetting machine(call.casino.rules, id);
    const Value order = machine.jp_items(), held = call.player.part("items");
    size_t consumed = 0;
    Value next;
    for (const Value& item : order.items()) {
        const Value record = held[std::to_string(item.integer())];
        if (!record.has("consumable")) continue;
        if (record.get<int>("consumable") == 0)
            ++consumed;
        else if (next.isNone())
            next = record;
    }
    if (next.isNone()) throw Refusal{NOTHING_TO_CONSUME};
    const double reward =
        call.casino.rules.getDataRow("jackpot_item", std::to_string(order[consumed].integer()))
            .get<double>("reward");
    next.set("consumable", 0);
    if (consumed + 1 == order.size())
        for (const Value& item : order.items())
            Value(held[std::to_string(item.integer())]).remove("consumable");
    call.player.addCoins(reward);
    return Value::object({{"reward", reward}});
}

// --- missions

Value weeklyMissions(const Call& call) {
    Player& player = call.player;
    Value missions = player.weeklyMissions()["missions"];
    if (const int aim = call.data.get<int>("aimId")) {
        // the client reports invitations; all other goals are counted by the server
        const double amount = std::clamp(call.data.get<double>("update"), 0.0, 100.0);
        if (aim == GameQuest::SEND_INVITATION)
            player.countMissions([&](MissionRules& rules) { rules.advance(aim, amount); });
        return Value::object();
    }
    const int id = call.data.get<int>("questId");
    if (id == 0) return Value::object({{"weeklyQuest", missions}, {"weeklyQuestTime", player.secondsOfWeek()}});

    Value progress = missions[std::to_string(id)];
    if (!progress.isObject()) throw Refusal{MISSION_NOT_FINISHED};
    const WeeklyQuest mission(call.casino.rules, id, progress.get<double>("progress"));
    if (!mission.hasCompleted() || progress.get<bool>("collected")) throw Refusal{MISSION_NOT_FINISHED};
    progress.set("collected", true);
    // the reward depends on the level, and the client may still show the previous one, so the answer names it
    const int level = player.level();
    pay(player, mission.reward(level));
    const double ticket = drawTicket(call.casino, mission.reward_ticketId());
    player.addCoins(ticket);
    return Value::object({{"questId", id}, {"ticketReward", ticket}, {"level", level}});
}

Value dailyMissions(const Call& call) {
    Value reply = call.player.ofToday();
    reply.set("dailyQuest", call.player.dailyMissions()["missions"]);
    reply.set("dailyQuestTime", call.player.secondsOfDay());
    return reply;
}

/// Growth of the three jackpots of the daily tickets since their last win.
Value dailyJackpots(const Call& call) {
    const double hours = std::fmod(call.player.now, DAY) / 3600;
    Value list = Value::list();
    for (double step : {10'000.0, 100'000.0, 300'000.0}) list.push(std::floor(step * hours));
    return Value::object({{"dailyQuestJackpot", list}});
}

}
}
