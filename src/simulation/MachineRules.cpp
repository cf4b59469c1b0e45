#include "simulation/MachineRules.h"

#include "datas/SlotSetting.h"
#include "simulation/machines/families.h"
#include "utils/RoomRules.h"

#include <cstdlib>
#include <iostream>
#include <unordered_map>

namespace dunmire {

namespace {

using Machines = std::unordered_map<int, MachineRules>; ///< by SlotId

/// A second record would be ignored, and its machine would play by the first. That ends the program, because no
/// game may be played by half of its rules.
void add(Machines& machines, int id, const MachineRules& rules) {
    if (machines.emplace(id, rules).second) return;
    std::cerr << "Machine " << id << " has two records of rules in src/simulation/machines, "
              << "or two names in src/definition/SlotId.h." << std::endl;
    std::abort();
}

}

const MachineRules& MachineRules::of(int slotId) {
    static const Machines MACHINES = [] {
        Machines machines;
        for (auto* family : {machines::totals, machines::ranges, machines::weights, machines::respins,
                             machines::choices, machines::features, machines::halls})
            for (const auto& [id, rules] : family()) add(machines, id, rules);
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
