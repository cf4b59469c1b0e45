/*
 * Decorates a slot machine with passing crows and gives its free spins a red look. A win with a
 * scatter makes onShowWin open the popup, wait until the player starts the free spins and then
 * call turnRed; free spins from an earlier visit reach turnRed through the event bus instead.
 * turnRed saves the normal colours, and two later events put them back in two steps, guided by
 * _isRed. The handlers, timers and tweens are bound to the scope named shown.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "events/SlotEvent.h"
#include "kit/controls/Button.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

#include <algorithm>

namespace dunmire {

/// Announces the free spins before the machine does.
class FreespinPopup : public PopUpCommand {
public:
    FreespinPopup() : PopUpCommand("ui_freespin") {}

protected:
    void onOpen() override {
        PopUpCommand::onOpen();
        if (auto* text = find<TextField>("freespinText")) text->setText(toText(args));
        shown.on(part("start"), SceneEvent::TRIGGERED, [this](Event&) { start(); });
        root()->setAlpha(0);
        shown.tween(root(), {{"alpha", 1}}, {.seconds = 0.5});
    }

private:
    void start() {
        // Ends the listener and a fade that is still running, so a second touch starts nothing. It
        // has to come before the tween below, which is bound to the same scope.
        shown.end();
        Qel::soundManager().play("farm_scatter_spin");
        // Completion waits for the fade, and onShowWin waits for completion before it turns the
        // screen red.
        shown.tween(root(), {{"alpha", 0}}, {.seconds = 0.5, .onComplete = [this] { complete(); }});
    }
};

/// Crows fly over the fields. For free spins, everything turns red.
class FarmEffect : public ThemeEffect {
    static constexpr Color FREE_SPIN = 0xE63C2A, FREE_SPIN_TEXT = 0xFF9C84; // texts stand on dark plates

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        _isPending = true;
        shown.on(bus, SlotEvent::SPIN, [this](Event&) { _isPending = false; });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            // the free spins come from an earlier visit, so no popup has turned the screen red
            if (_isPending) turnRed();
        });
        shown.on(bus, SlotEvent::END_LUCKY_SPIN, [this](Event&) { freespin_onEnd(); });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { freespin_onComplete(); });
        shown.every(0.5, [this] {
            // side runs from 0 to 7, and two of these eight values send a crow, one for each
            // direction. So on average a crow starts every two seconds.
            if (const int side = int(Qel::random().next() * 8); side <= 1) shown.run(fly(side == 0));
        });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        co_await playAll(result);
        const Ref<BingoData> scatter = result->getScatterBingo();
        if (!scatter) co_return;
        auto window = make<FreespinPopup>();
        window->setArgs(int(scatter->payout));
        Done started;
        // Set before the push, so that no completion can be missed. The show then stands still
        // until the player has started the free spins.
        window->setOnComplete(started);
        Qel::popupManager().push(window);
        co_await started;
        turnRed();
        co_await seconds(1);
    }

    // --- the look of the free spins

    std::vector<TextField*> texts() const {
        // The order counts: turnRed takes the normal colour from the last field, which is
        // totalBetText if that is found. The cast leaves out missing objects and those that are
        // not text.
        auto* bar = slotGame()->slotGameController().root();
        std::vector<TextField*> fields;
        for (DisplayObject* text : {onScreen("winText"), onScreen("jackpotText"), bar->child("lineText"),
                                    bar->child("totalBetText")}) {
            if (auto* field = dynamic_cast<TextField*>(text)) fields.push_back(field);
        }
        return fields;
    }
    void recolor(Color to, double seconds) {
        for (TextField* text : texts()) {
            // Captured once, so that the blend runs from a fixed start while setColor changes the
            // text.
            const Color from = text->format().color;
            shown.tween(0, 1,
                        [text = Ref(text), from, to](double share) { text->setColor(mix(from, to, share)); },
                        {.seconds = seconds});
        }
    }
    static Color mix(Color from, Color to, double share) {
        Color mixed = 0;
        for (int shift : {16, 8, 0}) {
            // Blends the three channels apart, so that none spills into the next. Halfway from
            // 0x000000 to 0xE63C2A, the parts 230, 60 and 42 become 115, 30 and 21, which is
            // 0x731E15.
            const double a = from >> shift & 255, b = to >> shift & 255;
            mixed |= Color(std::lround(a + (b - a) * share)) << shift;
        }
        return mixed;
    }
    void fadeSigns(double alpha, double seconds) {
        for (const char* name : {"freespins_multiply", "lastwin2"}) {
            if (DisplayObject* sign = onScreen(name))
                shown.tween(sign, {{"alpha", alpha}}, {.seconds = seconds});
        }
    }

    void turnRed() {
        if (!slotGame()) return;
        Qel::soundManager().play("farm_enter_scatter");
        Qel::soundManager().play("farm_scatter_bg");
        fadeSigns(1, 0.5);
        // free spins that are won during free spins find the screen red already
        if (!std::exchange(_isRed, true)) {
            // Saved before recolor runs, and just on the change to red: a second save would store
            // red as the normal colour.
            if (const auto fields = texts(); !fields.empty()) _currentColor = fields.back()->format().color;
            _frameColor = slotGame()->frameContext()->frameColor();
            _lineVertexColor = slotGame()->lineContext()->getLineVertexColor();
        }
        recolor(FREE_SPIN_TEXT, 0.5);
        slotGame()->frameContext()->setFrameColor(FREE_SPIN);
        slotGame()->lineContext()->setLineVertexColor(std::vector<Color>(4, FREE_SPIN));
    }
    // First step back, for frames and lines. _isRed stays set, because freespin_onComplete still
    // has to see it.
    void freespin_onEnd() {
        if (!_isRed || !slotGame()) return;
        slotGame()->frameContext()->setFrameColor(_frameColor);
        slotGame()->lineContext()->setLineVertexColor(_lineVertexColor);
    }
    // Second step back, in which signs and texts fade over two seconds. It has to come after
    // freespin_onEnd, which does nothing once _isRed is cleared. Clearing the flag also lets the
    // next turnRed save the colours afresh.
    void freespin_onComplete() {
        if (!std::exchange(_isRed, false) || !slotGame()) return;
        fadeSigns(0, 2);
        recolor(_currentColor, 2);
    }

    // --- crows

    Script fly(bool isToTheRight) {
        if (!scenery()) co_return;
        auto crow = Qel::uiManager()->createInstance<Clip>("ui_slot", "corvus_mc");
        struct End {
            Ref<Clip> crow;
            // Runs when the flight is over and also when the coroutine is dropped halfway, so the
            // crow goes back to the UI manager in both cases.
            ~End() { Qel::uiManager()->disposeInstance(crow); }
        } end{crow};
        // The flight starts and ends one crow width outside a screen 960 wide: a width of 80 gives
        // -80 and 1040.
        const float width = std::trunc(crow->width()), left = -width, right = 960 + width;
        if (isToTheRight) crow->setScaleX(-crow->scaleX());
        crow->setPosition(isToTheRight ? left : right, float(Qel::random().next() * 180));
        crow->setAlpha(float(0.5 + Qel::random().next() * 0.5));
        // Index 1 is just above the lowest child. In an empty scenery that would be out of range,
        // so the min makes it 0.
        scenery()->insert(std::min<size_t>(1, scenery()->childCount()), crow);
        Qel::scheduler().add(crow.get());
        co_await tween(crow, {{"x", isToTheRight ? right : left}}, {.seconds = 10});
    }

    bool _isPending = false; ///< no spin in this visit yet
    bool _isRed = false;
    // These hold the normal look while _isRed is set: turnRed fills them, and the two handlers for
    // the end read them.
    Color _currentColor = 0, _frameColor = 0;
    std::vector<Color> _lineVertexColor;
};

template Ref<Object> makeTheme<FarmEffect>(const Value&);

}
