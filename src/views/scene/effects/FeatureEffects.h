#pragma once
#include "views/scene/effects/ReelEffect.h"

namespace dunmire {

/// Shows the win of a feature: its symbols, and a popup that announces the feature. The round goes on after a
/// fixed time.
class FeatureEffect : public ReelEffect {
public:
    struct Look {
        const char* popup;   ///< row of "ui_pop"
        double labelSeconds; ///< seconds until the popup's label has come down
        double seconds;      ///< seconds until the round goes on
    };
    FeatureEffect(SlotSetting& setting, ISlotGame* slotGame, const Look& look)
        : ReelEffect(setting, slotGame), _look(look) {}
    void play() override;

protected:
    void complete() override {} ///< does nothing, because the effect ends after a fixed time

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
