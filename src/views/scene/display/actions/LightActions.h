#pragma once
#include "scene/Shapes.h"
#include "views/scene/display/actions/LoopAction.h"

namespace dunmire {

// Components that glow, blink and change their colour. Layouts set their fields with a "_" in front of the
// name; times are in seconds.

/// Gets brighter and darker.
class LightAction : public LoopAction {
public:
    Value alpha; ///< opacities in turn; without them, random ones down to `range` below `baseAlpha`
    double time = 1, baseAlpha = 1, range = 1;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Script move() override;
};

/// An action that goes on after stop(); only close() ends it.
class LastingAction : public LoopAction {
public:
    void stop() override { BaseAction::stop(); }

protected:
    /// The colour at this index, or the last one if the list is shorter.
    static Color pick(const Value& colors, size_t index);
    static Color draw(const Value& colors);
};

/// Appears and disappears again and again.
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
    double time = 5; ///< from one colour to the next; start() sets it to 5, whatever the layout says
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
