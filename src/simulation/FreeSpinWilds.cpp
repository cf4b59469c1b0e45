/*
 * Computes which cells of the next window are wild during free spins, from a small object stored
 * with the spins. `begin` asks the machine's rules for this object, `lay` writes it into a drawn
 * window, and `next` updates it from the played window. The object holds fixed `cells`, or the
 * start and step of moving columns, and its `spin` field counts the free spins already played.
 * Changes go into the object itself, so a caller that needs the old state must clone it first, as
 * `ofRoom` does.
 */
#include "simulation/FreeSpinWilds.h"

#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "simulation/MachineRules.h"

#include <algorithm>

namespace dunmire::FreeSpinWilds {

Value cellsWith(int symbol, const SpinResult& result) {
    Value cells = Value::list();
    const std::vector<int> window = result.reels();
    for (int cell = 0; cell < int(window.size()); ++cell) {
        if (window[size_t(cell)] == symbol) cells.push(cell);
    }
    return cells;
}
Value scatters(SlotSetting& machine, const SpinResult& result) {
    return cellsWith(machine.payTable().scatterId(), result);
}
Value wilds(SlotSetting& machine, const SpinResult& result) {
    return cellsWith(machine.payTable().wildId(), result);
}

Value columns(SlotSetting& machine, const Value& cells) {
    Value all = Value::list();
    // Cells are numbered row by row, so equal remainders mean the same column: with 5 columns and
    // three rows, cell 7 selects 2, 7 and 12.
    for (int cell = 0; cell < machine.reelCount(); ++cell) {
        if (std::ranges::any_of(cells.items(), [&](const Value& other) {
                return other.integer() % machine.cols() == cell % machine.cols();
            }))
            all.push(cell);
    }
    return all;
}

Value staying(Value cells) { return Value::object({{"cells", std::move(cells)}}); }
Value walking(int from, int step, int walkers) {
    return Value::object({{"from", from}, {"step", step}, {"walkers", walkers}});
}

Value onScatters(SlotSetting& machine, const SpinResult& won) { return staying(scatters(machine, won)); }
Value onWilds(SlotSetting& machine, const SpinResult& won) { return staying(wilds(machine, won)); }
Value noneYet(SlotSetting&, const SpinResult&) { return staying(Value::list()); }
Value whereScattersWin(SlotSetting& machine, const SpinResult& played) {
    return played.getScatterBingo() ? scatters(machine, played) : Value();
}

Value begin(SlotSetting& machine, const SpinResult& won) {
    const auto wilds = MachineRules::of(machine.id()).wilds;
    return wilds ? wilds(machine, won) : Value();
}

bool lay(SlotSetting& machine, const Value& wilds, Value window) {
    if (wilds.isNone()) return false;
    const int wild = machine.payTable().wildId(), spin = wilds.get<int>("spin");
    // The cells get the wild unless the object names another symbol to stay.
    const int staying = wilds.get<int>("symbol", wild);
    for (const Value& cell : wilds["cells"].items()) window.set(size_t(cell.integer()), staying);
    // each spin adds one wild column, and each wild column moves one reel further
    for (int walker = 0; walker < std::min(wilds.get<int>("walkers"), spin + 1); ++walker) {
        // From 4 with step -1 and 3 walkers, spin 2 gives columns 2, 3 and 4; spin 5 gives -1, 0
        // and 1, and the column that has left the window is skipped.
        const int column = wilds.get<int>("from") + wilds.get<int>("step") * (spin - walker);
        for (int cell = column; column >= 0 && column < machine.cols() && cell < machine.reelCount();
             cell += machine.cols())
            window.set(size_t(cell), wild);
    }
    return true;
}

void join(Value wilds, const Value& cells) {
    Value all = wilds["cells"];
    for (const Value& cell : cells.items()) {
        if (std::ranges::none_of(all.items(), [&](const Value& other) { return other == cell; }))
            all.push(cell);
    }
}

void next(SlotSetting& machine, Value wilds, const SpinResult& played) {
    if (wilds.isNone()) return;
    wilds.set("spin", wilds.get<int>("spin") + 1);
    if (const Value fever = machine.scatterBonus(); fever.has("feverIndex")) {
        const std::vector<int> window = played.reels();
        const size_t cell = size_t(fever.get<int>("feverIndex"));
        // The positions replace the list instead of joining it. The clone keeps later changes to
        // the cells out of the machine's settings.
        if (cell < window.size() && window[cell] == fever.get<int>("feverId"))
            wilds.set("cells", fever["feverPosition"].clone());
        return;
    }
    Value more = Value::list();
    if (wilds.has("symbol"))
        more = cellsWith(wilds.get<int>("symbol"), played);
    else if (const auto moreWilds = MachineRules::of(machine.id()).moreWilds)
        more = moreWilds(machine, played);
    join(wilds, more);
}

Value ofRoom(SlotSetting& room, const Value& before, std::span<const Ref<SpinResult>> round) {
    Value all = Value::list();
    for (const auto& result : round) {
        // The list is as long as the number of machines handled so far, so its size is the present
        // machine's index. A none entry is pushed too, to keep the places.
        Value wilds = before[all.size()].clone();
        if (wilds.isNone())
            wilds = begin(room, *result);
        else
            next(room, wilds, *result);
        all.push(wilds);
    }
    return all;
}

}
