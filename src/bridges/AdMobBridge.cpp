/*
 * Keeps one rewarded video ready and turns a watched one into coins. A load leads to the loaded
 * state, and a tap either plays the video at once or waits for the load that is under way. The
 * video's report then leads to a claim at the server, whose answer sets the count of videos left.
 * Failures meet in onAdFailed, which sets that count to 0, so that later taps are refused. initAd
 * must run first, since it starts the service, the first load and the question of consent.
 */
#include "bridges/AdMobBridge.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "Settings.h"
#include "base/Loose.h"
#include "bridges/NativeServices.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/debug/Console.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {
constexpr int NOT_AVAILABLE = 1502; ///< text: not available right now

/// The top bar's button that starts a video; null if no top bar is open.
Sprite* adButton() {
    // The banner is asked for only when there is a context manager, because service answers can
    // arrive while no scene exists.
    TopBanner* banner = Qel::hasContextManager() ? Qel::topBanner() : nullptr;
    return banner && banner->isOpened() ? dynamic_cast<Sprite*>(banner->adButton()) : nullptr;
}
}

AdMobBridge::AdMobBridge(Adverts& adverts) : _adverts(adverts) {}

void AdMobBridge::initAd() {
    _isAwaited = false; // the player who waited for a video has signed out
    _patience.end();
    if (!_adverts.supported()) {
        Console::println("Do Not Support Adverts");
        return onAdFailed();
    }
    _adverts.initialise([this] {
        Console::println("AdMob init complete");
        preloadAdReward();
    });
    requestConsent();
    Console::registerCommand("testGDPR", [this] { testConsent(); });
}

// --- the video

void AdMobBridge::preloadAdReward() {
    _video = Video::loading;
    _adverts.load(Qel::settings().adUnit(), [this](int error) {
        if (error != 0) {
            Console::println(fmt::format("Error{}", error));
            _video = Video::none;
            return onAdFailed();
        }
        _video = Video::loaded;
        // The flag is cleared as it is read, so one tap plays one video. If the wait has already
        // run out, the video stays loaded for the next tap.
        if (std::exchange(_isAwaited, false)) show();
    });
}

void AdMobBridge::showAdReward() {
    // A count of 0 also means an earlier failure. The tap then ends in onAdFailed, which shows the
    // message and hides the button.
    if (Qel::userData().adreward <= 0 || !_adverts.supported()) return onAdFailed();
    if (Sprite* button = adButton()) button->setTouchable(false);
    if (_video == Video::loaded) return show();
    // A video that comes much later would cover what the player does then. It is there for the next tap,
    // because a slow connection is no reason to lose the day's videos.
    constexpr int SECONDS = 15;
    _isAwaited = true;
    _patience.wait(SECONDS, [this] {
        _isAwaited = false;
        if (adButton()) Qel::showMessage(Qel::getString(NOT_AVAILABLE));
        resetAdButton();
    });
    // While a load is under way no second one starts; its callback finds _isAwaited set and plays
    // the video.
    if (_video == Video::none) preloadAdReward();
}

void AdMobBridge::show() {
    _video = Video::none;
    Console::println("AdMob Show");
    constexpr int SECONDS = 120;
    // If no report comes within two minutes, the button works again and a new video is loaded.
    _patience.wait(SECONDS, [this] {
        resetAdButton();
        preloadAdReward();
    });
    _adverts.show([this](Adverts::Report report) {
        _patience.end();
        switch (report) {
        // The button stays disabled here until service_onReward has the server's answer; a
        // dismissal without reward enables it at once.
        case Adverts::Report::rewarded: return claimReward();
        case Adverts::Report::dismissed:
            Console::println("AdMob user close");
            resetAdButton();
            return preloadAdReward();
        case Adverts::Report::failed: Console::println("AdMob failed"); return onAdFailed();
        }
    });
}

// --- consent; without consent the adverts are not personalised

void AdMobBridge::requestConsent(const std::string& testDevice) {
    _adverts.updateConsent(testDevice, [this](const std::string& error) {
        if (!error.empty()) return Console::println("ERROR: " + error);
        if (!_adverts.hasConsentForm()) return;
        _adverts.loadConsentForm([this](const std::string& failure) {
            if (!failure.empty()) return Console::println("loadFormFailureHandler: " + failure);
            if (_adverts.isConsentRequired())
                _adverts.showConsentForm([] { Console::println("formDismissedHandler"); });
        });
    });
}

/// Shows the consent form to a developer outside Europe.
void AdMobBridge::testConsent() {
    _adverts.resetConsent();
    _adverts.queryAdvertisingId([this](const std::string& id) { requestConsent(id); });
}

// --- the reward

void AdMobBridge::claimReward() {
    Console::println("AdMob reward");
    Qel::conn().adRewardService().send().onAnswer(
        [this](int error, const Value& reply) { service_onReward(error, reply); });
}

void AdMobBridge::service_onReward(int error, const Value& reply) {
    if (error != 0) return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {error}));
    const double reward = std::trunc(toNumber(reply["reward"]));
    // The new count must be stored before resetAdButton, which reads it for the badge.
    Qel::userData().adreward = toInt32(reply["count"]);
    resetAdButton();
    Qel::showGift(reward, [this] {
        // A load may have started since the reward was reported, for example by a dismissal, so
        // only the state none starts one.
        if (_video == Video::none) preloadAdReward();
    });
}

void AdMobBridge::onAdFailed() {
    _patience.end();
    _isAwaited = false;
    Qel::userData().adreward = 0;
    Sprite* button = adButton();
    if (!button) return;
    Qel::showMessage("No video is available today. Please come back tomorrow.");
    button->setVisible(false);
}

void AdMobBridge::resetAdButton() {
    Sprite* button = adButton();
    if (!button) return;
    button->setTouchable(true);
    // With a count of 2 the badge shows; with 0 it is hidden, but the button remains until the
    // next tap reaches onAdFailed.
    if (DisplayObject* badge = button->child("remind")) badge->setVisible(Qel::userData().adreward > 0);
}

}
