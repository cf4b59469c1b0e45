#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <vector>

namespace dunmire {

class Random;

/// What enters at the top of a reel whose cells move down one by one: any symbols with the machine's blanks
/// between them, and then the result, the lowest symbol first.
class CellFeed {
public:
    static constexpr int BLANK = 0, FILLERS = 6; ///< 1 to 6 stand in every machine

    CellFeed(int spacing, Random& random) : _spacing(spacing), _random(random) {}
    int filler() const;
    void play();
    /// The symbols of the window, from top to bottom.
    void stop(std::vector<int> result);
    /// The symbol of the cell that comes in above these.
    int enter(const std::vector<int>& cells);
    bool isDone() const { return _isStopping && _result.empty(); }

private:
    bool keepsDistance(const std::vector<int>& result) const;
    int _spacing;
    Random& _random;
    std::vector<int> _result; ///< still to come, the next one last
    bool _isStopping = false;
    bool _isRegular = true; ///< the result has its blanks where the fillers would have theirs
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
    void hiteSymbol(); ///< all of them

private:
    DisplayObject* picture(const char* prefix, int symbol) const;
    void refresh() { setSymbolId(_symbolId); }
    Ref<Sprite> _art; ///< layout "reel_symbols"
    int _symbolId = 1;
};

/// A column of the machines that stand side by side: a short belt of cells, which move one place at a time.
/// Says "stop" when it lands.
class OneReel : public Sprite {
public:
    static constexpr const char* STOP = "stop";

    /// The row "reelSetting", and the blanks between two symbols.
    OneReel(const Value& setting, int spacing);
    void dispose() override;

    bool isStop = true;    ///< told to stop, not landed yet
    bool isChance = false; ///< something is nearly won: it moves at the other speed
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
    std::vector<double> _places;         ///< of the cells at rest
    size_t _top = 0;                     ///< the first cell that is seen
    const ReelSymbol* _last = nullptr;   ///< the one with the top symbol of the result
    CellFeed _feed;
    Scope _moving;
};

}
