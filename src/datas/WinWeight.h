#pragma once
#include "base/Value.h"

#include <string_view>

namespace dunmire {

/// How big a win is, and so how loudly it is celebrated.
class WinWeight {
public:
    WinWeight() = delete;
    static constexpr int SOSO = 1, WIN = 2, BIG_WIN = 3, SUPER_WIN = 4;

    /// By the whole multiple of the bet. Never SUPER_WIN.
    static int getType(double totalWin, double bet = 1);
    /// VIP rooms: "soso", "win", "bigwin" or "superwin".
    static std::string_view getVipType(double payout);
    /// Rooms with tiers of their own, SlotSetting::winWeight(): the first row that holds the payout, or "".
    static std::string getBingoType(double payout, const Value& winWeight);
    /// The tier in a machine of that mode. Bingo halls need their own tiers; 0 where these have none,
    /// -1 for a word that is no tier.
    static int getWinType(int mode, int64_t payout, const Value& winWeight = {});
};

}
