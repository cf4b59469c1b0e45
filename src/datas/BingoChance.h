#pragma once
#include "datas/BingoData.h"

namespace dunmire {

/// Why the last reels run on: something is nearly won.
class BingoChance : public Object {
public:
    static constexpr int LINE = BingoData::TYPE_LINE, JACKPOT = BingoData::TYPE_JP,
                         BONUS = BingoData::TYPE_BONUS1, LUCKY = BingoData::TYPE_LUCKY,
                         TABLE = BingoData::TYPE_TABLE, SCATTER = BingoData::TYPE_SCATTER,
                         VIP_JP = BingoData::TYPE_VIPJP;

    BingoChance(int column, int type, int endColumn) : column(column), type(type), endColumn(endColumn) {}

    const int column; ///< so many reels stop as usual
    const int type;   ///< of win, as above
    /// The reel, counted from 1, whose stop ends the suspense; beyond the last one it lasts to the end.
    int endColumn;
    int64_t weight = 0; ///< of a line chance: what the full lines would pay, times the bet per line
    std::vector<Ref<BingoData>> bingoData; ///< the near wins

    int weightType() const; ///< a line chance's tier by its weight, else the type
};

}
