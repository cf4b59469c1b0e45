#pragma once
#include "base/Value.h"

#include <array>
#include <cmath>
#include <string>

namespace dunmire {

class GameServices;

/// What a VIP level is worth: a row of the table "vip". A level above the highest reads as the highest.
class VipData {
public:
    explicit VipData(GameServices& services, int level = 0);

    int vipLevel() const { return row().get<int>("vip"); }
    double dailyBonus() const { return row().get<double>("daily_bonus"); }
    /// The daily bonus in whole coins; the row alone tells what is to be multiplied.
    double dailyBonusOf(double coins) const { return std::round(dailyBonus() * coins); }
    double dailyMail() const { return row().get<double>("daily_mail"); }
    double promoteReward() const { return row().get<double>("pr_reward"); }
    double snsGift() const { return row().get<double>("sns_gift"); }
    double specialBonus() const { return row().get<double>("sp_bonus"); }
    int specialBonusTime() const { return row().get<int>("sp_bonus_time"); } ///< seconds
    int points() const { return row().get<int>("points"); }
    double store() const { return row().get<double>("store"); } ///< the extra share of bought coins
    int type() const { return row().get<int>("type"); }
    int frame_id() const { return row().get<int>("frame_id"); }

    // --- over the whole table
    int maxLevel() const;
    int vipMax() const; ///< rows of any type count, so it can be above maxLevel
    bool isVipLevelMax(int level) const;
    int getVipLevel(double points) const;
    int getVipFrameId(int level) const { return row(level).get<int>("frame_id"); }
    /// How the advantages of a level read: level, frame, store, daily bonus, special bonus at the player's own
    /// level, its interval, value of a gift.
    std::array<std::string, 7> getVipValue(int level, int playerLevel) const;

private:
    Value row() const { return row(_level); }
    Value row(int level) const { return _table[std::to_string(level)]; }

    GameServices& _services;
    Value _table;
    int _level;
};

}
