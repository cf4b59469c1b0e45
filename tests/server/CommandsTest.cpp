/*
 * Tests the commands of the game's protocol by handing JSON packets straight to Casino::answer()
 * and reading the JSON that comes back. ask() wraps one command in a packet, post() numbers and
 * sends it, and the tests then compare errors, data and the account's coins. Time is the member
 * now, which Casino reads through its clock, so a test jumps over hours or weeks by adding to it.
 * States that would take long to reach by playing are written into the database between two
 * commands. GoogleTest builds the fixture anew for each test, so accounts and jackpots don't carry
 * over.
 */
#include "definition/CommandId.h"
#include "server/Casino.h"
#include "server/Jackpot.h"
#include "tests/server/Client.h"

namespace dunmire {

using server::Casino;

/// Sends packets to Casino without a network.
class CommandsTest : public testing::Test {
protected:
    // What a client remembers between packets. An empty session has no token and no sid, which is
    // enough for a login.
    struct Session {
        std::string uid;
        Value token, sid;
        int number = 0;
    };

    // Counts up before sending, so a session's first packet has the number 1. The session is taken
    // by reference because a number that is used twice marks a repeated packet.
    Value post(Session& session, const Value& commands) {
        const Value packet = Value::object(
            {{"sn", ++session.number}, {"token", session.token}, {"sid", session.sid}, {"cmds", commands}});
        return *parseJson(casino.answer(toJson(packet)).body);
    }
    /// The answer to a command: {"cid", "error", "data"}.
    Value ask(Session& session, int id, std::string_view data = "0") {
        // The packet holds one command, so its answer is the first of "cmds". Only the packet's
        // own error is checked here. The command's error is left to the caller, since many tests
        // expect one.
        const Value reply =
            post(session, Value::list({Value::object({{"cid", id}, {"data", *parseJson(data)}})}));
        EXPECT_EQ(reply["sn"], Value(session.number));
        EXPECT_EQ(reply["error"], Value(0));
        return reply["cmds"][0];
    }
    // Signs in as a guest of the given device, and creates the account if the device is new. The
    // login was packet 1 of a temporary session, and the returned one starts from 0 again, so its
    // first packet also has the number 1, but under the new session id.
    Session signIn(const std::string& device) {
        Session session;
        const Value data =
            ask(session, CommandId::LOGIN,
                fmt::format(R"({{"type": 8, "id": "{}", "password": "secret"}})", device))["data"];
        return {.uid = data["uid"].text(), .token = data["token"], .sid = data["ssid"]};
    }
    double coins(const Session& session) { return casino.record(session.uid).get<double>("coin"); }
    /// True if the database contains the text anywhere.
    bool isStored(const Value& secret) {
        // SQLite keeps recent changes in the file ending in -wal until it moves them to the main
        // file, so both are searched. A file that can't be opened counts as empty. An empty secret
        // would be found in any text.
        return std::ranges::any_of(std::array{"/accounts", "/accounts-wal"}, [&](const char* file) {
            std::ifstream accounts(folder.path + file, std::ios::binary);
            const std::string stored(std::istreambuf_iterator<char>(accounts), {});
            return stored.find(secret.text()) != stored.npos;
        });
    }

    // The order of these members matters: the clock reads now, Casino opens files in the folder,
    // and signIn() needs Casino. The start is 8:00 UTC on day 20833 (1.8e9 / 86400 = 20833.33),
    // and it is a multiple of 900, so a quarter of an hour is just beginning.
    double now = 1.8e9;
    ServerFolder folder;
    // The fixed seed makes the draws the same in each run. The password must be the one that
    // signIn() sends.
    Casino casino{{.pack = folder.path + "/pack",
                   .accounts = folder.path + "/accounts",
                   .password = "secret",
                   .random = Random(3),
                   .newPlayer = {.coins = 1e6, .level = 1},
                   .clock = [this] { return now; }}};
    // The first account of the new database gets the uid 1001, which several tests write out.
    Session player = signIn("device");
};

TEST_F(CommandsTest, EveryCommandHasTheExpectedAnswer) {
    struct Case {
        int id;
        const char *data, *answer; ///< expected members of the answer, or the whole answer
        // Without a number here, the command must leave the coins as they are.
        double coins = 0;          ///< expected change of the player's coins
    };
    // The cases run in this order on one account, and later ones see what earlier ones did. For
    // example, friend 7 is added and house2 and house3 are deleted, so the last query finds house1
    // and user:7. The jackpots of machine 402 stand as 1 to 3 to 10: 3479200, 10437600 and
    // 34792000.
    const Case cases[] = {
        {CommandId::CHECK_SERVER_STATUS, R"("7.26.0")", "{}"},
        {CommandId::QUERY_JACKPOT_COLLECTIONS, "0", "{}"},
        {CommandId::MUSIC, R"({"music": 1})", "{}"},
        {CommandId::UPDATE_FCM_TOKEN, R"({"token": "x"})", "{}"},
        {CommandId::NEW_YEAR, "0", "{}"},
        {CommandId::QUERY_USER_DATA, "0",
         R"({"name": "Guest 1001", "coin": 1000000, "level": 1, "day_bonus": 1, "day": 0, "adreward": 5, "offer": -1,
             "daily_rotary_table": 1, "enterSlot": 0, "mailto": "[]",
             "weeklyQuest": {"1": {"progress": 0, "collected": false}},
             "dailyQuest": {"101": {"progress": 0, "day": 20833}, "102": {"progress": 0, "day": 20833}}})"},
        {CommandId::QUERY_USER_NAME, R"("1001")", R"({"id": "1001", "name": "Guest 1001"})"},
        {CommandId::QUERY_USER_ICON, R"("1001")", R"({"id": "1001", "picture": "guest.png"})"},
        {CommandId::ENTER_LOBBY, "0",
         R"({"online": {"402": {"type": 1, "jp": 3479200}}, "vip": {"401": {"type": 1}, "405": {"type": 1}},
             "quest": {"303": {"type": 1, "index": 1, "current": 0, "complete": 3}}})"},
        {CommandId::QUERY_SLOT, "402", R"([{"jp": 3479200}, {"jp": 10437600}, {"jp": 34792000}])"},
        {CommandId::QUERY_SLOT, "[402, 225]", R"([{"jp": 3479200}, {"jp": 2538300}])"},

        {CommandId::SYSTEM_MAIL, R"(["1"])", "[]", 50'000},
        {CommandId::SYSTEM_REWARD, "8", R"({"reward": 3000})", 3000},
        {CommandId::SYSTEM_REWARD, "2", R"({"reward": 2000, "time": 600})", 2000},
        {CommandId::FAN_GIFT, R"("fan")", "50000", 50'000},
        {CommandId::NOTIFICATION_GIFT, R"("notification")", "20000", 20'000},
        {CommandId::AD_REWARD, "0", R"({"reward": 100000, "count": 4})", 100'000},

        {CommandId::QUERY_RANK, "1", R"({"rank": 0, "me": {"win": false, "rank": false}, "prize": 200000000})"},
        {CommandId::TOURNAMET, "0", R"({"isResult": 0, "me": false})"},
        {CommandId::QUERY_DAILY_JACKPOT, "0", R"({"dailyQuestJackpot": [80000, 800000, 2400000]})"},
        {CommandId::ADD_AS_USER_FRIENDS, R"(["7"])",
         R"([{"id": "user:7", "name": "Friend 7", "picture": ""}])"},
        {CommandId::SEND_USER_FRIEND_GIFT, R"(["house1"])", "{}"},
        {CommandId::DELETE_USER_FRIENDS, R"(["house2", "house3"])", "{}"},
        {CommandId::QUERY_USER_FRIENDS, "0",
         R"([{"id": "house1", "name": "Morticia V.", "picture": "house1.png"},
             {"id": "user:7", "name": "Friend 7", "picture": ""}])"},
    };
    for (const Case& c : cases) {
        const double before = coins(player);
        const Value answer = ask(player, c.id, c.data), expected = *parseJson(c.answer);
        EXPECT_EQ(answer["cid"], Value(c.id));
        EXPECT_EQ(answer["error"], Value(0)) << c.id;
        EXPECT_EQ(coins(player), before + c.coins) << c.id;
        // An object in the table names only the members that matter, and the answer may have more.
        // Other values must match as a whole, and so must {}, which has no members to compare.
        if (!expected.isObject() || expected.empty()) EXPECT_EQ(answer["data"], expected) << c.id;
        for (const auto& [name, value] : expected.entries()) {
            // compare only the machines that the expected answer names
            if (c.id == CommandId::ENTER_LOBBY)
                for (const auto& [id, status] : value.entries())
                    for (const auto& [column, content] : status.entries())
                        EXPECT_EQ(answer["data"][name][id][column], content) << name << id << column;
            else
                EXPECT_EQ(answer["data"][name], value) << c.id << " " << name;
        }
    }
}

// Each gift is taken once first, and the coins are noted only afterwards. From then on every
// command must be refused, so a single comparison at the end covers them all.
TEST_F(CommandsTest, RepeatedCommandsPayOnce) {
    struct Case {
        int id;
        const char* data;
        int error;
    };
    for (int id : {CommandId::FAN_GIFT, CommandId::NOTIFICATION_GIFT})
        ask(player, id, id == CommandId::FAN_GIFT ? R"("fan")" : R"("notification")");
    for (const char* kind : {"2", "8"}) ask(player, CommandId::SYSTEM_REWARD, kind);
    // A new player has five ads a day, as "adreward" tells, so the sixth request below is the
    // first to be refused.
    for (int i = 0; i < 5; ++i) ask(player, CommandId::AD_REWARD);
    ask(player, CommandId::ROTARY_TABLE, R"("daily")");
    const double before = coins(player);
    // No machine has been entered yet, so the spin gets 201001. The attempts to enter a machine
    // come after it and fail as well, with 102002 for a locked machine and 102001 for one that
    // doesn't exist.
    for (const Case& c :
         std::initializer_list<Case>{{CommandId::FAN_GIFT, R"("fan")", 21001},
                                     {CommandId::FAN_GIFT, R"("other")", 21002},
                                     {CommandId::NOTIFICATION_GIFT, R"("notification")", 29001},
                                     {CommandId::SYSTEM_REWARD, "2", 20001},
                                     {CommandId::SYSTEM_REWARD, "8", 20001},
                                     {CommandId::AD_REWARD, "0", 38001},
                                     {CommandId::ROTARY_TABLE, R"("daily")", 25001},
                                     {CommandId::ROTARY_TABLE, R"("buy")", 25001},
                                     {CommandId::CONSUME_JACKPOT_COLLECTION, R"({"slotId": 402})", 17001},
                                     {CommandId::EXCHANG_JACKPOT, R"({"slotId": 303, "jpId": 1})", 27001},
                                     {CommandId::QUERY_WEEKLY_QUEST, R"({"questId": 1})", 35001},
                                     {CommandId::PERMANENT_QUEST_REWARD, "0", 204001},
                                     {CommandId::EXIT_BONUS_GAME, R"({"score": 5})", 201001},
                                     {CommandId::SPIN, R"({"bet": 100, "line": 3})", 201001},
                                     {CommandId::ENTER_SLOT, R"({"slot": 240, "mode": 1})", 102002},
                                     {CommandId::ENTER_SLOT, R"({"slot": 401, "mode": 7})", 102002},
                                     {CommandId::ENTER_SLOT, R"({"slot": 1, "mode": 1})", 102001}})
        EXPECT_EQ(ask(player, c.id, c.data)["error"], Value(c.error)) << c.id << " " << c.data;

    ask(player, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    // Now that a machine is entered, the bet itself is judged. Each of these breaks one rule:
    // zero, negative, a fraction, an amount that isn't offered, a fourth line, no bet. A negative
    // bet that was merely subtracted would add coins.
    for (const char* bet :
         {R"({"bet": 0, "line": 3})", R"({"bet": -100, "line": 3})", R"({"bet": 0.5, "line": 3})",
          R"({"bet": 201, "line": 3})", R"({"bet": 100, "line": 4})", R"({"line": 3})"})
        EXPECT_EQ(ask(player, CommandId::SPIN, bet)["error"], Value(201002)) << bet;
    EXPECT_EQ(coins(player), before);
}

TEST_F(CommandsTest, TheServerCountsMissionsItself) {
    ask(player, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    for (int i = 0; i < 2; ++i) ask(player, CommandId::SPIN, R"({"bet": 1, "line": 1})");
    // Noted after the spins, so their bets and wins don't count in the sums below.
    const double before = coins(player);
    EXPECT_EQ(ask(player, CommandId::QUERY_WEEKLY_QUEST, R"({"questId": 1})")["data"],
              *parseJson(R"({"questId": 1, "ticketReward": 300, "level": 1})"));
    EXPECT_EQ(ask(player, CommandId::QUERY_WEEKLY_QUEST, R"({"questId": 1})")["error"], Value(35001));
    // The answer names only the ticket's 300, but the account gains 5300. The refused second
    // request has added nothing.
    EXPECT_EQ(coins(player), before + 5300);
    const int day = int(now / (24 * 3600));
    EXPECT_EQ(ask(player, CommandId::QUERY_DAILY_QUEST)["data"]["dailyQuest"],
              *parseJson(fmt::format(
                  R"({{"102": {{"progress": 1, "day": {0}}}, "201": {{"progress": 0, "day": {0}}}}})", day)));

    // completing all missions of a day gives a lottery ticket, which is kept in the mail with those of other
    // days
    const std::string letter = fmt::format(R"(["dq102-{}"])", day);
    // The letter's id contains the day, here dq102-20833, so each day has its own ticket.
    // Collecting the same letter again gives an empty list instead of an error.
    const Value ticket = ask(player, CommandId::SYSTEM_MAIL, letter)["data"][0];
    EXPECT_GE(ticket["ticketReward"].number(), 40'000);
    EXPECT_EQ(coins(player), before + 5300 + ticket["ticketReward"].number());
    EXPECT_EQ(ask(player, CommandId::SYSTEM_MAIL, letter)["data"], Value::list());

    // Exactly seven days lead into the next week from any weekday, so the mission that was
    // collected above must be open again with no progress.
    now += 7 * 24 * 3600;
    EXPECT_EQ(ask(player, CommandId::QUERY_WEEKLY_QUEST)["data"]["weeklyQuest"],
              *parseJson(R"({"1": {"progress": 0, "collected": false}})"));

    // a weekly mission that is complete and not collected is paid by mail after the week
    ask(player, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    for (int i = 0; i < 2; ++i) ask(player, CommandId::SPIN, R"({"bet": 1, "line": 1})");
    now += 7 * 24 * 3600;
    ask(player, CommandId::SPIN, R"({"bet": 1, "line": 1})");
    // Tells whether the mail contains the reward at all, and whether it contains it more than
    // once, which is so if the first and the last place differ. Just one letter gives (true,
    // false). The mail is read twice because a query must not write the letter again.
    const auto rewards = [&] {
        const std::string mail = ask(player, CommandId::QUERY_USER_DATA)["data"]["mail"].text();
        return std::pair(mail.find("5300") != mail.npos, mail.find("5300") != mail.rfind("5300"));
    };
    EXPECT_EQ(rewards(), std::pair(true, false));
    EXPECT_EQ(rewards(), std::pair(true, false)) << "once";
}

// On the first day the bonus is collected. On the second the player only opens the calendar, and
// collects after the next midnight. That must count as the second day's bonus: it pays more than
// the first, "day" goes on to 2, and the third day's bonus is still to be had.
TEST_F(CommandsTest, ADailyBonusCollectedAfterMidnightContinuesItsSeries) {
    const auto collect = [&] { return ask(player, CommandId::SYSTEM_REWARD, "8")["data"]["reward"]; };
    EXPECT_EQ(ask(player, CommandId::QUERY_USER_DATA)["data"]["day"], Value(0));
    const Value first = collect();
    EXPECT_EQ(ask(player, CommandId::SYSTEM_REWARD, "8")["error"], Value(20001));
    now += 24 * 3600;
    EXPECT_EQ(ask(player, CommandId::QUERY_USER_DATA)["data"]["day"], Value(1));
    now += 24 * 3600; // the calendar is still open after midnight
    EXPECT_GT(collect().number(), first.number());
    const Value next = ask(player, CommandId::QUERY_USER_DATA)["data"];
    EXPECT_EQ(next["day_bonus"], Value(1)) << "the new day has its own";
    EXPECT_EQ(next["day"], Value(2));
}

// Both bonuses are collected 400 days ahead, so the stored times lie in the future when the clock
// goes back. Simply waiting for them would block the bonuses for more than a year. Instead, bonus
// 2 is paid at once and bonus 8 from the next day on.
TEST_F(CommandsTest, BonusesAreDueAgainAfterTheClockWasSetBack) {
    const auto collect = [&](const char* kind) { return ask(player, CommandId::SYSTEM_REWARD, kind)["error"]; };
    constexpr double DAY = 24 * 3600;
    now += 400 * DAY;
    for (const char* kind : {"2", "8"}) EXPECT_EQ(collect(kind), Value(0));
    now -= 400 * DAY;
    EXPECT_EQ(collect("2"), Value(0));
    EXPECT_EQ(collect("8"), Value(20001)) << "one a day";
    now += DAY;
    for (const char* kind : {"2", "8"}) EXPECT_EQ(collect(kind), Value(0));
}

TEST_F(CommandsTest, ACompletedQuestPaysOnce) {
    ask(player, CommandId::ENTER_SLOT, R"({"slot": 303, "mode": 4})");
    Value quest;
    for (int i = 1; i <= 3; ++i) {
        // Not every spin brings the quest forward, and one that doesn't has no "quest" in its
        // answer. The loop spins until there is one, so that each round of the outer loop is one
        // step.
        do quest = ask(player, CommandId::SPIN, R"({"bet": 100, "line": 3})")["data"]["quest"];
        while (quest.isNone());
        EXPECT_EQ(quest["current"], Value(i));
        // The factor of the reward is revealed only by the third and last step.
        EXPECT_EQ(quest.get<int>("multiply") > 0, i == 3);
    }
    // "multiply" is sent once, and again after the player has come back
    EXPECT_EQ(ask(player, CommandId::SPIN, R"({"bet": 100, "line": 3})")["data"]["quest"]["multiply"],
              Value(0));
    EXPECT_EQ(ask(player, CommandId::ENTER_SLOT, R"({"slot": 303, "mode": 4})")["data"]["quest"], quest);
    // The reward is the quest's bet times its factor, both taken from the answer that completed
    // the quest. The spin after it costs coins, so they are noted only now.
    const double before = coins(player);
    const Value next = ask(player, CommandId::PERMANENT_QUEST_REWARD)["data"];
    EXPECT_EQ(next["index"], Value(2));
    EXPECT_EQ(next["type"], Value(3));
    EXPECT_EQ(coins(player), before + quest.get<double>("bet") * quest.get<double>("multiply"));

    // the next quest is for coins, and a bonus game that pays enough of them completes it with the next spin
    Value record = casino.record(player.uid);
    Value(record["machines"]["303"])
        .set("bonus", *parseJson(R"({"list": [50000], "bet": 100, "line": 3, "unit": 100})"));
    casino.database.put("player", player.uid, record);
    // The bonus game alone fills the quest up to its goal, but the factor comes with the spin
    // after it, as for a quest that is completed by spinning.
    quest = ask(player, CommandId::EXIT_BONUS_GAME, R"({"score": 50000})")["data"]["quest"];
    EXPECT_EQ(quest["current"], next["complete"]);
    EXPECT_GT(ask(player, CommandId::SPIN, R"({"bet": 100, "line": 3})")["data"]["quest"]["multiply"].number(),
              0);
}

// Nine symbols buy item 1, item 2 and item 1 again, and then nothing more. exchange() returns the
// gain since the start and not the last payment, so its results add up: 700, then 9700, then
// 10400.
TEST_F(CommandsTest, TreasuresCostSymbolsAndPayCoins) {
    Value record = casino.record(player.uid);
    record.set("jp_symbols", Value::object({{"303", 9}}));
    casino.database.put("player", player.uid, record);
    const auto buy = [&](int item) {
        return ask(player, CommandId::EXCHANG_JACKPOT,
                   fmt::format(R"({{"slotId": 303, "jpId": {}}})", item))["error"];
    };
    const double before = coins(player);
    const auto exchange = [&] {
        ask(player, CommandId::CONSUME_JACKPOT_COLLECTION, R"({"slotId": 303})");
        return coins(player) - before;
    };
    // Both items are bought before the first is exchanged, which shows that each exchange pays for
    // one item and leaves the other for the next.
    for (const int item : {1, 2}) EXPECT_EQ(buy(item), Value(0));
    EXPECT_EQ(exchange(), 700);
    EXPECT_EQ(exchange(), 700 + 9000);
    EXPECT_EQ(buy(1), Value(0));
    EXPECT_EQ(exchange(), 700 + 9000 + 700) << "a complete collection starts anew";
    EXPECT_EQ(buy(1), Value(27001)) << "all symbols are spent";
}

TEST_F(CommandsTest, APurchaseIsCreditedOnce) {
    const auto buy = [&](const char* product, const char* receipt, const char* signature = "signed") {
        const Value data =
            Value::object({{"productId", product}, {"signature", signature}, {"signedData", receipt}});
        return ask(player, CommandId::GOOGLE_PLAY_PURCHASE, toJson(data))["error"].integer();
    };
    const double before = coins(player);
    // The refusals differ by cause: an unknown product, a receipt that isn't JSON, a receipt for
    // another product, no signature, and a purchase state other than paid. Most of them carry the
    // token "a", and the pack below is still credited with it, so a refused purchase doesn't use
    // its token up.
    EXPECT_EQ(buy("nothing", "{}"), 900006);
    EXPECT_EQ(buy("coins", "damaged"), 900001);
    EXPECT_EQ(buy("coins", R"({"productId": "wheel", "purchaseToken": "a"})"), 900001);
    EXPECT_EQ(buy("coins", R"({"productId": "coins", "purchaseToken": "a"})", ""), 900001);
    EXPECT_EQ(buy("coins", R"({"productId": "coins", "purchaseToken": "a", "purchaseState": 1})"), 900002);
    EXPECT_EQ(coins(player), before);
    Value record = casino.record(player.uid);
    // A new player of level 1 gets -1 as "offer". Level 8 is high enough to have one, and buying
    // the pack ends it.
    record.set("level", 8);
    casino.database.put("player", player.uid, record);
    EXPECT_EQ(ask(player, CommandId::QUERY_USER_DATA)["data"]["offer"], Value(3)) << "beginners have none";
    EXPECT_EQ(buy("pack", R"({"productId": "pack", "purchaseToken": "a"})"), 0);
    EXPECT_EQ(buy("pack", R"({"productId": "pack", "purchaseToken": "a"})"), 900005);
    // the product contains two units of the store, each worth 20 times the highest bet of level 30
    EXPECT_EQ(coins(player), before + 2 * 20 * 3100);
    EXPECT_EQ(buy("wheel", R"({"productId": "wheel", "purchaseToken": "b"})"), 0);
    const Value data = ask(player, CommandId::QUERY_USER_DATA)["data"];
    EXPECT_EQ(data["buy_rotary_table"], Value(2));
    EXPECT_EQ(data["offer"], Value(-1));
    // The same request is refused with 25001 as long as no wheel has been bought.
    EXPECT_EQ(ask(player, CommandId::ROTARY_TABLE, R"("buy")")["error"], Value(0));
}

/// A purchase may be paid after another player has signed in on the device.
TEST_F(CommandsTest, APurchaseIsCreditedToItsBuyer) {
    const Session buyer = signIn("another device");
    const auto buy = [&](const char* token, const std::string& uid) {
        // The receipt names the account that started the purchase, while the packet comes from the
        // player who is signed in now. The coins must follow the receipt.
        const Value receipt =
            Value::object({{"productId", "coins"}, {"purchaseToken", token}, {"obfuscatedAccountId", uid}});
        return ask(player, CommandId::GOOGLE_PLAY_PURCHASE,
                   toJson(Value::object(
                       {{"productId", "coins"}, {"signature", "signed"}, {"signedData", toJson(receipt)}})));
    };
    const double own = coins(player), others = coins(buyer);
    const Value answer = buy("a", buyer.uid);
    EXPECT_EQ(answer["data"]["uid"], Value(buyer.uid));
    EXPECT_EQ(coins(player), own);
    EXPECT_EQ(coins(buyer), others + answer["data"]["coins"].number());
    EXPECT_EQ(buy("a", buyer.uid)["error"], Value(900005));
    // If the receipt names an account that doesn't exist, the sender gets the coins, so that a
    // paid purchase isn't lost.
    EXPECT_EQ(buy("b", "nobody")["data"]["uid"], Value(player.uid));
    EXPECT_GT(coins(player), own);
}

TEST_F(CommandsTest, ASharedGiftIsPaidToFriends) {
    const Value token = ask(player, CommandId::CREATE_SHARE_GIFT, "102")["data"];
    const double before = coins(player);
    // the player who shares also sends the token
    EXPECT_EQ(ask(player, CommandId::SHARE_GIFT, toJson(token))["data"], Value(0));
    EXPECT_EQ(ask(player, CommandId::SHARE_GIFT, toJson(token))["error"], Value(22003));
    EXPECT_EQ(coins(player), before);
    Session guest = signIn("another device");
    // The player's own attempt paid nothing and didn't use the gift up. The guest gets 800 once,
    // on top of the 1e6 that a new account starts with. Each refusal has its own code: 22003 for
    // the sharer, 22001 for a friend who already has the gift, and 22002 for an unknown token.
    EXPECT_EQ(ask(guest, CommandId::SHARE_GIFT, toJson(token))["data"], Value(800));
    EXPECT_EQ(ask(guest, CommandId::SHARE_GIFT, toJson(token))["error"], Value(22001));
    EXPECT_EQ(coins(guest), 1e6 + 800);
    EXPECT_EQ(ask(guest, CommandId::SHARE_GIFT, R"("made up")")["error"], Value(22002));
}

TEST_F(CommandsTest, ATournamentReportsItsResultOnce) {
    ask(player, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    // This spin is entered for a tournament that lies a day ahead. After the clock is right again,
    // the player must still appear in the list of the current one.
    now += 24 * 3600; // the clock is wrong at first
    ask(player, CommandId::SPIN, R"({"bet": 200, "line": 3})");
    now -= 24 * 3600;
    for (int i = 0; i < 50; ++i) ask(player, CommandId::SPIN, R"({"bet": 200, "line": 3})");
    const Value during = ask(player, CommandId::TOURNAMET)["data"];
    EXPECT_EQ(during["isResult"], Value(0));
    EXPECT_TRUE(during["list"].has(player.uid));
    // The clock stood at the start of a quarter of an hour during the spins, so this step leads
    // exactly to the end of their tournament.
    now += 15 * 60;
    const Value end = ask(player, CommandId::TOURNAMET)["data"];
    EXPECT_EQ(end["isResult"], Value(1));
    const int place = end["me"].integer();
    const std::string mail = ask(player, CommandId::SYSTEM_MAIL)["data"]["2"].text();
    // Places count from 0, so 0, 1 and 2 have a letter with a prize, and from 3 on the mail has
    // none.
    EXPECT_EQ(mail.empty(), place > 2) << "the first three have a prize: " << mail;
    const Value next = ask(player, CommandId::TOURNAMET)["data"];
    EXPECT_EQ(next["isResult"], Value(0));
    EXPECT_GT(next["time"].number(), 0);
}

/// The invented players' wins follow the bets of the real one who bets most.
TEST_F(CommandsTest, NoWinFallsDuringATournament) {
    // Starts at a full quarter of an hour, so that the fifteen minutes below stay within one
    // tournament. In the next one, wins begin anew and would seem to fall. The fixture's time is
    // already such a multiple, and the rounding keeps the test valid if that time is changed.
    now = std::ceil(now / 900) * 900;
    Session guest = signIn("another device");
    for (Session* session : {&player, &guest})
        ask(*session, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    std::map<std::string, double> wins;
    double pot = 0;
    for (int minute = 0; minute < 15; ++minute, now += 60) {
        const Value standing = ask(player, CommandId::TOURNAMET)["data"];
        ASSERT_GE(standing["top"].size(), 3u) << "also before the first bet";
        for (const char* part : {"list", "top"})
            for (const auto& [uid, win] : standing[part].entries()) {
                // A name that is seen for the first time starts from 0 in the map, so it passes
                // with any win that isn't negative.
                EXPECT_GE(win.number(), wins[uid]) << uid << " in minute " << minute;
                wins[uid] = win.number();
            }
        EXPECT_GE(standing["prize"].number(), pot);
        pot = standing["prize"].number();
        for (int i = 0; i < 10; ++i) {
            // The player bets from minute 3 on, and the guest twice as much from minute 8 on. At
            // these two points the highest bet changes, and wins that were just computed from it
            // anew could jump down.
            if (minute > 2) ask(player, CommandId::SPIN, R"({"bet": 200, "line": 3})");
            if (minute > 7) ask(guest, CommandId::SPIN, R"({"bet": 400, "line": 3})");
        }
    }
}

/// In a room, a pause separates two tournaments.
TEST_F(CommandsTest, ARoomTellsHowLongTheTournamentsPauseStillIs) {
    // Goes to 18 seconds after the next full quarter of an hour. The pause lasts the first minute,
    // so 60 - 18 = 42 seconds are left, and the result is still shown. Another 42 seconds later,
    // the pause and the result are both over.
    now += 15 * 60 - std::fmod(now, 15 * 60) + 18;
    Value record = casino.record(player.uid);
    record.set("coin", 1e10);
    casino.database.put("player", player.uid, record);
    const std::string room = fmt::format(R"({{"slot": {}, "mode": 7}})", int(TestPack::VIP_ROOM));
    ASSERT_EQ(ask(player, CommandId::ENTER_SLOT, room)["error"], Value(0));
    for (const auto& [isOver, pause] : {std::pair(1, 42), {0, 0}}) {
        const Value standing = ask(player, CommandId::TOURNAMET)["data"];
        EXPECT_EQ(standing["isResult"], Value(isOver));
        EXPECT_EQ(standing["pause"], Value(pause));
        now += 42;
    }
}

TEST_F(CommandsTest, PrizesAreMailedOnceToLateWinners) {
    ask(player, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    // The clock stands still, so all these spins count for one tournament. There are so many of
    // them to put the player among the winners.
    for (int i = 0; i < 1000; ++i) ask(player, CommandId::SPIN, R"({"bet": 200, "line": 3})");
    now += 20 * 60;
    Session guest = signIn("another device"); // any login pays tournaments that have ended
    // Counts the letters of one kind, which is the first element of the letter's JSON list. Asking
    // for the mail may itself lead to a payment, so the calls are repeated to show that the number
    // stays at one.
    const auto letters = [&](int kind) {
        int count = 0;
        const Value mail = ask(player, CommandId::SYSTEM_MAIL)["data"];
        for (const auto& [id, text] : mail.entries()) {
            const auto letter = parseJson(text.text());
            count += letter && (*letter)[0] == Value(kind);
        }
        return count;
    };
    ask(guest, CommandId::QUERY_USER_DATA);
    EXPECT_EQ(letters(6), 1) << "the tournament";
    const std::string today = fmt::format("day {}", int(now / (24 * 3600)));
    // Puts the player at the head of the day's ranking without playing for it. The key contains
    // the number of the day, so the entry must be written before the clock moves on.
    casino.database.put("standing", today, Value::object({{player.uid, 1e9}}));
    now += 10 * 24 * 3600;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(letters(7), 1) << "the ranking of the day, ten days later";
    EXPECT_EQ(letters(6), 1);
}

TEST_F(CommandsTest, ATrialDayOpensLockedMachines) {
    constexpr int LOCKED = 102002;
    const auto enter = [&] {
        return ask(player, CommandId::ENTER_SLOT, R"({"slot": 240, "mode": 1})")["error"].integer();
    };
    const double midnight = now - std::fmod(now, server::DAY);
    // Days count from the midnight before the fixture's time. Days 2 and 9 are trial days, a week
    // apart. The last hour, 23.99, is 36 seconds before midnight.
    for (const auto& [day, isTrial] : {std::pair(1, false), {2, true}, {3, false}, {9, true}})
        for (const double hour : {0.0, 12.0, 23.99}) {
            SCOPED_TRACE(fmt::format("day {}, {} o'clock", day, hour));
            now = midnight + day * server::DAY + hour * 3600;
            EXPECT_EQ(ask(player, CommandId::QUERY_USER_DATA)["data"]["activityId"], Value(int(isTrial)));
            // the game may have loaded the machine since before midnight
            const bool isJustOver = day == 3 && hour == 0;
            // At 0:00 on day 3 the trial is no longer announced, but the machine still opens. At
            // noon it is locked again.
            EXPECT_EQ(enter(), isTrial || isJustOver ? 0 : LOCKED);
        }
}

TEST_F(CommandsTest, ANewTableOfLevelsKeepsThePlayersLevel) {
    constexpr double STEP = 20'000; // experience from one level to the next
    Value record = casino.record(player.uid);
    record.set("level", 7);
    // Level 7 reaches from 140000 to 160000 points. Experience within it, such as 150000, is kept.
    // With 500 points, too few for the level, or 600000, too many, the player is put at the start
    // of the level, at 140000.
    for (const auto& [experience, expected] :
         {std::pair(500.0, 7 * STEP), {7.5 * STEP, 7.5 * STEP}, {30 * STEP, 7 * STEP}}) {
        record.set("exp", experience);
        casino.database.put("player", player.uid, record);
        const Value data = ask(player, CommandId::QUERY_USER_DATA)["data"];
        EXPECT_EQ(data["level"], Value(7));
        EXPECT_EQ(data["exp"], Value(expected));
    }
}

TEST_F(CommandsTest, JackpotsReturnTheSameShareForEveryBetAndMode) {
    constexpr int SPINS = 1'000'000;
    SlotSetting machine(casino.rules, TestPack::MACHINE);
    for (const int mode : {1, 3})
        for (const double bet : {300.0, 3000.0}) {
            server::Jackpot jackpot(casino, machine, mode);
            // The jackpot is kept in hundredths of a coin, and bets are in coins.
            const double amount = jackpot.amount() / 100;
            int won = 0;
            for (int i = 0; i < SPINS; ++i) won += jackpot.isWonBy(bet);
            // The share is what was won divided by what was bet. The number of wins varies by
            // about its square root, so 100 wins give an error of a tenth, and the test allows
            // four times that. std::max prevents a division by zero if nothing was won.
            const double share = won * amount / bet / SPINS, noise = share / std::sqrt(std::max(won, 1));
            EXPECT_NEAR(share, jackpot.share(), 4 * noise) << "mode " << mode << ", bet " << bet;
        }
}

/// The window in which the player chooses the mode names the proportions.
TEST_F(CommandsTest, JackpotsOfTheModesKeepTheirProportions) {
    SlotSetting machine(casino.rules, TestPack::MACHINE);
    const auto amount = [&](int mode) { return server::Jackpot(casino, machine, mode).amount(); };
    // Only the third mode is fed, and yet all three must keep the proportions 1 to 3 to 10, within
    // a tenth. The jackpot's state outlives the Jackpot objects, which is why a new one can be
    // made for each call.
    for (int spin = 0; spin < 100; ++spin) server::Jackpot(casino, machine, 3).feed(350'000);
    EXPECT_NEAR(amount(3) / amount(1), 10, 1);
    EXPECT_NEAR(amount(2) / amount(1), 3, 0.3);
}

TEST_F(CommandsTest, ARoomsJackpotsAreNeverSmallBesideABet) {
    SlotSetting room(casino.rules, TestPack::VIP_ROOM);
    const double before = server::Jackpot(casino, room, 1).amount();
    // A hundred tiny bets pull the usual bet down. That shows only after a win, when the jackpot
    // starts anew at a size that depends on the usual bet, so the test wins it before it compares.
    for (int spin = 0; spin < 100; ++spin) server::Jackpot(casino, room, 1).feed(1);
    server::Jackpot(casino, room, 1).win();
    EXPECT_EQ(server::Jackpot(casino, room, 1).amount(), before);
}

/// Before halls had their two lowest bets, their jackpots were stored by number.
TEST_F(CommandsTest, StoredJackpotsOfAHallKeepTheirBets) {
    SlotSetting hall(casino.rules, TestPack::HALL);
    for (int number = 1; number <= 4; ++number) {
        const std::string key = fmt::format("{}.{}", hall.id(), number);
        casino.database.put("jackpot", key, Value::object({{"at", now}, {"jp", number * 1e9}, {"jp_id", 1}}));
        casino.database.put("jackpot", key + ".usual", Value::object({{"usual", 1000}}));
    }
    // The old numbers 1 to 4 become the places 3, 4, 7 and 8, because each half of the list got
    // two lower bets in front. The second visit shows that jackpots which have been moved aren't
    // moved again.
    for (int visit = 0; visit < 2; ++visit) {
        const Value all = server::Jackpot::all(casino, hall);
        ASSERT_EQ(all.size(), 8u);
        for (const auto& [place, amount] : {std::pair(3, 1e9), {4, 2e9}, {7, 3e9}, {8, 4e9}})
            EXPECT_EQ(all[size_t(place) - 1].number(), amount) << place;
        for (const size_t place : {1, 2, 5, 6}) EXPECT_LT(all[place - 1].number(), 1e9) << place;
    }
    server::Jackpot(casino, hall, 3).win();
    // After a win the jackpot is 400 times the usual bet, in hundredths of a coin. Place 3 has the
    // usual bet of 1000 that was stored under the old number 1.
    EXPECT_EQ(server::Jackpot(casino, hall, 3).amount(), 400 * 1000 * 100) << "the average bet has come along";
}

TEST_F(CommandsTest, FreeSpinsOfARoomGoOnAtTheirBetWhenLevelsChange) {
    Value record = casino.record(player.uid);
    record.set("machines", *parseJson(R"({"401": {"spins": [
        {"count": 1, "scatter": true, "slotCount": 2, "betLevel": 1, "bet": 200}]}})"));
    casino.database.put("player", player.uid, record);
    // A new player is refused in this room with 102002, but the free spins that are left from
    // before open it.
    const Value entry = ask(player, CommandId::ENTER_SLOT, R"({"slot": 401, "mode": 7})")["data"];
    EXPECT_EQ(entry["scatter"], Value(1));
    const double before = casino.record(player.uid).get<double>("exp");
    ask(player, CommandId::SPIN, R"({"slotCount": 2, "betLevel": 2})");
    // The spin asks for bet level 2, but the stored bet of 200 counts: 200 * 3 * 2 = 1200 points,
    // where the 2 is the slotCount.
    EXPECT_EQ(casino.record(player.uid).get<double>("exp") - before, 200 * 3 * 2);
}

/// A bet on fewer lines can't win the jackpot, so its symbols must not appear.
TEST_F(CommandsTest, OnlyABetOnAllLinesShowsTheJackpot) {
    constexpr int JACKPOT = 6;
    ask(player, CommandId::ENTER_SLOT, fmt::format(R"({{"slot": {}, "mode": 1}})", TestPack::MACHINE));
    // Replaced only after the machine is entered. The draw is the same in both rounds, so the
    // number of lines alone makes the difference.
    casino.random = Random([] { return 0.0; }); // wins every draw for a jackpot
    for (const int lines : {1, 3}) {
        const Value reply =
            ask(player, CommandId::SPIN, fmt::format(R"({{"bet": 100, "line": {}}})", lines))["data"];
        EXPECT_EQ(std::ranges::count(reply["result"].items(), Value(JACKPOT)), lines == 3 ? 5 : 0);
        EXPECT_EQ(reply.has("new_jp"), lines == 3);
    }
}

TEST_F(CommandsTest, PacketsNeedAValidSession) {
    // Takes the session by value, so the number counts up in the copy and the caller's session
    // stays as it was. A packet without commands is enough to see the packet's own error.
    const auto packetError = [&](Session session) { return post(session, Value::list())["error"]; };
    EXPECT_EQ(packetError(player), Value(0));
    EXPECT_EQ(packetError({.token = player.token, .sid = "made up"}), Value(410));
    EXPECT_EQ(packetError({.token = "made up", .sid = player.sid}), Value(401));
    Session nobody;
    // Without a token the packet itself is accepted, since a login must be possible, and the
    // command is refused instead.
    EXPECT_EQ(ask(nobody, CommandId::QUERY_USER_DATA)["error"], Value(1004));
    EXPECT_EQ(ask(nobody, CommandId::LOGIN, R"({"type": 8, "id": "device", "password": "guessed"})")["error"],
              Value(1001));
    EXPECT_EQ(*parseJson(casino.answer("no packet").body), *parseJson(R"({"error": 400, "sn": null})"));

    // a stored session continues with a new session id
    const Value again =
        ask(nobody, CommandId::LOGIN,
            toJson(Value::object({{"type", 1}, {"uid", player.uid}, {"token", player.token}})))["data"];
    EXPECT_EQ(again["uid"], Value(player.uid));
    EXPECT_FALSE(again.has("new"));
    // Signing in again has replaced the session id. The old one now gets the same error as an
    // invented one, although the token that comes with it was valid for the login.
    EXPECT_EQ(packetError({.token = player.token, .sid = player.sid}), Value(410));
    player = {.uid = player.uid, .token = again["token"], .sid = again["ssid"]};
    EXPECT_EQ(ask(nobody, CommandId::LOGIN, R"({"type": 1, "uid": "1001", "token": "made up"})")["error"],
              Value(1002));

    // if the same packet arrives twice, its commands are carried out once
    ask(player, CommandId::ENTER_SLOT, R"({"slot": 402, "mode": 1})");
    const Value first = ask(player, CommandId::SPIN, R"({"bet": 100, "line": 3})");
    const double after = coins(player);
    // The new session counts from 0: entering the machine was packet 1 and the spin packet 2.
    // Stepping back to 1 makes the next spin packet 2 again, and it must get the first spin's
    // answer without another bet being taken.
    --player.number;
    EXPECT_EQ(ask(player, CommandId::SPIN, R"({"bet": 100, "line": 3})"), first);
    EXPECT_EQ(coins(player), after);
}

/// All installations have the same stand-in profiles. An account that was bound without the secret must stay
/// accessible to its player.
TEST_F(CommandsTest, StandInProofsNeedTheInstallationsSecret) {
    const auto signInWith = [](Casino& to, const std::string& proof) {
        const Value command = Value::object(
            {{"cid", CommandId::LOGIN},
             {"data", Value::object({{"type", 3}, {"id", proof}, {"name", "Bob"}, {"password", "secret"}})}});
        const Value packet = Value::object({{"sn", 1}, {"cmds", Value::list({command})}});
        return (*parseJson(to.answer(toJson(packet)).body))["cmds"][0];
    };
    // This Casino has no secret, so the bare proof is enough to create the account.
    const Value uid = signInWith(casino, "stand-in-2002")["data"]["uid"];
    EXPECT_EQ(casino.record(uid.text())["name"], Value("Bob"));
    // A second Casino on the same accounts, this time with a secret. Within this test the name
    // hides the fixture's clock. The proof must now end in the secret, and it must lead to the
    // account that was made without one.
    Casino now{{.pack = folder.path + "/pack",
                .accounts = folder.path + "/accounts",
                .password = "secret",
                .standInSecret = "abc",
                .standIns = *parseJson(R"({"googleProfile": {"id": "2002"}})")}};
    // The old form, an empty secret and one that differs in its last letter are all refused.
    for (const char* wrong : {"stand-in-2002", "stand-in-2002-", "stand-in-2002-abd"})
        EXPECT_EQ(signInWith(now, wrong)["error"], Value(1003)) << wrong;
    EXPECT_EQ(signInWith(now, "stand-in-2002-abc")["data"]["uid"], uid);
}

TEST_F(CommandsTest, AnAccountCanBeBoundToAProfile) {
    Value bound;
    const auto bind = [&](Session& session) {
        bound = ask(session, CommandId::LOGIN_AGAIN,
                    R"({"type": 3, "token": "google", "name": "Bob", "email": null, "icon": null})")["data"];
        return bound["uid"];
    };
    Session guest = signIn("another device");
    EXPECT_EQ(bind(player), Value(player.uid));
    // The identity already belongs to the player, so the guest is led to that account instead of
    // having its own bound to it.
    EXPECT_EQ(bind(guest), Value(player.uid)) << "that identity belongs to somebody";
    EXPECT_EQ(ask(guest, CommandId::QUERY_USER_NAME, R"("1001")")["data"]["name"], Value("Bob"));
    Session fresh;
    EXPECT_EQ(
        ask(fresh, CommandId::LOGIN, R"({"type": 3, "id": "google", "password": "secret"})")["data"]["uid"],
        Value(player.uid));

    // The name must be found, or the searches below would prove nothing. Tokens and session ids
    // must not appear in the files as they were sent, neither those of the first login nor those
    // of the last binding.
    EXPECT_TRUE(isStored("Bob"));
    for (const Value& secret : {player.token, player.sid, bound["token"], bound["ssid"]})
        EXPECT_FALSE(isStored(secret));
}

}
