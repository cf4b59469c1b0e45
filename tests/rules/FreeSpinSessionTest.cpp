/*
 * Checks how granted free spins add up, and in which order and at which bet they are played.
 */
#include "simulation/FreeSpinSession.h"
#include "base/Json.h"

namespace dunmire {

static Value block(int count, bool isScatter, double bet = 100) {
    return Value::object({{"count", count}, {"bet", bet}, {"scatter", isScatter}});
}

// Takes the session by value, so the caller's session keeps its spins. The limit of 99 characters
// ends the loop if the session never does.
static std::string order(FreeSpinSession session) {
    std::string played;
    for (; session.running() && played.size() < 99; session.played())
        played += fmt::format("{}{} ", session.isScatter() ? "free" : "lucky", session.block()["bet"].number());
    return played;
}

TEST(FreeSpinSession, AGrantNeverReducesTheSpinsLeft) {
    FreeSpinSession session;
    EXPECT_FALSE(session.running() || session.isScatter());
    session.played(); // without effect, because no spins are left
    session.grant(block(0, true));
    EXPECT_FALSE(session.running());

    session.grant(block(8, true));
    session.played();
    session.grant(block(3, true)); // won by a bonus game during free spins
    EXPECT_EQ(session.left(), 10);
    // The spin itself is used up as well: 10 - 1 + 5 = 14.
    session.played(5); // five more, won by scatters in a free spin
    EXPECT_EQ(session.left(), 14);

    FreeSpinSession given;
    given.grant(block(1, false, 200));
    given.grant(block(1, false, 300));
    given.grant(block(2, true, 200));
    given.grant(block(1, true, 100));
    EXPECT_EQ(given.total(), 5);
    // Scatter spins come before lucky ones, although the lucky ones were granted first.
    EXPECT_EQ(order(given), "free100 free200 free200 lucky200 lucky300 ") << "each at its own bet";
}

}
