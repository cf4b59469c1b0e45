#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// The win of a feature: beside its symbols a popup announces it, and the round goes on after a fixed time.
class FeatureEffect : public ReelEffect {
public:
    struct Look {
        const char* popup;   ///< row of "ui_pop"
        double labelSeconds; ///< until its label has come down
        double seconds;      ///< of the whole
    };
    FeatureEffect(SlotSetting& setting, ISlotGame* slotGame, const Look& look)
        : ReelEffect(setting, slotGame), _look(look) {}
    void play() override;

protected:
    void complete() override {} ///< how long the wins take doesn't matter

private:
    const Look _look;
};

class BonusEffect : public FeatureEffect {
public:
    explicit BonusEffect(SlotSetting& setting, ISlotGame* slotGame = nullptr)
        : FeatureEffect(setting, slotGame, {"bonus_effect_pop_ui", 0.5, 4}) {}
};

class LuckyEffect : public FeatureEffect {
public:
    explicit LuckyEffect(SlotSetting& setting, ISlotGame* slotGame = nullptr)
        : FeatureEffect(setting, slotGame, {"lucky_effect_pop_ui", 1, 6}) {}
};

}
