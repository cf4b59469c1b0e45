/*
 * Sells two products side by side under one deal, whose package names the product for each button.
 * Opening fills in prices, coins and remaining time and then arms the buttons, which share one
 * scope. Starting a purchase or closing ends that scope, so no second press gets in meanwhile. A
 * finished purchase completes the popup, and the other callback arms the buttons again.
 */
#include "views/scene/popups/DealPopUp.h"

#include "Qel.h"
#include "SoundManager.h"
#include "app/StoreManager.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/ItemPack.h"
#include "datas/UserData.h"
#include "events/UserDataEvent.h"
#include "kit/controls/Button.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

using DisplayObjectUtil::setText;

// Each name is both a child of the layout and a key in the deal's package.
static constexpr const char* BUY_BUTTONS[] = {"buyButton1", "buyButton2"};

DealPopUp::DealPopUp(const std::string& dealId)
    : PopUpCommand("ui_best_deal"), _dealSetting(StoreSetting::getById(Qel::services(), dealId)),
      _buttons(Qel::scheduler()) {
    useMask = true;
}

void DealPopUp::onOpen() {
    PopUpCommand::onOpen();
    if (!_dealSetting.isExists()) return complete();
    showProduct(BUY_BUTTONS[0], "1");
    showProduct(BUY_BUTTONS[1], "2");
    showTime(Qel::userData().onsaleTime());
    shown.on(Qel::userData(), UserDataEvent::ONSALE_TIME_CHANGE,
             [this](Event& event) { showTime(event.data().number()); });
    startScenery(root());
    listen();
}

void DealPopUp::showProduct(const char* button, const std::string& number) {
    const StoreSetting product =
        StoreSetting::getById(Qel::services(), toText(_dealSetting.getPackage()[button]));
    // The texts keep what the layout holds; buy() answers a press for such a product with a
    // message.
    if (!product.isExists()) return;
    setText(root(), "usdText" + number, "$" + numberText(product.usd()));
    setText(root(), "vpText" + number, fmt::format("+{}vp", product.vipPoints()));
    setText(root(), "coinText" + number,
            NumberUtil::toCurrency(Qel::userData().getStoreCoin(product.value()), ""));
}

void DealPopUp::showTime(double seconds) {
    constexpr int64_t DAY = 24 * 60 * 60;
    // Time that has run out shows as zero. 93784 seconds give 1 day and a rest of 7384, which is
    // 2:03:04.
    const int64_t left = seconds > 0 ? int64_t(seconds) : 0;
    setText(root(), "dayText", std::to_string(left / DAY));
    setText(root(), "timeText", NumberUtil::secondsToHoursTime(double(left % DAY)));
}

void DealPopUp::listen() {
    for (const char* name : BUY_BUTTONS) {
        _buttons.on(part(name), SceneEvent::TRIGGERED, [this, name](Event&) {
            // buy() ends the scope that holds this handler, so the popup needs an owner until the
            // call returns.
            const Ref<DealPopUp> kept(this);
            kept->buy(name);
        });
    }
    _buttons.on(part("closeButton"), SceneEvent::TRIGGERED, [this](Event&) {
        const Ref<DealPopUp> kept(this);
        Qel::soundManager().play(SoundName::CLICK);
        kept->_buttons.end();
        kept->complete();
    });
}

void DealPopUp::buy(const char* button) {
    Qel::soundManager().play(SoundName::CLICK);
    _buttons.end();
    const WeakRef<DealPopUp> self(this);
    const std::string id = toText(_dealSetting.getPackage()[button]);
    if (!StoreSetting::getById(Qel::services(), id).isExists()) {
        Qel::showMessage("This product isn't available right now.")->setOnComplete([self] {
            if (self) self->complete();
        });
        return;
    }
    Qel::storeManager().buyProductById(
        id,
        [self](const ItemPack&) {
            if (self) self->complete();
        },
        [self] {
            // Without a root there are no buttons left to arm.
            if (self && self->root()) self->listen();
        });
}

void DealPopUp::onClose() {
    PopUpCommand::onClose();
    _buttons.end();
    stopScenery(root());
}

}
