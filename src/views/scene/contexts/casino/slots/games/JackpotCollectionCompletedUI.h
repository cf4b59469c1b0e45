#pragma once
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

class DisplayObject;
class SlotSetting;

/// The celebration of a complete collection, over the screen of the collections. The constructor opens it. At
/// its end the machine's items are given back, so that the collection begins anew.
class JackpotCollectionCompletedUI : public Context {
public:
    /// Called once, with the button that ended the celebration; null if it was disposed before.
    using OnComplete = std::function<void(double reward, DisplayObject* button)>;
    JackpotCollectionCompletedUI(Ref<SlotSetting> slotSetting, double reward, OnComplete onComplete);
    ~JackpotCollectionCompletedUI() override;

    double prize() const { return _prize; } ///< the number on the screen, which counts up to the reward
    void setPrize(double value);
    static void giveBack(const SlotSetting& machine);

    void onCreated() override;
    void onOpened() override;
    void onClosed() override;
    void dispose(const Value& args = {}) override;

private:
    void countUp_onComplete();
    void shareButton_onTriggered(DisplayObject& button);
    void closeButton_onTriggered(DisplayObject& button);
    void finish(DisplayObject* button);

    Ref<SlotSetting> _slotSetting;
    double _reward, _prize = 0;
    OnComplete _onComplete;
    Scope::Id _counting = 0;
};

}
