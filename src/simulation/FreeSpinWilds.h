#pragma once
#include "base/Value.h"

#include <span>

namespace dunmire {

class SlotSetting;
class SpinResult;

/// Wilds that stay on the reels during free spins, or move over them, and other symbols that stay. The windows
/// are drawn with these wilds in place; the machines' screens only show them.
namespace FreeSpinWilds {

// --- cells of a window, counted from 0 row by row
Value cellsWith(int symbol, const SpinResult& result);
Value scatters(SlotSetting& machine, const SpinResult& result);
Value wilds(SlotSetting& machine, const SpinResult& result);
/// All cells of the columns in which the given cells lie.
Value columns(SlotSetting& machine, const Value& cells);

// --- kinds of wilds; the result is stored with the free spins
/// Wilds that stay. They replace special symbols, too, because the player sees nothing but the wild there.
Value staying(Value cells);
/// Wild columns that move. Each spin adds one at column `from`, until there are `walkers`; each moves `step`
/// columns a spin.
Value walking(int from, int step, int walkers);
Value onScatters(SlotSetting& machine, const SpinResult& won);
Value onWilds(SlotSetting& machine, const SpinResult& won);
Value noneYet(SlotSetting& machine, const SpinResult& won); ///< no wilds at first; the free spins add them
Value whereScattersWin(SlotSetting& machine, const SpinResult& played);

/// The wilds at the beginning of free spins; none on most machines.
Value begin(SlotSetting& machine, const SpinResult& won);
/// Puts the wilds into the next window. False if there are no wilds.
bool lay(SlotSetting& machine, const Value& wilds, Value window);
/// Adds cells to the wilds that stay.
void join(Value wilds, const Value& cells);
/// Updates the wilds after a free spin.
void next(SlotSetting& machine, Value wilds, const SpinResult& played);
/// The wilds of all machines of a room for its next free spin. `before` has those of this round, if it was
/// free.
Value ofRoom(SlotSetting& room, const Value& before, std::span<const Ref<SpinResult>> round);

}

}
