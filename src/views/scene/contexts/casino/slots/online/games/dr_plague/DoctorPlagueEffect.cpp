/*
 * Dresses the machine's background with a figure and swaps both figure and background when free
 * spins begin and end. The two lucky-spin events drive the swap, and each change is a one-second
 * fade of alpha. New figures are inserted into the background's root, which is looked up afresh on
 * each use and may be missing. The normal figure stays in place throughout at alpha 0, while the
 * one for free spins is created on entry and disposed of after it has faded out.
 */
#include "Qel.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

namespace dunmire {

/// A figure stands behind the reels; free spins have a background and a figure of their own.
class DoctorPlagueEffect : public DefaultEffect {
public:
    void onOpened() override {
        DefaultEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { enterFreeSpins(); });
        shown.on(Qel::eventBus(), SlotEvent::END_LUCKY_SPIN, [this](Event&) { endFreeSpins(); });
        _figure = put("skelbody", 1);
    }
    void onClosed() override {
        DefaultEffect::onClosed();
        if (_figure) _figure->dispose();
        _figure = {};
    }

private:
    /// If the spin has won the bonus game, only the bonus symbols are shown, no lines.
    Script onShowWin(Ref<SpinResult> result) override {
        co_await (result->bonus().isNone() ? playAll(result) : playEffect(result, BingoData::TYPE_TABLE));
    }

    Sprite* scenery() const {
        SlotGame* machine = slotGame();
        return machine && machine->background() ? machine->background()->root() : nullptr;
    }
    Ref<DisplayObject> put(const char* row, size_t index) const {
        // Without scenery or a data row the result is empty, so a machine may lack either figure;
        // fade and appear accept null for that reason.
        if (!scenery() || !Qel::hasDataRow("ui_slot", row)) return {};
        Ref<DisplayObject> figure = Qel::uiManager()->createInstance("ui_slot", row);
        // The index is capped at the child count, so a background with few children gets the
        // figure on top.
        scenery()->insert(std::min(index, scenery()->childCount()), figure);
        return figure;
    }

    void fade(DisplayObject* object, double alpha, std::function<void()> then = {}) {
        if (object) shown.tween(object, {{"alpha", alpha}}, {.seconds = 1, .onComplete = std::move(then)});
    }
    void appear(DisplayObject* object) {
        if (!object) return;
        // Visibility must be restored as well as alpha, because enterFreeSpins hides the normal
        // background once it has faded.
        object->setVisible(true);
        object->setAlpha(0);
        fade(object, 1);
    }

    void enterFreeSpins() {
        if (!scenery()) return;
        DisplayObject *normal = scenery()->child("background"), *free = scenery()->child("scatter_bg");
        appear(free);
        fade(normal, 0, [normal] { normal->setVisible(false); });
        if (_freeFigure) _freeFigure->dispose();
        // Goes directly above the free spins' background so that this does not cover it; without
        // one it takes index 1, like the normal figure.
        _freeFigure = put("scatter_skelbody", free ? size_t(scenery()->indexOf(free) + 1) : 1);
        appear(_freeFigure.get());
        fade(_figure.get(), 0);
    }
    void endFreeSpins() {
        if (!scenery()) return;
        fade(scenery()->child("scatter_bg"), 0);
        appear(scenery()->child("background"));
        fade(_figure.get(), 1);
        // The callback holds its own reference, so the figure outlives the reset of _freeFigure
        // below and can be disposed of when the fade ends.
        if (_freeFigure) fade(_freeFigure.get(), 0, [figure = _freeFigure] { figure->dispose(); });
        _freeFigure = {};
    }

    Ref<DisplayObject> _figure, _freeFigure;
};

template Ref<Object> makeTheme<DoctorPlagueEffect>(const Value&);

}
