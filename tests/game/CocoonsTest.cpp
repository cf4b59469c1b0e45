#include "views/scene/contexts/casino/slots/online/games/creature/Cocoons.h"

#include <cmath>

namespace dunmire {

TEST(Cocoons, DoNotCoverEachOther) {
    for (uint64_t seed = 1; seed <= 200; ++seed) {
        Random random(seed);
        const auto cocoons = hangCocoons(random);
        ASSERT_EQ(cocoons.size(), 10u);
        for (size_t later = 0; later < cocoons.size(); ++later) {
            const Rect& zone = cocoons[later].zone;
            for (size_t earlier = 0; earlier < later; ++earlier) {
                const Rect& other = cocoons[earlier].zone;
                EXPECT_FALSE(other.contains({zone.x, zone.y})) << seed;
                EXPECT_FALSE(other.contains({zone.x + zone.width / 2, zone.y + zone.height / 2})) << seed;
            }
        }
    }

    // with the same random number every time no free place is found, so the cocoons hang at their default
    // places
    Random stubborn([] { return 0.5; });
    const auto usual = hangCocoons(stubborn);
    ASSERT_EQ(usual.size(), 10u);
    const Cocoon& turned = usual[4];
    EXPECT_NEAR(turned.zone.x, 250, 0.01);
    // the turned cocoon touches the borders of its zone
    const float c = std::cos(turned.rotation) * turned.scale, s = std::sin(turned.rotation) * turned.scale;
    const Rect painted =
        Matrix{c, s, -s, c, turned.position.x, turned.position.y}.apply(Rect{45, 33, 101, 132});
    EXPECT_NEAR(painted.x, turned.zone.x, 0.01);
    EXPECT_NEAR(painted.y, turned.zone.y, 0.01);
    EXPECT_NEAR(painted.width, turned.zone.width, 0.01);
}

}
