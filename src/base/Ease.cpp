/*
 * Computes easing curves as stateless functions and looks them up by name. One shape of each
 * in/out pair is written out, and its partner is the same curve turned about the centre, 1 - f(1 -
 * t). The combined curves come from halves(), which plays two of these shapes in turn.
 */
#include "base/Ease.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace dunmire {

namespace ease {

namespace {
/// Joins two eases: `first` runs from 0 to 0.5, `second` from 0.5 to 1.
double halves(Ease first, Ease second, double t) {
    // The halves meet at 0.5 only if first(1) is 1 and second(0) is 0. inOut(0.25) is in(0.5) / 2
    // = 0.0625.
    return t < 0.5 ? first(t * 2) / 2 : (second(t * 2 - 1) + 1) / 2;
}
constexpr double OVERSHOOT = 1.70158;
constexpr double PERIOD = 0.3;
}

double linear(double t) { return t; }
double in(double t) { return t * t * t; }
double out(double t) { return 1 - in(1 - t); }
double inOut(double t) { return halves(in, out, t); }
double outIn(double t) { return halves(out, in, t); }

// Negative until t reaches about 0.63, with a low of about -0.1, so callers must accept progress
// below 0.
double inBack(double t) { return t * t * ((OVERSHOOT + 1) * t - OVERSHOOT); }
double outBack(double t) { return 1 - inBack(1 - t); }
double inOutBack(double t) { return halves(inBack, outBack, t); }
double outInBack(double t) { return halves(outBack, inBack, t); }

double inElastic(double t) { return 1 - outElastic(1 - t); }
double outElastic(double t) {
    // Pins both ends: at t = 1 the formula below gives about 1.0005, and a tween would miss its
    // end value.
    if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
    return std::pow(2, -10 * t) * std::sin((t - PERIOD / 4) * 2 * std::numbers::pi / PERIOD) + 1;
}
double inOutElastic(double t) { return halves(inElastic, outElastic, t); }
double outInElastic(double t) { return halves(outElastic, inElastic, t); }

double inBounce(double t) { return 1 - outBounce(1 - t); }
double outBounce(double t) {
    constexpr double strength = 7.5625, step = 2.75;
    // Four parabolas that meet at 1: the first gets there at t = 1 / 2.75, and the later ones dip
    // to 0.75, 0.9375 and 0.984375.
    if (t < 1 / step) return strength * t * t;
    if (t < 2 / step) return strength * (t - 1.5 / step) * (t - 1.5 / step) + 0.75;
    if (t < 2.5 / step) return strength * (t - 2.25 / step) * (t - 2.25 / step) + 0.9375;
    return strength * (t - 2.625 / step) * (t - 2.625 / step) + 0.984375;
}
double inOutBounce(double t) { return halves(inBounce, outBounce, t); }
double outInBounce(double t) { return halves(outBounce, inBounce, t); }

}

Ease easeNamed(std::string_view name) {
    static constexpr std::pair<std::string_view, Ease> NAMES[] = {
        {"easeIn", ease::in},
        {"easeOut", ease::out},
        {"easeInOut", ease::inOut},
        {"easeOutIn", ease::outIn},
        {"easeInBack", ease::inBack},
        {"easeOutBack", ease::outBack},
        {"easeInOutBack", ease::inOutBack},
        {"easeOutInBack", ease::outInBack},
        {"easeInElastic", ease::inElastic},
        {"easeOutElastic", ease::outElastic},
        {"easeInOutElastic", ease::inOutElastic},
        {"easeOutInElastic", ease::outInElastic},
        {"easeInBounce", ease::inBounce},
        {"easeOutBounce", ease::outBounce},
        {"easeInOutBounce", ease::inOutBounce},
        {"easeOutInBounce", ease::outInBounce},
    };
    for (auto [known, function] : NAMES) {
        if (known == name) return function;
    }
    // Also serves the name "linear", which has no entry in the table.
    return ease::linear;
}

}
