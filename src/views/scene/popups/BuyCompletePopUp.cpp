/*
 * Shows a purchase and, after a tap on the button, plays its delivery on a fixed timeline of
 * timers and tweens. The tap works out the length of the coin flight, and everything else is set
 * relative to it: the stream, the sound, the credit and the end of the popup. Two things must come
 * right however the popup ends, so both can be repeated without harm: credit() adds the pack only
 * once, and returnPanel() gives back the borrowed panel only while it is held. That is why
 * dispose() calls both.
 */
#include "views/scene/popups/BuyCompletePopUp.h"

#include "Qel.h"
#include "SoundManager.h"
#include "datas/ItemPack.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "orvo/scene/Assets.h"
#include "scene/Particles.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/ParticleAction.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/display/topbanner/UserInformation.h"

#include <cmath>

namespace dunmire {

static constexpr const char* MONEY_SOUND = "money_add";

BuyCompletePopUp::BuyCompletePopUp(Ref<ItemPack> pack)
    : PopUpCommand("ui_pop_common", "buy_complete"), _itemPack(std::move(pack)) {
    useMask = true;
    maskAlpha = 0.85f; // darker than usual, because the store behind this popup shows the coins, too
}

BuyCompletePopUp::~BuyCompletePopUp() = default;

kit::Button* BuyCompletePopUp::okButton() const {
    auto* window = find<Sprite>("window");
    return window ? window->child<kit::Button>("okButton") : nullptr;
}

void BuyCompletePopUp::onOpen() {
    PopUpCommand::onOpen();
    DisplayObjectUtil::setText(find<Sprite>("window"), "coinsText",
                               NumberUtil::toCurrency(_itemPack->coins, ""));
    DisplayObjectUtil::setText(find<Sprite>("window"), "pointsText",
                               NumberUtil::toCurrency(_itemPack->vp_points, ""));
    startScenery(root());
    if (kit::Button* button = okButton())
        button->on(SceneEvent::TRIGGERED, this, &BuyCompletePopUp::okButton_onTriggered);
}

void BuyCompletePopUp::okButton_onTriggered() {
    // Only the first tap counts; a second one would start another stream and another set of
    // timers.
    okButton()->off(SceneEvent::TRIGGERED, this, &BuyCompletePopUp::okButton_onTriggered);
    const double unit = Qel::userData().getStoreCoin(1);
    // The cap of a million keeps the conversion to int in range, and a unit of 0 gives 0 units
    // instead of a division by zero.
    const int units = unit > 0 ? int(std::min(_itemPack->coins / unit, 1e6)) : 0;
    // An add time of 1.5 gives a flight of 3 seconds, 0.2 is raised to 1, and 4 is cut to 5. With
    // 3, the coins stop at 3, the sound at 3.5, the panel goes home at 5.4 and the popup completes
    // at 6.
    const double flight = std::clamp(2 * NumberUtil::getAddTimeByPayout(units), 1.0, 5.0);
    if (Qel::topBanner()) stream(flight);
    Qel::soundManager().play(MONEY_SOUND);
    shown.after(flight + 0.5, [] { Qel::soundManager().stop(MONEY_SOUND); });
    credit(flight + 0.5);
    shown.after(flight + 3, [this] { complete(); });
}

void BuyCompletePopUp::credit(double seconds) {
    // The flag is set before the pack is added, so later calls do nothing. After a tap, the
    // credit(0) of dispose() is such a call.
    if (!std::exchange(_isCredited, true)) Qel::userData().addItemPack(*_itemPack, seconds);
}

// --- the show

/// Lets coins stream from the popup's pile to the player's panel.
void BuyCompletePopUp::stream(double seconds) {
    // Needs the top banner, which the tap handler has checked before it calls stream().
    liftPanel();
    auto* window = find<Sprite>("window");
    DisplayObject* pile = window ? window->child("coinImage") : nullptr;
    if (pile) {
        const Value seat = Qel::getDataRow("ui_pop_common", "buyCoinStopSeat");
        const Rect from = pile->bounds(root());
        const Point way{float(seat.get<double>("x")) - from.x, float(seat.get<double>("y")) - from.y};
        auto coins = make<ParticleAction>();
        coins->baseType = "add_coins";
        coins->texture = Assets::getTexture("buy_complete_ui::w_coin");
        coins->setTouchable(false);
        // The pile's corner plus the way is the seat itself, so the emitter stands at the goal of
        // the coins, shifted by half the size of the pile.
        coins->setPosition(from.x + way.x + from.width / 2, from.y + way.y + from.height / 2);
        root()->add(coins);
        coins->start();
        // particles start at the end of maxRadius, in the direction of the angle
        if (ParticleSystem* particles = coins->particle()) {
            constexpr float DEGREES = 57.29578f;
            // The radius is the distance from pile to seat: a way of 300 and -400 gives 500, at an
            // angle of about -53 degrees.
            particles->config().angle = std::atan2(way.y, way.x) * DEGREES;
            particles->config().maxRadius = std::hypot(way.x, way.y);
        }
        shown.after(seconds, [coins] { coins->particleStop(); });
        shown.defer([coins] { coins->close(); });
    }
    for (const char* name : {"window", "rays"})
        shown.tween(&part(name), {{"alpha", 0}}, {.seconds = 0.5, .delay = seconds});
    shown.tween(root(), {{"alpha", 0}}, {.seconds = 0.5, .delay = seconds + 2.4});
    // The panel leaves just as the whole popup starts to fade; as its child it would fade with it.
    shown.after(seconds + 2.4, [this] { returnPanel(); });
}

void BuyCompletePopUp::liftPanel() {
    auto* seat = find<Sprite>("coinsSprite");
    DisplayObject* panel = Qel::topBanner()->userInformation();
    // Without a seat or a panel in the bar nothing is lifted, _panel stays null, and returnPanel()
    // has nothing to do.
    if (!seat || !panel || !panel->parent()) return;
    Sprite* home = panel->parent();
    _panelHome = home;
    _panelIndex = size_t(home->indexOf(panel));
    // the panel keeps its place, but above the darkened screen
    seat->setPosition(root()->globalToLocal(home->localToGlobal({0, 0})));
    // Parent and index had to be noted before this, because the panel loses both here. From now on
    // _panel holds it for the popup.
    _panel = home->remove(panel);
    seat->add(_panel);
    seat->setAlpha(0);
    shown.tween(seat, {{"alpha", 1}}, {.seconds = 0.3});
}

void BuyCompletePopUp::returnPanel() {
    // Emptying the member first lets the timer, onClose() and dispose() all call this; only the
    // first call finds a panel.
    Ref<DisplayObject> panel = std::exchange(_panel, {});
    if (!panel) return;
    panel->removeFromParent();
    // The bar may have changed meanwhile, so the index is held to its child count: 4 becomes 2 if
    // two children are left. If the bar is gone, the panel has no home, and it is disposed here.
    if (_panelHome && !_panelHome->disposed())
        _panelHome->insert(std::min(_panelIndex, _panelHome->childCount()), panel);
    else
        panel->dispose();
}

// --- its end

void BuyCompletePopUp::onClose() {
    PopUpCommand::onClose();
    returnPanel();
    stopScenery(root());
}

void BuyCompletePopUp::dispose() {
    // The panel belongs to the top bar, so it has to leave before the popup itself is disposed.
    returnPanel();
    // the popup may be disposed without having been shown
    credit(0);
    PopUpCommand::dispose();
}

void BuyCompletePopUp::test(std::function<void()> onComplete) {
    if (kit::Button* button = okButton()) button->trigger();
    // The tap's flight lasts at least a second, so this call comes before the popup completes,
    // which takes four seconds or more.
    if (onComplete) shown.after(1, std::move(onComplete));
}

}
