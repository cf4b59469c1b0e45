#pragma once
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

#include <optional>
#include <vector>

namespace dunmire {

class Clip;
class Reel;
class SpinResult;

/// What the reels of a machine in a room want of that machine.
class ReelsOwner {
public:
    virtual Context& context() = 0;
    virtual SpinResult* result() const = 0; ///< on which they stop
    virtual bool isFreeSpin() const = 0;
    virtual bool isShaking() const = 0; ///< wants to shake during its free spins
    virtual Point position() const = 0;
    virtual void setPosition(Point position) = 0;
    virtual void showScatterSymbolEffect(int cell, int symbol) = 0;
    virtual void closeScatterSymbolEffect() = 0;

protected:
    ~ReelsOwner() = default;
};

/// The reels of one machine: turns the machine's orders into theirs, and tells when each has landed and when
/// all that were told to stop have come to rest.
///
/// A single machine's orders and reports go over the application's bus. A machine of a room has an owner:
/// orders come on the owner, reports leave on this context. Cells are counted row by row from the top left.
class ReelsContext : public Context {
public:
    explicit ReelsContext(ReelsOwner* owner = nullptr);

    void open(const Value& args = {}) override;
    void close(const Value& args = {}) override;
    void onCreated() override;
    void onOpened() override;
    void onClosed() override;

    /// Repeats each reel's "change" on this context.
    void enableChangeEvent(bool flag);
    void setSlowFactor(double factor);
    /// A strip for each reel, none for a reel without; none at all: symbols come from the generator.
    void setReelSymbol(const Value& strips);
    Value getAllReelSymbols() const;
    bool isRealSymbols() const { return _isRealSymbols; }
    void setReelColor(Color color);

    int cols() const { return _cols; }
    Reel* reel(int number) const; ///< from 1; null when the layout has fewer
    /// -1 is the cell above the window in the last column.
    DisplayObject* getReelSymbol(int cell) const;
    Point getReelSymbolPosition(int cell) const;
    void hideSymbol(int cell);
    void showAllSymbol();
    std::vector<std::vector<int>> getCurrentReelSymbols() const;
    void addPreparatorySymbolToReel(int cell, const std::vector<int>& symbols);
    void clearPreparatorySymbolFromReel(int cell);

    /// The owner's spin is over.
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

    // --- only with an owner: what its scatters light up, and the shaking of its free spins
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
    std::optional<Point> _resting; ///< where the owner stands when it doesn't shake; only while it does
    std::vector<std::vector<int>> _lastSymbols;
    std::vector<int> _hidden; ///< cells that a win effect shows in their place
    Scope _shaking;
};

}
