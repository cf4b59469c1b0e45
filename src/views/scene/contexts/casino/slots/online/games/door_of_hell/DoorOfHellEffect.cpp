/*
 * Turns the scatters of a winning result into wilds when the free spins start. Showing a win
 * stores its result, and the event that enters the free spins reads it back to find the cells, so
 * nothing changes until a win has been shown. The event that completes the free spins calls
 * removeAll.
 */
#include "Qel.h"
#include "base/Json.h"
#include "events/SlotEvent.h"
#include "orvo/engine/debug/Console.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// Scatters that have won free spins turn into wilds, and stay until the free spins are over.
class DoorOfHellEffect : public ThemeEffect {
    static constexpr int SCATTER = 11;

    std::vector<Prize> prizes() const override {
        return prizeList({"minorText", "majorText", "grandText"}, payout("jp"));
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { turnWild(); });
        shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { removeAll(); });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        _result = result;
        co_await playAll(result);
    }

    void turnWild() {
        if (!_result || !slotGame()) return;
        Console::println(toJson(_result->data()));
        const std::vector<int> window = _result->reels();
        for (int cell = 0; cell < int(window.size()); ++cell) {
            if (window[size_t(cell)] != SCATTER) continue;
            // The reel's own symbol has to go, because the cover laid over its cell plays the
            // change from scatter to wild.
            slotGame()->reelsContext()->hideSymbol(cell);
            auto& symbol = static_cast<Sprite&>(*cover(cell, "symbol_10_to_11"));
            auto move = [&](const char* name, Goal goal, Timing timing) {
                if (DisplayObject* part = symbol.child(name)) shown.tween(part, {goal}, timing);
            };
            if (DisplayObject* wild = symbol.child("symbol10_lable")) wild->setScaleX(0);
            // The change takes 1 second: the old label narrows to nothing by 0.2, and the new one,
            // set to zero width above, opens from 0.8 to 1.0 while the bottom fades throughout.
            move("symbol11_bottom", {"alpha", 0}, {.seconds = 1});
            move("symbol11_lable", {"scaleX", 0}, {.seconds = 0.2});
            move("symbol10_lable", {"scaleX", 1}, {.seconds = 0.2, .delay = 0.8});
        }
    }

    Ref<SpinResult> _result; ///< result of the last spin that has won
};

template Ref<Object> makeTheme<DoorOfHellEffect>(const Value&);

}
