/*
 * Runs a prize wheel that the player turns with a free or a bought turn. offerSpin() leads to
 * spin(), which asks the server and starts the endless turn(); the answer reaches receive(), which
 * offers the stop button, and stop() leads through slowDown() and pay() to reset(). The scope
 * _button holds what belongs to the button on offer and _turning what belongs to the turn, so
 * ending one stops its timers and scripts together. _result and _paid record what is still owed,
 * so that close() can credit the rest.
 */
#include "views/scene/contexts/menu/RotaryTableBonusContext.h"

#include "Qel.h"
#include "SoundManager.h"
#include "app/StoreManager.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/ItemPack.h"
#include "datas/StoreSetting.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/UserDataEvent.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/scene/Assets.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"
#include "scene/Sprite.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/popups/UploadPhotoPopUp.h"
#include "views/scene/display/DisplayObjectUtil.h"

#include <numbers>

namespace dunmire {

static constexpr double HALF_TURN = std::numbers::pi;
// Each of the ten places takes 36 degrees. Place 0 has no amount of its own and wins those of all
// the others.
static constexpr int PLACES = 10;

WheelStop WheelStop::of(const Value& wheel, int bonus) {
    const Value &numbers = wheel["index"], &bonuses = wheel["bonus"];
    const auto places = numbers.items();
    // The index gives the bonus number at each place, counted from 1, while the argument bonus
    // counts from 0. If the index began with 10, 3, 1, a bonus of 2 would be looked up as 3 and
    // found at place 1, which pays bonuses[2]. A bonus of 9 would be found at place 0, which pays
    // the places from 1 on, one by one.
    WheelStop stop{.place = int(std::ranges::find(places, Value(bonus + 1)) - places.begin())};
    auto coins = [&bonuses](int number) { return std::floor(bonuses[number - 1].number()); };
    if (stop.place > 0) {
        stop.payments.push_back({stop.place, coins(bonus + 1)});
        return stop;
    }
    for (int place = 1; place < int(places.size()); ++place)
        stop.payments.push_back({place, coins(numbers[place].integer())});
    return stop;
}

RotaryTableBonusContext::RotaryTableBonusContext(bool isOnline)
    : WheelScreen("ui_common", "rotaryTable_ui"), _isOnline(isOnline), _button(Qel::scheduler()),
      _turning(Qel::scheduler()) {}

Sprite* RotaryTableBonusContext::sprite() const {
    return root() ? root()->child<Sprite>("rotaryTableSprite") : nullptr;
}
DisplayObject* RotaryTableBonusContext::part(std::string_view name) const {
    return sprite() ? sprite()->child(name) : nullptr;
}
DisplayObject* RotaryTableBonusContext::closeButton2() const {
    return root() ? root()->child("closeButton2") : nullptr;
}

void RotaryTableBonusContext::onOpened() {
    SoundManager& sounds = Qel::soundManager();
    // The volume is stored only once until close() resets it. A second onOpened() before that
    // would otherwise store the halved volume and halve it again.
    if (!_volume) _volume = sounds.backgroundVolume();
    sounds.setBackgroundVolume(*_volume / 2);
    auto glow = make<GlowFilter>(0x7DE196, 0.8f, 10.f);
    for (DisplayObject* button : {root()->child("shareButton"), closeButton(), closeButton2()})
        DisplayObjectUtil::setFilter(button, glow);
    DisplayObjectUtil::setVisible(sprite(), "light", false);

    // a player can share again after the photo's window has closed
    shown.on(Qel::eventBus(), UploadPhotoPopUp::COMPLETE, [this](Event&) { showShare(true); });

    const UserData& player = Qel::userData();
    const bool isFree = player.dailyRotaryTable() > 0, hasBought = player.buyRotaryTable() > 0;
    showWheel(!isFree && hasBought);
    if (isFree || hasBought)
        offerSpin();
    else
        offerPurchase();
    showShare(false);
}

/// Credits payments that are still to come, because the server has paid them.
void RotaryTableBonusContext::close(const Value& args) {
    // Both scopes end first, so that pay() can't go on with payments that the loop credits. If the
    // server hasn't answered yet, nothing is owed here; askServer() will find _isRunning false and
    // credit the coins itself.
    _button.end();
    _turning.end();
    for (; _paid < _result.payments.size(); ++_paid) Qel::userData().addToCoin(_result.payments[_paid].coins);
    if (_volume) Qel::soundManager().setBackgroundVolume(*_volume);
    _volume.reset();
    if (root()) {
        showShare(false);
        for (DisplayObject* button : {root()->child("shareButton"), closeButton(), closeButton2()})
            DisplayObjectUtil::setFilter(button);
    }
    _isRunning = false;
    WheelScreen::close(args);
}

// --- the free and the bought wheel

void RotaryTableBonusContext::setTexture(const char* part, const std::string& texture) {
    auto* image = dynamic_cast<Image*>(this->part(part));
    Ref<Texture> picture = Assets::getTexture("rotary_table_ui::" + texture);
    if (image && picture) image->setTexture(picture);
}

void RotaryTableBonusContext::showWheel(bool isBought) {
    _isBought = isBought;
    const int face = isBought ? 2 : 1;
    for (const char* button : {"spin", "stop"})
        setTexture(fmt::format("{}Button", button).c_str(), fmt::format("{}_{}", button, face));
    setTexture("prize", fmt::format("prize_{}", face));
    setTexture("frame", fmt::format("{}_{}", _isOnline ? "frame" : "wheel", face));
    for (const char* hidden : {"spinButton", "stopButton", "superSpinButton"})
        DisplayObjectUtil::setVisible(sprite(), hidden, false);
    DisplayObjectUtil::setVisible(sprite(), "prize", true);
    DisplayObject* table = part("rotaryTable");
    DisplayObjectUtil::setVisible(table, "background", !isBought);
    DisplayObjectUtil::setVisible(table, "background_buy", isBought);

    // The row stays in _wheel, because the answer must be read with the same table as the amounts
    // shown here. Place 0 gets no text, so the loop starts at 1.
    _wheel = Qel::getDataRow("rotary_table", isBought ? "0" : "1");
    for (int place = 1; place < PLACES; ++place) {
        const int number = _wheel["index"][place].integer();
        DisplayObjectUtil::setText(
            table, fmt::format("table_{}", place),
            NumberUtil::toShortString(_wheel["bonus"][number - 1].number(), {.divisor = 3}));
    }
}

// --- buttons

/// Shows a button that pulses until it is pressed, and calls onPress once.
void RotaryTableBonusContext::offer(const char* button, const char* event, std::function<void()> onPress) {
    _button.end();
    DisplayObject* target = part(button);
    if (!target) return;
    target->setVisible(true);
    auto glow = make<GlowFilter>(0xFFFF00, 1.f, 10.f);
    DisplayObjectUtil::setFilter(target, glow);
    _button.defer([target = WeakRef<DisplayObject>(target)] { DisplayObjectUtil::setFilter(target.get()); });
    _button.tween(glow.get(), {{"alpha", 0}}, {.seconds = 0.5, .delay = 0.2, .repeat = 0, .reverse = true});
    _button.on(*target, event, [this, onPress = std::move(onPress)](Event& pressed) {
        auto* touch = dynamic_cast<TouchEvent*>(&pressed);
        if (touch && touch->phase() != TouchEvent::Phase::began) return;
        if (isDisposed()) return; // the player may have pressed the close button just before
        // Ending the scope can destroy this listener and the onPress in it, so a copy is called.
        // The scope has to end first, because the call may offer the next button in it.
        auto call = onPress;
        _button.end();
        call();
    });
}

void RotaryTableBonusContext::offerSpin() {
    DisplayObjectUtil::setVisible(sprite(), "prize", false);
    offer("spinButton", SceneEvent::TOUCH, [this] { spin(); });
}

void RotaryTableBonusContext::offerStop() {
    for (const char* hidden : {"spinButton", "prize"}) DisplayObjectUtil::setVisible(sprite(), hidden, false);
    offer("stopButton", SceneEvent::TOUCH, [this] { stop(); });
}

void RotaryTableBonusContext::offerPurchase() {
    if (offerOwnTurn()) return;
    const StoreSetting product = StoreSetting::getByIndex(Qel::services(), StoreSetting::WHEEL_OF_FORTUNE);
    if (!product.isExists()) return;
    if (auto* button = dynamic_cast<kit::Button*>(part("superSpinButton")))
        button->setLabel(Qel::getStringAndCombine(1807, {"$" + numberText(product.usd())}));
    // offer() ends the _button scope, so the listener below must be added after it. It goes when
    // the button is pressed, and the callbacks of buy() then deal with the result.
    offer("superSpinButton", SceneEvent::TRIGGERED, [this] { buy(); });
    // while the screen is open, a new day may begin, or an earlier purchase may be paid or verified
    _button.on(Qel::userData(), UserDataEvent::UPDATE_ROTARY_TABLE, [this](Event&) { offerOwnTurn(); });
}

/// Offers a turn that the player has, the free one first. Returns false if there is none.
bool RotaryTableBonusContext::offerOwnTurn() {
    const bool isFree = Qel::userData().dailyRotaryTable() > 0;
    if (!isFree && Qel::userData().buyRotaryTable() <= 0) return false;
    offerTurn(!isFree);
    return true;
}

void RotaryTableBonusContext::offerTurn(bool isBought) {
    _turning.end();
    showWheel(isBought);
    showShare(false);
    offerSpin();
}

void RotaryTableBonusContext::buy() {
    _isRunning = true;
    auto onFailed = [self = WeakRef<RotaryTableBonusContext>(this)] {
        if (!self || !self->isOpened()) return;
        self->_turning.end();
        self->offerPurchase();
        self->_turning.after(1, [self] { self->_isRunning = false; });
    };
    auto onComplete = [self = WeakRef<RotaryTableBonusContext>(this)](const ItemPack&) {
        if (self && self->isOpened()) self->offerTurn(true);
    };
    Qel::storeManager().buyProduct(StoreSetting::WHEEL_OF_FORTUNE, onComplete, onFailed);
}

/// One or two buttons stand in the middle below the wheel. While the wheel turns, the close button is hidden.
void RotaryTableBonusContext::showShare(bool isShown) {
    DisplayObject *share = root()->child("shareButton"), *close = closeButton();
    for (DisplayObject* button : {close, closeButton2()}) {
        if (button) button->setVisible(!_isRunning);
    }
    // The share button is visible if isShown, the close button if not _isRunning. Equal values
    // mean that they aren't both visible, so a single one goes to the middle. Two buttons stand
    // evenly around it: 318 and 518 around 418, or 306 and 494 around 400.
    const bool isAlone = isShown == _isRunning;
    if (close) close->setX(isAlone ? (_isOnline ? 418 : 400) : (_isOnline ? 518 : 494));
    if (!share) return;
    share->setVisible(isShown);
    share->setX(isAlone ? (_isOnline ? 418 : 400) : (_isOnline ? 318 : 306));
    if (!isShown) return Qel::removeNativeMouseEvent(share);
    UploadPhotoPopUp::offer(*share);
}

// --- a turn

void RotaryTableBonusContext::spin() {
    // Set before the query and before showShare(): the answer goes to receive() only while this is
    // true, and showShare() hides the close buttons by it.
    _isRunning = true;
    DisplayObjectUtil::setVisible(sprite(), "spinButton", false);
    Qel::soundManager().play("rotaryTable_touch");
    askServer();
    showShare(false);
    _turning.run(turn());
}

Script RotaryTableBonusContext::turn() {
    constexpr double START = 1.5, HALF = 0.4, TUNE = 2.05;
    Qel::soundManager().play("rotaryTable_spin");
    _turning.after(START, [this] {
        auto play = [isFirst = true]() mutable {
            Qel::soundManager().play(isFirst ? "rotaryTable_run1" : "rotaryTable_run2");
            isFirst = !isFirst;
        };
        // The first call leaves isFirst false, and every() gets the lambda in that state, so the
        // tunes go on with run2 and then alternate.
        play();
        _turning.every(TUNE, play);
    });
    DisplayObject* table = part("rotaryTable");
    auto turnTo = [table](double angle) { table->setRotation(float(angle)); };
    // After a run-up of 1.5 seconds the loop makes a full turn every 0.8 seconds. Each turn starts
    // and ends at the same position, so the repeats join without a jump. The loop has no end of
    // its own and stops only with the scope.
    co_await tween(table->rotation(), HALF_TURN, turnTo, {.seconds = START, .ease = ease::in});
    while (true) co_await tween(HALF_TURN, 3 * HALF_TURN, turnTo, {.seconds = 2 * HALF});
}

/// Asks the server for the result. Its answer uses up the spin and pays the prize, even if the screen has
/// closed.
void RotaryTableBonusContext::askServer() {
    auto answered = [self = WeakRef<RotaryTableBonusContext>(this), wheel = _wheel,
                     isBought = _isBought](Event& event) {
        UserData& player = Qel::userData();
        if (isBought)
            player.setBuyRotaryTable(player.buyRotaryTable() - 1);
        else
            player.setDailyRotaryTable(0);
        const WheelStop result = WheelStop::of(wheel, event.data().integer());
        if (self && self->_isRunning) return self->receive(result);
        for (const WheelStop::Payment& payment : result.payments) player.addToCoin(payment.coins);
    };
    Qel::conn()
        .rotaryTableBonusService()
        .send(_isBought ? "buy" : "daily")
        .once(ServiceEvent::QUERY_RATARY_TABLE, answered);
}

void RotaryTableBonusContext::receive(const WheelStop& result) {
    constexpr double SUSPENSE = 2;
    _result = result;
    _paid = 0;
    // Two seconds are more than the run-up of 1.5, so the stop button comes when the wheel is at
    // full speed.
    _turning.after(SUSPENSE, [this] { offerStop(); });
}

void RotaryTableBonusContext::stop() {
    _turning.end();
    SoundManager& sounds = Qel::soundManager();
    sounds.play("rotaryTable_touch");
    sounds.play("rotaryTable_stop"); // replaces the tune of the turning wheel
    DisplayObjectUtil::setVisible(sprite(), "prize", true);
    DisplayObjectUtil::setVisible(sprite(), "stopButton", false);
    _turning.run(slowDown(part("rotaryTable")->rotation()));
}

Script RotaryTableBonusContext::slowDown(double from) {
    // Counted in half turns, place 3 gives (10 - 3) * 2 / 10 + 2 = 3.4, which is one full turn and
    // 252 degrees. That is three places of 36 degrees short of two full turns. Place 0 gives 4,
    // exactly two turns.
    const double to = ((PLACES - _result.place) * 2.0 / PLACES + 2) * HALF_TURN;
    auto turnTo = [table = part("rotaryTable")](double angle) { table->setRotation(float(angle)); };
    co_await tween(from, to, turnTo, {.seconds = 4, .ease = ease::out});
    co_await pay();
}

Script RotaryTableBonusContext::pay() {
    if (DisplayObject* light = part("light")) {
        // Ten switches take five seconds and, being an even number, leave the light hidden as it
        // was.
        _turning.every(0.5, [light] { light->setVisible(!light->visible()); }, 10);
        // the player may stop the next turn while the light still blinks
        _turning.defer([light = WeakRef<DisplayObject>(light)] {
            if (light) light->setVisible(false);
        });
    }
    const bool isAll = _result.place == 0;
    // At place 0, nine payments at steps of 0.1 seconds take about 0.9 seconds, so the coins are
    // credited before reset() can change the wheel.
    _turning.after(2, [this] { reset(); });
    while (_paid < _result.payments.size()) {
        if (isAll) co_await seconds(0.1);
        payNext();
    }
}

void RotaryTableBonusContext::payNext() {
    // The index moves on before the coins are credited, so close() doesn't pay this one again.
    const auto [place, coins] = _result.payments[_paid++];
    const auto* table = static_cast<Sprite*>(part("rotaryTable"));
    DisplayObject* target = _result.place == 0 ? table->child(fmt::format("table_{}", place)) : part("prize");
    Qel::soundManager().play("rotaryTable_coins");
    Qel::userData().addToCoin(coins);
    if (target) Qel::fadeOutCoin(coins, target);
}

void RotaryTableBonusContext::reset() {
    constexpr double UNTIL_OFFER = 4;
    // A bought turn that is left is offered at once with _isRunning still true, so the close
    // buttons stay hidden and the share button stands alone in the middle. Otherwise the player
    // may leave, and offerPurchase() follows after four seconds.
    if (Qel::userData().buyRotaryTable() > 0) {
        showWheel(true);
        offerSpin();
    } else {
        _isRunning = false;
        _turning.after(UNTIL_OFFER, [this] { offerPurchase(); });
    }
    showShare(true);
}

}
