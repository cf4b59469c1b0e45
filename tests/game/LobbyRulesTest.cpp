/*
 * Checks the lobby's decisions from tables of cases: the state of tiles, which machines are
 * listed, the order of welcome windows, the time left of news, and the steps of the experience
 * bar. The fixture supplies one player, whose level, points and activity the tests set before they
 * ask, and builds machines from single table rows. The player is shared by the cases of a test, so
 * a case has to undo what it changes.
 */
#include "views/scene/contexts/casino/lobby/LobbyRules.h"
#include "datas/UserData.h"
#include "tests/rules/TestServices.h"
#include "views/scene/display/topbanner/ExperienceSteps.h"

namespace dunmire {

class LobbyRules : public testing::Test {
protected:
    // Declared before the player, which is constructed from it. Ten points make VIP level 1 and
    // twenty make level 2.
    TestServices services{R"({"vip": {"0": {"type": 1}, "1": {"type": 1, "points": 10},
                                      "2": {"type": 1, "points": 20}}})"};
    UserData player{services};

    /// A machine from a row of a slot list.
    SlotSetting machine(std::string_view row) {
        Value columns = *parseJson(row);
        columns.set("id", 7);
        // Each machine gets tables of its own, since all use id 7. They are held by pointer, so
        // that they stay in place when the list grows under machines made earlier.
        rows.push_back(std::make_unique<TestServices>());
        rows.back()->tables.set("slot_resource", Value::object({{"android", Value::object()}}));
        rows.back()->tables.set("slotlist_online", Value::object({{"7", columns}}));
        return SlotSetting(*rows.back(), 7);
    }
    std::vector<std::unique_ptr<TestServices>> rows;
};

TEST_F(LobbyRules, ATileIsLockedByLevelAndState) {
    player.level = 5;
    player.setVipPoints(10);
    using enum TileState;
    struct Case {
        const char *hall, *row;
        TileState without, onTrialTime; ///< expected state without the trial event and during it
    };
    // A level equal to the player's is enough. The quest and VIP halls ignore the level, as the
    // rows with 99 show, and a quest row without is_lock counts as locked. The trial opens what is
    // locked by level, quest or VIP, but not what is coming soon.
    for (const Case& c : {
             Case{"online", R"({"type": 1, "level": 5})", open, open},
             {"online", R"({"type": 1, "level": 6})", needsLevel, onTrial},
             {"classic", R"({"type": 3, "level": 6})", needsLevel, onTrial},
             {"online", R"({"type": 4})", comingSoon, comingSoon},
             {"online", R"({"type": 5})", comingSoon, comingSoon},
             {"online", R"({"type": 6})", open, open},
             {"quest", R"({"type": 1, "level": 99, "is_lock": false})", open, open},
             {"quest", R"({"type": 1})", needsQuest, onTrial},
             {"quest", R"({"type": 4, "is_lock": false})", comingSoon, comingSoon},
             {"vip", R"({"type": 1, "level": 99, "vip_level": 1})", open, open},
             {"vip", R"({"type": 1, "vip_level": 2})", needsVip, onTrial},
         }) {
        SlotSetting tile = machine(c.row);
        player.trial = 0;
        EXPECT_EQ(tileState(tile, c.hall, player), c.without) << c.hall << c.row;
        player.trial = 60;
        // The trial time is set together with a running activity. The id goes back to 0
        // afterwards, so that the next case starts without the event.
        player.setActivityId(1);
        EXPECT_EQ(tileState(tile, c.hall, player), c.onTrialTime) << c.hall << c.row;
        player.setActivityId(0);
    }
}

TEST_F(LobbyRules, AHiddenMachineReturnsWhenTheServerSaysSo) {
    struct Case {
        int table;
        std::vector<std::pair<int, bool>>
            lobbies; ///< states that the server sends, and whether the lobby shows the machine
    };
    // The first 0 after a shown 1 still lists the machine, but it is remembered, so the next 0
    // hides it until another state arrives. A machine with type 0 in its table stays hidden for
    // both states sent.
    for (const Case& c : {Case{1, {{1, true}, {0, true}, {0, false}, {0, false}, {1, true}, {4, true}}},
                          Case{0, {{1, false}, {2, false}}}}) {
        SlotSetting tile = machine(fmt::format(R"({{"type": {}}})", c.table));
        for (auto [status, shown] : c.lobbies) {
            // Each step builds on the state stored by the one before, so the test stops at the
            // first wrong answer.
            ASSERT_EQ(isListed(tile, Value::object({{"type", status}})), shown) << c.table << " " << status;
            if (shown) tile.setLobbyType(status);
        }
    }
}

TEST_F(LobbyRules, AQuestMachineOpensAfterThePreviousOne) {
    player.setQuest(*parseJson(R"({"301": {"index": 3}})"));
    struct Case {
        const char* row;
        bool open;
    };
    // The player is at index 3 in quest 301: that is past a list of two quests but not past one of
    // three. Without a list, an entry for the parent is enough, and 302 has none.
    for (const Case& c : {Case{R"({"parent_slot": 0, "quest": [1, 2, 3, 4]})", true},
                          {R"({"parent_slot": 301, "quest": [1, 2]})", true},
                          {R"({"parent_slot": 301, "quest": [1, 2, 3]})", false},
                          {R"({"parent_slot": 301})", true},
                          {R"({"parent_slot": 302})", false}}) {
        EXPECT_EQ(isQuestOpen(machine(c.row), player), c.open) << c.row;
    }
}

TEST_F(LobbyRules, OrderTheWelcomeWindows) {
    auto order = [](const Arrival& arrival) {
        std::string letters;
        // The enum value is the position in the string, so the letters must follow the order of
        // WelcomeWindow.
        for (WelcomeWindow window : welcomeWindows(arrival)) letters += "FSNDWIO"[int(window)];
        return letters;
    };
    EXPECT_EQ(order({}), "");
    EXPECT_EQ(order({.wheelSpins = true, .hasPlayed = true}), "") << "without a daily bonus nothing else";
    EXPECT_EQ(order({.fanGift = true, .notificationGift = true, .hasPlayed = true}), "FN");
    EXPECT_EQ(order({.dailyBonus = true}), "D");
    EXPECT_EQ(order({.shareGift = true, .dailyBonus = true, .hasPlayed = true}), "SDIO");
    EXPECT_EQ(order({true, true, true, true, true, true}), "FSNDWIO");
}

TEST_F(LobbyRules, TheTimeLeftOfNewsIsFormatted) {
    // Exactly an hour is still written as 60:00, and exactly a day as 24:00:00. Beyond a day the
    // seconds are dropped: 277620 is 3 days and 18420 seconds, or 05:07.
    for (const auto& [seconds, text] : {std::pair{5, "00:05"},
                                        {3600, "60:00"},
                                        {3661, "01:01:01"},
                                        {86400, "24:00:00"},
                                        {90061, "1 Day 01:01"},
                                        {277620, "3 Days 05:07"}})
        EXPECT_EQ(newsTime(seconds), text);
}

TEST(ExperienceBar, FillsOnceForEachLevel) {
    // levels 0 to 3 begin at 0, 100, 300 and 600
    auto threshold = [](int level) {
        constexpr double ALL[] = {0, 100, 300, 600};
        // No amount reaches the infinite threshold, so level 3 takes whatever is left.
        return level < 4 ? ALL[level] : std::numeric_limits<double>::infinity();
    };
    using Steps = std::vector<double>;
    struct Case {
        double experience;
        int level;
        Steps steps;
    };
    // Each step is what the bar gains within one level. 350 from level 0 fills 100, then 200 up to
    // 300, and leaves 50. Exactly 100 fills the first level and begins the next with 0.
    for (const Case& c : {Case{40, 0, {40}},
                          {100, 0, {100, 0}},
                          {350, 0, {100, 200, 50}},
                          {350, 1, {200, 50}},
                          {1000, 2, {300, 400}},
                          {1000, 3, {400}}})
        EXPECT_EQ(experienceSteps(c.experience, c.level, threshold), c.steps)
            << c.experience << " at " << c.level;
    // Every threshold is 0 here, so climbing while the experience suffices would never stop.
    EXPECT_EQ(experienceSteps(5, 0, [](int) { return 0.0; }), Steps{5})
        << "a table without progress has an end";
}

}
