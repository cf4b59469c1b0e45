/*
 * Drives buttons and radio groups with simulated touches and checks the events they dispatch and
 * the skin they show. The fixture puts one button on the stage and records its events in a log; a
 * test sends touches, lets frames pass so that the button is drawn again, and then reads both.
 * Most touches are aimed at a button of 80 by 40 at (100, 100), so (110, 110) is on it and (10,
 * 10) is not.
 */
#include "kit/controls/ToggleButton.h"
#include "kit/core/ToggleGroup.h"
#include "scene/Shapes.h"
#include "tests/kit/Touching.h"

using namespace dunmire;
using namespace dunmire::kit;

class Buttons : public Touching {
protected:
    Button& button = stage.add<Button>();

    // Each skin has the number of its state as its color, which lets shown() read the state back
    // from the skin in use. The last call draws the button before the first touch arrives.
    Buttons() {
        button.setPosition(100, 100);
        for (Face face : {Face::up, Face::hover, Face::down, Face::disabled})
            button.setSkin(face, make<Quad>(80, 40, Color(face)));
        note(button, {SceneEvent::TRIGGERED});
        frames();
    }
    /// The state whose skin is visible.
    Face shown() const {
        auto* quad = dynamic_cast<Quad*>(button.child(size_t(0)));
        return quad ? Face(quad->color()) : Face::normal;
    }
};

TEST_F(Buttons, ArePressedWhenAFingerIsLiftedOnThem) {
    Point on{110, 110}, off{10, 10};
    struct Case {
        std::vector<std::pair<Phase, Point>> touches;
        Face face; ///< the state one frame later
        int triggered;
    } cases[] = {
        {{{Phase::hover, on}}, Face::hover, 0},
        {{{Phase::hover, off}}, Face::up, 0},
        {{{Phase::began, on}}, Face::down, 0},
        {{{Phase::moved, off}}, Face::up, 0},
        {{{Phase::moved, on}}, Face::down, 0},
        {{{Phase::ended, on}}, Face::up, 1},
        {{{Phase::began, on}, {Phase::moved, off}, {Phase::ended, off}}, Face::up, 0},
        {{{Phase::began, off}, {Phase::moved, on}, {Phase::ended, on}}, Face::up, 0},
        {{{Phase::began, on}, {Phase::ended, on}, {Phase::began, on}, {Phase::ended, on}}, Face::up, 2},
    };
    // The cases share one button and build on each other, so their order matters: the touch that
    // begins in the third case is moved off and on again and triggers only when it ends in the
    // sixth. A touch that began elsewhere never triggers, and two taps within one frame count
    // twice.
    for (size_t i = 0; i < std::size(cases); ++i) {
        log.clear();
        for (auto [phase, at] : cases[i].touches) touch(phase, at);
        frames();
        EXPECT_EQ(shown(), cases[i].face) << i;
        EXPECT_EQ(noted("triggered"), cases[i].triggered) << i;
    }
}

TEST_F(Buttons, IgnoreSecondAndCancelledTouches) {
    // a second finger, a touch that the system cancels, and a button that is disabled or removed during a touch
    touch(Phase::began, {110, 110}, 1);
    // The second finger comes and goes while the first still holds the button, and neither its
    // start nor its end may trigger.
    touch(Phase::began, {120, 110}, 2);
    touch(Phase::ended, {120, 110}, 2);
    EXPECT_TRUE(log.empty());
    stage.cancelTouch(1);
    frames();
    EXPECT_TRUE(log.empty());
    EXPECT_EQ(shown(), Face::up);

    touch(Phase::began, {110, 110});
    // Disabling drops the touch in progress, so lifting the finger does nothing, and neither does
    // a whole new tap.
    button.setEnabled(false);
    touch(Phase::ended, {110, 110});
    tap({110, 110});
    EXPECT_TRUE(log.empty());
    EXPECT_EQ(shown(), Face::disabled);

    button.setEnabled(true);
    touch(Phase::began, {110, 110});
    // The reference keeps the button alive while it has no parent, so that it can be added again.
    // The interrupted touch must not leave it stuck: the next tap triggers exactly once.
    Ref<DisplayObject> kept = button.removeFromParent();
    touch(Phase::ended, {110, 110});
    EXPECT_TRUE(log.empty());
    stage.add(kept);
    tap({110, 110});
    EXPECT_EQ(noted("triggered"), 1);
}

TEST_F(Buttons, IgnoreTouchesOnButtonsInsideThem) {
    Button& inner = button.add<Button>();
    inner.setSkin(Face::up, make<Quad>(20, 20));
    note(inner, {SceneEvent::TRIGGERED}, "inner ");
    frames();
    // The inner button covers 100 to 120 in both directions, so this point lies on both buttons
    // and only the inner one may react. The later point (150, 130) lies on the outer one alone.
    tap({110, 110});
    EXPECT_EQ(log, std::vector<std::string>{"inner triggered"});
    tap({150, 130});
    EXPECT_EQ(noted("triggered"), 1);

    // a listener may dispose the button and the container around it
    inner.listen(SceneEvent::TRIGGERED, [&](Event&) { button.dispose(); });
    tap({110, 110});
    EXPECT_EQ(noted("inner triggered"), 2);
    EXPECT_EQ(stage.childCount(), 0u);
}

TEST_F(Buttons, StretchTheirSkinAndKeepTheirPivotWhenResized) {
    EXPECT_EQ(button.width(), 80);
    // The pivot is centered at 40 of 80 and has to move to 100 when the width becomes 200.
    button.alignPivot();
    button.setWidth(200);
    EXPECT_EQ(button.width(), 200);
    EXPECT_EQ(button.height(), 40);
    EXPECT_EQ(button.child(size_t(0))->width(), 200) << "the skin is stretched to the button's size";
    EXPECT_EQ(button.pivotX(), 100) << "the pivot stays in the middle";
    // The scale multiplies the width that was set: 200 becomes 400.
    button.setScaleX(2);
    EXPECT_EQ(button.width(), 400);
    button.setPivotX(0);
    button.setWidth(100);
    frames();
    EXPECT_EQ(button.pivotX(), 0) << "a pivot that was set later is kept";
}

TEST_F(Buttons, InAGroupOnlyOneIsSelected) {
    auto group = make<ToggleGroup>();
    note(*group, {SceneEvent::CHANGE}, "group ");
    std::vector<Ref<Radio>> radios;
    for (int i = 0; i < 3; ++i) {
        radios.push_back(make<Radio>());
        group->add(radios.back().get());
    }
    EXPECT_EQ(group->selectedIndex(), 0);
    // The first radio added is selected by the group itself, and events from that must not be
    // counted below.
    log.clear();
    radios[2]->trigger();
    radios[2]->trigger();
    EXPECT_EQ(group->selectedIndex(), 2);
    EXPECT_FALSE(radios[0]->isSelected());
    radios[2]->setSelected(false);
    EXPECT_TRUE(radios[2]->isSelected()) << "the selected button can't be switched off";
    EXPECT_EQ(noted("group change"), 1);

    // Drops the test's reference to the selected radio before another one is selected.
    radios[2] = nullptr;
    group->setSelectedIndex(1);
    EXPECT_TRUE(radios[1]->isSelected());
    group->removeAll();
    // After removeAll() the radios are independent: triggering one no longer switches off another,
    // and the group reports -1.
    radios[0]->trigger();
    EXPECT_TRUE(radios[1]->isSelected());
    EXPECT_EQ(group->selectedIndex(), -1);
}
