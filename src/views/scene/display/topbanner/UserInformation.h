#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <vector>

namespace dunmire {

/// The player's panel in the bar: picture, level, coins, experience, VIP frame, and the button for the
/// missions. Coins and experience count from the number on the screen to the latest value.
class UserInformation : public Sprite {
public:
    UserInformation();
    void dispose() override;

    void updatePlayerHead();                ///< to be called when the player has another picture
    double coins() const { return _coins; } ///< the number on the screen
    double exp() const { return _exp; }     ///< the number on the screen, within the level that is shown
    void setCoins(double value);
    void setExp(double value);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void onAdded();
    void addMissionButton();
    void updateVipFrame();
    void showLevel(int level);
    void userData_onCoin(Event& event);
    void userData_onExp();
    void userData_onWeeklyQuestTime();
    Script raiseExp(std::vector<double> steps, int level);
    void onTouch(TouchEvent& touch);
    void setMissionBadge(bool value);

    double _coins = 0, _exp = 0, _needExp = 0;
    int _level = -1; ///< the level on the screen; -1 before the panel has appeared
    Scope::Id _coinTween = 0;
    Scope _alive, _raising;
};

}
