#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"

#include <vector>

namespace dunmire {

class ServiceEvent;
class SlotContext;
class SlotGame;
class WinEffect;

/// The free spins of the harbour: up to four windows turn at once, each with a spin of its own. The machine's
/// own screen is closed meanwhile, but still counts and pays the spins.
class UndeadharborFreespin : public Context {
public:
    explicit UndeadharborFreespin(SlotGame& machine);

    void onCreated() override;
    void open(const Value& count) override; ///< `count` is the number of free spins
    void onOpened() override;
    void dispose(const Value& args = {}) override;
    void onDisposed() override;

private:
    Script play();
    Script playRound();
    void spin_onResult(ServiceEvent& event);
    void slot_onRested(Event& event);
    void celebrate();
    void endEffects();
    void setRounds(int value);
    void setTotalWin(double value);

    static constexpr int WINDOWS = 4;
    SlotGame& _machine;
    std::vector<Ref<SlotContext>> _slots;
    int _count = 0; ///< number of windows that play
    int _rounds = 0;
    double _totalWin = 0;
    std::vector<Ref<SpinResult>> _results; ///< results of the present round, one for each window
    int _rested = 0, _shownWins = 0;
    int _asked = 0;       ///< spins without an answer from the server
    double _stake = 0;    ///< total bet of each spin
    bool _isOwed = false; ///< paid by the server, but not yet added to the player's coins
    std::vector<Ref<WinEffect>> _effects;
};

}
