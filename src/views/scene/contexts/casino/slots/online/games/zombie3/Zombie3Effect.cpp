/*
 * Turns the scenery from day to night for lucky spins and lets wilds wander over the reels.
 * onShowWin() keeps the result whose scatters onEnterLuckySpin() later counts; that sets
 * _wildCount and subscribes roam() to the spin results. onEndLuckySpin() undoes the night.
 * Listeners and tweens that belong to the night are held by _night, so ending that scope stops
 * them together, while closing fades use shown and can still finish.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

class Zombie3BonusPopup : public FeatureGameStartingPopUp {
public:
    explicit Zombie3BonusPopup(int count) : FeatureGameStartingPopUp("ui_bonus_win", count, 0) {}

protected:
    void onOpen() override {
        Qel::soundManager().play("zombie3_feature");
        FeatureGameStartingPopUp::onOpen();
    }
};

/// Free spins are played at night. Wilds come in from the right, two fewer than the scatters that have won the
/// free spins, and walk one reel further with each spin.
class Zombie3Effect : public ThemeEffect {
    // Marks a wild count that is unknown until the first window arrives; being negative, it never
    // lets a new wild in.
    static constexpr int FROM_WINDOW = -1;

    std::vector<Prize> prizes() const override {
        // Entry n - 1 holds the score for n collected symbols, so 19, 25 and 29 belong to the 20,
        // 26 and 30 that Zombie3Game uses as its limits.
        const Value scores = payout("score");
        return {{"minorPrizeText", scores[19].number()},
                {"majorPrizeText", scores[25].number()},
                {"megaPrizeText", scores[29].number()}};
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN,
                 [](Event&) { Qel::soundManager().play("zombie3_feature"); });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { onEnterLuckySpin(); });
        show("background", true);
        show("background_night", false);
        show("iron_net", false);
    }
    void onClosed() override {
        // Ended first, so that no spin result or tween touches the wilds while they are being
        // removed.
        _night.end();
        removeAll();
        for (const auto& zombie : std::exchange(_zombies, {})) Qel::uiManager()->disposeInstance(zombie);
        ThemeEffect::onClosed();
    }

    Script onShowWin(Ref<SpinResult> result) override {
        _result = result;
        if (result->bonus().isNone()) co_return co_await playAll(result);
        // A result with a bonus must have at least one bingo, whose count the popup shows.
        co_await celebrate(result, {make<Zombie3BonusPopup>(result->bingos()[0]->count())});
    }

    // --- the scenery

    void fade(const char* name, double alpha, double delay = 0) {
        if (DisplayObject* part = inScenery(name))
            shown.tween(part, {{"alpha", alpha}}, {.seconds = 1, .delay = delay});
    }
    void show(const char* name, bool isShown) {
        if (DisplayObject* part = inScenery(name)) part->setVisible(isShown);
    }

    void onEnterLuckySpin() {
        if (!slotGame()) return;
        // Drops listeners of a night that is still running; otherwise a second entry would call
        // roam() twice per spin.
        _night.end();
        show("background_night", true);
        show("iron_net", true);
        fade("background", 0);
        const auto scatter = _result ? _result->getScatterBingo() : Ref<BingoData>();
        // Five scatters, for example, bring three wilds.
        _wildCount = !slotGame()->isScatter() ? 0 // lucky spins have no wilds that walk
                     : scatter                ? scatter->count() - 2
                                              : FROM_WINDOW;
        for (const char* name : {"zombie1", "zombie2"}) {
            if (!scenery()) break;
            Ref<DisplayObject> zombie = Qel::uiManager()->createInstance("ui_slot", name);
            // Both go in at index 1, so the second zombie ends up behind the first.
            scenery()->insert(1, zombie);
            animate(*zombie);
            _zombies.push_back(zombie);
        }
        _night.on(Qel::eventBus(), SlotEvent::SPIN_RESULT,
                  [this](Event& event) { roam(event.data().handle<SpinResult>()->reels()); });
        _night.on(Qel::eventBus(), SlotEvent::END_LUCKY_SPIN, [this](Event&) { onEndLuckySpin(); });
    }

    void onEndLuckySpin() {
        Qel::soundManager().play("zombie3_feature");
        _night.end();
        // These fades run on shown because _night has just ended. The wilds are removed after one
        // second, when they have become invisible.
        for (const auto& wild : added()) shown.tween(wild.get(), {{"alpha", 0}}, {.seconds = 1});
        shown.after(1, [this] { removeAll(); });
        show("background", true);
        show("iron_net", false);
        fade("background", 1, 1);
        for (const auto& zombie : std::exchange(_zombies, {})) DisplayObjectUtil::fadeAway(zombie);
    }

    // --- the wilds

    void roam(const std::vector<int>& window) {
        SlotSetting& machine = Qel::helperSetting();
        const size_t columns = size_t(machine.cols());
        // free spins of an earlier visit begin with the wilds at their old places
        const bool isResumed = _wildCount == FROM_WINDOW;
        for (size_t column = 0; column < columns && isResumed; ++column) {
            // The window is stored row by row: with five columns, column 2 owns cells 2, 7 and 12,
            // and each must be a wild. A window that is too short yields none.
            bool isFull = window.size() >= 3 * columns;
            for (size_t row = 0; isFull && row < 3; ++row)
                isFull = window[column + row * columns] == machine.payTable().wildId();
            if (isFull) addWild(int(column));
        }
        _night.after(0.1, [this] {
            // The new wild is added before the loop, so it takes its first step together with the
            // others.
            if (_wildCount > 0) addWild(4);
            for (const auto& wild : added())
                _night.tween(wild.get(), {{"x", wild->x() - 105}}, {.seconds = 0.5, .ease = ease::in});
        });
    }
    void addWild(int column) {
        ReelsContext& reels = *slotGame()->reelsContext();
        const DisplayObject* symbol = reels.getReelSymbol(column);
        Ref<DisplayObject> wild = add("wildClip", *reels.root());
        // Starts 100 to the right of the column, since roam() then moves it 105 to the left: a
        // symbol at x 300 puts the wild at 400, and it comes to rest at 295.
        wild->setX((symbol ? symbol->bounds(reels.root()).x : 0) + 100);
        animate(*wild);
        // Also lowered for wilds found in a window, which takes the count below FROM_WINDOW, so
        // the next spin does not search again.
        --_wildCount;
    }

    Ref<SpinResult> _result;
    int _wildCount = 0; ///< wilds that are still to come
    std::vector<Ref<DisplayObject>> _zombies;
    Scope _night{Qel::scheduler()};
};

template Ref<Object> makeTheme<Zombie3Effect>(const Value&);

}
