#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/events/SlotEvent.h"

namespace dunmire {

/// During free spins a wild stays wherever a scatter has landed, and each scatter that wins more of them says
/// so.
class NightOfZombieEffect : public DefaultEffect {
    void onOpened() override {
        DefaultEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            if (_isScatter) coverScatters();
        });
        shown.on(bus, SlotEvent::SPIN_RESULT,
                 [this](Event& event) { _result = Ref(event.data().handle<SpinResult>()); });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { _isScatter = true; });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { uncover(); });
        shown.on(bus, SlotEvent::CREATE_SYMBOL_EFFECT, [this](Event& event) {
            auto* symbol = event.data()["symbol"].handle<DisplayObject>();
            if (!_isScatter || !symbol || event.data().get<int>("symbolId") != scatter()) return;
            shown.after(0.3, [this, symbol = WeakRef<DisplayObject>(symbol)] {
                if (symbol && symbol->parent()) shown.run(showBadge(Ref(symbol.get())));
            });
        });
    }
    void onDisposed() override {
        uncover();
        DefaultEffect::onDisposed();
    }

    static int scatter() { return Qel::helperSetting().payTable().scatterId(); }

    void coverScatters() {
        SlotGame* machine = slotGame();
        Sprite* reels = machine ? machine->reelsContext()->root() : nullptr;
        if (!_result || !reels || !reels->parent()) return;
        const std::vector<int> window = _result->reels();
        for (int cell = 0; cell < int(window.size()); ++cell) {
            DisplayObject* symbol = machine->reelsContext()->getReelSymbol(cell);
            if (window[size_t(cell)] != scatter() || !symbol) continue;
            Ref<DisplayObject> wild = Qel::uiManager()->createInstance("ui_slot_common", "reelSymbol11");
            wild->setPosition(
                reels->parent()->globalToLocal(machine->reelsContext()->getReelSymbolPosition(cell)));
            wild->setTouchable(false);
            reels->parent()->add(wild);
            _wilds.push_back(wild);
        }
    }

    Script showBadge(Ref<DisplayObject> symbol) {
        Sprite* over = symbol->parent()->parent() ? symbol->parent()->parent() : symbol->parent();
        Ref<DisplayObject> badge = Qel::uiManager()->createInstance("ui_slot", "addfreespinEffect");
        const Rect place = symbol->bounds(over);
        badge->setPosition(place.x + place.width / 2, place.y + place.height / 2);
        badge->setTouchable(false);
        over->add(badge);
        shown.tween(badge.get(), {{"alpha", 0}}, {.seconds = 0.4, .delay = 0.4});
        co_await tween(badge, {{"y", badge->y() - 50}}, {.seconds = 0.8});
        badge->dispose();
    }

    void uncover() {
        for (const auto& wild : std::exchange(_wilds, {})) Qel::uiManager()->disposeInstance(wild);
        _isScatter = false;
    }

    bool _isScatter = false;
    Ref<SpinResult> _result;
    std::vector<Ref<DisplayObject>> _wilds;
};

template Ref<Object> makeTheme<NightOfZombieEffect>(const Value&);

}
