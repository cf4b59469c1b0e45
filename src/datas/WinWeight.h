#pragma once
#include "base/Value.h"

#include <string_view>

namespace dunmire {

/// The tier of a win, which decides how it is celebrated.
class WinWeight {
public:
    WinWeight() = delete;
    static constexpr int SOSO = 1, WIN = 2, BIG_WIN = 3, SUPER_WIN = 4;

    /// The tier of a win on ordinary machines, by the whole multiple of the bet. Never SUPER_WIN.
    static int getType(double totalWin, double bet = 1);
    /// The tier in VIP rooms: "soso", "win", "bigwin" or "superwin".
    static std::string_view getVipType(double payout);
    /// The tier in rooms with their own tiers, SlotSetting::winWeight(): the first row that contains the
    /// payout, or "".
    static std::string getBingoType(double payout, const Value& winWeight);
    /// The tier in a machine of the mode. Bingo halls need `winWeight`. The result is 0 if no row contains the
    /// payout, and -1 if the row names an unknown tier.
    static int getWinType(int mode, int64_t payout, const Value& winWeight = {});
};

}
