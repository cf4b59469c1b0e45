/*
 * Drives the advert bridge with a service that finishes loading when the test calls the stored
 * callback. The tests follow a request for a reward video from the tap to a late load, and check
 * whether the video is shown, kept or left alone.
 */
#include "bridges/AdMobBridge.h"
#include "bridges/NativeServices.h"
#include "datas/UserData.h"
#include "tests/support/GameFixture.h"

namespace dunmire {

namespace {

/// An advert service whose videos are loaded when the test says so.
struct SlowAdverts : Adverts {
    // Filled by load(), so a test may call it only after the bridge has asked for a video.
    std::function<void(int)> onLoaded;
    int shown = 0;
    bool supported() const override { return true; }
    void initialise(std::function<void()> onReady) override { onReady(); }
    void load(const std::string&, std::function<void(int)> call) override { onLoaded = std::move(call); }
    void show(std::function<void(Report)>) override { ++shown; }
    void updateConsent(const std::string&, OnDone) override {}
    bool hasConsentForm() const override { return false; }
    bool isConsentRequired() const override { return false; }
    void loadConsentForm(OnDone) override {}
    void showConsentForm(std::function<void()>) override {}
    void resetConsent() override {}
    void queryAdvertisingId(std::function<void(const std::string&)>) override {}
};

}

class Videos : public Game {};

TEST_F(Videos, ThatLoadSlowlyAreKeptForTheNextTap) {
    SlowAdverts adverts;
    const auto bridge = make<AdMobBridge>(adverts);
    Qel::userData().adreward = 5;
    bridge->initAd();
    bridge->showAdReward();
    // Long enough for the bridge to stop waiting, so the video that arrives next is stored and the
    // reward remains untouched.
    engine.advance(20);
    adverts.onLoaded(0);
    EXPECT_EQ(adverts.shown, 0) << "the player does something else by now";
    EXPECT_EQ(Qel::userData().adreward, 5);
    bridge->showAdReward();
    EXPECT_EQ(adverts.shown, 1);

    bridge->initAd();
    bridge->showAdReward();
    // The second sign-in has to cancel the request made just before it; otherwise the load would
    // show a video.
    bridge->initAd();
    adverts.onLoaded(0);
    EXPECT_EQ(adverts.shown, 1) << "another player has signed in, and has asked for nothing";
}

}
