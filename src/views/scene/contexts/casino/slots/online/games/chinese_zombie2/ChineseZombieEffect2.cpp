/*
 * Shows the factor of the free spins on a panel and lets each win grow by it. _multiplier and
 * _panel are the shared state: the bonus game's end sets both, while open() can bring back a
 * promised factor alone, for which the panel follows when the free spins are entered. onShowWin()
 * counts the win up before the lines are played. endPanel() resets both and returns the jackpot to
 * its place.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/games/JackpotContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/display/DisplayObjectUtil.h"

#include <algorithm>
#include <cmath>

namespace dunmire {

/// During the free spins a panel over the reels shows the trigram that multiplies the wins. Each win is first
/// shown without the factor, and then grows.
class ChineseZombieEffect2 : public ThemeEffect {
    void onCreated() override {
        ThemeEffect::onCreated();
        // Entry 1 of the bonus is the factor.
        alive.on(Qel::eventBus(), SlotEvent::BONUS_COMPLETE, [this](Event& event) {
            _multiplier = int(event.data()["spinResult"].handle<SpinResult>()->bonus()[1].integer());
            if (slotGame() && slotGame()->root()) showPanel();
        });
        alive.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            if (!isPromised()) endPanel();
        });
        // Covers a factor that came from open(), when no bonus game has run to build the panel.
        alive.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            if (_multiplier > 1 && !_panel && slotGame()) showPanel();
        });
        alive.on(Qel::eventBus(), SlotEvent::SPIN, [this](Event&) {
            // after free spins that were won in lucky spins, the remaining lucky spins pay once
            if (_panel && slotGame() && !slotGame()->isScatter()) endPanel();
        });
    }
    void open(const Value& args) override {
        ThemeEffect::open(args);
        if (const Value times = promisedBefore(args); !times.isNone())
            _multiplier = std::max(1, toInt32(times));
    }
    void onDisposed() override {
        // Disposed at once, without the fade that endPanel() uses.
        if (auto panel = std::exchange(_panel, {})) Qel::uiManager()->disposeInstance(panel);
        ThemeEffect::onDisposed();
    }

    Script onShowWin(Ref<SpinResult> result) override {
        // A result with a bonus shows only its scatter symbols; neither the factor nor the other
        // wins are played for it.
        if (!result->bonus().isNone()) co_return co_await playEffect(result, BingoData::TYPE_SCATTER);
        if (result->win() > 0 && _multiplier > 1) co_await multiply(result->win());
        co_await playAll(result);
    }

    // The win that arrives already contains the factor. A win of 500 with factor 3 first shows
    // 166, the fraction being cut off, and after 1.2 seconds counts up to 500.
    Script multiply(double win) {
        playTrigramsGlow();
        const double before = std::trunc(win / _multiplier);
        setWin(before);
        co_await seconds(1.2);
        co_await tween(before, win, [this](double shown) { setWin(std::round(shown)); }, {.seconds = 1});
    }
    void setWin(double win) const {
        if (SlotGame* machine = slotGame()) machine->setWin(win);
    }

    // --- the panel, which takes the jackpot's place

    DisplayObject* jackpot() const {
        JackpotContext* meter = slotGame() ? slotGame()->jackpotContext() : nullptr;
        return meter ? meter->root() : nullptr;
    }
    Sprite* group() const { return _panel ? _panel->child<Sprite>("group") : nullptr; }

    // Needs a machine with a root, which the callers see to before they call. The jackpot moves up
    // out of the way while the panel comes in.
    void showPanel() {
        // A panel from an earlier bonus is replaced, so two never lie on top of each other.
        if (_panel) Qel::uiManager()->disposeInstance(_panel);
        Qel::soundManager().play("chinese_zombie2_lamp_up");
        alive.after(1.5, [] { Qel::soundManager().play("chinese_zombie2_small_trigram_down"); });
        if (DisplayObject* plate = onScreen("jpbg")) plate->setVisible(false);
        _panel = Qel::uiManager()->createInstance<Sprite>("ui_scatter_freespins");
        slotGame()->root()->add(_panel);
        Qel::uiManager()->startActionBuilder(*_panel);
        alive.tween(jackpot(), {{"y", -270}}, {.seconds = 1.5, .ease = ease::outBack});
        if (DisplayObject* sign = group()->child(fmt::format("trigrams_{}", _multiplier)))
            sign->setVisible(true);
        auto* number = group()->child<Sprite>("multipleGroup")->child<Clip>("numberClip");
        // Frames count from 0, so factor 1 is frame 0.
        if (number) number->setCurrentFrame(_multiplier - 1);
    }

    void playTrigramsGlow() {
        // The factor can be set while no panel is up; the win is then counted up without the glow.
        if (!group()) return;
        Qel::soundManager().play("chinese_zombie2_trigram_scaling");
        auto* glow = dynamic_cast<GlowFilter*>(group()->child("trigrams")->filter());
        if (glow) {
            glow->setAlpha(1.5f);
            glow->setBlur(0);
            shown.tween(glow, {{"blur", 10}}, {.seconds = 0.8, .repeat = 2, .reverse = true});
        }
        shown.tween(group()->child("multipleGroup"), {{"scale", 2}},
                    {.seconds = 0.6, .ease = ease::outBack, .repeat = 2, .reverse = true});
    }

    void endPanel() {
        // Reset even if there is no panel, so that later wins are not divided.
        _multiplier = 1;
        // The fading panel is no longer the member, so a new one can be shown meanwhile without
        // disposing it twice.
        auto panel = std::exchange(_panel, {});
        if (!panel) return;
        if (DisplayObject* plate = onScreen("jpbg")) appear(plate);
        if (DisplayObject* sign = panel->child<Sprite>("group")->child("trigrams")) sign->setFilter({});
        DisplayObjectUtil::fadeAway(panel);
        if (DisplayObject* meter = jackpot()) {
            // The jackpot jumps back to its place unseen and then fades in, rather than sliding
            // down.
            meter->setY(0);
            meter->setAlpha(0);
            alive.tween(meter, {{"alpha", 1}}, {.seconds = 1.5});
        }
    }

    // 1 means that wins are shown as they are.
    int _multiplier = 1;
    Ref<Sprite> _panel;
};

template Ref<Object> makeTheme<ChineseZombieEffect2>(const Value&);

}
