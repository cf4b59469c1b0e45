#pragma once
#include "base/Value.h"

namespace dunmire {
class SlotSetting;
class SpinResult;
}

namespace dunmire::server {

struct Call;
class Player;

/// The player's quest at a quest machine, in the client's format. It is created if there is none.
/// "multiply" is set while its reward can be collected.
Value questOf(Player& player, SlotSetting& machine, Value state);

/// Updates the quest after a round. Only the answer to the round that completes the quest contains "multiply".
struct Round {
    const SpinResult& result;
    double bet; ///< total bet; 0 for a free spin
    bool isMaximum;
};
Value countForQuest(const Call& call, SlotSetting& machine, Value state, const Round& round);

/// Counts the coins of a bonus game for a quest for coins. If that is enough, the next round completes the
/// quest.
void countBonusForQuest(Value state, double win);

/// Pays weekly missions that were completed in an earlier week and not collected. Call it at a login, whose
/// answer contains all possessions.
void payOldMissions(const Call& call);

/// Collects the quest symbols of a round, for exchangeSymbols().
void collectSymbols(const Call& call, SlotSetting& machine, const SpinResult& result);

}
