// A child has got hold of the tablet: whatever is pressed at whatever moment, the game goes on.
#include "playthrough/Player.h"

#include "tests/playthrough/Folder.h"

namespace dunmire {

class Fumbling : public testing::TestWithParam<int> {};

TEST_P(Fumbling, LeavesAGameThatGoesOn) {
    const int machine = GetParam();
    Folder folder;
    Player player({.pack = "build/check/content",
                   .data = folder.path,
                   .seed = uint64_t(machine),
                   .coins = 1e10,
                   .level = 150,
                   .vipPoints = 5000});
    player.signIn();
    player.enter(machine);
    player.fumble(300);
    player.leave();
    player.enter(machine);
    const int before = player.tally().spins;
    player.spin(3);
    EXPECT_EQ(player.tally().spins, before + 3);
    EXPECT_TRUE(player.idle());
}
INSTANTIATE_TEST_SUITE_P(All, Fumbling, testing::Values(105, 301, 405));

}
