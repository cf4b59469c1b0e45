/*
 * Fades a library in behind the reels when lucky spins begin and out again when they end. Both
 * handlers find it through its name in the scenery, so no reference is kept between them. The end
 * also hands the reels an empty value in place of the strips set for the free spins.
 */
#include "Qel.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

/// During free spins a library is open behind the reels.
class NightmareEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            if (!scenery()) return;
            Ref<DisplayObject> library = Qel::uiManager()->createInstance("ui_slot_open");
            // The end handler looks the library up by this name, so the two must match.
            library->setName("ui_slot_open");
            library->setAlpha(0);
            scenery()->add(library);
            shown.tween(library.get(), {{"alpha", 1}}, {.seconds = 2});
        });
        shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            if (!slotGame()) return;
            slotGame()->reelsContext()->setReelSymbol({});
            if (const Ref<DisplayObject> library{inScenery("ui_slot_open")})
                DisplayObjectUtil::fadeAway(library, 2, 1);
        });
    }
    // A result with a bonus plays just the scatter effect, and one without plays all its wins.
    Script onShowWin(Ref<SpinResult> result) override {
        co_await (result->bonus().isNone() ? playAll(result) : playEffect(result, BingoData::TYPE_SCATTER));
    }
};

template Ref<Object> makeTheme<NightmareEffect>(const Value&);

}
