/*
 * Answers each SHOW_WIN on the bus, while this layer is open, with a script, and then sends the
 * machine on with its round. The event starts answer(), which waits for onShowWin(); by default
 * that plays all wins through the machine's EffectContext, whose final callback completes the
 * awaited Done. Afterwards the machine either enters the bonus game or receives
 * BINGO_EFFECT_COMPLETE.
 */
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Log.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

DefaultEffect::DefaultEffect() : Context("ui_common", "emptyContainer") {}
DefaultEffect::DefaultEffect(std::string table, std::string key) : Context(std::move(table), std::move(key)) {}

SlotGame* DefaultEffect::slotGame() const {
    auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
    return machine && !machine->isDisposed() ? machine : nullptr;
}

void DefaultEffect::onOpened() { Qel::eventBus().on(SlotEvent::SHOW_WIN, this, &DefaultEffect::bus_onShowWin); }

void DefaultEffect::onClosed() {
    Qel::eventBus().off(SlotEvent::SHOW_WIN, this, &DefaultEffect::bus_onShowWin);
}

void DefaultEffect::bus_onShowWin(Event& event) {
    // The script outlives this event, so it gets a Ref of its own to the result.
    if (auto* result = event.data().handle<SpinResult>(); result && !isDisposed())
        alive.run(answer(Ref(result)));
}

Script DefaultEffect::answer(Ref<SpinResult> result) {
    // Cleared for each win; otherwise one bonus would make every later win open the bonus game.
    _isBonusNext = false;
    try {
        co_await onShowWin(result);
    } catch (const std::exception& error) {
        // The error ends here, so that the code below still sends the machine on.
        logError("the celebration " + name() + " failed: " + error.what());
    }
    // Looked up only after the wait, because the player may have left during the celebration.
    SlotGame* machine = slotGame();
    if (!machine) co_return;
    if (_isBonusNext)
        machine->enterBonusGame(result);
    else
        machine->dispatch(SlotEvent::BINGO_EFFECT_COMPLETE);
}

Script DefaultEffect::onShowWin(Ref<SpinResult> result) { co_await playAll(result); }

Done DefaultEffect::playAll(Ref<SpinResult> result, const std::vector<int>& without) {
    Done shown;
    if (SlotGame* machine = slotGame()) machine->effectContext()->playAll(std::move(result), without, shown);
    return shown;
}

Done DefaultEffect::playEffect(Ref<SpinResult> result, int type) {
    Done shown;
    if (SlotGame* machine = slotGame()) machine->effectContext()->playEffect(std::move(result), type, shown);
    return shown;
}

}
