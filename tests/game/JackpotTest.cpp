/*
 * Runs a slot machine with a jackpot on a simulated clock, from the meter beside the reels to the
 * celebration and the credited item. The fixture fills the layout tables before it enters the
 * machine, because the meter and the popup are built from them. Tests then either dispatch single
 * events to the meter or play whole spins with prepared answers. Nothing moves until
 * engine.advance or waitFor lets time pass, so the checks depend on the order and length of these
 * steps.
 */
#include "SoundManager.h"
#include "base/Loose.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "tests/support/MachineFixture.h"
#include "views/scene/contexts/casino/slots/games/JackpotContext.h"
#include "views/scene/contexts/casino/slots/popups/JackpotPopUp.h"

namespace dunmire {

/// A machine with a jackpot, which six symbols J win.
class Jackpots : public MachineTest {
protected:
    JackpotContext* meter = nullptr;

    void SetUp() override {
        slotRow = R"({"jp_items": [1, 2, 3, 4, 5]})";
        MachineTest::SetUp();
        put("jackpot_item", R"({"3": {"image": "crown.png"}, "4": {"image": "ring.png"}})");
        // The two values are changed below and not put back, so set has to reach the tables
        // through them.
        Value machine = Qel::getData("ui_slot"), popups = Qel::getData("ui_pop_common");
        machine.set("jackpot",
                    *parseJson(R"({"_child": [{"_class": "scene.text.TextField", "name": "jackpotText"},
            {"_class": "scene.display.Sprite", "name": "jackpotContainer"},
            {"_class": "scene.display.Quad", "name": "jackpotLock", "_width": 9, "_height": 9}]})"));
        popups.set("jackpot_pop_ui", *parseJson(R"({"_layer": 3, "_child": [
            {"_class": "scene.display.Sprite", "name": "jackpotContainer"}, {"_class": "scene.text.TextField", "name": "winText"},
            {"_class": "scene.display.Quad", "name": "mask"}, {"_class": "scene.display.Sprite", "name": "logo"},
            {"_class": "kit.controls.Button", "name": "collectButton"}, {"_class": "kit.controls.Button", "name": "shareButton"}]})"));
        // Listening begins before the machine is entered; take() at the end then discards the
        // events of entering, so that a test sees only its own.
        listen({SlotEvent::JACKPOT_ID_CHANGED});
        enter();
        meter = game->jackpotContext();
        take();
    }
    // Sums up the meter as id, number of pictures and opacity of the lock: "3 1 0.0" is item 3
    // with its picture and no lock, "0 0 1.0" no item and a full lock. A hidden lock counts as 0.
    std::string item() {
        auto* lock = meter->root()->child("jackpotLock");
        return fmt::format("{} {} {:.1f}", meter->jackpot_id(),
                           meter->root()->child<Sprite>("jackpotContainer")->childCount(),
                           lock->visible() ? lock->alpha() : 0);
    }
    // Hands a reply to the listeners directly, without turning the reels, so that a test decides
    // itself when the round ends.
    void result(std::string_view reply) {
        Qel::eventBus().dispatch(SlotEvent::SPIN_RESULT, make<SpinResult>(100, 4, *parseJson(reply)));
    }
};

TEST_F(Jackpots, TheMeterFollowsTheServer) {
    auto shown = [&] { return meter->root()->child<TextField>("jackpotText")->text(); };
    struct Case {
        const char* reply; ///< answer to a spin; none: the round ends
        double wait;
        const char *text, *item, *events;
    };
    // Amounts arrive in hundredths: 50000000 is shown as $500,000. A new item appears only when
    // the round ends, but a lost one goes at once with the reply. When the jackpot falls, the
    // meter first shows less than the new amount and then counts up: $200,000 at once and $300,000
    // after 1.6 seconds.
    for (const Case& c : {
             Case{R"({"jp": 50000000, "jp_id": 3})", 1.6, "$500,000", "0 0 0.0", ""},
             Case{"", 1.6, "$500,000", "3 1 0.0", "jackpot_id_change 3"},
             Case{R"({"jp": 50000000, "jp_id": 3})", 1.6, "$500,000", "3 1 0.0", ""},
             Case{"", 0, "$500,000", "3 1 0.0", ""},
             // another player has won the jackpot
             Case{R"({"jp": 30000000, "jp_id": 4})", 0, "$200,000", "0 0 1.0", "jackpot_id_change 0"},
             Case{"", 1.6, "$300,000", "4 1 0.0", "jackpot_id_change 4"},
             Case{R"({"jp": 500, "jp_id": 0})", 0, "$0", "0 0 1.0", "jackpot_id_change 0"},
             Case{"", 1.6, "$5", "0 0 1.0", ""},
         }) {
        if (*c.reply)
            result(c.reply);
        else
            Qel::eventBus().dispatch(SlotEvent::ROLL_COMPLETE);
        engine.advance(c.wait);
        EXPECT_EQ(shown(), c.text) << c.reply;
        EXPECT_EQ(item(), c.item) << c.reply;
        EXPECT_EQ(take(), c.events) << c.reply;
    }
    // Id 0 means that there is no item, so it must not become a key among the player's items.
    EXPECT_FALSE(Qel::userData().jp_items().has("0"));
    // An answer to a query takes effect without a wait or the end of a round, and the cents are
    // dropped.
    Qel::eventBus().dispatch(SlotEvent::QUERY, *parseJson(R"({"jp": 12345, "jp_id": 3})"));
    EXPECT_EQ(shown(), "$123");
}

TEST_F(Jackpots, AJackpotIsCelebratedAndCredited) {
    const double coins = Qel::userData().coin;
    // Four J in the first row and two in the second make the six that win.
    answer({{"JJJJ. J.J.. CABCA", R"({"win": 900000, "jp": 80000000, "new_jp": 20000000, "jp_id": 3})"}});
    game->spin();
    // The popup can be current before its root exists, so both are awaited.
    ASSERT_TRUE(waitFor([&] { return popup<JackpotPopUp>() && popup<JackpotPopUp>()->root(); }));
    auto* show = popup<JackpotPopUp>();
    auto text = [&] { return show->find<TextField>("winText")->text(); };
    auto visible = [&] { return show->find<DisplayObject>("collectButton")->visible(); };
    // Two parents up from the popup's root is the holder of the layers; its first child lies
    // beneath the others and carries the filter during the celebration.
    auto& beneath = *static_cast<Sprite*>(show->root()->parent()->parent())->child(size_t(0));
    EXPECT_EQ(meter->jackpot(), 900000) << "the meter shows what was won";
    engine.advance(3);
    EXPECT_TRUE(beneath.filter());
    EXPECT_EQ(show->mainColorValue(), 1000);
    // This touch comes after 3 seconds and must not skip anything: at 4.9 seconds the text is
    // still $0, and at 10 it is about halfway to $900,000.
    engine.stage().touch({.phase = TouchEvent::Phase::began, .global = {5, 5}});
    engine.advance(1.9);
    EXPECT_EQ(text(), "$0") << "too early to touch";
    engine.advance(5.1);
    EXPECT_EQ(text().substr(0, 3), "$45");
    EXPECT_FALSE(visible());
    // The first touch has to end before a new one can begin. The new one jumps to the full sum and
    // brings the button at once.
    engine.stage().touch({.phase = TouchEvent::Phase::ended, .global = {5, 5}});
    engine.stage().touch({.phase = TouchEvent::Phase::began, .global = {5, 5}});
    EXPECT_EQ(text(), "$900,000");
    EXPECT_TRUE(visible());
    show->find<DisplayObject>("collectButton")->dispatch(SceneEvent::TRIGGERED);
    engine.advance(0.7);
    EXPECT_TRUE(game->isBusy()) << "the buttons work when they have appeared";
    engine.advance(0.5);
    show->find<DisplayObject>("collectButton")->dispatch(SceneEvent::TRIGGERED);
    // The second press must not credit the win again, which the coins below would show.
    show->find<DisplayObject>("collectButton")->dispatch(SceneEvent::TRIGGERED);
    engine.advance(0.7);
    EXPECT_FALSE(Qel::popupManager().current());
    EXPECT_FALSE(beneath.filter());
    EXPECT_FALSE(game->isBusy());
    // The spin cost 400, a bet of 100 on 4 lines.
    EXPECT_EQ(Qel::userData().coin, coins + 900000 - 400);
    // The item keeps the jackpot itself, 80000000 hundredths, and not the 900000 won.
    EXPECT_EQ(toJson(Qel::userData().jp_items()["3"]), R"({"count":1,"jp":800000,"consumable":1})");
    engine.advance(1.6);
    EXPECT_EQ(meter->jackpot(), 200000);
    EXPECT_EQ(item(), "0 0 1.0");
    EXPECT_EQ(Qel::uiManager()->topLayer().childCount(), 0u) << "the item has arrived";
}

TEST_F(Jackpots, TheFreeSpinsMusicContinuesAfterAJackpot) {
    put("sound", R"({"test_bg": {"track": "bg", "path": "a.mp3"},
                     "test_scatter_bg": {"track": "bg", "path": "b.mp3"}})");
    // Three S start the free spins, and the jackpot falls in the first of them.
    answer({{"S.... S.... S...."}, {"JJJJ. J.J.. CABCA", R"({"win": 900000, "jp": 80000000, "jp_id": 3})"}});
    game->spin();
    press("startButton");
    Ref<BaseSound> feast = Qel::soundManager().play("test_scatter_bg"); // the machine's theme plays this sound
    ASSERT_TRUE(waitFor([&] { return popup<JackpotPopUp>() && popup<JackpotPopUp>()->root(); }));
    // Both sounds share the track "bg"; the music must be silent while the popup is up.
    EXPECT_FALSE(feast->isPlaying());
    // The button is pressed at each check once it is visible, because a press that comes too early
    // has no effect.
    EXPECT_TRUE(waitFor([&] {
        auto* show = popup<JackpotPopUp>();
        auto* button = show ? show->find<DisplayObject>("collectButton") : nullptr;
        if (button && button->visible()) button->dispatch(SceneEvent::TRIGGERED);
        return feast->isPlaying();
    }));
    EXPECT_TRUE(game->isFreeSpin());
}

TEST_F(Jackpots, LeavingDuringTheCelebrationStopsEverything) {
    answer({{"JJJJ. J.J.. CABCA", R"({"win": 900000, "jp": 80000000, "new_jp": 20000000, "jp_id": 3})"}});
    game->spin();
    ASSERT_TRUE(waitFor([&] { return popup<JackpotPopUp>() && popup<JackpotPopUp>()->root(); }));
    // After 7 seconds the sum is still being counted and the filter is on, so leaving has
    // something to undo.
    engine.advance(7);
    leave();
    EXPECT_FALSE(Qel::popupManager().current());
    for (const auto& layer : static_cast<Sprite*>(Qel::uiManager()->topLayer().parent())->children())
        EXPECT_FALSE(layer->filter());
}

}
