/*
 * Holds a crow over every wild that lands in free spins, and celebrates table wins. Entering sets
 * _isFreeSpin, the next spin copies it to _isCounting, and only then do results add crows and wins
 * animate them or raise signs. Completing the lucky spins clears both flags and removes the crows.
 * onShowWin works apart from these flags.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

// Its effect clip, if the layout has one, plays once from the first frame.
class ScarecrowPrizePopup : public PrizePopUp {
public:
    explicit ScarecrowPrizePopup(double win)
        : PrizePopUp({.table = "ui_bonus_popup", .win = win, .sound = "scarecrow_bonus_prize"}) {}

protected:
    void onOpen() override {
        PrizePopUp::onOpen();
        auto* burst = find<Clip>("wineffect");
        if (!burst) return;
        burst->setLoop(false);
        burst->setCurrentFrame(0);
        burst->play();
        Qel::scheduler().add(burst);
    }
};

/// In free spins a crow sits down on every wild, and stays until the free spins are over.
class ScarecrowEffect : public ThemeEffect {
    static constexpr int SIGNS = 3; ///< number of scatters that win more free spins and show a sign

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            _isFreeSpin = slotGame()->isScatter(); // in lucky spins no wild stays
            appear(inScenery("freespin_background"));
        });
        // count from the first free spin on, because the wins of the spin before may still be shown
        shown.on(bus, SlotEvent::SPIN, [this](Event&) { _isCounting = _isFreeSpin; });
        shown.on(bus, SlotEvent::SPIN_RESULT, [this](Event& event) {
            if (_isCounting) coverWilds(event.data().handle<SpinResult>()->reels());
        });
        // This event comes from the slot game itself and not from the bus, so the game must exist
        // when the theme opens.
        shown.on(*slotGame(), SlotEvent::SHOW_REEL_EFFECT, [this](Event& event) {
            if (_isCounting) onReelEffect(*event.data().handle<BingoData>());
        });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            _isFreeSpin = _isCounting = false;
            removeAll();
            vanish(inScenery("freespin_background"));
        });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const SpinResult::Wins wins = result->findBingosByType(BingoData::TYPE_TABLE);
        if (wins.empty()) co_return co_await playAll(result);
        std::vector<Ref<PopUpCommand>> windows;
        // The popup needs at least as many symbols as there are columns: with 5 columns, a win of
        // 4 is celebrated without a window.
        if (wins[0]->count() >= Qel::helperSetting().cols())
            windows.push_back(make<ScarecrowPrizePopup>(double(wins[0]->payout * result->bet())));
        co_await celebrate(result, std::move(windows));
    }

    void coverWilds(const std::vector<int>& window) {
        for (size_t cell = 0; cell < window.size(); ++cell) {
            if (window[cell] != Qel::helperSetting().payTable().wildId()) continue;
            Ref<DisplayObject> crow = hold(int(cell), "stayingCrow");
            if (!crow) continue;
            // Measure before the pivot and the scale change, since the position and the final size
            // are derived from these values.
            const float width = crow->width(), height = crow->height(), size = crow->scale();
            crow->alignPivot();
            // The pivot is now in the middle, so the position moves by half the size to keep the
            // crow in its cell: at x 40 with a width of 100 it goes to 90.
            crow->setPosition(crow->x() + width / 2, crow->y() + height / 2);
            // Starts a fifth larger and shrinks to its normal size while it fades in.
            crow->setScale(size * 1.2f);
            crow->setAlpha(0);
            shown.tween(crow.get(), {{"alpha", 1}}, {.seconds = 1});
            shown.tween(crow.get(), {{"scale", size}}, {.seconds = 1, .ease = ease::inOutBack});
            Qel::soundManager().play("scarecrow_crow");
            if (auto* clip = dynamic_cast<Clip*>(crow.get())) clip->stop();
        }
    }

    // Wins other than scatters animate the crows on their line. Scatters raise signs only when
    // there are exactly three.
    void onReelEffect(const BingoData& win) {
        if (win.type != BingoData::TYPE_SCATTER) return playHeld(win.winLine);
        if (win.count() != SIGNS) return;
        // The cell is copied into the callback, because the loop and the win's reference are gone
        // when it runs a second later.
        for (int cell : win.winLine)
            shown.after(1, [this, cell] { shown.run(rise(cell, "ui_addfreespin::")); });
    }

    bool _isFreeSpin = false;
    bool _isCounting = false; ///< the first free spin has begun
};

template Ref<Object> makeTheme<ScarecrowEffect>(const Value&);

}
