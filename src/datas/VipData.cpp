/*
 * Reads the advantages of a VIP level from the table "vip" and finds the level that a number of
 * points reaches. Rows are looked up by level, from 0; the type 1 marks the levels that maxLevel()
 * counts, and the type 0 ends the climb in getVipLevel().
 */
#include "datas/VipData.h"

#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/LevelSetting.h"
#include "utils/NumberUtil.h"

namespace dunmire {

// A level above the last one of type 1 is lowered to it.
VipData::VipData(GameServices& services, int level)
    : _services(services), _table(services.getData("vip")), _level(std::min(level, maxLevel())) {}

int VipData::maxLevel() const {
    int count = 0;
    while (row(count).get<int>("type") == 1) ++count;
    return count - 1;
}

int VipData::vipMax() const {
    // Counts the other types too, wherever they stand; the same table gives 6 here.
    auto levels = std::ranges::count_if(
        _table.entries(), [](const auto& entry) { return entry.value.template get<int>("type") != 0; });
    return int(levels) - 1;
}

bool VipData::isVipLevelMax(int level) const { return row(level + 1).get<int>("type") != 1; }

int VipData::getVipLevel(double points) const {
    int level = 0;
    // If level 1 needs 100 points and level 2 needs 500, then 300 points give 1 and exactly 500
    // give 2.
    for (Value next = row(1); next.get<int>("type") != 0 && next.get<double>("points") <= points;)
        next = row(++level + 1);
    return level;
}

std::array<std::string, 7> VipData::getVipValue(int level, int playerLevel) const {
    // Describes the level passed in, not that of this object.
    VipData vip(_services, level);
    double maxbet = double(LevelSetting(_services, playerLevel).maxbet());
    return {std::to_string(level), fmt::format("frame_{}", vip.frame_id()),
            // the small addition is needed because 0.29 * 100 is slightly less than 29
            fmt::format("{}%", int(vip.store() * 100 + 1e-9)), "x " + numberText(vip.dailyBonus()),
            NumberUtil::toCurrency(vip.specialBonus() * maxbet, ""), NumberUtil::toTime(vip.specialBonusTime()),
            NumberUtil::toCurrency(10000 * vip.snsGift())};
}

}
