#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/StopPlan.h"

#include <optional>

namespace dunmire {

class BingoChance;
class ReelsEffectContext;
class ScenesContext;
class SpinResult;

/// One of several machines that play side by side on one bet, as in a VIP room: reels, frames and wins of its
/// own. (SlotGameContext is a whole screen, that of a bingo hall.) Bet, lines and free spins are those of its
/// owner, the screen that has built it, which drives a round like this:
///
///     machine.dispatch(SlotEvent::SPIN, totalBet);    // its reels turn
///     machine.stopAllReel(result);                    // until "slot_all_reel_complete" comes from it
///     machine.playReelEffect();                       // when it has won
///
/// Its events are dispatched on the machine itself, so that they don't reach the other machines.
class SlotContext : public Context, public ISlotGame, private ReelsOwner {
public:
    /// `slotGame` is the owner, which must outlive the machine.
    SlotContext(ISlotGame& slotGame, int index);

    void stopAllReel(Ref<SpinResult> result);
    void stopForce() override; ///< the player wants to see the result now
    void playReelEffect();
    void slotReel_onComplete();

    // --- place; a machine that is open slides to its new place
    void setPosition(float x, float y, float scale);
    void startSetPosition(float x, float y, float scale);
    float x() const;
    float y() const;
    void setX(float value);
    void setY(float value);

    bool isShow() const { return _isShow; }
    bool shake = true; ///< true if the machine shakes during the owner's free spins

    ReelsEffectContext* reelsEffect() const;
    ScenesContext* foreground() const;
    ISlotGame& slotGame() const { return _slotGame; }
    SpinResult* result() const override { return _result.get(); }
    void setResult(Ref<SpinResult> result) { _result = std::move(result); }
    const int slotIndex; ///< place among the room's machines, from 0

    void onOpened() override;
    void close(const Value& args = {}) override;

    // --- ISlotGame: values come from the owner; functions that would change them do nothing
    Context& context() override { return *this; }
    BingoHandler* bingoHandler() override { return _slotGame.bingoHandler(); }
    IconFramesContext* frameContext() override;
    ReelsContext* reelsContext() override;
    NewSlot openNewSlot() const override { return _slotGame.openNewSlot(); }
    void setOpenNewSlot(NewSlot) override {}
    void exitSlot() override {}
    void spin() override {}
    void betMax() override {}
    void showPaytable() override {}
    double win() const override { return 0; }
    void setWin(double) override {}
    double bet() const override { return _slotGame.bet(); }
    void setBet(double) override {}
    int line() const override { return _slotGame.line(); }
    void setLine(int) override {}
    int maxLines() const override { return _slotGame.maxLines(); }
    int64_t maxBet() const override { return _slotGame.maxBet(); }
    void setMaxBet(int64_t) override {}
    int slotCount() const override { return _slotGame.slotCount(); }
    void setSlotCount(int) override {}
    bool isBusy() const override { return _slotGame.isBusy(); }
    bool isFreeSpin() const override { return _slotGame.isFreeSpin(); }
    bool isScatter() const override { return _slotGame.isScatter(); }
    bool isAutoSpin() const override { return _slotGame.isAutoSpin(); }
    void setAutoSpin(bool) override {}
    bool isPause() const override { return _slotGame.isPause(); }
    void setPause(bool) override {}

private:
    // --- ReelsOwner
    bool isShaking() const override { return shake; }
    Point position() const override { return {x(), y()}; }
    void setPosition(Point position) override;
    void showScatterSymbolEffect(int cell, int symbol) override;
    void closeScatterSymbolEffect() override;

    void orderStops(const std::vector<ReelStop>& stops);
    void reels_onStop();
    void reels_onRested();
    void finishStopping();

    struct Layer {
        Context* context;
        Point offset; ///< distance from the machine's place at a scale of 1
    };
    std::vector<Layer> layers(bool moving) const;
    void moveLayers(std::optional<float> x, std::optional<float> y);

    ISlotGame& _slotGame;
    Ref<SpinResult> _result;
    bool _isShow = false;
    int _stopIndex = 0;       ///< the next column to stop
    Ref<BingoChance> _chance; ///< a near win, which holds the last columns back
    bool _isFast = false;     ///< reels land with the sound of a near win
    struct Place {
        float x, y, scale;
    };
    std::optional<Place> _place; ///< where the machine goes each time it opens
};

}
