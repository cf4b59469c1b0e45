/*
 * Checks the tournament panels of slot machines and of VIP rooms against a scripted casino server.
 * A test writes the server's answer into a string, opens a panel through the context manager,
 * moves the engine's clock by hand, sends spin and win events and then compares label texts,
 * question times and result counts. The answer must be in place before the panel opens, because
 * the panel asks at once. Two derived fixtures know how to find texts in their own layouts.
 */
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "kit/controls/Label.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "scene/Text.h"
#include "tests/support/Casino.h"
#include "tests/support/Content.h"
#include "views/scene/contexts/casino/slots/games/VipTournamentContext.h"
#include "views/scene/contexts/casino/slots/online/games/TournamentContext.h"

namespace dunmire {

/// A tournament panel alone, on the real layout with small pictures. The server records the time of each
/// question.
class Tournaments : public Game {
protected:
    Casino casino;
    std::string standing;   ///< the server's answer
    std::vector<int> asked; ///< times of the questions, in seconds since the panel was opened
    int results = 0;
    double opened = 0;
    Ref<TournamentPanel> panel;

    void SetUp() override {
        platform.http = wayTo(casino, std::move(platform.http));
        Game::SetUp();
        app.runtime.random = Random(7);
        useContent("main", {"ui_common", "ui_common.collections", "ui_common.tournament", "rank"});
        useContent("slots", {"ui_slot_common.tournament"});
        for (const auto& [name, width] : {std::pair{"digest", 40}, {"detail", 60}, {"open", 10}})
            Assets::push(std::string("tournament::") + name,
                         Texture::create({width, 1, std::vector<uint8_t>(size_t(width) * 4)}));
        Qel::userData().setUID("me");
        Qel::userData().name = "Myself";
        // An empty `standing` is answered with code 5 and no data, anything else with code 0 and
        // the parsed text, which must be valid JSON. Times are cut to whole seconds.
        casino.commands[105] = [this](const Value&) {
            asked.push_back(int(now()));
            return standing.empty() ? Casino::Reply{5, {}} : Casino::Reply{0, *parseJson(standing)};
        };
        casino.reply(16, R"({"m1": "[6, 0, 1, 9, 5000]"})");
        Qel::eventBus().listen(SlotEvent::TOURNAMENT_RESULT,
                               [this](Event& event) { results += event.data().handle<RankData>() != nullptr; });
    }
    double now() { return (Qel::services().milliseconds() - opened) / 1000; }
    // The clock moves in steps of 1 ms, at most 300, and stops once the panel is open, so `opened`
    // is close to the true moment. A failed assertion returns from this helper but not from the
    // test. The name must be free, since a panel is added on each call.
    void open(Ref<TournamentPanel> made) {
        panel = made;
        Qel::contextManager().addContext("tournament", made);
        Qel::contextManager().open("tournament");
        for (int i = 0; i < 300 && !panel->isOpened(); ++i) engine.turn(0.001);
        ASSERT_TRUE(panel->isOpened());
        opened = Qel::services().milliseconds();
    }
    static void spin(double bet, std::optional<double> win = {}) {
        Qel::eventBus().dispatch(SlotEvent::SPIN, bet);
        if (win) Qel::eventBus().dispatch(SlotEvent::SHOW_WIN, Value::object({{"win", *win}}));
    }
    // Walks down one path segment at a time: "info_1/prizeText" is cut at 0 to 6 and 7 to 16, and
    // begin = 17 then ends the loop. A missing child or a parent that is no container turns the
    // walk to null, so the result is "?" and the comparison fails.
    static std::string textIn(const DisplayObject* layout, const std::string& path) {
        for (size_t begin = 0; layout && begin <= path.size();) {
            const size_t end = std::min(path.find('/', begin), path.size());
            const auto* container = dynamic_cast<const Sprite*>(layout);
            layout = container ? container->child(path.substr(begin, end - begin)) : nullptr;
            begin = end + 1;
        }
        if (auto* label = dynamic_cast<const kit::Label*>(layout)) return label->text();
        auto* field = dynamic_cast<const TextField*>(layout);
        return field ? field->text() : "?";
    }
    std::string take() {
        std::string seconds;
        for (int second : std::exchange(asked, {})) seconds += std::to_string(second) + " ";
        return seconds;
    }
};

/// The panel of a single machine.
class TournamentPanels : public Tournaments {
protected:
    Sprite& base() { return *panel->root()->child<Sprite>("tournament_base_ui"); }
    std::string text(const std::string& name) {
        return textIn(base().child<Sprite>("infoContainer")->child(size_t(0)), name);
    }
    void touch() {
        TouchEvent event({.phase = TouchEvent::Phase::began, .global = {}});
        base().dispatch(event);
    }
};

TEST_F(TournamentPanels, QueriesBecomeMoreFrequentTowardTheEnd) {
    standing = R"({"list": {"a": 5000}, "time": 1800, "prize": 100})";
    open(make<TournamentContext>());
    engine.advance(200);
    EXPECT_EQ(take(), "0 0 33 85 165 ") << "an idle player needs the news less and less";
    for (int i = 0; i < 60; ++i) {
        spin(100);
        engine.advance(1);
    }
    EXPECT_EQ(take(), "220 250 ");

    // This answer says 58 seconds each time it is given, so the panel stays near the end. The 60
    // seconds let the panel fetch it, and afterwards the questions come 5 seconds apart.
    standing = R"({"list": {"a": 5000}, "time": 58, "prize": 100})";
    engine.advance(60);
    take();
    opened = Qel::services().milliseconds();
    engine.advance(20);
    EXPECT_EQ(take(), "3 8 13 18 ");
}

TEST_F(TournamentPanels, EmptyAnswersChangeNothing) {
    standing = R"({"list": {"a": 5000, "me": 3000}, "time": 900, "prize": 123400})";
    open(make<TournamentContext>());
    engine.advance(1);
    EXPECT_EQ(text("scoreText2"), "3");
    // From here the server answers with code 5. Score and prize must stay as they were: 3000 is
    // shown as 3, and 123400 as $1.2K because the prize counts hundredths of a dollar.
    standing.clear();
    engine.advance(200);
    EXPECT_GT(asked.size(), 4u);
    EXPECT_EQ(text("scoreText2"), "3");
    EXPECT_EQ(text("prizeText"), "$1.2K");
}

TEST_F(TournamentPanels, ARepeatedFinalResultIsShownOnce) {
    put("sound", R"({"you_won": {"path": "https://content/won.mp3"}})");
    const auto isCelebrated = [this] {
        return std::ranges::any_of(casino.fetched, [](const auto& path) { return path.ends_with("won.mp3"); });
    };
    // `me` outside the list is the player's place counted from zero: 1 brings no victory sound,
    // while the 0 in the last answer does.
    const char* result =
        R"({"list": {"a": 5000, "me": 3000}, "time": 0, "prize": 100, "isResult": 1, "me": 1})";
    standing = result;
    open(make<TournamentContext>());
    engine.advance(1);
    EXPECT_EQ(results, 1);
    EXPECT_EQ(text("timeText"), "00:02");
    engine.advance(60);
    EXPECT_EQ(results, 1);
    EXPECT_LE(asked.size(), 32u);
    EXPECT_EQ(Qel::userData().mailLength(), 1);
    standing = R"({"list": {"a": 1000}, "time": 900, "prize": 100})";
    engine.advance(6);
    EXPECT_EQ(text("timeText").substr(0, 2), "14") << "the next one has begun";
    standing = result;
    engine.advance(60);
    EXPECT_EQ(results, 2) << "it may end just as the last one did";
    EXPECT_FALSE(isCelebrated());
    standing = R"({"list": {"me": 6000}, "time": 0, "prize": 100, "isResult": 1, "me": 0})";
    engine.advance(60);
    EXPECT_TRUE(isCelebrated());
}

TEST_F(TournamentPanels, AnswersToEarlierQuestionsKeepTheLatestSpin) {
    standing = R"({"list": {"me": 1000000}, "time": 900, "prize": 5000000, "others": 8})";
    open(make<TournamentContext>());
    engine.advance(1);
    // The reply still has the old 1000000, although the spin inside the handler has already been
    // announced, so the panel must add that spin to what the reply says.
    casino.commands[105] = [this](const Value&) {
        spin(10000, 500000); // while the answer is under way
        return Casino::Reply{0, *parseJson(standing)};
    };
    const auto points = [&] { return text("prizeText") + " " + text("scoreText1"); };
    // Stops at the first change, because another question would bring another spin. The win is
    // then 1000000 + 500000, shown as 1.5K, and the prize is 5000000 + 10000 + 8 * 10000 =
    // 5090000, shown as $50.9K.
    for (int i = 0; i < 400 && panel->standing().getUser("me")->win == 1000000; ++i) engine.advance(0.1);
    EXPECT_EQ(points(), "$50.9K 1.5K") << "the other players bet eight times as much";
}

/// A player who comes back to a machine learns first how the last tournament has ended.
TEST_F(TournamentPanels, ANewTournamentsClockStandsBesideItsPlayers) {
    casino.commands[105] = [isFirst = true](const Value&) mutable {
        return Casino::Reply{0,
                             *parseJson(std::exchange(isFirst, false)
                                            ? R"({"list": {"me": 9000}, "time": 0, "prize": 1, "isResult": 1})"
                                            : R"({"list": {"a": 1000}, "time": 900, "prize": 1})")};
    };
    open(make<TournamentContext>());
    // Waits for the moment at which the new clock shows 900 seconds. The score beside it must then
    // be the new 1000 and no longer the old 9000.
    for (int i = 0; i < 100 && text("timeText") != "15:00"; ++i) engine.advance(0.1);
    EXPECT_EQ(text("scoreText1"), "1");
}

TEST_F(TournamentPanels, ShowsThePlayersOwnRow) {
    standing =
        R"({"list": {"a": 1900000, "b": 25000, "c": 24000, "d": 3000, "e": 2000}, "rank": 10, "time": 900,
                   "prize": 1234567})";
    open(make<TournamentContext>());
    engine.advance(1);
    auto rows = [&] {
        std::string all;
        for (int row = 1; row <= 5; ++row)
            all += text(fmt::format("rankText{}", row)) + " " + text(fmt::format("scoreText{}", row)) + "; ";
        return all;
    };
    // The player is missing from the list and gets the last row with 0. The first entry, a, has no
    // row, so b stands at #12.
    EXPECT_EQ(rows(), "#12 25; #13 24; #14 3; #15 2; #16 0; ");
    EXPECT_EQ(base().child("myColorLabel2")->y(), 215 + 61 * 4);
    // The bet goes into the prize in full: 1234567 + 12345 = 1246912, cut and not rounded to
    // $12.4K, and to $12,469 in the long form. The win moves the player to the first row, still
    // #12.
    spin(12345, 2500500);
    EXPECT_EQ(text("prizeText"), "$12.4K");
    EXPECT_EQ(rows(), "#12 2.5K; #13 25; #14 24; #15 3; #16 2; ");
    EXPECT_EQ(base().child("myColorLabel2")->y(), 215);
    touch();
    engine.advance(0.5);
    EXPECT_EQ(text("prizeText"), "$12,469");
    EXPECT_EQ(text("scoreText1"), "2,500 pt");
    EXPECT_EQ(text("nameText1"), "Myself");

    // The answer to a question during a spin already contains the spin's win. It must not be shown before the
    // reels stop.
    spin(100);
    standing = R"({"list": {"me": 9000000}, "time": 900, "prize": 1234567})";
    for (asked.clear(); asked.empty() && now() < 100;) engine.advance(0.1);
    EXPECT_EQ(text("scoreText1"), "2,500 pt");
    // The reply already counts this win. Adding 1000 once more would give 9001000 and show 9,001
    // pt.
    Qel::eventBus().dispatch(SlotEvent::SHOW_WIN, Value::object({{"win", 1000}}));
    EXPECT_EQ(text("scoreText1"), "9,000 pt");
}

TEST_F(TournamentPanels, ATouchOpensAndClosesThePanel) {
    standing = R"({"list": {"me": 1000}, "time": 900, "prize": 100})";
    open(make<TournamentContext>());
    engine.advance(1);
    // Gives the x of the base, the second background and the coloured bar, then one sign per
    // child: the first letter of its name when visible, otherwise a dash. Both backgrounds give b,
    // so the position tells them apart.
    auto state = [&] {
        std::string visible;
        for (const char* name : {"background1", "background2", "openImage", "closeImage", "hideButton"})
            visible += base().child(name)->visible() ? name[0] : '-';
        return fmt::format("{} {} {} {}", base().x(), base().child("background2")->x(),
                           base().child("myColorLabel2")->x(), visible);
    };
    // the pictures are 20 and 30 wide
    EXPECT_EQ(state(), "0 0 -10 b-o--");
    const char* const steps[] = {"0 0 0 -b-c-", "0 -10 -5 b--c-", "-10 -10 -5 b-o-h", "0 -10 -5 b-o--",
                                 "0 0 0 -b-c-"};
    // The second of two touches in the same moment must be ignored, so each round goes one step
    // further. The fifth state equals the first, which closes a circle of four.
    for (const char* expected : steps) {
        touch();
        touch();
        engine.advance(0.5);
        EXPECT_EQ(state(), expected);
    }
    // if the machine closes while the panel moves, the panel must stand at its place at the next opening
    touch();
    engine.advance(0.1);
    Qel::contextManager().close("tournament");
    engine.advance(0.2);
    EXPECT_EQ(state(), "0 -10 -5 b--c-");
    take();
    engine.advance(60);
    EXPECT_EQ(take(), "");
    spin(100, 100);
    Qel::contextManager().open("tournament");
    engine.advance(0.5);
    EXPECT_EQ(asked.size(), 1u);
    // This touch moves the panel aside to -10, where it asks nothing although its context is open.
    touch();
    engine.advance(0.5);
    take();
    engine.advance(60);
    EXPECT_EQ(take(), "") << "nobody looks";
}

/// The panel of a VIP room.
class VipTournaments : public Tournaments {
protected:
    void answered() {
        for (int i = 0; i < 100 && panel->standing().isEmpty(); ++i) engine.turn(0.001);
    }
    std::string text(const std::string& path) { return textIn(panel->root(), path); }
};

TEST_F(VipTournaments, TheClockStopsBetweenTwoTournaments) {
    struct {
        // The text shows one second less than the server says: 900 gives 14:59. At 300 hundredths
        // are added, and their last digit is left out of the later comparison because the clock
        // need not land on it exactly.
        int time;
        const char *before, *after; ///< text at once, and half a second later
    } cases[] = {{900, "14:59", "14:58"}, {302, "05:01", "05:00"}, {300, "04:59:00", "04:58:50"}};
    for (const auto& c : cases) {
        standing =
            fmt::format(R"({{"list": {{"a": 5000}}, "time": {}, "prize": 100, "players": 1234}})", c.time);
        open(make<VipTournamentContext>());
        answered();
        EXPECT_EQ(text("timeText"), c.before) << c.time;
        engine.advance(0.5);
        EXPECT_EQ(text("timeText").substr(0, 7), std::string(c.after).substr(0, 7)) << c.time;
        EXPECT_EQ(text("playersText"), "1,234 Players");
        Qel::contextManager().dispose("tournament");
        engine.advance(0.5);
    }
    standing = R"({"list": {"me": 5000}, "time": 2, "prize": 1000, "players": 7})";
    open(make<VipTournamentContext>());
    answered();
    standing.clear();
    // The clock runs out without a new answer, and the panel counts a pause of 60 seconds by
    // itself. Bets and wins in this pause change neither prize nor score.
    engine.advance(2.5);
    EXPECT_EQ(text("playersText"), "Next tournament 59 s");
    EXPECT_EQ(text("timeText"), "");
    EXPECT_TRUE(panel->root()->child("timeEnd")->visible());
    spin(10000, 5000);
    EXPECT_EQ(panel->standing().prize(), 1000);
    EXPECT_EQ(panel->standing().getUser("me")->win, 5000);
    standing = R"({"list": {"me": 5000}, "time": 0, "prize": 1000, "players": 7, "isResult": 1})";
    engine.advance(5);
    EXPECT_EQ(Qel::userData().mailLength(), 1);
    take();
    // This ends 57.5 seconds after the opening, still inside the pause. The 7 seconds further down
    // lead past its end, and the panel asks again.
    engine.advance(50);
    EXPECT_EQ(take(), "") << "the result is known";
    standing = R"({"list": {"me": 5000}, "time": 900, "prize": 1000, "players": 7})";
    engine.advance(7);
    EXPECT_EQ(text("timeText").substr(0, 2), "14");
}

/// The final standing can come before the panel's own clock has run out.
TEST_F(VipTournaments, TheServerSaysHowMuchIsLeftOfThePause) {
    standing = R"({"list": {"me": 5000}, "time": 0, "prize": 1000, "players": 7, "isResult": 1, "pause": 42})";
    open(make<VipTournamentContext>());
    answered();
    EXPECT_EQ(text("playersText"), "Next tournament 42 s");
    standing = R"({"list": {"me": 1000}, "time": 840, "prize": 1000, "players": 7})";
    // Of the 42 seconds 31.5 are left, shown rounded up as 32. The new standing must not show
    // before the pause is over.
    engine.advance(10.5);
    EXPECT_EQ(text("playersText"), "Next tournament 32 s");
    engine.stop(true); // into the background
    engine.advance(100);
    engine.start();
    engine.advance(2);
    EXPECT_EQ(text("playersText"), "7 Players");
}

/// A room pays free spins together, after the last one.
TEST_F(VipTournaments, CountEachFreeSpinOnce) {
    standing = R"({"list": {"me": 5000}, "time": 900, "prize": 1000, "players": 7})";
    open(make<VipTournamentContext>());
    answered();
    // `win` of the last spin contains both rounds, 700 + 800 = 1500. The score must rise by that
    // alone, to 6500; adding `roundWin` as well would give 8000.
    for (const char* wins : {R"({"win": 0, "roundWin": 700})", R"({"win": 1500, "roundWin": 800})"}) {
        spin(0);
        Qel::eventBus().dispatch(SlotEvent::SHOW_WIN, *parseJson(wins));
    }
    EXPECT_EQ(panel->standing().getUser("me")->win, 6500);
}

TEST_F(VipTournaments, ShowsTheBestPlayersAndTheOwnNeighbours) {
    standing =
        R"({"list": {"a": 9000, "b": 8000, "c": 7000, "d": 6000}, "rank": 10, "time": 900, "prize": 20000000,
                   "players": 30, "top": {"x": 1500000, "y": 90000}})";
    open(make<VipTournamentContext>());
    engine.advance(0.5);
    // Position 18 is just after "tournament_status/", and six characters give "info_" with one
    // digit, so the number must be below ten. The space between two empty texts explains the two
    // blanks expected for row 4.
    auto row = [&](int number) {
        const std::string path = fmt::format("tournament_status/info_{}/", number);
        auto* its = panel->root()->child<Sprite>("tournament_status")->child<Sprite>(path.substr(18, 6));
        return text(path + "rankText") + " " + text(path + "scoreText") +
               (its->child("bg_me")->visible() ? " me" : "") +
               (its->child("bg_torank")->visible() ? " to rank" : "");
    };
    EXPECT_EQ(row(1), "#12 8");
    EXPECT_EQ(row(3), "#14 6");
    EXPECT_EQ(row(4), "  to rank");
    EXPECT_EQ(text("prizeText"), "200K");
    spin(1000, 7500);
    EXPECT_EQ(row(2), "#13 7 me");
    for (asked.clear(); asked.empty() && now() < 100;) engine.advance(0.1);
    engine.advance(15.1);
    EXPECT_EQ(asked.size(), 1u);
    spin(1000, 7500);
    engine.advance(0.1);
    EXPECT_EQ(asked.size(), 2u) << "so near the top the others matter";

    auto& root = *panel->root();
    root.child("topButton")->dispatch(SceneEvent::TRIGGERED);
    EXPECT_TRUE(root.child("tournament_top")->visible());
    EXPECT_FALSE(root.child("tournament_status")->visible());
    EXPECT_FALSE(root.child<kit::Button>("topButton")->isEnabled());
    EXPECT_TRUE(root.child<kit::Button>("statusButton")->isEnabled());
    // 42 percent of 20000000 is 8400000, or 84000 dollars. Scores have no decimals here, so
    // 1500000 becomes 1K, and the third row stays empty as the server named two top players.
    EXPECT_EQ(text("tournament_top/info_1/prizeText"), "84K") << "42 percent of the pot";
    EXPECT_EQ(text("tournament_top/info_1/scoreText"), "1K");
    EXPECT_EQ(text("tournament_top/info_3/prizeText"), "");
}

}
