/*
 * Controls the spin button, the two stop buttons and the list from which a series of automatic
 * spins is chosen. A short press spins once, while a long one slides the list in, and a touched
 * entry sets the number of rounds. That number counts down with each SPIN, and each SPIN_COMPLETE
 * starts the next round until it is 0. What belongs to the open list lives in its own scope, which
 * each slide ends and fills anew.
 */
#include "views/scene/contexts/casino/module/slots/controller/SpinAndAutoButtonModule.h"

#include "Qel.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "scene/Engine.h"
#include "scene/Stage.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"

namespace dunmire {

namespace {

constexpr float BELOW = 124; ///< from the spin button to the lower edge of the design
constexpr double HOLD_SECONDS = 1;
constexpr const char* ENTRY = "autoCount_";

// Accepts null, since a layout may lack some of these objects.
void setVisible(DisplayObject* object, bool value) {
    if (object) object->setVisible(value);
}

}

SpinAndAutoButtonModule::SpinAndAutoButtonModule()
    : _spinButton(child<kit::Button>("spinButton")), _stopButton(child<kit::Button>("stopButton")),
      _autoStopButton(child<kit::Button>("autoStopButton")), _select(child<Sprite>("auto_select")),
      _choosing(Qel::scheduler()) {
    // Remembers how far the list stands above the button in the layout: with the button at 600 and
    // the list at 250 it is 350. A layout with the list must therefore have the spin button too.
    if (_select) _selectAbove = _spinButton->y() - _select->y();
    setVisible(_select, false);
    rest();
    if (_autoStopButton) {
        _autoStopButton->setFormat({.font = "charlemagne_std_72", .size = 20, .color = 0xFFFFFF});
        _autoStopButton->setLabelOffsetY(5);
    }
    if (_spinButton)
        _connected.on(*_spinButton, SceneEvent::TOUCH,
                      [this](Event& event) { spinButton_onTouch(static_cast<TouchEvent&>(event)); });
    for (const char* name : {"stopButton", "autoStopButton"}) {
        whenPressed(name, [this] {
            // Cleared before the stop, so that the end of this round does not start another.
            _autoCount = 0;
            screen().stop();
        });
    }
    whenBusSays(SlotEvent::SPIN, [this](const Value&) { bus_onSpin(); });
    whenBusSays(SlotEvent::STOP_BUTTON_ENABLED, [this](const Value&) { bus_onStopEnabled(); });
    whenBusSays(SlotEvent::SPIN_COMPLETE, [this](const Value&) { bus_onComplete(); });
    whenBusSays(SlotEvent::MONEY_NOT_ENOUGH, [this](const Value&) {
        // Without this, bus_onComplete() would try to spin again at once.
        _autoCount = 0;
        bus_onComplete();
    });
    _connected.defer([this] { _choosing.end(); });
}

// A touch that ends before the hold time spins; one that leaves the button does not. If the list
// has opened, the button is no longer touchable, so letting go does not spin as well.
void SpinAndAutoButtonModule::spinButton_onTouch(TouchEvent& touch) {
    if (touch.phase() == TouchEvent::Phase::began) {
        _connected.cancel(_delayId);
        _delayId = _connected.after(HOLD_SECONDS, [this] { openSelect(); });
    } else if (touch.phase() == TouchEvent::Phase::ended || touch.phase() == TouchEvent::Phase::left) {
        _connected.cancel(std::exchange(_delayId, 0));
        if (touch.phase() == TouchEvent::Phase::ended && _spinButton->touchable()) screen().spin();
    }
}

// --- the choice of a number

void SpinAndAutoButtonModule::openSelect() {
    _delayId = 0;
    // On this way out the button stays touchable, and letting go still counts as a normal press.
    if (!_select || screen().isBusy() || !screen().isInReach()) return;
    _spinButton->setTouchable(false);
    _select->setY(_spinButton->y() + BELOW);
    _select->setTouchable(false);
    _select->setVisible(true);
    mark(nullptr);
    // Must come before setBackButton, because slide() ends the scope to which the back button is
    // tied.
    slide(_spinButton->y() - _selectAbove, [this] {
        _select->setTouchable(true);
        _choosing.on(Engine::current().stage(), SceneEvent::TOUCH,
                     [this](Event& event) { stage_onTouch(static_cast<TouchEvent&>(event)); });
    });
    Qel::setBackButton(
        _choosing, [this] { closeSelect(); }, Qel::BackLayer::list);
}

/// Slides the list of numbers in or out. Its mask stands still on the screen meanwhile, so that the list comes
/// out from behind an edge.
void SpinAndAutoButtonModule::slide(float y, std::function<void()> onArrived) {
    constexpr double SECONDS = 0.3;
    constexpr float ABOVE = 10;
    // Ends a slide that is still running, and with it the stage listener and the back button of
    // the open list.
    _choosing.end();
    if (DisplayObject* mask = _select->mask()) {
        const float top = _spinButton->y() - _selectAbove - ABOVE;
        // The mask moves against the list. With the button at 600 and the list going from 724 to
        // 250, top is 240 and the mask goes from -484 to -10, so their sum remains 240.
        mask->setY(top - _select->y());
        _choosing.tween(mask, {{"y", top - y}}, {.seconds = SECONDS});
    }
    _choosing.tween(_select, {{"y", y}}, {.seconds = SECONDS, .onComplete = std::move(onArrived)});
}

void SpinAndAutoButtonModule::stage_onTouch(TouchEvent& touch) {
    const DisplayObject* object = touch.object();
    const bool isEntry = object && object->name().find(ENTRY) != std::string::npos;
    if (!isEntry) {
        // Only a new touch closes the list; the release of the finger that held the spin button is
        // ignored here.
        if (touch.phase() == TouchEvent::Phase::began) closeSelect();
        return;
    }
    if (touch.phase() == TouchEvent::Phase::hover || touch.phase() == TouchEvent::Phase::began) mark(object);
    if (touch.phase() != TouchEvent::Phase::ended) return;
    const std::string& name = object->name();
    // Reads the digits after the last underscore: "autoCount_25" gives 25.
    _autoCount = std::atoi(name.c_str() + name.rfind('_') + 1);
    closeSelect();
    screen().spin();
    if (!screen().isBusy()) _autoCount = 0; // something has opened during the touch
}

/// Lights only the entry under the finger.
void SpinAndAutoButtonModule::mark(const DisplayObject* entry) {
    for (const auto& each : _select->children()) {
        if (each->name().find(ENTRY) != std::string::npos) each->setAlpha(each.get() == entry ? 1 : 0);
    }
}

void SpinAndAutoButtonModule::closeSelect() {
    _spinButton->setTouchable(true);
    _select->setTouchable(false);
    // The list stays visible until it has slid out, but takes no touches on the way.
    slide(_spinButton->y() + BELOW, [this] { _select->setVisible(false); });
}

// --- a round

void SpinAndAutoButtonModule::bus_onSpin() {
    // The count is of the rounds still to come: after a choice of 10 the label shows 9 in the
    // first round.
    if (_autoCount > 0) {
        --_autoCount;
        if (_autoStopButton) _autoStopButton->setLabel(std::to_string(_autoCount));
    }
    if (_spinButton) _spinButton->setEnabled(false);
}

void SpinAndAutoButtonModule::bus_onStopEnabled() {
    setVisible(_spinButton, false);
    // In the last round of a series the count is already 0, so the ordinary stop button appears.
    setVisible(_autoStopButton, _autoCount > 0);
    setVisible(_stopButton, _autoCount == 0);
}

void SpinAndAutoButtonModule::bus_onComplete() {
    // If this spin starts, the screen is busy and the buttons stay as they are for the next round;
    // otherwise they return to rest.
    if (_autoCount > 0) screen().spin();
    if (screen().isBusy()) return;
    _autoCount = 0; // the series also ends if something has kept the next spin from starting
    rest();
}

void SpinAndAutoButtonModule::rest() {
    if (_spinButton) _spinButton->setEnabled(true);
    setVisible(_spinButton, true);
    setVisible(_stopButton, false);
    setVisible(_autoStopButton, false);
}

}
