/*
 * Stops the reels of one machine and keeps its display layers together. stopAllReel() orders
 * columns to stop, and the events of the ReelsContext lead on to reels_onRested(), which either
 * releases columns that a near win holds back or ends the round through finishStopping(). _chance
 * and _stopIndex tell between these steps whether columns are held back, and from which one on.
 * For placing, the layers share one position and scale, and each adds its own offset. They jump
 * there while the machine is closed and slide while it is open.
 */
#include "views/scene/contexts/casino/slots/games/SlotContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/BingoChance.h"
#include "datas/SlotSetting.h"
#include "datas/SpinResult.h"
#include "events/SlotEvent.h"
#include "utils/BingoHandler.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsEffectContext.h"

namespace dunmire {

namespace {

constexpr double MOVING_SECONDS = 0.5;

// The pointer isn't checked, so the game manager must have a slot setting before sounds are played
// here.
const SlotSetting& machine() { return *Qel::gameManager().slotSetting(); }

}

SlotContext::SlotContext(ISlotGame& slotGame, int index)
    : Context("ui_slot", "slot"), slotIndex(index), _slotGame(slotGame) {
    addContext(ContextName::FRAMES, make<IconFramesContext>(0, static_cast<ISlotGame*>(this)));
    // The cast has to be made inside this class, because ReelsOwner is a private base.
    addContext(ContextName::REELS, make<ReelsContext>(static_cast<ReelsOwner*>(this)));
    addContext(ContextName::REELS_EFFECT, make<ReelsEffectContext>(*this));
    addContext(ContextName::FOREGROUND, make<ScenesContext>("ui_slot", "slot_foreground"));
}

IconFramesContext* SlotContext::frameContext() { return getContext<IconFramesContext>(ContextName::FRAMES); }
ReelsContext* SlotContext::reelsContext() { return getContext<ReelsContext>(ContextName::REELS); }
ReelsEffectContext* SlotContext::reelsEffect() const {
    return getContext<ReelsEffectContext>(ContextName::REELS_EFFECT);
}
ScenesContext* SlotContext::foreground() const { return getContext<ScenesContext>(ContextName::FOREGROUND); }

void SlotContext::onOpened() {
    // _isShow is still false here, so the layers are put in place at once instead of sliding.
    // Setting it first would make the machine slide in.
    if (_place) startSetPosition(_place->x, _place->y, _place->scale);
    _isShow = true;
    dispatch(SlotEvent::OPEN_SLOT);
}

void SlotContext::close(const Value& args) {
    Context::close(args);
    _isShow = false;
}

// --- stopping

void SlotContext::stopAllReel(Ref<SpinResult> result) {
    _result = std::move(result);
    _chance = nullptr;
    _isFast = _slotGame.isFreeSpin();
    // Both listeners stay until finishStopping() removes them, so a round has to end before the
    // next one is stopped.
    reelsContext()->on(SlotEvent::STOP_REEL_COMPLETE, this, &SlotContext::reels_onStop);
    reelsContext()->on(SlotEvent::ALL_REEL_COMPLETE, this, &SlotContext::reels_onRested);
    _stopIndex = IconFramesContext::COLUMNS;
    if (_isFast) return orderStops(ReelStop::inTurn(0, IconFramesContext::COLUMNS, 4, 4, 0.5));

    // in a room a near win on a line holds no reels back
    _chance = bingoHandler()->checkBigBingoChance(line(), _result->reels());
    if (_chance && _chance->type == BingoChance::LINE) _chance = nullptr;
    // If the near win names column 3, columns 0 to 2 stop now, and those from 3 on wait for
    // reels_onRested().
    if (_chance) _stopIndex = std::clamp(_chance->column, 0, IconFramesContext::COLUMNS);
    orderStops(ReelStop::inTurn(0, _stopIndex, 8, 4));
    // With column 0 no reel has been ordered to stop, so no event would come from the reels to
    // lead on.
    if (_stopIndex == 0) reels_onRested();
}

void SlotContext::orderStops(const std::vector<ReelStop>& stops) {
    // Each order is made from the whole window, also when only some of the columns stop.
    Value window = Value::list();
    for (int symbol : _result->reels()) window.push(symbol);
    for (const ReelStop& stop : stops) dispatch(SlotEvent::SOTP_REEL, stop.order(window));
}

void SlotContext::reels_onStop() {
    Qel::soundManager().play(_isFast ? machine().sound_chance_stop() : machine().sound_stop());
}

void SlotContext::reels_onRested() {
    // With a near win this runs twice: first to release the columns held back, then, with _chance
    // empty, to finish.
    if (!_chance) return finishStopping();
    _isFast = true;
    dispatch(SlotEvent::CHANCE, std::exchange(_chance, nullptr));
    Qel::soundManager().play(machine().sound_chance());
    orderStops(ReelStop::inTurn(std::exchange(_stopIndex, IconFramesContext::COLUMNS),
                                IconFramesContext::COLUMNS, 30, 30, 0.5));
}

void SlotContext::stopForce() {
    // Columns that are held back have no order to stop yet, so they get one before the reels are
    // forced. Emptying _chance makes the next reels_onRested() finish the round; if nothing is
    // held back, no order is repeated.
    if (std::exchange(_chance, nullptr))
        orderStops(ReelStop::inTurn(std::exchange(_stopIndex, IconFramesContext::COLUMNS),
                                    IconFramesContext::COLUMNS, 10, 0, 1));
    dispatch(SlotEvent::STOP_REELS_FORCE);
}

void SlotContext::finishStopping() {
    if (_isFast) Qel::soundManager().stop(machine().sound_chance());
    reelsContext()->reels_onComplete();
    reelsEffect()->closeWildSymbol();
    // The listeners go before the machine reports that it has finished, because whoever hears that
    // may start the next round, which adds them again.
    reelsContext()->off(SlotEvent::STOP_REEL_COMPLETE, this, &SlotContext::reels_onStop);
    reelsContext()->off(SlotEvent::ALL_REEL_COMPLETE, this, &SlotContext::reels_onRested);
    slotReel_onComplete();
}

// The reels send an event of the same type, but with a near win they may rest twice in a round,
// while finishStopping() calls this once.
void SlotContext::slotReel_onComplete() { dispatch(SlotEvent::ALL_REEL_COMPLETE); }

// The result must have been set by stopAllReel() or setResult().
void SlotContext::playReelEffect() { reelsEffect()->play(_result); }

void SlotContext::showScatterSymbolEffect(int cell, int symbol) {
    reelsEffect()->showScatterSymbolEffect(cell, symbol);
}
void SlotContext::closeScatterSymbolEffect() { reelsEffect()->closeScatterSymbolEffect(); }

// --- its place

/// The machine's parts. They are no children of its root, because they lie in display layers of their own.
std::vector<SlotContext::Layer> SlotContext::layers(bool moving) const {
    return {{const_cast<SlotContext*>(this), {}},
            {getContext(ContextName::REELS), {0, -5}},
            {getContext(ContextName::FRAMES), moving ? Point{-3, -7} : Point{-5, -5}},
            {getContext(ContextName::REELS_EFFECT), {-5, -5}},
            {getContext(ContextName::FOREGROUND), {}}};
}

void SlotContext::setPosition(float x, float y, float scale) {
    // A slide doesn't change _place, so the next opening starts from the place that was last set
    // while the machine was closed.
    if (_isShow) return startSetPosition(x, y, scale);
    _place = {x, y, scale};
}

void SlotContext::startSetPosition(float x, float y, float scale) {
    if (!root()) return;
    Sprite* reels = reelsContext()->root();
    if (_isShow) {
        for (Sprite* faded : {root(), reels}) {
            if (faded) faded->setAlpha(1);
        }
        reelsEffect()->stop();
    }
    for (const auto& [layer, offset] : layers(_isShow)) {
        Sprite* moved = layer->root();
        if (!moved) continue;
        // Offsets shrink with the machine: at x 200 and a scale of 0.5, the frames of an open
        // machine go to 200 - 3 * 0.5 = 198.5.
        const Point to{x + offset.x * scale, y + offset.y * scale};
        if (_isShow) {
            shown.tween(moved, {{"x", to.x}, {"y", to.y}, {"scaleX", scale}, {"scaleY", scale}},
                        {.seconds = MOVING_SECONDS});
        } else {
            moved->setPosition(to);
            moved->setScale(scale);
        }
    }
    // Only a closed machine fades in, and the one with index 0 appears at once. The fade covers
    // the machine's root and its reels, not the other layers.
    if (_isShow || slotIndex == 0) return;
    for (Sprite* appearing : {root(), reels}) {
        if (!appearing) continue;
        appearing->setAlpha(0);
        shown.tween(appearing, {{"alpha", 1}}, {.seconds = MOVING_SECONDS});
    }
}

void SlotContext::moveLayers(std::optional<float> x, std::optional<float> y) {
    const float scale = root() ? root()->scale() : 1;
    // The first layer is the machine itself, without an offset. Its root therefore gets exactly
    // the given value, and x() and y() return it unchanged. An axis without a value stays as it
    // is.
    for (const auto& [layer, offset] : layers(true)) {
        Sprite* moved = layer->root();
        if (moved && x) moved->setX(*x + offset.x * scale);
        if (moved && y) moved->setY(*y + offset.y * scale);
    }
}

float SlotContext::x() const { return root() ? root()->x() : 0; }
float SlotContext::y() const { return root() ? root()->y() : 0; }
void SlotContext::setX(float value) { moveLayers(value, {}); }
void SlotContext::setY(float value) { moveLayers({}, value); }
void SlotContext::setPosition(Point position) { moveLayers(position.x, position.y); }

}
