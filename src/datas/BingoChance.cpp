/*
 * Sorts a near win into a tier, and decides whether it is great enough to hold back reels.
 */
#include "datas/BingoChance.h"

#include "datas/WinWeight.h"

namespace dunmire {

int BingoChance::weightType() const { return type == LINE ? WinWeight::getType(double(weight)) : type; }

bool BingoChance::holdsBack(int columns) const {
    constexpr int WORTH_WAITING_FOR = 10;
    return column > 0 && column < columns && (type != LINE || weight > WORTH_WAITING_FOR);
}

}
