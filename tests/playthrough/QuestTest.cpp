#include "GameManager.h"
#include "Qel.h"
#include "datas/QuestData.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/UserDataEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "playthrough/Player.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/quest/QuestContext.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

namespace dunmire {

/// Completes all quests of a machine, which unlocks the next machine, and restarts the game.
TEST(Quests, CompletingAllQuestsUnlocksTheNextMachine) {
    constexpr int FIRST = 301, NEXT = 302;
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path, .coins = 1e9};
    double coins = 0, progress = 0;
    auto step = [](int machine) {
        auto quest = Qel::userData().quest().find(machine);
        return quest == Qel::userData().quest().end() ? 0 : quest->second->index();
    };
    {
        Player player(options);
        player.signIn();
        EXPECT_FALSE(isQuestOpen(SlotSetting(Qel::services(), NEXT), Qel::userData()));
        player.enter(FIRST);
        // play at the highest bet, because the goals of quests for coins depend on it
        auto& bar = dynamic_cast<SlotGame&>(*Qel::slotGame()).slotGameController();
        bar.setBetIndex(int(bar.betArray().size()) - 1);
        // each spin begins with a comparison of the coins
        for (int i = 0; i < 60 && step(FIRST) <= 5; ++i) player.spin(20);
        ASSERT_EQ(step(FIRST), 6);
        player.leave();
        EXPECT_TRUE(isQuestOpen(SlotSetting(Qel::services(), NEXT), Qel::userData()));
        player.enter(NEXT);
        player.spin(5);
        progress = Qel::userData().quest().at(NEXT)->current();
        player.leave();
        coins = player.coinsClient();
    }
    Player player(options);
    player.signIn();
    EXPECT_EQ(player.coinsClient(), coins);
    EXPECT_EQ(step(FIRST), 6);
    EXPECT_GE(progress, 5);
    EXPECT_EQ(Qel::userData().quest().at(NEXT)->current(), progress);
}

/// A full meter brings a treasure in the middle of automatic spins. They stop, so that no coins are bet behind
/// its window.
TEST(Quests, ATreasureStopsAutomaticSpins) {
    constexpr int MACHINE = 301, MANY = 100;
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e9});
    player.signIn();
    player.enter(MACHINE);
    const std::string uid = Qel::userData().uid();
    const Value record = player.casino().record(uid);
    Value(record["jp_symbols"]).set(std::to_string(MACHINE), MANY);
    player.casino().database.put("player", uid, record);
    player.press();
    Qel::slotGame()->setAutoSpin(true);
    player.open("report"); // from now on the player doesn't close windows
    Qel::userData().addJackpotSymbol(MACHINE, MANY);
    player.play(10);
    const int spins = player.tally().spins;
    player.play(20);
    EXPECT_EQ(player.tally().spins, spins);
    EXPECT_FALSE(Qel::slotGame()->isAutoSpin());
}

/// A mission of the last machine may be finished while the next one introduces its quest.
TEST(Quests, WhatThereIsToCelebrateFollowsTheIntroduction) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e9});
    player.signIn();
    player.fumble(0); // from now on the player doesn't close windows
    Qel::gameManager().loadSlot(301);
    player.play(8);
    ASSERT_TRUE(Qel::contextManager().hasContext(ContextName::QUEST));
    Qel::userData().dispatch(UserDataEvent::UPDATE_LEVEL, Value::object({{"origin", 30}, {"current", 31}}));
    player.play(1);
    EXPECT_FALSE(Qel::popupManager().current());
    Qel::contextManager().getContext<QuestContext>(ContextName::QUEST)->test();
    player.play(6);
    EXPECT_TRUE(Qel::popupManager().current());
}

}
