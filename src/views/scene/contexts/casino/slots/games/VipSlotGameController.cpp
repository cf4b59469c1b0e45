/*
 * Finds the slot modules among the direct children of its layout, gives them the room once the
 * context is created and closes them when it closes. The modules aren't stored: modules() searches
 * the children anew on every call, so onClosed() reaches those that are in the layout at that
 * moment.
 */
#include "views/scene/contexts/casino/slots/games/VipSlotGameController.h"

#include "scene/Engine.h"
#include "scene/Sprite.h"
#include "scene/Stage.h"
#include "views/scene/contexts/casino/slots/games/VipSlotGame.h"
#include "views/scene/display/slot/module/BaseSlotGameModule.h"

namespace dunmire {

VipSlotGameController::VipSlotGameController(VipSlotGame& room)
    : Context("ui_slot", "controller"), _room(room) {
    setAlign("bottom");
}

std::vector<Ref<BaseSlotGameModule>> VipSlotGameController::modules() const {
    std::vector<Ref<BaseSlotGameModule>> found;
    // Without a layout the list is empty, and onCreated() and onClosed() do nothing.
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
    _ends.fit(*root());
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { _ends.fit(*root()); });
    MachineScreen::serveForceStop(root()->child("forceStopButton"), shown, [this] { _room.stopForce(); });
}

void VipSlotGameController::onClosed() {
    for (const auto& module : modules()) module->close();
}

}
