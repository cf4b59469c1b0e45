/*
 * Plays spins against the offline simulation and checks its answers: wins, jackpots, free spins,
 * bonus games and quest meters. A test first enters a machine, then sends the strips of the next
 * window over the bus and asks for an answer. Free spins left and the progress of quests live on
 * in the simulation between these calls, so the order of the spins within a test matters.
 */
#include "simulation/OfflineSpins.h"
#include "definition/SlotId.h"
#include "tests/rules/TestMachine.h"

namespace dunmire {

/// A machine whose next window the test chooses. All random numbers are the lowest possible.
class OfflineSpinsTest : public testing::Test {
protected:
    void enter(std::string_view slot = "{}", std::string_view payTable = "{}", int id = 105) {
        machine = std::make_unique<TestMachine>(slot, payTable, id);
        machine->services.chance = Random([] { return 0.0; });
        spins.setSlotSetting(machine->setting);
        spins.setTestMode(TestDefaultSpinResult::FAST_TEST);
        spins.setDebugData(nullptr, 0);
    }
    Value spin(std::string_view cells, int line = 4) {
        auto window = TestMachine::window(cells);
        // The window is numbered row by row, but a strip is a column: column 1 takes the cells 1,
        // 6 and 11.
        Value strips = Value::list();
        for (int col = 0; col < 5; ++col)
            strips.push(Value::list({window[col], window[col + 5], window[col + 10]}));
        // Has to go out before the question below, which is answered with these strips.
        machine->services.bus.dispatch("slot_change_reels", strips);
        Value answer = spins.getDebugData(Value::object({{"bet", 100}, {"line", line}, {"slot", 1}}));
        EXPECT_EQ(answer["error"], Value(0));
        if (!machine->setting->isRoom()) EXPECT_EQ(answer["data"]["result"].size(), 15);
        return answer["data"];
    }

    std::unique_ptr<TestMachine> machine;
    OfflineSpins spins;
};

TEST_F(OfflineSpinsTest, PayLinesAndTheJackpot) {
    enter(R"({"jp_items": [31, 32]})");
    Value line = spin("AAAA. BBB..");
    EXPECT_EQ(line["win"], Value(3200));
    EXPECT_EQ(line["jp"], Value(29'674'727'005'000));
    EXPECT_EQ(line["jp_id"], Value(31));
    EXPECT_EQ(line["test"], Value(true));
    EXPECT_EQ(spin("AAAA. BBB..", 1)["win"], Value(1200));

    Value jackpot = spin("J.J.J .J.J. J....");
    EXPECT_EQ(jackpot["win"], Value(296'747'270'046));
    EXPECT_EQ(jackpot["jp"], Value(29'674'727'004'600)) << "in hundredths, like all amounts of jackpots";
    EXPECT_EQ(jackpot["new_jp"], Value(89'999'999'900'000));
    EXPECT_EQ(jackpot["quest"]["current"], Value(95));
    EXPECT_FALSE(jackpot.has("test"));
    // This is 400 hundredths above new_jp, or 4, which is one percent of the bet of 100 on 4
    // lines.
    EXPECT_EQ(spin("A")["jp"], Value(89'999'999'900'400));
}

TEST_F(OfflineSpinsTest, ABonusGameHasItsList) {
    enter("{}", "{}", SlotId::FARM);
    Value bonus = spin("AAABN N.N.N");
    EXPECT_EQ(bonus["bonus"], Value::list({1, 1, 1, 1}));
    EXPECT_EQ(bonus["win"], Value(1000)) << "the line beside it; the bonus game pays on its own";
}

TEST_F(OfflineSpinsTest, FreeSpinsAreCounted) {
    // With scatter_mode_base 2 the last list starts at two scatters: 2 win 99 free spins, 3 win 10
    // and 4 win 5.
    constexpr const char *PAYOUTS = R"({"payouts": [[], [], [], [], [], [], [3, 4], [99, 10, 5]]})",
                         *TABLE = R"({"scatter_mode_base": 2})";
    enter(PAYOUTS, TABLE);
    Value start = spin("S.S.S");
    EXPECT_EQ(start["scatter"], Value(10));
    EXPECT_FALSE(start.has("isScatter"));
    Value next = spin("A");
    EXPECT_EQ(next["scatter"], Value(9));
    EXPECT_EQ(next["isScatter"], Value(true));
    // 9 were left; this spin uses one and its four scatters add 5.
    EXPECT_EQ(spin("S.S.S ..S")["scatter"], Value(13));
    for (int left = 12; left > 0; --left) EXPECT_EQ(spin("A")["scatter"], Value(left));
    // This is the last free spin: with none left, the key is missing. The spin after it is paid,
    // so isScatter is missing, too.
    EXPECT_FALSE(spin("A").has("scatter"));
    EXPECT_FALSE(spin("A").has("isScatter"));

    // during lucky spins two scatters suffice
    spin("L.L.L L....");
    // The four symbols above win four lucky spins, and three of them are used up here.
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(spin("A").has("scatter"));
    EXPECT_EQ(spin("S.S..")["scatter"], Value(99)) << "the fourth";
    enter(PAYOUTS, TABLE);
    // Plays 99 spins, enough to use up the free spins won above, before two scatters are tried
    // again.
    for (int left = 98; left >= 0; --left) spin("A");
    EXPECT_FALSE(spin("S.S..").has("scatter"));

    enter(PAYOUTS, TABLE, 249);
    EXPECT_EQ(spin("S.S.S")["args2"], Value(3));
}

TEST_F(OfflineSpinsTest, FreeSpinsPayTheWildsThatTheyShow) {
    enter("{}", R"({"scatter_mode_base": 3})", SlotId::NIGHT_OF_ZOMBIE);
    spin("SSS");
    // The wilds stay on the cells 0, 1 and 2 of the scatters and make five of a kind with the two
    // A beside them.
    const Value stay = spin("...AA");
    EXPECT_EQ(stay["result"][0], Value(4)) << "a wild";
    EXPECT_EQ(stay["win"], Value(1400));
}

/// This bonus game gives free spins whose wins count five times.
TEST_F(OfflineSpinsTest, FreeSpinsOfABonusGamePayItsFactor) {
    enter(R"({"bonusClass": "views.Known",
              "bonus_payout": {"count": [8], "multiply": [5], "multiplyProb": [[1]]}})",
          "{}", SlotId::CHINESE_ZOMBIE2);
    EXPECT_EQ(spin("NNN")["bonus"], Value::list({8, 5}));
    // The bonus gave a count of 8 and a factor of 5: eight spins pay 5 times 1000, and the ninth
    // pays 1000 again.
    for (int i = 0; i < 8; ++i) EXPECT_EQ(spin("AAA")["win"], Value(5000));
    EXPECT_EQ(spin("AAA")["win"], Value(1000));
}

/// The screen says that the next spin is paid.
TEST_F(OfflineSpinsTest, FreeSpinsEndWhenThePlayerLeaves) {
    enter("{}", R"({"scatter_mode_base": 3})", SlotId::NIGHT_OF_ZOMBIE);
    spin("SSS");
    // The callback now denies that the spin is free, so no wilds complete the line, and the window
    // that pays 1400 with them pays nothing.
    spins.setSlotSetting(machine->setting, [] { return false; });
    spins.setTestMode(TestDefaultSpinResult::FAST_TEST);
    EXPECT_EQ(spin("...AA")["win"], Value(0));
}

TEST_F(OfflineSpinsTest, QuestProgressGrows) {
    enter(R"({"mode": 4})");
    struct {
        int index, current, bet;
    } quests[] = {{3, 95, 5}, {3, 100, 10}, {3, 100, 15}, {4, 5, 1005}};
    // The meter grows by 5 with a spin. Once it is full, one more spin reports 100 together with a
    // multiply, and the spin after that starts quest 4 at 5.
    for (auto [index, current, bet] : quests) {
        Value quest = spin("A")["quest"];
        EXPECT_EQ(quest["index"], Value(index));
        EXPECT_EQ(quest["current"], Value(current));
        EXPECT_EQ(quest["bet"], Value(bet));
        EXPECT_EQ(quest.has("multiply"), bet == 15);
    }
}

TEST_F(OfflineSpinsTest, TheHorsemansMeterStartsTheBonusGame) {
    enter(R"({"bonus_payout": {"multiple": [7], "pick": [{"nextProb": 0}]}})", "{}", 222);
    EXPECT_FALSE(spin("A").has("bonus"));
    // This spin fills the meter, so its answer carries the bonus game as well as its own line win;
    // the next one starts again at 5.
    Value full = spin("AAA");
    EXPECT_EQ(full["quest"]["current"], Value(100));
    EXPECT_EQ(full["bonus"], Value::list({7}));
    EXPECT_EQ(full["win"], Value(1000));
    Value next = spin("A");
    EXPECT_EQ(next["quest"]["current"], Value(5));
    EXPECT_EQ(next["quest"]["bet"], Value(50));
    EXPECT_FALSE(spin("J.J.J .J.J. J....").has("quest")) << "a jackpot leaves the meter as it is";
}

TEST_F(OfflineSpinsTest, ARoomGetsOneWindowForEachMachine) {
    enter(R"({"mode": 7, "bet_level": [10, 500]})");
    machine->services.bus.dispatch("slot_change_reels", *parseJson("[[1], [1], [1], [2], [2]]"));
    // betLevel counts from 1, so 2 means the bet of 500. Each of the three machines wins 40 times
    // that.
    Value reply = spins.getDebugData(Value::object({{"slotCount", 3}, {"betLevel", 2}}))["data"];
    EXPECT_EQ(reply["result"].size(), 3);
    EXPECT_EQ(reply["win"], Value::list({20000, 20000, 20000}));
    EXPECT_EQ(reply["jp"], Value::list());
    machine->services.bus.dispatch("slot_change_reels", *parseJson("[[9], [1], [2], [2], [2]]"));
    reply = spins.getDebugData(Value::object({{"slotCount", 1}, {"betLevel", 1}}))["data"];
    EXPECT_EQ(reply["win"], Value::list({123'456'789'012}));
}

/// Its second window wins the free spins; the first of these shows wilds.
TEST_F(OfflineSpinsTest, TheWildsOfARoomStayDuringFreeSpins) {
    bool isFreeSpin = false;
    enter(R"({"mode": 7, "bet_level": [10]})", "{}", SlotId::KRAMPUS);
    // The simulation asks this callback whether a round is free, so flipping the flag is enough to
    // start and end the free spins.
    spins.setSlotSetting(machine->setting, [&] { return isFreeSpin; });
    const auto wilds = [this] {
        const Value data =
            spins.getDebugData(Value::object({{"slotCount", 2}, {"betLevel", 1}}))["data"]["result"];
        return std::pair(data[0][1] == Value(4), data[1][1] == Value(4));
    };
    wilds(), wilds();
    isFreeSpin = true;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(wilds(), std::pair(true, true));
    isFreeSpin = false;
    EXPECT_EQ(wilds(), std::pair(false, false));
}

}
