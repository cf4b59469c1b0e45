#pragma once
#include "base/Value.h"

namespace dunmire::server {

/// The free spins that a player has at a machine, in blocks: each is one grant, played at the bet with which it
/// was won. They are counted just as the machine's screen counts them, or one side would take a spin for free
/// that the other one lets pay.
///
/// A block is {"count", "bet", "line"}, with "scatter" for those that a scatter has won, "times" and "reels"
/// for those of some bonus games, and "reward" for spins that were given away outside the machine. "played" are
/// those of this visit, "before" those of earlier ones. Blocks that wait for another one are "held": the screen
/// takes up only one thing when it opens.
class FreeSpins {
public:
    /// The state is an object in the player's record.
    explicit FreeSpins(Value state) : _state(std::move(state)) {}

    bool running() const { return !_state["spins"].empty(); }
    const Value& block() const { return _state["spins"][0]; } ///< none when no spin is free
    int left() const { return block().get<int>("count"); }
    /// Whether they are scatter spins, in which fewer scatters win.
    bool scatterMode() const { return running() && _state.get<bool>("scatterMode"); }

    void grant(Value block);
    /// One has been played, and as many won by a scatter during it.
    void played(int won);

    /// The machine is left, or was: what is left waits.
    void hold();
    bool waiting() const { return !_state["held"].empty(); }
    /// Takes up what has waited longest.
    void resume();

private:
    Value list(const char* name);
    Value _state;
};

}
