#include "Qel.h"
#include "SoundManager.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "simulation/CountingScatters.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

/// Each scatter shows how many free spins it is worth, and golden scatters turn into wilds for them. The
/// machine doesn't know such scatters: this effect replaces them by ordinary ones in the server's answer.
class LittleRedRidingHoodEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN, [this](Event&) { onSpin(); });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            _isFreeSpin = slotGame()->isScatter(); // lucky spins have no golden wilds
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

    // --- the server's answer, before the machine reads it

    void onSpin() {
        _reelsResult = {};
        for (const auto& label : std::exchange(_labels, {})) label->dispose();
        if (!_isFreeSpin) return removeAll();
        for (const auto& wild : added()) wild->setAlpha(1);
        if (std::exchange(_isFirstFreeSpin, false)) sound("scatter_to_wild");
    }

    void prepareReply(Value reply) override {
        _reelsResult = reply["result"].clone();
        reply.set("result", CountingScatters::plain(_reelsResult));
        // in free spins the answer tells how many are left, with those that were won
        if (!slotGame()->isScatter() || !slotGame()->isFreeSpin())
            reply.set("scatter", CountingScatters::worthOfAll(_reelsResult));
    }

    // --- what the reels show

    /// Sets the pictures of scatters when a symbol enters a reel. Rows arrive from the bottom to the top; the
    /// cell above the window gets the picture of the first row.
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

    /// Ends when both the labels and the wins have been shown, including the popup of a big win.
    Script onShowWin(Ref<SpinResult> result) override {
        const Done played = playAll(result);
        for (const auto& wild : added()) wild->setAlpha(0);
        constexpr double FIRST = 2;
        double delay = FIRST;
        for (int cell = 0; cell < int(_reelsResult.size()); ++cell) {
            const int id = idOf(cell);
            if (!CountingScatters::isOne(id)) continue;
            if (CountingScatters::isGolden(id)) {
                if (Ref<DisplayObject> wild = hold(cell, "reelSymbolWild")) wild->setAlpha(0);
            }
            shown.run(showScatterEffect(cell, id, delay));
            delay += 0.5;
        }
        if (delay > FIRST) {
            sound("scatter_icon");
            _isFirstFreeSpin = !_isFreeSpin;
            co_await seconds(delay + 2);
        }
        co_await played;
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

    Value _reelsResult; ///< window as the server has sent it
    std::vector<Ref<DisplayObject>> _labels;
    bool _isFreeSpin = false, _isFirstFreeSpin = false;
};

template Ref<Object> makeTheme<LittleRedRidingHoodEffect>(const Value&);

}
