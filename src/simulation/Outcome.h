#pragma once
#include "datas/SpinResult.h"
#include "simulation/MachineRules.h"

namespace dunmire {

class BingoHandler;
class FreeSpinSession;
class TestBonusGameResult;

/// From a drawn window to its result: the only way, which the server and the offline answers share. The data of
/// the result is the beginning of the answer: "result" is the window that the player sees, "win" the coins of
/// its line and table wins, "bonus" the prizes of the bonus game, "args2" the value of the machine's feature.
Ref<SpinResult> outcomeOf(const RuledSpin& spin, const std::vector<int>& window, const BingoHandler& evaluator,
                          TestBonusGameResult& bonuses);

/// Counts the spin, if it was a free spin, and adds the free and lucky spins that it has won.
void countFreeSpins(const RuledSpin& spin, const SpinResult& result, FreeSpinSession& session);

/// The prizes of a bonus game that `count` symbols or a full meter have started.
Value drawPrizes(TestBonusGameResult& bonuses, int count);

}
