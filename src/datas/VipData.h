#pragma once
#include "base/Value.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

namespace dunmire {

class GameServices;

/// Advantages of a VIP level, a row of the table "vip". Levels above the highest have the highest level's
/// advantages.
class VipData {
public:
    explicit VipData(GameServices& services, int level = 0);

    int vipLevel() const { return row().get<int>("vip"); }
    double dailyBonus() const { return row().get<double>("daily_bonus"); }
    /// The daily bonus for a basic amount, in whole coins.
    double dailyBonusOf(double coins) const { return std::round(dailyBonus() * coins); }
    double dailyMail() const { return row().get<double>("daily_mail"); }
    double promoteReward() const { return row().get<double>("pr_reward"); }
    double snsGift() const { return row().get<double>("sns_gift"); }
    /// A friend's gift for a basic amount, in whole coins.
    double giftOf(double coins) const { return std::round(snsGift() * coins); }
    double specialBonus() const { return row().get<double>("sp_bonus"); }
    /// The reward for watching a video, for the highest bet of the player's level.
    double videoReward(double maximumBet) const {
        return std::max(100'000.0, std::floor(specialBonus() * maximumBet / 20));
    }
    int specialBonusTime() const { return row().get<int>("sp_bonus_time"); } ///< seconds
    int points() const { return row().get<int>("points"); }
    /// Additional coins in the store, as a fraction.
    double store() const { return row().get<double>("store"); }
    /// The coins that the store sells for the price of a basic amount, in whole coins.
    double storeCoinsOf(double coins) const { return std::round((1 + store()) * coins); }
    int type() const { return row().get<int>("type"); }
    int frame_id() const { return row().get<int>("frame_id"); }

    // --- values of the whole table
    int maxLevel() const;
    int vipMax() const; ///< highest level of any type; can be above maxLevel()
    bool isVipLevelMax(int level) const;
    int getVipLevel(double points) const;
    int getVipFrameId(int level) const { return row(level).get<int>("frame_id"); }
    /// Texts for the advantages of a level: level, frame, store, daily bonus, special bonus at the player's own
    /// level, interval of the special bonus, value of a gift.
    std::array<std::string, 7> getVipValue(int level, int playerLevel) const;

private:
    Value row() const { return row(_level); }
    Value row(int level) const { return _table[std::to_string(level)]; }

    GameServices& _services;
    Value _table;
    int _level;
};

}
