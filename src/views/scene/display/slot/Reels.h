#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <vector>

namespace dunmire {

class BingoChance;
class BingoData;
class OneReel;
class SlotSetting;
class SpinResult;

/// The reels of one of the machines that a SlotGameContext shows side by side. All start with "slot_spin" on
/// the bus; the columns then stop one after the other, or at once after "slot_stop_force".
///
/// Dispatches "slot_spin_start" when it has turned for a second, and "slot_stop_reel_complete" when all columns
/// have landed. After "show_slot_bingo_effect" on the bus it shows its wins until the next spin.
class Reels : public Sprite {
public:
    Reels();
    void dispose() override;

    // --- for the server's result; to be called in this order
    void setResult(Ref<SpinResult> result) { _lastResult = std::move(result); }
    void setBingoChance(Ref<BingoChance> chance); ///< null if there is no near win
    void stop();

    SpinResult* result() const { return _lastResult.get(); }
    void stopAllReels();

private:
    void spin();
    void bus_onStopForce();
    void stopNext();
    void stopReel(size_t column);
    void reel_onStop();
    void showChance(size_t from);
    void clearChance();
    void bus_onShowWins();
    Script showWins();
    void playEffects(const BingoData& win);
    double playTime(int symbol) const;

    SlotSetting& _machine;
    Value _reelSetting;
    std::vector<Ref<OneReel>> _reels; ///< from left to right
    Ref<SpinResult> _lastResult;
    Ref<BingoChance> _bingoChance;
    size_t _stopCount = 0; ///< columns that have landed
    bool _isSpinning = false, _isStopReelsForce = false;
    bool _isStop = false; ///< the result is there, and stopping has begun
    Scope::Id _delayStop = 0;
    Scope _round, _lights;
};

}
