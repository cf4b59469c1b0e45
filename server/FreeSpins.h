#pragma once
#include "simulation/FreeSpinSession.h"

namespace dunmire::server {

/// The free spins that a player has at a machine, and those that wait for the player's next visit.
///
/// Beside what FreeSpinSession counts, a block has the "line" number, "times" and "reels" of some bonus games,
/// "wilds" of FreeSpinWilds, and "reward" for spins that were given away outside the machine. "played" counts
/// the spins of this visit, "before" those of earlier ones. Blocks that wait for another one are "held": the
/// machine's screen takes up only one when it opens.
class FreeSpins : public FreeSpinSession {
public:
    /// The state is an object in the player's record.
    explicit FreeSpins(Value state) : FreeSpinSession(list(state, "spins")), _state(std::move(state)) {}

    /// One spin has been played, and scatters have won this many more in it.
    void played(int won);

    /// The player leaves the machine, or has left it: the spins wait.
    void hold();
    bool waiting() const { return !_state["held"].empty(); }
    const Value& nextBet() const { return _state["held"][0]["bet"]; }
    /// Takes up the block that has waited longest.
    void resume();

private:
    static Value list(Value state, const char* name);
    Value _state;
};
}
