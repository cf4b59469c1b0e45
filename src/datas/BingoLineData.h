#pragma once
#include "datas/BingoData.h"

namespace dunmire {

struct LinePlace {
    int lineIndex = 0; ///< index in the machine's line table; 0 on machines that pay ways
    int lineStart = 0; ///< position on the line at which the winning symbols begin
};

/// A win on a payline or on a way.
class BingoLineData : public BingoData, public LinePlace {
public:
    BingoLineData(Win win, LinePlace place) : BingoData(std::move(win)), LinePlace(place) { type = TYPE_LINE; }
};

}
