#pragma once
#include "base/Value.h"

namespace dunmire {

class GameServices;
class SlotSetting;

/// One player level of the table "level". Levels count from 0; screens show one more.
class LevelSetting {
public:
    static constexpr int LAST = 250;       ///< of the table; the levels above it go on as it does
    static constexpr double BEYOND = 1e13; ///< experience from one of those to the next

    /// Throws when the table lacks the level.
    LevelSetting(GameServices& services, int level);
    static bool exists(GameServices& services, int level);
    /// The level that so much experience has reached, coming from another.
    static int reached(GameServices& services, int level, double exp);

    int level() const { return _row.get<int>("level"); }
    double exp() const { return _row.get<double>("exp"); }             ///< at which the level is reached
    int64_t maxbet() const { return _row.get<int64_t>("maxbet"); }     ///< per line, on ordinary machines
    int64_t questbet() const { return _row.get<int64_t>("questbet"); } ///< per line, on quest machines
    /// The highest bet per line on a machine. One that names no multiplier has the level's own.
    int64_t highestBet(const SlotSetting& machine) const;
    int64_t reward() const { return _row.get<int64_t>("reward"); }
    int vp_reward() const { return _row.get<int>("vp_reward"); }
    int lines() const { return _row.get<int>("lines"); }

private:
    Value _row;
};

}
