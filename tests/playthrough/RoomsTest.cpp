// Tests the VIP rooms: all features, and sessions that break off.
#include "playthrough/Player.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Json.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "tests/playthrough/Folder.h"
#include "views/scene/contexts/casino/slots/games/FreeSpinContext.h"
#include "views/scene/contexts/casino/slots/games/VipJackpotContext.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/slot/module/BaseSlotGameModule.h"

namespace dunmire {

// Each test gets its own folder and player, since GoogleTest builds a new fixture object for every
// test. The parameter is the number of a room, and it exists in the TEST_P test alone: a TEST_F
// test that called GetParam() would fail, so those tests name their rooms themselves.
class VipRooms : public testing::TestWithParam<int> {
protected:
    // Must stay before the player. Members are built in the order of declaration, and the player's
    // options read folder.path. They are destroyed in reverse, so the folder outlasts the player.
    Folder folder;
    Player player{{.pack = "build/check/content",
                   .data = folder.path,
                   .seed = 2,
                   .coins = 1e12,
                   .level = 150,
                   .vipPoints = 5000,
                   .anyBet = true}};
};

TEST_P(VipRooms, PayEveryCoin) {
    player.signIn();
    player.enter(GetParam());
    player.spin(100);
    player.ripenJackpots();
    player.spin(5);
    // The loop below relies on this reference following the player's live counts. It starts at 105
    // spins and adds ten at a time until free spins occur, so it ends at 605 spins at the latest,
    // and the check of freeSpins then fails instead of the test running on.
    const Player::Tally& tally = player.tally();
    while (tally.spins < 600 && tally.freeSpins == 0) player.spin(10);
    EXPECT_TRUE(player.idle());
    EXPECT_GT(tally.freeSpins, 0);
    EXPECT_GT(tally.jackpots, 0);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.leave();
}
// Room 405 has a test of its own below, which expects neither free spins nor jackpots.
INSTANTIATE_TEST_SUITE_P(All, VipRooms, testing::Values(401, 403, 404));

/// A room whose screen consists of modules that its layout names.
TEST_F(VipRooms, OfModulesPayEveryCoin) {
    player.signIn();
    player.enter(405);
    player.spin(100);
    EXPECT_EQ(player.tally().spins, 100);
    EXPECT_TRUE(player.idle());
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    player.leave();
}

/// On the day on which all machines are open to a new player.
TEST(VipRoomBets, SuitThePlayersCoins) {
    for (const auto& [coins, bet] : {std::pair(3.8e6, 20e3), {299e6, 20e6}, {3e9, 30e6}}) {
        SCOPED_TRACE(coins);
        Folder folder;
        Player::Options options{
            .pack = "build/check/content", .data = folder.path, .coins = coins, .level = 18};
        // This temporary player signs in on day 0 and is gone at the end of the statement. The
        // next one opens the same folder two days later, and so continues as the same player
        // instead of a new one.
        Player(options).signIn();
        options.days = 2;
        Player player(options);
        player.signIn();
        for (const int room : {401, 405}) {
            player.enter(room);
            EXPECT_EQ(dynamic_cast<RoomScreen*>(Qel::slotGame())->machineBet(), bet) << room;
            player.spin(1);
            // The tally runs on through both rooms: one spin after 401, two after 405.
            EXPECT_EQ(player.tally().spins, room == 401 ? 1 : 2);
            EXPECT_EQ(player.coinsClient(), player.coinsServer());
        }
        player.leave();
    }
}

/// After leaving at any moment, the coins equal the server's, and pending free spins are played at the next
/// visit.
TEST_F(VipRooms, CanBeLeftAtAnyMoment) {
    player.signIn();
    // The first pair sets the type for the whole list. With 0 in place of 0.0 the moments would be
    // integers, and 2.5 would become 2.
    for (const auto& [room, moment] : {std::pair(401, 0.0),
                                       {401, 0.02},
                                       {401, 1.0},
                                       {401, 2.5},
                                       {401, 4.5},
                                       {405, 0.0},
                                       {405, 2.5},
                                       {405, 8.0}}) {
        player.enter(room);
        player.press();
        player.play(moment);
        player.enter(105); // directly from machine to machine, which the server can order at a login
        // The EFFECT context shows celebrations. One that remained here would belong to the room
        // that was just left.
        EXPECT_FALSE(Qel::contextManager().hasContext(ContextName::EFFECT)) << moment;
        player.spin(1);
        EXPECT_EQ(player.coinsClient(), player.coinsServer()) << moment;
    }
    player.enter(401);
    // Free spins are won here, and the player leaves a second later, before they are played. The
    // record then keeps them under "held", where the next lines find them.
    player.spinUntil(SlotEvent::ENTER_LUCKY_SPIN);
    player.play(1);
    player.leave();
    player.rest();
    player.play(3); // the player has reached a new level in the meantime
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    const std::string uid = Qel::userData().uid();
    const Value record = player.casino().record(uid);
    // The copy made by Value(...) has to share its data with the record, because it is the record
    // that is stored afterwards. The 3 must come back as the slot count when the room is entered
    // again.
    Value(record["machines"]["401"]["held"][0]).set("slotCount", 3); // the bet was chosen at random
    player.casino().database.put("player", uid, record);

    player.enter(401);
    auto* room = VipSlotGame::current();
    ASSERT_TRUE(room->isFreeSpin());
    EXPECT_EQ(room->slotCount(), 3);
    const int left = room->freeSpinCount();
    const double coins = player.coinsClient();
    player.play(9);
    // The held spins wait for the player: after nine seconds the panel still shows the full
    // number. The single spin() below is enough to play the series, as isFreeSpin() must be false
    // after rest().
    EXPECT_EQ(room->freeSpinPanel().spinCount(), left);
    room->spin();
    player.rest();
    EXPECT_FALSE(room->isFreeSpin());
    EXPECT_GE(player.coinsClient(), coins) << "they cost nothing";
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
}

/// For a minute the jackpot's display alternates between its amount and the winner's name. During that time the
/// amount does not
TEST_F(VipRooms, ShowTheWinnerOfAJackpot) {
    player.signIn();
    player.enter(403);
    auto* jackpots = VipSlotGame::current()->getContext<VipJackpotContext>(ContextName::JACKPOT);
    // Joins the texts of the jackpot's visible text fields. As amount and name take turns, the
    // result tells which of them is on display at the moment.
    auto shown = [&](const char* jackpot) {
        // The size_t picks the child by its position. child() also accepts names, and a bare 0
        // could be taken for a null pointer to one.
        const auto* one = static_cast<Sprite*>(jackpots->root()->child(size_t(0)))->child<Sprite>(jackpot);
        std::string all;
        for (const auto& child : one->children()) {
            auto* text = dynamic_cast<TextField*>(child.get());
            if (text && text->visible()) all += text->text();
        }
        return all;
    };
    // The first entry of each list belongs to jackpot_x3, the second to jackpot_x4. Amounts of
    // "jp" appear as a hundredth, so 100 gives "1" and, further down, 900 gives "9". The winner's
    // 5000 appears undivided as "5,000" and replaces the amount of jackpot_x4.
    jackpots->setJackpot(*parseJson(
        R"({"jp": [100, 200, 300], "jp_hitter": ["", {"name": "<b>Pale Pete</b>", "win": 5000}, ""]})"));
    player.play(1.6);
    EXPECT_EQ(shown("jackpot_x3"), "1");
    EXPECT_EQ(shown("jackpot_x4"), "5,000");
    player.play(1);
    EXPECT_NE(shown("jackpot_x4").find("Winner"), std::string::npos);
    VipSlotGame::current()->setSlotCount(3);
    // This answer names no winner and has 900 for each jackpot. jackpot_x3 takes it over, while
    // jackpot_x4 goes on showing its winner, and still has the 5,000 after the minute.
    jackpots->setJackpot(*parseJson(R"({"jp": [900, 900, 900]})"));
    player.play(2);
    // The name has lost its opening angle brackets, so that what is left of its tags can't act as
    // markup. The first and the last character of the string sought belong to the markup around
    // the name.
    EXPECT_NE(shown("jackpot_x4").find(">b>Pale Pete/b><"), std::string::npos) << "a name has no markup";
    EXPECT_EQ(shown("jackpot_x3"), "9");
    player.play(60);
    EXPECT_EQ(shown("jackpot_x4"), "5,000");
}

TEST_F(VipRooms, CanBeLeftDuringACelebration) {
    player.signIn();
    struct {
        const char* what;
        double amount, moment;
    } cases[] = {{"spins", 6, 2.5}, {"jackpot", 4, 8}, {"win", 60, 3}};
    for (const auto& [what, amount, moment] : cases) {
        player.enter(401);
        player.celebrate(what, amount);
        player.play(moment);
        player.leave();
    }
    player.enter(401);
    player.celebrate("spins", 6);
    player.play(2);
    player.press(); // a touch shows the final amount at once
    player.rest();
    // Counts from the start of the test, so the three celebrations that were left above must not
    // have added a spin.
    EXPECT_EQ(player.tally().spins, 1);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());

    // the game itself ends during a celebration
    player.celebrate("spins", 6);
    // Has to remain the last step. The fixture now destroys the player in the middle of the
    // celebration, without leave(), and that is what is tested.
    player.play(2.5);
}

/// Even if the player ends the counting with an early touch.
TEST_F(VipRooms, ShowAllSymbolsOfAJackpot) {
    player.signIn();
    player.enter(401);
    player.celebrate("jackpot", 3);
    player.play(0.5);
    const Sprite* layer = Qel::contextManager().getContext<Context>(ContextName::EFFECT)->root();
    const auto* show = static_cast<Sprite*>(layer->child(size_t(0)));
    const DisplayObject *amount = show->child("winText"), *tree = show->child("tree");
    // Waits in steps of 0.02 seconds for the amount to begin to appear, so that the touch comes
    // early in the counting. The limit of 1000 steps, 20 seconds, keeps the test from hanging if
    // it never appears.
    for (int i = 0; i < 1000 && amount->alpha() == 0; ++i) player.play(0.02);
    Engine::current().stage().touch({.phase = TouchEvent::Phase::began, .global = {480, 300}});
    Engine::current().stage().touch({.phase = TouchEvent::Phase::ended, .global = {480, 300}});
    player.play(1);
    // The touch has to bring the amount and the tree to their final state, not leave them halfway
    // through their animations.
    EXPECT_EQ(amount->alpha(), 1);
    EXPECT_EQ(tree->scaleY(), 1);
    EXPECT_NE(layer->child("closeButton"), nullptr);
}

/// The control bar's menus and auto-spin, operated by touches.
TEST_F(VipRooms, ReactToTheirControlBar) {
    player.signIn();
    player.enter(404);
    auto* room = VipSlotGame::current();
    player.tap("slotButton");
    player.tap("slot_3");
    EXPECT_EQ(room->slotCount(), 3);
    // The number in a choice's name is the bet in millions, except that bet_0 stands for 20,000.
    // The last choice, 50 million, stays in force for the automatic spins below.
    for (const auto& [choice, bet] :
         {std::pair("bet_0", 20e3), {"bet_1", 1e6}, {"bet_200", 200e6}, {"bet_50", 50e6}}) {
        player.tap("totalBetButton");
        player.tap(choice);
        EXPECT_EQ(room->machineBet(), bet);
    }
    player.hold("spinButton");
    EXPECT_EQ(player.tally().spins, 0) << "the finger that has opened the menu does not spin";
    player.tap("auto_10");
    player.rest();
    // a completed mission ends auto-spin
    int before = 0;
    // Repeats until one series has run its full length. If the first stops after 4 spins, before
    // becomes 4, and a complete second series ends at 14, a difference of 10. If the first was
    // complete, the loop isn't entered.
    for (int tries = 0; tries < 8 && player.tally().spins - before < 10; ++tries) {
        before = player.tally().spins;
        player.hold("spinButton");
        player.tap("auto_10");
        player.rest();
    }
    EXPECT_EQ(player.tally().spins - before, 10);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    for (const auto& [machine, entry] : {std::pair(404, "auto_10"), {405, "autoCount_10"}}) {
        player.enter(machine);
        before = player.tally().spins;
        player.hold("spinButton");
        player.tap(entry, 0);
        // STOP is touched during the first of the ten spins. That spin still finishes and counts,
        // and no other follows.
        player.tap("autoStopButton");
        player.rest();
        EXPECT_EQ(player.tally().spins - before, 1) << "STOP ends the series in " << machine;
    }
}

TEST_F(VipRooms, CloseAnOpenListBeforeTheBackKeyLeaves) {
    player.signIn();
    // The key goes into the window's queue of input, and the second of play lets the game take it
    // from there and react.
    auto pressBack = [&] {
        player.engine().platform().window->push({.kind = Input::Kind::back});
        player.play(1);
    };
    for (const auto& [room, button] :
         {std::pair(404, "totalBetButton"), {404, "slotButton"}, {404, "spinButton"}, {405, "spinButton"}}) {
        SCOPED_TRACE(fmt::format("{} {}", room, button));
        player.enter(room);
        // A tap on this button would spin. Its list opens when it is held.
        if (std::string_view(button) == "spinButton")
            player.hold(button);
        else
            player.tap(button);
        player.play(1);
        pressBack();
        ASSERT_TRUE(Qel::slotGame());
        pressBack();
        EXPECT_FALSE(Qel::slotGame());
        player.leave();
    }
    EXPECT_EQ(player.tally().spins, 0);
}

/// The force-stop area covers the machines up to the top of the screen. It must not cover the top bar and
/// windows.
TEST(VipRoomWindows, ReactToTouchesAtEverySize) {
    for (const auto& [width, height] : {std::pair(960, 640), {800, 900}, {1300, 600}}) {
        SCOPED_TRACE(width);
        Folder folder;
        Player player({.pack = "build/check/content",
                       .data = folder.path,
                       .coins = 1e12,
                       .level = 150,
                       .vipPoints = 5000,
                       .width = width,
                       .height = height});
        player.signIn();
        player.enter(401);
        player.tap("buy");
        player.tap("closeButton");
        player.open("showVipInformation");
        player.play(2);
        auto* controls = VipSlotGame::current()->getContext<Context>(ContextName::SLOT_GAME_CONTROLLER);
        // With the window open, a tap on any part of the control bar must find something else on
        // top and return false.
        for (const auto& child : controls->root()->children())
            EXPECT_FALSE(Engine::current().stage().tap(*child)) << child->name() << " lies over the window";
        player.tap("closeButton");
        EXPECT_FALSE(Qel::contextManager().hasContext(ContextName::VIP_INFORMATION));
        player.spin(1);
    }
}

/// SPIN lies under the right thumb, however wide the screen is. During free spins their number takes its place.
TEST_F(VipRooms, HaveTheSpinButtonInTheCorner) {
    Engine& engine = player.engine();
    Point corner;
    auto resize = [&](float width, float height) {
        engine.platform().window->push({.kind = Input::Kind::resize, .x = width, .y = height});
        player.play(0.1);
        const float scale = std::min(width / 960, height / 640);
        // The stage stays 960 by 640 units whatever the window's size, while the button keeps its
        // proportions and its distance from the corner. At 2340 by 1080 the scale is 1.6875, which
        // puts the corner at 879, 575; at 960 by 640 it is at 843, 575.
        corner = {960 - 117 * scale * 960 / width, 640 - 65 * scale * 640 / height}; // the stage is stretched
    };
    player.signIn();
    for (int machine : {401, 405}) {
        player.enter(machine);
        for (const auto& [width, height] : {std::pair(2340.f, 1080.f), {960.f, 640.f}, {1024.f, 768.f}}) {
            SCOPED_TRACE(fmt::format("{}, {} by {}", machine, width, height));
            resize(width, height);
            for (auto phase : {TouchEvent::Phase::began, TouchEvent::Phase::ended})
                engine.stage().touch({.phase = phase, .global = corner});
            EXPECT_TRUE(Qel::slotGame()->isBusy());
            // Without this wait the spin could still be running at the next size, and isBusy()
            // would be true even if the touch had missed the button.
            player.rest();
        }
    }
    player.enter(401);
    player.celebrate("spins", 6);
    player.play(10);
    const Sprite* panel = VipSlotGame::current()->freeSpinPanel().root();
    for (float width : {1024.f, 2340.f}) {
        resize(width, 1080);
        const Rect counter = panel->child(size_t(0))->bounds(&engine.stage());
        EXPECT_NEAR(counter.x + counter.width / 2, corner.x, 9) << width;
        EXPECT_NEAR(counter.y + counter.height / 2, corner.y, 9) << width;
    }
}

/// Widgets that layouts can name, although the present layouts do not use them.
TEST_F(VipRooms, SupportAllWidgetsOfLayouts) {
    player.signIn();
    player.enter(404);
    auto* room = VipSlotGame::current();
    // Builds a widget the way a layout would: from a setting with its class, the given buttons and
    // one text field. Widgets without a text of their own pass "none" as its name.
    auto build = [&](const char* kind, std::vector<const char*> buttons, const char* text) {
        Value children = Value::list({Value::object(
            {{"_class", "scene.text.TextField"}, {"name", text}, {"width", 90}, {"height", 20}})});
        for (const char* name : buttons)
            children.push(Value::object({{"_class", "kit.controls.Button"}, {"name", name}}));
        auto widget = Qel::uiManager()->createInstanceBySetting(Value::object(
            {{"_class", std::string("views.scene.display.slot.module.") + kind}, {"_child", children}}));
        // The second Ref keeps the module alive when widget goes out of scope at the end of the
        // lambda.
        auto module = Ref<BaseSlotGameModule>(static_cast<BaseSlotGameModule*>(widget.get()));
        module->init(*room);
        return module;
    };
    // Triggers the button directly, since these widgets are never put on the stage, where a touch
    // could reach them.
    auto press = [](BaseSlotGameModule& widget, const char* name) {
        widget.child<kit::Button>(name)->trigger();
    };
    auto text = [](BaseSlotGameModule& widget, const char* name) {
        return widget.child<TextField>(name)->text();
    };

    const auto bet = build("BetModule", {"betAddButton", "betReduceButton"}, "betText");
    const auto total = build("TotalBetModule", {}, "totalBetText");
    const auto lines = build("LinesModule", {"lineRButton", "lineLButton"}, "lineText");
    const auto automatic = build("AutoButtonModule", {"autoButton", "stopButton"}, "none");
    const auto most = build("MaxBetButtonModule", {"betMaxButton"}, "none");
    EXPECT_EQ(room->machineBet(), 20e3) << "it begins with the first level";
    // Below the first level the bet wraps around to the highest, 8 million a line. With 25 lines
    // that makes 200 million, which the total shows as "200". betAddButton then wraps back to the
    // first level.
    press(*bet, "betReduceButton");
    EXPECT_EQ(text(*bet, "betText"), "8M");
    EXPECT_EQ(text(*total, "totalBetText"), "200");
    press(*bet, "betAddButton");
    // The lines wrap around too: one more than 25 is 1, and one less than 1 is 25 again.
    press(*lines, "lineRButton");
    EXPECT_EQ(text(*lines, "lineText"), "1");
    press(*lines, "lineLButton");
    EXPECT_EQ(room->line(), 25);

    press(*automatic, "autoButton");
    EXPECT_TRUE(automatic->child("stopButton")->visible());
    EXPECT_FALSE(most->child<kit::Button>("betMaxButton")->isEnabled());
    room->setSlotCount(4);
    EXPECT_EQ(room->slotCount(), 1) << "not while the reels turn";
    press(*automatic, "stopButton");
    player.rest();
    EXPECT_EQ(player.tally().spins, 1);
    press(*most, "betMaxButton");
    player.rest();
    EXPECT_EQ(player.tally().spins, 2);
    EXPECT_EQ(player.coinsClient(), player.coinsServer());
    // Leaves the client with coins for just one more spin, so that the automatic spins end by
    // themselves. From here on client and server differ, so their coins must be compared before
    // this line.
    Qel::userData().coin = room->totalBet();
    press(*automatic, "autoButton");
    player.rest();
    EXPECT_TRUE(bet->child<kit::Button>("betAddButton")->isEnabled()) << "the coins have run out";
    // Nothing else owns these widgets, so the test disposes of them itself, while the room they
    // were initialized with still exists.
    for (const auto& widget : {bet, total, lines, automatic, most}) widget->dispose();
}

}
