#include "datas/BingoChance.h"

#include "datas/WinWeight.h"

namespace dunmire {

int BingoChance::weightType() const { return type == LINE ? WinWeight::getType(double(weight)) : type; }

}
