#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

#include <map>
#include <string>
#include <vector>

namespace dunmire {

class Reels;
class SpinResult;

/// The effect for a machine's result: a key of the layouts' row "effectSetting". It is the kind of the last
/// special win, or else the highest number that the lines pay at least; "line" if there is none.
std::string slotEffect(const SpinResult* result, const Value& effectSetting, class PayTableData& payTable);

/// The machines of the screen: puts them in their places, gives each its result, and waits until all have
/// stopped.
class SlotsModule : public SlotGameModule {
public:
    SlotsModule();
    void dispose() override;
    void spin(); ///< shows the effects of a new round

private:
    struct Machine {
        Ref<Sprite> instance;
        Ref<Reels> reels;
    };
    void setCount(int count);
    Machine build(const Value& place) const;
    void handOut(const Value& reply);
    void reels_onStart(Event& event);
    void reels_onStop(Event& event);
    void clearEffects();
    void show(const Machine& machine, const std::string& effect);

    std::vector<Machine> _slots;
    std::vector<Ref<Sprite>> _leaving; ///< machines that fade out before they are disposed of
    Value _slotSetting, _effectSetting;
    int _stopCount = 0; ///< number of machines that still turn
    int _spinStartCount = 0;
};

/// Starts all clips, animation components and particle systems on the screen's root.
class ScenesModule : public SlotGameModule {
public:
    ScenesModule();
    void dispose() override;
};

}
