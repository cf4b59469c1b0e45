#pragma once
#include "views/scene/contexts/casino/slots/games/RoomScreen.h"

#include <array>
#include <deque>

namespace dunmire {

class FreeSpinContext;
class SlotContext;

/// The room of a VIP machine: one to four copies of it side by side, on one bet. One question to the server
/// spins them all, free spins are played by all of them, and three jackpots hang over them.
///
/// A round: spin() asks the server, and the answer stops each machine on its own window. When all rest, the
/// layer "effect" celebrates the greatest win. Then the coins are paid, and an automatic or free spin may
/// follow. Wins of free spins are paid together, after the last one.
///
/// Changes of bet, lines, number of machines and automatic spins are dispatched on the room itself, for the
/// widgets of its control bar.
class VipSlotGame : public RoomScreen {
public:
    static constexpr int MACHINES = 4;

    VipSlotGame();
    ~VipSlotGame() override;
    /// The VIP room on the screen, or null.
    static VipSlotGame* current();

    void onOpened() override;
    void dispose(const Value& args = {}) override;
    void onDisposed() override;

    void spin() override;
    void stopForce() override; ///< shows the result at once, and ends automatic spins
    void betMax() override { setBet(double(_maxBet)); }
    /// Per line, as one of the machine's levels. Bet, lines and machines stay as they are during a round and
    /// until its free spins are played.
    double bet() const override { return double(_bet); }
    void setBet(double value) override;
    int line() const override { return _line; }
    void setLine(int value) override;
    int maxLines() const override;
    void setSlotCount(int value) override;
    bool isFreeSpin() const override { return _isFreeSpin; }
    bool isScatter() const override { return true; }
    bool isAutoSpin() const override { return _isAutoSpin; }
    void setAutoSpin(bool value) override;
    double machineBet() const override;

    // --- for the control bar and the celebrations
    void startAuto();
    void autoStop() { setAutoSpin(false); }
    void stop(); ///< like stopForce(), but without STOP_REELS_FORCE on the bus
    int freeSpinCount() const { return _freeSpinCount; }
    Context* background() const;
    FreeSpinContext& freeSpinPanel() const { return *_freeSpinPanel; }
    SlotContext& machine(int index) const { return *_machines.at(size_t(index)); }

private:
    void initialize(const Value& reply);
    Script welcomeBack();
    void arrange(int count);
    bool isFixed() const { return _isBusy || _isFreeSpin; }
    bool isReady() const;

    void startRound();
    void results_onCome(const Value& reply) override;
    void reel_onComplete();
    void celebrate();
    void effect_onComplete();
    void oneRound_onComplete();
    void setFreeSpinCount(int value);

    Ref<FreeSpinContext> _freeSpinPanel;
    std::array<Ref<SlotContext>, MACHINES> _machines;

    int64_t _bet = 0;
    int _line = 0;
    bool _isAutoSpin = false, _isFreeSpin = false;
    int _freeSpinCount = 0;          ///< free spins that are still to be played
    bool _isForceStop = false;       ///< the player wants to see the result at once
    int _resting = 0;                ///< machines whose reels have stopped in this round
    std::deque<Value> _celebrations; ///< celebrations that wait; the round ends after the last one
    Scope::Id _waiting = 0;          ///< tries spin() again while machines are still opening
};

}
