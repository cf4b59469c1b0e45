/*
 * Manages what a room shows during free spins: the counter in this layer, the running total, and
 * an effect inside the room's background. setFreeSpin() starts a series and closeFreeSpin() ends
 * it, but the effect is only faded out then and serves the next series until close() drops it. The
 * number of spins left is stored nowhere but in the counter's text.
 */
#include "views/scene/contexts/casino/slots/games/FreeSpinContext.h"

#include "Qel.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "scene/Filter.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/actions/ParticleAction.h"

namespace dunmire {

FreeSpinContext::FreeSpinContext(VipSlotGame& room)
    : Context("ui_slot", "freeSpinContext"), _room(room), _fading(Qel::scheduler()) {}

void FreeSpinContext::onOpened() {
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { placeCounter(); });
}

FreeSpinContext::Place FreeSpinContext::counterPlace() const {
    // The setting has one row per number of machines, counted from 0, so slotCount() must be at
    // least 1.
    const Value its = Qel::getDataRow("ui_slot", "freeSpinSetting")[size_t(_room.slotCount()) - 1];
    const Sprite& layer = Qel::uiManager()->topLayer();
    const Point corner = layer.globalToLocal({0, Engine::current().stage().stageHeight()});
    // The counter moves out by the distance that the screen's lower left corner lies beyond the
    // layout. For a corner at (-40, 700) and a height of 640, it moves 40 right and 60 down; a
    // smaller screen never pulls it inwards.
    return {float(its.get<double>("x")) + std::max(0.f, -corner.x),
            float(its.get<double>("y")) + std::max(0.f, corner.y - float(Qel::uiManager()->height())),
            float(its.get<double>("scale", 1))};
}

void FreeSpinContext::placeCounter() {
    if (!_counter) return;
    const Place its = counterPlace();
    _counter->setPosition(its.x, its.y);
    _counter->setScale(its.scale);
}

void FreeSpinContext::setFreeSpin(Ref<Sprite> counter) {
    removeCounter();
    _counter = std::move(counter);
    if (_counter && root()) root()->insert(0, _counter);
    placeCounter();
    Sprite* scenery = _room.background() ? _room.background()->root() : nullptr;
    // Built once and then reused. It hangs in the room's background, not in this layer, so it has
    // to be removed separately.
    if (!_behind && scenery && Qel::hasDataRow("ui_slot", "freeSpinEffect")) {
        _behind = Qel::uiManager()->createInstance<Sprite>("ui_slot", "freeSpinEffect");
        if (_behind) scenery->add(_behind);
    }
    showBackground(true);
}

void FreeSpinContext::closeFreeSpin() {
    setTotalWin(0);
    removeCounter();
    showBackground(false);
}

void FreeSpinContext::removeCounter() {
    // The member is emptied first, so that the other methods find no counter while this one is
    // taken apart.
    Ref<Sprite> counter = std::exchange(_counter, {});
    if (!counter) return;
    counter->setFilter({});
    counter->removeFromParent();
    // Walks a copy of the children, in case an action removes itself from the counter in close().
    for (const auto& child : std::vector(counter->children().begin(), counter->children().end())) {
        if (auto* action = dynamic_cast<BaseAction*>(child.get())) action->close();
    }
    counter->dispose();
}

void FreeSpinContext::showBackground(bool visible) {
    _fading.end(); // ends a fade in the other direction that may still run
    if (!_behind) return;
    constexpr double SECONDS = 0.2;
    for (const auto& child : _behind->children()) {
        if (auto* particles = dynamic_cast<ParticleAction*>(child.get())) {
            if (visible)
                particles->start();
            else
                particles->particleStop();
            continue;
        }
        // Starts the fade-in from invisible, whatever alpha the layout or an earlier fade has
        // left.
        if (visible) child->setAlpha(0);
        _fading.tween(child.get(), {{"alpha", visible ? 1.0 : 0.0}}, {.seconds = SECONDS});
    }
}

void FreeSpinContext::setFreeSpinCount(int value) {
    if (auto* text = _counter ? _counter->child<TextField>("spinText") : nullptr)
        text->setText(std::to_string(value));
}

int FreeSpinContext::spinCount() const {
    const auto* text = _counter ? _counter->child<TextField>("spinText") : nullptr;
    return text ? std::atoi(text->text().c_str()) : 0;
}

void FreeSpinContext::setTotalWin(double value) {
    _totalWin = value;
    Qel::eventBus().dispatch(SlotEvent::SHOW_TOTAL_WIN, value);
}

void FreeSpinContext::dropBackground() {
    // Ends the tweens first, as their targets are disposed below.
    _fading.end();
    Ref<Sprite> behind = std::exchange(_behind, {});
    if (!behind) return;
    for (const auto& child : behind->children()) {
        if (auto* action = dynamic_cast<BaseAction*>(child.get())) action->close();
    }
    Qel::uiManager()->disposeInstance(behind);
}

void FreeSpinContext::close(const Value& args) {
    dropBackground();
    Context::close(args);
}

void FreeSpinContext::dispose(const Value& args) {
    // The counter has its own Ref here, so it can still be removed after the base class has
    // disposed of the layer.
    Context::dispose(args);
    removeCounter();
}

}
