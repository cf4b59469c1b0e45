/*
 * Turns a row of the table "weekly_quest" into the reward and the texts of a mission. The
 * constructor fetches the row, and the other methods read their numbers from it and combine them
 * with the current progress or with the level passed in.
 */
#include "datas/WeeklyQuest.h"

#include "datas/GameServices.h"
#include "datas/LevelSetting.h"
#include "definition/GameQuest.h"
#include "utils/NumberUtil.h"

namespace dunmire {

WeeklyQuest::WeeklyQuest(GameServices& services, int id, double progress, bool collected)
    : progress(progress), hasCollected(collected), _services(services),
      _row(services.getDataRow("weekly_quest", std::to_string(id))) {}

WeeklyQuest::Reward WeeklyQuest::reward(int playerLevel) const {
    const auto value = double(rewardValue());
    switch (rewardId()) {
    case 1:
    case 2: return {.coins = value};
    case 3: {
        // The value is a percentage of the step between two levels' exp(): with 1000 and 1500, a
        // value of 20 gives 500 * 20 * 0.01 = 100.
        const double way =
            LevelSetting(_services, playerLevel + 1).exp() - LevelSetting(_services, playerLevel).exp();
        return {.exp = way * value * 0.01};
    }
    case 4: return {.vipPoints = int(value)};
    case 6: return {.wheelSpins = int(value)};
    default: return {};
    }
}

std::string WeeklyQuest::aimHtmlString() const {
    if (!GameQuest::isCurrencyQuest(aimId()))
        return _services.getStringAndCombine(2500 + aimId(), {progress, aimValue()});
    return _services.getStringAndCombine(
        2500 + aimId(), {NumberUtil::toCurrency(progress), NumberUtil::toCurrency(aimValue())});
}

std::string WeeklyQuest::rewardHtmlString() const {
    std::string text;
    if (rewardId() > 0) {
        Value value = rewardValue();
        if (rewardId() == 1) value = NumberUtil::toCurrency(value.number());
        text = _services.getStringAndCombine(2600 + rewardId(), {value});
        // The break separates this text from the line that always follows, so an empty text gets
        // none.
        if (!text.empty()) text += "<br />";
    }
    return text + _services.getStringAndCombine(2602, {1});
}

}
