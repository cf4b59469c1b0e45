#pragma once
#include "views/scene/contexts/casino/BarEnds.h"
#include "views/scene/contexts/casino/slots/games/RoomScreen.h"

#include <map>
#include <vector>

namespace dunmire {

class ISlotGameModule;

/// The screen of a bingo hall, whose equal machines spin together on one bet. It manages the bet and the round;
/// everything else, including the machines, is a module or a child context that its layouts name.
///
/// A round: spin() asks the server and dispatches "slot_spin", which starts all reels. The answer is dispatched
/// as "slot_spin_result". After "slot_all_reel_complete" the wins are paid, and the layer "effect" celebrates
/// them. The end of the celebration ends the round.
class SlotGameContext : public RoomScreen {
public:
    static constexpr int BET_COUNT = 16;
    static constexpr int LINES = 5;

    SlotGameContext();
    ~SlotGameContext() override;

    void onCreated() override;
    void onOpened() override;
    void dispose(const Value& args = {}) override;
    void setAlign(const std::string& align) override;

    void spin() override;
    void stopForce() override { stop(); }
    void betMax() override;
    void setWin(double value) override;
    double bet() const override { return _bet; } ///< per line; one of the machine's levels, if it has any
    void setBet(double value) override;
    int line() const override { return _lines; }
    void setLine(int value) override;
    int maxLines() const override { return _lines; }
    void setMaxBet(int64_t value) override; ///< makes the bet ladder anew
    /// Does nothing if the machine allows fewer, or while a round runs.
    void setSlotCount(int value) override;
    bool isFreeSpin() const override { return false; }
    bool isScatter() const override { return false; }
    bool isAutoSpin() const override;
    void setAutoSpin(bool value) override; ///< false ends a series of automatic spins; true does nothing
    double machineBet() const override { return _bet * _lines; }

    // --- for the modules
    int betIndex() const { return _betIndex; }
    void setBetIndex(int value); ///< goes round at both ends of the ladder
    void stop();                 ///< shows the result at once

private:
    void results_onCome(const Value& reply) override;
    void reels_onComplete();
    void effect_onComplete();
    ISlotGameModule* module(std::string_view name) const;
    void placeBar();

    std::map<std::string, Ref<Object>, std::less<>> _slotModules;
    Value _results; ///< of the running round, a SpinResult for each machine
    std::vector<int64_t> _betArray;
    int _betIndex = 0, _lines = 0;
    double _bet = 0;
    float _barDrop = 0; ///< how much lower the control bar stands than in its layout
    BarEnds _barEnds{{"paytableButton"}, {"spinButton", "stopButton", "autoStopButton", "auto_select"}};
};

}
