/*
 * Drives a popup queue through pushing, pausing, removing and failing, and compares the order of
 * the hook calls as text. Popups write their hooks into one string of the fixture, the manager's
 * dispose event adds a line of its own, and settled() lets time pass before it hands the text
 * over. A test therefore has to call settled() between two steps whose effects it wants to tell
 * apart.
 */
#include "orvo/scene/ui/PopUpManager.h"
#include "kit/controls/Button.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

struct PopUpManagerTest : Ui {
    /// A popup that logs the calls of its hooks.
    struct Dialog : PopUpCommand {
        Dialog(PopUpManagerTest& fixture, std::string name, const Transitions& transitions = {})
            : PopUpCommand("dialogs", name, transitions), fixture(fixture) {}
        // The root must exist by the time onCreate() runs; otherwise the extra words break the
        // exact comparisons of the log.
        void onCreate() override { fixture.told += "create " + name() + (root() ? "\n" : " without root\n"); }
        void onOpen() override {
            fixture.told += "open " + name() + "\n";
            PopUpCommand::onOpen();
        }
        void onClose() override { fixture.told += "close " + name() + "\n"; }
        void dispose() override {
            fixture.told += "dispose " + name() + "\n";
            PopUpCommand::dispose();
        }
        PopUpManagerTest& fixture;
    };

    std::string told;
    Ref<PopUpManager> popups;

    void SetUp() override {
        Ui::SetUp();
        // A dialog's name selects its entry here. The class of "bad" can't be found, and the
        // button of "ok" starts disabled so that a test can choose when it becomes pressable.
        put("dialogs", R"({"a": {"_layer": 2}, "b": {}, "c": {}, "bad": {"_class": "no.Class"},
                           "ok": {"_child": {"_class": "kit.controls.Button", "name": "okButton", "isEnabled": false}}})");
        popups = make<PopUpManager>(ui());
        // A shown popup ends with "close", "dispose" and "gone"; one removed while it waits logs
        // just "dispose".
        popups->listen(UIEvent::DISPOSE_COMPLETED, [this](Event&) { told += "gone\n"; });
    }
    Ref<Dialog> push(const std::string& name) {
        auto dialog = make<Dialog>(*this, name);
        popups->push(dialog);
        return dialog;
    }
    std::string settled() {
        engine.advance(0.5);
        // Taking the text also empties it, so the next expectation covers just what happened
        // since.
        return std::exchange(told, "");
    }
};

TEST_F(PopUpManagerTest, ShowsPopupsOneAfterAnother) {
    auto a = push("a"), b = push("b");
    int calls = 0;
    a->setOnComplete([&, popup = a.get()] {
        ++calls;
        popup->complete(); // a second call must not call onComplete again
    });
    // Positions count the waiting popups from 1: b is second here, and once b is shown position 1
    // is empty.
    EXPECT_EQ(popups->getPopup(2), b.get());
    EXPECT_TRUE(popups->hasNext());
    EXPECT_EQ(settled(), "create a\nopen a\n");
    EXPECT_EQ(popups->current(), a.get());
    a->complete();
    a->complete();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(settled(), "close a\ndispose a\ngone\ncreate b\nopen b\n");
    EXPECT_FALSE(popups->getPopup(1));
    EXPECT_FALSE(popups->hasNext());
    EXPECT_EQ(ui().getUI(1), nullptr);
}

TEST_F(PopUpManagerTest, WaitsWhilePausedAndAfterAClose) {
    popups->setPause(true);
    auto a = push("a"), b = push("b");
    EXPECT_EQ(settled(), "");
    popups->setPause(false);
    EXPECT_EQ(settled(), "create a\nopen a\n");
    // closePopUI() leaves b waiting although the queue isn't paused. The next push starts the
    // queue again, and b comes before c because it was pushed first.
    popups->closePopUI();
    EXPECT_EQ(settled(), "close a\ndispose a\ngone\n");
    push("c");
    EXPECT_EQ(settled(), "create b\nopen b\n");
    // The waiting c is disposed without a close, the shown b is closed first. The manager can be
    // used again afterwards.
    popups->dispose();
    EXPECT_EQ(settled(), "dispose c\nclose b\ndispose b\ngone\n");
    EXPECT_FALSE(popups->pause());

    // A hold outlasts setPause(false): nothing is shown until the returned handle is released.
    auto held = popups->hold();
    push("a");
    popups->setPause(true);
    popups->setPause(false);
    EXPECT_EQ(settled(), "");
    held.reset();
    EXPECT_EQ(settled(), "create a\nopen a\n");
}

TEST_F(PopUpManagerTest, WaitingAndShownPopupsCanBeRemoved) {
    auto a = push("a"), b = push("b"), c = push("c");
    a->setOnComplete([] { FAIL() << "remove() must not call onComplete"; });
    settled();
    popups->remove(*b);
    // Removing a popup twice must not dispose it twice.
    popups->remove(*b);
    EXPECT_EQ(settled(), "dispose b\n");
    popups->remove(*a);
    EXPECT_EQ(settled(), "close a\ndispose a\ngone\ncreate c\nopen c\n");
    popups->remove(*c);
    push("a");
    EXPECT_EQ(settled(), "close c\ndispose c\ngone\ncreate a\nopen a\n");
}

TEST_F(PopUpManagerTest, TheMaskIsDirectlyBelowThePopup) {
    auto a = make<Dialog>(*this, "a", PopUpCommand::Transitions{.open = kit::Transition::fadeIn(2)});
    // The two-second fade is still running after 0.5 seconds, so onOpen() must not have been
    // called, yet the mask must already have moved from the top layer to the popup's own layer.
    a->useMask = true;
    popups->push(a);
    EXPECT_EQ(popups->mask().parent(), &ui().topLayer());
    engine.advance(0.5);
    EXPECT_EQ(told, "create a\n") << "the popup is still fading in";
    Sprite* layer = a->root()->parent();
    EXPECT_EQ(layer->indexOf(&popups->mask()) + 1, layer->indexOf(a->root()));
    a->complete();
    // The mask goes within complete() itself, with no frame in between.
    EXPECT_FALSE(popups->mask().parent());
}

TEST_F(PopUpManagerTest, AFailedPopupIsFollowedByTheNext) {
    push("bad");
    push("b");
    // The popup never reaches "create" or "open", but it is still closed and disposed, which is
    // what lets b follow.
    EXPECT_EQ(settled(), "close bad\ndispose bad\ngone\ncreate b\nopen b\n");
    EXPECT_TRUE(logged("popup can't be shown"));
}

TEST_F(PopUpManagerTest, ACompletedPopupIsDisposedEvenIfAnotherUIFails) {
    auto a = push("a");
    settled();
    resources().addResource("missing", "app:/missing.json");
    put("screen", R"({"ownsResource": "missing"})");
    // The file of this UI's resource isn't served, so its load fails while a is being closed.
    ui().createUI("screen");
    a->complete();
    settled();
    EXPECT_TRUE(logged("UIManager load failed"));
    EXPECT_FALSE(ui().getUI(1));
}

TEST_F(PopUpManagerTest, TestPressesTheButtonOnceEnabled) {
    auto ok = push("ok");
    settled();
    auto* button = ok->find<kit::Button>("okButton");
    ASSERT_TRUE(button);
    int pressed = 0, done = 0;
    button->listen(SceneEvent::TRIGGERED, [&](Event&) { ++pressed; });
    ok->test([&] { ++done; });
    // While the button is disabled, test() keeps waiting and neither presses nor calls back. After
    // the press the callback comes with a delay: not within the first second, but within the next
    // four.
    engine.advance(3.5);
    EXPECT_EQ(pressed, 0);
    button->setEnabled(true);
    engine.advance(1);
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(done, 0);
    engine.advance(4);
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(done, 1);
    ok->complete();

    auto b = push("b");
    settled();
    // The entry of b has no button to press, so test() calls back and ends the popup before it
    // returns.
    b->test([&] { ++done; });
    EXPECT_EQ(done, 2);
    EXPECT_FALSE(popups->current());
}

}
