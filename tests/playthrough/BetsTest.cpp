// Tests that no coins are bet at a machine that the player can't see or reach.
#include "playthrough/Player.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "definition/CommandName.h"
#include "definition/SlotId.h"
#include "orvo/engine/debug/Console.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/popups/MessagePopUp.h"
#include "views/scene/popups/TreasureFlight.h"

namespace dunmire {

namespace {

// The name only labels failures through SCOPED_TRACE. The function is called at the moment a test
// picks, in the middle of a touch or between frames of play.
struct Cover {
    const char* name;
    std::function<void()> open;
};
// Both loops over covers use these windows, while the screens below are tried only during a touch.
const Cover COVERING_WINDOWS[] = {
    {"a popup", [] { Qel::showImageMessage("100,000", {}, false); }},
    {"a message", [] { Qel::showMessage("Please wait for the reels to stop."); }},
    {"the device's window for sharing", [] { Qel::externalAPI().postDialog({.title = "Big win"}); }},
    {"the missions", [] { MenuScreens::open(ContextName::QUEST_CONTEXT); }},
};
const Cover COVERING_SCREENS[] = {
    {"the pay table", [] { Qel::slotGame()->showPaytable(); }},
    {"the mailbox", [] { MenuScreens::open(ContextName::MAIL_BOX); }},
    {"the store", [] { Console::callCommand(CommandName::SHOW_BUY); }},
    {"the collections", [] { Console::callCommand(CommandName::SHOW_JACKPOT_COLLECTION); }},
};

}

/// A single machine, a VIP room, and a room whose screen consists of modules.
class Bets : public testing::TestWithParam<int> {
protected:
    void SetUp() override {
        player.signIn();
        player.enter(GetParam());
    }
    // Declared before the player, whose options read its path. Members are destroyed in reverse
    // order, so the folder goes only after the player has.
    Folder folder;
    Player player{
        {.pack = "build/check/content", .data = folder.path, .coins = 1e12, .level = 150, .vipPoints = 5000}};
};

/// One finger rests on SPIN while another opens something.
TEST_P(Bets, AreNotPlacedBehindWhatOpensDuringATouch) {
    std::vector<Cover> covers(std::begin(COVERING_WINDOWS), std::end(COVERING_WINDOWS));
    covers.insert(covers.end(), std::begin(COVERING_SCREENS), std::end(COVERING_SCREENS));
    for (const Cover& cover : covers) {
        SCOPED_TRACE(cover.name);
        player.fumble(0); // from now on the player doesn't close windows
        bool isOpen = false;
        // exchange() returns the old value, so the first call opens the cover and later calls
        // during the same touch do nothing.
        player.beforeFrame = [&] {
            if (!std::exchange(isOpen, true)) cover.open();
        };
        player.hold("spinButton");
        // The hook refers to variables of this round, so it is replaced before they go out of
        // scope.
        player.beforeFrame = [] {};
        // Without this check, a cover that failed to open could go unnoticed.
        EXPECT_TRUE(Qel::isCovered());
        constexpr int SPACE = 32;
        // The keyboard is a second way to the button, so a key press is queued as well and gets a
        // second to take effect.
        player.engine().platform().window->push({.kind = Input::Kind::keyDown, .key = SPACE});
        player.play(1);
        // The tally isn't reset between rounds, so zero here covers the earlier rounds too.
        EXPECT_EQ(player.tally().spins, 0);
        EXPECT_FALSE(Qel::slotGame()->isAutoSpin());
        player.watch(3); // closes windows
        player.enter(GetParam());
    }
    // The counter-check: the same machine does spin once nothing covers it, so the zeros above
    // mean something.
    player.spin(1);
    EXPECT_EQ(player.tally().spins, 1);
}

TEST_P(Bets, AreNotPlacedByAutomaticSpinsBehindAWindow) {
    for (const Cover& cover : COVERING_WINDOWS) {
        SCOPED_TRACE(cover.name);
        player.spin(1);
        // Machine 405 is started through its own controls, a long touch and then a choice of 100
        // spins. The other two are switched over directly.
        if (GetParam() == 405) {
            player.hold("spinButton");
            player.tap("autoCount_100");
        } else {
            player.press();
            Qel::slotGame()->setAutoSpin(true);
        }
        player.play(1);
        // If automatic spins weren't running, the checks below would pass without testing
        // anything.
        ASSERT_TRUE(Qel::slotGame()->isAutoSpin());
        player.fumble(0); // from now on the player doesn't close windows
        cover.open();
        player.play(20);
        // A spin that began before the cover opened may still finish, so the count is taken after
        // 20 seconds and compared after 20 more.
        const int spins = player.tally().spins;
        player.play(20);
        EXPECT_EQ(player.tally().spins, spins);
        EXPECT_FALSE(Qel::slotGame()->isAutoSpin());
        // The last spin must also have come to its end, not just be stuck behind the window.
        EXPECT_FALSE(Qel::slotGame()->isBusy());
        player.watch(3); // closes windows
        player.enter(GetParam());
    }
}

/// The treasures of an offer fly to the collections after its window has closed.
TEST_P(Bets, AreNotPlacedInTheDark) {
    flyToCollections({1});
    player.play(5);
    player.hold("spinButton");
    EXPECT_EQ(player.tally().spins, 0);
    EXPECT_FALSE(Qel::slotGame()->isAutoSpin());
    // After four more seconds a normal spin counts again, so the button is blocked only for a
    // time.
    player.play(4);
    player.spin(1);
    EXPECT_EQ(player.tally().spins, 1);
}

/// The machine's screen is closed during its bonus game.
TEST(AutomaticSpins, GoOnAfterABonusGame) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .coins = 1e9});
    player.signIn();
    for (const int machine : {SlotId::TUT, SlotId::HORSEMAN}) {
        SCOPED_TRACE(machine);
        player.enter(machine);
        Qel::slotGame()->setAutoSpin(true);
        player.openBonus({5});
        // One player visits both machines and the tally goes on counting, so progress is measured
        // from here.
        const int spins = player.tally().spins;
        // Stops at the first new spin and gives up after 60 seconds.
        for (int seconds = 0; seconds < 60 && player.tally().spins == spins; ++seconds) player.play(1);
        EXPECT_GT(player.tally().spins, spins);
        // Otherwise new spins could keep starting while the player comes to rest and leaves.
        Qel::slotGame()->setAutoSpin(false);
        player.rest();
        player.leave();
    }
}

// Three tests with three ids make nine runs, each with a fresh folder and player.
INSTANTIATE_TEST_SUITE_P(All, Bets, testing::Values(107, 401, 405));

}
