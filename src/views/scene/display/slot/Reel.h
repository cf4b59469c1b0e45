#pragma once
#include "base/Scheduler.h"
#include "scene/Sprite.h"
#include "views/scene/display/slot/ReelFeed.h"

#include <array>
#include <unordered_map>

namespace dunmire {

class Clip;
class SlotSetting;

/// One turning column of a machine. Its children in the layout are its cells, "symbol1" and so on from top to
/// bottom: one above the window, those of the window, one below. Each step takes the bottom cell to the top and
/// gives it the symbol that enters; ReelFeed says which.
///
/// It keeps its own time, so that it runs evenly whatever the frames do. Events: "change" at each step, "stop"
/// when the result is in place, "complete" when it has come to rest.
class Reel : public Sprite, public Animatable {
public:
    Reel();
    ~Reel() override;
    void dispose() override;

    /// Call it only on a reel that rests.
    void play();
    struct Stop {
        int delay = 1;         ///< steps until the result comes in
        double slowFactor = 1; ///< factor for the length of a step
    };
    /// Stops on these symbols, from top to bottom. Returns how many steps the reel turns freely before. Call it
    /// once per spin.
    int stop(std::span<const int> symbols, const Stop& stop);
    int stop(std::span<const int> symbols) { return stop(symbols, {}); }
    void resetDelay(const Stop& stop);
    void forceStop() { _feed.forceStop(); }
    bool isPlaying() const { return _feed.playing(); }

    double slowFactor() const { return _slowFactor; }
    void setSlowFactor(double factor);
    const std::vector<int>& reelSymbols() const { return _feed.strip(); }
    void setReelSymbols(std::vector<int> strip) { _feed.setStrip(std::move(strip)); }
    bool isRealReel() const { return _feed.hasStrip(); }
    void addPreparatorySymbols(std::span<const int> symbols) { _feed.prepare(symbols); }
    void clearPreparatorySymbols() { _feed.clearPrepared(); }
    int getStopIndex(std::span<const int> run) { return _feed.position(run); }

    /// The symbols of all cells from the top, including those outside the window.
    std::vector<int> getSymbolFromReels() const;
    void setSymbolToReels(std::span<const int> symbols);
    // For these functions, index 1 is the top row of the window.
    DisplayObject* getSymbolInstance(int index) const;
    Point getSymbolPosition(int index) const;
    void setSymbolVisible(int index, bool value); ///< does nothing if the cell's symbol has no picture
    void hideSymbol(int row);                     ///< row 0 is the top of the window
    void showAllSymbol();
    void setColor(Color color);

    int reelIndex() const { return _reelIndex; } ///< column, from 0
    void setReelIndex(int index) { _reelIndex = index; }

    void advanceTime(double seconds) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Called when the reel is added to the stage.
    virtual void stage_onAdded();
    /// Fills the cells from the bottom up, as they would have scrolled in.
    void initialize(SlotSetting* machine, SymbolConfig* symbols);
    // A cell's coordinate on the axis along which the reel turns.
    virtual float place(const DisplayObject& cell) const { return cell.y(); }
    virtual void setPlace(DisplayObject& cell, float value) const { cell.setY(value); }
    ReelFeed& feed() { return _feed; }
    virtual Clip* clipOf(DisplayObject& cell) const; ///< null if the cell is only shown or hidden

private:
    /// A movement of all cells by `distance` pixels.
    struct Push {
        float distance;
        double seconds;
    };
    void push(std::initializer_list<float> distances, double speed);
    void pushesDone();
    void step();
    void arrange(float offset);
    void show(DisplayObject& cell, int symbol);
    bool hasPicture(int symbol) const;
    int top() const;

    ReelFeed _feed;
    SymbolConfig* _symbols = nullptr;
    std::vector<DisplayObject*> _cells; ///< in their present order, from the top
    std::unordered_map<const DisplayObject*, int> _shown;
    std::vector<Point> _positions;   ///< of the cells on the stage, in layout order
    float _first = 0, _distance = 0; ///< place of the top cell at rest, and distance between two cells
    int _offset = 0;                 ///< number of cells above the window, minus one
    int _reelIndex = 0;
    double _slowFactor = 1;
    enum class Phase { rest, starting, turning, landing } _phase = Phase::rest;
    std::vector<Push> _pushes; ///< movements still to come, the next one last
    double _elapsed = 0;
    float _pushed = 0; ///< pixels that the completed movements have added up to
    bool _initialized = false;
};

}
