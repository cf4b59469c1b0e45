#include "simulation/FreeSpinWilds.h"

#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"
#include "simulation/CountingScatters.h"

#include <algorithm>

namespace dunmire::FreeSpinWilds {

namespace {

constexpr int ORDINARY = 1; // a symbol's type in the pay table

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
    case SlotId::WEREWOLF:
    case SlotId::CHRISTMAS2019: return staying(scatters(machine, won));
    case SlotId::MAGIC_LAMP: return staying(columns(machine, scatters(machine, won)));
    case SlotId::SEA_MONSTER: {
        Value tops = Value::list();
        const Value reels = machine.scatterBonus()["wild"][int(won.args2().number()) - 1];
        for (int reel = 0; reel < int(reels.size()); ++reel) {
            if (reels[reel].number() != 0) tops.push(reel);
        }
        return Value::object({{"cells", columns(machine, tops)}, {"covers", true}});
    }
    case SlotId::BLUEBEARD: return staying(won.args2()[1].clone());
    case SlotId::SHARK:
    case SlotId::SCARECROW: return staying(Value::list());
    case SlotId::LITTLE_RED_RIDING_HOOD: return staying(CountingScatters::golden(won.data()["result"]));
    case SlotId::THE_WIZARD_OF_OZ: return Value::object({{"from", 0}, {"step", 1}, {"walkers", 1}});
    case SlotId::CHURCH: {
        const auto scatter = won.getScatterBingo();
        int place = 0;
        for (const Value& count : machine.scatterPayout().items()) {
            ++place;
            if (scatter && count.number() == double(scatter->payout))
                return Value::object({{"from", 4}, {"step", -1}, {"walkers", place}});
        }
        return {};
    }
    case SlotId::ZOMBIE3:
        return Value::object({{"from", 4}, {"step", -1}, {"walkers", int(scatters(machine, won).size()) - 2}});
    default: return {};
    }
}

Value promised(SlotSetting& machine, const Value& bonus) {
    if (machine.id() == SlotId::CHRISTMAS2) {
        Value last = Value::list();
        for (int reel = 0; reel < std::min(int(bonus[0].integer()), machine.cols()); ++reel)
            last.push(machine.cols() - 1 - reel);
        return Value::object({{"cells", columns(machine, last)}, {"covers", true}});
    }
    if (machine.id() != SlotId::RAGNAROK) return {};
    constexpr int SYMBOLS = 7, REELS[] = {2, 3, 1};
    const int outcome = int(bonus[0].integer());
    if (outcome < SYMBOLS) return Value::object({{"cells", Value::list()}, {"symbol", outcome + 1}});
    Value tops = Value::list();
    for (int i = 0; i <= outcome - SYMBOLS && i < 3; ++i) tops.push(REELS[i]);
    return Value::object({{"cells", columns(machine, tops)}, {"covers", true}});
}

bool lay(SlotSetting& machine, const Value& wilds, Value window) {
    if (wilds.isNone()) return false;
    const int wild = machine.payTable().wildId(), spin = wilds.get<int>("spin");
    const int staying = wilds.get<int>("symbol", wild);
    for (const Value& cell : wilds["cells"].items()) {
        if (wilds.get<bool>("covers") ||
            machine.payTable().symbolType(int(window[int(cell.integer())].integer()) - 1) == ORDINARY)
            window.set(size_t(cell.integer()), staying);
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
    if (const Value fever = machine.scatterBonus(); fever.has("feverIndex")) {
        const std::vector<int> window = played.reels();
        const size_t cell = size_t(fever.get<int>("feverIndex"));
        if (cell < window.size() && window[cell] == fever.get<int>("feverId")) {
            wilds.set("cells", fever["feverPosition"].clone());
            wilds.set("covers", true);
        }
        return;
    }
    Value cells = wilds["cells"], more = Value::list();
    if (wilds.has("symbol"))
        more = cellsWith(wilds.get<int>("symbol"), played);
    else if (machine.id() == SlotId::SCARECROW)
        more = cellsWith(machine.payTable().wildId(), played);
    else if (machine.id() == SlotId::NIGHT_OF_ZOMBIE ||
             ((machine.id() == SlotId::CHRISTMAS2019 || machine.id() == SlotId::WEREWOLF) &&
              played.getScatterBingo()))
        more = scatters(machine, played);
    for (const Value& cell : more.items()) {
        if (std::ranges::none_of(cells.items(), [&](const Value& other) { return other == cell; }))
            cells.push(cell);
    }
}

}
