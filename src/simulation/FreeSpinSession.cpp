/*
 * Keeps the block being played at the front of the list; `played` removes it when none of its
 * spins are left.
 */
#include "simulation/FreeSpinSession.h"

namespace dunmire {

void FreeSpinSession::grant(Value block) {
    if (block.get<int>("count") <= 0) return;
    if (!block.get<bool>("scatter")) return _blocks.push(std::move(block));
    // Only free spins at the same bet are joined: 4 remaining and 10 new become 14 in the new
    // block, which takes the old one's place.
    if (const Value present = this->block(); isScatter() && present["bet"] == block["bet"]) {
        block.set("count", block.get<int>("count") + present.get<int>("count"));
        _blocks.removeAt(0);
    }
    _blocks.insert(0, std::move(block));
}

int FreeSpinSession::total() const {
    int sum = 0;
    for (const Value& block : _blocks.items()) sum += block.get<int>("count");
    return sum;
}

void FreeSpinSession::played(int won) {
    if (!running()) return;
    Value(block()).set("played", block().get<int>("played") + 1);
    setLeft(left() - 1 + won);
    if (left() <= 0) _blocks.removeAt(0);
}

void FreeSpinSession::setLeft(int count) {
    if (running()) Value(block()).set("count", count);
}

}
