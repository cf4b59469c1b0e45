/*
 * Reads the server's answer afresh on each call, so a value changed by a setter shows in the next
 * getter, and falls back to computed values where the answer has none. The wins come separately
 * through setBingo, and the searches below work on them.
 */
#include "datas/SpinResult.h"

#include "base/Loose.h"
#include "datas/WinWeight.h"

namespace dunmire {

/// The total bet. An answer can contain any number, so the product is limited to the largest integer.
static int64_t stakeOf(int64_t bet, int line) { return Value(double(bet) * line).wide(); }

// Experience follows bet times lines, even if the answer carries its own "totalBet".
SpinResult::SpinResult(int64_t bet, int line, Value data)
    : exp(stakeOf(bet, line)), _bet(bet), _line(line), _data(std::move(data)) {}

std::vector<int> SpinResult::reels() const {
    std::vector<int> icons;
    Value window = _data["result"];
    icons.reserve(window.size());
    for (const Value& icon : window.items()) icons.push_back(toInt32(icon));
    return icons;
}

int64_t SpinResult::totalBet() const {
    int64_t total = _data.get<int64_t>("totalBet");
    return total ? total : stakeOf(_bet, _line);
}

int64_t SpinResult::payout() const {
    int64_t total = totalBet();
    // A win of 5000 on a total bet of 2000 gives 2; a zero total gives 0 instead of a division by
    // zero.
    return total ? Value(win() / double(total)).wide() : 0;
}

double SpinResult::jackpot() const { return _data.get<double>("jp") / 100; }
double SpinResult::new_jackpot() const { return _data.get<double>("new_jp") / 100; }

int SpinResult::lineWinWeight() const {
    int tier = _data.get<int>("lineWinWeight");
    // Tier 0 counts as missing, so setLineWinWeight(0) brings back the tier derived from payout().
    return tier ? tier : WinWeight::getType(double(payout()));
}

bool SpinResult::isScatter() const { return truthy(_data["isScatter"]); }
bool SpinResult::isTest() const { return truthy(_data["test"]); }

SpinResult& SpinResult::setBingo(Wins bingos) {
    _bingos = std::move(bingos);
    return *this;
}

Ref<BingoData> SpinResult::getScatterBingo() const {
    for (const auto& win : _bingos) {
        if (win->type == BingoData::TYPE_SCATTER) return win;
    }
    return {};
}

SpinResult::Wins SpinResult::findBingosByType(int type) const {
    Wins found;
    for (const auto& win : _bingos) {
        if (win->type == type) found.push_back(win);
    }
    return found;
}

bool SpinResult::hasSymbolInBingo(int icon) const {
    auto window = reels();
    for (const auto& win : _bingos) {
        for (int cell : win->winLine) {
            // As size_t a negative cell becomes huge, so one comparison rejects it along with
            // cells past the end.
            if (size_t(cell) < window.size() && window[size_t(cell)] == icon) return true;
        }
    }
    return false;
}

}
