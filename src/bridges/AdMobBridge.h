#pragma once
#include "base/Scope.h"

namespace dunmire {

class Adverts;
class ServiceEvent;

/// Videos for coins. The server counts how many the player may still watch today, and gives the coins.
class AdMobBridge : public Object {
public:
    explicit AdMobBridge(Adverts& adverts);
    void initAd();
    void showAdReward();

private:
    void claimReward();
    void service_onReward(const ServiceEvent& event);
    void fail();
    static void resetAdButton();

    Adverts& _adverts;
    Scope _claiming;
};

}
