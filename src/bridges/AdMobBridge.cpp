#include "bridges/AdMobBridge.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "base/Loose.h"
#include "bridges/NativeServices.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/engine/debug/Console.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/events/ServiceEvent.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

namespace {
/// The button in the top bar from which it all begins; null when no bar is open.
Sprite* adButton() {
    TopBanner* banner = Qel::hasContextManager() ? Qel::topBanner() : nullptr;
    return banner && banner->isOpened() ? dynamic_cast<Sprite*>(banner->adButton()) : nullptr;
}
}

AdMobBridge::AdMobBridge(Adverts& adverts) : _adverts(adverts), _claiming(Qel::scheduler()) {}

void AdMobBridge::initAd() {
    if (_adverts.supported()) return _adverts.initialise();
    Console::println("Do Not Support Adverts");
    fail();
}

void AdMobBridge::showAdReward() {
    if (Qel::userData().adreward <= 0 || !_adverts.supported()) return fail();
    if (Sprite* button = adButton()) button->setTouchable(false);
    _adverts.show([weak = WeakRef<AdMobBridge>(this)](Adverts::Outcome outcome) {
        if (!weak) return;
        switch (outcome) {
        case Adverts::Outcome::watched: return weak->claimReward();
        case Adverts::Outcome::dismissed: return resetAdButton();
        case Adverts::Outcome::failed: return weak->fail();
        }
    });
}

void AdMobBridge::claimReward() {
    Console::println("AdMob reward");
    _claiming.end();
    _claiming.on(Qel::conn().adRewardService().send(), ServiceEvent::AD_REWARD, [this](Event& event) {
        _claiming.end();
        service_onReward(static_cast<ServiceEvent&>(event));
    });
}

void AdMobBridge::service_onReward(const ServiceEvent& event) {
    if (event.error() != 0) return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {event.error()}));
    const double reward = std::trunc(toNumber(event.data()["reward"]));
    Qel::userData().adreward = toInt32(event.data()["count"]);
    resetAdButton();
    auto popup = Qel::showImageMessage(Qel::getStringAndCombine(101, {NumberUtil::toCurrency(reward)}), {});
    popup->setOnComplete([reward, shown = WeakRef<MessagePopUp>(popup)] {
        Qel::userData().addToCoin(reward);
        if (shown && shown->okButton()) Qel::fadeOutCoin(reward, shown->okButton());
    });
}

void AdMobBridge::fail() {
    Qel::userData().adreward = 0;
    Sprite* button = adButton();
    if (!button) return;
    Qel::showMessage("Ad is not available today, please try it tomorrow.");
    button->setVisible(false);
}

void AdMobBridge::resetAdButton() {
    Sprite* button = adButton();
    if (!button) return;
    button->setTouchable(true);
    if (DisplayObject* badge = button->child("remind")) badge->setVisible(Qel::userData().adreward > 0);
}

}
