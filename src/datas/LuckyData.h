#pragma once
#include "base/Value.h"

namespace dunmire {

struct LuckyGrant {
    int count = 0;          ///< free spins left
    double bet = 0;         ///< bet per line of these spins
    double currentBet = 0;  ///< the player's own bet, which is restored after the free spins
    int currentLine = 0;    ///< the player's own number of lines, which is restored as well
    bool isScatter = false; ///< true: free spins won by scatters; false: lucky spins
};

/// One grant of free spins: a view of the block in the machine's FreeSpinSession, which counts the spins.
class LuckyData {
public:
    explicit LuckyData(Value block) : _block(std::move(block)) {}
    explicit LuckyData(const LuckyGrant& grant)
        : _block(Value::object({{"count", grant.count},
                                {"bet", grant.bet},
                                {"scatter", grant.isScatter},
                                {"currentBet", grant.currentBet},
                                {"currentLine", grant.currentLine}})) {}

    const Value& block() const { return _block; }
    int count() const { return _block.get<int>("count"); }
    double bet() const { return _block.get<double>("bet"); }
    double currentBet() const { return _block.get<double>("currentBet"); }
    int currentLine() const { return _block.get<int>("currentLine"); }
    bool isScatter() const { return _block.get<bool>("scatter"); }

private:
    Value _block;
};
}
