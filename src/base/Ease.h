#pragma once
#include <string_view>

namespace dunmire {

/// How a tween goes from its start to its end: a function of the elapsed part, 0 to 1.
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

/// The transition that layouts call "easeOutBack" and so on; linear for a name that is unknown.
Ease easeNamed(std::string_view name);

}
