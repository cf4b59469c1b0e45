#include "Qel.h"
#include "SoundManager.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "net/SlotConnection.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "simulation/CountingScatters.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

/// Each scatter says how many free spins it is worth, and golden ones turn into wilds for them. The machine
/// knows nothing of that: it gets an answer in which they are ordinary scatters.
class LittleRedRidingHoodEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN, [this](Event&) { onSpin(); });
        shown.on(bus, SlotEvent::SHOW_WIN, [this](Event&) { showBingoEffect(); });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            _isFreeSpin = true;
            sound("scatter_bg");
        });
        shown.on(bus, SlotEvent::END_LUCKY_SPIN, [this](Event&) {
            _isFreeSpin = false;
            sound("bg");
        });
        for (const char* window : {SlotEvent::LUCKY_SPIN_START_UI_OPEN, SlotEvent::LUCKY_SPIN_CLEAR_UI_OPEN})
            shown.on(bus, window, [](Event&) { sound("scatter_popup"); });
        ReelsContext& reels = *slotGame()->reelsContext();
        reels.enableChangeEvent(true);
        shown.on(reels, "change", [this](Event& event) { reel_onChange(event.data()); });
    }
    static void sound(const std::string& name) { Qel::soundManager().play("little_red_riding_hood_" + name); }

    // --- the answer, before the machine gets it

    void onSpin() {
        SpinService& service = Qel::conn().spinService();
        service.off(ServiceEvent::SPIN_SLOT_RESULT, slotGame(), &SlotGame::spin_onResult);
        service.on(ServiceEvent::SPIN_SLOT_RESULT, this, &LittleRedRidingHoodEffect::onSpinResult);
        _reelsResult = {};
        for (const auto& label : std::exchange(_labels, {})) label->dispose();
        if (!_isFreeSpin) return removeAll();
        for (const auto& wild : added()) wild->setAlpha(1);
        if (std::exchange(_isFirstFreeSpin, false)) sound("scatter_to_wild");
    }

    void onSpinResult(ServiceEvent& event) {
        Qel::conn().spinService().off(ServiceEvent::SPIN_SLOT_RESULT, this,
                                      &LittleRedRidingHoodEffect::onSpinResult);
        SlotGame* machine = slotGame();
        if (!machine) return;
        if (event.error() == 0 && !(machine->isScatter() && machine->isFreeSpin())) {
            Value answer = event.data();
            _reelsResult = answer["result"].clone();
            answer.set("result", CountingScatters::plain(_reelsResult));
            answer.set("scatter", CountingScatters::worthOfAll(_reelsResult));
        }
        machine->spin_onResult(event);
    }

    // --- what the reels show

    /// Rows arrive from below; the cell above the window gets the picture of the first.
    void reel_onChange(const Value& step) {
        const int row = step.get<int>("stopIndex"), column = step.get<int>("reelIndex");
        const Reel* reel = slotGame() ? slotGame()->reelsContext()->reel(column + 1) : nullptr;
        if (_reelsResult.empty() || !reel || reel->isPlaying() || row >= 3) return;
        auto* symbol = step["symbol"].handle<DisplayObject>();
        auto* cell = dynamic_cast<Sprite*>(symbol);
        if (auto* movie = cell ? cell->child<Clip>("movie") : dynamic_cast<Clip*>(symbol))
            movie->setCurrentFrame(CountingScatters::picture(idOf(column + row * 5)) - 1);
    }
    int idOf(int cell) const { return int(_reelsResult[cell].integer()); }

    void showBingoEffect() {
        for (const auto& wild : added()) wild->setAlpha(0);
        double delay = 2;
        for (int cell = 0; cell < int(_reelsResult.size()); ++cell) {
            const int id = idOf(cell);
            if (!CountingScatters::isOne(id)) continue;
            if (CountingScatters::isGolden(id)) {
                if (Ref<DisplayObject> wild = hold(cell, "reelSymbolWild")) wild->setAlpha(0);
            }
            shown.run(showScatterEffect(cell, id, delay));
            delay += 0.5;
        }
        SlotGame* machine = slotGame();
        if (delay == 2 || !machine) return;
        sound("scatter_icon");
        _isFirstFreeSpin = true;
        // the machine goes on when the last of them has been seen
        machine->off(SlotEvent::BINGO_EFFECT_COMPLETE, machine, &SlotGame::bingo_effect_onComplete);
        alive.after(delay + 2, [this] {
            if (SlotGame* its = slotGame()) its->bingo_effect_onComplete();
        });
    }

    Script showScatterEffect(int cell, int id, double delay) {
        Ref<Sprite> label(dynamic_cast<Sprite*>(
            mark(cell, CountingScatters::isGolden(id) ? "symbol11Text" : "symbol10Text").get()));
        if (!label) co_return;
        _labels.push_back(label);
        Ref<TextField> count(label->child<TextField>("countText"));
        count->setText(std::to_string(CountingScatters::worth(id)));
        count->setAlpha(0);
        Ref<Clip> glow(label->child<Clip>("effect"));
        glow->setLoop(false);
        Qel::scheduler().add(glow.get());
        glow->play();
        co_await seconds(delay);
        glow->stop();
        glow->play();
        co_await seconds(0.3);
        sound("scatter_score");
        co_await tween(count, {{"alpha", 1}}, {.seconds = 0.3, .delay = 0.2});
    }

    Value _reelsResult; ///< as the server has sent it; none in free spins
    std::vector<Ref<DisplayObject>> _labels;
    bool _isFreeSpin = false, _isFirstFreeSpin = false;
};

template Ref<Object> makeTheme<LittleRedRidingHoodEffect>(const Value&);

}
