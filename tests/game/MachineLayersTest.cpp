// Tests the layers over a machine's reels: paylines, frames, paytable, windows of features.
#include "tests/support/GameFixture.h"

#include "datas/BingoData.h"
#include "definition/SNSId.h"
#include "events/SlotEvent.h"
#include "kit/controls/List.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Shapes.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/PaytableContext.h"
#include "views/scene/contexts/casino/slots/games/PaytablePages.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/display/actions/BaseAction.h"

using namespace dunmire;

// --- geometry

namespace {

/// Start and end of a payline's piece on the screen.
std::pair<Point, Point> ends(const Payline::Piece& piece, float length) {
    // Maps a distance from the left edge of a piece's picture to the screen. The piece is fixed at
    // hold, turned around it, and mirrored pieces run the other way. With a hold of 10 and no
    // rotation, 0 and 60 land 10 before and 50 behind the joint; mirrored, they land 10 behind and
    // 50 before it.
    auto along = [&](float x) {
        float distance = (x - piece.hold) * (piece.mirrored ? -1.f : 1.f);
        return Point{piece.at.x + distance * std::cos(piece.rotation),
                     piece.at.y + distance * std::sin(piece.rotation)};
    };
    return {along(0), along(length)};
}

}

TEST(PaylineShapes, ALineCrossesTheCentreOfItsCells) {
    // Cells repeat every 105, the cell and its gap, so the middle of column 2 is at 50 + 2 * 105 =
    // 260.
    const Payline::Grid grid{.cell = 100, .gap = 5};
    ASSERT_EQ(grid.segment(), 60);
    struct Case {
        const char* what;
        std::vector<int> cells;
        size_t pieces;
    };
    // Cells are numbered row by row with five in a row, so 12 is row 2, column 2. The straight
    // line has two pieces for each of five columns. The V adds one piece for each of four changes,
    // 10 + 4 = 14; the steep line adds three for each, 10 + 12 = 22.
    for (const Case& c :
         {Case{"straight", {5, 6, 7, 8, 9}, 10},
          // from column to column: one piece for a change of one row, three pieces for a change of two rows
          Case{"V", {0, 6, 12, 8, 4}, 14}, Case{"steep", {0, 11, 2, 13, 4}, 22}}) {
        SCOPED_TRACE(c.what);
        auto pieces = Payline::throughCells(grid, c.cells);
        EXPECT_EQ(pieces.size(), c.pieces);
        // every column has a joint in the middle of its cell, and the line has no gap
        std::vector<std::pair<float, float>> spans;
        for (const Payline::Piece& piece : pieces) {
            // Finds the column from the joint: 260 / 105 is cut to 2. Vertical places count from
            // the middle of the top row, so row 1 is at 105 and not at 155.
            int column = int(piece.at.x) / 105;
            EXPECT_EQ(piece.at,
                      (Point{50.f + 105.f * float(column), 105.f * float(c.cells[size_t(column)] / 5)}));
            auto [a, b] = ends(piece, 60);
            // Turned or mirrored pieces can end to the left of their start, so both ends are put
            // in order before the spans are sorted.
            spans.emplace_back(std::minmax(a.x, b.x));
        }
        std::ranges::sort(spans);
        float reached = spans.front().first;
        // The line sticks out by one segment of 60 beyond the middle of its first and last column:
        // 50 - 60 = -10, and 470 + 60 = 530.
        EXPECT_NEAR(reached, -10, 1.5);
        // With the spans sorted by their start, a gap shows as a span that begins behind the
        // farthest point reached so far. The maximum is needed because a short span can end before
        // an earlier one does.
        for (auto [from, to] : spans) {
            EXPECT_LE(from, reached + 0.01);
            reached = std::max(reached, to);
        }
        EXPECT_NEAR(reached, 530, 1.5);
    }
}

TEST(PaylineShapes, PiecesAreCutAtTheirBend) {
    auto segments = Payline::bends({.cell = 100, .gap = 5}, {0xFF0000, 0x00FF00});
    ASSERT_EQ(segments.size(), 25u);
    for (const Payline::Segment& segment : segments) {
        auto cut = Payline::mitre(segment);
        // Two characters of the name tell the direction on either side of the joint. If they are
        // equal, the line goes straight on and nothing is cut.
        const bool straight = segment.name[5] == segment.name[7];
        EXPECT_EQ(cut.empty(), straight) << segment.name;
        // The cut stays in the last eight units or so of a piece that is 60 long and 4 high; the
        // rest of the piece must not be touched.
        for (Point p : cut) EXPECT_TRUE(p.x <= 60 && p.x > 51.9f && p.y >= 0 && p.y <= 4) << segment.name;
        // where the line turns down, its lower corner is cut off
        if (!straight)
            EXPECT_EQ(cut[1].y + cut[2].y, segment.name[7] > segment.name[5] ? 8 : 4) << segment.name;
        // Two colors are given, and the other two corners stay white.
        EXPECT_EQ(segment.colors, (std::array<Color, 4>{0xFF0000, 0x00FF00, 0xFFFFFF, 0xFFFFFF}));
    }

    // Three points make two segments, and the single color is used for the corners. The 100.7
    // checks that a joint keeps its fraction.
    auto drawn =
        Payline::throughPoints(Value::list({"0xFF8800"}), *parseJson("[[[0, 0], [100.7, 100], [200, 100]]]"));
    ASSERT_EQ(drawn.segments.size(), 2u);
    EXPECT_EQ(drawn.segments[0].colors[3], 0xFF8800u);
    EXPECT_EQ(drawn.segments[0].area.width, 142) << "100 across at 45 degrees, and the corner";
    // The first segment falls at about 45 degrees and the second is level. Each side of a joint
    // takes half of the turn, hence minus half of the first rotation.
    EXPECT_FLOAT_EQ(drawn.segments[0].bend, -drawn.lines[0][0].rotation / 2);
    EXPECT_EQ(drawn.lines[0][1].at, (Point{100.7f, 100}));
}

// --- layers

class MachineLayers : public Game {
protected:
    void SetUp() override {
        Game::SetUp();
        put("ui_slot_common", R"({
            "line_data": {"symbol_size": 100, "spacing": 5},
            "lines_default": {"_class": "scene.display.Sprite"}, "frames_default": {"_class": "scene.display.Sprite"},
            "lines_20": {"_class": "scene.display.Sprite"}, "frames_20": {"_class": "scene.display.Sprite"}})");
        put("ui_slot", R"({"frames_color": "0xFFD25A"})");
        // Cells of the three lines for a window of 3 rows and 5 columns. The test with 4 rows
        // finds nothing here and must draw nothing.
        put("bingo_lines", R"({"353": {"bingo_lines": [[5,6,7,8,9],[0,1,2,3,4],[0,6,12,8,4]]}})");
    }
    // Brings a context to the state in which it can be tested: the time that is advanced lets it
    // finish opening. The caller has to keep the returned reference, or the context may go.
    template <typename T>
    Ref<T> opened(Ref<T> context) {
        context->create();
        context->open();
        engine.advance(0.2);
        EXPECT_TRUE(context->isOpened());
        return context;
    }
    // Lists visible children whose name starts with kind, reduced to the rest of the name:
    // "frame7" becomes "7 ".
    static std::string visible(Sprite* from, const std::string& kind) {
        std::string found;
        for (const auto& child : from->children()) {
            if (child->visible() && child->name().starts_with(kind))
                found += child->name().substr(kind.size()) + " ";
        }
        return found;
    }
};

TEST_F(MachineLayers, LinesAreShownAndHidden) {
    auto lines = opened(make<LinesContext>(3, 5, 3));
    auto count = [&] { return lines->root()->childCount(); };
    lines->showAllLine();
    EXPECT_EQ(count(), 3u);
    // Showing one winning line takes the others away, so the count falls from 3 to 1.
    lines->showBingoLine(1);
    EXPECT_EQ(count(), 1u);
    lines->hideAllLine();
    EXPECT_EQ(count(), 0u);

    Qel::eventBus().dispatch(SlotEvent::LINE_CHANGE, 2);
    EXPECT_EQ(count(), 1u) << "the last line that is played";
    // The preview of a changed line goes away after a while. The winning line comes one second
    // later, and 1.5 seconds after that it must still be there: showing it has to end the
    // preview's timer, too.
    engine.advance(1);
    lines->showBingoLine(0);
    engine.advance(1.5);
    EXPECT_EQ(count(), 1u) << "a winning line does not go with the preview";
    Qel::eventBus().dispatch(SlotEvent::LINE_CHANGE, 3);
    Qel::eventBus().dispatch(SlotEvent::SPIN, 100);
    EXPECT_EQ(count(), 0u);

    lines->showAllLine();
    // New colors discard the lines that are drawn; they appear again only when they are asked for.
    lines->setLineVertexColor({1, 2, 3, 4});
    EXPECT_EQ(count(), 0u);
    lines->showAllLine();
    lines->close();
    EXPECT_EQ(count(), 0u);

    for (auto [rows, count] : {std::pair{4, 3}, {3, 243}}) {
        auto none = opened(make<LinesContext>(rows, 5, count));
        none->showAllLine();
        Qel::eventBus().dispatch(SlotEvent::LINE_CHANGE, 2);
        EXPECT_EQ(none->root()->childCount(), 0u) << "other windows, and machines that pay on all ways";
    }
}

TEST_F(MachineLayers, FramesSurroundTheirCells) {
    // With 25 the frames are built by code from the grid, while the 20 at the end of the test uses
    // a layout with frames of its own.
    auto frames = opened(make<IconFramesContext>(25));
    auto shown = [&] { return visible(frames->root(), "frame") + "| " + visible(frames->frameMask(), "mask"); };
    auto* seventh = frames->root()->child("frame7");
    ASSERT_TRUE(seventh);
    // The names count from 1 and row by row, so frame7 is in row 1, column 1, counted from 0. Its
    // place is one step of 105 plus 5.
    EXPECT_EQ(Point(seventh->x(), seventh->y()), (Point{110, 110}));
    EXPECT_EQ(seventh->width(), 104);
    EXPECT_EQ(shown(), "| ");
    frames->showFrame(0);
    EXPECT_EQ(shown(), "1 | ");
    // The winning cells count from 0, so 5 and 6 are the frames 6 and 7. Cell 15 lies outside the
    // 15 cells and is ignored, and frame 1 from the call before disappears.
    frames->showBingoFrame(BingoData({.winLine = {5, 6, 15}}));
    EXPECT_EQ(shown(), "6 7 | 6 7 ");
    // Unlike showFrame(), this counts from 1: the 6 hides frame6 and leaves frame7. Keep the
    // difference in mind when calling both.
    frames->hideFrame(6);
    EXPECT_EQ(shown(), "7 | 7 ");
    // A new color must replace the frames and not add a second set, so there are still 15.
    frames->setFrameColor(0xFF0000);
    EXPECT_EQ(frames->root()->childCount(), 15u);
    frames->showAllFrame();
    frames->hideAllFrame();
    EXPECT_EQ(shown(), "| ");

    auto pictured = opened(make<IconFramesContext>(20));
    EXPECT_EQ(pictured->root()->childCount(), 0u) << "its frames are in its layout";
    EXPECT_EQ(pictured->frameMask()->child("mask1")->x(), 8);
    EXPECT_EQ(pictured->frameMask()->child("mask1")->y(), 55);
}

// --- paytable

TEST_F(MachineLayers, PaytablePagesAreFilledIn) {
    put("string", R"({"7": {"text": "Wild"}, "1113": {"text": "{0} of"}, "1114": {"text": "win"}})");
    auto payouts = *parseJson("[[5, 20, 100], [7, 0, 1000]]");
    struct Case {
        const char *name, *text;
    };
    // Two numbers in a name are row and column in the payouts, so symbolText_1_2 is the 1000 in
    // the second row. One number is the key of a text. Names with another pattern keep what the
    // layout says.
    for (const Case& c :
         {Case{"symbolText_1_2", "1000"}, Case{"symbolText_0_0", "5"}, Case{"symbolText_7", "Wild"},
          Case{"title", "as it was"}, Case{"symbolText_1_2_3", "as it was"}}) {
        auto page = make<Sprite>();
        page->add<TextField>(100, 20, "as it was").setName(c.name);
        Paytable::fill(*page, Paytable::PAYOUTS, payouts);
        EXPECT_EQ(page->child<TextField>(c.name)->text(), c.text) << c.name;
    }
    // types of the pages for a machine with these lines or ways
    auto types = [](int lines, int ways) {
        std::string types;
        const Value pages = Paytable::usualPages(lines, ways);
        for (const Value& page : pages.items()) types += std::to_string(page.get<int>("type"));
        return types;
    };
    EXPECT_EQ(types(20, 243), "12");
    EXPECT_EQ(types(100, 243), "123");
    // A machine whose lines equal its ways pays on all ways and gets pages of its own.
    EXPECT_EQ(types(243, 243), "45");
}

TEST_F(MachineLayers, PaytableTurnsItsPages) {
    put("slotlist_online",
        R"({"105": {"id": 105, "name": "zombie", "lines": 25, "paytable": 1, "payouts": [[5, 20, 100]]}})");
    put("paytable_list", R"({"1": {"symbol_type": [1]}})");
    put("slot_resource", R"({"android": {"default": ""}})");
    auto table = *parseJson(R"({
        "payTable": {"_class": "scene.display.Sprite",
            "_child": [{"_class": "kit.controls.Button", "name": "leftButton"},
                       {"_class": "kit.controls.Button", "name": "rightButton"},
                       {"_class": "kit.controls.Button", "name": "backButton"}]},
        "paytableList": {"_class": "kit.controls.List", "width": 400, "height": 200, "snapToPages": true,
            "layout": {"_class": "kit.layout.HorizontalLayout", "useVirtualLayout": false}},
        "page": {"_child": [{"_class": "scene.text.TextField", "name": "symbolText_0_2", "width": 50, "height": 20}]},
        "paytable_pageSettings_25": [{"page": 1, "type": 1, "uiSetting": "ui_slot_common::page"}, {"page": 2, "type": 2}]})");
    // Takes the place of the table that SetUp() put under this name, so line data and frames are
    // not available in this test. The page settings end in 25, the number of lines of the machine.
    ORVO::resourceManager().setData("ui_slot_common", table);
    auto setting = make<SlotSetting>(app, 105);
    auto paytable = opened(make<PaytableContext>(*setting));
    engine.advance(0.5);
    auto* list = paytable->root()->child<kit::List>("paytableList");
    ASSERT_TRUE(list);
    auto button = [&](const char* name) { return paytable->root()->child<kit::Button>(name); };
    ASSERT_TRUE(button("leftButton"));
    EXPECT_FALSE(button("leftButton")->isEnabled());
    button("rightButton")->trigger();
    // While the list moves to the next page it can't be touched, so a finger can't stop it between
    // two pages. Page indices count from 0, so 1 is the last page here, and the right button goes
    // off.
    EXPECT_FALSE(list->touchable());
    engine.advance(1);
    EXPECT_TRUE(list->touchable());
    EXPECT_EQ(list->horizontalPageIndex(), 1);
    EXPECT_TRUE(button("leftButton")->isEnabled());
    EXPECT_FALSE(button("rightButton")->isEnabled());
    button("backButton")->trigger();
    engine.advance(0.2);
    EXPECT_FALSE(paytable->isOpened());
}

// --- windows at the start and end of a feature

class FeaturePopUps : public Game {
protected:
    void SetUp() override {
        Game::SetUp();
        // The text goes through fmt, where a doubled brace stands for a single one.
        auto button = [](const char* name) {
            return fmt::format(R"({{"_class": "kit.controls.Button", "name": "{}"}})", name);
        };
        auto text = [](const char* name) {
            return fmt::format(
                R"({{"_class": "scene.text.TextField", "name": "{}", "width": 90, "height": 20}})", name);
        };
        // The placeholders are filled by position: two for start, three for clear, two for bare
        // and two for prize. A child added to one window shifts the names of those behind it
        // unless its argument is put in the same place.
        put("ui_pop_common",
            fmt::format(R"({{"start": {{"_child": [{}, {}]}}, "clear": {{"_child": [{}, {}, {},
                    {{"_class": "scene.display.Quad", "name": "win_coins"}}]}},
                "bare": {{"_child": [{}, {}]}}, "prize": {{"_child": [{}, {},
                    {{"_class": "views.scene.display.actions.RotationAction", "name": "rays"}}]}}}})",
                        button("startButton"), text("countText"), text("winText"), button("collectButton"),
                        button("shareButton"), button("collectButton"), button("shareButton"),
                        text("closeTimeText"), text("infoText")));
    }
    // Counts the completion, pushes the popup and checks that it is the current one. The popup
    // manager holds the popup from then on, so the returned reference is good only until it
    // completes.
    template <typename T>
    T& show(Ref<T> popup) {
        popup->setOnComplete([this] { ++completed; });
        Qel::popupManager().push(popup);
        engine.advance(0.1);
        EXPECT_EQ(Qel::popupManager().current(), popup.get());
        return *popup;
    }
    // Reads from the popup that is current, so it may be called only while one is open.
    std::string text(const char* name) { return Qel::popupManager().current()->find<TextField>(name)->text(); }
    int completed = 0;
};

TEST_F(FeaturePopUps, ShowTheNumberOfSpinsAndTheResult) {
    std::string said;
    for (const char* name : {SlotEvent::LUCKY_SPIN_START_UI_OPEN, SlotEvent::LUCKY_SPIN_CLEAR_UI_OPEN})
        Qel::eventBus().listen(name, [&](Event& event) { said += event.type() + " "; });

    auto& start = show(make<FeatureGameStartingPopUp>("start", 8, SNSId::SCATTER));
    EXPECT_EQ(text("countText"), "8");
    start.test();
    engine.advance(2.5);
    EXPECT_EQ(completed, 1);

    auto clearing = make<FeatureGameClearingPopUp>("clear", SNSId::SCATTER);
    // The seven wins have to add up to 7000 before the window opens.
    for (int i = 0; i < 7; ++i) clearing->addWinCoin(1000);
    auto& clear = show(clearing);
    // The sum takes 1.8 seconds to count up. After 1.1 seconds it is still on its way and the
    // button is hidden; after 2.1 it is complete.
    engine.advance(1);
    EXPECT_NE(text("winText"), "$7,000");
    EXPECT_FALSE(clear.find<DisplayObject>("collectButton")->visible());
    engine.advance(1);
    EXPECT_EQ(text("winText"), "$7,000") << "1.8 seconds for 7000";
    bool reported = false;
    clear.test([&] { reported = true; });
    // Steps until the second completion, but for 20 seconds at most, so a window that stays open
    // fails the test instead of hanging it.
    EXPECT_TRUE([&] {
        for (int i = 0; i < 200 && completed < 2; ++i) engine.advance(0.1);
        return completed == 2;
    }());
    engine.advance(2);
    EXPECT_TRUE(reported);
    EXPECT_EQ(said, "slot_lucky_spin_start_ui_open slot_lucky_spin_clear_ui_open ");
}

TEST_F(FeaturePopUps, NothingIsCelebratedWhenNothingWasWon) {
    auto& popup = show(make<FeatureGameClearingPopUp>("clear", SNSId::SCATTER));
    auto* button = popup.find<DisplayObject>("collectButton");
    // The wait is bounded, and the button must come even though there is no sum to count.
    for (int i = 0; i < 200 && !button->visible(); ++i) engine.advance(0.1);
    ASSERT_TRUE(button->visible());
    EXPECT_FALSE(popup.find<DisplayObject>("shareButton")->visible());
    EXPECT_FALSE(popup.find<DisplayObject>("win_coins")->visible());
    button->dispatch(SceneEvent::TRIGGERED);
    EXPECT_EQ(completed, 1);
}

// The layout "bare" has only two buttons and no text for a sum. The window must do without it and
// still show the button to collect.
TEST_F(FeaturePopUps, ABonusWithoutANumberCanStillBeCollected) {
    auto& popup = show(make<BonusPopUp>("ui_pop_common", "bare"));
    auto* button = popup.collectButton();
    for (int i = 0; i < 200 && !button->visible(); ++i) engine.advance(0.1);
    ASSERT_TRUE(button->visible());
    button->dispatch(SceneEvent::TRIGGERED);
    EXPECT_EQ(completed, 1);
}

TEST_F(FeaturePopUps, APrizeWindowClosesByItself) {
    // 3e9 doesn't fit into a signed 32-bit integer, so the text also shows that the sum isn't cut
    // on its way.
    show(make<FeatureGameAutoClosePopUp>("prize", 7, 3e9));
    EXPECT_EQ(text("infoText"), "$3,000,000,000");
    EXPECT_TRUE(Qel::popupManager().current()->find<BaseAction>("rays")->isStarted()) << "a dull window";
    // Together with the 0.1 from show(), 2.7 seconds have passed. A step lasts 5 / 7 = 0.71
    // seconds, so 3.78 steps are over and 3.22 are left, shown as 3.
    engine.advance(2.6);
    EXPECT_EQ(text("closeTimeText"), "3") << "seven steps in five seconds";
    EXPECT_EQ(completed, 0);
    engine.advance(2.5);
    EXPECT_EQ(completed, 1);
}
