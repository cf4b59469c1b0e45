#pragma once
#include "simulation/BonusDraw.h"

namespace dunmire {

class SlotSetting;
class SpinResult;
class TestDefaultSpinResult;

/// What the list of a bonus game is worth.
struct BonusWorth {
    double score = 0; ///< coins for each coin bet on a line
    Value spins = {}; ///< or free spins: a block of a FreeSpinSession without its bet
};

/// A spin in which the rules of its machine have a say.
struct RuledSpin {
    SlotSetting& machine;
    Random& random;
    double bet;       ///< coins per line
    bool isScatter;   ///< a free spin that scatters or a bonus game have given
    Value freeSpins;  ///< the block of free spins that it belongs to, or none
    Value reply = {}; ///< of the server, once the wins are known
};

/// The rules of one machine, as far as they differ from those of a plain one: a list of prizes that the bonus
/// game adds up, free spins without wilds that stay, and windows drawn from the machine's strips or weights.
/// The records stand in machines/, a file a family. The local server and the offline answers play by them.
struct MachineRules {
    /// The record of a machine; a plain one if it has no rules of its own.
    static const MachineRules& of(int slotId);

    // --- its bonus game
    /// Draws the list that the bonus game plays with, from the machine's "bonus_payout".
    BonusDraw::Values (*bonus)(BonusDraw&) = nullptr;
    /// Draws values for the items that the player has not picked.
    BonusDraw::Values (*missed)(BonusDraw&, double myScore, int count) = nullptr;
    /// What the list is worth, if that is not its sum.
    BonusWorth (*worth)(SlotSetting&, const Value& list) = nullptr;
    /// The position in the list of what the free spins promise, which is never less than that of the free spins
    /// in which the bonus game is won.
    int promised = -1;
    bool isChoice = false; ///< the bonus game only chooses free spins, and missions don't count it
    bool hasMeter = false; ///< every spin fills a meter; a full one starts the bonus game on a bet of its own

    // --- its free spins
    /// Draws the value of the scatters' feature ("args2"), from the machine's "scatter_bonus".
    Value (*feature)(BonusDraw&) = nullptr;
    /// The wilds that the win of free spins brings, as FreeSpinWilds lays them.
    Value (*wilds)(SlotSetting&, const SpinResult& won) = nullptr;
    /// The cells that become wild with each free spin.
    Value (*moreWilds)(SlotSetting&, const SpinResult& played) = nullptr;
    /// Writes into the block of free spins what else they promise.
    void (*promise)(SlotSetting&, const SpinResult& won, Value block) = nullptr;
    bool hasFixedFreeSpins = false; ///< free spins win lines only: several windows turn at once

    /// Scatters in free spins draw the feature anew. Elsewhere it stays.
    bool renewsFeature = false;
    /// "args2" tells how many free spins were played: each pays more than the one before.
    bool countsFreeSpins = false;

    // --- its windows and wins
    void (*prepare)(const RuledSpin&) = nullptr; ///< before the window is drawn
    void (*change)(const RuledSpin&,
                   Value data) = nullptr; ///< the answer with its window, before its wins are found
    void (*number)(const RuledSpin&, Value window) = nullptr; ///< the window, after its wins were found
    /// The coins of its line and table wins.
    double (*win)(const RuledSpin&, const SpinResult&) = nullptr;
    /// The source of its windows, if that is not TestDefaultSpinResult itself.
    Ref<TestDefaultSpinResult> (*windows)(Ref<SlotSetting>) = nullptr;
};

BonusWorth worthOf(SlotSetting& machine, const Value& list);

}
