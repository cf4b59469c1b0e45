#pragma once
#include "base/Value.h"
#include "bridges/Patience.h"

#include <string>

namespace dunmire {

class Adverts;

/// Rewards the player with coins for watching a video, a few times a day. One video is kept loaded. The server
/// counts the videos and pays. After any error no adverts are offered until the player's data is loaded again.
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
    bool _isAwaited = false; ///< true while the player waits for the video
    Patience _patience;
};

}
