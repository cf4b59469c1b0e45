/*
 * Turns the class names in the slot lists into factories, stored by machine id. Names are checked
 * once, in registerSlots, while objects are created only when a factory is called. Lookups fall
 * back to the defaults, or to an empty factory for effects.
 */
#include "SlotManager.h"

#include "Qel.h"
#include "base/Log.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "orvo/engine/ORVO.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"

namespace dunmire {

namespace {

/// The class that was registered under the name; empty for an unknown name.
SlotManager::ScreenFactory screenNamed(const std::string& name) {
    // An empty factory makes add skip this entry, so the machine falls back to the default screen.
    if (!ORVO::hasClass(name)) return {};
    return [name] { return Ref<Context>(dynamic_cast<Context*>(ORVO::create(name).get())); };
}

SlotManager::BonusFactory bonusNamed(const std::string& name) {
    if (!ORVO::hasClass(name)) return {};
    return [name](const SlotManager::BonusArguments& its) {
        Ref<Object> game = ORVO::create(name, Value::list({its.name, its.payouts, its.index}));
        // A registered class that is not a BonusGame gives null here, at creation, and not while
        // registering.
        return Ref<BonusGame>(dynamic_cast<BonusGame*>(game.get()));
    };
}

SlotManager::EffectFactory effectNamed(const std::string& name) {
    if (!ORVO::hasClass(name)) return {};
    return [name] { return Ref<DefaultEffect>(dynamic_cast<DefaultEffect*>(ORVO::create(name).get())); };
}

template <typename Factory>
const Factory& find(const std::map<int, Factory>& factories, int id, const Factory& fallback) {
    // The result is a reference, so the fallback must outlive the call; a temporary would dangle.
    auto own = factories.find(id);
    return own == factories.end() ? fallback : own->second;
}
}

void SlotManager::registerSlots() {
    setDefault(screenNamed("views.scene.contexts.casino.slots.games.SlotGame"),
               [](const BonusArguments& its) -> Ref<BonusGame> {
                   return make<DefaultBonusGame>(its.name, its.payouts, its.index);
               });
    for (const Ref<SlotSetting>& machine : Qel::services().slots().getAll()) {
        // The try block is inside the loop, so one faulty machine is logged and the others are
        // still registered.
        try {
            add(machine->id(), screenNamed(machine->slotClass()), bonusNamed(machine->bonusClass()),
                effectNamed(machine->effectClass()));
        } catch (const std::exception& error) {
            logError(std::string("registerSlot error: ") + error.what());
        }
    }
}

void SlotManager::setDefault(ScreenFactory screen, BonusFactory bonus) {
    _defaultScreen = std::move(screen);
    _defaultBonus = std::move(bonus);
}

void SlotManager::add(int id, ScreenFactory screen, BonusFactory bonus, EffectFactory effect) {
    if (screen) _screens[id] = std::move(screen);
    if (bonus) _bonuses[id] = std::move(bonus);
    if (effect) _effects[id] = std::move(effect);
}

const SlotManager::ScreenFactory& SlotManager::getSlotClass(int id) const {
    return find(_screens, id, _defaultScreen);
}
const SlotManager::BonusFactory& SlotManager::getBonusClass(int id) const {
    return find(_bonuses, id, _defaultBonus);
}
const SlotManager::EffectFactory& SlotManager::getEffectClass(int id) const {
    // Static, because the caller receives a reference to it.
    static const EffectFactory none;
    return find(_effects, id, none);
}

}
