#pragma once
#include "simulation/MachineRules.h"
#include "simulation/TestDefaultSpinResult.h"

#include <utility>
#include <vector>

/// The records of all machines that have their own rules, one file for each family. MachineRules.cpp lists the
/// families.
namespace dunmire::machines {

using Family = std::vector<std::pair<int, MachineRules>>; ///< by SlotId

template <typename Source>
Ref<TestDefaultSpinResult> windows(Ref<SlotSetting> setting) {
    return make<Source>(std::move(setting));
}

Family totals();
Family ranges();
Family weights();
Family respins();
Family choices();
Family features();
Family halls();

}
