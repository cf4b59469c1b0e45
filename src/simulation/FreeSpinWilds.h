#pragma once
#include "base/Value.h"

namespace dunmire {

class SlotSetting;
class SpinResult;

/// Wilds that themes leave on their reels for a series of free spins, or let walk over them, and other symbols
/// that stay where they land. The machines only show them; whoever draws the windows puts them there.
namespace FreeSpinWilds {

/// What the win of free spins brings, to be kept with them; none for most machines.
Value begin(SlotSetting& machine, const SpinResult& won);
/// What a bonus game brings to the free spins that it gives.
Value promised(SlotSetting& machine, const Value& bonus);
/// Lays them on the next window. Those that stay leave special symbols alone. False when there are none.
bool lay(SlotSetting& machine, const Value& wilds, Value window);
/// After each of the spins.
void next(SlotSetting& machine, Value wilds, const SpinResult& played);

}

}
