#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/ISlotGame.h"

#include <array>
#include <vector>

namespace dunmire {

class FreeSpinContext;
class ServiceEvent;
class SlotContext;
class SlotSetting;

/// The room of a VIP machine: one to four copies of it side by side, on one bet. One question to the server
/// spins them all, free spins are played by all of them, and three jackpots hang over them.
///
/// A round: spin(), then the answer stops each machine on its own window; when all rest, the layer "effect"
/// celebrates the greatest thing among them, and then the coins are paid and the next spin begins, if one
/// follows. Wins of free spins are paid together, after the last one.
///
/// Its own changes (bet, lines, machines, automatic spins) go out on the room itself, for the widgets of its
/// control bar.
class VipSlotGame : public Context, public ISlotGame {
public:
    static constexpr int MACHINES = 4;
    static constexpr int64_t MIN_BET = 100;

    VipSlotGame();
    ~VipSlotGame() override;
    /// The one that is on screen, or null.
    static VipSlotGame* current();

    void open(const Value& args = {}) override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;
    void onDisposed() override;

    // --- ISlotGame; reels, frames and lines are those of the machines
    Context& context() override { return *this; }
    BingoHandler* bingoHandler() override { return _bingoHandler.get(); }
    LinesContext* lineContext() override { return nullptr; }
    IconFramesContext* frameContext() override { return nullptr; }
    ReelsContext* reelsContext() override { return nullptr; }
    EffectContext* effectContext() override { return nullptr; }
    NewSlot openNewSlot() const override { return _openNewSlot; }
    void setOpenNewSlot(NewSlot slot) override { _openNewSlot = slot; }
    void exitSlot() override;
    void spin() override;
    void stopForce() override; ///< shows the result at once, and ends automatic spins
    void betMax() override { setBet(double(_maxBet)); }
    void showPaytable() override;
    double win() const override { return _win; } ///< paid by the last round
    void setWin(double value) override { _win = value; }
    /// Per line, as one of the machine's levels. Bet, lines and machines stay as they are during a round and
    /// until its free spins are played.
    double bet() const override { return double(_bet); }
    void setBet(double value) override;
    int line() const override { return _line; }
    void setLine(int value) override;
    int maxLines() const override;
    int64_t maxBet() const override { return _maxBet; }
    void setMaxBet(int64_t value) override { _maxBet = value; }
    int slotCount() const override { return _slotCount; } ///< machines that play
    void setSlotCount(int value) override;
    bool isBusy() const override { return _isBusy; }
    bool isFreeSpin() const override { return _isFreeSpin; }
    bool isScatter() const override { return true; }
    bool isAutoSpin() const override { return _isAutoSpin; }
    void setAutoSpin(bool value) override;
    bool isPause() const override { return _isPause; }
    void setPause(bool value) override { _isPause = value; }

    // --- for the control bar and the celebrations
    SlotSetting& setting() const { return *_setting; }
    double machineBet() const; ///< what a spin costs on each of them
    double totalBet() const { return machineBet() * _slotCount; }
    void startAuto();
    void autoStop() { setAutoSpin(false); }
    void stop(); ///< the same as stopForce() without telling others
    int freeSpinCount() const { return _freeSpinCount; }
    Context* background() const;
    FreeSpinContext& freeSpinPanel() const { return *_freeSpinPanel; }
    SlotContext& machine(int index) const { return *_machines.at(size_t(index)); }

private:
    void initialize(const Value& reply);
    void arrange(int count);
    bool isFixed() const { return _isBusy || _isFreeSpin; }
    bool isReady() const;

    void startRound();
    void spin_onResult(ServiceEvent& event);
    void reel_onComplete();
    void celebrate(const Value& args);
    void effect_onComplete();
    void oneRound_onComplete();
    void settle();
    void setFreeSpinCount(int value);

    Ref<SlotSetting> _setting;
    Ref<BingoHandler> _bingoHandler;
    Ref<FreeSpinContext> _freeSpinPanel;
    std::array<Ref<SlotContext>, MACHINES> _machines;
    Value _args; ///< of the opening; none when it opens again
    NewSlot _openNewSlot;

    int64_t _bet = 0, _maxBet = 0;
    int _line = 0, _slotCount = MACHINES;
    bool _isBusy = true, _isAutoSpin = false, _isPause = false, _isLeft = false;
    bool _isFreeSpin = false;
    int _freeSpinCount = 0; ///< still to be played
    double _win = 0;
    double _owed = 0;            ///< the server has paid it, the player's coins don't show it yet
    bool _isAsked = false;       ///< the server has not answered yet
    bool _isForceStop = false;   ///< the player can't wait for the result
    int _resting = 0;            ///< machines whose reels have stopped in this round
    bool _isCelebrating = false; ///< the end of a celebration ends the round
    Scope::Id _waiting = 0;      ///< for machines that are still opening
};

}
