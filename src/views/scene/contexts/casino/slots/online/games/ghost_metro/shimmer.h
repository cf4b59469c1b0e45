/*
 * Gives a sign a glow whose blur changes in four steps, driven by the caller's scope.
 */
#pragma once
#include "base/Scope.h"
#include "scene/DisplayObject.h"
#include "scene/Filter.h"

namespace dunmire {

/// Makes a sign flicker like a broken neon light.
inline void shimmer(DisplayObject& words, Scope& scope) {
    auto glow = make<GlowFilter>();
    words.setFilter(glow);
    const struct {
        double at, seconds, blur;
    } FLICKER[] = {{0.7, 0.8, 5}, {1.5, 0.7, 0}, {2.3, 0.7, 3}, {3, 0.7, 0.5}};
    // No step overlaps the next: the first ends at 0.7 + 0.8 = 1.5.
    for (const auto& step : FLICKER)
        scope.tween(glow.get(), {{"blur", step.blur}}, {.seconds = step.seconds, .delay = step.at});
}

}
