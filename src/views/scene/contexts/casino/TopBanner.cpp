#include "views/scene/contexts/casino/TopBanner.h"

#include "Qel.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "scene/Shapes.h"
#include "scene/Sprite.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/events/UserDataEvent.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

TopBanner::TopBanner() : Context("ui", "top_ui") { setAlign("top"); }

void TopBanner::onCreated() {
    root()->add<Quad>(960, 60, 0x2E1152);
    _coins = make<TextField>(400, 60, "", TextFormat{.size = 30, .color = 0xFFD25A});
    _coins->setX(280);
    root()->add(_coins);
    auto addButton = [this](int text, float x, std::function<void()> press) {
        auto& button = root()->add<kit::Button>(Qel::getString(text));
        button.setSkin(kit::Face::normal, make<Quad>(150, 60, 0x7A3CC2));
        button.setX(x);
        alive.on(button, SceneEvent::TRIGGERED, [press = std::move(press)](Event&) { press(); });
    };
    addButton(2110, 810, [] { Qel::showAccountContext(); });
    if (Qel::slotGame())
        addButton(2116, 0, [] {
            ISlotGame* game = Qel::slotGame();
            if (game && game->isBusy())
                Qel::showMessage(Qel::getString(1504));
            else if (game)
                game->exitSlot();
        });
    alive.on(Qel::userData(), UserDataEvent::UPDATE_COIN, [this](Event&) { showCoins(); });
    showCoins();
}

void TopBanner::showCoins() { _coins->setText(NumberUtil::toCurrency(Qel::userData().coin)); }

}
