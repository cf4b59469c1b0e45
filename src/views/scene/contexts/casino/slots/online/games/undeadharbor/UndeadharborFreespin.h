#pragma once
#include "datas/SpinResult.h"
#include "orvo/scene/contexts/Context.h"

#include <vector>

namespace dunmire {

class ServiceEvent;
class SlotContext;
class SlotGame;
class WinEffect;

/// The free spins of the harbour: up to four machines turn at once, each with a spin of its own. The machine's
/// own screen is closed meanwhile, and counts and pays the spins all the same.
class UndeadharborFreespin : public Context {
public:
    explicit UndeadharborFreespin(SlotGame& machine);

    void onCreated() override;
    void open(const Value& count) override; ///< of the spins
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
    int _count = 0; ///< windows that play
    int _rounds = 0;
    double _totalWin = 0;
    std::vector<Ref<SpinResult>> _results; ///< of this round, one for each window
    int _rested = 0, _shownWins = 0;
    int _asked = 0;       ///< spins that the server has not answered
    double _stake = 0;    ///< of each
    bool _isOwed = false; ///< the server has paid them, the player's coins don't show it yet
    std::vector<Ref<WinEffect>> _effects;
};

}
