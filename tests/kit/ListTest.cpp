/*
 * Drives a List with touches, wheel turns and data changes, and checks where it scrolls, which
 * rows exist and which events it dispatches. The fixture puts a list of 100 rows, each 50 high,
 * into a view of 200, so four rows are in sight at a time. Events go to a log that the tests
 * compare or use to notice that scrolling has ended. Time passes only in frames(), so results that
 * need layout or animation are read after it.
 */
#include "kit/controls/List.h"
#include "kit/layout/TiledRowsLayout.h"
#include "scene/Shapes.h"
#include "tests/kit/Touching.h"

using namespace dunmire;
using namespace dunmire::kit;

namespace {

// Counts the Row objects that exist at the moment, through their constructor and destructor. It
// tells whether rows are reused and whether a disposed list has let go of them.
int living = 0;

/// A row of 100 by 50 units with a small button at its right end.
struct Row : DefaultListItemRenderer {
    Ref<Button> inner = make<Button>();
    Row() {
        ++living;
        setSkin(Face::up, make<Quad>(100, 50));
        inner->setSkin(Face::up, make<Quad>(20, 20));
        // The button covers x 80 to 100 and y 0 to 20 of its row, so a touch at x 50 meets the row
        // alone.
        inner->setPosition(80, 0);
        add(inner);
    }
    ~Row() override { --living; }
};

}

class Lists : public Touching {
protected:
    List& list = stage.add<List>();
    Ref<ListCollection> items = make<ListCollection>();

    Lists() {
        for (int i = 0; i < 100; ++i) items->add("item " + std::to_string(i));
        list.setRendererType<Row>();
        list.setDataProvider(items);
        list.setSize(100, 200);
        frames();
        // Listening starts after the first frame, so events from setting up the list stay out of
        // the log.
        note(list, {SceneEvent::CHANGE, SceneEvent::SCROLL_COMPLETE});
    }
    float position() const { return list.verticalScrollPosition(); }
    /// Runs frames until the list dispatches "scrollComplete".
    int framesToRest() {
        int count = 0;
        // Any noted event ends the loop, a "change" as well. If none comes, the result is 200,
        // which fails the callers' limits instead of hanging the test.
        for (log.clear(); log.empty() && count < 200; ++count) frames();
        return count;
    }
};

TEST_F(Lists, AListenerOfANewRowCanChangeTheTreeAroundTheList) {
    auto& screen = stage.add<Sprite>();
    auto list = make<List>();
    screen.add(list);
    screen.add<Quad>(10.f, 10.f);
    list->setDataProvider(make<ListCollection>(Value::list({"a row"})));
    // The listener runs while the screen is still measuring its children. It takes out the child
    // being measured and adds twenty more, so the walk over the children must survive both.
    list->listen(ControlEvent::RENDERER_ADD, [&](Event&) {
        list->removeFromParent();
        for (int i = 0; i < 20; ++i) screen.add<Quad>(float(i), 10.f);
    });
    screen.width(); // reading the width makes the list draw itself
    EXPECT_FALSE(list->parent());
    // The added quads are 0 to 19 wide and the first one is 10, so the widest gives 19.
    EXPECT_EQ(screen.width(), 19);
}

TEST_F(Lists, FollowTheFingerGlideAndSettle) {
    EXPECT_EQ(list.maxVerticalScrollPosition(), 100 * 50 - 200);
    touch(Phase::began, {50, 180});
    touch(Phase::moved, {50, 165});
    frames();
    // The first move may be used up in part by recognising the scroll, so the test counts from
    // here. From then on the list follows the finger one to one, within the touch itself and
    // before the next frame.
    float first = position();
    for (int i = 1; i < 10; ++i) {
        touch(Phase::moved, {50, 165 - float(i) * 10});
        EXPECT_EQ(position(), first + float(i) * 10);
        frames();
    }
    touch(Phase::ended, {50, 75});
    float let = position();
    int rest = framesToRest();
    EXPECT_GT(position(), let + 50) << "the list glides on after the touch";
    EXPECT_LE(rest, 31);
    EXPECT_EQ(position(), std::round(position())) << "rows come to rest on whole pixels";

    // a finger that rests before it is lifted throws nothing
    touch(Phase::began, {50, 150});
    touch(Phase::moved, {50, 100});
    touch(Phase::moved, {50, 50});
    // The finger stays down for ten frames without moving, so the speed of the moves before must
    // be forgotten by the time it is lifted.
    frames(10);
    let = position();
    touch(Phase::ended, {50, 50});
    framesToRest();
    EXPECT_EQ(position(), let);
}

TEST_F(Lists, SpringBackAtTheirEdges) {
    swipe({50, 20}, {50, 180});
    EXPECT_LT(position(), 0);
    EXPECT_GT(position(), -100) << "beyond the edge the list moves less than the finger";
    EXPECT_LE(framesToRest(), 31);
    EXPECT_EQ(position(), 0);

    // a fast swipe at the edge goes beyond it and comes back
    list.setVerticalScrollPosition(60);
    swipe({50, 20}, {50, 120}, 3);
    float farthest = 0;
    // This repeats framesToRest() by hand, because the farthest position has to be taken in each
    // frame.
    int rest = 0;
    for (log.clear(); log.empty() && rest < 200; ++rest) {
        frames();
        farthest = std::min(farthest, position());
    }
    EXPECT_LT(farthest, -5);
    EXPECT_GT(farthest, -150);
    EXPECT_LE(rest, 60);
    EXPECT_EQ(position(), 0);

    // Without elastic edges the same swipe as at the start must leave the list where it is, even
    // while the finger is down.
    list.setHasElasticEdges(false);
    swipe({50, 20}, {50, 180});
    EXPECT_EQ(position(), 0);
}

TEST_F(Lists, ScrollWithTheMouseWheel) {
    auto wheel = [&](float lines) {
        platform.window->push({.kind = Input::Kind::wheel, .dy = lines});
        frames();
    };
    // The pointer has to be over the list before the wheel turns.
    touch(Phase::hover, {50, 100});
    wheel(-1);
    wheel(-1);
    frames(20);
    // One line is worth 60 units. The second turn comes a frame after the first and must add to
    // its goal, not to the position reached so far: 2 * 60 = 120.
    EXPECT_EQ(position(), 120) << "the wheel works while the list still moves";
    // Five lines back would lead to 120 - 300 = -180, and the list stops at 0.
    wheel(5);
    frames(20);
    EXPECT_EQ(position(), 0);
}

TEST_F(Lists, ATapSelectsARowWithoutScrolling) {
    auto* row = dynamic_cast<Row*>(list.renderer(1));
    note(*row, {SceneEvent::TRIGGERED}, "row ");
    note(*row->inner, {SceneEvent::TRIGGERED}, "inner ");

    // a finger that moves a little still taps
    touch(Phase::began, {50, 75});
    // The finger moves by 3 and 4, a distance of 5, which must still count as a tap.
    touch(Phase::moved, {53, 79});
    touch(Phase::ended, {53, 79});
    EXPECT_EQ(log, (std::vector<std::string>{"row triggered", "change"}));
    EXPECT_EQ(list.selectedIndex(), 1);
    EXPECT_EQ(list.selectedItem().text(), "item 1");
    EXPECT_EQ(position(), 0);

    log.clear();
    // Row 1 starts at y 50, so this point is 10 units into its button on both axes.
    tap({90, 60});
    EXPECT_EQ(log, std::vector<std::string>{"inner triggered"}) << "the row must not be triggered";

    // scrolling presses neither row nor button, even if the finger returns to its start
    log.clear();
    // The first round starts on the row, the second on its button. The 40 frames at the end let
    // the list come to rest before the next touch.
    for (float x : {50, 90}) {
        touch(Phase::began, {x, 60});
        touch(Phase::moved, {x, 10});
        frames();
        touch(Phase::moved, {x, 60});
        frames(10);
        touch(Phase::ended, {x, 60});
        frames(40);
    }
    EXPECT_EQ(noted("row triggered") + noted("inner triggered"), 0);

    // a touch that stops a gliding list presses nothing
    swipe({50, 180}, {50, 20}, 3);
    frames(3);
    log.clear();
    float caught = position();
    tap({50, 60});
    frames(40);
    EXPECT_EQ(log, std::vector<std::string>{"scrollComplete"});
    EXPECT_NEAR(position(), caught, 1);
}

TEST_F(Lists, CreateOnlyRowsNearTheVisiblePart) {
    int some = living;
    EXPECT_LT(some, 12);
    int added = 0;
    list.listen(ControlEvent::RENDERER_ADD, [&](Event& event) {
        // When the event arrives, the row must already have its index, data and label.
        ++added;
        auto* row = event.data().handle<Row>();
        EXPECT_EQ(row->data(), items->at(row->index()));
        EXPECT_EQ(row->label(), row->data().text());
    });
    for (int i = 0; i < 50; ++i) {
        // Steps of 96 pass nearly two rows each, and the last one, 49 * 96 = 4704, is still below
        // the end at 4800.
        list.setVerticalScrollPosition(float(i) * 96);
        frames();
        auto* seen = dynamic_cast<Row*>(stage.hitTest({10, 100}));
        ASSERT_TRUE(seen);
        // The point lies 100 below the top of the view. At position 96 that is 196 in the content,
        // and 196 / 50 gives row 3.
        EXPECT_EQ(seen->index(), int((list.verticalScrollPosition() + 100) / 50));
    }
    EXPECT_GT(added, 80);
    EXPECT_LT(living, 20) << "rows must be reused";

    auto layout = make<VerticalLayout>();
    // Without a virtual layout the list has to create a row for every item, in sight or not.
    layout->setUseVirtualLayout(false);
    list.setLayout(layout);
    list.validate();
    EXPECT_EQ(living, 100);
    EXPECT_TRUE(list.renderer(99));
    list.dispose();
    EXPECT_EQ(living, 0);
}

TEST_F(Lists, RowsStayWithTheirItemsWhenDataChanges) {
    list.setSelectedIndex(2);
    log.clear();
    // Holding the row keeps it alive, so the comparison below can't meet a new row at the same
    // address.
    Ref<DefaultListItemRenderer> row = list.renderer(2);
    // The selected item moves from index 2 to 1 and then, with the two insertions, to 3. Its row
    // has to end up at 3 * 50 = 150.
    items->removeAt(0);
    items->insert(0, "new");
    items->insert(0, "newer");
    frames();
    EXPECT_EQ(list.selectedIndex(), 3);
    EXPECT_EQ(list.renderer(3), row.get()) << "a row stays with its item";
    EXPECT_EQ(row->y(), 150);
    EXPECT_TRUE(log.empty()) << "the selected item must be the same";
    items->remove("item 2");
    EXPECT_EQ(list.selectedIndex(), -1);
    EXPECT_EQ(noted("change"), 1);

    // the touched row is removed during the touch
    touch(Phase::began, {50, 60});
    touch(Phase::moved, {50, 40});
    items->removeAll();
    frames();
    touch(Phase::moved, {50, 20});
    touch(Phase::ended, {50, 20});
    frames(40);
    EXPECT_EQ(position(), 0);
    EXPECT_EQ(list.maxVerticalScrollPosition(), 0);

    // the last items are removed while the list shows its end
    for (int i = 0; i < 10; ++i) items->add(i);
    // Ten rows are 500 high, so 300 is the end. With six rows left the end is 300 - 200 = 100, and
    // the list must move back to it.
    list.setVerticalScrollPosition(300);
    for (int i = 0; i < 4; ++i) items->removeAt(0);
    frames();
    EXPECT_EQ(position(), 100);
}

TEST_F(Lists, CanBeDisposedOrChangedByAnyListener) {
    for (const char* event : {ControlEvent::RENDERER_ADD, ControlEvent::RENDERER_REMOVE, SceneEvent::SCROLL,
                              SceneEvent::SCROLL_COMPLETE, SceneEvent::CHANGE}) {
        for (bool disposed : {true, false}) {
            // This reference keeps the list alive after dispose(), so the test can still ask it
            // for its state.
            auto held = make<List>();
            List& doomed = *held;
            stage.add(held);
            doomed.setRendererType<Row>();
            doomed.setDataProvider(items);
            doomed.setSize(100, 200);
            // The list stands to the right of the fixture's own list, which shares its items, so
            // touches at x 250 reach only this one.
            doomed.setX(200);
            int heard = 0;
            doomed.listen(event, [&](Event& event) {
                // Only the first event acts. Otherwise each insertion could bring new rows, whose
                // events would insert again.
                if (heard++) return;
                auto* list = dynamic_cast<List*>(event.target());
                if (disposed)
                    list->dispose();
                else
                    items->insert(0, "another"); // the list must then show the new items
            });
            frames();
            if (!doomed.disposed()) tap({250, 20});
            // Some events come with the first frames or the tap, others need scrolling. A list
            // that was disposed on its first event is left alone from then on.
            if (heard == 0 || !disposed) {
                swipe({250, 180}, {250, 20}, 3);
                frames(60);
            }
            EXPECT_GT(heard, 0) << event;
            if (!disposed) {
                EXPECT_EQ(items->at(doomed.selectedIndex()), doomed.selectedItem()) << event;
                // This is the row 10 units above the lower edge of the view. It must show the item
                // that has this index after the insertion.
                int last = int((doomed.verticalScrollPosition() + 190) / 50);
                ASSERT_TRUE(doomed.renderer(last)) << event;
                EXPECT_EQ(doomed.renderer(last)->data(), items->at(last)) << event;
                doomed.dispose();
            }
            // Only the fixture's list is left, so dispose() has also taken the other one off the
            // stage.
            EXPECT_EQ(stage.childCount(), 1u);
        }
    }
}

TEST_F(Lists, StopAtPages) {
    auto layout = make<TiledRowsLayout>();
    layout->setPaging("horizontal");
    list.setLayout(layout);
    list.setSnapToPages(true);
    list.setSize(200, 100); // 25 pages with 2 by 2 rows each
    EXPECT_EQ(list.horizontalPageCount(), 25);
    EXPECT_EQ(list.pageWidth(), 200);
    EXPECT_EQ(list.maxHorizontalScrollPosition(), 24 * 200);

    swipe({150, 50}, {90, 50}, 3); // a quick flick turns the page
    EXPECT_LE(framesToRest(), 31);
    EXPECT_EQ(list.horizontalPageIndex(), 1);
    EXPECT_EQ(list.horizontalScrollPosition(), 200);
    // The same 60 units now take 60 frames. That is less than half a page of 200, so the list
    // returns to page 1.
    swipe({150, 50}, {90, 50}, 60); // too slow and too short to turn the page
    framesToRest();
    EXPECT_EQ(list.horizontalPageIndex(), 1);

    struct Case {
        int page;
        double seconds;
        int reached;
        int completed;
    } cases[] = {{3, 0.5, 3, 1}, {3, 0.5, 3, 1}, {99, 0.5, 24, 1}, {0, 0, 0, 0}, {-2, 0.5, 0, 1}};
    for (const Case& c : cases) {
        log.clear();
        list.scrollToPage(c.page, 0, c.seconds);
        EXPECT_TRUE(log.empty()) << "\"scrollComplete\" must not be dispatched within the call";
        frames(32);
        EXPECT_EQ(list.horizontalPageIndex(), c.reached) << c.page;
        EXPECT_EQ(noted("scrollComplete"), c.completed) << c.page;
    }
}

TEST_F(Lists, ATouchScrollsOnlyTheInnerOfTwoLists) {
    struct Shelf : DefaultListItemRenderer {
        Ref<List> list = make<List>();
        Shelf() {
            setItemHasLabel(false);
            list->setRendererType<Row>();
            list->setLayout(make<HorizontalLayout>());
            list->setDataProvider(make<ListCollection>(Value::list({1, 2, 3, 4, 5, 6})));
            list->setSize(100, 50);
            add(list);
        }
    };
    list.setRendererType<Shelf>();
    frames();
    auto* shelf = dynamic_cast<Shelf*>(list.renderer(1));
    ASSERT_TRUE(shelf);
    // The finger moves 60 across and 5 up, so the inner list takes the touch; the later swipe goes
    // 55 up and 5 across and belongs to the outer one.
    swipe({80, 75}, {20, 70});
    EXPECT_GT(shelf->list->horizontalScrollPosition(), 40);
    EXPECT_EQ(position(), 0);
    frames(60);
    float across = shelf->list->horizontalScrollPosition();
    swipe({50, 75}, {55, 20});
    EXPECT_GT(position(), 40);
    EXPECT_EQ(shelf->list->horizontalScrollPosition(), across);
}
