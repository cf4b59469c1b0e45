#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/ISlotGame.h"

#include <map>
#include <vector>

namespace dunmire {

class ISlotGameModule;
class ServiceEvent;
class SlotSetting;

/// A screen of one or more equal machines that spin together on one bet. It has the bet and the round;
/// everything else on it, the machines too, are modules and child contexts that its layouts name.
///
/// A round: spin() asks the server and says "slot_spin", on which all reels start. The answer goes out as
/// "slot_spin_result"; when "slot_all_reel_complete" says that all have stopped, the wins are paid and the
/// layer "effect" celebrates them. Its end is the end of the round.
class SlotGameContext : public Context, public ISlotGame {
public:
    static constexpr int BET_COUNT = 16;
    static constexpr int LINES = 5;
    static constexpr int64_t MIN_BET = 100;

    SlotGameContext();
    ~SlotGameContext() override;

    void open(const Value& args = {}) override;
    void onCreated() override;
    void onOpened() override;
    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;
    void onDisposed() override;

    // --- ISlotGame; it has no reels, lines, frames or effects of a single machine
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
    void stopForce() override { stop(); }
    void betMax() override;
    void showPaytable() override;
    double win() const override { return _win; } ///< of the last round, on all machines
    void setWin(double value) override;
    double bet() const override { return _bet; } ///< per line; one of the machine's levels, if it has any
    void setBet(double value) override;
    int line() const override { return _lines; }
    void setLine(int value) override;
    int maxLines() const override { return _lines; }
    int64_t maxBet() const override { return _maxBet; }
    void setMaxBet(int64_t value) override; ///< makes the bet ladder anew
    int slotCount() const override { return _slotCount; }
    /// More than the machine allows are not taken, and none while a round runs.
    void setSlotCount(int value) override;
    bool isBusy() const override { return _isBusy; }
    bool isFreeSpin() const override { return false; }
    bool isScatter() const override { return false; }
    bool isAutoSpin() const override;
    void setAutoSpin(bool value) override; ///< only ends a series
    bool isPause() const override { return _isPause; }
    void setPause(bool value) override { _isPause = value; }

    // --- for the modules
    int betIndex() const { return _betIndex; }
    void setBetIndex(int value); ///< goes round at both ends of the ladder
    double totalBet() const { return _bet * _lines * _slotCount; }
    void stop(); ///< shows the result at once

private:
    void startRound(double total);
    void spin_onResult(ServiceEvent& event);
    void reels_onComplete();
    void effect_onComplete();
    void settle();
    ISlotGameModule* module(std::string_view name) const;

    Ref<SlotSetting> _setting;
    Ref<BingoHandler> _bingoHandler;
    std::map<std::string, Ref<Object>, std::less<>> _slotModules;
    Value _args;    ///< of the opening
    Value _results; ///< of the running round, a SpinResult for each machine
    NewSlot _openNewSlot;
    std::vector<int64_t> _betArray;
    int _betIndex = 0, _lines = 0, _slotCount = 0;
    int64_t _maxBet = 0;
    double _bet = 0, _win = 0;
    double _owed = 0; ///< the server has paid it, the player's coins don't show it yet
    bool _isBusy = false, _isPause = false, _isLeft = false;
    bool _isAsked = false; ///< the server has not answered yet
};

}
