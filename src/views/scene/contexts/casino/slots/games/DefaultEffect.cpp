#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Log.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

namespace {
/// Nobody looks at wins for so long, and a theme that forgets one leaves the machine waiting for ever.
[[maybe_unused]] constexpr double PATIENCE = 120;
}

DefaultEffect::DefaultEffect() : Context("ui_common", "emptyContainer") {}
DefaultEffect::DefaultEffect(std::string table, std::string key) : Context(std::move(table), std::move(key)) {}

SlotGame* DefaultEffect::slotGame() const {
    auto* machine = Qel::contextManager().getContext<SlotGame>(ContextName::SLOT_GAME);
    return machine && !machine->isDisposed() ? machine : nullptr;
}

void DefaultEffect::onOpened() {
    Qel::eventBus().on(SlotEvent::SHOW_WIN, this, &DefaultEffect::bus_onShowWin);
#ifndef NDEBUG
    watchAnswers();
#endif
}

void DefaultEffect::onClosed() {
    Qel::eventBus().off(SlotEvent::SHOW_WIN, this, &DefaultEffect::bus_onShowWin);
}

void DefaultEffect::bus_onShowWin(Event& event) {
    _answers = 0;
#ifndef NDEBUG
    shown.cancel(_patience);
    _patience = shown.after(PATIENCE, [this] { logError(name() + ": a win was not answered"); });
#endif
    if (auto* result = event.data().handle<SpinResult>(); result && !isDisposed()) onShowWin(result);
}

void DefaultEffect::onShowWin(Ref<SpinResult> result) {
    if (SlotGame* machine = slotGame()) machine->effectContext()->playAll(std::move(result));
}

void DefaultEffect::playEffect(Ref<SpinResult> result, int type, std::function<void()> callback) {
    SlotGame* machine = slotGame();
    if (!machine) return;
    if (!callback) {
        callback = [self = WeakRef<DefaultEffect>(this)] {
            if (self) self->playEffect_onComplete();
        };
    }
    machine->effectContext()->playEffect(std::move(result), type, std::move(callback));
}

void DefaultEffect::playEffect_onComplete() {
    if (SlotGame* machine = slotGame()) machine->dispatch(SlotEvent::BINGO_EFFECT_COMPLETE);
}

/// Faults of a theme that are hard to find once they happen: a second answer cuts the next win short.
void DefaultEffect::watchAnswers() {
    SlotGame* machine = slotGame();
    if (!machine) return;
    auto answered = [this](bool ended) {
        shown.cancel(_patience);
        if (ended && ++_answers == 2) logError(name() + ": a win was answered twice");
    };
    shown.on(*machine, SlotEvent::BINGO_EFFECT_COMPLETE, [answered](Event&) { answered(true); });
    // some go straight to the bonus game, whose end is the answer
    shown.on(Qel::eventBus(), SlotEvent::OPEN_BONUS_GAME, [answered](Event&) { answered(false); });
}

}
