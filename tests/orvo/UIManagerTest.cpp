/*
 * Checks the order in which queued UI requests run and what becomes of them when one fails. The
 * fixture writes a line of type and id into `events` for each event that it listens to, and the
 * tests compare this text with what they expect. taken() hands the text over and empties it, so a
 * comparison covers only what came since the last one. Calls such as createUI() only put a request
 * in the queue; the work is done while the engine turns.
 */
#include "kit/Transition.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "tests/orvo/UiFixture.h"

namespace dunmire {

struct UIManagerTest : Ui {
    std::string events;

    void SetUp() override {
        Ui::SetUp();
        put("ui", R"({"a": {"x": 1}, "b": {"x": 2}, "bad": {"_class": "no.Class"}})");
        for (const char* type :
             {UIEvent::CREATE_START, UIEvent::CREATE_FAILED, UIEvent::CREATE_COMPLETED, UIEvent::OPEN_COMPLETED,
              UIEvent::CLOSE_COMPLETED, UIEvent::DISPOSE_COMPLETED, UIManager::REQUEST_DROPPED})
            ui().listen(type, [this, type](Event& event) {
                events += fmt::format("{} {}\n", type, static_cast<UIEvent&>(event).id);
            });
    }
    void frames(int count) {
        for (int i = 0; i < count; ++i) engine.turn(1.0 / 60);
    }
    /// Adds a resource whose file exists in the program's folder, or is missing.
    void offer(const std::string& name, const char* content) {
        std::string path = testing::TempDir() + "ui/" + name + ".json";
        // The folder is shared by the tests, so a file of an earlier one may still lie here. With
        // null content the resource is then registered without a file, and loading it fails.
        platform.files->remove(path);
        if (content) ASSERT_TRUE(platform.files->write(path, content));
        resources().addResource(name, "app:/" + name + ".json");
    }
    std::string taken() { return std::exchange(events, ""); }
    /// Runs frames until no more events come.
    std::string settled() {
        // A fixed 200 frames, about 3.3 seconds of engine time, and no wait for silence: a longer
        // animation would still be running on return.
        for (int i = 0; i < 200; ++i) engine.turn(1.0 / 60);
        return taken();
    }
};

TEST_F(UIManagerTest, RequestsRunInOrderInLaterFrames) {
    EXPECT_EQ(ui().createUI("ui", "a"), 1);
    EXPECT_EQ(ui().createUI("ui", "b"), 2);
    EXPECT_EQ(ui().createUI(""), 3);
    ui().openUI(1);
    ui().openUI(99);
    ui().closeUI(1);
    ui().disposeUI(1);
    // Advancing the timers without turning a frame must not start the queue.
    engine.timers().advance(100);
    EXPECT_EQ(events, "");
    frames(1);
    // create_start carries the id 0; the UI's own id first comes with create_completed.
    EXPECT_EQ(taken(), "create_start 0\n");
    EXPECT_FALSE(ui().getUI(1));
    // Opening the unknown id 99 is reported as completed and doesn't hold up the requests behind
    // it.
    EXPECT_EQ(settled(),
              "create_completed 1\ncreate_start 0\ncreate_completed 2\ncreate_start 0\ncreate_completed 3\n"
              "open_completed 1\nopen_completed 99\nclose_completed 1\ndispose_completed 1\n");
    EXPECT_FALSE(ui().getUI(1));
    EXPECT_EQ(ui().getUI(2)->name(), "b");
    EXPECT_EQ(ui().getUI(3)->name(), "null");
    // In contrast to 99, the id 0 is refused by the call itself and never reaches the queue.
    EXPECT_EQ(thrown([&] { ui().openUI(0); }), "uiid = 0, ui may not be created, please check it.");
}

TEST_F(UIManagerTest, LimitsTheRequestsPerFrame) {
    // A negative limit isn't taken over; the limit is 10, which the counts below rely on.
    ui().setMaxProcess(-3);
    EXPECT_EQ(ui().maxProcess(), 10);
    int id = ui().createUI("ui", "a");
    settled();
    // Twelve requests against a limit of 10: the first frame ends ten, the second the other two.
    // `events` isn't emptied in between, so the last count is the total.
    for (int i = 0; i < 12; ++i) ui().openUI(id);
    frames(1);
    EXPECT_EQ(std::count(events.begin(), events.end(), '\n'), 10);
    EXPECT_TRUE(logged("UIManager limit process: 10/10"));
    frames(1);
    EXPECT_EQ(std::count(events.begin(), events.end(), '\n'), 12);
}

TEST_F(UIManagerTest, LoadsTheResourcesOfALayout) {
    // The layout is itself only a file, so the creation must load "screen" first to learn that it
    // needs "one" and "two".
    offer("screen", R"({"_child": {"name": "c"}, "ownsResource": ["one", "two", "here"]})");
    offer("one", R"({"x": 1})");
    offer("two", R"({"x": 1})");
    put("here", R"({"x": 1})"); // loaded before
    int id = ui().createUI("screen");
    ui().openUI(id);
    EXPECT_EQ(settled(), "create_start 0\ncreate_completed 1\nopen_completed 1\n");
    EXPECT_TRUE(resources().hasData("one") && resources().hasData("two"));
    EXPECT_EQ(ui().getUI(id)->name(), "screen");

    // disposing the UI unloads the resources that it owns
    ui().disposeUI(id);
    settled();
    EXPECT_FALSE(resources().hasData("one") || resources().hasData("two"));

    // and a UI that is created anew at the same time gets them again
    id = ui().createUI("screen");
    settled();
    // Both requests are queued before a frame runs, so the unloading by the first must not take
    // away what the second needs.
    ui().disposeUI(id);
    ui().createUI("screen");
    settled();
    EXPECT_TRUE(resources().hasData("one") && resources().hasData("two"));
}

TEST_F(UIManagerTest, AFailedLoadDropsAndReportsAllRequests) {
    offer("one", R"({"x": 1})");
    offer("missing", nullptr);
    put("screen", R"({"ownsResource": ["one", "missing"]})");
    int id = ui().createUI("screen");
    ui().openUI(id);
    int next = ui().createUI("ui", "a");
    // Three requests are pending, but each id is reported once: `id` loses its creation and its
    // opening together, and `next` is dropped although its table is already loaded.
    EXPECT_EQ(
        settled(),
        fmt::format("create_start 0\ncreate_failed 0\nrequest_dropped {}\nrequest_dropped {}\n", id, next));
    EXPECT_TRUE(logged("UIManager load failed , url = "));
    // Ids of dropped requests aren't given out again, and the queue accepts work after the
    // failure.
    EXPECT_EQ(ui().createUI("ui", "b"), next + 1);
    EXPECT_EQ(settled(), fmt::format("create_start 0\ncreate_completed {}\n", next + 1));
}

TEST_F(UIManagerTest, UnloadingAResourceFailsTheCreationThatNeedsIt) {
    offer("one", R"({"x": 1})");
    put("screen", R"({"ownsResource": "one"})");
    int id = ui().createUI("screen"), next = ui().createUI("ui", "a");
    // One frame starts the creation, so the resource is unloaded while the request is waiting for
    // it. Only this request is dropped, and `next` goes on.
    frames(1);
    resources().unload("one");
    EXPECT_EQ(
        settled(),
        fmt::format("create_start 0\nrequest_dropped {}\ncreate_start 0\ncreate_completed {}\n", id, next));
}

TEST_F(UIManagerTest, AnInvalidLayoutFailsOnlyItsOwnRequest) {
    for (auto [table, key, message] : {std::tuple{"ui", "none", "not found ui setting: ui,none"},
                                       std::tuple{"nowhere", "", "not found ui setting: nowhere,null"},
                                       std::tuple{"ui", "bad", "class no.Class is not exist."}}) {
        int id = ui().createUI(table, key);
        int next = ui().createUI("ui", "a");
        std::string told = settled();
        EXPECT_NE(told.find(fmt::format("request_dropped {}\n", id)), told.npos) << message;
        // `next` has to complete last: unlike a failed load, a layout that can't be found or built
        // costs only its own request.
        EXPECT_TRUE(told.ends_with(fmt::format("create_completed {}\n", next))) << message;
        EXPECT_TRUE(logged(message)) << message;
    }
}

TEST_F(UIManagerTest, PauseLetsTheRunningRequestEnd) {
    offer("one", R"({"x": 1})");
    put("screen", R"({"ownsResource": "one"})");
    int id = ui().createUI("screen");
    ui().openUI(id);
    frames(1);
    // The creation is under way after one frame and still ends; the opening behind it hasn't begun
    // and waits until the pause is over.
    ui().setPause(true);
    EXPECT_EQ(settled(), "create_start 0\ncreate_completed 1\n");
    ui().setPause(false);
    EXPECT_EQ(settled(), "open_completed 1\n");
}

TEST_F(UIManagerTest, DisposeAllWorksAfterTheClockIsPurged) {
    for (const char* key : {"a", "b", "a"}) ui().openUI(ui().createUI("ui", key));
    settled();
    int building = ui().createUI("ui", "a");
    frames(1);
    // Purging the clock and removing the stage's listeners in the middle of a creation must not
    // leave the queue stuck for the requests that follow.
    engine.scheduler().purge();
    engine.stage().removeListeners();
    ui().openUI(1);
    // The running creation and the waiting opening are dropped, then the three finished UIs are
    // disposed in the order of their ids.
    ui().disposeAll();
    EXPECT_EQ(settled(), fmt::format("create_start 0\nrequest_dropped {}\nrequest_dropped 1\n"
                                     "dispose_completed 1\ndispose_completed 2\ndispose_completed 3\n",
                                     building));
}

TEST_F(UIManagerTest, ScreensLeaveNoObjectsBehind) {
    putAtlas("art", {"n_0", "n_1", "coin0", "coin1"});
    put("own", R"({"fontNames": ["own::score"], "_child": [
        {"_class": "scene.display.Clip", "_spritesheet": {"name": "art::coin"}}, {"_class": "kit.controls.Button", "upSkin": "art::n_0"}],
        "score": {"_class": "orvo.scene.ui.EmptyBitmapFont", "textureatlas": "art", "textureName": "n_", "chars": "01"}})");
    put("built", R"({"version": "2", "setting": {"fonts": [{"constructorParams": [{"value": "art::n_"}]}]},
        "layout": {"cls": "scene.display.Sprite", "tweenData": {"time": 1, "properties": {"alpha": 0, "repeatCount": 0}}}})");
    // Sums up in one text what a screen could leave behind: entries on the clock, children in the
    // five layers and the two bitmap fonts.
    auto state = [&] {
        size_t shown = 0;
        for (int i = 0; i < 5; ++i) shown += ui().base().layer(i).childCount();
        return fmt::format("{} on the clock, {} shown, fonts {} {}", engine.scheduler().size(), shown,
                           bool(ui().getBitmapFont("score")), bool(ui().getBitmapFont("art::n")));
    };
    std::string before = state();
    for (int round = 0; round < 3; ++round) {
        for (const char* table : {"own", "built"}) {
            int id = ui().createUI(table);
            ui().openUI(id, {}, {UIBaseManager::TWEEN, UIBaseManager::CLIP});
            settled();
            // Without a visible change here, the equal state after the disposal would prove
            // nothing.
            EXPECT_NE(state(), before);
            // A weak reference doesn't keep the root alive, so it is empty at the end only if no
            // other owner, such as a cycle of references, still holds the object.
            WeakRef<DisplayObject> root(ui().getUI(id));
            ui().closeUI(id);
            ui().disposeUI(id);
            settled();
            EXPECT_EQ(state(), before);
            EXPECT_FALSE(root);
        }
    }
}

TEST_F(UIManagerTest, ARequestEndsWithItsTransition) {
    int id = ui().createUI("ui", "a");
    settled();
    ui().openUI(id, kit::Transition::fadeIn(0.5));
    ui().closeUI(id);
    // Halfway through the fade of 0.5 seconds the UI already counts as open, but its request
    // hasn't ended and the closing waits behind it. After 0.75 seconds both are reported.
    engine.advance(0.25);
    EXPECT_EQ(taken(), "");
    EXPECT_TRUE(ui().isOpen(id));
    engine.advance(0.5);
    EXPECT_EQ(taken(), "open_completed 1\nclose_completed 1\n");

    // a restart removes the animation from the clock, but the queue must go on
    ui().openUI(id, kit::Transition::fadeIn(0.5));
    engine.advance(0.1);
    engine.scheduler().purge();
    EXPECT_EQ(settled(), "open_completed 1\n");
}

}
