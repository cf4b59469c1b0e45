#pragma once
#include "views/scene/display/actions/LoopAction.h"

namespace dunmire {

// Components that go from place to place, turn, grow. Layouts set their fields with a "_" in front of the name;
// times are in seconds.

/// Turns for ever.
class RotationAction : public LoopAction {
public:
    bool isTurn = false; ///< counter-clockwise
    double time = 1;     ///< seconds for a quarter turn

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Swings like a sign in the wind.
class SwingAction : public LoopAction {
public:
    double time = 1, randomTime = 0; ///< seconds from one side to the other
    double extent = 1;               ///< angle to each side, in half turns

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Wanders about within a rectangle.
class ShakeAction : public LoopAction {
public:
    int baseX = 0, baseY = 0; ///< "_x", "_y" in layouts
    int hRange = 100, vRange = 100;
    double time = 1;

    void start() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Rises and falls.
class BounceAction : public LoopAction {
public:
    int hRange = 0, vRange = 100;
    double time = 1;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Comes nearer and vanishes, again and again.
class MarchAction : public LoopAction {
public:
    double time = 1, delayTime = 1, delayTimeRange = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Drifts from about one point to about another, like a cloud or a bat.
class MobileAction : public LoopAction {
public:
    double time = 1;
    int baseX = 0, baseY = 0, moveX = 0, moveY = 0;
    double baseScaleX = 0, baseScaleY = 0; ///< 0 leaves the scale as it is
    double rangeX = 0, rangeY = 0, rangeSize = 0, rangeDelay = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// A texture that passes without end: after it comes its mirror image, so that no seam shows.
class LoopMobileAction : public LoopAction {
public:
    double time = 1;
    std::string direction = "vertical"; ///< "_type"; or "horizontal"

    void start() override;
    void close() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Flies across the screen now and then and leaves a trail of itself.
class GhostAction : public LoopAction {
public:
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;

private:
    void fly(DisplayObject& image);
    void leaveTrail(const DisplayObject& image);
};

}
