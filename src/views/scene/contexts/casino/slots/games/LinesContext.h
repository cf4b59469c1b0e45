#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

/// The paylines of a machine, over its reels.
class LinesContext : public Context {
public:
    LinesContext(int rows, int cols, int lines) : _rows(rows), _cols(cols), _lines(lines) {}

    void showAllLine() {}
    void hideAllLine() {}
    /// Shows for a moment which lines are played.
    void slot_onLineInit(int /*line*/) {}

private:
    [[maybe_unused]] int _rows, _cols, _lines;
};

}
