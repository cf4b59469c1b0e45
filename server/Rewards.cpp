// Rewards and sales: mail, daily and hourly bonus, wheel of fortune, adverts, store.
#include "base/Json.h"
#include "base/Loose.h"
#include "datas/ItemPack.h"
#include "definition/GameQuest.h"
#include "definition/LetterKind.h"
#include "server/Casino.h"
#include "server/Secrets.h"
#include "server/Standings.h"
#include "utils/NumberUtil.h"

#include <cmath>

namespace dunmire::server::commands {

namespace {

enum RewardError { NOT_DUE = 20001, NO_SPIN = 25001, NO_ADVERT = 38001 };

/// Draws a position of the list; larger prizes are rarer.
size_t drawPrize(const Value& prizes, Random& random) {
    std::vector<double> weights;
    for (const Value& prize : prizes.items()) weights.push_back(1 / std::max(prize.number(), 1.0));
    return NumberUtil::getRandIndexByWeight(std::span<const double>(weights), random);
}

double coinsOf(const Value& letter, const VipData& vip) {
    switch (letter[0].integer()) {
    case LetterKind::NOTICE: return 0;
    case LetterKind::FRIENDS_GIFT: return vip.giftOf(letter[2].number());
    case LetterKind::TOURNAMENT_PRIZE: return letter[4].number();
    default: return letter[2].number();
    }
}

/// Draws the prize of a lottery ticket. The table's last prize is the start value of the ticket's jackpot.
Value redeemTicket(const Call& call, int ticket) {
    constexpr int FIRST = 21;
    const Value prizes = call.casino.rules.getDataRow("lottery_ticket", std::to_string(ticket))["reward"];
    const double risen = dailyJackpots(call)["dailyQuestJackpot"][ticket - FIRST].number();
    const size_t drawn = drawPrize(prizes, call.casino.random);
    const double prize = prizes[drawn].number() + (drawn + 1 == prizes.size() ? risen : 0);
    call.player.addCoins(prize);
    return Value::object({{"ticketReward", prize}, {"jp", risen}});
}

}

/// Without ids: returns all letters. With ids: opens these letters and removes them.
Value mail(const Call& call) {
    if (!call.data.isList()) payStandings(call); // prizes come by letter
    Value letters = call.player.part("mail"), answer = Value::list();
    if (!call.data.isList()) return letters;
    for (const Value& id : call.data.items()) {
        const auto letter = parseJson(letters[id.text()].text());
        if (!letter || !letters.remove(id.text())) continue; // the letter was opened before
        if ((*letter)[0] == Value(LetterKind::TICKET))
            answer.push(redeemTicket(call, toInt32((*letter)[1])));
        else
            call.player.addCoins(coinsOf(*letter, call.player.vip()));
    }
    return answer;
}

Value systemReward(const Call& call) {
    enum Kind { HOURLY = 2, DAILY = 8 };
    Player& player = call.player;
    const VipData vip = player.vip();
    double reward = 0;
    int mission = 0, seconds = 0;
    switch (call.data.integer()) {
    case HOURLY: {
        constexpr int HOUR = 3600;
        // tolerance in seconds, because the client has a countdown of its own
        constexpr double CLOCKS_DIFFER = 5;
        if (player.record.get<double>("hourly") > player.now + CLOCKS_DIFFER) throw Refusal{NOT_DUE};
        reward = std::floor(vip.specialBonus() * player.maximumBet());
        seconds = vip.specialBonusTime() > 0 ? vip.specialBonusTime() : HOUR;
        player.record.set("hourly", player.now + seconds);
        mission = GameQuest::COLLECT_SPECIAL_BONUS;
        break;
    }
    case DAILY: {
        const auto [day, run, isDue] = player.dailyBonus();
        if (!isDue) throw Refusal{NOT_DUE};
        reward = vip.dailyBonusOf(toInt32(call.casino.rules.getDataRow("daily", std::to_string(run))["value"]));
        if (const int days = player.record.get<int>("premiumDays"); days > 0) {
            constexpr double MILLION = 1e6;
            reward +=
                std::floor(player.storeCoins(player.record.get<double>("premiumLevel")) / MILLION) * MILLION;
            player.record.set("premiumDays", days - 1);
        }
        player.record.set("calendar", Value::object({{"last", day}, {"run", run + 1}}));
        mission = GameQuest::COLLECT_DAILY_BONUS;
        break;
    }
    default: break; // the game has no such offers
    }
    player.addCoins(reward);
    if (mission) player.countMissions([mission](MissionRules& rules) { rules.advance(mission, 1); });
    return Value::object({{"reward", reward}, {"time", seconds}});
}

/// Spins the wheel. The answer is the number of the bonus at which it stops, from 0.
Value turnWheel(const Call& call) {
    Player& player = call.player;
    const bool isBought = call.data.text() == "buy";
    const Value wheel = call.casino.rules.getDataRow("rotary_table", isBought ? "0" : "1");
    if (isBought) {
        const int spins = player.record.get<int>("wheelSpins");
        if (spins == 0) throw Refusal{NO_SPIN};
        player.record.set("wheelSpins", spins - 1);
    } else {
        if (player.wheelTurns() == 0) throw Refusal{NO_SPIN};
        player.today("wheel").set("turned", true);
    }

    // numbers[position] is a bonus, from 1; the first position pays the sum of all others
    const Value numbers = wheel["index"], bonuses = wheel["bonus"];
    auto bonusAt = [&](size_t position) {
        return std::floor(bonuses[numbers[position].integer() - 1].number());
    };
    Value prizes = Value::list({0});
    double all = 0;
    for (size_t position = 1; position < numbers.size(); ++position) {
        prizes.push(bonusAt(position));
        all += bonusAt(position);
    }
    prizes.set(0, all);
    const size_t position = drawPrize(prizes, call.casino.random);
    player.addCoins(prizes[position].number());
    return std::max(numbers[position].integer() - 1, 0);
}

Value watchAdvert(const Call& call) {
    Value seen = call.player.today("adverts");
    const int count = seen.get<int>("seen") + 1;
    if (count > Player::ADVERTS) throw Refusal{NO_ADVERT};
    seen.set("seen", count);
    const double reward = call.player.vip().videoReward(call.player.maximumBet());
    call.player.addCoins(reward);
    return Value::object({{"reward", reward}, {"count", Player::ADVERTS - count}});
}

// --- the store

namespace {

enum PurchaseError {
    INVALID_RECEIPT = 900001,
    CANCELED = 900002,
    REFUNDED = 900003,
    UNKNOWN_STATE = 900004,
    FULFILLED = 900005,
    NO_SUCH_PRODUCT = 900006
};

/// Marks the day's offer or deal as sold, because each is sold once.
void endOffers(Player& player, GameServices& rules, const StoreSetting& bought) {
    Value today = player.today("offer");
    if (bought.type() == StoreSetting::TYPE_PACK) today.set("bought", true);
    const StoreSetting deal = StoreSetting::getById(rules, player.deal());
    for (const auto& [button, product] : deal.getPackage().entries())
        if (product.text() == bought.id()) today.set("dealt", true);
}

}

/// Hands a product over to its buyer.
double deliver(Player& player, GameServices& rules, const StoreSetting& product) {
    const ItemPack pack(rules, product, [&](double units) { return player.storeCoins(units); });
    endOffers(player, rules, product);
    if (product.type() == StoreSetting::TYPE_PREMIUM_DAILY) {
        constexpr int DAYS = 30;
        player.record.set("premiumDays", player.record.get<int>("premiumDays") + DAYS);
        player.record.set("premiumLevel", product.value());
    }

    player.addCoins(pack.coins);
    player.record.set("wheelSpins", player.record.get<int>("wheelSpins") + pack.rotary);
    player.addVipPoints(pack.vp_points);
    for (int item : pack.jp_items) player.addJackpotItem(item, 1);
    player.countMissions([](MissionRules& rules) { rules.advance(GameQuest::PURCHASE_COUNT, 1); });
    return pack.coins;
}

/// Credits a purchase to the player whom the store's message names: it may have been paid after another player
/// has signed in on the device. No real store can confirm a receipt here, so the server only checks that it is
/// complete and new.
Value purchase(const Call& call) {
    GameServices& rules = call.casino.rules;
    const StoreSetting product = StoreSetting::getById(rules, call.data["productId"].text());
    if (!product.isExists()) throw Refusal{NO_SUCH_PRODUCT};
    const auto receipt = parseJson(call.data["signedData"].text());
    if (!receipt || call.data["signature"].text().empty() ||
        (*receipt)["productId"] != call.data["productId"] || (*receipt)["purchaseToken"].text().empty())
        throw Refusal{INVALID_RECEIPT};
    // purchases of earlier versions name no buyer
    std::string uid = (*receipt)["obfuscatedAccountId"].text();
    if (call.casino.record(uid).isNone()) uid = call.player.uid;
    Value answer = Value::object({{"uid", uid}});
    if (const int state = receipt->get<int>("purchaseState"))
        throw Refusal{state == 1 ? CANCELED : state == 2 ? REFUNDED : UNKNOWN_STATE, answer};
    const std::string order = fingerprint((*receipt)["purchaseToken"].text());
    if (!call.casino.database.get("order", order).isNone()) throw Refusal{FULFILLED, answer};
    call.casino.database.put("order", order, Value::object({{"uid", uid}, {"at", call.player.now}}));
    call.casino.change(call.player, uid,
                       [&](Player& buyer) { answer.set("coins", deliver(buyer, rules, product)); });
    return answer;
}

}
