#pragma once
#include "base/Value.h"

namespace dunmire {

class GameServices;
class SlotSetting;

/// One player level, a row of the table "level". Levels count from 0; screens show the level plus 1.
class LevelSetting {
public:
    static constexpr int LAST = 250;       ///< last level of the table; higher levels repeat its values
    static constexpr double BEYOND = 1e13; ///< experience from one level to the next above LAST

    /// Throws if the table has no row for the level.
    LevelSetting(GameServices& services, int level);
    static bool exists(GameServices& services, int level);
    /// The level that a player with this experience has. `level` is the player's present level.
    static int reached(GameServices& services, int level, double exp);

    int level() const { return _row.get<int>("level"); }
    /// Experience at which the level is reached.
    double exp() const { return _row.get<double>("exp"); }
    /// Highest bet per line on ordinary machines.
    int64_t maxbet() const { return _row.get<int64_t>("maxbet"); }
    /// Highest bet per line on quest machines.
    int64_t questbet() const { return _row.get<int64_t>("questbet"); }
    /// The highest bet per line on a machine. On ordinary machines this is maxbet() times the machine's
    /// multiplier.
    int64_t highestBet(const SlotSetting& machine) const;
    int64_t reward() const { return _row.get<int64_t>("reward"); }
    int vp_reward() const { return _row.get<int>("vp_reward"); }
    int lines() const { return _row.get<int>("lines"); }

private:
    Value _row;
};

}
