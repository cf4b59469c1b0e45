#pragma once
#include "base/Value.h"

namespace dunmire {

class SlotSetting;
class SpinResult;

/// Wilds that themes leave on their reels for a series of free spins, or let walk over them, and other symbols
/// that stay where they land. The machines only show them; whoever draws the windows puts them there.
namespace FreeSpinWilds {

// --- cells of a window
Value cellsWith(int symbol, const SpinResult& result);
Value scatters(SlotSetting& machine, const SpinResult& result);
/// All cells of the columns in which the given cells lie.
Value columns(SlotSetting& machine, const Value& cells);

// --- what the records in machines/ promise, to be kept with the free spins
Value staying(Value cells);  ///< wilds, but not on special symbols
Value covering(Value cells); ///< wilds on whatever lies there
/// A wild column comes in with each spin at this column, so many in all, and each goes a step further.
Value walking(int from, int step, int walkers);
Value onScatters(SlotSetting& machine, const SpinResult& won);
Value noneYet(SlotSetting& machine, const SpinResult& won); ///< wilds come with the free spins
Value whereScattersWin(SlotSetting& machine, const SpinResult& played);

/// The wilds that the win of free spins brings; none for most machines.
Value begin(SlotSetting& machine, const SpinResult& won);
/// Lays them on the next window. Those that stay leave special symbols alone. False when there are none.
bool lay(SlotSetting& machine, const Value& wilds, Value window);
/// Adds cells to the wilds that stay.
void join(Value wilds, const Value& cells);
/// After each of the spins.
void next(SlotSetting& machine, Value wilds, const SpinResult& played);

}

}
