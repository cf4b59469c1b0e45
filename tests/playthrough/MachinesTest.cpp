#include "GameManager.h"
#include "Qel.h"
#include "base/Json.h"
#include "datas/PayTableData.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "definition/SlotId.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "playthrough/Player.h"
#include "playthrough/Reckoning.h"
#include "server/Tables.h"
#include "simulation/TestSpinResult.h"
#include "tests/playthrough/Folder.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/popups/MessagePopUp.h"

#include <fstream>
#include <set>

namespace dunmire {

/// Plays every machine of the content pack, with all features that its spins win.
class WholeMachines : public testing::TestWithParam<int> {
protected:
    Folder folder;
    Player player{
        {.pack = "build/check/content", .data = folder.path, .coins = 1e9, .level = 100, .anyBet = true}};
};

TEST_P(WholeMachines, KeepTheCoinsEqualOnBothSides) {
    player.signIn();
    player.enter(GetParam());
    player.spin(150);
    EXPECT_TRUE(player.idle());
    // fewer than ordered, because some bonus games turn the machine's own reels
    EXPECT_GE(player.tally().spins, 150);
    EXPECT_GT(player.tally().wins, 20);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    EXPECT_EQ(player.errors(), std::vector<std::string>());
    player.leave();
}

/// The server offers the rest at the next visit; coins and spins must be equal on both sides until then. The
/// harbour plays its free spins on several machines at once.
TEST(BonusGamesAndFreeSpins, CanBeLeft) {
    for (const auto& [machine, event] :
         {std::pair(225, "slot_enter_bonus"), std::pair(246, "slot_enter_lucky")}) {
        SCOPED_TRACE(machine);
        Folder folder;
        Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e7, .level = 150});
        player.signIn();
        for (double moment : {0.5, 5.0, 6.5}) {
            player.enter(machine);
            player.spinUntil(event);
            player.play(moment);
            player.leave();
            player.rest();
        }
        player.enter(machine);
        player.spin(2); // each spin begins with a comparison of the coins
        EXPECT_TRUE(player.idle());
    }
}

/// The harbour turns several windows at once in its free spins, and each of them is one free spin.
TEST(MissionsInFreeSpins, CountWhatTheServerCounts) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e7});
    player.signIn();
    player.enter(246);
    player.spinUntil("slot_enter_lucky");
    player.rest();
    EXPECT_EQ(player.difference(), "");
    EXPECT_GT(player.tally().freeSpins, 1);
}

/// The answer comes after the machine has been left and the game has stopped waiting for it.
TEST(LateAnswer, IsCredited) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e7});
    player.signIn();
    player.enter(105);
    player.spin(2); // until nothing else is loaded
    player.press();
    player.network().plan(TroubledHttp::Trouble::late, 40);
    player.play(1);
    player.leave();
    EXPECT_EQ(player.difference(), "");
}

/// The jackpot's symbols cover a bonus game that the same spin would have won. Each spin begins with a
/// comparison of the coins.
TEST(Jackpots, ReplaceABonusGameOfTheSameSpin) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .seed = 4, .coins = 1e9});
    player.signIn();
    player.enter(204);
    constexpr int SPINS = 20; // the fifth one draws a bonus game, too
    for (int i = 0; i < SPINS; ++i) {
        player.ripenJackpots();
        player.spin(1);
    }
    EXPECT_EQ(player.tally().jackpots, SPINS);
}

/// The numbers of this machine's symbols are not those of their pictures.
TEST(Jackpots, OpenTheirWindowOnAMachineWithAPuzzle) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6});
    player.signIn();
    player.enter(218);
    player.ripenJackpots();
    player.spinUntil("jackpot_pop_ui");
    EXPECT_EQ(player.tally().spins, 1);
    player.rest();
}

/// A late answer holds back the commands after it, here the end of a bonus game. The game has credited its
/// coins by then, and the server has not.
TEST(ComparisonOfCoins, WaitsForLateAnswers) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6, .level = 100});
    player.signIn();
    const std::string uid = Qel::userData().uid();
    Value record = player.casino().record(uid);
    record.set("machines",
               *parseJson(R"({"205": {"bonus": {"list": [5], "bet": 200, "line": 25, "unit": 200}}})"));
    player.casino().database.put("player", uid, record);
    bool isLate = false;
    Scope asking(Qel::scheduler());
    asking.every(0.5, [&] {
        if (player.tally().bonusGames == 0 || isLate) return;
        isLate = Qel::conn().isBusy(); // false if a sound was late instead
        if (isLate) return;
        player.network().plan(TroubledHttp::Trouble::late, 60);
        Qel::conn().queryJackpotService().send();
    });
    player.enter(205);
    for (int seconds = 0; seconds < 30 && player.difference().empty(); ++seconds) player.play(1);
    EXPECT_NE(player.difference(), "");
    EXPECT_NO_THROW(player.spin(1));
}

/// In free spins each alien pays what was drawn with them, here 15 bets. Six aliens pay 120 in other spins.
TEST(Reckoning, KnowsWhatAliensPayInFreeSpins) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e6, .level = 100});
    player.signIn();
    player.enter(252);
    const double bet = Qel::slotGame()->bet();
    for (const auto& [paid, isRight] : {std::pair(90, true), std::pair(89, false)}) {
        Reckoning reckoning;
        const Value reply = *parseJson(
            R"({"result": [1, 9, 9, 9, 1, 2, 9, 9, 9, 2, 3, 4, 5, 6, 7], "isScatter": true, "args2": 15})");
        Value(reply).set("win", paid * bet);
        ServiceEvent answer(ServiceEvent::SPIN_SLOT_RESULT, false, 0, reply);
        Qel::conn().spinService().dispatch(answer);
        const std::string missing = reckoning.missing(player.coinsClient() + paid * bet);
        EXPECT_EQ(missing.empty(), isRight) << missing;
    }
}

/// The harbour plays free spins on a screen of their own, and lucky spins on its own reels.
TEST(NextVisit, PlaysPendingSpins) {
    struct Case {
        int machine;
        const char* record; ///< columns that are set in the player's record
        int freeSpins, bonusGames;
    };
    const Case CASES[] = {{246, R"({"lucky": [100, 100, 100]})", 3, 0},
                          {105,
                           R"({"machines": {"105": {"bonus": {"list": [5], "bet": 200, "line": 25, "unit": 200},
            "held": [{"count": 4, "bet": 200, "line": 25, "scatter": true}]}}})",
                           4, 1},
                          {105,
                           R"({"machines": {"105": {"held": [{"count": 2, "bet": 200, "line": 25},
                                                 {"count": 1, "bet": 200, "line": 25}]}}})",
                           3, 0}};
    for (const Case& one : CASES) {
        SCOPED_TRACE(one.machine);
        Folder folder;
        const Player::Options options{
            .pack = "build/check/content", .data = folder.path, .coins = 1e6, .level = 100};
        {
            Player player(options);
            player.signIn();
            const std::string uid = Qel::userData().uid();
            Value record = player.casino().record(uid);
            const Value columns = *parseJson(one.record);
            for (const auto& [column, value] : columns.entries()) record.set(column, value);
            player.casino().database.put("player", uid, record);
        }
        Player player(options);
        player.signIn();
        player.enter(one.machine);
        player.rest();
        EXPECT_GE(player.tally().freeSpins, one.freeSpins);
        EXPECT_GE(player.tally().bonusGames, one.bonusGames);
        player.spin(2); // each spin begins with a comparison of the coins
        EXPECT_TRUE(player.idle());
    }
}

/// These bonus games turn the machine's own reels. Paylines that a player sees after entering the machine would
/// cover them.
TEST(PendingBonusGame, IsNotCoveredByPaylines) {
    Folder folder;
    Player player(
        {.pack = "build/check/content", .data = folder.path, .coins = 1e6, .level = 100, .idle = true});
    player.signIn();
    for (int machine : {234, 244}) {
        SCOPED_TRACE(machine);
        const std::string uid = Qel::userData().uid();
        Value record = player.casino().record(uid);
        const Value bonus =
            *parseJson(R"({"bonus": {"list": [5], "bet": 200, "line": 25, "unit": 200, "symbols": 4}})");
        record.set("machines", Value::object({{std::to_string(machine), bonus}}));
        player.casino().database.put("player", uid, record);
        int symbols = 0; // which decide what the games of some machines pay
        Qel::eventBus().once(SlotEvent::INIT_SLOT, [&](Event& event) {
            symbols = event.data().handle<SpinResult>()->bingos().front()->count();
        });
        player.enter(machine);
        EXPECT_EQ(symbols, 4);
        const auto* game = Qel::contextManager().getContext<Context>("bonusGame");
        EXPECT_TRUE(game && game->isOpened());
        const auto* lines = Qel::contextManager().getContext<SlotGame>("slot_game")->lineContext();
        EXPECT_EQ(lines->root()->childCount(), 0u);
        player.leave();
    }
}

/// Machine 220 has fewer symbols than the scripted windows, and machine 402 has a window of another size.
TEST(OfflineMode, PlaysMachines) {
    for (int machine : {105, 220, 402}) {
        SCOPED_TRACE(machine);
        Folder folder;
        Player player({.pack = "build/check/content", .data = folder.path, .offline = true});
        player.signIn();
        player.enter(machine);
        player.spin(15);
        EXPECT_TRUE(player.idle());
        if (machine == 105) EXPECT_GE(player.tally().freeSpins, 3) << "what is rare is shown first";
        EXPECT_EQ(player.errors(), std::vector<std::string>());
        player.leave();
    }
}

/// Offline, a machine shows first what is rare. Its symbols can have other numbers than the script's author
/// knew.
TEST(OfflineMode, BeginsWithEveryFeature) {
    server::Tables tables("build/check/content");
    Random random(1);
    server::Rules rules(tables, random);
    constexpr int WITHOUT_JACKPOT = SlotId::FRANKENSTEIN;
    for (const auto& machine : std::vector(rules.slots().getAll())) {
        if (machine->payouts().empty()) continue; // only announced
        SCOPED_TRACE(machine->id());
        const BingoHandler evaluator(*machine);
        const auto windows = TestSpinResult::create(machine);
        const auto script = windows->getFullTestResult(1);
        std::set<int> seen;
        for (size_t i = 0; script && i < script->size(); ++i) {
            const auto window = windows->nextResult(1)[0];
            for (const auto& win : evaluator.checkBingo(machine->lines(), window, {.isFullCheck = true}))
                seen.insert(win->type);
        }
        const PayTableData& symbols = machine->payTable();
        if (symbols.jackpotId() && machine->id() != WITHOUT_JACKPOT)
            EXPECT_TRUE(seen.contains(BingoData::TYPE_JP));
        if (symbols.bonusId() && !machine->bonusClass().empty())
            EXPECT_TRUE(seen.contains(BingoData::TYPE_BONUS1));
        if (symbols.scatterId()) EXPECT_TRUE(seen.contains(BingoData::TYPE_SCATTER));
        if (symbols.luckyId()) EXPECT_TRUE(seen.contains(BingoData::TYPE_LUCKY));
    }
}

TEST(AnotherStart, RestoresThePlayer) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e6};
    double before = 0, coins = 0;
    {
        Player player(options);
        player.signIn();
        before = player.coinsClient();
        player.enter(402);
        player.spin(7);
        player.leave();
        coins = player.coinsClient();
    }
    Player player(options);
    player.signIn();
    EXPECT_EQ(player.coinsClient(), coins);
    EXPECT_EQ(player.coinsServer(), coins);
    EXPECT_NE(coins, before);
}

/// A player who opens the mail during a spin can choose another machine in the window about a new level.
TEST(Menus, CloseWhenThePlayerLeavesTheMachine) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    player.enter(402);
    MenuScreens::open(ContextName::MAIL_BOX);
    player.play(1);
    EXPECT_TRUE(MenuScreens::isAnyOpen());
    player.leave();
    EXPECT_FALSE(MenuScreens::isAnyOpen());
}

/// The automatic player finds the way back to the machine.
TEST(Menus, AreClosedBeforeASpin) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    player.enter(402);
    Qel::showAccountContext();
    player.spin(1);
    MenuScreens::open(ContextName::QUEST_CONTEXT);
    player.tap("weeklyButton");
    player.spin(1);
    EXPECT_EQ(player.tally().spins, 2);
    {
        const auto held = Qel::popupManager().hold();
        Qel::showImageMessage("100,000", {}, false);
        EXPECT_FALSE(player.idle()) << "between two windows";
    }
}

/// One finger chooses a machine in the lobby, and another touches the top bar at the same moment.
TEST(Menus, DoNotOpenOnTheWayToAMachine) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    Qel::gameManager().loadSlot(402);
    MenuScreens::open(ContextName::MAIL_BOX);
    Console::callCommand(CommandName::SHOW_BUY);
    Qel::showAccountContext();
    player.play(5);
    ASSERT_TRUE(Qel::slotGame());
    EXPECT_FALSE(MenuScreens::isAnyOpen());
    EXPECT_FALSE(Qel::contextManager().hasContext(ContextName::ACCOUNT));
}

/// Ids of all machines that have a file. Rooms are tested separately.
static std::vector<int> machines() {
    std::vector<int> ids;
    for (const auto& file : std::filesystem::directory_iterator("content/machines")) {
        if (file.path().extension() != ".json") continue;
        std::ifstream stream(file.path());
        const std::string text(std::istreambuf_iterator<char>(stream), {});
        const Value machine = *parseJson(text);
        if (machine.has("symbols") && machine["hall"].text() != "vip") ids.push_back(machine.get<int>("id"));
    }
    std::ranges::sort(ids);
    return ids;
}
INSTANTIATE_TEST_SUITE_P(All, WholeMachines, testing::ValuesIn(machines()),
                         [](const auto& info) { return std::to_string(info.param); });

}
