#pragma once
#include <string_view>

namespace dunmire {

/// Maps the elapsed part of a tween (0 to 1) to its progress (0 at the start value, 1 at the end value).
using Ease = double (*)(double);

namespace ease {
double linear(double t);
double in(double t); ///< cubic, as are out, inOut and outIn
double out(double t);
double inOut(double t);
double outIn(double t);
double inBack(double t);
double outBack(double t);
double inOutBack(double t);
double outInBack(double t);
double inElastic(double t);
double outElastic(double t);
double inOutElastic(double t);
double outInElastic(double t);
double inBounce(double t);
double outBounce(double t);
double inOutBounce(double t);
double outInBounce(double t);
}

/// The ease that layouts name "easeOutBack" and so on; linear if the name is unknown.
Ease easeNamed(std::string_view name);

}
