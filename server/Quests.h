#pragma once
#include "base/Value.h"

namespace dunmire {
class SlotSetting;
class SpinResult;
}

namespace dunmire::server {

struct Call;
class Player;

/// The quest that a player has at a quest machine, as the client knows it; made when there is none yet.
/// "multiply" is told while its reward waits.
Value questOf(Player& player, SlotSetting& machine, Value state);

/// The same after a round. "multiply" is told by the round that has finished it, and by no later one.
struct Round {
    const SpinResult& result;
    double bet; ///< all of it; 0 for a free spin
    bool isMaximum;
};
Value countForQuest(const Call& call, SlotSetting& machine, Value state, const Round& round);

/// Pays weekly missions that were finished in an earlier week and never collected. To be called at a login,
/// which tells the client what the player has.
void payOldMissions(const Call& call);

/// Quest symbols that the round has shown, for exchangeSymbols().
void collectSymbols(const Call& call, SlotSetting& machine, const SpinResult& result);

}
