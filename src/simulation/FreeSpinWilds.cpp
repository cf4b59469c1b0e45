#include "simulation/FreeSpinWilds.h"

#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"

#include <algorithm>

namespace dunmire::FreeSpinWilds {

namespace {

constexpr int ORDINARY = 1; // a symbol's type in the pay table

Value scatters(SlotSetting& machine, const SpinResult& result) {
    Value cells = Value::list();
    const std::vector<int> window = result.reels();
    for (int cell = 0; cell < int(window.size()); ++cell) {
        if (window[size_t(cell)] == machine.payTable().scatterId()) cells.push(cell);
    }
    return cells;
}

/// All cells of the columns in which these lie.
Value columns(SlotSetting& machine, const Value& cells) {
    Value all = Value::list();
    for (int cell = 0; cell < machine.reelCount(); ++cell) {
        if (std::ranges::any_of(cells.items(), [&](const Value& other) {
                return other.integer() % machine.cols() == cell % machine.cols();
            }))
            all.push(cell);
    }
    return all;
}

}

Value begin(SlotSetting& machine, const SpinResult& won) {
    auto staying = [](Value cells) { return Value::object({{"cells", std::move(cells)}}); };
    switch (machine.id()) {
    case SlotId::DOOR_OF_HELL:
    case SlotId::NIGHT_OF_ZOMBIE:
    case SlotId::CHRISTMAS2019: return staying(scatters(machine, won));
    case SlotId::MAGIC_LAMP: return staying(columns(machine, scatters(machine, won)));
    case SlotId::BLUEBEARD: return staying(won.args2()[1].clone());
    case SlotId::THE_WIZARD_OF_OZ: return Value::object({{"from", 0}, {"step", 1}, {"walkers", 1}});
    case SlotId::ZOMBIE3:
        return Value::object({{"from", 4}, {"step", -1}, {"walkers", int(scatters(machine, won).size()) - 2}});
    default: return {};
    }
}

bool lay(SlotSetting& machine, const Value& wilds, Value window) {
    if (wilds.isNone()) return false;
    const int wild = machine.payTable().wildId(), spin = wilds.get<int>("spin");
    for (const Value& cell : wilds["cells"].items()) {
        if (machine.payTable().symbolType(int(window[int(cell.integer())].integer()) - 1) == ORDINARY)
            window.set(size_t(cell.integer()), wild);
    }
    // one comes in with each spin, and all go a reel further
    for (int walker = 0; walker < std::min(wilds.get<int>("walkers"), spin + 1); ++walker) {
        const int column = wilds.get<int>("from") + wilds.get<int>("step") * (spin - walker);
        for (int cell = column; column >= 0 && column < machine.cols() && cell < machine.reelCount();
             cell += machine.cols())
            window.set(size_t(cell), wild);
    }
    return true;
}

void next(SlotSetting& machine, Value wilds, const SpinResult& played) {
    if (wilds.isNone()) return;
    wilds.set("spin", wilds.get<int>("spin") + 1);
    const bool grows = machine.id() == SlotId::NIGHT_OF_ZOMBIE ||
                       (machine.id() == SlotId::CHRISTMAS2019 && played.getScatterBingo());
    if (!grows) return;
    Value cells = wilds["cells"];
    const Value more = scatters(machine, played);
    for (const Value& cell : more.items()) {
        if (std::ranges::none_of(cells.items(), [&](const Value& other) { return other == cell; }))
            cells.push(cell);
    }
}

}
