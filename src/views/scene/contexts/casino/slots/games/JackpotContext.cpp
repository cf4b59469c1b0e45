/*
 * Keeps the jackpot meter and the item that belongs to it in step with the spins. A spin's result
 * moves the meter at once: it counts up, starts anew if the jackpot has fallen, or shows the win
 * on a hit. The result then waits in _spinResult for a later event, which takes it out so that it
 * is used once. A query sets amount and item directly. Changes of the item are announced on the
 * bus as JACKPOT_ID_CHANGED.
 */
#include "views/scene/contexts/casino/slots/games/JackpotContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"

namespace dunmire {

namespace {

constexpr const char* ROW = "jackpot";
// An empty name means that there is no row for the jackpot. The constructor then passes an empty
// row too, and the methods below check root() before they use it.
std::string table() { return Qel::hasDataRow(slotTable(ROW), ROW) ? slotTable(ROW) : ""; }

/// True if the first win is the jackpot; later wins are not considered.
bool isHit(const SpinResult& result) {
    return result.win() != 0 && !result.bingos().empty() && result.bingos()[0]->type == BingoData::TYPE_JP;
}

}

JackpotContext::JackpotContext() : Context(table(), table().empty() ? "" : ROW) {}

void JackpotContext::onOpened() {
    EventDispatcher& bus = Qel::eventBus();
    bus.on(SlotEvent::SPIN_RESULT, this, &JackpotContext::bus_onSpinResult);
    bus.on(SlotEvent::QUERY, this, &JackpotContext::bus_onQuery);
    bus.on(SlotEvent::ROLL_COMPLETE, this, &JackpotContext::bus_onRollComplete);
}

void JackpotContext::onClosed() {
    EventDispatcher& bus = Qel::eventBus();
    bus.off(SlotEvent::SPIN_RESULT, this, &JackpotContext::bus_onSpinResult);
    bus.off(SlotEvent::QUERY, this, &JackpotContext::bus_onQuery);
    bus.off(SlotEvent::ROLL_COMPLETE, this, &JackpotContext::bus_onRollComplete);
}

void JackpotContext::dispose(const Value& args) {
    Context::dispose(args);
    removeImage();
}

// --- what the server says

void JackpotContext::bus_onSpinResult(Event& event) {
    _spinResult = Ref<SpinResult>(event.data().handle<SpinResult>());
    if (!_spinResult) return;
    if (isHit(*_spinResult)) {
        setJackpot(_spinResult->win(), _spinResult->jackpot_id());
        // registered before the machine's own listener, which goes on with the round
        if (ISlotGame* game = Qel::slotGame())
            game->context().on(SlotEvent::BINGO_EFFECT_COMPLETE, this, &JackpotContext::slot_onEffectComplete);
    } else if (_jackpot > _spinResult->jackpot()) {
        // _jackpot is the amount on the meter at this moment, even in the middle of a count, so
        // any lower amount counts as a new jackpot.
        reset(_spinResult->jackpot()); // another player has won the jackpot
    } else {
        countTo(_spinResult->jackpot());
    }
}

void JackpotContext::slot_onEffectComplete() {
    // Taken off at once, because the listener is added anew for each hit.
    if (ISlotGame* game = Qel::slotGame())
        game->context().off(SlotEvent::BINGO_EFFECT_COMPLETE, this, &JackpotContext::slot_onEffectComplete);
    Ref<SpinResult> hit = std::exchange(_spinResult, {});
    // The result may have been taken already; then there is nothing to settle.
    if (!hit) return;
    if (hit->jackpot_id()) Qel::userData().addJackpotItem(hit->jackpot_id(), hit->jackpot());
    reset(hit->new_jackpot());
}

void JackpotContext::bus_onRollComplete() {
    // The item changes when the reels have stopped, not when the result arrives.
    if (Ref<SpinResult> result = std::exchange(_spinResult, {})) setItem(result->jackpot_id());
}

void JackpotContext::bus_onQuery(Event& event) {
    // The query's amount is scaled, so 250000 becomes 2500, while the amounts of a spin result are
    // used as they are.
    setJackpot(toNumber(event.data()["jp"]) * 0.01, toInt32(event.data()["jp_id"]));
}

// --- the amount

TextField* JackpotContext::jackpotText() const {
    // Accepts a null screen, so the search can go from this context to the machine's and on to the
    // foreground, and the first text found wins.
    auto in = [](const Context* screen) {
        return screen && screen->root() ? screen->root()->child<TextField>("jackpotText") : nullptr;
    };
    if (TextField* own = in(this)) return own;
    ISlotGame* game = Qel::slotGame();
    if (!game) return nullptr;
    TextField* machines = in(&game->context());
    return machines ? machines : in(game->context().getContext(ContextName::FOREGROUND));
}

void JackpotContext::show(double jackpot) {
    // Stored at each step of a count, so that a new count goes on from the number on the screen.
    _jackpot = jackpot;
    if (TextField* text = jackpotText()) text->setText(NumberUtil::toCurrency(jackpot));
}

void JackpotContext::stopCounting() { alive.cancel(std::exchange(_counting, 0)); }

void JackpotContext::countTo(double jackpot) {
    // Two counts at once would write different amounts to the same text in turn.
    stopCounting();
    _counting = alive.tween(_jackpot, jackpot, [this](double value) { show(value); },
                            {.seconds = 1.5, .ease = ease::in});
}

void JackpotContext::setJackpot(double jackpot, int jackpot_id) {
    stopCounting();
    show(jackpot);
    setItem(jackpot_id);
}

/// Begins a new jackpot: the meter starts 100,000 coins below the amount and counts up to it.
void JackpotContext::reset(double jackpot) {
    if (DisplayObject* closed = lock()) {
        // A fade begun by setItem may still be running and would hide the lock again at its end.
        Qel::scheduler().removeTweens(closed);
        closed->setAlpha(1);
        closed->setVisible(true);
    }
    removeImage();
    // Set directly, because setItem(0) would fade out the lock that was just shown. The event at
    // the end is therefore sent by hand.
    _jackpot_id = 0;
    stopCounting();
    // For 300,000 the meter starts at 200,000; for 60,000 it starts at 0 instead of below it.
    show(std::max(jackpot - 100000, 0.0));
    countTo(jackpot);
    Qel::eventBus().dispatch(SlotEvent::JACKPOT_ID_CHANGED, 0);
}

// --- the item

DisplayObject* JackpotContext::lock() const { return root() ? root()->child("jackpotLock") : nullptr; }

void JackpotContext::removeImage() {
    if (auto image = std::exchange(_jackpot_image, {})) image->dispose();
}

void JackpotContext::setItem(int id) {
    // An unchanged id must not add the item to the user's data again or restart the fades.
    if (id == _jackpot_id) return;
    _jackpot_id = id;
    if (DisplayObject* open = lock(); open && open->visible())
        alive.tween(open, {{"alpha", 0.2}}, {.seconds = 1.5, .onComplete = [this] {
                                                 // The lock is looked up again, since it may be gone
                                                 // by the time the fade ends.
                                                 if (lock()) lock()->setVisible(false);
                                             }});
    removeImage();
    auto* container = root() ? root()->child<Sprite>("jackpotContainer") : nullptr;
    if (id != 0) {
        Qel::userData().addJackpotItem(id);
        _jackpot_image = Qel::getJackpotImage(id);
        _jackpot_image->setAlpha(0.2f);
        // Without a container the image is still kept in _jackpot_image, so removeImage disposes
        // it either way.
        if (container) container->add(_jackpot_image);
        alive.tween(_jackpot_image.get(), {{"alpha", 1}}, {.seconds = 2});
    }
    Qel::eventBus().dispatch(SlotEvent::JACKPOT_ID_CHANGED, id);
}

}
