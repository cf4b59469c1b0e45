#include "datas/LevelSetting.h"

#include "datas/GameServices.h"

#include <stdexcept>

namespace dunmire {

static std::string keyOf(int level) { return std::to_string(std::min(level, LevelSetting::LAST)); }

LevelSetting::LevelSetting(GameServices& services, int level) {
    _row = services.getDataRow("level", keyOf(level));
    if (_row.isNone()) throw std::runtime_error(fmt::format("no level {}", level));
    if (level > LAST) {
        _row = _row.clone();
        _row.set("exp", exp() + (level - LAST) * BEYOND);
    }
    _row.set("level", level);
}

bool LevelSetting::exists(GameServices& services, int level) {
    return services.hasDataRow("level", keyOf(level));
}

int LevelSetting::reached(GameServices& services, int level, double exp) {
    while (level < LAST && exists(services, level + 1) && exp >= LevelSetting(services, level + 1).exp())
        ++level;
    if (level < LAST || !exists(services, LAST)) return level;
    double beyond = (exp - LevelSetting(services, LAST).exp()) / BEYOND;
    return std::max(level, LAST + int(std::clamp(beyond, 0.0, 1e9)));
}

}
