#pragma once
#include "views/scene/contexts/casino/slots/games/MachineScreen.h"

namespace dunmire {

class ServiceEvent;

/// The base of screens with several machines. All machines that play spin on one bet and with one command to
/// the server: ask() sends it, and results_onCome() gets the answer.
class RoomScreen : public MachineScreen {
public:
    static constexpr int64_t MIN_BET = 100;

    void close(const Value& args = {}) override;
    void dispose(const Value& args = {}) override;

    double win() const override { return _win; } ///< win of the last round, on all machines
    void setWin(double value) override { _win = value; }
    int64_t maxBet() const override { return _maxBet; }
    void setMaxBet(int64_t value) override { _maxBet = value; }
    int slotCount() const override { return _slotCount; } ///< number of machines that play
    bool isBusy() const override { return _isBusy; }

    virtual double machineBet() const = 0; ///< what a spin costs on one machine
    double totalBet() const { return machineBet() * _slotCount; }

protected:
    using MachineScreen::MachineScreen;

    /// To be called when the screen has opened: sets the machine's rules and sounds, and the highest bet of the
    /// player's level.
    void enter();
    void ask();
    /// Called with the server's answer, whose "resultData" has a SpinResult for each machine.
    virtual void results_onCome(const Value& reply) = 0;
    /// Returns what the server has paid since the last call and the player's coins don't contain yet.
    double collect() { return std::exchange(_owed, 0); }
    double roundWin() const { return _roundWin; } ///< what the server has paid for the last round
    void settle() override;

    int _slotCount = 0;
    int64_t _maxBet = 0;
    double _win = 0;
    bool _isBusy = false;

private:
    void spin_onResult(ServiceEvent& event);
    double _owed = 0, _roundWin = 0;
    bool _isAsked = false; ///< a spin was sent, its answer has not come yet
};

}
