#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"
#include "scene/Sprite.h"

#include <map>
#include <vector>

namespace dunmire {

class SlotContext;

/// The wins of one machine of a room, on its reels: all at once, then one after the other until it spins again.
/// It also lights the scatters that have landed, and keeps winning wilds in sight while the reels turn in free
/// spins.
///
/// Cells are counted row by row from the top left.
class ReelsEffectContext : public Context {
public:
    explicit ReelsEffectContext(SlotContext& slotContext);

    void play(Ref<SpinResult> spinResult);
    void stop();
    void closeWildSymbol(); ///< removes the wilds that were kept in sight
    void showScatterSymbolEffect(int index, int symbolId, bool isPlay = false);
    void closeScatterSymbolEffect() { stop(); }

    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

protected:
    /// The animation of a winning symbol, already started; null if no layout has it.
    Ref<DisplayObject> getSymbolEffect(int iconId);
    /// A container on this layer, at the place of the cell's symbol.
    Sprite* getIconEffectContainer(int index);

private:
    Script showWins();
    /// Shows the win of these cells, and returns for how many seconds.
    double showCells(const std::vector<int>& cells);
    bool isWild(int cell) const;
    bool isWildColumn(int column) const;
    int icon(int cell) const;
    void keepWild(int cell, bool isBig);
    void keepWinningWilds();
    void clearEffects();

    SlotContext& _machine;
    Ref<SpinResult> _result; ///< the result whose wins are shown
    /// Animations that are not in use, by name.
    std::map<std::string, std::vector<Ref<DisplayObject>>> _symbols;
    std::map<int, Ref<Sprite>> _containers; ///< containers by cell and number of machines
    struct Wild {
        int cell;
        bool isBig;
        Ref<DisplayObject> clip;
    };
    std::vector<Wild> _wilds;
    Scope _showing;
};

}
