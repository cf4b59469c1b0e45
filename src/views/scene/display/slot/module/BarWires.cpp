/*
 * Ties callbacks to bus events and button presses through a scope, which holds the listeners.
 * Buttons that a layout lacks are skipped, so the same wiring serves different layouts.
 * restDuringSpins() builds on whenBusSays() to switch buttons off at SPIN and to decide anew at
 * the end of a round.
 */
#include "views/scene/display/slot/module/BarWires.h"

#include "Qel.h"
#include "base/Scope.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "views/scene/contexts/ISlotGame.h"

namespace dunmire {

void BarWires::whenBusSays(Scope& scope, std::string_view event, std::function<void(const Value&)> call) {
    scope.on(Qel::eventBus(), event, [call = std::move(call)](Event& said) { call(said.data()); });
}

void BarWires::whenPressed(Scope& scope, const Sprite& in, std::string_view button,
                           std::function<void()> call) {
    if (auto* one = in.child<kit::Button>(button))
        scope.on(*one, SceneEvent::TRIGGERED, [call = std::move(call)](Event&) { call(); });
}

void BarWires::restDuringSpins(Scope& scope, const Sprite& in, const std::vector<const char*>& buttons) {
    for (const char* name : buttons) {
        auto* button = in.child<kit::Button>(name);
        if (!button) continue;
        // The listener keeps a bare pointer, so the scope must end before the button is gone.
        whenBusSays(scope, SlotEvent::SPIN, [button](const Value&) { button->setEnabled(false); });
        // automatic spins may end with MONEY_NOT_ENOUGH; at SPIN_COMPLETE their next spin may have begun
        // already
        for (const char* end : {SlotEvent::SPIN_COMPLETE, SlotEvent::MONEY_NOT_ENOUGH}) {
            whenBusSays(scope, end, [button](const Value&) {
                const ISlotGame* room = Qel::slotGame();
                // Without a room the button is enabled.
                button->setEnabled(!room || !room->isBusy());
            });
        }
    }
}

}
