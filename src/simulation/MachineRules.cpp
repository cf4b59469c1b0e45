#include "simulation/MachineRules.h"

#include "datas/SlotSetting.h"
#include "simulation/machines/families.h"
#include "utils/RoomRules.h"

#include <unordered_map>

namespace dunmire {

const MachineRules& MachineRules::of(int slotId) {
    static const std::unordered_map<int, MachineRules> MACHINES = [] {
        std::unordered_map<int, MachineRules> machines;
        for (auto* family : {machines::totals, machines::ranges, machines::weights, machines::respins,
                             machines::choices, machines::features, machines::halls})
            for (const auto& [id, rules] : family()) machines.emplace(id, rules);
        return machines;
    }();
    static const MachineRules PLAIN;
    const auto found = MACHINES.find(slotId);
    return found == MACHINES.end() ? PLAIN : found->second;
}

BonusWorth worthOf(SlotSetting& machine, const Value& list) {
    // a machine without a theme has the plain bonus game, whose list is added up
    const auto worth = machine.bonusClass().empty() ? nullptr : MachineRules::of(machine.id()).worth;
    if (!worth) return {.score = RoomRules::totalWin(list)};
    BonusWorth found = worth(machine, list);
    const int promised = MachineRules::of(machine.id()).promised;
    if (promised >= 0 && !found.spins.isNone()) found.spins.set("promised", list[promised]);
    return found;
}

}
