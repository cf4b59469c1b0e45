#pragma once
#include "base/Scope.h"
#include "utils/BingoHandler.h"

namespace dunmire {

class SlotSetting;

/// What a player at a machine or in a room must have won: the lines of each window, evaluated anew, the
/// jackpots, and the prizes of each bonus game. The game and the server are compared elsewhere; this finds wins
/// that both forget.
class Reckoning {
public:
    /// At the machine where the player sits.
    Reckoning();
    /// The player has left that machine.
    bool isOver() const { return _isOver; }

    /// What is missing since the last call, or nothing. The machine must be at rest.
    std::string missing(double coins);

private:
    void countSpin(const Value& reply);
    void countWindow(const Value& icons, double told, double jackpot = 0);
    void countBonus(double win);

    Ref<SlotSetting> _machine;
    Ref<BingoHandler> _evaluator;
    double _coins;   ///< at the last call
    double _due = 0; ///< coins since then; rewards and gifts may add to them
    double _promised =
        0; ///< coins of the bonus game that is still to be played; 0 if it was won at an earlier visit
    std::string _faults;
    bool _isOver = false;
    Scope _listening;
};

}
