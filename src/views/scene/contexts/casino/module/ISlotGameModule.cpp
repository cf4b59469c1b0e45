#include "views/scene/contexts/casino/module/ISlotGameModule.h"

#include "GameManager.h"
#include "Qel.h"
#include "kit/controls/Button.h"
#include "orvo/engine/context/ContextManager.h"
#include "views/scene/contexts/casino/module/slots/SlotsModule.h"
#include "views/scene/contexts/casino/module/slots/controller/JackpotLogoModule.h"
#include "views/scene/contexts/casino/module/slots/controller/SmallModules.h"
#include "views/scene/contexts/casino/module/slots/controller/SpinAndAutoButtonModule.h"
#include "views/scene/contexts/casino/slots/games/SlotGameContext.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

SlotGameModule::SlotGameModule()
    : _connected(Qel::scheduler()),
      _screen(*Qel::contextManager().getContext<SlotGameContext>(ContextName::SLOT_GAME)) {}

Sprite& SlotGameModule::root() const { return *_screen.root(); }

void SlotGameModule::whenBusSays(std::string_view event, std::function<void(const Value&)> call) {
    _connected.on(Qel::eventBus(), event, [call = std::move(call)](Event& said) { call(said.data()); });
}

void SlotGameModule::whenPressed(const char* button, std::function<void()> call) {
    if (auto* one = child<kit::Button>(button))
        _connected.on(*one, SceneEvent::TRIGGERED, [call = std::move(call)](Event&) { call(); });
}

void SlotGameModule::restDuringSpins(std::initializer_list<const char*> buttons) {
    for (const char* name : buttons) {
        auto* button = child<kit::Button>(name);
        if (!button) continue;
        whenBusSays(SlotEvent::SPIN, [button](const Value&) { button->setEnabled(false); });
        whenBusSays(SlotEvent::SPIN_COMPLETE, [this, button](const Value&) {
            button->setEnabled(!screen().isBusy()); // an automatic spin may have begun already
        });
    }
}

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
