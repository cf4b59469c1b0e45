// Relations between players: names and pictures, friends, gifts.
#include "definition/CommandId.h"
#include "definition/LetterKind.h"
#include "server/Casino.h"
#include "server/Quests.h"
#include "server/Secrets.h"
#include "server/Standings.h"

#include <algorithm>
#include <cmath>

namespace dunmire::server::commands {

namespace {

/// Gifts with a public token, from the fan page and from notifications.
struct HouseGift {
    int command;
    std::string_view token;
    double coins;
};
constexpr HouseGift HOUSE_GIFTS[] = {{CommandId::FAN_GIFT, "fan", 50'000},
                                     {CommandId::NOTIFICATION_GIFT, "notification", 20'000}};

/// Gives the gift once to each player. In the client, the first error means "already taken", the second
/// "expired".
Value redeemHouseGift(const Call& call, int command) {
    // The codes derive from the command's number: 22 would give 22001 and 22002, the pattern of
    // the codes in redeemShareGift().
    const int hasIt = command * 1000 + 1, isGone = command * 1000 + 2;
    for (const HouseGift& gift : HOUSE_GIFTS) {
        if (gift.command != command || gift.token != call.data.text()) continue;
        // The time is stored under the token, but only the token's presence counts, so the gift
        // stays taken however long ago that was.
        Value taken = call.player.part("gifts");
        if (taken.has(gift.token)) throw Refusal{hasIt};
        taken.set(gift.token, call.player.now);
        call.player.addCoins(gift.coins);
        return gift.coins;
    }
    throw Refusal{isGone};
}

/// Public data of a player: {"id", "name", "picture"}.
Value guest(Casino& casino, const std::string& uid) {
    // These defaults remain for an unknown uid, so the caller gets a person in any case.
    Value person = Value::object({{"id", uid}, {"name", "Guest"}, {"picture", ""}});
    if (const HouseGuest* known = houseGuest(uid)) {
        person.set("name", known->name);
        person.set("picture", known->picture());
    } else if (const Value record = casino.record(uid); !record.isNone()) {
        person.set("name", record["name"]);
        person.set("picture", record["icon"]);
    }
    return person;
}

Value friendsOf(Casino& casino, Player& player) {
    // Only a missing list is filled with invented players. A player who has removed everyone keeps
    // the empty list and doesn't get them back. The names and pictures are copies from this
    // moment.
    if (!player.record["friends"].isList()) {
        Value friends = Value::list();
        for (const char* uid : {"house1", "house2", "house3"}) friends.push(guest(casino, uid));
        player.record.set("friends", friends);
    }
    return player.record["friends"];
}

}

// --- gifts

Value redeemFanGift(const Call& call) { return redeemHouseGift(call, CommandId::FAN_GIFT); }
Value redeemNotificationGift(const Call& call) { return redeemHouseGift(call, CommandId::NOTIFICATION_GIFT); }

/// Creates a gift for the first player who opens the shared link.
Value createShareGift(const Call& call) {
    const double coins =
        call.casino.rules.getData("sns")[std::to_string(call.data.integer())].get<double>("reward");
    // Without a reward for this number the answer is an empty token, and no gift is stored.
    if (coins <= 0) return "";
    const std::string token = newSecret();
    // The record is filed under the token's fingerprint, which redeemShareGift() computes again to
    // find it; the token itself is only in the answer.
    call.casino.database.put("gift", fingerprint(token),
                             Value::object({{"from", call.player.uid},
                                            {"coins", coins},
                                            {"made", call.player.now},
                                            {"taken", Value::object()}}));
    return token;
}

// The order of the checks decides which error the client sees: an earlier opening comes first,
// then an expired gift, then the daily limit. All of them come before the gift is marked as taken.
Value redeemShareGift(const Call& call) {
    enum Error { TAKEN_BEFORE = 22001, GONE = 22002, OWN = 22003, ENOUGH_TODAY = 22004 };
    constexpr size_t FOR_SO_MANY = 10;
    constexpr int A_DAY = 10;
    constexpr double LASTS = 3 * DAY;
    const std::string key = fingerprint(call.data.text());
    Value gift = call.casino.database.get("gift", key), taken = gift["taken"];
    // For an unknown token there is no gift; both values are then false, and the next check
    // refuses it as GONE.
    const bool isOwn = gift["from"] == Value(call.player.uid), wasTaken = taken.has(call.player.uid);
    // the player who has created the gift can't take it
    if (wasTaken) throw Refusal{isOwn ? OWN : TAKEN_BEFORE};
    if (gift.isNone() || gift.get<double>("made") + LASTS < call.player.now || taken.size() > FOR_SO_MANY)
        throw Refusal{GONE};
    Value today = call.player.today("shareGifts");
    const int count = today.get<int>("count");
    // The tenth gift of a day finds a count of 9 and passes; the next finds 10 and is refused. The
    // creator's own opening is exempt and isn't counted.
    if (!isOwn && count >= A_DAY) throw Refusal{ENOUGH_TODAY};
    taken.set(call.player.uid, call.player.now);
    // This stores the new entry in "taken" as well. It has to come before the creator's return:
    // the first own opening is answered with 0, and the second finds the entry and is refused as
    // OWN.
    call.casino.database.put("gift", key, gift);
    if (isOwn) return 0;
    today.set("count", count + 1);
    call.player.addCoins(gift.get<double>("coins"));
    return gift["coins"];
}

// --- people

Value userData(const Call& call) {
    // Both calls come before userData(), so that the answer shows what they change.
    payStandings(call);
    payOldMissions(call);
    // earlier versions of the store have left parts of coins, which a bet of all coins would miss
    call.player.record.set("coin", std::round(call.player.coins()));
    call.player.part("calendar").set("offered", call.player.day());
    return call.player.userData();
}
Value userName(const Call& call) {
    Value person = guest(call.casino, call.data.text());
    person.remove("picture");
    return person;
}
Value userPicture(const Call& call) {
    Value person = guest(call.casino, call.data.text());
    person.remove("name");
    return person;
}

Value friends(const Call& call) { return friendsOf(call.casino, call.player); }

/// Adds friends by their ids in the social network. Such a friend's id here is "user:" and the network's id.
Value addFriends(const Call& call) {
    constexpr size_t MOST = 200;
    Value friends = friendsOf(call.casino, call.player), added = Value::list();
    for (const Value& id : call.data.items()) {
        const std::string uid = "user:" + id.text();
        const bool known =
            std::ranges::any_of(friends.items(), [&](const Value& other) { return other["id"].text() == uid; });
        // The search includes friends added a moment ago, so an id that occurs twice in the packet
        // is added once. Invented friends count towards the limit: beside the first three, 197
        // more fit. Skipped ids are missing from the answer.
        if (known || id.text().empty() || friends.size() >= MOST) continue;
        const Value person = Value::object({{"id", uid}, {"name", "Friend " + id.text()}, {"picture", ""}});
        friends.push(person);
        added.push(person);
    }
    return added;
}

Value sendGifts(const Call& call) {
    Player& player = call.player;
    Value today = player.today("gifted");
    if (!today.has("friends")) today.set("friends", Value::list());
    // This is the day's list itself, so each push below is remembered, and an id that is repeated
    // in the packet or sent again that day is skipped.
    Value sent = today["friends"];
    const Value friends = friendsOf(call.casino, player);
    const double coins = call.casino.rules.getData("sns")["201"].get<double>("reward");
    for (const Value& id : call.data.items()) {
        const bool isFriend =
            std::ranges::any_of(friends.items(), [&](const Value& other) { return other["id"] == id; });
        const bool before = std::ranges::find(sent.items(), id) != sent.items().end();
        if (!isFriend || before) continue;
        sent.push(id);
        // invented players return the gift
        if (const HouseGuest* known = houseGuest(id.text()))
            player.addMail(Value::list({LetterKind::FRIENDS_GIFT, known->uid, coins, known->name}));
    }
    return Value::object();
}

Value removeFriends(const Call& call) {
    // The remaining friends go to a new list, because the loop runs over the old one. Ids that
    // belong to no friend have no effect.
    Value friends = friendsOf(call.casino, call.player), left = Value::list();
    for (const Value& person : friends.items()) {
        const auto gone = call.data.items();
        if (std::ranges::find(gone, person["id"]) == gone.end()) left.push(person);
    }
    call.player.record.set("friends", left);
    return Value::object();
}

}
