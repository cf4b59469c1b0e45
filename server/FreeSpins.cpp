/*
 * Moves blocks of free spins between two lists in the player's record: hold() puts the running
 * "spins" into "held", and resume() takes the first waiting block out and grants it again.
 */
#include "server/FreeSpins.h"

#include <algorithm>
#include <array>

namespace dunmire::server {

Value FreeSpins::list(Value state, const char* name) {
    if (!state[name].isList()) state.set(name, Value::list());
    return state[name];
}

void FreeSpins::hold() {
    // The running blocks come before those already waiting, so they are resumed first. Reward
    // blocks are dropped from both lists.
    Value spins = list(_state, "spins"), held = Value::list();
    for (const Value& blocks : {spins, list(_state, "held")})
        for (const Value& block : blocks.items())
            if (!block.get<bool>("reward")) held.push(block);
    spins.clear();
    _state.set("held", held);
}

/// Lucky spins that were won one after the other at the same bet.
static bool belongTogether(const Value& block, const Value& next) {
    if (block.get<bool>("scatter") || !next.isObject() || next.get<bool>("scatter")) return false;
    return std::ranges::all_of(std::array{"bet", "line", "times", "reels"},
                               [&](const char* key) { return block[key] == next[key]; });
}

Value FreeSpins::resume() {
    Value held = list(_state, "held"), block = held[0];
    held.removeAt(0);
    for (; belongTogether(block, held[0]); held.removeAt(0))
        block.set("count", block.get<int>("count") + held[0].get<int>("count"));
    // A block with 4 spins before and 3 played continues with 7 before and none played.
    block.set("before", block.get<int>("before") + block.get<int>("played"));
    block.remove("played");
    grant(block);
    return block;
}

}
