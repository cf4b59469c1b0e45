/*
 * Reads a level's limits from the table and continues the levels beyond its last row by
 * calculation. The constructor and reached() must use the same step, or a level and its experience
 * would disagree.
 */
#include "datas/LevelSetting.h"

#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "definition/Base.h"

#include <stdexcept>

namespace dunmire {

static std::string keyOf(int level) { return std::to_string(std::min(level, LevelSetting::LAST)); }

LevelSetting::LevelSetting(GameServices& services, int level) {
    _row = services.getDataRow("level", keyOf(level));
    if (_row.isNone()) throw std::runtime_error(fmt::format("table \"level\" has no row {}", level));
    if (level > LAST) {
        // The row is shared, so without a copy the change would reach level 250 as well. Level 252
        // needs the experience of level 250 plus 2e13.
        _row = _row.clone();
        _row.set("exp", exp() + (level - LAST) * BEYOND);
    }
    _row.set("level", level);
}

int64_t LevelSetting::highestBet(const SlotSetting& machine) const {
    const double multiplier = machine.betMultiplier() > 0 ? machine.betMultiplier() : 1;
    return std::max<int64_t>(machine.isQuest() ? questbet() : int64_t(double(maxbet()) * multiplier),
                             Base::MIN_BET);
}

bool LevelSetting::exists(GameServices& services, int level) {
    return services.hasDataRow("level", keyOf(level));
}

int LevelSetting::reached(GameServices& services, int level, double exp) {
    // Climbing stops at the first gap in the table.
    while (level < LAST && exists(services, level + 1) && exp >= LevelSetting(services, level + 1).exp())
        ++level;
    if (level < LAST || !exists(services, LAST)) return level;
    double beyond = (exp - LevelSetting(services, LAST).exp()) / BEYOND;
    // The limit keeps the conversion within int, and a player never drops below the present level.
    return std::max(level, LAST + int(std::clamp(beyond, 0.0, 1e9)));
}

}
