#pragma once
#include "scene/Shapes.h"
#include "views/scene/display/actions/LoopAction.h"

namespace dunmire {

// Components that glow, blink and change their colour. Their fields are what layouts set, there with a "_" in
// front; times are in seconds.

/// Gets brighter and darker.
class LightAction : public LoopAction {
public:
    Value alpha; ///< one after the other; without them, up to a range below the base
    double time = 1, baseAlpha = 1, range = 1;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Those that only close() ends: a stopped one goes on.
class LastingAction : public LoopAction {
public:
    void stop() override { BaseAction::stop(); }

protected:
    /// One of the colours; the last for those after it.
    static Color pick(const Value& colors, size_t index);
    static Color draw(const Value& colors);
};

/// Comes and goes.
class TwinklingAction : public LastingAction {
public:
    double time = 1, randomTime = 0;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Flashes in one of its colours now and then.
class ColorLightAction : public LastingAction {
public:
    double time = 1, delayTime = 1, delayTimeRange = 0;
    float adjustBrightness = 0.1f;
    int frequency = 0; ///< changes of brightness in one flash
    Value color = Value::list({0xFF0000, 0x009900});

    void close() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// Lays a light over the whole screen that goes from colour to colour.
class ChangeColorAction : public LastingAction {
public:
    double time = 5; ///< from one colour to the next; start() sets it, whatever the layout says
    double delayTime = 1;
    Value color = Value::list({0xFF0000, 0x009900});

    void start() override;
    void close() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;

private:
    Ref<Quad> _overlay;
};

}
