#pragma once
#include <functional>
#include <vector>

namespace dunmire {

/// How the experience bar moves when the player has gained some: once to its end for each level that was
/// reached, then to where the rest leads. Thresholds are the experience at which a level begins.
std::vector<double> experienceSteps(double experience, int level, const std::function<double(int)>& threshold);

}
