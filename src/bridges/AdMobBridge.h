#pragma once
#include "base/Value.h"

#include <string>

namespace dunmire {

class Adverts;

/// Coins for watching a video, some times a day. One video is kept loaded; the server counts what was seen, and
/// pays. After any trouble there are no more adverts until the player's data is loaded anew.
class AdMobBridge : public Object {
public:
    explicit AdMobBridge(Adverts& adverts);
    void initAd();
    void showAdReward();

private:
    void preloadAdReward();
    void show();
    void requestConsent(const std::string& testDevice = {});
    void testConsent();
    void claimReward();
    void service_onReward(int error, const Value& reply);
    void onAdFailed();
    static void resetAdButton();

    Adverts& _adverts;
    enum class Video { none, loading, loaded } _video = Video::none;
    bool _isAwaited = false; ///< the player waits for it
};

}
