#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

#include <optional>
#include <vector>

namespace dunmire {

class Clip;
class Reel;
class SpinResult;

/// What ReelsContext needs from the machine of a room to which it belongs.
class ReelsOwner {
public:
    virtual Context& context() = 0;
    virtual SpinResult* result() const = 0; ///< the result on which the reels stop
    virtual bool isFreeSpin() const = 0;
    virtual bool isShaking() const = 0; ///< true if the machine shakes during free spins
    virtual Point position() const = 0;
    virtual void setPosition(Point position) = 0;
    virtual void showScatterSymbolEffect(int cell, int symbol) = 0;
    virtual void closeScatterSymbolEffect() = 0;

protected:
    ~ReelsOwner() = default;
};

/// The reels of one machine. Passes the machine's orders on to each Reel, and reports when a reel has landed
/// and when all reels that were told to stop are at rest.
///
/// A single machine's orders and reports are dispatched on the application's bus. A machine of a room is the
/// owner: its orders are dispatched on the owner, the reports on this context. Cells are counted row by row
/// from the top left.
class ReelsContext : public Context {
public:
    explicit ReelsContext(ReelsOwner* owner = nullptr);

    void open(const Value& args = {}) override;
    void close(const Value& args = {}) override;
    void onCreated() override;
    void onOpened() override;
    void onClosed() override;

    /// If set, each reel's event "change" is dispatched on this context, too.
    void enableChangeEvent(bool flag);
    void setSlowFactor(double factor);
    /// Sets a strip for each reel. A reel without one takes its symbols from the generator.
    void setReelSymbol(const Value& strips);
    Value getAllReelSymbols() const;
    bool isRealSymbols() const { return _isRealSymbols; }
    void setReelColor(Color color);

    int cols() const { return _cols; }
    Reel* reel(int number) const; ///< `number` counts from 1; null if the layout has fewer reels
    /// Cell -1 is above the window, in the last column.
    DisplayObject* getReelSymbol(int cell) const;
    Point getReelSymbolPosition(int cell) const;
    void hideSymbol(int cell);
    void showAllSymbol();
    std::vector<std::vector<int>> getCurrentReelSymbols() const;
    void addPreparatorySymbolToReel(int cell, const std::vector<int>& symbols);
    void clearPreparatorySymbolFromReel(int cell);

    /// To be called when the owner's spin is over: ends the shaking and the glows of scatters.
    void reels_onComplete();

private:
    struct Place {
        Reel* reel;
        int row;
    };
    Place place(int cell) const;
    template <typename F>
    void eachReel(F function) const;
    EventDispatcher& orders() const;
    EventDispatcher& reports();

    void slot_onSpin();
    void slot_onStopReel(Event& event);
    void slot_onResetDelay(Event& event);
    void slot_onStopForce();
    void slot_onChance(Event& event);
    void slot_onShowReelEffect(Event& event);
    void slot_onReelEffectComplete();
    void reel_onStop(Event& event);
    void reel_onComplete(Event& event);
    void reel_onChange(Event& event);

    // --- only with an owner: glows for scatters, and the shaking of free spins
    void showScatters(int column);
    void showScatterColumn(int column, bool isTurning);
    bool isScatter(int column, int row) const;
    void closeScatterGlows();
    Script shake();
    void endShaking();

    Clip* glow(int column) const; ///< null where the layout has none
    void showGlow(int column);
    void closeGlow(int column);
    void closeGlows();

    ReelsOwner* _owner;
    int _cols, _rows;
    int _stopping = 0; ///< reels that were told to stop and are not at rest yet
    int _scatterCount = 0;
    bool _isRealSymbols = false;
    std::optional<Point> _resting; ///< the owner's place before the shaking; empty while it doesn't shake
    std::vector<std::vector<int>> _lastSymbols;
    std::vector<int> _hidden; ///< cells whose symbols are hidden, because a win effect covers them
    Scope _shaking;
};

}
