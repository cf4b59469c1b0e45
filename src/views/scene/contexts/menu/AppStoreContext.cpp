/*
 * Sells coin packs and hands out the hourly bonus. The cards are built once in onCreated and named
 * after their product ids; showPrices later finds them by those names and fills in the coins,
 * again whenever the player's coins or levels change. The bonus area follows the bonus time in
 * UserData, which collectHourlyBonus sets both before its request and from the answer. Purchases
 * and bonus answers can arrive after the screen has gone, so their callbacks hold it weakly.
 */
#include "views/scene/contexts/menu/AppStoreContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "app/StoreManager.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/ItemPack.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "definition/Base.h"
#include "events/UserDataEvent.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Shapes.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/popups/MessagePopUp.h"

#include <cmath>

namespace dunmire {

using DisplayObjectUtil::setText;

namespace {

constexpr const char* STORE_TABLE = "ui_store";

/// The products of this screen; offers, deals and turns of the wheel are sold elsewhere.
std::vector<StoreSetting> products() {
    std::vector<StoreSetting> shown;
    // Relies on the order of the index values: whatever has the index of WHEEL_OF_FORTUNE or a
    // higher one is left out. Cards and prices both go through this list, so each price looked up
    // has a card.
    for (const StoreSetting& product : StoreSetting::getAll(Qel::services()))
        if (product.index() < StoreSetting::WHEEL_OF_FORTUNE) shown.push_back(product);
    return shown;
}

}

AppStoreContext::AppStoreContext() : StoreScreen(STORE_TABLE, "store") {}

void AppStoreContext::onCreated() {
    auto* shelf = root()->child<Sprite>("products");
    const Value setting = Qel::getData(STORE_TABLE)["shelf"];
    // At least 1, because the place of a card is divided by this number.
    const auto columns = size_t(std::max(1, setting.get<int>("columns")));
    // Counts the cards on the shelf alone; the club card skips it, so it leaves no gap in the
    // grid.
    size_t place = 0;
    for (const StoreSetting& product : products()) {
        if (product.type() == StoreSetting::TYPE_PREMIUM_DAILY) {
            addProduct(*root(), product, "club");
            continue;
        }
        Sprite& card = addProduct(*shelf, product, "product");
        // Whole-number division gives the row and the remainder the column: with 3 columns, place
        // 4 is column 1 of row 1, counted from 0.
        card.setPosition(float(place % columns) * float(setting.get<double>("width")),
                         float(place / columns) * float(setting.get<double>("height")));
        // Raised before the picture is chosen, so the first card gets coins1 and not coins0.
        ++place;
        if (auto* picture = card.child<Image>("picture"))
            picture->setTexture(Assets::getTexture(fmt::format("store_ui::coins{}", place)));
    }
    // Comes last because it looks up the cards added above by name.
    showPrices();
}

Sprite& AppStoreContext::addProduct(Sprite& to, const StoreSetting& product, const char* layout) {
    const Ref<Sprite> card = Qel::uiManager()->createInstance<Sprite>(STORE_TABLE, layout);
    // The key by which showPrices finds the card again.
    card->setName(product.id());
    setText(card.get(), "vpText",
            Qel::getStringAndCombine(1802, {NumberUtil::toCurrency(product.vipPoints(), "")}));
    // The value is a fraction, so 0.25 reads "25%". It is rounded because a product such as 0.29 *
    // 100 comes out just below 29 and would otherwise be cut to 28.
    setText(card.get(), "freeText", fmt::format("{}%", std::lround(product.free() * 100)));
    DisplayObjectUtil::setVisible(card.get(), "free", product.free() > 0);
    DisplayObjectUtil::setVisible(card.get(), "freeText", product.free() > 0);
    if (auto* button = card->child<kit::Button>("buyButton")) {
        button->setLabel("$" + numberText(product.usd()));
        // Keeps a copy of the id, since the product belongs to a temporary list that ends with the
        // loop in onCreated.
        alive.on(*button, SceneEvent::TRIGGERED, [this, id = product.id()](Event&) { buy(id); });
    }
    to.add(card);
    return *card;
}

/// True if a lower bet or fewer machines would do. The store also opens when a bet is too high for the player's
/// coins.
static bool isLowerBetEnough() {
    const ISlotGame* machine = Qel::slotGame();
    const SlotSetting* setting = Qel::gameManager().slotSetting();
    // Without a machine or its setting there is no bet to lower, so the hint stays hidden.
    if (!machine || !setting) return false;
    const double coins = Qel::userData().coin, lines = machine->line();
    const double lowest = std::max(double(Base::MIN_BET), setting->bet_level()[0].number());
    // The first part says the present bet can't be paid, the second that the lowest one can, on a
    // single machine. With 100 coins, 20 lines, a bet of 10 and one machine, 200 are needed; if
    // the lowest bet is 2, 40 would do, so the hint shows. With 30 coins it would not.
    return coins < machine->bet() * lines * machine->slotCount() && coins >= lowest * lines;
}

/// Shows the coins for each price, which depend on the player's level.
void AppStoreContext::showPrices() {
    const UserData& player = Qel::userData();
    setText(root(), "coinText", NumberUtil::toCurrency(player.coin, ""));
    DisplayObjectUtil::setVisible(root(), "lowerBetText", isLowerBetEnough());
    auto* shelf = root()->child<Sprite>("products");
    for (const StoreSetting& product : products()) {
        // Built anew at each call, so the coins follow the level that the player has now.
        const ItemPack pack(Qel::services(), product, [&](double units) { return player.getStoreCoin(units); });
        const std::string coins = NumberUtil::toCurrency(pack.coins, "");
        // The club card was added to the root and the others to the shelf, so a hit here also
        // selects the club's wording.
        if (DisplayObject* club = root()->child(product.id()))
            setText(club, "coinText", Qel::getStringAndCombine(1803, {coins}));
        else
            setText(shelf->child(product.id()), "coinText", coins);
    }
}

void AppStoreContext::onOpened() {
    startScenery(root());
    Qel::storeManager().connect();
    for (const char* change :
         {UserDataEvent::UPDATE_COIN, UserDataEvent::UPDATE_LEVEL, UserDataEvent::UPDATE_VIP_LEVEL_UP})
        shown.on(Qel::userData(), change, [this](Event&) { showPrices(); });
    // Tied to the same scope as the listeners, so that the scenery started above stops together
    // with them.
    shown.defer([this] { stopScenery(root()); });
    shown.on(Qel::userData(), UserDataEvent::BONUS_TIME_CHANGE, [this](Event&) { showHourlyBonus(); });
    // The event reports later changes only, so the first state has to be drawn by hand.
    showHourlyBonus();
    auto* hourly = root()->child<Sprite>("hourly");
    if (auto* button = hourly ? hourly->child("collectButton") : nullptr)
        shown.on(*button, SceneEvent::TRIGGERED, [this](Event&) { collectHourlyBonus(); });
}

void AppStoreContext::showHourlyBonus() {
    auto* hourly = root()->child<Sprite>("hourly");
    const double seconds = Qel::userData().bonusTime();
    // Exactly one of the two parts is visible; at 0 seconds the bonus can already be collected.
    DisplayObjectUtil::setVisible(hourly, "collectButton", seconds <= 0);
    DisplayObjectUtil::setVisible(hourly, "waiting", seconds > 0);
    auto* waiting = hourly ? hourly->child<Sprite>("waiting") : nullptr;
    setText(waiting, "timeText", NumberUtil::secondsToHoursTime(seconds));
}

/// Asks for the hourly bonus. It is credited even if the store has closed before the answer.
void AppStoreContext::collectHourlyBonus() {
    Qel::soundManager().play(SoundName::CLICK);
    UserData& player = Qel::userData();
    if (player.bonusTime() > 0) return;
    // in seconds; keeps the player from a second press, which the server would refuse
    constexpr double UNTIL_ANSWERED = 60;
    // Has to be set before the request goes out, as the check above then turns down further
    // presses. A failed answer leaves this value in place, so the player can't try again at once.
    player.setBonusTime(UNTIL_ANSWERED);
    Qel::conn().systemRewardService().sendHours().onAnswer(
        [self = WeakRef<AppStoreContext>(this)](int error, const Value& data) {
            if (error != 0) return; // the service has shown the error
            const double reward = data.get<double>("reward");
            // The server's time replaces the provisional one.
            Qel::userData().setBonusTime(data.get<double>("time"));
            Qel::userData().addToCoin(reward);
            Qel::soundManager().play(SoundName::COIN);
            // The coins are credited by now; only the animation needs the screen, which may be
            // gone or have lost its root.
            if (self && self->root())
                if (auto* hourly = self->root()->child("hourly")) Qel::fadeOutCoin(reward, hourly);
        });
}

void AppStoreContext::buy(const std::string& id) {
    Qel::soundManager().play(SoundName::CLICK);
    // The flag is set by the store's callback and not by the press, so pressing the button alone
    // doesn't count as a purchase.
    Qel::storeManager().buyProductById(id, [self = WeakRef<AppStoreContext>(this)](const ItemPack&) {
        if (self) self->_hasPurchased = true;
    });
}

}
