#include "SlotManager.h"

namespace dunmire {

namespace {
template <typename Factory>
const Factory& find(const std::map<int, Factory>& factories, int id, const Factory& fallback) {
    auto own = factories.find(id);
    return own == factories.end() ? fallback : own->second;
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
    static const EffectFactory none;
    return find(_effects, id, none);
}

}
