#include "Qel.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

/// Each scatter that has won free spins, before or during them, stays as a wild until they are over.
class Christmas2019Effect : public DefaultEffect {
    void onOpened() override {
        DefaultEffect::onOpened();
        shown.on(*slotGame(), SlotEvent::SHOW_REEL_EFFECT,
                 [this](Event& event) { onReelEffect(*event.data().handle<BingoData>()); });
        shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { removeAll(); });
    }
    void onDisposed() override {
        removeAll();
        DefaultEffect::onDisposed();
    }

    Sprite* stage() const {
        Context* foreground = slotGame() ? slotGame()->foreground() : nullptr;
        return foreground ? foreground->root() : nullptr;
    }

    void onReelEffect(const BingoData& win) {
        if (win.type != BingoData::TYPE_SCATTER || !stage()) return;
        for (int cell : win.winLine) {
            const DisplayObject* symbol = slotGame()->reelsContext()->getReelSymbol(cell);
            if (!symbol) continue;
            const Rect place = symbol->bounds(stage());
            shown.after(2.5, [this, cell, place] { addWild(cell, {place.x, place.y}); });
            if (win.count() == 1) {
                shown.after(1, [this, place] {
                    shown.run(showBadge({place.x + place.width / 2, place.y + place.height / 2}));
                });
            }
        }
    }

    void addWild(int cell, Point place) {
        if (_wilds[size_t(cell)]) return;
        Ref<DisplayObject> wild = Qel::uiManager()->createInstance("ui_slot_common", "reelSymbol10");
        _wilds[size_t(cell)] = wild;
        if (!stage()) return;
        wild->setPosition(place);
        wild->setAlpha(0);
        stage()->add(wild);
        shown.tween(wild.get(), {{"alpha", 1}}, {.seconds = 1});
    }

    Script showBadge(Point middle) {
        if (!stage()) co_return;
        Ref<DisplayObject> badge = Qel::uiManager()->createInstance("ui_slot", "addfreespinEffect");
        badge->setPosition(middle);
        stage()->add(badge);
        co_await tween(badge, {{"y", middle.y - 100}}, {.seconds = 1});
        co_await tween(badge, {{"alpha", 0}}, {.seconds = 0.5});
        badge->dispose();
    }

    void removeAll() {
        for (auto& wild : _wilds) {
            if (wild) Qel::uiManager()->disposeInstance(std::exchange(wild, {}));
        }
    }

    std::array<Ref<DisplayObject>, 15> _wilds; ///< by cell
};

template Ref<Object> makeTheme<Christmas2019Effect>(const Value&);

}
