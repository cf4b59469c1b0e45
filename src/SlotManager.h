#pragma once
#include "base/Value.h"

#include <functional>
#include <map>
#include <string>

namespace dunmire {

class BonusGame;
class Context;
class DefaultEffect;

/// Which classes play a machine: its screen, its bonus game, its theme effect. Filled from the slot lists,
/// whose rows name classes; a machine that names none gets the defaults, and no effect.
class SlotManager {
public:
    using ScreenFactory = std::function<Ref<Context>()>;
    struct BonusArguments {
        std::string name; ///< prefix of the machine's sounds and resources
        Value payouts;    ///< the machine's own settings of it
        int index = 0;
    };
    using BonusFactory = std::function<Ref<BonusGame>(const BonusArguments&)>;
    using EffectFactory = std::function<Ref<DefaultEffect>()>;

    /// Takes the classes from the rows of all slot lists, which must be loaded.
    void registerSlots();

    void setDefault(ScreenFactory screen, BonusFactory bonus);
    /// What is empty leaves the earlier entry as it was.
    void add(int id, ScreenFactory screen, BonusFactory bonus = {}, EffectFactory effect = {});
    const ScreenFactory& getSlotClass(int id) const;
    const BonusFactory& getBonusClass(int id) const;
    const EffectFactory& getEffectClass(int id) const; ///< empty when the machine has no effect of its own

private:
    ScreenFactory _defaultScreen;
    BonusFactory _defaultBonus;
    std::map<int, ScreenFactory> _screens;
    std::map<int, BonusFactory> _bonuses;
    std::map<int, EffectFactory> _effects;
};

}
