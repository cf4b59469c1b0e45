#pragma once
#include "simulation/FreeSpinSession.h"

namespace dunmire::server {

/// A player's free spins at a machine, including those that wait for the next visit.
///
/// A block has further fields beside those of FreeSpinSession: "line", the number of lines; "times" and "reels"
/// of some bonus games; "wilds" of FreeSpinWilds; "reward" for spins that the player got outside a machine;
/// "before", the spins of earlier visits; "held" for blocks that wait, because the machine's screen takes up
/// only one block when it opens.
class FreeSpins : public FreeSpinSession {
public:
    /// `state` is an object in the player's record, which is changed.
    explicit FreeSpins(Value state) : FreeSpinSession(list(state, "spins")), _state(std::move(state)) {}

    /// Keeps the spins for the next visit, because the player leaves the machine.
    void hold();
    bool waiting() const { return !_state["held"].empty(); }
    const Value& nextBet() const { return _state["held"][0]["bet"]; }
    /// Continues with the block that has waited longest, and returns it. Lucky spins at the same bet join it.
    Value resume();

private:
    static Value list(Value state, const char* name);
    Value _state;
};
}
