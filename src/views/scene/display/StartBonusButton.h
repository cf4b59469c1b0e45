#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// Gives the start button of a bonus game, the child "button", a sound when it is first pressed. If the button
/// is a mere picture, it also sinks for a moment. The game itself listens to the button.
class StartBonusButton : public Sprite {
public:
    StartBonusButton();
    int downPoint() const { return _downPoint; } ///< pixels by which the button sinks
    void setDownPoint(int value) { _downPoint = value; }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    void button_onTriggered();
    void button_onTouch(TouchEvent& touch);
    int _downPoint = 0;
};

}
