/*
 * Follows the events of the slot machine to open two doors, spin a small reel to the factor of the
 * free spins, and close the doors again. The latest spin result is remembered, because the reel
 * spins for a new result only if the one before it had a win. The reel is built when free spins
 * are first entered and is reused until the effect is disposed. If its place or the reel itself is
 * missing, the doors and sounds still work and the spinning is skipped.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "datas/SymbolConfig.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/display/slot/ReelHorizontal.h"

namespace dunmire {

/// Behind two doors turns a small reel, which shows the factor for the free spins.
class WaxMuseumEffect : public DefaultEffect {
    static constexpr int SYMBOLS = 6;

    void onOpened() override {
        DefaultEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        // Takes the initial result just as a start value; a result that is already stored is kept.
        shown.on(bus, SlotEvent::INIT_SLOT, [this](Event& event) {
            if (!_result) _result = Ref(event.data().handle<SpinResult>());
        });
        shown.on(bus, SlotEvent::SPIN_RESULT, [this](Event& event) {
            Ref<SpinResult> next(event.data().handle<SpinResult>());
            // Here _result is still the previous spin, so it must be replaced after this check and
            // not before. The event has to carry a result, as it is used without a test.
            if (next->isScatter() && _result && _result->win() > 0) spinTo(*next);
            if (!next->isScatter()) closeDoors(); // lucky spins, which can follow free spins, have no factor
            _result = next;
        });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            if (!slotGame() || !slotGame()->isScatter()) return;
            makeReel();
            Qel::soundManager().play("wax_museum_scatter_reel_open");
            Qel::soundManager().play("wax_museum_scatter_reel_spin");
            moveDoors(270, 575);
            _isOpen = true;
            if (_result) spinTo(*_result);
        });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { closeDoors(); });
    }

    // The flag is cleared as it is read, so of several calls in a row just the first plays the
    // sound and moves the doors. Ordinary spins call this too and have no effect while the doors
    // are closed.
    void closeDoors() {
        if (!std::exchange(_isOpen, false) || !slotGame()) return;
        Qel::soundManager().play("wax_museum_scatter_reel_close");
        moveDoors(362, 480);
    }

    void onDisposed() override {
        if (_reel) _reel->dispose();
        DefaultEffect::onDisposed();
    }

    void moveDoors(float left, float right) {
        for (auto [name, x] : {std::pair("frame_doorl", left), std::pair("frame_doorr", right)}) {
            if (DisplayObject* door = slotGame()->root()->child(name))
                shown.tween(door, {{"x", x}}, {.seconds = 1, .ease = ease::out});
        }
    }

    void makeReel() {
        auto* place = slotGame()->root()->child<Sprite>("scatter_multiply_reel");
        // Keeps the existing reel on later free spins.
        if (_reel || !place) return;
        _reel = Qel::uiManager()->createInstance<ReelHorizontal>("ui_slot", "scatter_reel");
        if (!_reel) return;
        _reel->setReelIndex(0);
        // This list and the others below have six entries, as many as SYMBOLS, and must change
        // together with it.
        const Value once = Value::list({0, 0, 0, 0, 0, 0});
        _reel->setSymbolConfig(
            make<SymbolConfig>(Value::object({{"height", Value::list({1, 1, 1, 1, 1, 1})},
                                              {"next_symbol", once},
                                              {"appear", Value::list({Value::list({10, 10, 10, 5, 3, 3})})},
                                              {"overlap", Value::list({once})}}),
                               0, Qel::random()));
        _reel->init();
        place->add(_reel);
        _reel->setSymbolToReels(_reel->getSymbolFromReels());
    }

    // Finds the factor of the result in the machine's list and stops the reel on the symbol with
    // that position, counted from 1. With factors 1, 2, 3 and 5, a result of 3 stops on symbol 3.
    // A factor that is not in the list falls back to symbol 1.
    void spinTo(const SpinResult& result) {
        if (!_reel) return;
        const Value factors = Qel::helperSetting().scatterBonus()["multiply"];
        int symbol = 1;
        for (size_t i = 0; i < factors.size(); ++i) {
            if (factors[i].integer() == toInt32(result.args2())) symbol = int(i) + 1;
        }
        auto any = [] { return 1 + int(Qel::random().index(SYMBOLS)); };
        _reel->play();
        // The factor goes in the middle, between two random neighbours.
        _reel->stop(std::array{any(), symbol, any()});
    }

    Ref<SpinResult> _result;
    Ref<ReelHorizontal> _reel;
    bool _isOpen = false; ///< the doors
};

template Ref<Object> makeTheme<WaxMuseumEffect>(const Value&);

}
