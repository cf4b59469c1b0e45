/*
 * Checks controls on a stage: when they draw, how they size pictures and children, how screens
 * change, and how they are made from layout settings. Changes are collected and applied on the
 * next frame, or earlier when a size is read or validate() is called, so the tests let frames pass
 * between a change and its check. Pictures come from a source that the test answers itself, which
 * lets answers arrive late, in the wrong order or empty.
 */
#include "kit/controls/ImageLoader.h"
#include "kit/controls/Label.h"
#include "kit/controls/LayoutGroup.h"
#include "kit/controls/List.h"
#include "kit/controls/ScreenNavigator.h"
#include "kit/register.h"
#include "scene/Sprite3D.h"
#include "tests/kit/Touching.h"

using namespace dunmire;
using namespace dunmire::kit;

namespace {

// Opaque white, with four bytes for each pixel.
Ref<Texture> texture(int width, int height) {
    return Texture::create({width, height, std::vector<uint8_t>(size_t(width * height * 4), 255)});
}

/// A picture source whose pictures arrive when the test calls back.
struct Pictures : PictureSource {
    // Counts itself for as long as it exists, which shows whether a loader has let go of its
    // request. It refers to the counter of the source, so it must not outlive that.
    struct Job : Object {
        int& running;
        explicit Job(int& running) : running(running) { ++running; }
        ~Job() override { --running; }
    };
    // Pictures that are answered within load(), before the caller has received the returned
    // object.
    std::map<std::string, Ref<Texture>> known;
    // Callbacks stay here after their request was dropped, so a test can still deliver an outdated
    // answer.
    std::map<std::string, std::function<void(Ref<Texture>)>> waiting;
    int held = 0;

    Ref<Object> load(const std::string& address, std::function<void(Ref<Texture>)> onDone) override {
        if (known.contains(address))
            onDone(known[address]);
        else
            waiting[address] = std::move(onDone);
        return make<Job>(held);
    }
    // The source registers itself for all loaders and must unregister when the test ends, or later
    // loaders would use a destroyed object.
    Pictures() { ImageLoader::setPictureSource(this); }
    ~Pictures() override { ImageLoader::setPictureSource(nullptr); }
};

}

class Controls : public Touching {};

TEST_F(Controls, DrawOnceAFrame) {
    struct Counting : Control {
        int draws = 0;
        void draw() override {
            ++draws;
            resized(10, 10);
        }
        using Control::changed;
    };
    auto& control = stage.add<Counting>();
    note(control, {ControlEvent::CREATION_COMPLETE});
    // Reading the size draws the control at once, which is the first of the two draws counted
    // below. The five new widths share the second one, and the remaining frames draw nothing.
    EXPECT_EQ(control.width(), 10);
    EXPECT_TRUE(log.empty()) << "reading the size must not dispatch events";
    for (int i = 0; i < 5; ++i) control.setWidth(float(20 + i));
    frames(3);
    EXPECT_EQ(control.draws, 2);
    EXPECT_EQ(noted("creationComplete"), 1);
}

TEST_F(Controls, ImagesKeepTheirProportionsWhenLoaded) {
    Pictures pictures;
    pictures.known["cached"] = texture(40, 20);
    auto& image = stage.add<ImageLoader>();
    note(image, {SceneEvent::COMPLETE, "error"});

    image.setSource("cached");
    EXPECT_TRUE(log.empty()) << "\"complete\" must not be dispatched within setSource()";
    EXPECT_EQ(image.width(), 40);
    frames();
    EXPECT_EQ(noted("complete"), 1);
    image.setWidth(80);
    EXPECT_EQ(image.height(), 40) << "the picture must keep its proportions";
    // The picture stays 80 by 40 inside a square of 80 and is centered, which leaves (80 - 40) / 2
    // = 20 above it.
    image.setHeight(80);
    frames();
    Rect picture = image.child(size_t(0))->bounds(&image);
    EXPECT_EQ(picture, (Rect{0, 20, 80, 40}));

    // the answer to an earlier request is ignored
    image.setSource("first");
    EXPECT_FALSE(image.texture()) << "the earlier picture must be gone";
    image.setSource("second");
    pictures.waiting["first"](texture(1, 1));
    EXPECT_FALSE(image.texture());
    pictures.waiting["second"](texture(2, 2));
    EXPECT_TRUE(image.texture());
    EXPECT_EQ(noted("complete"), 2);
    // Only the request for "second" is still held; those for "cached" and "first" were released
    // when the source changed.
    EXPECT_EQ(pictures.held, 1);

    image.setSource("missing");
    // An empty reference is how the source reports a failure.
    pictures.waiting["missing"]({});
    EXPECT_EQ(noted("error"), 1);
    image.setSource("late");
    // Disposing must release the request, and the answer that comes afterwards must be ignored.
    image.dispose();
    pictures.waiting["late"](texture(2, 2));
    EXPECT_EQ(pictures.held, 0);
}

TEST_F(Controls, LayoutGroupsArrangeChildrenAgainAfterChanges) {
    auto& group = stage.add<LayoutGroup>();
    group.setLayout(make<HorizontalLayout>());
    auto& first = group.add<Quad>(10, 10);
    auto& second = group.add<Quad>(10, 10);
    frames();
    EXPECT_EQ(second.x(), 10);
    // The group has to notice a child's new size by itself; nothing tells it to arrange again.
    first.resize(30, 10);
    frames();
    EXPECT_EQ(second.x(), 30);
    first.removeFromParent();
    frames();
    EXPECT_EQ(second.x(), 0);
    EXPECT_EQ(group.width(), 10);
}

TEST_F(Controls, NavigatorShowsOneScreenAfterATransition) {
    for (const Transition& transition : {Transition{}, Transition::fadeIn(0.5), Transition::cubeLeft(0.5)}) {
        auto navigator = make<ScreenNavigator>();
        stage.add(navigator);
        for (const char* name : {"main", "replacement"}) {
            // Each screen is a button as large as the navigator's area, so a tap shows which
            // screen really receives touches.
            auto screen = make<Button>();
            screen->setSkin(Face::up, make<Quad>(960, 640));
            note(*screen, {SceneEvent::TRIGGERED}, std::string(name) + " ");
            navigator->addScreen(name, screen);
        }
        note(*navigator, {ControlEvent::TRANSITION_COMPLETE});
        log.clear();
        navigator->setRootScreen("replacement");
        // Pushed before the root screen was ever drawn. No event may come within the call, even
        // without a transition.
        navigator->push("main", transition);
        EXPECT_TRUE(log.empty());
        frames(10);
        // A transition of half a second is still running after 10 frames, while the empty one,
        // which converts to false, is complete. After 40 frames all of them must be.
        EXPECT_EQ(noted("transitionComplete"), transition ? 0 : 1);
        frames(30);
        EXPECT_EQ(noted("transitionComplete"), 1);
        EXPECT_FALSE(navigator->screen("replacement")->stage());
        // No offset or turn may remain from the movement, or touches would miss the screen.
        EXPECT_EQ(navigator->screen("main")->localToGlobal({5, 5}), (Point{5, 5}));
        EXPECT_FALSE(Sprite3D::anyTurned());
        tap({100, 100});
        EXPECT_EQ(noted("main triggered"), 1);

        navigator->push("replacement", transition);
        // The log still holds the completion of the first push, so at most 1 means that a disposed
        // navigator reports no second one.
        navigator->dispose(); // in the middle of the transition
        frames(40);
        EXPECT_LE(noted("transitionComplete"), 1);
    }
}

TEST_F(Controls, AreCreatedFromLayoutSettings) {
    ClassRegistry registry;
    registerKitClasses(registry);
    struct Case {
        const char* name;
        Value arguments;
        std::vector<Value::Entry> properties;
    } cases[] = {
        {"kit.controls.Button",
         {},
         {{"label", "Spin"}, {"isEnabled", false}, {"useHandCursor", true}, {"width", 80}, {"height", 30}}},
        {"kit.controls.Label", {}, {{"text", "Win"}}},
        {"kit.controls.ImageLoader", {}, {{"source", "image/a.png"}, {"color", 0xFF0000}}},
        {"kit.controls.List", {}, {{"selectedIndex", -1}, {"paddingLeft", 4}, {"snapToPages", true}}},
        {"kit.layout.TiledRowsLayout", {}, {{"gap", 6}, {"useVirtualLayout", false}, {"paging", "horizontal"}}},
        {"kit.data.ListCollection", Value::list({Value::list({1, 2})}), {}},
    };
    for (const auto& c : cases) {
        Ref<Object> object = registry.create(c.name, c.arguments);
        ASSERT_TRUE(object) << c.name;
        EXPECT_EQ(object->type().name(), c.name);
        // Each value must be accepted under its name and read back unchanged.
        for (const auto& [name, value] : c.properties) {
            EXPECT_TRUE(setProperty(*object, name, value)) << name;
            EXPECT_EQ(getProperty(*object, name), value) << c.name << '.' << name;
        }
    }
    auto button = make<Button>();
    Ref<Object> scaled = registry.create("kit.textures.Scale9Textures",
                                         Value::list({texture(30, 30), Value::list({0.25, 0.25, 0.5, 0.5})}));
    setProperty(*button, "upSkin", scaled);
    button->setWidth(90);
    // The button is on no stage, so no frame would draw it; validate() applies the new skin and
    // width now.
    button->validate();
    EXPECT_EQ(button->skin(Face::up)->scaleX(), 1) << "setting the size must not change the scale";
    EXPECT_EQ(button->skin(Face::up)->width(), 90);
    EXPECT_EQ(button->height(), 30);

    auto list = make<List>();
    // A plain list is given here, and the property has to accept it as the list's data.
    setProperty(*list, "dataProvider", Value::list({"a", "b"}));
    setProperty(*list, "itemRendererType",
                make<ItemRendererType>([]() -> Ref<Object> { return make<DefaultListItemRenderer>(); }));
    // Creates the renderers without a stage; the one at index 1 must then show the second entry.
    list->validate();
    EXPECT_EQ(list->renderer(1)->label(), "b");
}
