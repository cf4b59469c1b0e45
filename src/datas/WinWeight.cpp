/*
 * Sorts a win into a tier number by one of three scales, chosen by the machine's mode. Two scales
 * yield words, which tierOf() turns into numbers; the third compares the multiple of the bet
 * directly.
 */
#include "datas/WinWeight.h"

#include "datas/SlotSetting.h"

namespace dunmire {

namespace {

// A word's index is its tier number, so the order must match SOSO to SUPER_WIN: "bigwin" gives 3.
int tierOf(std::string_view word) {
    constexpr std::array<std::string_view, 5> words = {"", "soso", "win", "bigwin", "superwin"};
    auto found = std::find(words.begin(), words.end(), word);
    return found == words.end() ? -1 : int(found - words.begin());
}

}

int WinWeight::getType(double totalWin, double bet) {
    // A win of 1499 at a bet of 100 is cut to 14 and stays WIN.
    double multiple = std::trunc(totalWin / std::max(bet, 1.0));
    return multiple >= 15 ? BIG_WIN : multiple >= 5 ? WIN : SOSO;
}

std::string_view WinWeight::getVipType(double payout) {
    return payout < 10 ? "soso" : payout < 20 ? "win" : payout < 50 ? "bigwin" : "superwin";
}

std::string WinWeight::getBingoType(double payout, const Value& winWeight) {
    for (const Value& row : winWeight.items()) {
        // A maximum of -1 means no upper limit.
        double max = row.get<double>("max");
        if (row.get<double>("min") <= payout && (max == -1 || payout < max)) return row["type"].text();
    }
    return "";
}

int WinWeight::getWinType(int mode, int64_t payout, const Value& winWeight) {
    if (mode == SlotSetting::VIP_ROOM) return tierOf(getVipType(double(payout)));
    if (mode == SlotSetting::BINGO_HALL) return tierOf(getBingoType(double(payout), winWeight));
    return getType(double(payout));
}

}
