/*
 * Paints a fir as short strokes, from the lowest tier to the top, so upper tiers overlap lower
 * ones. Each branch gets one hashed number that varies its length, droop, brightness and snow
 * together.
 */
#include "content/Pine.h"

#include "content/noise.h"

#include <algorithm>
#include <cmath>

namespace dunmire::content {

/// The branches hang in tiers, the lowest first. Each is a row of needles that grow lighter toward its tip.
Picture pine(uint32_t needles, bool snow, int seed) {
    constexpr int TIERS = 13, BRANCHES = 19, NEEDLES = 14;
    constexpr double MIDDLE = 150;
    Picture picture(300, 500);
    picture.panel({MIDDLE - 12, 400, 24, 100}, 0, Gradient(0x4A2E1A, 0x1A1008));
    for (int tier = 0; tier < TIERS; ++tier) {
        // The lowest tier has y 425 and reach 140; the last has y of about 51 and reach of about
        // 23.
        const double up = double(tier) / TIERS, y = 425 - 405 * up, reach = 8 + 132 * std::pow(1 - up, 0.85);
        for (int branch = 0; branch < BRANCHES; ++branch) {
            // from the outermost branches to the one that points at the viewer
            const double out = 1 - double(branch / 2) / (BRANCHES / 2), side = branch % 2 ? out : -out;
            // Tiers stay below 40, so neighbouring seeds do not share inputs.
            const double luck = hashed(seed * 40 + tier, branch);
            const double toX = MIDDLE + side * reach * (0.85 + 0.2 * luck),
                         toY = y + (1 - up * 0.6) * (44 - 22 * out + 12 * luck);
            for (int needle = 0; needle < NEEDLES; ++needle) {
                const double share = (needle + 1.0) / NEEDLES, x = std::lerp(MIDDLE, toX, share),
                             top = std::lerp(y - 26 * (1 - up), toY, share);
                const double size = (1 - up * 0.5) * (22 - 12 * share);
                // Clamped because `mixed` needs a share from 0 to 1. With luck 0.5, a tip gets 0.9
                // on the left and 0.78 on the right.
                const double light = std::clamp(share * 0.9 + 0.3 * (luck - 0.5) - 0.12 * (side > 0), 0.0, 1.0);
                const uint32_t color = mixed(darker(needles, 0.75), lighter(needles, 0.22), light);
                picture.line({{x, top}, {x + side * size * 0.9 + 5 * (luck - 0.5), top + size}}, 3.2, {color});
                picture.line({{x, top}, {x - side * size * 0.3, top + size * 0.9}}, 2.4, {darker(color, 0.2)});
            }
            if (!snow || luck < 0.25) continue;
            // With luck 0.5, snow covers the outer half of the branch.
            const double from = 0.35 + 0.3 * luck, thick = (1 - up * 0.5) * (7 + 5 * luck);
            picture.line({{std::lerp(MIDDLE, toX, from), std::lerp(y - 26 * (1 - up), toY, from)}, {toX, toY}},
                         thick, {mixed(0xAFC4E6, 0xFFFFFF, 0.25 + 0.75 * luck)});
        }
    }
    return picture;
}

}
