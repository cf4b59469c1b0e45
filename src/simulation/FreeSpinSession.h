#pragma once
#include "base/Value.h"

namespace dunmire {

/// The free spins that a player has at a machine. They are stored in blocks: each block was won at one time,
/// and is played at the bet at which it was won. The machine's screen, the server and the offline answers all
/// count with this class, so that they always agree whether a spin is free.
///
/// A block is {"count", "bet", "scatter"}; its owner may add fields. "scatter" is true for free spins, which
/// scatters and some bonus games give, and false for lucky spins. "played" counts the spins of the block.
class FreeSpinSession {
public:
    /// The session changes the given list itself, because the server keeps that list in the player's record.
    explicit FreeSpinSession(Value blocks = Value::list()) : _blocks(std::move(blocks)) {}

    bool running() const { return !_blocks.empty(); }
    /// The block that is being played, or none.
    const Value& block() const { return _blocks[0]; }
    /// Remaining spins of the present block.
    int left() const { return block().get<int>("count"); }
    /// True if the present block consists of free spins, not of lucky spins.
    bool isScatter() const { return block().get<bool>("scatter"); }

    /// Remaining spins of all blocks.
    int total() const;

    /// Adds a block. Free spins are played before pending lucky spins. New free spins join the remaining ones
    /// in one block, and the new block's additional fields apply to all of them.
    void grant(Value block);
    /// Sets the remaining spins of the present block to the server's number.
    void setLeft(int count);
    /// Counts one played spin. `won` is the number of free spins that scatters have won in it.
    void played(int won = 0);

private:
    Value _blocks;
};

}
