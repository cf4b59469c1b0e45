#pragma once
#include "base/Value.h"
#include "datas/BingoData.h"

namespace dunmire {

/// A spin: the server's reply, read and written where it lies, and the wins that were found in its window.
class SpinResult : public Object {
public:
    using Wins = std::vector<Ref<BingoData>>;

    SpinResult(int64_t bet, int line, Value data);

    int64_t bet() const { return _bet; } ///< per line
    int line() const { return _line; }
    int64_t exp; ///< experience that the spin earns
    bool isAutoSpin = false;

    // --- the reply
    const Value& data() const { return _data; }
    /// The window as received: icons, row by row. Empty when the reply has none.
    std::vector<int> reels() const;
    double win() const { return _data.get<double>("win"); }
    void setWin(double value) { _data.set("win", value); }
    int64_t totalBet() const;
    int64_t payout() const;     ///< the win in whole total bets
    double jackpot() const;     ///< coins
    double new_jackpot() const; ///< coins, after a jackpot win
    int jackpot_id() const { return _data.get<int>("jp_id"); }
    int lineWinWeight() const; ///< the tier of WinWeight; themes may write it before it is shown
    void setLineWinWeight(int value) { _data.set("lineWinWeight", value); }
    Value bonus() const { return _data["bonus"]; } ///< what the bonus game plays with, or none
    void setBonus(Value list) { _data.set("bonus", std::move(list)); }
    Value args2() const { return _data["args2"]; } ///< of the theme's own feature
    Value quest() const { return _data["quest"]; }
    int scatter() const { return _data.get<int>("scatter"); } ///< free spins left
    bool isScatter() const;                                   ///< was itself a free spin
    bool isTest() const;                                      ///< comes from the offline answers

    // --- its wins, in the order of evaluation
    const Wins& bingos() const { return _bingos; }
    SpinResult& setBingo(Wins bingos);
    Ref<BingoData> getScatterBingo() const; ///< or null
    Wins findBingosByType(int type) const;
    /// Whether a winning cell shows that icon.
    bool hasSymbolInBingo(int icon) const;

private:
    int64_t _bet;
    int _line;
    Value _data;
    Wins _bingos;
};

}
