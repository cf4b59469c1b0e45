// Tests the lobby on its real layouts. The test determines the server's answers.
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "kit/controls/ImageLoader.h"
#include "kit/controls/List.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Clip.h"
#include "scene/Shapes.h"
#include "tests/support/Casino.h"
#include "views/scene/contexts/LoginContext.h"
#include "views/scene/contexts/casino/BottomBanner.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/casino/lobby/MainLobby.h"
#include "views/scene/contexts/casino/lobby/OnlineLobby.h"
#include "views/scene/contexts/casino/slots/popups/LevelUpPopUp.h"
#include "views/scene/contexts/casino/slots/popups/UploadPhotoPopUp.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/popups/MessagePopUp.h"

using namespace dunmire;

namespace {

/// A machine without content that can be opened and left.
struct EmptyMachine : Context {};

/// Replaces a menu screen: records that it was opened, and closes.
struct Visitor : MenuScreen {
    // The letter does two jobs: onOpened() appends it to the record, and it decides which context
    // name is closed later. 'W' closes "rotaryTableBonus", and other letters close "gift".
    explicit Visitor(char letter) : _letter(letter) {}
    void onOpened() override {
        seen += _letter;
        shown.after(0.5,
                    [this] { Qel::contextManager().dispose(_letter == 'W' ? "rotaryTableBonus" : "gift"); });
    }
    // Shared by Visitor, Wheel and Calendar, so the string shows the order in which they opened:
    // "DWG" means calendar, wheel, gift. It is static and outlives a test, which is why the
    // fixture's constructor clears it.
    static inline std::string seen;
    char _letter;
};
// Writes to the same record as Visitor but is a WheelScreen of its own kind. It closes by context
// name after half a second, so that whatever waits for it can go on.
struct Wheel : WheelScreen {
    bool isRunning() const override { return false; }
    void onOpened() override {
        Visitor::seen += 'W';
        shown.after(0.5, [] { Qel::contextManager().dispose("rotaryTableBonus"); });
    }
};
// A popup and not a context, so it ends with complete() where the other two are disposed of by
// name.
struct Calendar : PopUpCommand {
    Calendar() : PopUpCommand("ui_common", "emptyContainer") {}
    void onOpen() override {
        PopUpCommand::onOpen();
        Visitor::seen += 'D';
        // The timer holds a reference of its own, which keeps the popup alive until the half
        // second is over, whoever else lets go of it before.
        Qel::scheduler().after(0.5, [self = Ref(this)] { self->complete(); });
    }
};

// The constructor supplies the files and the fixed answers. The members player, halls and prepare
// are meant to be changed by a test before it calls enter(), because enter() turns the two values
// into text and hands prepare to the new client. Later changes to them don't reach the running
// game; tests then go through Qel::userData() or the slots service.
class Lobby : public testing::Test {
protected:
    Casino casino;
    Handset handset;
    std::unique_ptr<Client> client;
    // A beginner with a million coins and no experience. Tests overwrite single keys; level and
    // exp have to fit the level table in the constructor, for example level 1 with 100.
    Value player =
        *parseJson(R"({"name": "Guest", "coin": 1000000, "exp": 0, "level": 0, "vp": 0, "bonus_time": 60,
        "trial": 0, "offer": -1, "day_bonus": 0, "firstSlot": 105})");
    // What the server opens, which is not the same as what is shown. 999 has no row in the slot
    // lists and gets no tile. Type 4 marks 112 and 303: 112 stays in the online hall as a tile
    // that can't be opened, while 303 is left out of the quest hall. Jackpots are in hundredths,
    // so a jp_rise of 250 means 2.5 coins a second.
    Value halls = *parseJson(R"({
        "online": {"105": {"type": 1, "jp": 1234567, "jp_id": 1, "jp_rise": 250}, "110": {"type": 1}, "111": {"type": 1},
                   "112": {"type": 4}, "301": {"type": 1}, "999": {"type": 1}},
        "quest": {"301": {"type": 1, "index": 3}, "302": {"type": 1}, "303": {"type": 4}},
        "vip": {"401": {"type": 1}},
        "arcade": {"105": {"type": 1}}})");
    // Registers the empty machine under the class name that each row of the constructor carries as
    // slotClass. A test that assigns a new function loses this registration, so it must add it
    // again if it wants to open a machine.
    std::function<void(Application&)> prepare = [](Application& app) {
        app.runtime.classes.add<EmptyMachine>("views.scene.contexts.casino.slots.games.SlotGame");
    };

    Lobby() {
        // Builds one row of a slot list, keyed by its id as text. Type, longImage and mode are
        // only defaults and give way to what the argument more contains; id, name, bundle and
        // slotClass are overwritten in any case.
        auto machine = [](int id, const char* name, const char* more) {
            Value row = *parseJson(more);
            row.set("id", id);
            row.set("name", name);
            row.set("bundle", "machines/any.bundle");
            row.set("slotClass", "views.scene.contexts.casino.slots.games.SlotGame");
            if (!row.has("type")) row.set("type", 1);
            if (!row.has("longImage")) row.set("longImage", "tile.png");
            if (!row.has("mode")) row.set("mode", 1);
            return Value::Entry{std::to_string(id), row};
        };
        // The online rows are out of order on purpose: 111 comes first but has index 9, so the
        // expected order 105, 110, 112, 111 proves that the index decides. Machine 111 asks for
        // level 2, and 302 names 301 as its parent.
        casino.bundle(
            "7.26.0/bundle/preload.bundle", "preload",
            Value::object(
                {{"slotlist_online",
                  Value::object({machine(111, "far_away", R"({"index": 9, "level": 2})"),
                                 machine(105, "zombie", R"({"index": 1, "longImage": "own.png"})"),
                                 machine(110, "pumpkins", R"({"index": 2, "longImage": "gone.png"})"),
                                 machine(112, "later", R"({"index": 3})")})},
                 {"slotlist_quest",
                  Value::object({machine(301, "first", R"({"index": 1, "mode": 4})"),
                                 machine(302, "second",
                                         R"({"index": 2, "mode": 4, "parent_slot": 301, "quest": [1, 2, 3]})"),
                                 machine(303, "third", R"({"index": 3, "mode": 4})")})},
                 {"paytable_list", *parseJson(R"({"1": {"symbol_type": [1]}})")},
                 {"slotlist_vip", Value::object({machine(401, "club", R"({"vip_level": 0})")})}}));
        // Experience at which each level begins: 100 gives level 1, and 300 gives level 2. Level 3
        // is out of reach at 1e12, so a player with 320 has practically an empty bar.
        casino.bundle(
            "7.26.0/bundle/main.bundle", "main",
            *parseJson(R"({"level": {"0": {"exp": 0, "maxbet": 1000}, "1": {"exp": 100, "maxbet": 1500},
                                               "2": {"exp": 300, "maxbet": 2000}, "3": {"exp": 1e12}}})"));
        casino.bundle("7.26.0/bundle/casino.bundle", "lobby");
        for (const char* hall : {"online", "quest", "vip"})
            casino.bundle(fmt::format("7.26.0/bundle/slots/{}_slots.bundle", hall), "");
        casino.bundle("7.26.0/machines/any.bundle", "");
        casino.reply(1, R"({"uid": "u1", "ssid": "s1", "token": "t1", "new": 1})");
        casino.reply(102, "{}");
        // The picture gone.png of machine 110 is left out here, so each visit to the lobby can
        // raise the message that arrive() closes.
        for (const char* picture : {"tile.png", "own.png"})
            casino.files[picture] = *encodePng({.width = 1, .height = 1, .pixels = {0, 0, 0, 255}});
        Visitor::seen.clear();
    }

    // The answers must be in place before the client exists, because it starts asking at once. An
    // ASSERT in this helper leaves only the helper and not the test that called it, so the first
    // failure in a log is the one to look at.
    void enter() {
        casino.reply(51, toJson(player));
        casino.reply(108, toJson(halls));
        client = std::make_unique<Client>(casino, handset, prepare);
        ASSERT_TRUE(client->opened("login"));
        Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
        arrive();
    }
    // Serves both the first visit and the return from a machine. The wait gives the message about
    // the picture time to appear; without closing it, the message would lie over the lobby and
    // hold back what comes after it. The loop relies on complete() making the next message
    // current.
    void arrive() {
        ASSERT_TRUE(client->opened("lobby"));
        client->wait(1.5);
        // close the message about the missing picture of a machine
        while (PopUpCommand* message = Qel::systemPopupManager().current()) message->complete();
    }
    // Looks the context up on each call and dereferences it unchecked, so it may be used only
    // while the lobby exists. Don't keep the reference across a visit to a machine.
    static MainLobby& lobby() { return *Qel::contextManager().getContext<MainLobby>("lobby"); }
    static Sprite& bar() { return *Qel::topBanner()->root(); }
    // The halls are counted from 0: online, quest, vip. The wait lets the new hall take its place
    // before a test reads its tiles.
    void turnTo(int hall) {
        lobby().getContext<BottomBanner>("bottom_banner")->setLobbyIndex(hall);
        client->wait(0.5);
    }
    /// The tiles of the open hall, as text.
    static std::string tiles() {
        std::string ids;
        const Value& items = lobby().hall()->list()->dataProvider()->data();
        // An item is either a machine or plain text such as "news". Each one is followed by a
        // space, so expected strings end with one, too.
        for (const Value& item : items.items()) {
            auto* machine = item.handle<SlotSetting>();
            ids += machine ? std::to_string(machine->id()) + " " : item.text() + " ";
        }
        return ids;
    }
    // The index is the place in the list and not the machine's id. In the online hall 0 is the
    // news, 1 is 105, 2 is 110, 3 is 112 and 4 is 111; the quest and vip halls have no news, so
    // their first machine is at 0.
    static kit::DefaultListItemRenderer& tile(int index) { return *lobby().hall()->list()->renderer(index); }
    /// Taps a tile. Returns the id of the machine that opens, or 0.
    int tap(int index) {
        // Clears the id first, so that a machine chosen earlier isn't mistaken for the result.
        // This also means that a test can't use tap() to show that an earlier choice is kept. The
        // result is 0 as well when the game asks a question before it opens the machine.
        Qel::gameManager().setSlotId(0);
        tile(index).trigger();
        return Qel::gameManager().slotId();
    }
};

}

TEST_F(Lobby, ShowsTheHallsOfTheServer) {
    enter();
    EXPECT_EQ(tiles(), "news 105 110 112 111 ");
    EXPECT_EQ(lobby().hall()->modeName(), "online");
    auto* bottom = lobby().getContext<BottomBanner>("bottom_banner");
    std::string halls;
    // Three steps to the right pass quest and vip and come round to online; one step to the left
    // then goes from online, the first hall, to vip, the last. So both ends are crossed.
    for (const char* arrow : {"lobbyRButton", "lobbyRButton", "lobbyRButton", "lobbyLButton"}) {
        bottom->root()->child<kit::Button>(arrow)->trigger();
        client->wait(0.5);
        halls += lobby().hall()->modeName() + " " + tiles() + "/ ";
    }
    EXPECT_EQ(halls, "quest 301 302 / vip 401 / online news 105 110 112 111 / vip 401 / ");

    // after leaving a machine, the lobby shows the machine's hall
    Qel::gameManager().loadSlot(301);
    // 301 belongs to the quest hall, while the lobby stood at vip before. The hall found
    // afterwards must therefore come from the machine and not from the last place of the lobby.
    ASSERT_TRUE(client->opened("slot_game"));
    Qel::gameManager().loadCasinoLobby();
    arrive();
    EXPECT_EQ(lobby().hall()->modeName(), "quest");
}

TEST_F(Lobby, UnlockedTilesOpenTheirMachine) {
    enter();
    EXPECT_EQ(tap(3), 0) << "coming soon";
    EXPECT_EQ(tap(4), 0) << "asks for level 2";
    EXPECT_TRUE(tile(4).child("online_lock"));
    // 350 lies between 300 and 1e12, which makes the player level 2, just what machine 111 asks
    // for. The tile has to notice this without being built again.
    Qel::userData().setExp(350);
    EXPECT_FALSE(tile(4).child("online_lock")) << "opens while the player looks";
    // the machine is locked even if the lock's picture has not arrived
    Qel::services().slots().row(110).set("level", 3);
    // The row now asks for level 3 and the player has level 2. The change is made in the row
    // alone, so the refusal must come from the data and not from a lock that is drawn on the tile.
    EXPECT_EQ(tap(2), 0);
    Qel::services().slots().row(110).set("level", 1);
    EXPECT_EQ(tap(2), 110);
    // Tile 4 was unlocked above and would open by itself. It gives 0 here only because 110 has
    // been chosen and is on its way.
    for (int other : {4, 0}) EXPECT_EQ(tap(other), 0) << "with another finger, at the same moment: " << other;
}

TEST_F(Lobby, QuestsAndVipRoomsHaveTheirOwnLocks) {
    player.set("level", 1);
    player.set("exp", 100);
    enter();
    turnTo(1);
    // Tile 1 is 302, whose parent is 301. The refused tile must also lose its selection, because a
    // list that still has it selected would not report a second tap as a change.
    EXPECT_EQ(tap(1), 0);
    EXPECT_EQ(lobby().hall()->list()->selectedIndex(), -1) << "it can be picked again";
    turnTo(2);
    EXPECT_EQ(tap(0), 0) << "not with a million";
    client->wait(0.2);
    EXPECT_TRUE(Qel::systemPopupManager().current());
    // The back key must be used up by the popup. If it also reached the screen below, the game
    // would ask whether to exit, which the second check rules out.
    client->platform.window->push({.kind = Input::Kind::back});
    client->wait(0.2);
    EXPECT_FALSE(Qel::systemPopupManager().current());
    EXPECT_FALSE(client->platform.alerts->current()) << "the question whether to exit";

    // With time left in the trial and an activity set, both taps refused above go through: first
    // 401, and 302 after the way back through the lobby.
    Qel::userData().trial = 60;
    Qel::userData().setActivityId(1);
    EXPECT_EQ(tap(0), 401);
    ASSERT_TRUE(client->opened("slot_game"));
    Qel::gameManager().loadCasinoLobby();
    arrive();
    turnTo(1);
    EXPECT_EQ(tap(1), 302);
    // Uses trigger() and not tap(), because tap() would set the id to 0 and wipe out the 302 that
    // has to survive.
    tile(0).trigger(); // with another finger, at the same moment
    EXPECT_EQ(Qel::gameManager().slotId(), 302);
    ASSERT_TRUE(client->opened("slot_game"));
    // The last message the server received names the machine and its mode; 4 is the mode of the
    // row of 302.
    EXPECT_EQ(toJson(casino.received.back()["data"]), R"({"slot":302,"mode":4})");
}

/// A level-up, for example, gets its buttons after some seconds.
TEST_F(Lobby, APopupWithoutButtonsKeepsTheBackKeyFromTheScreenBelow) {
    enter();
    auto popup = make<PopUpCommand>("ui_common", "emptyContainer");
    Qel::popupManager().push(popup);
    // Both rounds press the same key. In the first the popup is open and swallows it; complete()
    // at the end of that round removes the popup, so in the second the key reaches the screen and
    // the question appears.
    for (const bool isOpen : {true, false}) {
        client->wait(0.5);
        client->platform.window->push({.kind = Input::Kind::back});
        client->wait(0.2);
        EXPECT_EQ(!client->platform.alerts->current(), isOpen) << "the question whether to exit";
        popup->complete();
    }
}

TEST_F(Lobby, MachinesAreLockedAgainWhenTheTrialEnds) {
    player.set("level", 1);
    player.set("exp", 100);
    player.set("trial", 600);
    player.set("activityId", 1);
    Value(halls["online"]).set("featured", *parseJson("[111, 3, 600]"));
    enter();
    EXPECT_FALSE(tile(4).child("online_lock"));
    // The player has level 1 and 111 asks for level 2, so only the trial keeps it open. One second
    // is left and two go by, which carries the game over the end while the lobby is on the screen.
    Qel::userData().trial = 1;
    client->wait(2);
    EXPECT_TRUE(tile(4).child("online_lock"));
    EXPECT_EQ(tiles(), "news 105 110 112 111 ");
    // Only machine 105 uses this picture. When tiles are replaced, the old one must not take the
    // texture away from the new one.
    EXPECT_TRUE(Assets::hasTexture("own.png")) << "the new tile needs it, too";
    turnTo(1);
    EXPECT_EQ(tap(1), 0) << "the server would refuse it, which ends the game";
}

TEST_F(Lobby, TheMachineWithModesAsksForTheMode) {
    // The three stakes in the order beginner, normal, expert, in hundredths: 12345600 is shown as
    // $123,456.
    casino.reply(101, R"([{"jp": 12345600}, {"jp": 45678900}, {"jp": 98765400}])");
    enter();
    // A fixed random number makes the growth of the jackpots predictable, so the test can name
    // exact sums. It must be set before the question opens.
    client->app->runtime.random = Random([] { return 0.5; });
    // The first round closes the question without an answer, and the tile must be free again for
    // the second. The second round picks a mode, after which the machine opens and the tile no
    // longer matters.
    for (const char* button : {"closeButton", "normalButton"}) {
        // The id stays 0 until the mode is chosen. Meanwhile the tile can't be touched, so a
        // second tap can't ask twice.
        EXPECT_EQ(tap(1), 0);
        EXPECT_FALSE(tile(1).touchable());
        client->wait(0.2);
        PopUpCommand* choice = Qel::popupManager().current();
        ASSERT_TRUE(choice);
        auto texts = [&] {
            std::string all;
            for (const char* name : {"beginnerText", "normalText", "expertText"})
                all += choice->find<TextField>(name)->text() + " ";
            return all;
        };
        EXPECT_EQ(texts(), "$123,456 $456,789 $987,654 ");
        client->wait(5.6);
        EXPECT_EQ(texts(), "$124,006 $457,339 $988,204 ") << "all by the same 550";
        choice->find<kit::Button>(button)->trigger();
        client->wait(0.1);
        EXPECT_EQ(Qel::popupManager().current(), nullptr);
        if (std::string_view(button) == "closeButton") EXPECT_TRUE(tile(1).touchable());
    }
    EXPECT_EQ(Qel::gameManager().slotId(), 105);
    ASSERT_TRUE(client->opened("slot_game"));
    // Mode 2 comes from the normal button, the second of three; the row of 105 says 1.
    EXPECT_EQ(toJson(casino.received.back()["data"]), R"({"slot":105,"mode":2})");
}

TEST_F(Lobby, TheMachineTappedLastIsOpened) {
    enter();
    tap(1); // the question about the mode waits for the popup that is open
    EXPECT_EQ(tap(2), 110);
    // Asks for a screen while 110 is still being opened. Neither this screen nor the waiting
    // question about 105 may turn up over the machine, even two seconds later.
    Console::callCommand("showJackpotCollection");
    ASSERT_TRUE(client->opened("slot_game"));
    client->wait(2);
    EXPECT_FALSE(Qel::popupManager().current()) << "nobody is asked for the stakes of another machine";
    EXPECT_FALSE(Qel::contextManager().hasContext("collections"));

    // a screen over a machine closes together with the machine
    Console::callCommand("showJackpotCollection");
    ASSERT_TRUE(client->until([] { return Qel::contextManager().hasContext("collections"); }));
    Qel::gameManager().loadCasinoLobby();
    arrive();
    EXPECT_FALSE(Qel::contextManager().hasContext("collections"));
}

TEST_F(Lobby, ShowsTheWelcomeWindowsOneAfterAnother) {
    player.set("day_bonus", 1);
    player.set("daily_rotary_table", 1);
    player.set("exp", 50);
    casino.reply(21, "500");
    struct Case {
        bool canBeMade;
        const char* seen;
    };
    // In the second round the classes exist but yield null. No letter is recorded then, yet the
    // sequence must still run to its end instead of waiting for a window that can't close.
    for (const Case& c : {Case{true, "DWG"}, Case{false, ""}}) {
        Visitor::seen.clear();
        Handset fresh;
        // Gives each round an unused storage, so the second doesn't find what the first one saved.
        // The swap at the end of the loop puts the fixture's own storage back.
        std::swap(handset.storage, fresh.storage);
        int begun = 0, ended = 0;
        prepare = [&](Application& app) {
            app.parameters.set("fan_gift", "token");
            if (!c.canBeMade) {
                for (const char* name : {"menu.RotaryTableBonusContext", "menu.GiftContext",
                                         "casino.slots.popups.DailyBonusPopUp"})
                    app.runtime.classes.add(std::string("views.scene.contexts.") + name,
                                            [](const Value&) { return Ref<Object>(); });
                return;
            }
            app.runtime.classes.add<Wheel>("views.scene.contexts.menu.RotaryTableBonusContext");
            app.runtime.classes.add<Calendar>("views.scene.contexts.casino.slots.popups.DailyBonusPopUp");
            app.runtime.classes.add("views.scene.contexts.menu.GiftContext",
                                    [](const Value&) -> Ref<Object> { return make<Visitor>('G'); });
        };
        casino.reply(51, toJson(player));
        casino.reply(108, toJson(halls));
        // The old client has to be gone before the next one is built. Assigning the result of
        // make_unique alone would construct the new one first, and for a moment two games would
        // share what is reached through Qel.
        client = nullptr;
        client = std::make_unique<Client>(casino, handset, prepare);
        ASSERT_TRUE(client->opened("login"));
        Qel::contextManager().getContext<LoginContext>("login")->enterGuest();
        // Waits only until the context exists, not until it has opened, so that the listeners are
        // in place before the first window. arrive() would be too late and would also close the
        // message that this test needs.
        client->until([] { return Qel::contextManager().hasContext("lobby"); });
        lobby().listen("firstWindowProcess", [&](Event&) { ++begun; });
        lobby().listen("firstWindowCompleted", [&](Event&) { ++ended; });
        client->wait(15);
        EXPECT_EQ(Visitor::seen, "") << "the player still looks at the gift";
        while (PopUpCommand* message = Qel::systemPopupManager().current()) message->complete();
        // Waits for the end of the sequence and then three seconds more, so that a second
        // firstWindowCompleted would be counted, too.
        client->until([&] { return ended > 0; });
        client->wait(3);
        EXPECT_EQ(Visitor::seen, c.seen);
        // Five steps begin in both rounds, although three screens at most are seen: a step counts
        // even when it has nothing to show.
        EXPECT_EQ(begun, 5);
        EXPECT_EQ(ended, 1);
        std::swap(handset.storage, fresh.storage);
    }
}

TEST_F(Lobby, JackpotsGrowOnTheirTiles) {
    enter();
    const auto* jackpot = tile(1).child<Sprite>("online_jackpot");
    ASSERT_TRUE(jackpot);
    // Keeps the digits and drops the currency sign and the commas, so "$12,345" becomes 12345.
    auto coins = [jackpot] {
        std::string digits = jackpot->child<TextField>("jackpotText")->text();
        std::erase_if(digits, [](char sign) { return sign < '0' || sign > '9'; });
        return std::stod(digits);
    };
    const double before = coins();
    client->wait(10);
    // Machine 105 has a jp_rise of 250, that is 2.5 coins a second and 25 in ten seconds. The
    // tolerance leaves room for the moment at which the text was last refreshed.
    EXPECT_NEAR(coins(), before + 25, 3);
}

TEST_F(Lobby, NewsOpenAndExpire) {
    Value online = halls["online"];
    // Machine 105 is featured for five seconds. The set goes through a second Value, and the
    // feature page expected below shows that it reaches halls.
    online.set("featured", *parseJson("[105, 3, 5]"));
    enter();
    auto& hall = static_cast<OnlineLobby&>(*lobby().hall());
    Sprite& news = tile(0);
    auto shown = [&] {
        std::string names;
        // Pages that are fading in or out have an alpha other than 1 and are left out, so one name
        // means that the change of pages is over.
        for (const auto& child : news.children())
            if (child->visible() && child->alpha() == 1 && !child->name().empty()) names += child->name() + " ";
        return names;
    };
    EXPECT_EQ(shown(), "ui_feature_page ");
    EXPECT_EQ(news.child<Sprite>("ui_feature_page")->child<TextField>("timeText")->text().substr(0, 4), "00:0");
    // the time also passes while the game sleeps
    client->platform.window->push({.kind = Input::Kind::deactivate});
    // About 1.5 of the five seconds passed in arrive(). Four more go by while the game is
    // deactivated, so the feature has run out by the time it wakes.
    client->wait(4);
    client->platform.window->push({.kind = Input::Kind::activate});
    client->wait(1.6);
    EXPECT_EQ(shown(), "ui_new_slot_page ") << "there is always one";
    // Set to 0 twice on purpose: the free coins must add one page and not two, which makes two
    // pages together with the new machine.
    Qel::userData().setBonusTime(0);
    Qel::userData().setBonusTime(0);
    EXPECT_EQ(hall.news()->pageCount(), 2u);
    client->wait(3.6);
    EXPECT_EQ(shown(), "ui_free_coin_page ");
    Qel::userData().setBonusTime(60);
    client->wait(0.6);
    EXPECT_EQ(shown(), "ui_new_slot_page ");
    // The news page chooses 105 at once, whereas a tap on the tile of 105 asks for the mode first.
    Qel::gameManager().setSlotId(0);
    tile(0).trigger();
    EXPECT_EQ(Qel::gameManager().slotId(), 105);
}

TEST_F(Lobby, ScrollingOverManyTilesIsSmooth) {
    Value rows = Value::object(), open = Value::object();
    for (int id = 1; id <= 80; ++id) {
        const std::string key = std::to_string(id);
        rows.set(key,
                 Value::object(
                     {{"id", id}, {"index", id}, {"type", 1}, {"name", key}, {"longImage", key + ".png"}}));
        open.set(key, Value::object({{"type", 1}}));
        // Decoded, one picture takes 400 * 868 * 4 = 1,388,800 bytes, and all 80 take about 111
        // MB. The load is what makes this a test of smoothness.
        casino.files[key + ".png"] =
            *encodePng({.width = 400, .height = 868, .pixels = std::vector<uint8_t>(400 * 868 * 4, 99)});
    }
    // Replaces only the slot list inside the bundle, and must happen before enter() loads it.
    casino.files["7.26.0/bundle/preload.bundle.slotlist_online.json"] = toJson(rows);
    halls = Value::object({{"online", open}});
    // Delays the answers so that pictures are still arriving while the list is moving, which takes
    // three seconds.
    casino.latency = 5;
    enter();
    kit::List& list = *lobby().hall()->list();
    list.scrollToPosition(list.maxHorizontalScrollPosition(), 0, 3);
    float last = 0, end = list.maxHorizontalScrollPosition();
    std::vector<float> places;
    // Notes the places before the pictures are there; tile 0 is the news and is left out. A tile
    // that changed its size on loading would push its neighbours, and the comparison at the end
    // would fail.
    for (int i = 1; i <= 80; ++i) places.push_back(tile(i).x());
    // Goes on by one frame at a time, so that a jump backwards can't hide between two checks.
    while (list.isScrolling()) {
        client->wait(1 / 60.0);
        EXPECT_GE(list.horizontalScrollPosition(), last);
        last = list.horizontalScrollPosition();
    }
    client->wait(5);
    EXPECT_EQ(last, end);
    for (int i = 1; i <= 80; ++i) {
        ASSERT_EQ(tile(i).x(), places[size_t(i - 1)]);
        ASSERT_TRUE(tile(i).child("playButton")) << i << " has no picture yet";
    }
}

// --- popups

TEST_F(Lobby, TheLevelUpWindowShowsTheUnlockedMachine) {
    casino.reply(23, R"("")"); // the server refuses to create a gift to share
    enter();
    struct Case {
        double exp, machines, buttons; ///< second at which the buttons appear; 0: never
    };
    // 100 experience reaches level 1, which unlocks nothing. 300 reaches level 2 and with it
    // machine 111, which is shown first and delays the buttons from 4.3 to 9.3 seconds.
    for (const Case& c : {Case{100, 0, 4.3}, Case{300, 5.3, 9.3}}) {
        Qel::userData().setExp(c.exp);
        client->until([] { return Qel::popupManager().current() && Qel::popupManager().current()->root(); });
        auto* party = static_cast<LevelUpPopUp*>(Qel::popupManager().current());
        auto& icons = *party->find<Sprite>("newSlotIconContainer");
        for (double second = 0.1; second < c.buttons + 0.5; second += 0.1) {
            client->wait(0.1);
            // Times within 0.2 seconds of the change are not judged, because the steps of 0.1 and
            // the frames don't hit it exactly. With 4.3, the button must be absent at 4.0 and
            // present at 4.6.
            if (std::abs(second - c.buttons) > 0.2)
                EXPECT_EQ(party->okButton() != nullptr, second > c.buttons) << second;
            if (std::abs(second - c.machines) > 0.2)
                EXPECT_EQ(icons.child("111") != nullptr, c.machines > 0 && second > c.machines) << second;
        }
        client->wait(1);
        if (c.machines == 0) {
            client->engine->stage().tap(*party->okButton());
            client->wait(0.1);
            EXPECT_FALSE(Qel::popupManager().current());
            continue;
        }
        // A tap on the icon only raises a question. The id is set by the yes button, and the
        // level-up window must then go by itself.
        client->engine->stage().tap(*icons.child("111"));
        client->wait(0.2);
        dynamic_cast<QuestionMessagePopUp*>(Qel::systemPopupManager().current())->yesButton()->trigger();
        EXPECT_EQ(Qel::gameManager().slotId(), 111);
        client->wait(0.1);
        EXPECT_FALSE(Qel::popupManager().current());
    }
}

TEST_F(Lobby, APhotoIsShownBeforeItIsShared) {
    enter();
    const Bitmap screen{.width = 1200, .height = 800, .pixels = std::vector<uint8_t>(1200 * 800 * 4, 99)};
    // The expected area is 435 by 290, the same 3 to 2 as the photo of 1200 by 800, and its centre
    // is at 480, 320. Damaged data must leave out the photo but still give a window that can be
    // closed.
    for (const auto& [jpeg, place] :
         {std::pair{*encodeJpeg(screen, 100), "262.5 175.0 435.0 290.0"}, {std::string("damaged"), ""}}) {
        auto popup = make<UploadPhotoPopUp>();
        popup->setPhoto(jpeg);
        Qel::systemPopupManager().push(popup);
        client->until([&] { return popup->root(); });
        client->wait(0.1);
        std::string shown;
        // Looks at the topmost child. For damaged data the cast gives null, and the text stays
        // empty.
        if (auto* photo = dynamic_cast<Image*>(popup->root()->children().back().get())) {
            const Rect area = photo->bounds(popup->root());
            shown = fmt::format("{:.1f} {:.1f} {:.1f} {:.1f}", area.x, area.y, area.width, area.height);
        }
        EXPECT_EQ(shown, place);
        popup->closeButton()->dispatch(SceneEvent::TRIGGERED);
        EXPECT_FALSE(Qel::systemPopupManager().current()) << "the next message has its turn";
    }
}

// --- the top bar

TEST_F(Lobby, TheTopBarCountsCoinsAndExperienceUp) {
    enter();
    auto& panel = *bar().child<Sprite>("userInformation");
    auto text = [&](const char* name) { return panel.child<TextField>(name)->text(); };
    EXPECT_EQ(text("creditText") + " " + text("levelText"), "$1,000,000 1");
    // One coin below a million is counted up within 0.55 seconds; a full million further down
    // needs between 2.5 and 3.2 seconds.
    Qel::userData().addToCoin(999'999);
    client->wait(0.25);
    EXPECT_NE(text("creditText"), "$1,999,999");
    client->wait(0.3);
    EXPECT_EQ(text("creditText"), "$1,999,999");
    Qel::userData().addToCoin(1e6);
    client->wait(2.5);
    EXPECT_NE(text("creditText"), "$2,999,999") << "more takes longer";
    client->wait(0.7);
    EXPECT_EQ(text("creditText"), "$2,999,999");

    // more experience while the bar still moves
    Qel::userData().setExp(150);
    client->wait(0.1);
    Qel::userData().setExp(320);
    client->wait(0.6);
    // 150 starts the bar moving towards level 1, and 320 lands in level 2 before it is done. The
    // text counts from 1 and shows 3. The bar has 20 of nearly 1e12, so a value near 0 shows that
    // it doesn't stay where the first movement left it.
    EXPECT_EQ(text("levelText"), "3");
    EXPECT_NEAR(panel.child<ProgressBar>("expBar")->value(), 0, 0.01);
}

TEST_F(Lobby, BadgesShowTheNumberOfWaitingItems) {
    player.set("daily_rotary_table", 3);
    player.set("buy_rotary_table", 2);
    enter();
    auto& drawer = *bar().child<Sprite>("menu");
    // Gives "-" for a hidden badge, the number if the badge has a text, and "!" for a badge
    // without one.
    auto badge = [](Sprite& button) {
        auto* text = button.child<TextField>("remindText");
        return !button.child("remind")->visible() ? "-" : text ? text->text() : "!";
    };
    Sprite &wheel = *drawer.child<Sprite>("wheel"), &buy = *bar().child<Sprite>("buy");
    // The wheel's badge adds both kinds of turns, 3 + 2 = 5. The buy button has none while the
    // bonus time is still running.
    EXPECT_EQ(std::string(badge(wheel)) + badge(buy), "5-");
    EXPECT_EQ(badge(drawer), std::string("-")) << "the drawer is out";
    client->wait(4);
    EXPECT_EQ(badge(drawer), std::string("!"));
    // Without turns the badge of the wheel goes, and with it that of the closed drawer. The bonus
    // time of 0 brings up the one on the buy button.
    Qel::userData().setBuyRotaryTable(0);
    Qel::userData().setDailyRotaryTable(0);
    Qel::userData().setBonusTime(0);
    EXPECT_EQ(std::string(badge(wheel)) + badge(buy) + badge(drawer), "-!-");
}

TEST_F(Lobby, AWatchedVideoPaysCoins) {
    player.set("adreward", 5);
    casino.reply(38, R"({"reward": 250000, "count": 4})");
    enter();
    client->wait(2);
    client->wait(0.5);
    Sprite& button = *static_cast<Sprite*>(Qel::topBanner()->adButton());
    ASSERT_TRUE(button.visible()) << "the drawer has gone in again";
    // stage().tap() needs something with an area under the finger, which the square of 58 by 58
    // provides.
    button.add(make<Quad>(58, 58, 0)); // replaces the pictures, which the test lacks
    auto message = [] { return static_cast<MessagePopUp*>(Qel::systemPopupManager().current()); };
    auto press = [&](const char* with) {
        message()->find<kit::Button>(with)->trigger();
        client->wait(0.3);
    };
    struct Case {
        const char* answer;
        const char* offer; ///< the player's reaction to the offer
        int left;          ///< videos left today
        double coins;
        bool isShown;
    };
    // The cases build on each other, so their order matters. Only the third pays: 250,000 on top
    // of a million, and the server's count of 4 replaces the 5. The fourth changes nothing, and
    // the fifth leaves no videos and hides the button.
    for (const Case& c : {Case{"watched", "closeButton", 5, 1e6, true},
                          {"dismissed", "okButton", 5, 1e6, true},
                          {"watched", "okButton", 4, 1.25e6, true},
                          {"never", "okButton", 4, 1.25e6, true},
                          {"failed", "okButton", 0, 1.25e6, false}}) {
        SCOPED_TRACE(std::string(c.answer) + " " + c.offer);
        Console::callCommand("standIn", "adverts", c.answer);
        ASSERT_TRUE(client->engine->stage().tap(button));
        EXPECT_FALSE(client->engine->stage().tap(button)) << "one offer is enough";
        client->wait(0.3);
        // The amount stands between the tags of a formatted text, which is why the search includes
        // the brackets.
        EXPECT_NE(message()->msgText()->text().find(">$100,000<"), std::string::npos) << "at least";
        press(c.offer);
        // The video gives no answer at all. After a little more than two minutes the button must
        // be usable again.
        if (std::string_view(c.answer) == "never") client->wait(121);
        if (message()) press("okButton"); // close the message about the reward, or about the lack of videos
        EXPECT_EQ(Qel::userData().adreward, c.left);
        EXPECT_EQ(Qel::userData().coin, c.coins);
        EXPECT_EQ(button.visible(), c.isShown);
        EXPECT_TRUE(button.touchable() || !c.isShown);
    }
}

TEST_F(Lobby, CommandsBelongToTheOpenBar) {
    enter();
    // Holds the first bar beyond its time on the screen. The commands must therefore go when the
    // bar closes and not when it is destroyed, and later they must belong to the new bar.
    Ref<TopBanner> old(Qel::topBanner());
    Qel::gameManager().loadSlot(110);
    ASSERT_TRUE(client->opened("slot_game"));
    EXPECT_FALSE(Console::hasCommand("showBuy")) << "this machine has no bar";
    Qel::gameManager().loadCasinoLobby();
    arrive();
    for (const char* command : {"showBuy", "showInvite", "showSendGiftUI", "showRotaryTableBonus",
                                "showVipInformation", "showWeeklyQuest"}) {
        EXPECT_TRUE(Console::hasCommand(command)) << command;
        Console::callCommand(command); // must not fail, although the layouts of these screens are missing
    }
    client->wait(0.5);
    EXPECT_TRUE(lobby().isOpened());
}

TEST_F(Lobby, AClosingScreenCanBeOpenedAgain) {
    prepare = [](Application& app) {
        app.runtime.classes.add("views.scene.contexts.menu.GiftContext",
                                [](const Value&) -> Ref<Object> { return make<Visitor>('G'); });
    };
    enter();
    Console::callCommand("showInvite");
    ASSERT_TRUE(client->until([] { return Visitor::seen == "G"; }));
    // Closes the first screen before its own half second is over and asks for the same context
    // straight away. The second request must not be lost to the one that is still closing, so a
    // second G has to follow.
    Qel::contextManager().dispose("gift");
    Console::callCommand("showSendGiftUI");
    EXPECT_TRUE(client->until([] { return Visitor::seen == "GG"; }));
}
