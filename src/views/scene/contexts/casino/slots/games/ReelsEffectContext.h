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
    void closeWildSymbol(); ///< those that were kept in sight
    void showScatterSymbolEffect(int index, int symbolId, bool isPlay = false);
    void closeScatterSymbolEffect() { stop(); }

    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

protected:
    /// What shows that the symbol has won, already moving; empty when no layout has it.
    Ref<DisplayObject> getSymbolEffect(int iconId);
    /// A place on the layer, where the cell's symbol is.
    Sprite* getIconEffectContainer(int index);

private:
    Script showWins();
    /// Returns for how long.
    double showCells(const std::vector<int>& cells);
    bool isWild(int cell) const;
    bool isWildColumn(int column) const;
    int icon(int cell) const;
    void keepWild(int cell, bool isBig);
    void keepWinningWilds();
    void clearEffects();

    SlotContext& _machine;
    Ref<SpinResult> _result;                                         ///< what is shown
    std::map<std::string, std::vector<Ref<DisplayObject>>> _symbols; ///< not in use, by name
    std::map<int, Ref<Sprite>> _containers;                          ///< by cell and number of machines
    struct Wild {
        int cell;
        bool isBig;
        Ref<DisplayObject> clip;
    };
    std::vector<Wild> _wilds;
    Scope _showing;
};

}
