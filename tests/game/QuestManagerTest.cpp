/*
 * Checks how weekly and daily missions advance with the events of the game, and when the manager
 * asks the server to collect a mission or to send new ones. The fixture supplies the mission
 * tables; a test fills in the user's missions and calls init(), after which events on the bus
 * count. Tests move the clock by hand, read the requests with sent() and reply with answer().
 * Finished missions are announced on the bus, where the fixture writes them down.
 */
#include "services/QuestManager.h"
#include "datas/RankData.h"
#include "datas/SpinResult.h"
#include "tests/game/Session.h"

namespace dunmire {

struct QuestManagerTest : Session {
    QuestManagerTest() {
        // Weekly mission 1 needs 1000 points and mission 6 a single one. Daily mission 105 gives a
        // ticket and is followed by 205, while 101 has neither a reward nor a successor.
        services.add(R"({
            "weekly_quest": {"1": {"id": 1, "aim_id": 12, "aim_value": 1000}, "6": {"id": 6, "aim_id": 6, "aim_value": 1}},
            "daily_quest": {"105": {"id": 105, "next_id": 205, "aim_id": 18, "aim_value": 1, "reward_ticketId": 21},
                            "205": {"id": 205, "aim_id": 18, "aim_value": 1}, "101": {"id": 101, "aim_id": 1, "aim_value": 1}}})");
        services.bus.listen("finish_weekly_quest", [this](Event& event) {
            auto* mission = event.data().handle<WeeklyQuest>();
            finished += fmt::format("weekly {} {} ", mission->id(), mission->ticketReward());
        });
        services.bus.listen("finish_daily_quest", [this](Event& event) {
            auto* mission = event.data().handle<DailyQuest>();
            finished += fmt::format("daily {} {} ", mission->id(), mission->progress);
        });
    }
    Ref<SpinResult> spin() { return make<SpinResult>(15, 20, Value::object()); }

    std::string finished;
    Ref<QuestManager> manager = make<QuestManager>(
        QuestManager::Surroundings{.services = services,
                                   .user = user,
                                   .connection = [this]() -> SlotConnection& { return *connection; },
                                   .spin = [] { return std::nullopt; }});
};

TEST_F(QuestManagerTest, CollectsFinishedWeeklyMissions) {
    // Mission 6 is already at its aim, so init() alone must lead to its collection. Mission 1
    // still lacks 100.
    user.resetWeeklyQuest(*parseJson(R"({"1": {"progress": 900}, "6": {"progress": 1}})"), 500);
    services.bus.dispatch("slot_spin_result", spin()); // nothing counts before init()
    manager->init();
    services.clock.advance(2.1);
    EXPECT_EQ(sent(), "35 {\"questId\":6}\n");
    answer(35, 0, R"({"questId": 6, "ticketReward": 700})");
    EXPECT_EQ(finished, "weekly 6 700 ");

    services.bus.dispatch("slot_spin_result", spin());
    EXPECT_EQ(user.weeklyQuest()[1]->progress, 1000);
    // The collection is requested about two seconds after the mission is complete: nothing after
    // 1.9, the request after 2.1.
    services.clock.advance(1.9);
    EXPECT_EQ(sent(), "");
    services.clock.advance(0.2);
    EXPECT_EQ(sent(), "35 {\"questId\":1}\n");
    // An error leaves the mission uncollected and unannounced, so it can be requested again.
    answer(35, 8, R"({"questId": 1})");
    EXPECT_FALSE(user.weeklyQuest()[1]->hasCollected);
    EXPECT_EQ(finished, "weekly 6 700 ");

    // the collection is requested again after the server's missions have arrived, even if another answer comes
    // before them
    connection->weeklyQuestService().collect(6);
    services.clock.advance(10);
    EXPECT_EQ(sent(), "35 {\"questId\":6}\n35 0\n");
    // One reply answers both requests. The first answer has no missions and must not set off the
    // retry; the second brings mission 1 at 1000, and its collection follows after the usual wait.
    // Doubled braces are single ones in the formatted text.
    http->answer({.status = 200,
                  .body = fmt::format(R"({{"sn":{},"cmds":[{{"cid":35,"error":0,"data":{{}}}},
        {{"cid":35,"error":0,"data":{{"weeklyQuest":{{"1":{{"progress":1000}}}},"weeklyQuestTime":500}}}}]}})",
                                      sn)});
    services.clock.advance(2.1);
    EXPECT_EQ(sent(), "35 {\"questId\":1}\n");
}

TEST_F(QuestManagerTest, DailyMissionsGiveTickets) {
    user.resetDailyQuest(*parseJson(R"({"101": {}, "105": {}})"), 500);
    manager->init();
    // One event completes both missions, since each has an aim of 1.
    services.bus.dispatch("slot_spin", 300);
    EXPECT_EQ(finished, "daily 105 1 daily 101 1 ");
    // The key is made of "dq" and the mission's id, and 21 is the reward_ticketId from the table.
    // Mission 101 adds no entry.
    EXPECT_EQ(toJson(user.jackpotTicket()), R"({"dq105":[10,21,105]})");
    // The successor takes the place of the finished mission, still under the old key 105.
    EXPECT_EQ(user.dailyQuest()[105]->id(), 205);
}

TEST_F(QuestManagerTest, QueriesUntilTheServerSendsNewMissions) {
    // Fixes the random values, so the next query can be pinned down: after an answer with a time
    // of 0 it comes between 7.4 and 7.6 seconds later.
    services.chance = Random([] { return 0.5; });
    user.initialize(*parseJson(R"({"weeklyQuestTime": 2, "dailyQuestTime": 9000})"));
    services.clock.advance(1);
    services.clock.advance(1); // the countdown ends while the tables are still loading
    EXPECT_EQ(sent(), "35 0\n");
    answer(35, 0, R"({"weeklyQuest": {"1": {"progress": 5}}, "weeklyQuestTime": 0})");
    EXPECT_EQ(user.weeklyQuest()[1]->progress, 5);
    services.clock.advance(7.4);
    EXPECT_EQ(sent(), "");
    services.clock.advance(0.2);
    EXPECT_EQ(sent(), "35 0\n");
    answer(35, 0, R"({"weeklyQuest": {"1": {"progress": 6}}, "weeklyQuestTime": 600})");
    // A time above zero ends the queries. The countdown loses one each second, so 600 becomes 580.
    for (int i = 0; i < 20; ++i) services.clock.advance(1);
    EXPECT_EQ(sent(), "");
    EXPECT_EQ(user.weeklyQuestTime(), 580);
}

TEST_F(QuestManagerTest, QueriesAgainAfterARestartDuringTheWait) {
    // Ends with an answer whose time is 0, which leaves the manager waiting to query again.
    const auto runOut = [this] {
        user.initialize(*parseJson(R"({"weeklyQuestTime": 1, "dailyQuestTime": 9000})"));
        manager->init();
        services.clock.advance(1);
        EXPECT_EQ(sent(), "35 0\n");
        answer(35, 0, R"({"weeklyQuest": {}, "weeklyQuestTime": 0})");
    };
    runOut();
    // Drops the scheduled calls, the awaited query among them. The manager must not go on
    // believing that it is still waiting, or the second round would never query again.
    services.clock.purge();
    runOut();
    // Exactly one query may follow. Two would mean that both rounds had left a wait behind.
    services.clock.advance(10);
    EXPECT_EQ(sent(), "35 0\n");
}

TEST_F(QuestManagerTest, TournamentPlacesCountForMissions) {
    // Place 0 counts and must not be confused with false, which is no place at all. Place 6 is too
    // low for the mission.
    for (auto [me, progress] : {std::pair("false", 0), {"6", 0}, {"0", 1}}) {
        user.resetWeeklyQuest(*parseJson(R"({"6": {}})"), 500);
        manager->init();
        services.bus.dispatch("slot_tournament_result",
                              make<RankData>(*parseJson(fmt::format(R"({{"me": {}}})", me))));
        EXPECT_EQ(user.weeklyQuest()[6]->progress, progress) << me;
    }
}

}
