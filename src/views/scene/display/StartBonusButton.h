#pragma once
#include "scene/Sprite.h"

namespace dunmire {

/// What the start button of a bonus game does when it is pressed first: a sound, and if it is a mere picture,
/// it sinks for a moment. The button is its child "button"; the game listens to it itself.
class StartBonusButton : public Sprite {
public:
    StartBonusButton();
    int downPoint() const { return _downPoint; } ///< how far it sinks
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
