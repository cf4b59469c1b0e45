/*
 * Runs the buttons that start, repeat and stop spins, along with the paytable button and the win
 * texts. Presses call the room, while visibility mainly follows the bus: SPIN at the start,
 * SPIN_COMPLETE or MONEY_NOT_ENOUGH at the end, when widgets ask the room again whether free or
 * automatic spins go on. In SpinAndAutoButton a short press spins, a long one opens the menu of
 * automatic spins, and the space key spins or stops.
 */
#include "views/scene/display/slot/module/SpinModules.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Engine.h"
#include "scene/Stage.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/BetLadder.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"

namespace dunmire {

void SpinButtonModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    whenPressed(buttonName(), [this] { button_onTriggered(); });
    restDuringSpins({buttonName()});
}

void SpinButtonModule::button_onTriggered() {
    Qel::eventBus().dispatch(SlotEvent::SLOT_SPIN_BUTTON_ON_TRIGGERED);
    room().spin();
}

void MaxBetButtonModule::button_onTriggered() {
    // The stake is set first, since the base method goes straight on to spin.
    betMax();
    SpinButtonModule::button_onTriggered();
}

void MaxBetButtonModule::betMax() {
    const auto stake = affordableStake({.coins = Qel::userData().coin,
                                        .minBet = VipSlotGame::MIN_BET,
                                        .maxBet = room().maxBet(),
                                        .maxLines = room().maxLines(),
                                        .bet = int64_t(room().bet()),
                                        .steps = Qel::getData("bet")});
    // Without an affordable stake, bet and lines stay as they are, and the spin is still requested
    // with them.
    if (!stake) return;
    room().setLine(stake->line);
    room().setBet(double(stake->bet));
}

// --- spin, hold, stop

void SpinAndAutoButton::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    _menu.emplace(*this,
                  ModuleMenu::Setup{.list = child<Sprite>("autoSelect"),
                                    .prefix = "auto_",
                                    .onChoose =
                                        [this](const std::string& name) {
                                            // The count must be there before startAuto(), because
                                            // bus_onSpin() takes one off at each SPIN. "auto_10"
                                            // gives 10.
                                            _spinCount = ModuleMenu::numberOf(name);
                                            Qel::eventBus().dispatch(SlotEvent::SLOT_SPIN_BUTTON_ON_TRIGGERED);
                                            this->room().startAuto();
                                        },
                                    .onClose = [this] { _isArmed = true; }});
    if (kit::Button* spin = button("spinButton"))
        _connected.on(*spin, SceneEvent::TOUCH,
                      [this](Event& event) { spinButton_onTouch(static_cast<TouchEvent&>(event)); });
    whenPressed("stopButton", [this] { pressStop(); });
    whenPressed("autoStopButton", [this] { pressStop(); });
    _connected.on(Engine::current().stage(), SceneEvent::KEY_DOWN, [this](Event& event) {
        constexpr int SPACE = 32;
        // The listener is on the stage and hears keys even while this widget isn't shown there, so
        // stage() is checked.
        if (static_cast<KeyEvent&>(event).key == SPACE && stage()) key_onSpace();
    });
    whenBusSays(SlotEvent::SPIN, [this](const Value&) { bus_onSpin(); });
    whenBusSays(SlotEvent::SPIN_COMPLETE, [this](const Value&) { showReady(); });
    whenBusSays(SlotEvent::MONEY_NOT_ENOUGH, [this](const Value&) {
        // showReady() clears the count only when automatic spins are off, so it is cleared here in
        // either case.
        _spinCount = 0;
        showReady();
    });
    // Sets the first state, before any event has come.
    showReady();
}

void SpinAndAutoButton::close() {
    // A long press still waiting would otherwise open the menu after the bar has closed.
    _connected.cancel(_delayShowAutoSelect);
    if (_menu) _menu->close();
}

void SpinAndAutoButton::show(const char* name, bool visible) {
    if (DisplayObject* part = child(name)) part->setVisible(visible);
}

void SpinAndAutoButton::spinButton_onTouch(TouchEvent& touch) {
    if (touch.phase() == TouchEvent::Phase::began) {
        _connected.cancel(_delayShowAutoSelect);
        // Holding for one second opens the menu; a release before that cancels the timer and
        // counts as a press.
        if (!room().isFreeSpin()) _delayShowAutoSelect = _connected.after(1, [this] { openMenu(); });
    } else if (touch.phase() == TouchEvent::Phase::ended) {
        _connected.cancel(_delayShowAutoSelect);
        // After a long press has opened the menu _isArmed is false, so letting go doesn't also
        // spin; the menu's onClose arms the button again.
        if (_isArmed) pressSpin();
    } else if (touch.phase() == TouchEvent::Phase::left) {
        _connected.cancel(_delayShowAutoSelect); // the system has cancelled the touch
    }
}

void SpinAndAutoButton::openMenu() {
    if (!room().isInReach()) return; // something has opened during the touch
    _isArmed = false;
    _menu->open();
}

void SpinAndAutoButton::pressSpin() {
    // During a round the same press means stop.
    if (room().isBusy()) return room().stopForce();
    if (!room().isInReach()) return;
    Qel::eventBus().dispatch(SlotEvent::SLOT_SPIN_BUTTON_ON_TRIGGERED);
    room().spin();
}

void SpinAndAutoButton::pressStop() {
    if (!room().isBusy()) return;
    show("stopButton", false);
    show("autoStopButton", false);
    room().stopForce();
}

void SpinAndAutoButton::key_onSpace() {
    if (room().isBusy()) return pressStop();
    // Closes an open menu and drops a long press under way before the spin starts.
    close();
    pressSpin();
}

/// Called at every spin, including automatic and free ones.
void SpinAndAutoButton::bus_onSpin() {
    // the last automatic spin has begun
    if (_spinCount > 0 && --_spinCount == 0) room().setAutoSpin(false);
    setVisible(!room().isFreeSpin());
    // A free spin hides the whole widget, so its buttons stay as they were.
    if (room().isFreeSpin()) return;
    if (kit::Button* spin = button("spinButton")) spin->setEnabled(false);
    // Read after the countdown above: with "auto_3" the label reads 2, then 1; at the third spin
    // the count is 0, automatic spinning has been switched off, and "stopButton" appears instead.
    const bool isAuto = room().isAutoSpin();
    show("stopButton", !isAuto);
    show("autoStopButton", isAuto);
    if (kit::Button* stop = button("autoStopButton"); stop && isAuto)
        stop->setLabel(std::to_string(_spinCount));
}

/// Shows the spin button again, unless automatic spins go on.
void SpinAndAutoButton::showReady() {
    setVisible(!room().isFreeSpin());
    const bool isAuto = room().isAutoSpin();
    // Between automatic spins this button stays off, and the stop buttons and the count are left
    // alone.
    if (kit::Button* spin = button("spinButton")) spin->setEnabled(!isAuto);
    if (isAuto) return;
    _spinCount = 0;
    for (const char* stop : {"stopButton", "autoStopButton"}) show(stop, false);
}

void AutoButtonModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    auto refresh = [this] {
        for (const auto& [name, isStop] : {std::pair("stopButton", true), {"autoButton", false}}) {
            // One of the two is shown at a time: "stopButton" while isAutoSpin() is true,
            // "autoButton" while it is false.
            if (DisplayObject* one = child(name)) one->setVisible(this->room().isAutoSpin() == isStop);
        }
    };
    whenPressed("autoButton", [this] { this->room().startAuto(); });
    whenPressed("stopButton", [this] { this->room().autoStop(); });
    whenRoomSays(SlotEvent::AUTO_CHANGE, refresh);
    refresh();
}

// --- the paytable

void PayTableButtonModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    _connected.on(*this, SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) this->room().showPaytable();
    });
    restDuringSpins({"paytableButton"});
    // The touch listener is on the widget itself, which restDuringSpins() doesn't reach, so its
    // touches are switched off separately.
    whenBusSays(SlotEvent::SPIN, [this](const Value&) { setTouchable(false); });
    for (const char* end : {SlotEvent::SPIN_COMPLETE, SlotEvent::MONEY_NOT_ENOUGH})
        whenBusSays(end, [this](const Value&) { setTouchable(true); });
}

void PayTableButtonModule::dispose() {
    // Only the first dispose() closes the paytable, and only if there is a context manager.
    if (!disposed() && Qel::hasContextManager()) Qel::contextManager().close(ContextName::PAYTABLE);
    BaseSlotGameModule::dispose();
}

// --- wins

void WinTextModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    setText("winText", "0");
    // The argument is ignored, so the same lambda serves as bus listener and for the first refresh
    // below.
    auto refresh = [this](const Value&) { setVisible(!this->room().isFreeSpin()); };
    whenBusSays(SlotEvent::SHOW_WIN, [this](const Value& data) {
        setText("winText", NumberUtil::toCurrency(data.get<double>("win"), dollarSign.c_str()));
    });
    for (const char* change : {SlotEvent::SPIN, SlotEvent::SPIN_COMPLETE, SlotEvent::MONEY_NOT_ENOUGH})
        whenBusSays(change, refresh);
    refresh({});
}

const Class& WinTextModule::staticType() {
    static const Class type =
        Class("views.scene.display.slot.module.WinTextModule", &BaseSlotGameModule::staticType())
            .field<&WinTextModule::dollarSign>("_dollarSign");
    return type;
}

void TotalWinTextModule::init(VipSlotGame& room) {
    BaseSlotGameModule::init(room);
    setText("totalwinText", "0");
    setVisible(room.isFreeSpin());
    whenBusSays(SlotEvent::SHOW_TOTAL_WIN, [this](const Value& total) {
        setText("totalwinText", NumberUtil::toCurrency(total.number(), ""));
    });
    whenBusSays(SlotEvent::SPIN, [this](const Value&) { setVisible(this->room().isFreeSpin()); });
    for (const char* end : {SlotEvent::SPIN_COMPLETE, SlotEvent::MONEY_NOT_ENOUGH}) {
        whenBusSays(end, [this](const Value&) {
            const bool isFree = this->room().isFreeSpin();
            // Being hidden while spins are free means that the free spins have just begun, so the
            // total restarts at "0". Between free spins the widget is visible and keeps its total.
            if (isFree && !visible()) setText("totalwinText", "0");
            setVisible(isFree);
        });
    }
}

}
