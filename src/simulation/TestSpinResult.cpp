/*
 * Creates the window generator that a machine's record asks for, or the default one, and connects
 * it to the free spin check.
 */
#include "simulation/TestSpinResult.h"

#include "simulation/MachineRules.h"

namespace dunmire {

Ref<TestDefaultSpinResult> TestSpinResult::create(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin) {
    const auto windows = MachineRules::of(setting->id()).windows;
    auto source = windows ? windows(setting) : make<TestDefaultSpinResult>(setting);
    source->setFreeSpinSource(std::move(isFreeSpin));
    return source;
}

}
