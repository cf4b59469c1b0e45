// Plays the bonus games of all themes on their real screens, with lists that the server can send.
#include "playthrough/Player.h"

#include "Qel.h"
#include "base/Json.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/SNSId.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/utils/HitTest.h"
#include "scene/Clip.h"
#include "scene/Engine.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

#include <numeric>

namespace dunmire {

namespace {

// One row of a table that parameterises BonusGames. The machine number also becomes the name of
// the test, and googletest requires names to be unique within a suite, so a table may list each
// machine only once.
struct Theme {
    int machine;
    std::vector<std::vector<double>> lists;
    int unpaid = 0; ///< number of values at the front that are parameters, not prizes
};

/// Lists: ordinary, empty, and longer than the number of items to pick.
const std::vector<std::vector<double>> ANY = {{3, 40, 100}, {}, std::vector<double>(14, 7)};
// This replaces ANY for machine 217. The lists hold three, one, two and no values, so that machine
// gets an empty list but none as long as the fourteen values in ANY.
const std::vector<std::vector<double>> STAGES = {{3, 40, 100}, {5}, {5, 9}, {}};
// Each row copies its lists when the table is initialised. Objects at namespace scope in one file
// are initialised from top to bottom, so the lists must be defined above the table that uses them.
const Theme THEMES[] = {{110, ANY}, {214, ANY},    {209, ANY}, {204, ANY}, {112, ANY}, {108, ANY}, {205, ANY},
                        {218, ANY}, {222, ANY},    {233, ANY}, {216, ANY}, {219, ANY}, {215, ANY}, {109, ANY},
                        {107, ANY}, {201, ANY},    {212, ANY}, {213, ANY}, {202, ANY}, {208, ANY}, {210, ANY},
                        {220, ANY}, {217, STAGES}, {111, ANY}, {207, ANY}, {211, ANY}, {105, ANY}, {224, ANY}};

/// Quest machines: a single prize, or the number of bears that pay one each.
const std::vector<std::vector<double>> ONE = {{250}, {}, {7}};
// Machine 303 has lists of its own because one of them holds two prizes: {100, 60} must pay 160
// times the bet.
const Theme QUESTS[] = {{301, ONE}, {302, ONE}, {303, {{100, 60}, {}, {20}}}, {304, ONE}, {305, ONE}};

}

// The fixture is shared by several tables, each instantiated under its own prefix. googletest
// builds a new fixture for each row, so a machine starts with an empty folder and a fresh player,
// while all lists of that row share them.
class BonusGames : public testing::TestWithParam<Theme> {
protected:
    // The folder must stay declared before the player. Members are initialised in the order of
    // declaration and the player takes folder.path; they are destroyed in reverse, so the folder
    // outlives the player that works in it.
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6, .level = 30}};
};

/// One object plays all lists, as during a visit, so each game must reset what the last one has changed.
TEST_P(BonusGames, PayTheServersList) {
    player.signIn();
    player.enter(GetParam().machine);
    // The bet is read once and serves for all lists, so the expected wins hold only as long as
    // nothing changes the bet between two games.
    const double bet = Qel::slotGame()->bet();
    // A negative number means that no game has reported its win yet. Zero can't serve for this,
    // because an empty list rightly pays 0.
    double paid = -1;
    auto listening = Qel::eventBus().listen(SlotEvent::BONUS_COMPLETE,
                                            [&](Event& event) { paid = event.data().get<double>("win"); });
    for (const auto& list : GetParam().lists) {
        paid = -1;
        player.openBonus(list);
        // Time advances in steps of one second until the win is reported. A game that gets stuck
        // leaves the loop after 300 steps with paid still at -1, so the comparison below fails and
        // the test doesn't hang.
        for (int second = 0; second < 300 && paid < 0; ++second) player.play(1);
        // The parameters at the front are left out of the sum. With unpaid 0 the list {3, 40, 100}
        // pays 143 bets; with unpaid 1 the list {3, 50} pays 50. A theme with unpaid above 0 must
        // not have an empty list, since begin() + unpaid would then lie behind the end.
        EXPECT_EQ(paid, bet * std::accumulate(list.begin() + GetParam().unpaid, list.end(), 0.0))
            << list.size() << " numbers";
        // At least five seconds pass even if the player is idle at once, so that whatever follows
        // the win has time to start. After that the loop waits for idleness, up to 60 seconds in
        // all. The next bonus game may only open on a machine at rest.
        for (int second = 0; second < 60 && (second < 5 || !player.idle()); ++second) player.play(1);
        ASSERT_TRUE(player.idle());
    }
    // The handler holds a reference to the local variable paid, which ends with this function,
    // whereas the bus is shared by the whole game.
    Qel::eventBus().unlisten(listening);
    player.leave();
}

// The generator turns the machine number into the last part of the test's name, as in
// All/BonusGames.PayTheServersList/110, so a single machine can be run with a filter.
INSTANTIATE_TEST_SUITE_P(All, BonusGames, testing::ValuesIn(THEMES),
                         [](const auto& info) { return std::to_string(info.param.machine); });
INSTANTIATE_TEST_SUITE_P(Quests, BonusGames, testing::ValuesIn(QUESTS),
                         [](const auto& info) { return std::to_string(info.param.machine); });

/// The screens change between two frames.
TEST(MachineAfterABonusGame, AlwaysShowsItsBackground) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    player.enter(105);
    player.openBonus({3, 2, 1});
    player.spinUntil(SlotEvent::BONUS_COMPLETE);
    // A context counts as shown only if it exists, has a root, and that root hangs in a parent. A
    // context that is kept but taken off the screen therefore counts as hidden.
    auto isShown = [](const char* name) {
        const auto* screen = Qel::contextManager().getContext<Context>(name);
        return screen && screen->root() && screen->root()->parent();
    };
    // Counts the frames in which the machine is visible. Without it the test would also pass if
    // machine and background were both missing all the time, because the comparison only asks that
    // they agree.
    int frames = 0;
    // Steps of 0.01 seconds cover the first 0.3 seconds after the bonus game, fine enough to catch
    // a single frame in which only one of the two screens is there.
    for (int frame = 0; frame < 30; ++frame) {
        player.play(0.01);
        EXPECT_EQ(isShown("slot_game"), isShown("background")) << frame;
        frames += isShown("slot_game");
    }
    EXPECT_GT(frames, 20);
}

/// The scatters that win free spins stay as wilds. A wild's animation must end with the wild, not another
/// symbol.
TEST(ScattersThatStay, LookTheSameAfterTheyHaveWon) {
    constexpr int WEREWOLF = 226;
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    player.enter(WEREWOLF);
    // The fifteen symbols are given row by row, five to a row. The three 12s lie in the middle row
    // on the first three reels, and the effect must then have one child for each of them.
    player.showWins({1, 2, 3, 4, 5, 12, 12, 12, 6, 7, 1, 2, 3, 4, 5});
    player.play(5);
    auto* effect =
        Qel::contextManager().getContext<SlotGame>("slot_game")->getContext<Context>("custom_effect");
    ASSERT_EQ(effect->root()->childCount(), 3u);
    // The cast to size_t selects the child by its index, as child() also accepts a name. The
    // pointer is kept across the next round, so both comparisons look at the same object and not
    // at a successor.
    const auto* wild = dynamic_cast<const Clip*>(effect->root()->child(size_t(0)));
    ASSERT_TRUE(wild);
    const Texture* picture = wild->texture();
    player.showWins({1, 2, 3, 4, 5, 10, 10, 6, 1, 7, 1, 2, 3, 4, 5});
    player.play(5);
    // Textures are compared by address: the clip must show the very same texture object as before,
    // not just one that looks alike.
    EXPECT_EQ(wild->texture(), picture);
    player.leave();
}

/// The win is the total of all free spins. It stays in sight after a spin that wins nothing.
TEST(Aliens, KeepTheTotalOfTheFreeSpinsInSight) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    player.enter(252);
    player.spinUntil(SlotEvent::ENTER_LUCKY_SPIN);
    std::vector<double> totals;
    Scope listening(player.engine().scheduler());
    // The win is noted at the end of each round and once more at the end of the free spins, so a
    // total that is reset at either moment leaves its trace in the list.
    for (const char* end : {SlotEvent::ROLL_COMPLETE, SlotEvent::END_LUCKY_SPIN})
        listening.on(Qel::eventBus(), end, [&](Event&) { totals.push_back(Qel::slotGame()->win()); });
    player.spinUntil(SlotEvent::END_LUCKY_SPIN);
    // An empty or very short list would count as sorted, so the check below means something only
    // with enough samples.
    EXPECT_GE(totals.size(), 8u);
    // Totals such as 0, 50, 50, 120 pass, since a spin without a win repeats the number. A display
    // that falls back to zero gives 50, 0 and fails.
    EXPECT_TRUE(std::ranges::is_sorted(totals)) << testing::PrintToString(totals);
}

/// Each reel is lit when it stops, as long as the picture can still be completed. A complete picture is a win.
TEST(GhostMetro, LightsReelsWhileThePictureCanBeCompleted) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    player.enter(218);
    auto* machine = Qel::contextManager().getContext<SlotGame>("slot_game");
    auto* effect = machine->getContext<Context>("custom_effect");
    int answers = 0;
    // The answer is awaited on the machine itself, while the events that drive the round go over
    // the shared bus.
    auto listening = machine->listen(SlotEvent::BINGO_EFFECT_COMPLETE, [&](Event&) { ++answers; });
    struct Case {
        std::vector<int> window;
        std::string lights; ///< expected lights after each reel
        bool isWhole;
    };
    // A window is written row by row, so the first reel shows entries 0, 5 and 10. In the first
    // case the reels read 1 2 3, 4 5 6 and so on. In the second the third reel reads 8 7 9, so the
    // lights 1 and 2 go out there and stay out. In the third the first reel already reads 2 1 3,
    // and nothing is ever lit.
    const Case CASES[] = {
        {{1, 4, 7, 10, 13, 2, 5, 8, 11, 14, 3, 6, 9, 12, 15}, "12345", true},
        {{1, 4, 8, 10, 13, 2, 5, 7, 11, 14, 3, 6, 9, 12, 15}, "12000", false},
        {{2, 4, 7, 10, 13, 1, 5, 8, 11, 14, 3, 6, 9, 12, 15}, "00000", false},
    };
    EventDispatcher& bus = Qel::eventBus();
    for (const Case& its : CASES) {
        answers = 0;
        const Value icons = Value::list({its.window.begin(), its.window.end()});
        const auto result =
            make<SpinResult>(10, 25, Value::object({{"result", icons}, {"bonus", Value::list({5})}}));
        // The test plays the round by hand. The events must come in the order of a real round: the
        // result, the five reels from left to right, then the win, because the lights are judged
        // against the result that was sent first.
        bus.dispatch(SlotEvent::SPIN_RESULT, result);
        std::string lights;
        for (int reel = 1; reel <= 5; ++reel) {
            bus.dispatch(SlotEvent::STOP_REEL_COMPLETE, reel);
            // The number of children stands for the number of lights. Each count adds one digit,
            // so "12000" means one light, then two, then none.
            lights += std::to_string(effect->root()->childCount());
        }
        EXPECT_EQ(lights, its.lights);
        bus.dispatch(SlotEvent::SHOW_WIN, result);
        player.play(5.5);
        // After 5.5 seconds a broken picture has been answered once and a whole one not at all,
        // hence the negated flag as the expected count. One second later, at 6.5, the six seconds
        // are over and both cases stand at exactly one answer.
        EXPECT_EQ(answers, !its.isWhole) << "the title of a whole picture stands for six seconds";
        player.play(1);
        EXPECT_EQ(answers, 1);
        // Entering the bonus game must remove all lights. The next case counts children from zero
        // again and would be wrong if any were left.
        bus.dispatch(SlotEvent::ENTER_BONUS_GAME);
        player.play(3);
        EXPECT_EQ(effect->root()->childCount(), 0u);
    }
    machine->unlisten(listening);
    player.leave();
}

/// The machine is closed during the bonus game. Afterwards wins must have the same factor as on the server.
TEST(HauntedDoll, ABonusGameKeepsTheFactorOfTheFreeSpins) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    player.enter(248);
    // Reads the factor afresh on each call, from the multiplier table of the current machine,
    // where the key is the number of the wild symbol written as a string.
    auto factor = [] {
        SlotSetting& machine = Qel::helperSetting();
        return machine.bonusPayout()["multiplier"].get<int>(std::to_string(machine.payTable().wildId()));
    };
    // Free spins are started by event instead of by spinning, so the test doesn't depend on
    // chance. One finished round brings the factor to 2.
    Qel::eventBus().dispatch(SlotEvent::ENTER_LUCKY_SPIN, 8);
    Qel::eventBus().dispatch(SlotEvent::ROLL_COMPLETE);
    EXPECT_EQ(factor(), 2);
    // An empty list is enough here, since only the factor matters and not the prize.
    player.openBonus({});
    player.spinUntil(SlotEvent::BONUS_COMPLETE);
    player.watch(10);
    EXPECT_EQ(factor(), 3) << "the round of the bonus game counts like any other";
    player.leave();
}

/// The machine writes the words itself, and symbols lie on the reels before it opens.
TEST(HauntedDoll, SymbolsHaveTheirWordsBeforeTheFirstSpin) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    int found = 0;
    // The symbols on the reels vary, and a visit may show neither a wild nor a scatter. The
    // machine is opened again until one turns up, at most twenty times.
    for (int visit = 0; visit < 20 && found == 0; ++visit) {
        player.enter(248);
        const PayTableData& symbols = Qel::helperSetting().payTable();
        const auto& reels = *Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME)->reelsContext();
        const auto columns = reels.getCurrentReelSymbols();
        for (int cell = 0; cell < 15; ++cell) {
            // Cells are numbered row by row, whereas the symbols come column by column, and the
            // first entry of each column is skipped. Cell 7 is therefore columns[2][2]: third
            // reel, second row.
            const int symbol = columns[size_t(cell % 5)][size_t(cell / 5 + 1)];
            if (symbol != symbols.wildId() && symbol != symbols.scatterId()) continue;
            ++found;
            auto* text = dynamic_cast<Sprite&>(*reels.getReelSymbol(cell)).child<TextField>("scatterText");
            ASSERT_TRUE(text);
            EXPECT_EQ(text->text(), symbol == symbols.wildId() ? "WILD" : "SCATTER");
        }
        player.leave();
    }
    // Guards against a test that has checked nothing because no visit showed a fitting symbol.
    EXPECT_GT(found, 0);
}

// The same window serves for free spins with and without a win, and its title must differ:
// title_none for 0, title_won for 100.
TEST(FreeSpins, TheResultDoesNotCongratulateOnNothing) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    player.enter(223);
    for (const double win : {0, 100}) {
        auto window = make<FeatureGameClearingPopUp>("ui_freespin_clearing", SNSId::SCATTER);
        window->addWinCoin(win);
        Qel::popupManager().push(window);
        player.play(0.5);
        EXPECT_EQ(window->find<Image>("title")->texture(),
                  Assets::findTexture(win > 0 ? "slot_ui::title_won" : "slot_ui::title_none").get());
        player.watch(5);
    }
    player.leave();
}

// Writes the spins to the server's record and to the client's data alike, because the player is
// already signed in and both sides must agree on them. The other fields of the record are kept;
// machines, if given, replaces that whole entry.
static void giveLuckySpins(Player& player, size_t count, const Value& machines = {}) {
    Value record = player.casino().record(Qel::userData().uid());
    record.set("lucky", Value::list(std::vector<Value>(count, 100)));
    if (!machines.isNone()) record.set("machines", machines);
    player.casino().database.put("player", Qel::userData().uid(), record);
    Qel::userData().lucky.assign(count, 100);
}

/// Lucky spins have none of the wilds that free spins keep on the reels. The haunted doll's wilds pay more with
/// each of them. Ragnarok's rune brings three wild reels for its free spins, and the lucky spins follow. Madame
/// Midnight's factor stays behind its doors.
TEST(LuckySpins, ShowOnlyWhatTheServerPays) {
    constexpr int NIGHT_OF_ZOMBIE = 259, SCARECROW = 243, RED_RIDING_HOOD = 260, OZ = 240, HAUNTED_DOLL = 248,
                  RAGNAROK = 242, WAX_MUSEUM = 250, SPINS = 12;
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .seed = 8, .coins = 1e9}};
    player.signIn();
    for (const int id : {RED_RIDING_HOOD, NIGHT_OF_ZOMBIE, SCARECROW, OZ, HAUNTED_DOLL, RAGNAROK, WAX_MUSEUM}) {
        SCOPED_TRACE(id);
        // The key "242" in the JSON text is the value of RAGNAROK and must change along with it.
        // The other machines get no entry, so their record is left as it is.
        giveLuckySpins(player, SPINS,
                       id == RAGNAROK
                           ? *parseJson(R"({"242": {"bonus": {"list": [9], "bet": 100, "line": 25}}})")
                           : Value());

        int spins = 0;
        size_t reels = 0; ///< children of the reels' root before the first spin
        auto machine = [] { return Qel::contextManager().getContext<SlotGame>("slot_game"); };
        Scope listening(player.engine().scheduler());
        // The children are counted when the lucky spins begin. Wilds that stay on the reels would
        // add to this number, so any later difference gives them away.
        listening.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN,
                     [&](Event&) { reels = machine()->reelsContext()->root()->childCount(); });
        // Rounds in which the machine reports a scatter are neither compared nor counted. For all
        // others, the line wins that the client finds must add up to the win in the result:
        // payouts of 2 and 5 at a bet of 100 make 700. A factor applied by the client alone would
        // break this.
        listening.on(Qel::eventBus(), SlotEvent::ALL_SLOT_REEL_COMPLETE, [&](Event& event) {
            if (machine()->isScatter()) return;
            SCOPED_TRACE(++spins);
            const auto& result = *event.data().handle<SpinResult>();
            double seen = 0;
            for (const auto& win : result.findBingosByType(BingoData::TYPE_LINE))
                seen += double(win->payout * result.bet());
            EXPECT_EQ(seen, result.win());
            EXPECT_EQ(machine()->getContext<Context>("custom_effect")->root()->childCount(), 0u);
            EXPECT_EQ(machine()->reelsContext()->root()->childCount(), reels);
            // Only a machine with such a door is checked; elsewhere the lookup gives null. The
            // door must not have moved from its place at 362.
            if (const DisplayObject* door = machine()->root()->child("frame_doorl")) EXPECT_EQ(door->x(), 362);
        });
        player.enter(id);
        player.rest();
        EXPECT_GE(spins, SPINS);
        // The handlers look up the machine and use it without a check, so they must end before the
        // player leaves it.
        listening.end();
        player.leave();
    }
}

/// A reel may be full of wilds by chance. In free spins it would be one that walks on.
TEST(LuckySpins, HaveNoWildsThatWalk) {
    constexpr int ZOMBIE3 = 234, W = 10;
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6}};
    player.signIn();
    giveLuckySpins(player, 1);
    size_t before = 0, after = 0; ///< children of the reels' root
    Scope listening(player.engine().scheduler());
    // The handler answers the spin itself with a result whose third reel holds 10 in all three
    // rows. The children are counted directly before and after the dispatch, so the test sees what
    // the result adds at once.
    listening.on(Qel::eventBus(), SlotEvent::SPIN, [&](Event&) {
        auto* machine = Qel::contextManager().getContext<SlotGame>("slot_game");
        before = machine->reelsContext()->root()->childCount();
        const Value window = Value::list({1, 2, W, 3, 4, 1, 2, W, 3, 4, 1, 2, W, 3, 4});
        Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, machine->bingoHandler()->createSpinResult(
                                                             100, 25, Value::object({{"result", window}})));
        after = machine->reelsContext()->root()->childCount();
    });
    player.enter(ZOMBIE3);
    player.rest();
    // Both counters start at 0 and would also be equal if no spin had taken place. A count above 0
    // proves that the handler has run.
    EXPECT_GT(before, 0u);
    EXPECT_EQ(after, before);
}

/// A message may cover the street. The sight then gives way to the pointer, which can press its button.
TEST(Zombies, AreNotAimedAtThroughAMessage) {
    Folder folder;
    Player player{{.pack = "build/check/content", .data = folder.path, .coins = 1e6, .idle = true}};
    player.signIn();
    player.enter(105);
    player.openBonus({5, 10});
    player.play(1);
    player.tap("startButton");
    player.play(1);
    const DisplayObject* sight = Qel::contextManager().getContext<Context>("bonusGame")->root()->child("sight");
    ASSERT_TRUE(sight);
    // Moves the pointer to the same spot each time and reports whether the sight is visible
    // afterwards. The first call shows that the sight does appear there, so the second can only
    // fail to show it because of the message.
    auto point = [&] {
        Engine::current().stage().touch({TouchEvent::Phase::hover, {480, 320}});
        return sight->visible();
    };
    EXPECT_TRUE(point());
    Qel::showRefreshMessage("The connection is lost");
    for (int frame = 0; frame < 10; ++frame) player.engine().turn(0.1);
    EXPECT_FALSE(point());
}

/// A finger moves about ten units per frame. The slash begins with the first movement only.
TEST(ZombieSurvival, ASwipeAcrossAZombieHitsIt) {
    Folder folder;
    Player player{{.pack = "build/check/content",
                   .data = folder.path,
                   .coins = 1e6,
                   .idle = true, // the test moves the fingers
                   .window = true}};
    player.signIn();
    player.enter(224);
    // relative to the zombie's centre
    const std::vector<Point> STARTS = {{-160, 0}, {160, 0}, {0, -200}, {-700, 0}};
    player.openBonus({5, 10, 10, 10, 10, 10});
    player.play(3);
    player.tap("startButton");
    auto* game = Qel::contextManager().getContext<Context>("bonusGame");
    auto* layer = game->root()->child<Sprite>("zombieLayer");
    for (const Point start : STARTS) {
        DisplayObject* zombie = nullptr;
        // Zombies come in their own time. The loop waits up to 30 seconds for one that can be
        // touched, and if there are several, the last child of the layer is taken.
        for (int second = 0; second < 30 && !zombie; ++second) {
            player.play(1);
            for (const auto& each : layer->children()) {
                if (each->touchable()) zombie = each.get();
            }
        }
        ASSERT_TRUE(zombie);
        const Point middle = HitTest::seenBounds(*zombie).center();
        constexpr int STEPS = 40;
        for (int step = 0; step <= STEPS; ++step) {
            const auto phase = step == 0       ? TouchEvent::Phase::began
                               : step == STEPS ? TouchEvent::Phase::ended
                                               : TouchEvent::Phase::moved;
            // The factor runs from 1 to -1, so the finger starts at middle + start, crosses the
            // centre at step 20 and ends on the opposite side. From {-160, 0} that is 320 units in
            // 40 steps, eight per step; from {-700, 0} it is 35 per step, a much faster swipe.
            Engine::current().stage().touch({phase, middle + start * (1 - 2 * float(step) / STEPS)});
            player.play(0.01);
        }
        // A zombie that has been hit no longer accepts touches, which also keeps the search above
        // from choosing it again.
        EXPECT_FALSE(zombie->touchable()) << start.x << " " << start.y;
        player.play(1);
    }
    player.leave();
}

namespace {

const std::vector<double> FULL_HELL = {10, 10, 10, 10, 10, 10, 10,  10,   10,
                                       10, 10, 10, 10, 10, 10, 250, 1500, 25000};
const std::vector<double> TWO_ROWS = {10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 250, 1500};
/// Lists: ordinary values, jackpots among them, a full board.
const std::vector<std::vector<double>> HOLD = {
    {100, 150, 200}, {}, {100, 5000, 100, 1500}, std::vector<double>(15, 100)};
// The longer lists bring in the high values one after another: 250, then 1500 as well, then 25000.
const std::vector<std::vector<double>> DOORS = {
    {10, 20}, {}, {10, 10, 10, 10, 10, 10, 250}, TWO_ROWS, FULL_HELL};
// The high values stand between ordinary ones, at the fifth, thirteenth and sixteenth place, and
// not only at the end.
const std::vector<double> FULL_MUSEUM = {10, 10, 10, 10, 300, 10, 10, 10, 10, 10, 10, 10, 1200, 10, 10, 25000};
const std::vector<std::vector<double>> MUSEUM = {{10, 20, 300}, {}, FULL_MUSEUM};
const std::vector<std::vector<double>> LAMP = {{10, 20, 30}, {}, {10, 1500}, std::vector<double>(30, 10)};
// A 0 inside a list is a prize like any other here, as unpaid is 0: {10, 20, 0} must pay 30 bets.
const std::vector<std::vector<double>> ZOMBIES = {{10, 20, 0}, {}, {10, 20, 30, 120}};
const std::vector<std::vector<double>> SAMURAI = {{10, 20}, {}, {10, 20, 200, 1200}};
const std::vector<std::vector<double>> HOLD_SYMBOLS = {{25, 30, 40}, {}, {25, 250, 1500, 25000}};
const std::vector<std::vector<double>> CASTLE = {{80}, {200}, {20000}};
const std::vector<std::vector<double>> MAYA = {{10, 20, 0}, {}, {10, 20, 60}, std::vector<double>(16, 10)};
// The first number is a parameter and not the count of prizes: {3, 50} has one prize and pays 50,
// {4, 20, 20, 20, 20} pays 80. Each list has at least this number, as the sum in the test
// requires.
const std::vector<std::vector<double>> OZ = {{3, 50}, {4, 20, 20, 20, 20}, {5, 10, 10, 10}};
const std::vector<std::vector<double>> VIRUS = {{10, 115}, {20, 500}, {30, 25000}};
const std::vector<std::vector<double>> PRESENTS = {{10, 20}, {}, {10, 200, 2000}, std::vector<double>(15, 10)};
const std::vector<std::vector<double>> SCREENS = {{10, 20, 30}, {}, std::vector<double>(9, 10), {10, 20, 2500}};
// Machines 240 and 234 carry a 1 after their lists, because the first number there is not paid.
// Without it {10, 115} would be expected to pay 125 bets instead of 115.
const Theme COIN_THEMES[] = {
    {262, HOLD},     {255, DOORS},        {250, MUSEUM},  {249, LAMP},  {259, ZOMBIES},
    {257, SAMURAI},  {261, HOLD_SYMBOLS}, {251, CASTLE},  {240, OZ, 1}, {247, MAYA},
    {234, VIRUS, 1}, {238, PRESENTS},     {245, SCREENS},
};
/// Wheels: values that the wheel has, values that it lacks, and a second wheel. A kind can stand before the
/// value.
const Theme WHEELS[] = {{236, {{120}, {0, 400}, {0, 3000}, {7}, {0}, {}}},
                        {225, {{0, 160}, {2, 900}, {0, 7}}, 1}};

}

INSTANTIATE_TEST_SUITE_P(Coins, BonusGames, testing::ValuesIn(COIN_THEMES),
                         [](const auto& info) { return std::to_string(info.param.machine); });
// For machine 236 the leading 0 is part of the sum but adds nothing, so {0, 400} pays 400 bets.
// Machine 225 can have a 2 in front, and unpaid is 1 there, so {2, 900} pays 900 and not 902.
INSTANTIATE_TEST_SUITE_P(Wheels, BonusGames, testing::ValuesIn(WHEELS),
                         [](const auto& info) { return std::to_string(info.param.machine); });

}
