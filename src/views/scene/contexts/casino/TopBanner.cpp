#include "views/scene/contexts/casino/TopBanner.h"

#include "Qel.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "scene/Shapes.h"
#include "scene/Sprite.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/events/UserDataEvent.h"

namespace dunmire {

TopBanner::TopBanner() = default;

void TopBanner::onCreated() {
    root()->add<Quad>(960, 60, 0x2E1152);
    _coins = make<TextField>(400, 60, "", TextFormat{.size = 30, .color = 0xFFD25A});
    _coins->setX(280);
    root()->add(_coins);
    auto& account = root()->add<kit::Button>(Qel::getString(2110));
    account.setSkin(kit::Face::normal, make<Quad>(150, 60, 0x7A3CC2));
    account.setX(810);
    alive.on(account, SceneEvent::TRIGGERED, [](Event&) { Qel::showAccountContext(); });
    alive.on(Qel::userData(), UserDataEvent::UPDATE_COIN, [this](Event&) { showCoins(); });
    showCoins();
}

void TopBanner::showCoins() { _coins->setText(NumberUtil::toCurrency(Qel::userData().coin)); }

}
