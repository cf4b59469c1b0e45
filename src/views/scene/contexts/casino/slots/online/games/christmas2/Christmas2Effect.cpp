/*
 * Puts falling snow into the machine's background and plays the skeleton actions of a figure in
 * its foreground. The snow is inserted, started and given to the scheduler on creation; closing
 * stops it and takes it off the scheduler, and disposing hands it back to the UI manager. The
 * figure is looked up anew for each use, so a foreground that is not created yet only means that
 * nothing is played.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "orvo/scene/display/BoneSprite.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Particles.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

namespace dunmire {

/// Snow falls behind the reels, and Santa cheers at every bonus game.
class Christmas2Effect : public DefaultEffect {
public:
    void onCreated() override {
        DefaultEffect::onCreated();
        _snow = Qel::uiManager()->createInstance<ParticleSystem>("ui_slot", "snow_particle");
        SlotGame* machine = slotGame();
        Context* scenery = machine ? machine->background() : nullptr;
        if (!_snow || !scenery || !scenery->isCreated()) return;
        // Index 1 puts the snow just above the lowest child. An empty root gives min(1, 0) = 0,
        // which is still a valid place.
        scenery->root()->insert(std::min<size_t>(1, scenery->root()->childCount()), _snow);
        _snow->start();
        Qel::scheduler().add(_snow.get());
    }
    void onOpened() override {
        DefaultEffect::onOpened();
        if (BoneSprite* figure = santa()) figure->playActionByName(STANDBY);
    }
    /// Stops the snow; the scenery starts it again when the machine opens.
    void close(const Value& args) override {
        DefaultEffect::close(args);
        if (!_snow) return;
        _snow->stop(true);
        Qel::scheduler().remove(_snow.get());
    }
    void dispose(const Value& args) override {
        DefaultEffect::dispose(args);
        if (_snow) Qel::uiManager()->disposeInstance(_snow);
        _snow = {};
    }

private:
    static constexpr const char* STANDBY = "stanby";

    BoneSprite* santa() const {
        SlotGame* machine = slotGame();
        Context* scenery = machine ? machine->foreground() : nullptr;
        return scenery && scenery->isCreated() ? scenery->root()->child<BoneSprite>("rigSpite") : nullptr;
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const Done played = playAll(result);
        // The cheer runs beside the usual show and is not awaited, so a long action cannot hold up
        // the result.
        if (!result->bonus().isNone() && santa()) shown.run(cheer(Ref(santa())));
        co_await played;
    }
    Script cheer(Ref<BoneSprite> figure) {
        Qel::soundManager().play("christmas2_santa");
        figure->playActionByName("bonus");
        // Without an armature there is no loop end to wait for.
        if (!figure->armature()) co_return;
        co_await event(*figure->armature(), Skeleton::LOOP_COMPLETE);
        figure->playActionByName(STANDBY);
    }

    Ref<ParticleSystem> _snow;
};

template Ref<Object> makeTheme<Christmas2Effect>(const Value&);

}
