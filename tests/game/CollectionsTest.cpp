/*
 * Plays through the jackpot collections screen, from browsing machines to exchanging items,
 * against a casino that answers inside the test. SetUp() fills the machine lists, rewards and
 * lobby; hold() then writes the player's items and open() brings up a new screen. Presses send
 * command 17, whose answers arrive as the engine advances, and the tests compare the screen, the
 * items and the coins. The screen may close before an answer arrives, so results are read from the
 * user data, which outlives it.
 */
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "tests/support/Casino.h"
#include "tests/support/Content.h"
#include "views/scene/contexts/casino/slots/games/JackpotCollectionsContext.h"
#include "views/scene/contexts/casino/slots/popups/JackpotCollectionExplanationPopupCommand.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

/// Three machines online, one of them with quests, and an empty hall of classic machines.
class Collections : public Game {
protected:
    Casino casino;
    JackpotCollectionsContext* screen = nullptr;

    void SetUp() override {
        // The casino goes in front of the platform's http before the base class sets up the game.
        platform.http = wayTo(casino, std::move(platform.http));
        Game::SetUp();
        // the loading mask reports its missing picture once, before the test begins
        engine.advance(0.2);
        useContent("preload", {"string"});
        useContent("main", {"ui_common", "ui_common.collections", "ui_pop_common", "jp_collection_completed_ui",
                            "jp_collection_explanation_ui", "jp_collection_explanation_page1",
                            "jp_collection_explanation_page2", "jp_collection_explanation_quest_page1"});
        put("slot_resource", R"({"android": {}})");
        // "index" gives the order on the screen: dragon, zombie, shark. Machine 111 has no
        // jp_items and so is never shown, although the lobby lists it.
        put("slotlist_online",
            R"({"105": {"id": 105, "index": 2, "name": "zombie", "jp_items": [1, 2, 3, 4, 5]},
            "107": {"id": 107, "index": 1, "name": "dragon", "jp_items": [6, 7, 8, 9, 10]},
            "109": {"id": 109, "index": 3, "name": "shark", "jp_items": [11, 12, 13, 14, 15]},
            "111": {"id": 111, "index": 4, "name": "closed"}})");
        put("slotlist_quest", R"({"201": {"id": 201, "index": 1, "name": "seal", "jp_items": [21]}})");
        put("jackpot_item", R"({"1": {"reward": 100}, "2": {"reward": 200}, "3": {"reward": 300},
            "4": {"reward": 400}, "5": {"reward": 500}, "6": {"reward": 600}})");
        for (int id : {105, 107, 109, 201})
            Assets::push(fmt::format("image/slot/symbol/jackpot_{}.png", id),
                         Texture::create({1, 1, {0, 0, 0, 255}}));
        halls(R"({"online": {"105": {"type": 1}, "107": {"type": 2}, "109": {"type": 3}, "111": {"type": 4}},
                  "quest": {"201": {"type": 1}}, "classic": {}})");
        casino.reply(17, R"({"reward": 1234})");
    }
    static void halls(std::string_view json) { Qel::gameManager().setLobbyData(*parseJson(json)); }

    // Adds a new context each time and gives it a second to finish its opening move. The pointer
    // in screen is good only until that context closes; after that, ask isThere().
    void open() {
        Qel::contextManager().addContext(ContextName::JACKPOT_COLLECTIONS, make<JackpotCollectionsContext>());
        Qel::contextManager().open(ContextName::JACKPOT_COLLECTIONS);
        engine.advance(1);
        screen = Qel::contextManager().getContext<JackpotCollectionsContext>(ContextName::JACKPOT_COLLECTIONS);
        ASSERT_TRUE(screen && screen->isOpened());
    }
    bool isThere() const { return Qel::contextManager().hasContext(ContextName::JACKPOT_COLLECTIONS); }

    // Looks among the direct children of the root. The name and type must fit, since the result is
    // not checked for null.
    template <typename T = DisplayObject>
    T& part(std::string_view name) {
        return *screen->root()->child<T>(name);
    }
    // A disabled button ignores the press, as it would ignore a player's.
    void press(std::string_view name) {
        auto& button = part<kit::Button>(name);
        if (button.isEnabled()) button.dispatch(SceneEvent::TRIGGERED);
    }
    static void touch(DisplayObject& object) {
        TouchEvent event({.phase = TouchEvent::Phase::began, .global = {}});
        object.dispatch(event);
    }
    std::string text(std::string_view name) { return part<TextField>(name).text(); }

    /// Sets the states of the items, one letter each: not held, held, or exchanged.
    static void hold(std::string_view items) {
        // "0-11-" means that item 1 is exchanged, 3 and 4 are held, and 2 and 5 are missing.
        for (size_t i = 0; i < items.size(); ++i) {
            Qel::userData().addJackpotItem(int(i) + 1);
            // The record is not written back, so this relies on a Value sharing its data with the
            // one it was taken from.
            Value record = Qel::userData().jp_items()[std::to_string(i + 1)];
            record.remove("consumable");
            if (items[i] != '-') record.set("consumable", items[i] - '0');
        }
    }
    // The reverse of hold(), always for items 1 to 5, so both use the same notation.
    static std::string held() {
        std::string items;
        for (int i = 1; i <= 5; ++i) {
            const Value& record = Qel::userData().jp_items()[std::to_string(i)];
            items += record.has("consumable") ? std::to_string(record["consumable"].integer()) : "-";
        }
        return items;
    }
    // Null if no popup is open or the current one is of another type.
    template <typename T>
    static T* popup(PopUpManager& popups) {
        return dynamic_cast<T*>(popups.current());
    }
};

TEST_F(Collections, ShowHeldItemsAndTheNextReward) {
    Qel::gameManager().setSlotId(105);
    // The progress is the number of items held or exchanged, over the number of the next exchange.
    // "0-11-" has three items and one exchange behind it, hence [3/2] and the second reward, $200.
    // With "00000" the next would be a sixth, which has no reward, hence [5/6] and $0.
    struct {
        const char *items, *progress, *prize;
        bool canCollect;
        const char* dark;
    } cases[] = {
        {"-----", "[0/1]", "$100", false, "12345"}, {"--1--", "[1/1]", "$100", true, "1245"},
        {"0-11-", "[3/2]", "$200", true, "25"},     {"00000", "[5/6]", "$0", false, ""},
        {"00001", "[5/5]", "$500", true, ""},
    };
    for (const auto& c : cases) {
        hold(c.items);
        open();
        EXPECT_EQ(screen->currentSlot()->id(), 105) << "that in which the player is";
        EXPECT_EQ(text("progressText"), c.progress) << c.items;
        EXPECT_EQ(text("prizeText"), c.prize) << c.items;
        EXPECT_EQ(part<kit::Button>("collectButton").isEnabled(), c.canCollect) << c.items;
        std::string dark;
        for (int item = 1; item <= 5; ++item) {
            auto& niche = part<Sprite>("jackpot_" + std::to_string(item));
            const bool isDark = niche.child("jackpot")->filter() != nullptr;
            EXPECT_EQ(niche.child("none")->visible(), isDark);
            if (isDark) dark += std::to_string(item);
            // A touched niche is shown again in jackpot_0, which must be dark for a missing item
            // too.
            touch(niche);
            EXPECT_EQ(part<Sprite>("jackpot_0").child("jackpot")->filter() != nullptr, isDark);
        }
        EXPECT_EQ(dark, c.dark) << c.items;
        press("returnButton");
        engine.advance(1);
        EXPECT_FALSE(isThere());
    }
}

TEST_F(Collections, ShowOnlyHallsWithMachines) {
    // A single hall needs no tabs. With two halls both get one, even if classic is empty. A hall
    // whose only machine has no items opens without a machine, and so without a collect button.
    struct {
        const char *halls, *tabs, *title;
        int machine;
    } cases[] = {
        {R"({"online": {"105": {"type": 1}}})", "", "online", 105},
        {R"({"quest": {"201": {"type": 1}}, "classic": {}})", "quest classic ", "quest", 201},
        {R"({"online": {"111": {"type": 4}}, "classic": {}})", "online classic ", "online", 0},
        {"{}", "", "", 0},
    };
    for (const auto& c : cases) {
        halls(c.halls);
        open();
        std::string tabs, title;
        for (const std::string mode : {"online", "quest", "classic"}) {
            EXPECT_EQ(part(mode + "Button").visible(), part(mode + "Frame").visible());
            if (part(mode + "Button").visible()) tabs += mode + " ";
            if (part("title_" + mode).visible()) title += mode;
        }
        EXPECT_EQ(tabs, c.tabs) << c.halls;
        EXPECT_EQ(title, c.title) << c.halls;
        EXPECT_EQ(screen->currentSlot() ? screen->currentSlot()->id() : 0, c.machine) << c.halls;
        EXPECT_EQ(part("collectButton").visible(), c.machine != 0) << c.halls;
        // The arrow must do no harm when there is no machine to move to, and the screen must still
        // close afterwards.
        touch(part("leftButton"));
        engine.advance(1);
        press("returnButton");
        engine.advance(1);
        EXPECT_FALSE(isThere()) << c.halls;
    }
}

TEST_F(Collections, ArrowsMoveTheRowByOneMachine) {
    open();
    auto& row = part<Sprite>("selectSprite");
    // Gives the current machine and the icons in drawing order, with the "icon_" prefix cut off.
    auto shown = [&] {
        std::string names;
        for (const auto& icon : row.children()) names += icon->name().substr(5) + " ";
        return fmt::format("{} {}", screen->currentSlot()->name(), names);
    };
    // The middle icon comes last and so lies on top of its neighbours. There are seven places even
    // for three machines, or for one.
    const std::string order = " 3 -3 2 -2 1 -1 0 ";
    EXPECT_EQ(shown(), "dragon" + order);
    // Icons get new names after each move, so icon_2 must be back at this very point in the end.
    const Point side = {row.child("icon_2")->x(), row.child("icon_2")->y()};
    EXPECT_NEAR(row.child("icon_-3")->alpha(), 0, 1e-6);
    EXPECT_NEAR(row.child("icon_2")->scale(), 0.6, 1e-6);
    // The machine changes as soon as a move starts. The second press comes 0.3 seconds into the
    // first move and is lost; after 0.3 more the row is free again. Shark is the last machine, so
    // the next step leads round to dragon, and the right arrow goes back.
    struct {
        const char *arrow, *machine;
        double wait;
    } cases[] = {{"leftButton", "zombie", 0.3},
                 {"leftButton", "zombie", 0.3},
                 {"leftButton", "shark", 0.6},
                 {"leftButton", "dragon", 0.6},
                 {"rightButton", "shark", 0.6}};
    for (const auto& [arrow, machine, wait] : cases) {
        touch(part(arrow));
        engine.advance(wait);
        EXPECT_EQ(shown(), machine + order) << "a press during a move does nothing";
    }
    EXPECT_NEAR(row.child("icon_2")->x(), side.x, 1e-3);
    EXPECT_NEAR(row.child("icon_2")->y(), side.y, 1e-3);
    // change the hall while the screen still moves
    touch(part("leftButton"));
    press("questButton");
    engine.advance(1);
    EXPECT_EQ(shown(), "seal" + order);
    // The classic hall is empty, so the icons of the previous hall must go.
    press("classicButton");
    engine.advance(1);
    EXPECT_EQ(row.childCount(), 0u);
}

TEST_F(Collections, AnItemIsExchangedForItsReward) {
    hold("0-11-");
    open();
    // No slot id is set, so the screen starts with dragon; one step to the left is zombie, which
    // has items 1 to 5.
    touch(part("leftButton"));
    engine.advance(1);
    const double coins = Qel::userData().coin;
    // The third argument is the error code. A refused exchange must show it and leave items and
    // coins alone.
    casino.reply(17, "{}", 7);
    press("collectButton");
    engine.advance(1);
    ASSERT_TRUE(popup<MessagePopUp>(Qel::systemPopupManager()));
    const std::string message =
        popup<MessagePopUp>(Qel::systemPopupManager())->find<TextField>("msgText")->text();
    EXPECT_NE(message.find(">Error: 7<"), message.npos) << message;
    EXPECT_EQ(held(), "0-11-");
    Qel::systemPopupManager().current()->complete();

    casino.reply(17, R"({"reward": 1234})");
    // Empties the log of commands, so that the check below counts only the two presses that
    // follow.
    casino.took();
    press("collectButton");
    press("collectButton");
    engine.advance(1);
    EXPECT_EQ(casino.took(), "17 ") << "one at a time";
    // The first held item is the one exchanged: item 3 before item 4.
    EXPECT_EQ(held(), "0-01-");
    EXPECT_EQ(Qel::userData().coin, coins + 1234);
    EXPECT_EQ(text("progressText"), "[3/3]");

    // the answers arrive after the player has changed to another machine, and after the screen has closed
    casino.latency = 60;
    press("collectButton");
    touch(part("leftButton"));
    engine.advance(2);
    EXPECT_EQ(screen->currentSlot()->name(), "shark");
    // Item 4 belongs to zombie and is exchanged there, although shark is on the screen when the
    // answer comes.
    EXPECT_EQ(held(), "0-00-");
    // Item 1 is held again, so there is something to collect for the request that outlives its
    // screen.
    hold("1-00-");
    touch(part("rightButton"));
    engine.advance(1);
    press("collectButton");
    press("returnButton");
    engine.advance(0.5);
    EXPECT_FALSE(isThere());
    engine.advance(2);
    EXPECT_EQ(held(), "0-00-");
    // Three exchanges succeeded in this test; the refused one added nothing.
    EXPECT_EQ(Qel::userData().coin, coins + 3 * 1234);
}

/// The screen closes and opens again while requests are under way. Each answer must be credited once.
TEST_F(Collections, EachAnswerIsCreditedOnce) {
    Qel::gameManager().setSlotId(105);
    hold("0111-");
    const double coins = Qel::userData().coin;
    double reward = 100;
    // Each answer has its own reward, 100 and then 101, so a lost or doubled one shows in the
    // total.
    casino.commands[17] = [&](const Value&) { return Casino::Reply{0, Value::object({{"reward", reward++}})}; };
    casino.latency = 120;
    for (int i = 0; i < 2; ++i) {
        open();
        press("collectButton");
        press("returnButton");
        engine.advance(0.5);
    }
    engine.advance(10);
    EXPECT_EQ(Qel::userData().coin, coins + 100 + 101);
    // The two requests used up items 2 and 3, one each; item 4 is untouched.
    EXPECT_EQ(held(), "0001-");
}

TEST_F(Collections, TheLastItemCompletesTheCollection) {
    Qel::gameManager().setSlotId(105);
    // Four items are exchanged and item 4 is the last one, so collecting it asks for confirmation
    // first.
    hold("00010");
    open();
    const double coins = Qel::userData().coin;
    // Presses collect and answers the question with the given button. The half seconds let the
    // popup open and the answer take effect.
    auto answer = [&](const char* button) {
        press("collectButton");
        engine.advance(0.5);
        auto* question = popup<QuestionMessagePopUp>(Qel::systemPopupManager());
        ASSERT_TRUE(question);
        question->find<DisplayObject>(button)->dispatch(SceneEvent::TRIGGERED);
        engine.advance(0.5);
    };
    casino.took();
    answer("noButton");
    EXPECT_EQ(casino.took(), "");
    answer("yesButton");
    EXPECT_EQ(casino.took(), "17 ");
    EXPECT_EQ(held(), "00010") << "until the celebration is over";

    // A weak reference, so that the end of the test can see whether the panel was really
    // destroyed.
    WeakRef<Sprite> panel;
    // The celebration is not inside the screen but in a neighbouring context. The search goes
    // through the children of the layer two levels above the root and knows the panel by its
    // layoutGroup.
    const auto& layer = *screen->root()->parent()->parent();
    for (const auto& other : layer.children()) {
        for (const auto& ui : static_cast<Sprite&>(*other).children()) {
            auto* candidate = dynamic_cast<Sprite*>(ui.get());
            if (candidate && candidate->child("layoutGroup")) panel = candidate;
        }
    }
    ASSERT_TRUE(panel);
    auto shown = [&] { return panel->child<TextField>("prizeText")->text(); };
    EXPECT_EQ(panel->child<Sprite>("layoutGroup")->child<TextField>("slotText")->text(), "Zombie");
    auto lift = [&] {
        TouchEvent event({.phase = TouchEvent::Phase::ended, .global = {}});
        panel->dispatch(event);
    };
    // A touch at the very start must not skip the counting.
    lift();
    EXPECT_EQ(shown(), "0") << "too early";
    engine.advance(2.4);
    // The amount is still counting up after 2.4 seconds; from here a touch jumps to the full
    // prize.
    EXPECT_NE(shown(), "$1,234");
    lift();
    EXPECT_EQ(shown(), "$1,234");
    // The first trigger may release the panel with its button, so this reference keeps the button
    // alive for the second.
    const Ref<DisplayObject> button(panel->child("closeButton"));
    button->dispatch(SceneEvent::TRIGGERED);
    button->dispatch(SceneEvent::TRIGGERED);
    engine.advance(0.5);
    // Closing clears all five items, so the collection starts again at [0/1], and the double press
    // pays the reward once.
    EXPECT_EQ(held(), "-----");
    EXPECT_EQ(Qel::userData().coin, coins + 1234);
    EXPECT_EQ(text("progressText"), "[0/1]");
    EXPECT_FALSE(panel);
}

TEST_F(Collections, HelpHasOneOrTwoPages) {
    for (const char* mode : {"online", "quest"}) {
        auto help = make<JackpotCollectionExplanationPopupCommand>(mode);
        Qel::popupManager().push(help);
        engine.advance(0.5);
        // Looks the page up each time, because turning the page puts another object in its place.
        auto page = [&] { return help->find<DisplayObject>("pageInstance"); };
        DisplayObject* first = page();
        ASSERT_TRUE(first);
        // Only the online help has a second page; for quest the arrow to it is hidden.
        const bool isLong = std::string(mode) == "online";
        EXPECT_EQ(help->find<DisplayObject>("rightButton")->visible(), isLong);
        if (isLong) {
            help->find<DisplayObject>("rightButton")->dispatch(SceneEvent::TRIGGERED);
            EXPECT_NE(page(), first);
            EXPECT_FALSE(help->find<kit::Button>("rightButton")->isEnabled());
            EXPECT_TRUE(help->find<kit::Button>("leftButton")->isEnabled());
            help->find<DisplayObject>("leftButton")->dispatch(SceneEvent::TRIGGERED);
            // Turning back brings the same page object again, not a new one.
            EXPECT_EQ(page(), first);
        }
        help->find<DisplayObject>("backButton")->dispatch(SceneEvent::TRIGGERED);
        engine.advance(0.5);
        EXPECT_FALSE(Qel::popupManager().current());
    }
}

}
