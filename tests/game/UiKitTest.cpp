/*
 * Checks parts of the user interface one at a time: the loading screen, objects built from layout
 * tables, messages, tooltips, layer order, filters, masks and slot symbols. Screens are opened by
 * name through the context manager, and popups are waited for by turning the engine, since they
 * appear and vanish some time after the call. Content tables have to be in place before the
 * objects that read them are created, and time passes as the tests advance the clock.
 */
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "kit/controls/ImageLoader.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/loading/ProgressBar.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "tests/support/Content.h"
#include "tests/support/GameFixture.h"
#include "views/scene/contexts/LoadingContext.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/display/DisplayObjectLayerManager.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/MaskSprite.h"
#include "views/scene/display/StartBonusButton.h"
#include "views/scene/display/ToolTip.h"
#include "views/scene/display/actions/MotionActions.h"
#include "views/scene/display/renderers/JackpotSymbolItemRenderer.h"
#include "views/scene/popups/MessagePopUp.h"

using namespace dunmire;

namespace {

struct UiKit : Game {
    void SetUp() override {
        Game::SetUp();
        // the loading mask reports its missing picture once, before the test begins
        engine.advance(0.2);
    }
    // A name is registered once and keeps its first screen. Reopening therefore needs the same
    // `screen`, otherwise the loop waits for one that was never opened. A failed assertion returns
    // from this helper but not from the test.
    void open(const char* name, Ref<Context> screen) {
        if (!Qel::contextManager().hasContext(name)) Qel::contextManager().addContext(name, screen);
        Qel::contextManager().open(name);
        for (int i = 0; i < 300 && !screen->isOpened(); ++i) engine.turn(0.001);
        ASSERT_TRUE(screen->isOpened());
    }
    /// Advances the clock until the popup is open, or until it is closed.
    bool stands(PopUpCommand& popup, bool wanted = true) {
        // Gives up after 300 steps of 10 ms, about 3 seconds. The state is looked at once more
        // after another 0.05 s, because it has to last.
        for (int i = 0; i < 300 && bool(popup.root()) != wanted; ++i) engine.turn(0.01);
        engine.advance(0.05);
        return bool(popup.root()) == wanted;
    }
    void close(const char* name) {
        Qel::contextManager().close(name);
        engine.advance(0.1);
    }
    void picture(const char* name) { Assets::push(name, Texture::create({1, 1, {0, 0, 0, 255}})); }
};

}

// --- the loading screen

TEST_F(UiKit, TheLoadingScreenContinuesWithTheNextHint) {
    useContent("preload", {"ui_load"});
    // Text 1000 is the frame and 1001 to 1010 are the ten hints, each just its number, so that the
    // test can read from the label which one is shown.
    Value texts = Value::object({{"1000", Value::object({{"text", "Hint "}})}});
    for (int i = 1; i <= 10; ++i)
        texts.set(std::to_string(1000 + i), Value::object({{"text", std::to_string(i)}}));
    ORVO::resourceManager().setData("string", texts);
    auto screen = make<LoadingContext>();
    auto hint = [&] {
        const std::string& text = screen->root()->child<TextField>("hintText")->text();
        return std::stoi(text.substr(text.find("Hint ") + 5));
    };
    open("loading", screen);
    EXPECT_EQ(hint(), 1);
    engine.advance(4.9);
    EXPECT_EQ(hint(), 1);
    // At 5.1 s the 5 seconds of a hint have passed. The touch below comes at 9.1 s, before the
    // next change is due, and starts the 5 seconds again: at 13.6 s the hint is still the third.
    engine.advance(0.2);
    EXPECT_EQ(hint(), 2);
    engine.advance(4);
    engine.stage().touch({.phase = TouchEvent::Phase::began, .global = {5, 5}});
    EXPECT_EQ(hint(), 3) << "a touch anywhere";
    engine.advance(4.5);
    EXPECT_EQ(hint(), 3) << "and its time begins anew";
    close("loading");
    // Time spent closed brings no hint forward. Opening moves on by one, to 4, and the seven
    // changes after that give 5, 6, 7, 8, 9, 10 and then 1.
    engine.advance(20);
    open("loading", screen);
    EXPECT_EQ(hint(), 4);
    engine.advance(7 * 5 + 0.1);
    EXPECT_EQ(hint(), 1) << "after the tenth";
}

TEST_F(UiKit, TheLoadingScreenShowsItsProgress) {
    useContent("preload", {"ui_load"});
    auto screen = make<LoadingContext>();
    screen->setBackground("a.jpg");
    // Closing a screen that is not open yet must not disturb the later opening. The background is
    // also named before its picture exists.
    screen->closeLoadingContext();
    picture("a.jpg");
    picture("b.jpg");
    open("loading", screen);
    engine.advance(0.05);
    auto* view = dynamic_cast<kit::ImageLoader*>(screen->root()->child<Sprite>("background")->child(size_t(0)));
    EXPECT_EQ(view->texture(), Assets::getTexture("a.jpg").get());
    screen->setBackground("b.jpg");
    screen->setBackground("a.jpg");
    screen->setBackground("b.jpg");
    engine.advance(0.05);
    EXPECT_EQ(view->texture(), Assets::getTexture("b.jpg").get()) << "the last one asked for";

    auto& logo = *screen->root()->child<Sprite>("logo");
    for (auto [value, text] : {std::pair{0.3, "30%"}, {0.999, "99%"}, {1.0, "100%"}}) {
        screen->setProgressValue(value);
        EXPECT_EQ(logo.child<TextField>("textField")->text(), text);
        EXPECT_EQ(logo.child<ProgressBar>("bar")->value(), value);
    }

    auto shown = [&] {
        std::string frames;
        for (int i = 0; DisplayObject* frame = logo.child(fmt::format("bug_{}", i)); ++i) {
            if (frame->visible()) frames += std::to_string(i);
        }
        return frames.empty() ? "-" : frames;
    };
    std::string seen;
    close("loading");
    open("loading", screen);
    // The quarter second puts the samples into the middle of the half-second steps. One round has
    // seven steps, an empty one and then pictures 0 to 5, so nine samples reach into the second
    // round.
    engine.advance(0.25);
    for (int i = 0; i < 9; ++i) {
        seen += shown();
        engine.advance(0.5);
    }
    EXPECT_EQ(seen, "-012345-0");
    screen->closeLoadingContext();
    engine.advance(0.4);
    EXPECT_EQ(logo.alpha(), 0);
    EXPECT_EQ(screen->root()->alpha(), 1);
}

// --- layouts of the game

TEST_F(UiKit, OnlyDirectChildrenOfASceneryMove) {
    picture("dot");
    // The same clip stands once directly in the scene and once inside a box. Only the direct one
    // is expected in the scheduler, and closing the scene takes it out again.
    put("ui", R"({"scenery": {"_child": [
        {"name": "clip", "_class": "scene.display.Clip", "_textures": ["dot", "dot"]},
        {"name": "box", "_child": [{"name": "clip", "_class": "scene.display.Clip", "_textures": ["dot", "dot"]}]},
        {"name": "wheel", "_class": "views.scene.display.actions.RotationAction", "_texture": "dot", "_time": 1}
    ]}})");
    auto screen = make<ScenesContext>("ui", "scenery");
    open("scenery", screen);
    auto* clip = screen->root()->child<Clip>("clip");
    auto* nested = screen->root()->child<Sprite>("box")->child<Clip>("clip");
    auto* wheel = screen->root()->child<RotationAction>("wheel");
    EXPECT_TRUE(engine.scheduler().has(clip));
    EXPECT_FALSE(engine.scheduler().has(nested));
    engine.advance(0.5);
    EXPECT_NEAR(wheel->rotation(), 0.785, 0.05);
    EXPECT_TRUE(wheel->image());
    close("scenery");
    EXPECT_FALSE(engine.scheduler().has(clip));
    EXPECT_FALSE(wheel->image());
    open("scenery", screen);
    EXPECT_TRUE(engine.scheduler().has(clip));
    EXPECT_TRUE(wheel->image());
}

TEST_F(UiKit, LayoutsCreateIconsAndParticles) {
    picture("a");
    picture("c");
    std::string config;
    auto icons = std::make_shared<Value>();
    Qel::uiManager()->addUICreatedHandler("scene.display.Quad", [&](const Value& setting) {
        config = setting["config"].text();
        *icons = setting["_icons"];
        return make<Quad>(1, 1);
    });
    put("both", R"({"xml": "X", "pex": "P"})");
    put("pex", R"({"pex": "P"})");
    put("none", R"({"other": "O"})");
    // `config` names a table: its xml entry is used first, then pex, and without either, or
    // without the table, the name itself is passed on.
    for (auto [table, expected] :
         {std::pair{"both", "X"}, {"pex", "P"}, {"none", "none"}, {"missing", "missing"}}) {
        Qel::uiManager()->createInstanceBySetting(Value::object(
            {{"_class", "scene.display.Quad"}, {"config", table}, {"_icons", Value::list({"a", "b", "c"})}}));
        EXPECT_EQ(config, expected);
    }
    // No picture b was put in. Its place stays empty instead of being closed up, so the other
    // icons keep their index.
    ASSERT_EQ(icons->size(), 3u);
    EXPECT_TRUE(icons->at(0).isHandle() && icons->at(1).isNone() && icons->at(2).isHandle());

    auto quad = Qel::uiManager()->createInstanceBySetting(*parseJson(
        R"({"_class": "views.scene.display.ColorQuad", "_width": 20, "_height": 10, "_color": 255})"));
    engine.stage().add(quad);
    EXPECT_EQ(quad->width(), 20);
    EXPECT_EQ(static_cast<Sprite&>(*quad).child(size_t(0))->type().name(), "scene.display.Quad");
}

// --- messages

TEST_F(UiKit, AMessageReactsToTheFirstPressOnly) {
    useContent("main", {"ui_common", "ui_pop_common"});
    useContent("preload", {"string"});
    struct Case {
        const char* buttons;
        bool isOK;
    };
    // The letters are pressed one after another within the same moment, o for OK and c for close.
    // The first decides: "co" counts as not OK, and "oo" completes once.
    for (auto [buttons, isOK] : {Case{"o", true}, {"c", false}, {"oc", true}, {"co", false}, {"oo", true}}) {
        int completed = 0;
        bool told = false;
        auto picture = make<Quad>(10, 10);
        Ref<MessagePopUp> message = Qel::showMessage("text", picture);
        message->setOnComplete([&, popup = message.get()] {
            ++completed;
            told = popup->isOK();
            EXPECT_TRUE(popup->okButton()) << "callers let coins rise from it";
        });
        ASSERT_TRUE(stands(*message));
        EXPECT_EQ(message->root()->child(message->root()->childCount() - 1), picture.get());
        EXPECT_EQ(message->okButton()->label(), "OK");
        for (const char* button = buttons; *button; ++button)
            (*button == 'o' ? message->okButton() : static_cast<kit::Button*>(message->closeButton()))
                ->trigger();
        EXPECT_EQ(completed, 0) << "not within the press";
        EXPECT_TRUE(stands(*message, false));
        EXPECT_EQ(completed, 1) << buttons;
        EXPECT_EQ(told, isOK) << buttons;
        EXPECT_TRUE(picture->disposed());
        EXPECT_FALSE(Qel::systemPopupManager().current());
    }
}

TEST_F(UiKit, LongMessagesHaveALargerLayout) {
    useContent("main", {"ui_common", "ui_pop_common"});
    useContent("preload", {"string"});
    const std::string hundred(100, 'x');
    // A hundred characters still fit the small layout, and the 101st calls for the large one. The
    // third argument asks for the large one even for a single letter.
    EXPECT_EQ(Qel::showMessage(hundred)->name(), "msg_pop_ui1");
    EXPECT_EQ(Qel::showMessage(hundred + "x")->name(), "msg_pop_ui2");
    EXPECT_EQ(Qel::showMessage("x", {}, true)->name(), "msg_pop_ui2");
    EXPECT_EQ(Qel::showImageMessage("x", {})->name(), "msg_pop_ui3");
    Qel::systemPopupManager().dispose();

    Qel::showRefreshMessage("gone");
    engine.advance(0.1);
    auto* fatal = dynamic_cast<RefreshMessagePopUp*>(Qel::systemPopupManager().current());
    ASSERT_TRUE(fatal);
    EXPECT_EQ(fatal->okButton()->label(), "Exit");
    // On a question test() closes the popup without an answer. Here the popup must stay, so that
    // the button can still be pressed afterwards.
    fatal->test({});
    engine.advance(5);
    EXPECT_FALSE(platform.device->exiting()) << "nobody but the player answers it";
    fatal->okButton()->trigger();
    engine.advance(0.1);
    EXPECT_TRUE(platform.device->exiting());
}

TEST_F(UiKit, AQuestionCallsTheChosenCallback) {
    useContent("main", {"ui_common", "ui_pop_common"});
    for (const char* press : {"yes", "no", ""}) {
        std::string called;
        auto question = Qel::showQuestionMessage("leave?", [&] { called += "yes"; }, [&] { called += "no"; });
        ASSERT_TRUE(stands(*question));
        if (press == std::string("yes")) question->yesButton()->trigger();
        if (press == std::string("no")) static_cast<kit::Button*>(question->noButton())->trigger();
        if (!*press) question->test();
        EXPECT_TRUE(stands(*question, false));
        EXPECT_EQ(called, press);
        EXPECT_FALSE(Qel::systemPopupManager().current());
    }
}

// --- tooltips

TEST_F(UiKit, TooltipsStayOnTheScreen) {
    struct Case {
        float anchor;
        int letters;
        float x;
    };
    // Each letter is 15 wide, so twelve make 180, and 780 is the last x at which the right edge
    // stays within 960. Hence 900 and 781 are pulled back to 780, and -5 is moved to 0.
    for (auto [anchor, letters, x] : {Case{900, 12, 780}, {-5, 12, 0}, {100, 12, 100}, {781, 12, 780}}) {
        ToolTip tip(std::string(size_t(letters), 'x'), {anchor, 30});
        EXPECT_EQ(tip.child(size_t(0))->x(), x);
        EXPECT_EQ(tip.child(size_t(0))->y(), 30);
        EXPECT_EQ(tip.width(), float(letters) * 15);
    }

    auto& target = Qel::uiManager()->topLayer().add<Quad>(50, 20);
    struct Place {
        float top;
        Point box;
    };
    // The target is 50 by 20 at x = 200. With its top at 100 the tip starts at its middle, 225,
    // and at its lower edge, 120. At 101 the tip goes above: it is 60 wide and centred, 225 - 30 =
    // 195, and its y is 101 - 40 = 61.
    for (auto [top, box] : {Place{100, {225, 120}}, {101, {195, 61}}}) {
        target.setPosition(200, top);
        Qel::showToolTip("hint", &target);
        Qel::slotToolTipOpen("another", 0, 0);
        ASSERT_TRUE(app.toolTip);
        EXPECT_EQ(app.toolTip->position().x, box.x);
        EXPECT_EQ(app.toolTip->position().y, box.y) << "above what lies below the upper bar";
        Qel::closeToolTip();
        EXPECT_FALSE(app.toolTip);
    }
}

TEST_F(UiKit, TheLevelPanelShowsTheNextUnlock) {
    useContent("preload", {"string"});
    put("level", R"({"0": {"level": 0, "exp": 0, "reward": 5000}, "1": {"level": 1, "exp": 12345}})");
    ToolTip tip("level", {0, 0});
    std::string texts;
    // The casts are not checked: the second child of the panel must be a container that holds
    // nothing but text fields.
    for (const auto& child :
         static_cast<Sprite&>(*static_cast<Sprite&>(*tip.child(size_t(0))).child(1)).children())
        texts += static_cast<TextField&>(*child).text();
    EXPECT_NE(texts.find("$5,000"), texts.npos) << texts;
    // The experience is shown divided by 100 and cut, 12345 as 123, and the text carries markup
    // around the number.
    EXPECT_NE(texts.find(">123<"), texts.npos) << texts;
}

// --- other

TEST_F(UiKit, ChildrenAreSortedByTheirLayer) {
    Sprite& container = engine.stage().add<Sprite>();
    DisplayObjectLayerManager layers(container, "y");
    auto item = [](float y) {
        auto quad = make<Quad>(1, 1);
        quad->setY(y);
        return quad;
    };
    auto order = [&] {
        std::string text;
        for (const auto& child : container.children()) text += fmt::format("{} ", child->y());
        return text;
    };
    // This one is added past the manager. It takes part in the order, yet removeChildren() leaves
    // it, as it was never registered there.
    container.add(item(5));
    auto one = item(1), two = item(2);
    for (const auto& each : {one, two, item(1), item(9)}) layers.add(each);
    EXPECT_EQ(order(), "9 5 2 1 1 ");
    // A changed y has no effect by itself, nor has adding the object a second time; the order is
    // renewed by resetLayer().
    one->setY(7);
    layers.add(one);
    EXPECT_EQ(order(), "9 5 2 7 1 ") << "it is there already, and nothing is sorted";
    layers.resetLayer();
    EXPECT_EQ(order(), "9 7 5 2 1 ");
    layers.remove(two.get(), true);
    EXPECT_TRUE(two->disposed());
    layers.removeChildren();
    EXPECT_EQ(order(), "5 ");
}

TEST_F(UiKit, FiltersAreNotDrawnAgainWithoutAChange) {
    auto& quad = engine.stage().add<Quad>(1, 1);
    auto first = make<BlurFilter>();
    DisplayObjectUtil::setFilter(&quad, first);
    engine.stop();
    // While the engine is stopped a call without a filter changes nothing. After the start the
    // same call removes it.
    DisplayObjectUtil::setFilter(&quad);
    EXPECT_EQ(quad.filter(), first.get());
    engine.start();
    DisplayObjectUtil::setFilter(&quad);
    EXPECT_FALSE(quad.filter());
    DisplayObjectUtil::setFilter(nullptr);
}

TEST_F(UiKit, MaskedContentShowsInItsAreas) {
    auto sprite = make<MaskSprite>(make<Quad>(100, 100));
    auto covers = [&](float x) { return sprite->hitTest({x, 10}) != nullptr; };
    sprite->start();
    EXPECT_TRUE(covers(50));
    // The areas add up: after both calls 0 to 20 and 80 to 100 can be hit, and 50 is in neither.
    for (float x : {0.f, 80.f}) {
        auto area = make<Quad>(20, 100);
        area->setX(x);
        sprite->setDisplayArea(area);
    }
    EXPECT_TRUE(covers(10) && covers(90));
    EXPECT_FALSE(covers(50));
    sprite->dispose();
}

TEST_F(UiKit, AStartButtonReactsOnce) {
    auto start = make<StartBonusButton>();
    start->setDownPoint(8);
    auto& button = start->add<Quad>(60, 60);
    button.setName("button");
    button.setY(100);
    engine.stage().add(start);
    // The first tap sinks the button by the 8 of setDownPoint(), to 108, and it is back at 100
    // after 0.45 s. The second tap is ignored, so y stays at 100.
    for (float sunk : {108.f, 100.f}) {
        engine.stage().tap(button);
        engine.advance(0.15);
        EXPECT_EQ(button.y(), sunk);
        engine.advance(0.3);
        EXPECT_EQ(button.y(), 100);
    }
}

TEST_F(UiKit, JackpotSymbolsShowTheirPrize) {
    put("ui", R"({"jpText2": {"_class": "scene.text.TextField", "width": 90, "height": 30},
                  "jpCountText2": {"_class": "scene.text.TextField", "width": 90, "height": 30}})");
    struct Case {
        const char* item;
        const char* texts;
        bool shadow;
    };
    // Texts need a visible symbol and a prize above zero. The shadow depends on visibility: the
    // second case has it, while the third has neither a prize nor a shadow.
    for (auto [item, texts, shadow] :
         {Case{R"({"jp": 2500, "count": 3, "visible": true})", "$2,500 x3 ", false},
          {R"({"jp": 2500, "count": 0, "visible": false})", "", true},
          {R"({"jp": 0, "count": 3, "visible": true})", "", false}}) {
        auto symbol = make<JackpotSymbolItemRenderer>();
        symbol->setIndex(7);
        symbol->setData(*parseJson(item));
        symbol->validate();
        std::string found;
        for (const auto& child : symbol->children()) {
            if (auto* text = dynamic_cast<TextField*>(child.get())) found += text->text() + " ";
        }
        EXPECT_EQ(found, texts);
        EXPECT_EQ(bool(symbol->filter()), shadow);
    }
}
