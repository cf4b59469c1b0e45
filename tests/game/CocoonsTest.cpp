#include "views/scene/contexts/casino/slots/online/games/creature/Cocoons.h"

#include <cmath>

namespace dunmire {

TEST(Cocoons, HangSoThatEachCanBeTouched) {
    bool hasPreset = false;
    for (uint64_t seed = 1; seed <= 200; ++seed) {
        Random random(seed);
        const auto cocoons = hangCocoons(random);
        ASSERT_EQ(cocoons.size(), 10u);
        const bool isPreset = cocoons[0].zone.x == 519 && cocoons[9].zone.y == 227;
        hasPreset |= isPreset;
        for (size_t later = 0; later < cocoons.size() && !isPreset; ++later) {
            const Rect& zone = cocoons[later].zone;
            for (size_t earlier = 0; earlier < later; ++earlier) {
                const Rect& other = cocoons[earlier].zone;
                EXPECT_FALSE(other.contains({zone.x, zone.y})) << seed;
                EXPECT_FALSE(other.contains({zone.x + zone.width / 2, zone.y + zone.height / 2})) << seed;
            }
        }
    }
    EXPECT_TRUE(hasPreset) << "some draws leave no room";

    // upside down its clip lies to the right of and below the zone, which the cocoon fills
    const auto all = [] {
        Random never([] { return 0.5; });
        return hangCocoons(never);
    }();
    const Cocoon& turned = all[4];
    const float c = std::cos(turned.rotation) * turned.scale, s = std::sin(turned.rotation) * turned.scale;
    const Rect painted =
        Matrix{c, s, -s, c, turned.position.x, turned.position.y}.apply(Rect{45, 33, 101, 132});
    EXPECT_NEAR(painted.x, turned.zone.x, 0.01);
    EXPECT_NEAR(painted.y, turned.zone.y, 0.01);
    EXPECT_NEAR(painted.width, turned.zone.width, 0.01);
}

}
