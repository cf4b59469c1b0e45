/*
 * Counts the free spins won by numbered scatters, using a session that carries the number left
 * from one spin to the next.
 */
#include "simulation/Outcome.h"
#include "simulation/FreeSpinSession.h"
#include "tests/rules/TestMachine.h"

namespace dunmire {

/// Numbered scatters win as many free spins as they show, during free spins, too.
TEST(Outcome, ScattersWinTheFreeSpinsThatTheyShow) {
    TestMachine machine("{}", "{}", 260);
    Random random(1);
    FreeSpinSession session;
    SpinResult result(100, 4, Value::object({{"result", Value::list({21, 23, 35, 1, 2})}}));
    result.setBingo({make<BingoData>(Win{BingoData::TYPE_SCATTER, 10, {0, 1, 2}, 5})});
    // The first spin is paid and wins 9. The second uses one of them and wins 9 more, which makes
    // 17.
    for (const int left : {9, 9 - 1 + 9}) {
        const RuledSpin spin{
            .machine = *machine.setting, .random = random, .bet = 100, .line = 4, .freeSpins = session.block()};
        countFreeSpins(spin, result, session);
        EXPECT_EQ(session.left(), left);
    }
}

}
