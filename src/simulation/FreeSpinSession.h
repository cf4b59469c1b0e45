#pragma once
#include "base/Value.h"

namespace dunmire {

/// The free spins that a player has at a machine: blocks, each won at one time, played one after the other at
/// the bet at which it was won. The machine's screen, the server and the offline answers count by this class,
/// or one of them would take a spin for free that another charges.
///
/// A block is {"count", "bet", "scatter"} with whatever its owner keeps beside that. "scatter" is true for free
/// spins, which scatters and some bonus games give, and false for lucky spins.
class FreeSpinSession {
public:
    /// The list of blocks is shared: the server keeps it in the player's record.
    explicit FreeSpinSession(Value blocks = Value::list()) : _blocks(std::move(blocks)) {}

    bool running() const { return !_blocks.empty(); }
    /// The block that is played now, or none.
    const Value& block() const { return _blocks[0]; }
    /// Spins of this block that are still to be played.
    int left() const { return block().get<int>("count"); }
    /// Whether the spin that is played now is a free spin that scatters or a bonus game have given.
    bool isScatter() const { return block().get<bool>("scatter"); }

    /// All spins that are still to be played.
    int total() const;

    /// Adds a block. Free spins are played before lucky spins that wait, and join the free spins that are left:
    /// what the new ones promise then holds for all.
    void grant(Value block);
    /// The server has said how many spins of the present block are left.
    void setLeft(int count);
    /// One spin has been played, and scatters have won this many more in it.
    void played(int won = 0);

private:
    Value _blocks;
};

}
