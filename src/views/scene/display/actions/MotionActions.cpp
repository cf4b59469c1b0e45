/*
 * Moves, turns, scales and fades the action itself or the pictures in it, in scripts that loop
 * until the scope _motion ends them. A round awaits one tween after another; tweens that run
 * beside the awaited one are started through _motion, so they end with the script. start() is
 * overridden only where something must be in place before the script runs: a position, or a pair
 * of mirrored pictures.
 */
#include "views/scene/display/actions/MotionActions.h"

#include "Qel.h"
#include "base/Random.h"
#include "scene/Engine.h"
#include "scene/Shapes.h"

#include <numbers>

namespace dunmire {

using std::numbers::pi;

namespace {

// Cuts towards zero, so 5.7 becomes 5 and -2.7 becomes -2.
int whole(double number) { return int(number); }
// Used below as a number from 0 to 1, either to scale a range or to toss a coin against 0.5.
double chance() { return Qel::random().next(); }

}

// Each tween adds a quarter turn to the rotation reached so far, so a full turn takes four times
// `time`; isTurn reverses the direction.
Script RotationAction::move() {
    for (;;) co_await tween(this, {{"rotation", rotation() + (isTurn ? -pi : pi) / 2}}, {.seconds = time});
}

// The goals are absolute and do not build on the rotation at the start: an extent of 0.1 swings
// between 0.1 * pi and -0.1 * pi, 18 degrees to either side.
Script SwingAction::move() {
    for (double side = 1;; side = -side)
        co_await tween(this, {{"rotation", side * extent * pi}}, {.seconds = around(time, randomTime)});
}

void ShakeAction::start() {
    setPosition(float(baseX), float(baseY));
    LoopAction::start();
}

// Each goal is measured from the base and not from the present place, so the action cannot drift
// away. With baseX 100 and hRange 10, a draw of 0.57 gives 105; a positive range never leads below
// the base.
Script ShakeAction::move() {
    for (;;) {
        const double x = baseX + whole(chance() * hRange), y = baseY + whole(chance() * vRange);
        co_await tween(this, {{"x", x}, {"y", y}}, {.seconds = time});
    }
}

// Positive ranges lead to smaller x and y first: from x 50 with hRange 20 to 30, then back to 50.
// The return to `from` is what keeps the next round at the same place.
Script BounceAction::move() {
    for (;;) {
        const Point from{x(), y()};
        co_await tween(this, {{"x", from.x - float(hRange)}, {"y", from.y - float(vRange)}},
                       {.seconds = time, .ease = ease::inOut});
        co_await tween(this, {{"x", from.x}, {"y", from.y}}, {.seconds = time, .ease = ease::inOut});
    }
}

// Grows to one and a half times the size, then fades out and begins again at full size and
// opacity. With a time of 2 and a delay of 1, it grows from second 1 to 2.5 and fades until second
// 3. A time below 0.5 leaves no time to grow, but the fading still takes its half second.
Script MarchAction::move() {
    constexpr double fading = 0.5;
    for (;;) {
        setScale(1);
        setAlpha(1);
        const double delay = around(delayTime, delayTimeRange), growing = std::max(time - fading, 0.0);
        // Not awaited: the fading below is timed to begin when this tween ends, and the round ends
        // with the fading.
        _motion.tween(this, {{"scale", 1.5}}, {.seconds = growing, .delay = delay});
        co_await tween(this, {{"alpha", 0}}, {.seconds = fading, .delay = delay + growing});
    }
}

Script MobileAction::move() {
    // A base of 0 stands for the present position. Once it is filled in, the field keeps it, so a
    // later start() does not take the place where the motion stopped as its base.
    if (baseX == 0) baseX = int(x());
    if (baseY == 0) baseY = int(y());
    for (;;) {
        // One draw serves both axes. It brings the scale closer to 0 on either side, so a mirrored
        // picture stays mirrored: with a draw of 0.2, 1 becomes 0.8 and -1 becomes -0.8. A base
        // scale of 0 leaves the axis alone.
        const double smaller = chance() * rangeSize;
        if (baseScaleX != 0) setScaleX(float(baseScaleX > 0 ? baseScaleX - smaller : baseScaleX + smaller));
        if (baseScaleY != 0) setScaleY(float(baseScaleY > 0 ? baseScaleY - smaller : baseScaleY + smaller));
        setX(float(around(baseX, rangeX)));
        setY(float(around(baseY, rangeY)));
        const double toX = around(moveX, rangeX), toY = around(moveY, rangeY), delay = chance() * rangeDelay;
        // The action has already jumped to its new starting point and waits there during the
        // delay.
        co_await tween(this, {{"x", toX}, {"y", toY}}, {.seconds = time, .delay = delay});
    }
}

// Calls BaseAction::start() and not LoopAction::start(), because the script looks up both pictures
// and may run only when they exist. The picture that prepare() made is replaced, so its alignment,
// scale and pivot do not carry over. Removing both names first keeps a start() after stop() from
// adding a second pair.
void LoopMobileAction::start() {
    BaseAction::start();
    for (const char* name : {"image", "turnImage"}) {
        if (auto old = remove(child(name))) old->dispose();
    }
    addImage(texture, "image");
    DisplayObject& turned = addImage(texture, "turnImage");
    if (direction == "horizontal")
        turned.setScaleX(-1);
    else
        turned.setScaleY(-1);
    _motion.run(move());
}

// BaseAction::close() knows only "image", so the mirrored picture has to be removed here.
void LoopMobileAction::close() {
    LoopAction::close();
    if (auto turned = remove(child("turnImage"))) turned->dispose();
}

Script LoopMobileAction::move() {
    const bool sideways = direction == "horizontal";
    const char* axis = sideways ? "x" : "y";
    Ref<DisplayObject> picture(image()), turned(child("turnImage"));
    const float length = sideways ? picture->width() : picture->height();
    // a mirrored picture lies before its own position, so both at 0 are as seamless as one length apart
    for (bool apart = true;; apart = !apart) {
        // With a length of 300, the first round has the picture from -300 to 0 and the mirrored
        // one from 0 to 300. After the action has moved by 300, the picture covers 0 to 300, which
        // is just where the second round puts it when the action jumps back to 0. The action's own
        // position on this axis is therefore overwritten.
        setProperty(*picture, axis, apart ? -length : 0);
        setProperty(*turned, axis, apart ? length : 0);
        setProperty(*this, axis, 0);
        co_await tween(this, {{axis, length}}, {.seconds = time});
    }
}

// fly() only starts its tweens and returns. The awaited tween lasts the same 4 seconds and moves
// nothing itself: its callback leaves the trail while the ghost flies. A pause of up to 3 seconds
// follows. Without a picture the script ends at once.
Script GhostAction::move() {
    Ref<DisplayObject> picture(image());
    while (picture) {
        fly(*picture);
        co_await tween(0, 1, [this, &picture](double) { leaveTrail(*picture); }, {.seconds = 4});
        co_await seconds(chance() * 3);
    }
}

// Crosses sideways or up and down with equal chance, and starts both axes together for 4 seconds.
// Keep that duration equal to the one in move(), or the trail ends before or after the flight.
void GhostAction::fly(DisplayObject& ghost) {
    const Timing across{.seconds = 4, .ease = ease::outIn}, swaying{.seconds = 4, .ease = ease::outInBack};
    if (chance() > 0.5) {
        const bool right = chance() > 0.5;
        ghost.setX(right ? -300 : 1200);
        ghost.setScaleX(right ? 1 : -1);
        _motion.tween(&ghost, {{"x", right ? 960.0 : 0.0}}, across);
        // A draw of 0.5 gives a height of 250; the range from -100 to 600 lets the ghost begin
        // above the top edge.
        ghost.setY(float(whole(chance() * 700 - 100)));
        _motion.tween(&ghost, {{"y", double(whole(chance() * 400))}}, swaying);
    } else {
        const bool down = chance() > 0.5;
        ghost.setY(down ? -400 : 640);
        _motion.tween(&ghost, {{"y", down ? 640.0 : -400.0}}, swaying);
        const int from = whole(chance() * 960), to = whole(chance() * 960);
        ghost.setX(float(from));
        // The ghost is mirrored when it flies to the left, for example from 500 to 200, as in the
        // sideways flight.
        ghost.setScaleX(from > to ? -1 : 1);
        _motion.tween(&ghost, {{"x", double(to)}}, swaying);
    }
}

void GhostAction::leaveTrail(const DisplayObject& ghost) {
    auto& trail = add<Image>(texture);
    trail.setPosition(ghost.x(), ghost.y());
    trail.setScaleX(ghost.scaleX());
    trail.setAlpha(0.5f);
    // the trail fades even if the ghost has stopped
    Engine::current().scheduler().tween(&trail, {{"alpha", 0}},
                                        {.seconds = 0.5, .onComplete = [&trail] { trail.dispose(); }});
}

// --- what layouts know of them

const Class& RotationAction::staticType() {
    static const Class type = Class("views.scene.display.actions.RotationAction", &BaseAction::staticType())
                                  .field<&RotationAction::isTurn>("_isTurn")
                                  .field<&RotationAction::time>("_time");
    return type;
}

const Class& SwingAction::staticType() {
    static const Class type = Class("views.scene.display.actions.SwingAction", &BaseAction::staticType())
                                  .field<&SwingAction::time>("_time")
                                  .field<&SwingAction::extent>("_extent")
                                  .field<&SwingAction::randomTime>("_randomTime");
    return type;
}

const Class& ShakeAction::staticType() {
    // "_x" and "_y" fill the base and not the position itself; start() copies them there.
    static const Class type = Class("views.scene.display.actions.ShakeAction", &BaseAction::staticType())
                                  .field<&ShakeAction::baseX>("_x")
                                  .field<&ShakeAction::baseY>("_y")
                                  .field<&ShakeAction::hRange>("_hRange")
                                  .field<&ShakeAction::vRange>("_vRange")
                                  .field<&ShakeAction::time>("_time");
    return type;
}

const Class& BounceAction::staticType() {
    static const Class type = Class("views.scene.display.actions.BounceAction", &BaseAction::staticType())
                                  .field<&BounceAction::hRange>("_hRange")
                                  .field<&BounceAction::vRange>("_vRange")
                                  .field<&BounceAction::time>("_time");
    return type;
}

const Class& MarchAction::staticType() {
    static const Class type = Class("views.scene.display.actions.MarchAction", &BaseAction::staticType())
                                  .field<&MarchAction::time>("_time")
                                  .field<&MarchAction::delayTime>("_delayTime")
                                  .field<&MarchAction::delayTimeRange>("_delayTimeRange");
    return type;
}

const Class& MobileAction::staticType() {
    static const Class type = Class("views.scene.display.actions.MobileAction", &BaseAction::staticType())
                                  .field<&MobileAction::time>("_time")
                                  .field<&MobileAction::baseX>("_baseX")
                                  .field<&MobileAction::baseY>("_baseY")
                                  .field<&MobileAction::moveX>("_moveX")
                                  .field<&MobileAction::moveY>("_moveY")
                                  .field<&MobileAction::baseScaleX>("_baseScaleX")
                                  .field<&MobileAction::baseScaleY>("_baseScaleY")
                                  .field<&MobileAction::rangeX>("_rangeX")
                                  .field<&MobileAction::rangeY>("_rangeY")
                                  .field<&MobileAction::rangeSize>("_rangeSize")
                                  .field<&MobileAction::rangeDelay>("_rangeDelay");
    return type;
}

const Class& LoopMobileAction::staticType() {
    // The layout's "_type" is the direction: "horizontal" moves along x, any other value along y.
    static const Class type = Class("views.scene.display.actions.LoopMobileAction", &BaseAction::staticType())
                                  .field<&LoopMobileAction::time>("_time")
                                  .field<&LoopMobileAction::direction>("_type");
    return type;
}

const Class& GhostAction::staticType() {
    // No fields of its own: a layout can set only the inherited ones such as "_texture", while
    // paths and times are fixed in the code.
    static const Class type("views.scene.display.actions.GhostAction", &BaseAction::staticType());
    return type;
}

}
