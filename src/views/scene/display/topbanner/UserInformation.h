#pragma once
#include "base/Scope.h"
#include "scene/Sprite.h"

#include <vector>

namespace dunmire {

/// Who plays, and how they stand: picture, level, coins, experience, VIP frame, and the way to the missions.
/// Coins and experience count up to the latest value, wherever they are.
class UserInformation : public Sprite {
public:
    UserInformation();
    void dispose() override;

    void updatePlayerHead();                ///< the player has another picture
    double coins() const { return _coins; } ///< as shown, as is the next
    double exp() const { return _exp; }     ///< within the level that is shown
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
    int _level = -1; ///< that is shown; -1 before it has appeared
    Scope::Id _coinTween = 0;
    Scope _alive, _raising;
};

}
