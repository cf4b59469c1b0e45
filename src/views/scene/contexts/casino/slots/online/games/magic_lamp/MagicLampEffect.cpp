/*
 * Makes whole reels glow during free spins. Every win stores its result, and when the free spins
 * begin the stored window decides which clips inside "wildReels" are lit. The glow runs in a scope
 * of its own, apart from `shown`, and ends when the free spins are complete or the effect is
 * disposed.
 */
#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// Reels that had a scatter when the free spins were won glow until the free spins are over.
class MagicLampEffect : public ThemeEffect {
    std::vector<Prize> prizes() const override {
        return prizeList({"minorPrizeText", "majorPrizeText", "grandPrizeText"}, payout("jpScore"));
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        // move "wildReels" in front of the reels, because the machine's screen lies below them
        Sprite* screen = slotGame()->root();
        // From here on the sprite is a child of root(), which is why wildReels() looks for it
        // there and not on the machine's screen.
        if (DisplayObject* reels = screen ? screen->child("wildReels") : nullptr) root()->add(Ref(reels));
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { showWildReels(); });
        shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            // playWild() loops without end, so the scope has to stop it.
            _glowing.end();
            if (Sprite* reels = wildReels()) reels->setVisible(false);
        });
    }
    void onDisposed() override {
        _glowing.end();
        ThemeEffect::onDisposed();
    }
    Script onShowWin(Ref<SpinResult> result) override {
        // Stored before the wait, so that the result is already there if the free spins begin
        // while the win is still being shown.
        _result = result;
        co_await playAll(result);
    }

    Sprite* wildReels() const { return root() ? root()->child<Sprite>("wildReels") : nullptr; }

    void showWildReels() {
        Sprite* reels = wildReels();
        if (!reels || !_result) return;
        SlotSetting& machine = Qel::helperSetting();
        const std::vector<int> window = _result->reels();
        const int columns = machine.cols(), scatter = machine.payTable().scatterId();
        for (int column = 0; column < columns; ++column) {
            auto* clip = dynamic_cast<Clip*>(reels->child(size_t(column)));
            if (!clip) continue;
            bool hasScatter = false;
            // The window lists cells row by row, so a step of `columns` stays in one reel: with 5
            // columns, reel 2 looks at cells 2, 7 and 12.
            for (size_t cell = size_t(column); cell < window.size(); cell += size_t(columns))
                hasScatter = hasScatter || window[cell] == scatter;
            // The container becomes visible as a whole, so a reel without a scatter has to be
            // hidden by its own alpha. This also clears what an earlier round lit.
            clip->setAlpha(hasScatter ? 1 : 0);
            if (hasScatter) _glowing.run(playWild(Ref(clip)));
        }
        reels->setAlpha(0);
        reels->setVisible(true);
        _glowing.tween(reels, {{"alpha", 1}}, {.seconds = 1});
    }

    // Runs once from frame 23 down to 12, then repeats frames 0 to 12 until its scope ends.
    static Script playWild(Ref<Clip> clip) {
        auto show = [clip](double frame) { clip->setCurrentFrame(int(frame)); };
        co_await tween(23, 12, show, {.seconds = 1});
        while (true) co_await tween(0, 12, show, {.seconds = 1});
    }

    Ref<SpinResult> _result;          ///< result of the last spin that has won
    Scope _glowing{Qel::scheduler()}; ///< outlives a bonus game in the middle of free spins
};

template Ref<Object> makeTheme<MagicLampEffect>(const Value&);

}
