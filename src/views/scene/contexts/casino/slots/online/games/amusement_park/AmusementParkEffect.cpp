/*
 * Decorates the scene around the reels with a skeleton animation, a light that follows the jackpot
 * id, and bursts of particles. Creation schedules the clown, and opening subscribes to the two
 * slot events. A spin with a bonus starts cheer, sound and fireworks side by side, but waits for
 * the win frames alone. The scenery can be absent, so code that runs later asks for it again.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "events/SlotEvent.h"
#include "orvo/scene/display/SkeletonSprite.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Particles.h"
#include "views/scene/contexts/casino/slots/games/JackpotContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// A clown stands behind the reels and cheers at every bonus game. The cabinet is lit while the jackpot
/// includes an item.
class AmusementParkEffect : public ThemeEffect {
    void onCreated() override {
        ThemeEffect::onCreated();
        // The clown comes in a moment after onCreated, so _clown is empty until then and onShowWin
        // has to test it.
        alive.after(0.01, [this] { enterClown(); });
    }
    void onOpened() override {
        ThemeEffect::onOpened();
        // the scenery's layout moves the frames of these clips, so the scheduler must not
        for (size_t i = 0; scenery() && i < scenery()->childCount(); ++i) {
            if (auto* clip = dynamic_cast<Clip*>(scenery()->child(i))) Qel::scheduler().remove(clip);
        }
        shown.on(Qel::eventBus(), SlotEvent::OPEN_SLOT, [this](Event&) {
            if (JackpotContext* jackpot = slotGame() ? slotGame()->jackpotContext() : nullptr)
                light(jackpot->jackpot_id());
        });
        shown.on(Qel::eventBus(), SlotEvent::JACKPOT_ID_CHANGED,
                 [this](Event& event) { light(int(event.data().integer())); });
    }
    void onDisposed() override {
        // Emptied before the instance is disposed, so a late animation callback finds no clown and
        // does not start standby again.
        if (auto clown = std::exchange(_clown, {})) Qel::uiManager()->disposeInstance(clown);
        ThemeEffect::onDisposed();
    }

    void light(int item) {
        Context* middleground = slotGame() ? slotGame()->middleground() : nullptr;
        if (!middleground || !middleground->root()) return;
        if (DisplayObject* frame = middleground->root()->child("frame_light")) frame->setVisible(item > 0);
    }

    // --- the clown

    void enterClown() {
        if (!scenery()) return;
        _clown = Qel::uiManager()->createInstance<SkeletonSprite>("ui_slot", "clown");
        scenery()->insert(std::min<size_t>(2, scenery()->childCount()), _clown);
        for (auto [from, to] : {std::pair("standby", "bonus"), {"bonus", "standby"}, {"standby", "standby"}})
            _clown->addMixAnimation(from, to);
        standBy();
    }
    void standBy() {
        SkeletonTrackEntry* track = _clown->playAnimationByName("standby");
        if (!track) return;
        // The listener hangs on the track of this one play call, so standBy adds it anew after a
        // bonus animation. About one completion in ten brings a laugh.
        alive.on(*track, "complete", [](Event&) {
            if (Qel::random().next() > 0.9) Qel::soundManager().play("amusement_park_clown_laugh_standby");
        });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        if (result->bonus().isNone()) co_return co_await playAll(result);
        // Started here but awaited last, so the frames run at the same time as cheer and
        // fireworks.
        const Done framed = frameWins(result);
        Qel::soundManager().play("amusement_park_clown_laugh_bonus");
        if (_clown) {
            _clown->playAnimationByName("bonus", 0, false, [self = WeakRef<AmusementParkEffect>(this)] {
                if (self && self->_clown) self->standBy();
            });
        }
        playFirework();
        co_await framed;
    }

    // --- fireworks

    void playFirework() {
        Qel::soundManager().play("amusement_park_firework");
        // A count of 25 gives bursts at 0, 0.1 and so on up to 2.4 seconds; onShowWin does not
        // wait for them.
        const int count = int(Qel::random().range(20, 29));
        for (int i = 0; i < count; ++i) alive.run(burst(0.1 * i));
    }
    Script burst(double delay) {
        co_await seconds(delay);
        if (!scenery()) co_return;
        static constexpr const char* COLORS[] = {"blue", "green", "red", "white", "yellow"};
        const std::string color = COLORS[Qel::random().index(std::size(COLORS))];
        auto fire = Qel::uiManager()->createInstance<ParticleSystem>("ui_slot", "particle_fire_" + color);
        if (!fire) co_return;
        // Keeps 100 units free at both ends: a length of 800 gives positions from 100 to 700.
        auto within = [](double length) { return float(100 + Qel::random().next() * (length - 200)); };
        fire->setScale(0.2f);
        fire->setPosition(within(Qel::uiManager()->width()), within(Qel::uiManager()->height()));
        scenery()->add(fire);
        Qel::scheduler().add(fire.get());
        fire->start(0.5);
        // Half a second of emission, then the longest life a particle can have, so none vanishes
        // in mid-flight when the system is disposed.
        co_await seconds(0.5 + fire->config().lifespan + fire->config().lifespanVariance);
        Qel::uiManager()->disposeInstance(fire);
    }

    Ref<SkeletonSprite> _clown;
};

template Ref<Object> makeTheme<AmusementParkEffect>(const Value&);

}
