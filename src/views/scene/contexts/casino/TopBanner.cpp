/*
 * Runs the bar at the upper edge and opens the screens that console commands ask for. onOpened
 * fits the ends to the screen and connects the commands; a shortage of money goes through the
 * command for the store. showStore and showWheel follow one pattern: stop if menus are refused,
 * get the context, attach listeners if it is new, then open it. The video offer goes another way,
 * through a message popup.
 */
#include "views/scene/contexts/casino/TopBanner.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/GameServices.h"
#include "datas/LevelSetting.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/events/UIEvent.h"
#include "scene/Engine.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/topbanner/BaseButton.h"
#include "views/scene/display/topbanner/Menu.h"
#include "views/scene/display/topbanner/UserInformation.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

TopBanner::TopBanner() : Context("ui", "top_ui") { setAlign("top"); }

UserInformation* TopBanner::userInformation() const {
    return root() ? root()->child<UserInformation>("userInformation") : nullptr;
}

DisplayObject* TopBanner::adButton() const { return root() ? root()->child("adButton") : nullptr; }

void TopBanner::updatePlayerHead() {
    if (auto* panel = userInformation()) panel->updatePlayerHead();
}

void TopBanner::onOpened() {
    _ends.fit(*root());
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { _ends.fit(*root()); });
    // the title makes room for buttons that are visible only at times
    const auto isThere = [this](const char* name) {
        const DisplayObject* button = root()->child(name);
        return button && button->visible();
    };
    // Visible only if neither of the two buttons is; a missing button counts as hidden.
    if (DisplayObject* title = root()->child("title"))
        title->setVisible(!isThere("questInformation") && !isThere("offer"));
    Console::serve(alive, CommandName::SHOW_BUY, showStore);
    Console::serve(alive, CommandName::SHOW_INVITE, [] { MenuScreens::open(ContextName::GIFT, 1); });
    Console::serve(alive, CommandName::SHOW_SEND_GIFT_UI, [] { MenuScreens::open(ContextName::GIFT); });
    Console::serve(alive, CommandName::SHOW_ROTARY_TABLE_BONUS, showWheel);
    shown.on(Qel::eventBus(), SlotEvent::MONEY_NOT_ENOUGH,
             [](Event&) { Console::callCommand(CommandName::SHOW_BUY); });
    if (DisplayObject* button = adButton()) {
        auto* drawer = root()->child<Menu>("menu");
        button->setVisible(!drawer || !drawer->isOut()); // the drawer has begun to open before the bar was open
        if (auto* badge = static_cast<Sprite*>(button)->child("remind"))
            badge->setVisible(Qel::userData().adreward > 0);
        shown.on(*button, SceneEvent::TOUCH, [this](Event& event) {
            if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) adButton_onTouched();
        });
    }
}

void TopBanner::dispose(const Value& args) {
    // This must come before the base class disposes of the layout. A copy of the list is walked,
    // since disposing of a child can change the original.
    if (root()) {
        // while the bar is being disposed of, a tap on a button must do nothing
        for (const auto& child : std::vector(root()->children().begin(), root()->children().end())) {
            if (dynamic_cast<BaseButton*>(child.get())) child->dispose();
        }
    }
    Context::dispose(args);
}

// --- what it opens

void TopBanner::showStore() {
    const char* name = ContextName::CREDIT;
    // The function hands itself to afterDisposal and stops here if that takes the call over.
    if (MenuScreens::areRefused() || MenuScreens::afterDisposal(name, showStore)) return;
    // Read before get, so that it tells whether the context was there before this call. A screen
    // that is used again already has its listeners, and a second set would handle each press
    // twice.
    const bool isNew = !Qel::contextManager().hasContext(name);
    auto* store = dynamic_cast<StoreScreen*>(MenuScreens::get(name));
    if (!store) return;
    if (isNew) {
        store->answerBackKey();
        // The close button is looked up only when opening is complete, as it may be null before.
        store->listen(UIEvent::OPEN_COMPLETED, [store, name](Event&) {
            if (!store->closeButton()) return;
            store->closeButton()->listen(SceneEvent::TRIGGERED, [store, name](Event&) {
                // A second press may arrive after the first has disposed of the screen.
                if (store->isDisposed()) return;
                Qel::soundManager().play(SoundName::CLICK);
                Qel::contextManager().dispose(name);
                // An offer follows only if the player leaves without a purchase.
                if (!store->hasPurchased()) Qel::showOffer();
            });
        });
    }
    Qel::contextManager().open(name);
}

void TopBanner::showWheel() {
    const char* name = ContextName::ROTARY_TABLE_BONUS;
    if (MenuScreens::areRefused() || MenuScreens::afterDisposal(name, showWheel)) return;
    const bool isNew = !Qel::contextManager().hasContext(name);
    auto* wheel = dynamic_cast<WheelScreen*>(MenuScreens::get(name));
    // Unlike the store, a wheel that is already open is left alone.
    if (!wheel || wheel->isOpened()) return;
    if (isNew) {
        wheel->listen(UIEvent::OPEN_COMPLETED, [wheel, name](Event&) {
            auto leave = [wheel, name](Event& event) {
                // Serves two kinds of event: a touch counts only when it begins, while TRIGGERED
                // from the back key is no touch, gives null here and passes on.
                auto* touch = dynamic_cast<TouchEvent*>(&event);
                if (touch && touch->phase() != TouchEvent::Phase::began) return;
                // A running wheel can't be left. The check for disposal catches a further event
                // after the first has closed the screen.
                if (wheel->isRunning() || wheel->isDisposed()) return;
                Qel::soundManager().play(SoundName::CLICK);
                Qel::contextManager().dispose(name);
            };
            for (DisplayObject* button : {wheel->closeButton(), wheel->closeButton2()}) {
                if (button) button->listen(SceneEvent::TOUCH, leave);
            }
            // the back key dispatches this event
            if (DisplayObject* button = wheel->closeButton()) button->listen(SceneEvent::TRIGGERED, leave);
        });
        wheel->answerBackKey();
    }
    Qel::contextManager().open(name);
}

/// Offers coins for watching a video. The amount is an estimate; the server decides.
void TopBanner::adButton_onTouched() {
    const UserData& player = Qel::userData();
    const LevelSetting level(Qel::services(), player.level);
    const double offered = player.vipData().videoReward(double(level.maxbet()));
    Ref<MessagePopUp> offer = Qel::showImageMessage(
        "<font face='charlemagne_std_72' color='#FFFFFF'>" + NumberUtil::toCurrency(offered) + "</font>", {});
    offer->setButtonText(Qel::getString(720));
    adButton()->setTouchable(false); // one offer at a time
    // The popup can outlive the bar, hence the weak reference to the button. The popup itself is
    // held by plain pointer, because a Ref in its own callback would keep it alive.
    offer->setOnComplete([popup = offer.get(), button = WeakRef<DisplayObject>(adButton())] {
        if (button) button->setTouchable(true);
        if (popup->isOK()) Qel::externalAPI().showAdReward();
    });
}

}
