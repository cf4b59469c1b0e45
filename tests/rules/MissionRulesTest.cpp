/*
 * Checks how bets, wins and bonus games move the progress of missions. The fixture owns the weekly
 * and daily missions and the rules work on those same maps, so a test calls the rules and then
 * reads the progress, or the log that the two callbacks write. Weekly missions are keyed by their
 * goal, so "12:100" means that goal 12 has moved by 100.
 */
#include "utils/MissionRules.h"
#include "datas/SpinResult.h"
#include "tests/rules/TestServices.h"

namespace dunmire {

/// One mission for every goal; the daily missions have a second level.
struct Missions : testing::Test {
    Missions() {
        rules.onWeeklyFinished = [this](WeeklyQuest& mission) { log += fmt::format("w{} ", mission.id()); };
        rules.onDailyFinished = [this](DailyQuest& mission) { log += fmt::format("d{} ", mission.id()); };
    }
    // Each call replaces the whole table by this one row, so the mission has to be built before
    // the next call.
    void add(int aim, double goal) {
        Value row = Value::object({{"id", aim}, {"aim_id", aim}, {"aim_value", goal}});
        services.tables.set("weekly_quest", Value::object({{std::to_string(aim), row}}));
        weekly[aim] = make<WeeklyQuest>(services, aim);
    }
    /// Missions whose progress has changed, and by how much.
    std::string moved() {
        std::string text;
        for (auto& [aim, mission] : weekly) {
            if (mission->progress > 0) text += fmt::format("{}:{} ", aim, mission->progress);
            mission->progress = 0;
        }
        return text;
    }
    // The bet is 5 on 20 lines, 100 in all, so a win of 1500 pays 15 times the bet.
    static Ref<SpinResult> result(double win, std::vector<int> wins = {}) {
        auto result = make<SpinResult>(5, 20, Value::object({{"win", win}}));
        SpinResult::Wins bingos;
        for (int type : wins) bingos.push_back(make<BingoData>(Win{.type = type}));
        result->setBingo(bingos);
        return result;
    }
    Ref<SlotSetting> machine(int id, int mode) {
        services.tables.set("slotlist_vip",
                            Value::object({{"1", Value::object({{"id", id}, {"mode", mode}})}}));
        return make<SlotSetting>(services, id);
    }

    TestServices services;
    WeeklyQuests weekly;
    DailyQuests daily;
    MissionRules rules{weekly, daily};
    std::string log;
};

TEST_F(Missions, AreCompletedOnce) {
    add(12, 1000);
    weekly[12]->progress = 900;
    // 900 + 300 would be 1200, but the progress stops at the goal of 1000; the second call neither
    // moves it nor logs again.
    rules.advance(12, 300);
    rules.advance(12, 300);
    EXPECT_EQ(weekly[12]->progress, 1000);
    EXPECT_EQ(log, "w12 ");
}

TEST_F(Missions, CompletedDailyMissionsCountForTheirOwnMission) {
    services.add(R"({"daily_quest": {"101": {"id": 101, "next_id": 201, "aim_id": 1, "aim_value": 2},
        "201": {"id": 201, "aim_id": 1, "aim_value": 9}, "102": {"id": 102, "aim_id": 18, "aim_value": 3}}})");
    daily[101] = make<DailyQuest>(services, 101, 1);
    daily[102] = make<DailyQuest>(services, 102, 2);
    // Mission 101 goes from 1 to its goal of 2, which itself counts 1 for goal 18 and takes
    // mission 102 from 2 to 3. That happens before 101 is logged, hence the order d102, d101. Then
    // 101 gives way to its next_id with progress 0, under the same key, while 102 has no next one
    // and stays at 3.
    rules.advance(1, 1);
    EXPECT_EQ(log, "d102 d101 ");
    EXPECT_EQ(daily[101]->id(), 201);
    EXPECT_EQ(daily[101]->progress, 0);
    EXPECT_EQ(daily[102]->progress, 3);
}

TEST_F(Missions, RoundsCountForTheirGoals) {
    for (int aim = 1; aim <= 18; ++aim) add(aim, 1e9);
    auto online = machine(105, 2);
    using Round = std::vector<Ref<SpinResult>>;
    struct Case {
        Round round;
        const SlotSetting* machine;
        bool freeSpin;
        const char* moved;
    };
    // A free spin moves goal 15 but not goal 12, since nothing is bet. The four results of the
    // last case are one round: they bet 400, and 1500 is only 3.75 times that, so goal 10 does not
    // move.
    for (const auto& [round, machine, freeSpin, expected] : std::initializer_list<Case>{
             {Round{result(0)}, online.get(), false, "12:100 "},
             {Round{result(1500, {1})}, online.get(), false, "10:1 11:1500 12:100 "},
             {Round{result(1500, {1})}, nullptr, false, "11:1500 12:100 "},
             {Round{result(1500, {1, 2})}, online.get(), true, "11:1500 15:1500 "},
             {Round{result(1500, {2})}, online.get(), false, "5:1 11:1500 12:100 "},
             {Round{result(1500, {1}), result(0), result(0), result(0)}, online.get(), false,
              "11:1500 12:400 "},
         }) {
        rules.countRound(round, machine, freeSpin);
        EXPECT_EQ(moved(), expected);
    }
    rules.countBonus(700, *result(1500), online.get());
    EXPECT_EQ(moved(), "2:1 10:1 11:700 16:700 ");
}

/// A room has a tier above the big win.
TEST_F(Missions, EveryWinFromABigOneOnCountsAsABigWin) {
    add(10, 1e9);
    const auto room = machine(401, 7);
    // These wins pay 19, 21 and 175 times the bet of 100; the last two count.
    for (double win : {1900, 2100, 17500}) {
        const Ref<SpinResult> round[] = {result(win, {1})};
        rules.countRound(round, room.get(), false);
    }
    EXPECT_EQ(weekly[10]->progress, 2);
}

TEST_F(Missions, ABonusGameThatOnlySelectsFreeSpinsDoesNotCount) {
    for (int aim = 1; aim <= 18; ++aim) add(aim, 1e9);
    rules.countBonus(700, *result(1500), machine(228, 2).get());
    EXPECT_EQ(moved(), "10:1 11:700 ");
}

TEST_F(Missions, PayTheRewardOfTheirRow) {
    services.add(R"({"level": {"3": {"exp": 1000}, "4": {"exp": 3000}}})");
    using Reward = WeeklyQuest::Reward;
    // Experience is a share of the level: 10 percent of the 2000 between 1000 at level 3 and 3000
    // at level 4 gives 200.
    const std::pair<int, Reward> cases[] = {{1, {.coins = 10}},     {2, {.coins = 10}},      {3, {.exp = 200}},
                                            {4, {.vipPoints = 10}}, {6, {.wheelSpins = 10}}, {5, {}}};
    for (const auto& [kind, reward] : cases) {
        services.tables.set("weekly_quest",
                            Value::object({{"1", Value::object({{"reward_id", kind}, {"reward_value", 10}})}}));
        EXPECT_EQ(WeeklyQuest(services, 1).reward(3), reward) << kind;
    }
}

}
