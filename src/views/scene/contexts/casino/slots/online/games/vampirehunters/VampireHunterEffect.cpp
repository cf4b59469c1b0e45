/*
 * Extends the common theme effect with one sound, played when the lucky spins begin, provided that
 * a slot game is present at that moment.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "events/SlotEvent.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

class VampireHunterEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            if (slotGame()) Qel::soundManager().play("vampire_hunters_freespin_start");
        });
    }
};

template Ref<Object> makeTheme<VampireHunterEffect>(const Value&);

}
