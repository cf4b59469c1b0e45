#include "Qel.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

/// Each scatter that has won free spins, before or during them, stays as a wild until they are over.
class Christmas2019Effect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(*slotGame(), SlotEvent::SHOW_REEL_EFFECT,
                 [this](Event& event) { onReelEffect(*event.data().handle<BingoData>()); });
        shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { removeAll(); });
    }

    void onReelEffect(const BingoData& win) {
        if (win.type != BingoData::TYPE_SCATTER) return;
        for (int cell : win.winLine) {
            shown.after(2.5, [this, cell] {
                Ref<DisplayObject> wild = hold(cell, "ui_slot_common::reelSymbol10");
                if (!wild) return;
                wild->setAlpha(0);
                shown.tween(wild.get(), {{"alpha", 1}}, {.seconds = 1});
            });
            if (win.count() == 1)
                shown.after(1, [this, cell] { shown.run(rise(cell, "ui_slot::addfreespinEffect")); });
        }
    }
};

template Ref<Object> makeTheme<Christmas2019Effect>(const Value&);

}
