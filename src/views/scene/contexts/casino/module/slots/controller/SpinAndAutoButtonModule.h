#pragma once
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

namespace dunmire {

/// The spin button, and the buttons that replace it during a round. If the spin button is held for a second,
/// the player can choose a number of automatic spins.
class SpinAndAutoButtonModule : public SlotGameModule {
public:
    SpinAndAutoButtonModule();
    int autoCount() const { return _autoCount; } ///< automatic spins left
    void setAutoCount(int value) { _autoCount = value; }

private:
    void spinButton_onTouch(TouchEvent& touch);
    void openSelect();
    void closeSelect();
    void slide(float y, std::function<void()> onArrived);
    void stage_onTouch(TouchEvent& touch);
    void mark(const DisplayObject* entry);
    void bus_onSpin();
    void bus_onStopEnabled();
    void bus_onComplete();
    void rest();

    kit::Button *_spinButton, *_stopButton, *_autoStopButton;
    Sprite* _select;        ///< "auto_select"
    float _selectAbove = 0; ///< distance of the list above the spin button
    int _autoCount = 0;
    Scope::Id _delayId = 0;
    Scope _choosing;
};

}
