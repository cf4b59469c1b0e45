/*
 * Gives the modules of the slot screen their common footing: access to the screen and its root,
 * and shortcuts that tie bus events and buttons to the module's own scope. As the three shortcuts
 * pass that scope on to BarWires, a module needs no clean-up of its own for them.
 */
#include "views/scene/contexts/casino/module/ISlotGameModule.h"

#include "GameManager.h"
#include "Qel.h"
#include "orvo/engine/context/ContextManager.h"
#include "views/scene/contexts/casino/module/slots/SlotsModule.h"
#include "views/scene/contexts/casino/module/slots/controller/JackpotLogoModule.h"
#include "views/scene/contexts/casino/module/slots/controller/SmallModules.h"
#include "views/scene/contexts/casino/module/slots/controller/SpinAndAutoButtonModule.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"
#include "views/scene/display/slot/module/BarWires.h"

namespace dunmire {

// Dereferences the SLOT_GAME context at once, so that context must exist before a module is
// constructed.
SlotGameModule::SlotGameModule()
    : _connected(Qel::scheduler()),
      _screen(*Qel::contextManager().getContext<SlotGameContext>(ContextName::SLOT_GAME)) {}

Sprite& SlotGameModule::root() const { return *_screen.root(); }

void SlotGameModule::whenBusSays(std::string_view event, std::function<void(const Value&)> call) {
    BarWires::whenBusSays(_connected, event, std::move(call));
}

void SlotGameModule::whenPressed(const char* button, std::function<void()> call) {
    BarWires::whenPressed(_connected, root(), button, std::move(call));
}

void SlotGameModule::restDuringSpins(const std::vector<const char*>& buttons) {
    BarWires::restDuringSpins(_connected, root(), buttons);
}

// The keys are full class paths, such as
// "views.scene.contexts.casino.module.slots.controller.TextModule". Layouts refer to them, so a
// changed string here needs the same change there.
void registerScreenModules(ClassRegistry& registry) {
    const std::string package = "views.scene.contexts.casino.module.slots.", controls = package + "controller.";
    registry.add<SlotsModule>(package + "SlotsModule");
    registry.add<ScenesModule>(package + "ScenesModule");
    registry.add<PaytableButtonModule>(controls + "PaytableButtonModule");
    registry.add<SlotCountButton>(controls + "SlotCountButton");
    registry.add<BetButtonModule>(controls + "BetButtonModule");
    registry.add<SpinAndAutoButtonModule>(controls + "SpinAndAutoButtonModule");
    registry.add<JackpotLogoModule>(controls + "JackpotLogoModule");
    registry.add<TextModule>(controls + "TextModule");
}

}
