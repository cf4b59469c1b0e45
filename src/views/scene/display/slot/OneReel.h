#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <vector>

namespace dunmire {

class Random;

/// Chooses the symbols that enter at the top of a OneReel: random symbols with the machine's blanks between
/// them, and then the result, beginning with its lowest symbol.
class CellFeed {
public:
    static constexpr int BLANK = 0, FILLERS = 6; ///< symbols 1 to 6 exist on every machine

    CellFeed(int spacing, Random& random) : _spacing(spacing), _random(random) {}
    int filler() const;
    void play();
    /// `result` has the symbols of the window, from top to bottom.
    void stop(std::vector<int> result);
    /// Returns the symbol that enters above `cells`.
    int enter(const std::vector<int>& cells);
    bool isDone() const { return _isStopping && _result.empty(); }

private:
    bool keepsDistance(const std::vector<int>& result) const;
    int _spacing;
    Random& _random;
    std::vector<int> _result; ///< symbols still to come, the next one last
    bool _isStopping = false;
    bool _isRegular = true; ///< the result has its blanks where random symbols would have theirs
};

/// A cell of a reel. It has the pictures of all symbols, and shows one of them.
class ReelSymbol : public Sprite {
public:
    ReelSymbol();
    void dispose() override;
    int symbolId() const { return _symbolId; }
    /// 0 is a blank. A symbol without a picture leaves the cell empty and keeps the id.
    void setSymbolId(int value);
    void playEffect();
    void stopEffect();
    void hiteSymbol(); ///< hides the pictures of all symbols

private:
    DisplayObject* picture(const char* prefix, int symbol) const;
    void refresh() { setSymbolId(_symbolId); }
    Ref<Sprite> _art; ///< layout "reel_symbols"
    int _symbolId = 1;
};

/// A reel of a machine in a bingo hall: a short belt of cells, which move one place at a time. Dispatches
/// "stop" when it lands.
class OneReel : public Sprite {
public:
    static constexpr const char* STOP = "stop";

    /// `setting` is the row "reelSetting", `spacing` the number of blanks between two symbols.
    OneReel(const Value& setting, int spacing);
    void dispose() override;

    bool isStop = true;    ///< true from stop() until the next play()
    bool isChance = false; ///< true during a near win: the reel moves at "chanceSpeed"
    double speed() const { return isChance ? _chanceSpeed : _speed; } ///< seconds for one place

    void play();
    void stop(std::vector<int> result);
    void playSymbolEffect(int row);
    void stopSymbolEffect();

private:
    Script turn();
    void place(double part);
    void advance();
    std::vector<int> symbols() const;

    static constexpr size_t ROWS = 3;
    double _speed, _chanceSpeed;
    std::vector<Ref<ReelSymbol>> _cells; ///< from top to bottom
    std::vector<double> _places;         ///< y of each place for a cell, from top to bottom
    size_t _top = 0;                     ///< index of the first visible cell
    const ReelSymbol* _last = nullptr;   ///< the cell with the top symbol of the result; null until it enters
    CellFeed _feed;
    Scope _moving;
};

}
