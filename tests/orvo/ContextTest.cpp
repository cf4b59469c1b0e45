/*
 * Follows screens through creating, opening, closing and disposing, both through their manager and
 * on their own. The hooks of the screens and the events of the manager write into one shared
 * string, so a single comparison checks which steps ran and in what order. Requests take effect in
 * later turns, which is why the tests read the string through told(), which lets time pass first
 * and then empties it. The remaining tests cover the mask shown during requests, the alignment of
 * screens and the progress of loaded bundles.
 */
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/resource/loader/BundleResourceLoader.h"
#include "orvo/scene/contexts/BundleLoaderContext.h"
#include "orvo/scene/events/UIEvent.h"
#include "scene/Shapes.h"
#include "tests/orvo/RuntimeTest.h"

using namespace dunmire;

namespace {

/// A screen that logs the calls of its hooks.
struct Screen : Context, ILoadingContext {
    // In the story the label is followed by + for created, ( for opened, ~ for the end of what was
    // shown, ) for closed and - for disposed. The table names the data the screen needs. Tests
    // pass "missing" to make the creation fail.
    Screen(std::string label, std::string& story, std::string table = {})
        : Context(std::move(table)), label(std::move(label)), story(story) {}
    void onCreated() override { story += label + "+ "; }
    void onOpened() override {
        story += label + "( ";
        // Runs when the screen stops being shown, so ~ comes before the ) of the same screen.
        shown.defer([this] { story += label + "~ "; });
    }
    void onClosed() override { story += label + ") "; }
    void onDisposed() override { story += label + "- "; }
    double progressValue() const override { return progress; }
    void setProgressValue(double value) override { progress = value; }
    void closeLoadingContext() override {}
    using Context::shown;
    std::string label;
    std::string& story;
    double progress = 0;
};

class ContextTest : public RuntimeTest {
protected:
    void SetUp() override {
        RuntimeTest::SetUp();
        mask = make<Quad>(10.f, 10.f);
        manager = make<ContextManager>(mask);
        for (const char* type :
             {"create_completed", "open_completed", "close_completed", "dispose_completed", "complete"})
            manager->listen(type, [this](Event& event) {
                // Cuts the type at its underscore: "open_completed" for "screen" becomes
                // "open:screen". "complete" has no underscore, so find() returns npos and substr()
                // keeps the whole word.
                story += event.type().substr(0, event.type().find('_')) + ":" + event.data().text() + " ";
            });
    }
    Ref<Screen> screen(const std::string& label, const std::string& table = {}) {
        return make<Screen>(label, story, table);
    }
    /// Returns the log since the last call.
    std::string told() {
        engine.advance(0.5);
        return std::exchange(story, {});
    }
    Ref<Quad> mask;
    Ref<ContextManager> manager;
    std::string story;
};

}

TEST_F(ContextTest, ChildrenTakePartInEveryStepOfTheirParent) {
    auto parent = screen("P");
    parent->addContext("a", screen("a"));
    parent->addContext("b", screen("b"));
    // A name can be used once per parent. The refused "c" leaves no trace in the story below, and
    // the first "b" stays.
    EXPECT_THROW(parent->addContext("b", screen("c")), std::runtime_error);
    manager->addContext("screen", parent);
    manager->open("screen");
    EXPECT_EQ(story, "") << "no step may start within the call";
    EXPECT_EQ(told(), "a+ b+ P+ create:screen a( b( P( open:screen complete: ");
    ASSERT_TRUE(parent->root());
    EXPECT_TRUE(parent->root()->stage());

    manager->close("screen");
    // The state changes within the call, although the hooks run later.
    EXPECT_FALSE(parent->isOpened());
    // Requested before the closing has run. The two requests are worked off in order and end with
    // a single "complete".
    manager->dispose("screen");
    EXPECT_EQ(told(), "P~ a~ b~ a) b) P) close:screen a- b- P- dispose:screen complete: ");
    EXPECT_FALSE(manager->hasContext("screen"));

    manager->addContext("screen", screen("Q"));
    manager->open("screen");
    told();
    // Keeps the screen alive through its own disposal. The call goes to the screen and not to the
    // manager, so the story has no manager events.
    auto open = Ref(manager->getContext<Screen>("screen"));
    open->dispose();
    EXPECT_EQ(told(), "Q~ Q) Q- ") << "an open screen is closed first";
}

TEST_F(ContextTest, TheLastOfSeveralOpenAndCloseCallsCounts) {
    auto hasty = screen("H");
    hasty->create();
    told();
    // The screen is closed, so the opening is carried out and then undone: both hooks run although
    // the calls cancel each other out.
    hasty->open();
    hasty->close();
    EXPECT_EQ(told(), "H( H~ H) ");
    EXPECT_FALSE(hasty->isOpened());

    // The close in between still runs its hook, but without ~, because the work deferred by the
    // last opening has already run.
    hasty->open();
    hasty->close();
    hasty->open();
    EXPECT_EQ(told(), "H) H( ") << "the screen must open once";
    EXPECT_TRUE(hasty->isOpened());

    // Opening an open screen again ends what it showed and calls onOpened once more, without
    // closing it.
    hasty->open();
    // Deferred after the new opening was requested but before it ran, so it doesn't belong to what
    // this opening ends.
    hasty->shown.defer([this] { story += "lost "; });
    EXPECT_EQ(told(), "H~ H( ") << "only what the screen had begun before must end";
}

TEST_F(ContextTest, AStepCompletesWithoutARemovedChild) {
    auto parent = screen("P");
    auto child = screen("a", "missing");
    parent->addContext("a", child);
    parent->create();
    // The parent waits for its children, and this one can't be created. Taking it away must let
    // the parent finish.
    parent->removeContext("a");
    EXPECT_EQ(told(), "P+ ");
}

TEST_F(ContextTest, AFailedCreationDoesNotBlockOtherScreens) {
    manager->addContext("bad", screen("B", "missing"));
    // Neither a hook nor an event of "bad" may show up, and the requests for "good" must not wait
    // for it.
    manager->open("bad");
    manager->addContext("good", screen("G"));
    manager->open("good");
    EXPECT_EQ(told(), "G+ create:good G( open:good complete: ");
    EXPECT_FALSE(mask->parent()) << "a failed creation must remove the mask";
    EXPECT_FALSE(log("Error").empty());

    // Without creation the screen gets no + and no (, but it must still be disposed and reported
    // like the others.
    manager->addContext("never", screen("N"), {.create = false});
    manager->disposeAll();
    // B never opened, so it goes straight to - without ~ or ).
    EXPECT_EQ(told(), "B- dispose:bad G~ G) G- dispose:good N- dispose:never complete: ");
}

TEST_F(ContextTest, AScreenWithFailedChildrenCanBeDisposed) {
    // Both creations fail, yet both screens get onDisposed, the child before its parent.
    auto parent = screen("P", "missing");
    parent->addContext("a", screen("a", "missing"));
    manager->addContext("screen", parent);
    manager->dispose("screen");
    EXPECT_EQ(told(), "a- P- dispose:screen complete: ");
}

TEST_F(ContextTest, ASecondCreationReplacesTheFirst) {
    auto twice = screen("T");
    manager->addContext("t", twice);
    manager->open("t");
    told();
    // Holds the old root past the second creation. Its address can't be reused then, and
    // disposed() can still be asked.
    Ref<Sprite> first(twice->root());
    manager->create("t");
    manager->open("t");
    told();
    EXPECT_NE(twice->root(), first.get());
    EXPECT_TRUE(first->disposed());
}

TEST_F(ContextTest, AFailedSecondCreationKeepsTheFirst) {
    auto twice = screen("T", "table");
    resources().setData("table", Value::object({{"x", 1}}));
    manager->addContext("t", twice);
    manager->open("t");
    told();
    Ref<Sprite> first(twice->root());
    // Empties the table, so that the second creation fails where the first succeeded.
    resources().setData("table", {});
    manager->create("t");
    told();
    EXPECT_EQ(twice->root(), first.get());
    // The root kept after the failure must still belong to the screen, or nothing would dispose it
    // here.
    manager->dispose("t");
    told();
    EXPECT_TRUE(first->disposed());
}

TEST_F(ContextTest, DisposeAllEndsWithComplete) {
    // No screen has this name. The request must end quietly and not hold up the ones after it.
    manager->open("casino_lobby");
    EXPECT_EQ(told(), "");
    manager->disposeAll();
    EXPECT_EQ(story, "");
    // With nothing to dispose the event still comes, but after the call, so a listener added right
    // after it would hear it too.
    EXPECT_EQ(told(), "complete: ");
    manager->addContext("a", screen("a"));
    manager->addContext("b", screen("b"));
    turn(2);
    manager->disposeAll();
    story.clear();
    // Only the end is compared, as the screens were interrupted while they were being created and
    // the text before it depends on how far they got.
    EXPECT_TRUE(told().ends_with("dispose:b complete: "));
    manager->addContext("a", screen("a"));
    EXPECT_TRUE(mask->parent()) << "the next request must show the mask again";
    told();
    EXPECT_FALSE(mask->parent());
}

TEST_F(ContextTest, TheMaskIsCountedAndExpires) {
    auto covered = [&] { return mask->parent() != nullptr; };
    manager->showMask();
    manager->showMask();
    manager->hideMask();
    EXPECT_TRUE(covered());
    manager->hideMask();
    EXPECT_FALSE(covered());
    manager->showMask();
    manager->showMask();
    // Drops all requests at once, whereas a plain hideMask() releases one.
    manager->hideMask(true);
    EXPECT_FALSE(covered());
    manager->hideMask();
    manager->showMask();
    manager->disposeAll();
    manager->hideMask(); // the request's owner doesn't know that it is over

    // The surplus releases above must not push the count below zero, otherwise this single request
    // would not be enough to cover the screen.
    manager->showMask();
    EXPECT_TRUE(covered());
    // The time limit lies between 9.9 and 10.1 seconds after the request.
    engine.advance(9.9);
    EXPECT_TRUE(covered());
    engine.advance(0.2);
    EXPECT_FALSE(covered());
    manager->showMask();
    EXPECT_TRUE(covered()) << "the mask must return although the first request is not released";
    manager->showMask(0);
    engine.advance(30);
    EXPECT_TRUE(covered()) << "without expiration the mask stays until it is released";
}

TEST_F(ContextTest, AlignedScreensStayAtTheirEdge) {
    resources().setData("bar",
                        Value::object({{"_class", "scene.display.Quad"}, {"_width", 100}, {"_height", 40}}));
    // The stage is 640 high and the bar 40, so "bottom" puts it at 600. Without an alignment the
    // position set by hand, 7, has to stay.
    const struct {
        const char* align;
        float y;
    } cases[] = {{"top", 0}, {"bottom", 640 - 40}, {"", 7}};
    for (const auto& [align, y] : cases) {
        auto bar = screen("x");
        bar->addContext("inner", screen("y"));
        bar->setAlign(align);
        bar->create();
        engine.advance(0.2);
        // Gives the root its height, without which the position at the bottom can't be worked out.
        bar->root()->add<Quad>(100.f, 40.f);
        bar->root()->setY(7);
        bar->open();
        engine.advance(0.2);
        EXPECT_FLOAT_EQ(bar->root()->y(), y) << align;
    }
}

TEST_F(ContextTest, ShowsTheProgressOfBundles) {
    serve("a.json", "[1]");
    auto bar = screen("L");
    auto loading = make<BundleLoaderContext>(bar, 0.3);
    std::string events;
    for (const char* type : {"complete", "fatalError"})
        loading->listen(type, [&](Event& event) { events += event.type() + " "; });
    http.server = [&](const HttpRequest& request, int) {
        // Strips the query, because the loader adds its own parameter to the address. Other files
        // get a default answer, which counts as failed.
        const std::string url = request.url.substr(0, request.url.find('?'));
        if (url.ends_with("1.bundle")) return HttpAnswer{.status = 200, .body = R"({"a":"a.json"})"};
        if (url.ends_with("2.bundle")) return HttpAnswer{.status = 200, .body = "{}"};
        return HttpAnswer{};
    };
    // The loading begins before the screen is created and must still finish once it is open.
    loading->addLoadData("early", "1.bundle");
    loading->startLoadData();
    EXPECT_EQ(loading->progressValue(), 0);
    loading->create();
    loading->open();
    engine.advance(1);
    EXPECT_EQ(events, "complete ");
    EXPECT_DOUBLE_EQ(bar->progress, 1);

    loading->close();
    loading->open();
    // Opening again returns the bar from 1 to the start value given to the constructor.
    EXPECT_DOUBLE_EQ(bar->progress, 0.3);
    // An empty address, followed by another start before time passes. Together they add just one
    // "complete".
    loading->addLoadData("none", "");
    loading->startLoadData();
    loading->addLoadData("one", "1.bundle", "");
    loading->addLoadData("two", "2.bundle?v=1");
    loading->startLoadData();
    engine.advance(1);
    EXPECT_EQ(events, "complete complete ");
    // The address already has a query, so the loader must append its parameter with & and not with
    // a second question mark.
    EXPECT_NE(http.requests.back().url.find("2.bundle?v=1&t="), std::string::npos);

    loading->addLoadData("one", "1.bundle");
    // One failed bundle is enough for "fatalError" in place of "complete", even though the other
    // one loads.
    loading->addLoadData("bad", "missing.bundle");
    loading->startLoadData();
    engine.advance(1);
    EXPECT_EQ(events, "complete complete fatalError ");
    // Keeps the answers back, so that the loader is disposed while it still waits. They arrive
    // after that, when nobody may hear of them.
    http.hold = true;
    loading->startLoadData();
    turn(3);
    resources().clear();
    loading->dispose();
    http.hold = false;
    engine.advance(1);
    EXPECT_EQ(events, "complete complete fatalError ") << "a stopped loader must not dispatch events";
}
