#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// Shows in the free spins what the bonus game's rune has won: a symbol that stays wherever it lands, or wild
/// reels.
class RagnarokEffect : public ThemeEffect {
    static constexpr int NORMAL_SYMBOL = 7;

    /// The listeners stay while the machine is closed for the bonus game, because free spins may go on after
    /// it.
    void onCreated() override {
        ThemeEffect::onCreated();
        EventDispatcher& bus = Qel::eventBus();
        alive.on(bus, SlotEvent::OPEN_SLOT, [this](Event&) {
            // stop these clips, because the scenery starts all of its clips
            for (const char* name : {"background2freespin", "freespinEffect"}) {
                if (Clip* clip = clipOf(name)) clip->stop();
            }
        });
        alive.on(bus, SlotEvent::ENTER_BONUS_GAME, [this](Event& event) {
            _stickySymbolId = int(event.data()[0].integer()) + 1;
            // a bonus game in the middle of free spins replaces their symbols
            _result = {};
            removeAll();
        });
        alive.on(bus, SlotEvent::BONUS_COMPLETE, [this](Event&) { layWilds(); });
        alive.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            _isFreeSpin = true;
            _result = {};
            if (added().empty()) layWilds();
            alive.run(changeScenery());
        });
        alive.on(bus, SlotEvent::SPIN_RESULT,
                 [this](Event& event) { _result = Ref(event.data().handle<SpinResult>()); });
        alive.on(bus, SlotEvent::ROLL_COMPLETE, [this](Event&) {
            if (_isFreeSpin && _result && slotGame() && slotGame()->isScatter()) holdSymbols(_result->reels());
        });
        alive.on(bus, SlotEvent::SPIN, [this](Event&) {
            // after free spins that were won in lucky spins, the remaining lucky spins go on without them
            if (_isFreeSpin && slotGame() && !slotGame()->isScatter()) removeAll();
        });
        alive.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            _isFreeSpin = false;
            removeAll();
            if (isPromised()) layWilds();
            vanish(inScenery("background2freespin"));
            vanish(inScenery("freespinEffect"));
        });
    }

    void open(const Value& args) override {
        ThemeEffect::open(args);
        if (const Value symbol = promisedBefore(args); !symbol.isNone()) _stickySymbolId = toInt32(symbol);
    }

    Script onShowWin(Ref<SpinResult> result) override {
        co_await (result->bonus().isNone() ? playAll(result) : frameWins(result));
    }

    Clip* clipOf(const char* name) const { return dynamic_cast<Clip*>(inScenery(name)); }

    Script changeScenery() {
        Qel::soundManager().play("ragnarok_goto_freespin");
        Ref<Clip> change(clipOf("background2freespin"));
        if (!change) co_return;
        change->setLoop(false);
        change->stop();
        change->setVisible(true);
        change->setAlpha(1);
        change->play();
        Qel::scheduler().add(change.get());
        co_await event(*change, "complete");
        appear(inScenery("freespinEffect"), 0.3);
    }

    void layWilds() {
        constexpr float PLACES[] = {420, 524, 314};
        for (int i = 0; i < _stickySymbolId - NORMAL_SYMBOL && i < 3; ++i) {
            Ref<DisplayObject> wild = add("longWild", *root());
            wild->setPosition(PLACES[i], 227);
            wild->setScaleX(wild->scaleX() * 0.95f);
            wild->setScaleY(wild->scaleY() * 0.85f);
            animate(*wild);
        }
    }

    void holdSymbols(const std::vector<int>& window) {
        for (int cell = 0; cell < int(window.size()) && _stickySymbolId <= NORMAL_SYMBOL; ++cell) {
            if (window[size_t(cell)] != _stickySymbolId) continue;
            Ref<DisplayObject> symbol = hold(cell, "ui_slot_common::reel_mc");
            if (!symbol) continue;
            if (auto* clip = dynamic_cast<Clip*>(symbol.get())) clip->setCurrentFrame(_stickySymbolId - 1);
            Ref<Clip> frame(dynamic_cast<Clip*>(add("stickFrame", *root()).get()));
            if (!frame) continue;
            frame->setPosition(symbol->x() + (symbol->width() - frame->width()) / 2,
                               symbol->y() + (symbol->height() - frame->height()) / 2);
            animate(*frame);
            // start with the picture that the first frame shows, so that all frames blink together
            if (auto* first = dynamic_cast<Clip*>(added()[1].get()))
                frame->setCurrentFrame(first->currentFrame());
        }
    }

    int _stickySymbolId = 0; ///< outcome of the visit's last bonus game
    bool _isFreeSpin = false;
    Ref<SpinResult> _result;
};

template Ref<Object> makeTheme<RagnarokEffect>(const Value&);

}
