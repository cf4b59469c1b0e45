/*
 * Covers the bonus symbols on the machine's reels with coins and reveals them one after another.
 * Opening blocks touches on the machine, and createSymbols() builds all coins unseen and adds
 * their values to the score. play() then fades them in in the same order, stops at each jackpot
 * for its window, and reports the end. Closing removes the coins and makes the machine touchable
 * again.
 */
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

/// Each bonus symbol on the reels turns into a coin. The three highest values are jackpots.
class BluebeardGame : public BonusGame {
    using BonusGame::BonusGame;
    struct Overlay {
        Ref<Sprite> coin;
        double value;
        int jackpot; ///< 0 none, 1 minor, 2 major, 3 grand
    };

    // Nothing is played here, so the callback is called at once.
    void test(std::function<void()> onComplete) override {
        if (onComplete) onComplete();
    }

    /// Doesn't call the base, because the game uses the machine's own stage.
    void onOpened() override {
        _overlays.clear();
        if (SlotGame* its = machine()) {
            its->lineContext()->hideAllLine();
            its->root()->setTouchable(false);
            createSymbols(*its);
        }
        shown.run(play());
    }

    void onClosed() override {
        for (const Overlay& overlay : std::exchange(_overlays, {})) DisplayObjectUtil::fadeAway(overlay.coin);
        if (SlotGame* its = machine()) its->root()->setTouchable(true);
        BonusGame::onClosed();
    }

    /// The layer above the reels.
    static Sprite& stage(SlotGame& machine) {
        // Without an effect context, or while it has no root, the coins go straight into the
        // machine's root.
        Context* effect = machine.getContext(ContextName::CUSTOM_EFFECT);
        return effect && effect->root() ? *effect->root() : *machine.root();
    }

    void createSymbols(SlotGame& machine) {
        const int bonus = machine.setting().payTable().bonusId();
        // This is a copy, so the cells changed below leave the result as it was. Without reels, 15
        // cells of symbol 1 stand in for them.
        std::vector<int> window = result()->reels();
        if (window.empty()) window.assign(15, 1);
        const size_t wanted = std::min<size_t>(args().size(), window.size());
        // if the list is longer than the number of bonus symbols, add some
        for (size_t cell = 0; cell < window.size(); ++cell) {
            // Counted anew for each cell, because a cell may hold the bonus symbol already. If
            // three are wanted and only cell 1 has one, cell 0 is changed, cell 1 stays, cell 2 is
            // changed, and the loop stops at cell 3.
            if (size_t(std::ranges::count(window, bonus)) >= wanted) break;
            window[cell] = bonus;
        }
        for (int cell = 0; cell < int(window.size()); ++cell) {
            if (window[size_t(cell)] == bonus) addOverlay(machine, cell, nextArg());
        }
    }

    void addOverlay(SlotGame& machine, int cell, double value) {
        const Value scores = _payouts["scores"];
        int jackpot = 0;
        for (int i = 3; i >= 1; --i) {
            // With ten scores, i = 3, 2, 1 looks at indexes 9, 8, 7. The loop goes on after a
            // match, so of equal scores the lowest jackpot counts.
            if (value == scores[int(scores.size()) - 4 + i].number()) jackpot = i;
        }
        auto coin = Qel::uiManager()->createInstance<Sprite>("ui_slot", "bonusSymbol");
        // Symbol and coin have different parents, so the position goes through global coordinates.
        if (DisplayObject* symbol = machine.reelsContext()->getReelSymbol(cell))
            coin->setPosition(stage(machine).globalToLocal(symbol->localToGlobal({0, 0})));
        coin->setAlpha(0);
        if (auto* text = coin->child<TextField>("scoreText")) {
            const double coins = value * double(result()->bet());
            // A jackpot coin carries its name in the clip instead of an amount.
            text->setText(jackpot ? "" : NumberUtil::toShortString(coins, {.divisor = 9}));
        }
        if (auto* mark = coin->child<Clip>("jpText")) {
            mark->setVisible(jackpot > 0);
            // Minor, major and grand are frames 0 to 2; the lower bound keeps the frame valid for
            // a plain coin.
            mark->setCurrentFrame(std::max(jackpot - 1, 0));
        }
        stage(machine).add(coin);
        _overlays.push_back({coin, value, jackpot});
        // The score is complete before the first coin is seen and doesn't depend on the animation.
        // A fraction of the value is cut off.
        setScore(score() + int(value));
    }

    Script play() {
        // Runs over a copy, because onClosed() empties the list and may do so while the script
        // waits.
        for (const Overlay& overlay : std::vector(_overlays)) {
            if (auto* clip = overlay.coin->child<Clip>("symbol")) {
                shown.tween(0, 22, [clip = Ref(clip)](double frame) { clip->setCurrentFrame(int(frame)); },
                            {.seconds = 1});
            }
            shown.after(0.5, [] { Qel::soundManager().play("bluebeard_bonus"); });
            co_await tween(overlay.coin, {{"alpha", 1}}, {.seconds = 0.7, .delay = 0.7});
            // The next coin waits until the window has been dealt with.
            if (overlay.jackpot) co_await showJackpotWindow(overlay.jackpot, overlay.value);
        }
        onComplete();
    }

    Script showJackpotWindow(int jackpot, double value) {
        // Jackpots count from 1, so a plain coin's 0 must not get here.
        static constexpr const char* WINDOWS[] = {"ui_jackpot_mini", "ui_jackpot_major", "ui_jackpot_grand"};
        auto window = make<FeatureGameAutoClosePopUp>(WINDOWS[jackpot - 1], 5, value * double(result()->bet()));
        // The callback holds a plain pointer. A Ref would make the window own itself through its
        // own callback, and it would never be freed.
        window->setOnOpen([window = window.get()] { window->root()->setY(100); });
        Qel::soundManager().play(jackpot == 3 ? "bluebeard_jackpot_grand" : "bluebeard_jackpot_minor");
        co_await announce(window);
    }

    std::vector<Overlay> _overlays;
};

template Ref<Object> makeTheme<BluebeardGame>(const Value&);

}
