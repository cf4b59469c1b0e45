/*
 * Checks the player's record and the data around it: mail, quests, levels, VIP advantages, items
 * and rankings. Most tests feed a UserData with a server reply or a change, then compare its
 * getters and the events it dispatched. Those events are recorded by Player as text, so one
 * comparison covers their order, their data and the absence of others. Time moves when a test
 * advances the clock of its services.
 */
#include "datas/UserData.h"
#include "base/Loose.h"
#include "datas/ItemPack.h"
#include "datas/LevelSetting.h"
#include "datas/RankData.h"
#include "tests/rules/TestServices.h"

namespace dunmire {

// The tests rely on the gaps in these tables: levels 4 to 29 and 31 to 248 are absent, 250 is the
// last level, and VIP 2 has another type than VIP 0 and 1.
constexpr const char* PLAYER_TABLES = R"({
    "level": {"0": {"exp": 0, "maxbet": 10}, "1": {"exp": 100}, "2": {"exp": 200}, "3": {"exp": 300},
              "30": {"exp": 9000, "maxbet": 50}, "249": {"exp": 1e6}, "250": {"exp": 2e6, "maxbet": 7}},
    "vip": {"0": {"vip": 0, "type": 1, "daily_mail": 2, "sns_gift": 1.5, "store": 0.5},
            "1": {"vip": 1, "type": 1, "points": 100, "sns_gift": 2, "store": 0.29, "frame_id": 4,
                  "daily_bonus": 1.5, "sp_bonus": 300, "sp_bonus_time": 3600},
            "2": {"vip": 2, "type": 2, "points": 500}},
    "daily": {"3": {"value": 400}},
    "string": {"9": {"text": "gift"}, "12": {"text": "won {0}"}, "107": {"text": "{0}/{1}/{2}"},
               "109": {"text": "+{0}"}, "1501": {"text": "invited"},
               "2501": {"text": "spin {0}<br />of {1}"}, "2512": {"text": "{0} of {1}"},
               "2601": {"text": "{0}"}, "2602": {"text": "{0} ticket"}, "2721": {"text": "card"}},
    "weekly_quest": {"1": {"id": 1, "aim_id": 12, "aim_value": 5000, "reward_id": 1, "reward_value": 2500},
                     "2": {"id": 2, "aim_id": 1, "aim_value": 10}},
    "daily_quest": {"101": {"id": 101, "next_id": 201, "aim_id": 1, "aim_value": 10, "reward_ticketId": 21},
                    "201": {"id": 201, "aim_id": 12, "aim_value": 10000000},
                    "203": {"id": 203, "aim_id": 1, "aim_value": 5}, "302": {"id": 302, "aim_value": 1}},
    "slotlist_quest": {"301": {"id": 301}}
})";

/// A player whose events are recorded as lines, "name data".
struct Player {
    // An event that isn't in this list leaves no line, so a test can't notice it.
    Player() {
        for (const char* event : {"update_coin", "update_exp", "update_level", "update_mail", "update_item",
                                  "quest_update", "quest_complete", "bonus_time_change", "trial_time_change",
                                  "updata_rotary_table", "updata_vip_points", "updata_vip_level_up"})
            data.listen(event, [this](Event& e) {
                // An event without data gives just its name, such as "update_item"; with data it
                // gives "update_exp 310".
                events.push_back(e.data().isNone() ? e.type() : e.type() + " " + toJson(e.data()));
            });
    }
    // Empties the record as well, so the next call tells only what happened in between.
    std::vector<std::string> take() { return std::exchange(events, {}); }

    // The services must stay declared before the data, which is built on them and has to be
    // destroyed first.
    TestServices services{PLAYER_TABLES};
    UserData data{services};
    std::vector<std::string> events;
};
using Lines = std::vector<std::string>;

TEST(UserData, ReadsTheServersRecord) {
    Player player;
    // The mail is JSON inside JSON: a text with an object whose values are texts again. Letters c,
    // d and e are unusable in different ways, and f is a jackpot ticket, so five of the nine
    // entries become mail.
    Value reply = *parseJson(R"({
        "name": "Guest", "coin": 1000, "exp": 120, "level": 1, "vp": 100, "lucky": [10, 20], "trial": 2,
        "weeklyQuest": {"2": {"progress": 3, "collected": true}, "1": {}, "99": {"progress": 1}},
        "dailyQuest": {"203": {}, "101": {"progress": 4}, "302": {}}, "bonus_time": 1,
        "mail": "{\"a\":\"[12,\\\"u7\\\",100,\\\"Ann\\\"]\",\"b\":\"[2,12,500]\",\"c\":\"[5]\",\"d\":\"[oops\",\"e\":7,\"f\":\"[11,21]\",\"g\":\"[4,3]\",\"h\":\"[6,0,1,2,3000]\",\"i\":\"[9,\\\"u8\\\",60]\"}",
        "mailto": "[damaged"})");
    player.data.initialize(reply);
    EXPECT_EQ(player.data.firstSlot, 105);
    EXPECT_EQ(player.data.vip(), 1);
    EXPECT_EQ(player.data.lucky, (std::vector<double>{10, 20}));
    // A time that the reply lacks reads as NaN, and the damaged list of recipients as an empty
    // list.
    EXPECT_TRUE(std::isnan(player.data.onsaleTime()));
    EXPECT_EQ(player.data.getRecipients(), Value::list());
    EXPECT_EQ(player.data.firstJackpotTicketId(), "f");

    std::string mails;
    for (const auto& mail : player.data.getMail())
        mails += fmt::format("{} {} {} {} {} {}\n", mail->mailId, mail->from, mail->fromUID, mail->type,
                             mail->msg, numberText(mail->reward));
    // Letter a carries 100 coins, which the sns_gift of 2 at VIP level 1 doubles to 200.
    EXPECT_EQ(mails, "a Ann u7 201 gift 200\nb system system system won 500 500\n"
                     "g system system system +0 NaN\nh system system system 1/2/$3,000 3000\n"
                     "i invite_reard u8 system invited 60\n");

    // Quest 99 has no row in the table and is left out.
    EXPECT_EQ(player.data.sortedWeeklyQuest().size(), 2u);
    EXPECT_TRUE(player.data.weeklyQuest()[2]->hasCollected);
    std::vector<int> order;
    for (const auto& mission : player.data.sortedDailyQuest()) order.push_back(mission->id());
    EXPECT_EQ(order, (std::vector{101, 302, 203}));

    // The two seconds of trial in the reply count only once an activity is set.
    EXPECT_FALSE(player.data.isTrial());
    player.data.setActivityId(1);
    EXPECT_TRUE(player.data.isTrial());
    player.take();
    player.data.initialize(reply); // the second call must not start a second countdown
    // Reading the same reply again must not double the letters.
    EXPECT_EQ(player.data.mailLength(), 5);
    player.take();
    for (int i = 0; i < 5; ++i) player.services.clock.advance(1);
    // One second of bonus time and two of trial give three events in five seconds. A second
    // countdown would add lines, and so would one that runs on past 0.
    EXPECT_EQ(player.take(), (Lines{"bonus_time_change 0", "trial_time_change 1", "trial_time_change 0"}));
}

TEST(UserData, CountdownsKeepUpWithSlowFrames) {
    TestServices services("{}");
    UserData user(services);
    user.initialize(*parseJson(R"({"bonus_time": 100})"));
    for (int frame = 0; frame < 40; ++frame) services.clock.advance(1.1);
    // 40 frames of 1.1 seconds are 44 seconds, and 100 - 44 = 56. Counting one second per frame
    // would leave 60.
    EXPECT_EQ(user.bonusTime(), 56);
}

/// The store gives a VIP 15 % more, which must not bring parts of coins. A bet of all coins would miss them.
TEST(UserData, VipAdvantagesAreWholeCoins) {
    TestServices services(R"({"vip": {"0": {"type": 1, "store": 0.15, "sns_gift": 1.1}},
        "level": {"30": {"maxbet": 7000}}})");
    const UserData user(services);
    // 40 times the maxbet 7000 of level 30 times 20 is 5,600,000, and 15 % more makes 6,440,000.
    // Since 0.15 and 1.1 have no exact binary form, the products can land just beside a whole
    // number.
    EXPECT_EQ(user.getStoreCoin(40), 6'440'000);
    EXPECT_EQ(user.vipData().giftOf(10'000), 11'000);
}

/// The server lists a letter until it knows that the letter was opened.
TEST(UserData, AnOpenedLetterIsNotListedAgain) {
    TestServices services("{}");
    UserData user(services);
    const Value letters = *parseJson(R"({"7": "[3, \"hello\", 100]", "8": "[3, \"again\", 200]"})");
    user.addMail(user.processSystemMail(letters));
    // Opens letter 7. The server's list still holds both letters, so the next call must skip 7 as
    // opened and 8 as already present.
    user.deleteMail(0);
    user.addMail(user.processSystemMail(letters));
    ASSERT_EQ(user.mailLength(), 1);
    EXPECT_EQ(user.getMail().front()->mailId, "8");

    const Value ticket = *parseJson(R"({"dq101": "[11, 21, 101]"})");
    user.processSystemMail(ticket);
    // Spending hands out the ticket's entry. The ticket then stays away although the server lists
    // it again, until the entry is returned.
    const Value entry = user.spendJackpotTicket("dq101");
    user.processSystemMail(ticket);
    EXPECT_FALSE(user.hasJackpotTicket());
    user.returnJackpotTicket("dq101", entry);
    EXPECT_TRUE(user.hasJackpotTicket());

    // A new session forgets which letters were opened, because the same ids can now mean other
    // letters.
    user.beginSession();
    user.initialize(Value::object({{"mail", toJson(letters)}}));
    EXPECT_EQ(user.mailLength(), 2) << "another player's letters";
}

TEST(UserData, TheLevelFollowsTheExperience) {
    Player player;
    player.data.setExp(310);
    // The level jumps from 0 to 3 in one step and sends one event for it, not one per level.
    EXPECT_EQ(player.take(), (Lines{"update_exp 310", R"(update_level {"origin":0,"current":3})"}));
    player.data.setExp(8000); // the table lacks the level after 3
    EXPECT_EQ(player.take(), (Lines{"update_exp 8000"}));
    // Set by hand, since experience alone can't lead across the gap after level 3.
    player.data.level = 249;
    // Level 252 begins at 2e6 + 2e13, as checked below, and this amount lies above it.
    player.data.setExp(2e6 + 2.5e13);
    EXPECT_EQ(player.data.level, 252);

    LevelSetting beyond(player.services, 252);
    EXPECT_EQ(beyond.exp(), 2e6 + 2e13);
    // Above the table the maxbet is that of its last row, 250. A level in a gap of the table, such
    // as 40, throws instead.
    EXPECT_EQ(beyond.maxbet(), 7);
    EXPECT_EQ(LevelSetting(player.services, 250).exp(), 2e6);
    EXPECT_THROW(LevelSetting(player.services, 40), std::runtime_error);
}

TEST(UserData, TheVipLevelFollowsThePoints) {
    Player player;
    player.data.addVipPoints(99);
    EXPECT_EQ(player.take(), (Lines{"updata_vip_points 99"}));
    player.data.addVipPoints(1);
    EXPECT_EQ(player.take(), (Lines{"updata_vip_points 100", "updata_vip_level_up [0,1]"}));
    EXPECT_EQ(player.services.messages, (Lines{"VIP 0 -> 1"}));
    // 50 is the maxbet of level 30, and 1.29 comes from the store value 0.29 of VIP level 1, which
    // the player has just reached.
    EXPECT_DOUBLE_EQ(player.data.getStoreCoin(2), 2 * 50 * 20 * 1.29);

    // Level 9 has no row and falls back to 1, the highest level of type 1. vipMax and the level
    // for a number of points also take in VIP 2, which has another type.
    VipData vip(player.services, 9);
    EXPECT_EQ(vip.vipLevel(), 1);
    EXPECT_EQ(vip.maxLevel(), 1);
    EXPECT_EQ(vip.vipMax(), 2);
    EXPECT_TRUE(vip.isVipLevelMax(1));
    EXPECT_EQ(vip.getVipLevel(1e9), 2);
    // The coins are multiples of the maxbet 50 of level 30: 300 * 50 = 15,000 from sp_bonus and
    // 400 * 50 = 20,000 from the daily table.
    EXPECT_EQ(vip.getVipValue(1, 30),
              (std::array<std::string, 7>{"1", "frame_4", "29%", "x 1.5", "15,000", "01:00:00", "$20,000"}));
}

TEST(UserData, KeepsJackpotItemsAndExpectedPacks) {
    Player player;
    // Without a jackpot amount nothing is added: the count below is 2 after three calls, and there
    // are two events.
    player.data.addJackpotItem(7);
    EXPECT_FALSE(player.data.hasJackpotItem(7));
    player.data.addJackpotItem(7, 500);
    player.data.addJackpotItem(7, 300);
    // The later, smaller jackpot of 300 doesn't lower the 500.
    EXPECT_EQ(toJson(player.data.jp_items()), R"({"7":{"count":2,"jp":500,"consumable":1}})");
    EXPECT_EQ(player.take(), (Lines{"update_item", "update_item"}));

    auto pack = make<ItemPack>();
    pack->coins = 50, pack->rotary = 2, pack->vp_points = 5, pack->jp_items = {9};
    player.data.addItemPack(*pack, 1.5);
    EXPECT_EQ(player.take(), (Lines{R"(update_coin {"value":50,"time":1.5})", "updata_rotary_table",
                                    "updata_vip_points 5", "update_item"}));
    player.data.addItemPack(*pack);
    EXPECT_EQ(player.data.buyRotaryTable(), 4);
}

TEST(UserData, FindsTheQuestOfTheOpenMachine) {
    Player player;
    // No machine is open yet, so this update is dropped without an event.
    player.data.updateQuest(Value::object({{"current", 1}}));
    EXPECT_FALSE(player.data.slotQuest());
    player.services.machine = make<SlotSetting>(player.services, 301);
    player.data.updateQuest(Value::object({{"current", 1}}));
    QuestData* shown = player.data.slotQuest();
    EXPECT_EQ(shown->item(), 1);
    // The update has to change the existing object, because screens may hold the pointer as this
    // test does. An item of 0 is a value and must not turn into the default 1.
    player.data.updateQuest(Value::object({{"current", 2}, {"multiply", 5}, {"item", 0}}));
    EXPECT_EQ(shown->current(), 2);
    EXPECT_EQ(shown->item(), 0);
    EXPECT_EQ(player.data.completedQuest()->multiply(), 5);
    EXPECT_EQ(player.take(), (Lines{"quest_update", "quest_update", "quest_complete"}));
}

TEST(MissionRecords, HaveTextsForGoalAndReward) {
    TestServices services(PLAYER_TABLES);
    WeeklyQuest coins(services, 1, 1500), plain(services, 2);
    // Text numbers are 2500 plus the aim_id: aim 12 takes text 2512 and shows money, aim 1 takes
    // 2501.
    EXPECT_EQ(coins.aimHtmlString(), "$1,500 of $5,000");
    EXPECT_EQ(coins.rewardHtmlString(), "$2,500<br />1 ticket");
    EXPECT_EQ(plain.rewardHtmlString(), "1 ticket");

    DailyQuest daily(services, 101, 4);
    EXPECT_EQ(daily.aimHtmlString(), "spin 4 of 10<br />card");
    EXPECT_EQ(daily.level(), 0);
    daily.progress = 10;
    EXPECT_EQ(daily.level(), 1);
    // Moves on to the quest in next_id, 201, and starts its progress at 0. Quest 201 names no
    // successor, so the second upgrade leaves it as it is.
    daily.upgrade();
    EXPECT_EQ(daily.progress, 0);
    daily.progress = 2500000;
    EXPECT_EQ(daily.aimHtmlString(), "$2M of $10M");
    daily.upgrade(); // without effect at the last level
    EXPECT_EQ(daily.id(), 201);
}

TEST(RankData, KeepsTheHighestWinFirst) {
    // The win of "a" is a text and still counts as 300. Equal wins keep the order of the reply, a
    // before c.
    RankData rank(*parseJson(R"({"list": {"a": "300", "b": 500, "c": 300}, "rank": 4, "time": 60})"));
    using List = std::vector<RankData::Entry>;
    EXPECT_EQ(rank.list(), (List{{"b", 500}, {"a", 300}, {"c", 300}}));
    // 300 + 250 = 550 puts c first, so the shift removes c, and the player's own rank goes from 4
    // to 5.
    rank.addWinToUser("c", 250);
    rank.shiftFirstUser();
    EXPECT_EQ(rank.list(), (List{{"b", 500}, {"a", 300}}));
    EXPECT_EQ(rank.rank(), 5);
    EXPECT_EQ(rank.getUserRankIndex("c"), -1);
    // The time is up as soon as the elapsed time equals it.
    rank.elapsedTime = 60;
    EXPECT_TRUE(rank.isExpiration());

    RankData empty;
    EXPECT_TRUE(empty.isEmpty());
    empty.addWinToUser("a", 5);
    EXPECT_EQ(empty.list(), (List{{"a", 5}}));
}

}
