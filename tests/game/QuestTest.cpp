#include "views/scene/contexts/casino/slots/quest/QuestContext.h"

#include <set>

namespace dunmire {

/// The values on the two cards that the player has not turned.
TEST(QuestCards, OtherCardsShowOtherMultipliers) {
    struct Case {
        int own; ///< the player's card; like the others a position in the list of multipliers
        std::set<int> best;
    };
    constexpr int X25 = 3, X50 = 4, X100 = 5, X1000 = 6;
    for (const Case& c : {Case{X25, {X100, X1000}}, {X100, {X50, X1000}}, {X1000, {X50, X100}}}) {
        Random random(3);
        std::set<int> best;
        for (int i = 0; i < 200; ++i) {
            const auto [one, other] = QuestContext::getOtherMultiply(c.own, random);
            EXPECT_NE(one, other);
            EXPECT_TRUE(one != c.own && other != c.own);
            best.insert(std::max(one, other));
        }
        EXPECT_EQ(best, c.best) << c.own;
    }
}

}
