#pragma once
#include "base/Object.h"

namespace dunmire {

struct LuckyGrant {
    int count = 0;          ///< free spins left
    double bet = 0;         ///< per line, while they last
    double currentBet = 0;  ///< the player's own, put back afterwards
    int currentLine = 0;    ///< likewise
    bool isScatter = false; ///< scatter free spins, else lucky spins
};

/// One grant of free spins, counted down as they are played.
class LuckyData : public Object, public LuckyGrant {
public:
    explicit LuckyData(const LuckyGrant& grant) : LuckyGrant(grant), startCount(grant.count) {}
    int startCount;
};

}
