/*
 * Splits experience into one full span for each level passed and a remainder, which may be 0.
 */
#include "views/scene/display/topbanner/ExperienceSteps.h"

namespace dunmire {

std::vector<double> experienceSteps(double experience, int level, const std::function<double(int)>& threshold) {
    std::vector<double> steps;
    // If levels 1 to 4 begin at 0, 100, 250 and 500, experience 270 at level 1 gives the steps
    // 100, 150 and 20.
    double rest = experience - threshold(level);
    for (;; ++level) {
        const double span = threshold(level + 1) - threshold(level);
        if (!(span > 0) || rest < span) break; // also where the table has no next level
        steps.push_back(span);
        rest -= span;
    }
    steps.push_back(rest);
    return steps;
}

}
