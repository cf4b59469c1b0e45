#pragma once
#include "base/Value.h"

#include <functional>
#include <map>
#include <string>

namespace dunmire {

class BonusGame;
class Context;
class DefaultEffect;

/// Maps machine ids to the classes that play them: screen, bonus game, theme effect. The rows of the slot lists
/// name the classes. A machine without names gets the default classes and no effect.
class SlotManager {
public:
    using ScreenFactory = std::function<Ref<Context>()>;
    struct BonusArguments {
        std::string name; ///< prefix of the machine's sounds and resources
        Value payouts;    ///< settings of the bonus game in the machine's row
        int index = 0;
    };
    using BonusFactory = std::function<Ref<BonusGame>(const BonusArguments&)>;
    using EffectFactory = std::function<Ref<DefaultEffect>()>;

    /// Reads the classes from all slot lists. The slot lists must be loaded.
    void registerSlots();

    void setDefault(ScreenFactory screen, BonusFactory bonus);
    /// Sets the classes of a machine. Empty arguments leave the earlier classes in place.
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
