#pragma once
#include "simulation/BonusDraw.h"

namespace dunmire {

class SlotSetting;
class SpinResult;
class TestDefaultSpinResult;

/// The value of a bonus game's list.
struct BonusWorth {
    double score = 0; ///< coins for each coin of the bet per line
    Value spins = {}; ///< free spins, if the game gives some: a block of FreeSpinSession without its bet
};

/// A spin as the rules of a machine see it.
struct RuledSpin {
    SlotSetting& machine;
    Random& random;
    double bet; ///< coins per line
    int line;
    /// A copy of the block of FreeSpinSession that is being played, as it was before the spin; none in a paid
    /// spin. Changes to it are lost.
    Value freeSpins = {};
    int jackpotSymbols = 0; ///< number of jackpot symbols to show, if the spin wins the jackpot
    /// True if scatters win as in free spins, see PayTableData::scatter_mode_base().
    bool isScatterMode = freeSpins.get<bool>("scatter");

    bool isFree() const { return freeSpins.isObject(); }
    /// True in free spins, false in paid and in lucky spins.
    bool isScatter() const { return freeSpins.get<bool>("scatter"); }
};

/// The rules of one machine, as far as they differ from the defaults: a list of prizes that the bonus game adds
/// up, free spins without wilds that stay, windows drawn from the machine's strips or weights. The records are
/// in machines/, one file for each family. The local server and the offline answers use them.
struct MachineRules {
    /// The record of a machine, or the defaults if it has none.
    static const MachineRules& of(int slotId);

    // --- the bonus game
    /// Draws the list of prizes for the bonus game, from the machine's "bonus_payout".
    BonusDraw::Values (*bonus)(BonusDraw&) = nullptr;
    /// Draws values for items that the player has not picked.
    BonusDraw::Values (*missed)(BonusDraw&, double myScore, int count) = nullptr;
    /// Computes the value of the list. Default: its sum.
    BonusWorth (*worth)(SlotSetting&, const Value& list) = nullptr;
    /// Position in the list of the value that the free spins keep, such as a factor. If the bonus game is won
    /// in free spins, the value never falls below theirs.
    int promised = -1;
    bool isChoice = false; ///< the bonus game only selects free spins; missions do not count it as a bonus game
    /// Spins fill a meter; when it is full, the bonus game starts at the meter's own bet.
    bool hasMeter = false;

    // --- free spins
    /// Draws the value of the scatters' feature, "args2", from the machine's "scatter_bonus".
    Value (*feature)(BonusDraw&) = nullptr;
    /// The wilds at the beginning of free spins, see FreeSpinWilds.
    Value (*wilds)(SlotSetting&, const SpinResult& won) = nullptr;
    /// Cells that a free spin adds to the wilds.
    Value (*moreWilds)(SlotSetting&, const SpinResult& played) = nullptr;
    /// Number of free spins that scatters win. Default: the payout of their number.
    int (*freeSpins)(const SpinResult& won) = nullptr;
    /// Writes additional fields into the block of free spins.
    void (*promise)(SlotSetting&, const SpinResult& won, Value block) = nullptr;
    bool hasFixedFreeSpins = false; ///< free spins win on lines only, because several windows turn at once

    /// True: scatters in free spins draw the feature's value again. False: it stays.
    bool renewsFeature = false;
    /// "args2" is the number of free spins played, because each pays more than the last.
    bool countsFreeSpins = false;

    // --- windows and wins; outcomeOf() calls them in this order
    /// Changes the drawn window, or the machine's settings, before the wins are found.
    void (*change)(const RuledSpin&, Value window) = nullptr;
    /// Computes the coins of the line and table wins; the result has their plain sum. It may also set "args2",
    /// and the number of free spins, which is the `payout` of the scatter win.
    double (*win)(const RuledSpin&, SpinResult&) = nullptr;
    /// Changes the icons of the window after the wins were found.
    void (*number)(const RuledSpin&, Value window) = nullptr;
    /// Creates the generator of windows. Default: TestDefaultSpinResult.
    Ref<TestDefaultSpinResult> (*windows)(Ref<SlotSetting>) = nullptr;
};

BonusWorth worthOf(SlotSetting& machine, const Value& list);

}
