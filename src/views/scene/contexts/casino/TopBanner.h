#pragma once
#include "orvo/scene/contexts/Context.h"
#include "views/scene/contexts/casino/BarEnds.h"

namespace dunmire {

class DisplayObject;
class UserInformation;

/// The bar at the top of the lobby and of every machine: the player's panel, and buttons for the other screens.
///
/// While it exists, it serves the commands with which the game opens the store ("showBuy"), the friends
/// ("showInvite", "showSendGiftUI") and the wheel of fortune ("showRotaryTableBonus").
class TopBanner : public Context {
public:
    TopBanner();
    UserInformation* userInformation() const;
    DisplayObject* adButton() const; ///< null when the layout has none
    void updatePlayerHead();         ///< to be called when the player has another picture
    void dispose(const Value& args = {}) override;

protected:
    void onOpened() override;

private:
    static void showStore();
    static void showWheel();
    void adButton_onTouched();

    BarEnds _ends{{"account", "toLobby", "userInformation", "buy", "adButton", "questInformation"}, {"offer"}};
};

}
