#pragma once
#include "base/Scope.h"
#include "utils/BingoHandler.h"

namespace dunmire {

class SlotSetting;

/// Computes independently what a player must have won: line wins of each window, jackpots, and prizes of bonus
/// games. It finds wins that neither the game nor the server has paid, which a comparison of their coins can't
/// find.
class Reckoning {
public:
    /// Starts at the open machine.
    Reckoning();
    /// True after the player has left the machine.
    bool isOver() const { return _isOver; }

    /// The wins since the last call that were not credited, or an empty text. The machine must be at rest.
    std::string missing(double coins);

private:
    void countSpin(const Value& reply);
    void countWindow(const Value& icons, double told, double jackpot = 0);
    void countBonus(double win, bool isOffline);

    Ref<SlotSetting> _machine;
    Ref<BingoHandler> _evaluator;
    double _coins;   ///< coins at the last call of missing()
    double _due = 0; ///< coins that must have been credited since then; rewards and gifts can add to them
    /// Coins of the bonus game that is still to be played; 0 if it was won at an earlier visit.
    double _promised = 0;
    /// Bets that each cell of a table win pays in the alien machine's free spins, instead of the pay table's
    /// number, which can be higher. 0 in all other spins.
    double _cellWorth = 0;
    std::string _faults;
    bool _isOver = false;
    Scope _listening;
};

}
