// Tests what the next session takes over, and that another player's session takes over nothing.
#include "playthrough/Player.h"

#include "GameManager.h"
#include "LoginGame.h"
#include "Qel.h"
#include "base/Json.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Text.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/AccountContext.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"
#include "views/scene/popups/TreasureFlight.h"

namespace dunmire {

/// On each kind of screen the game ends in a bonus game or in free spins. The next start must continue there.
TEST(Sessions, ContinueWhereTheyWereInterrupted) {
    Folder folder;
    const Player::Options options{
        .pack = "build/check/content", .data = folder.path, .coins = 1e12, .level = 150, .vipPoints = 5000};
    int left = 0;
    for (const auto& [machine, event] : {std::pair(225, SlotEvent::ENTER_BONUS_GAME),
                                         {246, SlotEvent::ENTER_LUCKY_SPIN},
                                         {301, SlotEvent::ENTER_BONUS_GAME},
                                         {401, SlotEvent::ENTER_LUCKY_SPIN},
                                         {0, ""}}) {
        SCOPED_TRACE(left);
        Player player(options);
        bool isLoadingCovered = false;
        player.beforeFrame = [&] {
            if (!Qel::hasContextManager()) return;
            const ContextManager& contexts = Qel::contextManager();
            isLoadingCovered |= contexts.isShown(ContextName::LOADING_BAR) &&
                                (contexts.isShown(ContextName::BONUS_GAME) ||
                                 contexts.isShown(ContextName::EFFECT) || Qel::popupManager().current());
        };
        player.signIn();
        EXPECT_FALSE(isLoadingCovered);
        player.beforeFrame = [] {};
        if (left != 0) {
            ASSERT_TRUE(Qel::slotGame());
            EXPECT_EQ(Qel::gameManager().slotId(), left);
            player.rest();
            EXPECT_EQ(player.coinsClient(), player.coinsServer());
            player.leave();
        }
        left = machine;
        if (machine == 0) break;
        player.enter(machine);
        player.spinUntil(event);
        player.play(1);
        // a VIP room requires three billion coins, except from a player whose free spins wait there
        if (machine != 401) continue;
        const std::string uid = Qel::userData().uid();
        Value record = player.casino().record(uid);
        record.set("coin", 1e6);
        player.casino().database.put("player", uid, record);
    }
}

/// A player of the social network signs out and plays on as a guest, the guest binds the account to Google, and
/// the first player signs in again.
TEST(Sessions, LeaveNothingToAnotherPlayer) {
    constexpr int QUEST = 302;
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .social = true});
    player.signIn();
    const std::string first = Qel::userData().uid();
    EXPECT_EQ(Qel::userData().name, "Ann Example");
    player.enter(QUEST);
    player.leave();
    EXPECT_TRUE(isQuestOpen(SlotSetting(Qel::services(), QUEST), Qel::userData()));
    player.open("showSendGiftUI");
    player.tap("sendGiftsButton");
    EXPECT_NE(toJson(Qel::userData().friendList).find("user:3003"), std::string::npos)
        << "of the social network";
    player.open("appLink https://link/?fan_gift=fan");
    EXPECT_TRUE(Qel::systemPopupManager().current());

    Ref<LoginGame> login = Qel::application().loginGame;
    login->loginWithGuest();
    player.play(5);
    EXPECT_NE(Qel::userData().uid(), first);
    EXPECT_FALSE(Qel::systemPopupManager().current());
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.signIn(); // opens the windows of a first login
    const Value record = player.casino().record(Qel::userData().uid());
    EXPECT_EQ(record["calendar"].get<int>("run"), 1) << "the daily bonus";
    SlotSetting quest(Qel::services(), QUEST);
    EXPECT_EQ(tileState(quest, "quest", Qel::userData()), TileState::needsQuest);
    EXPECT_TRUE(Qel::userData().friendList.empty());
    const double coins = player.coinsServer();
    player.open("appLink https://link/?fan_gift=fan");
    EXPECT_GT(player.coinsServer(), coins);
    player.watch(5);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());

    Qel::showAccountContext();
    player.open("standIn google done");
    player.network().plan(TroubledHttp::Trouble::late, 6);
    player.tap("googleButton");
    Qel::contextManager().dispose(ContextName::ACCOUNT);
    player.play(1);
    Qel::showAccountContext();
    player.play(1);
    const auto* account = Qel::contextManager().getContext<AccountContext>(ContextName::ACCOUNT);
    ASSERT_TRUE(account);
    EXPECT_TRUE(account->root()->child("waiting")->visible());
    player.play(4);
    EXPECT_FALSE(account->root()->child("waiting")->visible());
    EXPECT_EQ(account->root()->child<TextField>("playerName")->text(), "Bob Example");

    login->loginWithFacebook();
    player.play(5);
    player.signIn();
    EXPECT_EQ(Qel::userData().uid(), first);
    EXPECT_EQ(Qel::userData().name, "Ann Example");
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
}

/// The game starts anew while a level-up waits for the end of a round. Its window would open on the next screen
/// and ask for a rating.
TEST(Sessions, TakeNoWindowsIntoANewStart) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e9});
    player.signIn();
    player.enter(225);
    player.press();
    player.play(0.2);
    Qel::userData().setExp(Qel::userData().exp() * 2);
    Console::call("restartApp", Value::list());
    player.play(4); // fails if an alert opens
    player.signIn();
    EXPECT_EQ(player.difference(), "");

    const size_t before = Qel::uiManager()->topLayer().childCount();
    flyToCollections({1});
    player.play(5);
    EXPECT_GT(Qel::uiManager()->topLayer().childCount(), before) << "the dark behind the treasure";
    Console::call("restartApp", Value::list());
    player.play(4);
    player.signIn();
    EXPECT_EQ(Qel::uiManager()->topLayer().childCount(), before);
}

/// The player comes back to free spins, and leaves again before the loading screen has closed.
TEST(Sessions, AnnounceFreeSpinsOnlyAtTheirMachine) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e9});
    player.signIn();
    player.enter(222);
    player.spinUntil(SlotEvent::ENTER_LUCKY_SPIN);
    player.leave();
    player.play(2);
    player.fumble(0); // from now on the player doesn't close windows
    for (const int next : {222, 105}) {
        Qel::gameManager().loadSlot(next);
        while (Qel::gameManager().isMoving()) player.play(0.05);
    }
    player.play(3);
    EXPECT_FALSE(Qel::popupManager().current());
    EXPECT_TRUE(player.errors().empty());
}

/// The player has closed the social network's page without an answer, and then the account's window.
TEST(Sessions, ASignInThatThePlayerHasGivenUpFailsSilently) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    player.open("standIn social never");
    Qel::showAccountContext();
    player.tap("facebookButton");
    player.tap("closeButton");
    player.play(130);
    EXPECT_FALSE(player.engine().platform().alerts->current());
}

/// The connection breaks before the server can bind the guest's account to Google. The next start must not sign
/// in with Google, because that would be another account.
TEST(Sessions, KeepTheGuestIfABindingIsLost) {
    Folder folder;
    const Player::Options options{.pack = "build/check/content", .data = folder.path};
    std::string guest;
    {
        Player player(options);
        player.signIn();
        guest = Qel::userData().uid();
        Qel::showAccountContext();
        player.open("standIn google done");
        player.network().plan(TroubledHttp::Trouble::lostRequest);
        player.tap("googleButton");
        EXPECT_THROW(player.watch(2), GameEnded) << "with a connection error";
    }
    Player player(options);
    player.signIn();
    EXPECT_EQ(Qel::userData().uid(), guest);
}

}
