#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

#include <map>
#include <string>
#include <vector>

namespace dunmire {

class Reels;
class SpinResult;

/// Which of a machine's effects its result calls for: a key of the layouts' row "effectSetting". The kind of
/// its last special win, or else the highest number that its lines pay at least; "line" for none.
std::string slotEffect(const SpinResult* result, const Value& effectSetting, class PayTableData& payTable);

/// The machines of the screen: puts them to their places, hands each its result and waits until all have
/// stopped.
class SlotsModule : public SlotGameModule {
public:
    SlotsModule();
    void dispose() override;
    void spin(); ///< the effects of a new round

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
    std::vector<Ref<Sprite>> _leaving; ///< fade before they are disposed of
    Value _slotSetting, _effectSetting;
    int _stopCount = 0; ///< machines that still turn
    int _spinStartCount = 0;
};

/// What can move by itself on the screen, moves.
class ScenesModule : public SlotGameModule {
public:
    ScenesModule();
    void dispose() override;
};

}
