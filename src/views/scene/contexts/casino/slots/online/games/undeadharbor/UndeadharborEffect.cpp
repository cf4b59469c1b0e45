#include "GameManager.h"
#include "Qel.h"
#include "events/SlotEvent.h"
#include "orvo/engine/context/ContextManager.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/online/games/undeadharbor/UndeadharborFreespin.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

/// Free spins have a screen of their own, which replaces the machine's. Lucky spins turn the machine's reels.
class UndeadharborEffect : public ThemeEffect {
    static constexpr const char* SCREEN = "freespinGame";

    /// The listeners stay while the machine is closed for the free spins.
    void onCreated() override {
        ThemeEffect::onCreated();
        Qel::contextManager().addContext(SCREEN, make<UndeadharborFreespin>(*slotGame()));
        EventDispatcher& bus = Qel::eventBus();
        alive.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN, [this](Event& event) {
            if (!slotGame() || !slotGame()->isScatter()) return;
            if (auto* window = event.data().handle<FeatureGameStartingPopUp>()) explain(*window);
        });
        alive.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event& event) {
            if (!slotGame() || !slotGame()->isScatter()) return;
            Qel::contextManager().close(ContextName::SLOT_GAME);
            Qel::contextManager().open(SCREEN, event.data());
        });
        alive.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            if (slotGame() && slotGame()->isOpened()) return;
            Qel::contextManager().close(SCREEN);
            Qel::contextManager().open(ContextName::SLOT_GAME);
        });
    }
    /// Every set of reels turns ten times, however many there are. The result counts the spins of all.
    static void explain(FeatureGameStartingPopUp& window) {
        constexpr int TURNS = 10;
        if (TextField* text = window.countText()) text->setText(std::to_string(TURNS));
        if (auto* text = dynamic_cast<TextField*>(window.getChildByName("ruleText")))
            text->setText(Qel::getStringAndCombine(5948, {window.count() / TURNS, window.count()}));
    }
    void onDisposed() override {
        Qel::contextManager().dispose(SCREEN);
        ThemeEffect::onDisposed();
    }
};

template Ref<Object> makeTheme<UndeadharborEffect>(const Value&);

}
