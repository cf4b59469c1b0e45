#pragma once
#include "base/Value.h"
#include "datas/BingoData.h"

namespace dunmire {

/// The result of a spin: the server's answer, and the wins that were found in its window. Getters and setters
/// work on the answer itself.
class SpinResult : public Object {
public:
    using Wins = std::vector<Ref<BingoData>>;

    SpinResult(int64_t bet, int line, Value data);

    int64_t bet() const { return _bet; } ///< coins per line
    int line() const { return _line; }
    int64_t exp; ///< experience that the player gets for the spin
    bool isAutoSpin = false;

    // --- the server's answer
    const Value& data() const { return _data; }
    /// The window as received: icons, row by row. Empty if the answer has no window.
    std::vector<int> reels() const;
    double win() const { return _data.get<double>("win"); }
    void setWin(double value) { _data.set("win", value); }
    int64_t totalBet() const;
    int64_t payout() const;     ///< the win divided by the total bet, without fraction
    double jackpot() const;     ///< jackpot that was won, in coins
    double new_jackpot() const; ///< jackpot after the win, in coins
    int jackpot_id() const { return _data.get<int>("jp_id"); }
    /// Tier of the line wins, see WinWeight; a theme may change it before the celebration.
    int lineWinWeight() const;
    void setLineWinWeight(int value) { _data.set("lineWinWeight", value); }
    Value bonus() const { return _data["bonus"]; } ///< prizes and values for the bonus game, or none
    void setBonus(Value list) { _data.set("bonus", std::move(list)); }
    Value args2() const { return _data["args2"]; } ///< values for the theme's own feature
    void setArgs2(Value feature) { _data.set("args2", std::move(feature)); }
    Value quest() const { return _data["quest"]; }
    int scatter() const { return _data.get<int>("scatter"); } ///< free spins left
    bool isScatter() const;                                   ///< true if this spin was a free spin
    /// True if the offline answers have generated the result.
    bool isTest() const;

    // --- wins, in the order in which BingoHandler found them
    const Wins& bingos() const { return _bingos; }
    SpinResult& setBingo(Wins bingos);
    Ref<BingoData> getScatterBingo() const; ///< null if there is no scatter win
    Wins findBingosByType(int type) const;
    /// True if one of the winning cells contains the icon.
    bool hasSymbolInBingo(int icon) const;

private:
    int64_t _bet;
    int _line;
    Value _data;
    Wins _bingos;
};

}
