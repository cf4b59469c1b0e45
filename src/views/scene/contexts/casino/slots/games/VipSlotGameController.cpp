#include "views/scene/contexts/casino/slots/games/VipSlotGameController.h"

#include "Qel.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/slot/module/BaseSlotGameModule.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

VipSlotGameController::VipSlotGameController(VipSlotGame& room)
    : Context("ui_slot", "controller"), _room(room), _holding(Qel::scheduler()) {
    setAlign("bottom");
}

std::vector<Ref<BaseSlotGameModule>> VipSlotGameController::modules() const {
    std::vector<Ref<BaseSlotGameModule>> found;
    if (!root()) return found;
    for (const auto& child : root()->children()) {
        if (auto* module = dynamic_cast<BaseSlotGameModule*>(child.get())) found.emplace_back(module);
    }
    return found;
}

void VipSlotGameController::onCreated() {
    for (const auto& module : modules()) module->init(_room);
}

void VipSlotGameController::onOpened() {
    DisplayObject* area = root()->child("forceStopButton");
    if (!area) return;
    shown.on(*area, SceneEvent::TOUCH,
             [this](Event& event) { forceStop_onTouch(static_cast<TouchEvent&>(event)); });
    shown.defer([this] { _holding.end(); });
}

void VipSlotGameController::onClosed() {
    for (const auto& module : modules()) module->close();
}

/// As long as the finger rests there, every result is shown at once.
void VipSlotGameController::forceStop_onTouch(TouchEvent& touch) {
    if (touch.phase() == TouchEvent::Phase::began) {
        _holding.end();
        _holding.on(Qel::eventBus(), SlotEvent::SPIN_RESULT,
                    [this](Event&) { _holding.after(0.001, [this] { _room.stopForce(); }); });
        _room.stopForce();
    } else if (touch.phase() == TouchEvent::Phase::ended || touch.phase() == TouchEvent::Phase::left) {
        _holding.end();
    }
}

}
