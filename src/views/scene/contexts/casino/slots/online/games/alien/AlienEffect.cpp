/*
 * Shows what aliens pay in free spins and adds their amounts to the win. The number of spins and
 * the amount come from the spin that wins them or, for spins of an earlier visit, from the answer
 * on entering. announce() writes both into the start window, and enter() switches onShowWin() to
 * adding up. From then on a table win is collected by the beam before the other wins are played,
 * until the event at the end of the spins clears `_isScatter`.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/EffectContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/games/SymbolAddScoreEffect.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

#include <cmath>

namespace dunmire {

/// In free spins every alien on the reels pays an equal amount. A beam collects the amounts, and the win adds
/// up until the free spins are over.
class AlienEffect : public ThemeEffect {
    void onCreated() override {
        ThemeEffect::onCreated();
        EventDispatcher& bus = Qel::eventBus();
        alive.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN, [this](Event&) { announce(); });
        alive.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { enter(); });
        // Later results are again shown as ordinary wins. The panel is merely faded out, so
        // announce() has to make it opaque again.
        alive.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            _isScatter = false;
            Qel::soundManager().play("alien_bg");
            if (DisplayObject* panel = onScreen("scatterInfo"))
                alive.tween(panel, {{"alpha", 0}}, {.seconds = 0.3});
        });
    }
    /// `args` is the server's answer when the player enters the machine. It may hold free spins of an earlier
    /// visit.
    void open(const Value& args) override {
        ThemeEffect::open(args);
        const Value& entry = args["data"];
        // Without free spins left over, both fields keep their starting value of 1.
        if (entry.get<int>("scatter") == 0) return;
        _symbolPayout = toNumber(entry["args2"]);
        _spinCount = entry.get<int>("scatter");
    }
    void onOpened() override {
        ThemeEffect::onOpened();
        // Has the machine keep a running total over the free spins, from which onShowWin() starts
        // each time.
        if (slotGame()) slotGame()->addsUpFreeSpins = true;
        if (auto* ufo = dynamic_cast<Clip*>(onScreen("ufo"))) {
            ufo->play();
            Qel::scheduler().add(ufo);
        }
    }

    static std::string coins(double value) { return NumberUtil::toCurrency(std::round(value)); }
    void setWin(double value) const {
        if (SlotGame* machine = slotGame()) machine->setWin(value);
    }

    // --- what the spins will bring

    void announce() {
        // Does nothing if the window in front is another one.
        auto* window = dynamic_cast<FeatureGameStartingPopUp*>(Qel::popupManager().current());
        if (!window || !slotGame()) return;
        // The payout is in bets: 2.5 at a bet of 100 is shown as 250.
        const std::string worth = coins(_symbolPayout * slotGame()->bet());
        if (auto* text = window->find<TextField>("winText")) text->setText(worth);
        if (TextField* count = window->countText()) count->setText(NumberUtil::toCurrency(_spinCount, ""));
        if (auto* panel = dynamic_cast<Sprite*>(onScreen("scatterInfo"))) {
            if (auto* text = panel->child<TextField>("winText")) text->setText(worth);
            panel->setVisible(true);
            panel->setAlpha(1);
        }
        Qel::soundManager().play("alien_scatter_bg");
        Qel::soundManager().play("alien_scatter_open");
    }

    // Clears the win, then moves the panel from the middle of its announcement to its smaller
    // place. The flag is set before the panel is looked up, so the spins add up even without one.
    void enter() {
        setWin(0);
        _isScatter = true;
        DisplayObject* panel = onScreen("scatterInfo");
        if (!panel) return;
        panel->setPosition(172, 391);
        panel->setScale(1);
        alive.tween(panel, {{"x", 297}, {"y", 193}, {"scale", 0.6}}, {.seconds = 0.5});
    }

    // --- wins

    Script onShowWin(Ref<SpinResult> result) override {
        if (!_isScatter) {
            if (const auto wins = result->findBingosByType(BingoData::TYPE_SCATTER); !wins.empty()) {
                // Several scatter wins add up, so 5 and 10 give 15 spins. Both fields are set
                // before the wins are played, ready for announce().
                _spinCount = 0;
                for (const auto& win : wins) _spinCount += int(win->payout);
                _symbolPayout = toNumber(result->args2());
            }
            co_return co_await playAll(result);
        }
        // Read before anything is shown, so each branch sets the win to this total plus the new
        // one.
        const double before = slotGame()->freeSpinWin();
        setWin(before);
        if (result->findBingosByType(BingoData::TYPE_TABLE).empty()) {
            // Started first and awaited last, so the new total is set without waiting for the wins
            // to finish playing.
            const Done played = playAll(result);
            setWin(before + result->win());
            co_return co_await played;
        }
        Qel::soundManager().play("alien_scatter1_icon");
        co_await playEffect(result, BingoData::TYPE_TABLE);
        co_await collect(result);
        // The shares are cut to whole numbers: 100 among three cells is 33 each, or 99. Setting
        // the full sum makes up for what is lost.
        setWin(before + result->win());
        co_await playAll(result, {BingoData::TYPE_TABLE});
    }

    /// Shares the table's part of the win among the table's cells. Line wins are subtracted; a scatter's payout
    /// is not, because it is a number of spins.
    std::deque<Ref<SymbolPointAndScoreData>> createScoreDataList(const SpinResult& result) const {
        // With a win of 1000, a bet of 100 and a line that pays 4, 600 are left; a table with a
        // count of 3 gives 200 per cell. The result must have a table win, which onShowWin()
        // checks before it calls collect().
        double rest = result.win();
        Ref<BingoData> table;
        for (const auto& win : result.bingos()) {
            if (win->type == BingoData::TYPE_TABLE)
                table = win;
            else if (win->type == BingoData::TYPE_LINE)
                rest -= double(win->payout) * slotGame()->bet();
        }
        std::deque<Ref<SymbolPointAndScoreData>> list;
        for (int cell : table->winLine) {
            list.push_back(make<SymbolPointAndScoreData>(
                middle(slotGame()->reelsContext()->getReelSymbol(cell)), std::trunc(rest / table->count())));
        }
        return list;
    }
    // In the coordinates of this effect's root, where the beam is. Without an object it is the
    // origin.
    Point middle(const DisplayObject* object) const {
        if (!object) return {};
        const Rect place = object->bounds(root());
        return {place.x + place.width / 2, place.y + place.height / 2};
    }

    // Lets the beam go from cell to cell and count the amounts into the win text, and returns when
    // the effect reports its end.
    Script collect(Ref<SpinResult> result) {
        SlotGame* machine = slotGame();
        if (!machine) co_return;
        Context* glass = machine->foreground();
        auto* total = dynamic_cast<TextField*>(onScreen("winText"));
        // The win text may belong to the machine's foreground instead of the scene.
        if (!total && glass && glass->root()) total = glass->root()->child<TextField>("winText");
        Ref<Sprite> beam = Qel::uiManager()->createInstance<Sprite>("ui_slot", "lightningEffect");
        root()->add(beam);
        // Handed to the effect as its callback and awaited below, which turns the callback into
        // the end of a step.
        Done counted;
        // Kept in a field so that the effect is held while it plays. Counting begins at the total
        // before this spin.
        _symbolAddScoreEffect = make<SymbolAddScoreEffect>(
            SymbolAddScoreEffect::Setup{.initScore = machine->freeSpinWin(),
                                        .effectObject = beam,
                                        .scoreText = Ref(total),
                                        .totalPoint = middle(total),
                                        .scoreDataList = createScoreDataList(*result),
                                        .onComplete = counted});
        _symbolAddScoreEffect->play();
        co_await counted;
        // The beam comes from the UI manager and is given back to it.
        Qel::uiManager()->disposeInstance(beam);
    }

    double _symbolPayout = 1; ///< what an alien pays in free spins, in bets
    // Free spins won, as shown in the start window.
    int _spinCount = 1;
    // True from entering the free spins until they are complete.
    bool _isScatter = false;
    Ref<SymbolAddScoreEffect> _symbolAddScoreEffect;
};

template Ref<Object> makeTheme<AlienEffect>(const Value&);

}
