/*
 * Changes the opacity, the visibility, a filter or the colour of an overlay in endless scripts.
 * All but LightAction keep running after stop(): they wait with seconds() instead of tweening the
 * action, so the removal of tweens in BaseAction::stop() does not touch them. Call close() before
 * starting one of these again, or a second script runs beside the first. A filter or overlay is
 * removed in close() only after the script has ended, so that the script cannot use it any more.
 */
#include "views/scene/display/actions/LightActions.h"

#include "Qel.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "orvo/scene/display/FullscreenQuad.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"

namespace dunmire {

Color LastingAction::pick(const Value& colors, size_t index) {
    // Index 5 in a list of two gives the second colour, an empty list gives white. The test for an
    // empty list comes first because size() - 1 would wrap around.
    return colors.empty() ? 0xFFFFFF : toUint32(colors[std::min(index, colors.size() - 1)]);
}

Color LastingAction::draw(const Value& colors) { return pick(colors, Qel::random().index(colors.size())); }

Script LightAction::move() {
    if (!alpha.empty()) setAlpha(float(toNumber(alpha[0])));
    // The first opacity is already set, so the tweens begin with the second: a list of 1 and 0.3
    // goes to 0.3, then back to 1. Without a list, a baseAlpha of 1, a range of 0.4 and a draw of
    // 0.5 give 0.8.
    for (size_t next = 1;; ++next) {
        const double goal =
            alpha.empty() ? baseAlpha - Qel::random().next() * range : toNumber(alpha[next % alpha.size()]);
        co_await tween(this, {{"alpha", goal}}, {.seconds = time});
    }
}

Script TwinklingAction::move() {
    for (;;) {
        // The switch comes before the pause, so a visible object disappears as soon as the script
        // runs.
        setVisible(!visible());
        co_await seconds(around(time, randomTime));
    }
}

Script ColorLightAction::move() {
    for (;;) {
        co_await seconds(around(delayTime, delayTimeRange));
        auto light = make<ColorMatrixFilter>();
        light->adjustBrightness(adjustBrightness);
        if (!color.empty()) light->tint(draw(color));
        setFilter(light);
        co_await seconds(time);
        // The first brightness counts as one change. With frequency 3 and time 1 the flash lasts 1
        // + 2 + 2 = 5 seconds; with a frequency of 0 or 1 it ends after the first second.
        for (int count = 1; count < frequency; ++count) {
            light->adjustBrightness(count % 2 ? -adjustBrightness : adjustBrightness);
            co_await seconds(2 * time);
        }
        setFilter({});
    }
}

void ColorLightAction::close() {
    LastingAction::close();
    // The script may have been ended in the middle of a flash, before it removed the filter.
    setFilter({});
}

void ChangeColorAction::start() {
    time = 5;
    // The overlay survives stop() and is used again. It must exist before the script runs, which
    // colours it without a test.
    if (!_overlay) {
        _overlay = make<FullscreenQuad>(0xFFFFFF);
        _overlay->setBlendMode(BlendMode::multiply);
    }
    add(_overlay);
    LastingAction::start();
}

void ChangeColorAction::close() {
    LastingAction::close();
    if (auto overlay = std::exchange(_overlay, {})) overlay->dispose();
}

Script ChangeColorAction::move() {
    const double pause = std::max(delayTime, 0.01);
    // At least one step, as the loop below divides by it. A time of 5 and a pause of 1 give 5
    // steps.
    const int steps = std::max(int(time / pause), 1);
    Color from = pick(color, 0), to = pick(color, 1);
    for (;;) {
        // the last step goes beyond the colour
        for (int count = 0; count <= steps + 1; ++count) {
            Color mixed = 0;
            for (int shift : {16, 8, 0}) {
                const int a = from >> shift & 255, b = to >> shift & 255;
                // From 0xFF0000 to 0x009900 in 5 steps, count 2 gives red 153 and green 61. At
                // count 6 green reaches 183, and red would be -51, which the clamp keeps from
                // spilling into the other channels.
                mixed |= Color(std::clamp(a + (b - a) * count / steps, 0, 255)) << shift;
            }
            _overlay->setColor(mixed);
            co_await seconds(pause);
        }
        from = std::exchange(to, draw(color));
    }
}

// --- what layouts know of them

const Class& LightAction::staticType() {
    static const Class type = Class("views.scene.display.actions.LightAction", &BaseAction::staticType())
                                  .field<&LightAction::alpha>("_alpha")
                                  .field<&LightAction::time>("_time")
                                  .field<&LightAction::baseAlpha>("_baseAlpha")
                                  .field<&LightAction::range>("_range");
    return type;
}

const Class& TwinklingAction::staticType() {
    static const Class type = Class("views.scene.display.actions.TwinklingAction", &BaseAction::staticType())
                                  .field<&TwinklingAction::time>("_time")
                                  .field<&TwinklingAction::randomTime>("_randomTime");
    return type;
}

const Class& ColorLightAction::staticType() {
    static const Class type = Class("views.scene.display.actions.ColorLightAction", &BaseAction::staticType())
                                  .field<&ColorLightAction::time>("_time")
                                  .field<&ColorLightAction::delayTime>("_delayTime")
                                  .field<&ColorLightAction::delayTimeRange>("_delayTimeRange")
                                  .field<&ColorLightAction::adjustBrightness>("_adjustBrightness")
                                  .field<&ColorLightAction::frequency>("_frequency")
                                  .field<&ColorLightAction::color>("_color");
    return type;
}

const Class& ChangeColorAction::staticType() {
    static const Class type = Class("views.scene.display.actions.ChangeColorAction", &BaseAction::staticType())
                                  .field<&ChangeColorAction::time>("_time")
                                  .field<&ChangeColorAction::delayTime>("_delayTime")
                                  .field<&ChangeColorAction::color>("_color");
    return type;
}

}
