/*
 * Sells one time-limited offer and hands over bought packs. Opening looks up the product, fills in
 * the texts, follows the remaining time and arms the buttons. A purchase disarms them until the
 * store calls back, which either completes the popup or arms them again. fulfillOrder() is static
 * and needs no open offer, so it also serves packs bought elsewhere.
 */
#include "views/scene/popups/OfferPopUp.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "app/StoreManager.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/ItemPack.h"
#include "datas/UserData.h"
#include "definition/CommandName.h"
#include "events/UserDataEvent.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/popups/BuyCompletePopUp.h"
#include "views/scene/popups/TreasureFlight.h"

#include <algorithm>
#include <cmath>

namespace dunmire {

using DisplayObjectUtil::setText;

// Offers from this number on share the last layout and show their coins in whole millions.
static constexpr int FIRST_OF_CHRISTMAS = 6;

static const char* layoutOf(int offerIndex) {
    constexpr const char* LAYOUTS[] = {"w_specialOffer7", "w_specialOffer5", "w_specialOffer6",
                                       "w_specialOffer9", "w_specialOffer8", "ui_christmas_offer"};
    // Offer 2 takes the second layout, while 6, 7 and 8 all take the sixth. Numbers below 1 take
    // the first.
    return LAYOUTS[std::clamp(offerIndex, 1, FIRST_OF_CHRISTMAS) - 1];
}

OfferPopUp::OfferPopUp(int offerIndex)
    : PopUpCommand(layoutOf(offerIndex)), _offerIndex(offerIndex), _buttons(Qel::scheduler()) {
    useMask = true;
}

int OfferPopUp::storeIndex() const { return StoreSetting::OFFER + _offerIndex; }

void OfferPopUp::onOpen() {
    PopUpCommand::onOpen();
    // Completes before any text is filled in or button armed.
    if (!StoreSetting::getByIndex(Qel::services(), storeIndex()).isExists()) {
        logWarning(fmt::format("the table \"store\" has no offer {}", _offerIndex));
        return complete();
    }
    showProduct();
    startScenery(root());
    listen();
}

void OfferPopUp::showProduct() {
    constexpr double MILLION = 1e6;
    const StoreSetting product = StoreSetting::getByIndex(Qel::services(), storeIndex());
    double coins = Qel::userData().getStoreCoin(product.value());
    // Rounds down for display only: 12,700,000 coins show as 12,000,000.
    if (_offerIndex >= FIRST_OF_CHRISTMAS) coins = std::floor(coins / MILLION) * MILLION;
    setText(root(), "coinText", NumberUtil::toCurrency(coins));
    setText(root(), "vpText", "+_" + NumberUtil::toCurrency(product.vipPoints(), ""));
    setText(root(), "usdText", numberText(product.usd()));
    // The share is rounded to two decimals of a percent: 0.3333 becomes 3333 and then 33.33%.
    setText(root(), "freeText", numberText(std::round(product.free() * 1e4) / 100) + "%");
    auto showTime = [this](double seconds) {
        setText(root(), "timeText", NumberUtil::toTime(seconds > 0 ? int64_t(seconds) : 0));
    };
    showTime(Qel::userData().onsaleTime());
    shown.on(Qel::userData(), UserDataEvent::ONSALE_TIME_CHANGE,
             [showTime](Event& event) { showTime(event.data().number()); });
}

void OfferPopUp::listen() {
    auto onPress = [this](const char* name, std::function<void()> call) {
        _buttons.on(part(name), SceneEvent::TRIGGERED, [this, call = std::move(call)](Event&) {
            const Ref<OfferPopUp> kept(this);
            // The call may end _buttons, and with it this handler and what it has captured, so a
            // local copy runs instead.
            const auto pressed = call;
            Qel::soundManager().play(SoundName::CLICK);
            pressed();
        });
    };
    onPress("buyButton", [this] { buy(); });
    onPress("closeButton", [this] {
        _buttons.end();
        complete();
    });
    onPress("helpButton", [this] {
        Console::callCommand(CommandName::SHOW_VIP_INFORMATION);
        Qel::contextManager().dispose(ContextName::CREDIT);
        complete();
    });
}

void OfferPopUp::buy() {
    _buttons.end();
    const WeakRef<OfferPopUp> self(this);
    Qel::storeManager().buyProduct(
        storeIndex(),
        [self](const ItemPack&) {
            // The credit context goes even if the popup no longer exists, so this stands outside
            // the check.
            Qel::contextManager().dispose(ContextName::CREDIT);
            if (self) self->complete();
        },
        [self] {
            if (self && self->root()) self->listen();
        });
}

void OfferPopUp::onClose() {
    PopUpCommand::onClose();
    _buttons.end();
    stopScenery(root());
}

// --- what was bought

void OfferPopUp::fulfillOrder(Ref<ItemPack> pack) {
    auto turnWheel = [] { Console::callCommand(CommandName::SHOW_ROTARY_TABLE_BONUS); };
    // A pack with only turns of the wheel has no contents to show: it is credited here and the
    // wheel opens without a popup.
    if (pack->coins == 0 && pack->rotary > 0) {
        Qel::userData().addItemPack(*pack);
        // The short delay lets the current call finish before the wheel opens.
        Qel::scheduler().after(0.001, turnWheel);
        return;
    }
    auto popup = make<BuyCompletePopUp>(pack);
    // A plain pointer, because a Ref held by the popup's own callback would make the popup own
    // itself and never be freed.
    popup->setOnOpen([shown = popup.get()] {
        kit::Button* button = shown->okButton();
        if (!button || shown->itemPack().jp_items.empty()) return;
        button->once(SceneEvent::TRIGGERED, [shown](Event&) { flyToCollections(shown->itemPack().jp_items); });
    });
    // The wheel waits until the popup is completed, so the two don't overlap.
    popup->setOnComplete([pack, turnWheel] {
        if (pack->rotary > 0) turnWheel();
    });
    Qel::popupManager().push(popup);
}

}
