#pragma once
#include <functional>
#include <vector>

namespace dunmire {

/// The movements of the experience bar after a gain: once to its end for each level that was reached, then to
/// the rest. `threshold` returns the experience at which a level begins.
std::vector<double> experienceSteps(double experience, int level, const std::function<double(int)>& threshold);

}
