/*
 * Covers scatters with a held picture during free spins and lets a badge rise from a scatter when
 * its symbol effect is created. Events of the machine drive it: entering lucky spins sets
 * _isScatter from the machine, and their end clears it and removes what was held. A result is
 * stored when it arrives but read when the next spin starts, so the covers go over the scatters of
 * the spin before.
 */
#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// During free spins scatters turn into wilds that stay, and scatters that win more free spins show a badge.
class NightOfZombieEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            if (_isScatter) coverScatters();
        });
        shown.on(bus, SlotEvent::SPIN_RESULT,
                 [this](Event& event) { _result = Ref(event.data().handle<SpinResult>()); });
        // lucky spins have no wilds that stay
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { _isScatter = slotGame()->isScatter(); });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            _isScatter = false;
            removeAll();
        });
        // The badge starts 0.3 seconds later, and the symbol may be gone by then. It is therefore
        // held weakly and checked for a parent, which showBadge dereferences at once.
        shown.on(bus, SlotEvent::CREATE_SYMBOL_EFFECT, [this](Event& event) {
            auto* symbol = event.data()["symbol"].handle<DisplayObject>();
            if (!_isScatter || !symbol || event.data().get<int>("symbolId") != scatter()) return;
            shown.after(0.3, [this, symbol = WeakRef<DisplayObject>(symbol)] {
                if (symbol && symbol->parent()) shown.run(showBadge(Ref(symbol.get())));
            });
        });
    }
    static int scatter() { return Qel::helperSetting().payTable().scatterId(); }

    // Before the first result the window is empty, so nothing is held.
    void coverScatters() {
        const std::vector<int> window = _result ? _result->reels() : std::vector<int>();
        for (int cell = 0; cell < int(window.size()); ++cell) {
            if (window[size_t(cell)] == scatter()) hold(cell, "ui_slot_common::reelSymbol11");
        }
    }

    Script showBadge(Ref<DisplayObject> symbol) {
        Sprite* over = symbol->parent()->parent() ? symbol->parent()->parent() : symbol->parent();
        Ref<DisplayObject> badge = Qel::uiManager()->createInstance("ui_slot", "addfreespinEffect");
        const Rect place = symbol->bounds(over);
        badge->setPosition(place.x + place.width / 2, place.y + place.height / 2);
        badge->setTouchable(false);
        over->add(badge);
        // Runs beside the rise below: 0.4 seconds of delay and 0.4 of fading end with its 0.8, so
        // the badge has faded out when it is disposed.
        shown.tween(badge.get(), {{"alpha", 0}}, {.seconds = 0.4, .delay = 0.4});
        co_await tween(badge, {{"y", badge->y() - 50}}, {.seconds = 0.8});
        badge->dispose();
    }

    bool _isScatter = false;
    Ref<SpinResult> _result;
};

template Ref<Object> makeTheme<NightOfZombieEffect>(const Value&);

}
