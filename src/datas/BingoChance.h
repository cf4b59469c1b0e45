#pragma once
#include "datas/BingoData.h"

namespace dunmire {

/// A near win: the symbols of a great win are nearly complete, so the last reels run on longer.
class BingoChance : public Object {
public:
    static constexpr int LINE = BingoData::TYPE_LINE, JACKPOT = BingoData::TYPE_JP,
                         BONUS = BingoData::TYPE_BONUS1, LUCKY = BingoData::TYPE_LUCKY,
                         TABLE = BingoData::TYPE_TABLE, SCATTER = BingoData::TYPE_SCATTER,
                         VIP_JP = BingoData::TYPE_VIPJP;

    BingoChance(int column, int type, int endColumn) : column(column), type(type), endColumn(endColumn) {}

    const int column; ///< number of reels that stop at their usual times
    const int type;   ///< type of the win, as in BingoData
    /// Number of the reel, from 1, whose stop ends the suspense. Beyond the last reel: the suspense lasts to
    /// the end.
    int endColumn;
    int64_t weight = 0;                    ///< line wins only: what the complete lines pay, in bets per line
    std::vector<Ref<BingoData>> bingoData; ///< the near wins

    int weightType() const; ///< line wins: tier of `weight`; others: `type`
    /// True if reels are held back for it at a single machine, which has `columns` reels.
    bool holdsBack(int columns) const;
};

}
