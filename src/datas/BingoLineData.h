#pragma once
#include "datas/BingoData.h"

namespace dunmire {

struct LinePlace {
    int lineIndex = 0; ///< in the machine's line table; 0 for ways
    int lineStart = 0; ///< position on the line where the run begins
};

/// A win on a payline, or on one of the ways.
class BingoLineData : public BingoData, public LinePlace {
public:
    BingoLineData(Win win, LinePlace place) : BingoData(std::move(win)), LinePlace(place) { type = TYPE_LINE; }
};

}
