/*
 * Adds one skeleton sprite to the scenery on opening, lets it act beside the win display when a
 * result carries a bonus, and disposes it before the base class cleans up.
 */
#include "Qel.h"
#include "orvo/scene/display/SkeletonSprite.h"
#include "orvo/scene/ui/UIManager.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// A werewolf stands beside the reels, and howls when a bonus game is won.
class WerewolfEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        keepScatters();
        // An existing wolf is kept, so opening again does not add a second one.
        if (_wolf || !scenery()) return;
        _wolf = Qel::uiManager()->createInstance<SkeletonSprite>("ui_slot", "wolfSkel");
        // The index is capped by the child count: with one child the wolf goes to index 1 instead
        // of 2.
        scenery()->insert(std::min<size_t>(2, scenery()->childCount()), _wolf);
        _wolf->playAnimationByName("standby");
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const Done played = playAll(result);
        if (_wolf && !result->bonus().isNone()) {
            _wolf->playAnimationByName("bonus", 0, false, [wolf = WeakRef<SkeletonSprite>(_wolf.get())] {
                if (wolf) wolf->playAnimationByName("standby");
            });
        }
        co_await played;
    }

    void onDisposed() override {
        if (_wolf) _wolf->dispose();
        ThemeEffect::onDisposed();
    }

    Ref<SkeletonSprite> _wolf;
};

template Ref<Object> makeTheme<WerewolfEffect>(const Value&);

}
