/*
 * Prepares the reels for free spins and lets wilds fall during the first of them. onShowWin()
 * keeps the result that won the spins, because its payout later tells dropWilds() how many wilds
 * there are. The start window replaces the reel strips, entering the spins sets `_isFirst`, and
 * the next spin uses it up. While the wilds fall, the reels are kept from stopping by themselves.
 */
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

/// The more free spins are won, the more wilds are on the reels. The wilds fall onto the reels during the first
/// free spin, which lasts longer for it.
class AliceEffect : public ThemeEffect {
    static constexpr int COLUMNS = 5;

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN, [this](Event& event) {
            if (auto* window = event.data().handle<FeatureGameStartingPopUp>()) prepare(*window);
        });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) {
            _isFirst = slotGame()->isScatter(); // lucky spins have no more wilds than others
            appear(inScenery("bg_freespin"));
        });
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            // The flag is cleared before the machine is looked up, so a spin uses it up in either
            // case.
            if (std::exchange(_isFirst, false) && slotGame()) shown.run(dropWilds());
        });
        shown.on(bus, SlotEvent::END_LUCKY_SPIN, [this](Event&) { vanish(inScenery("bg_freespin")); });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        _result = result;
        // A win with a bonus is celebrated instead of having all its wins played.
        if (result->bonus().isNone()) co_return co_await playAll(result);
        co_await celebrate(result, {});
    }

    // Finds the place of `freeSpins` in the list of counts and reads the entry at the same place
    // under `key`. With counts 10, 15 and 20, 15 gives the second entry. A number that is not in
    // the list gives the first.
    static Value settings(const char* key, double freeSpins) {
        const Value counts = Qel::helperSetting().scatterPayout();
        int place = 0;
        while (place < int(counts.size()) && counts[place].number() != freeSpins) ++place;
        return Qel::helperSetting().scatterBonus()[key][place < int(counts.size()) ? place : 0];
    }

    void prepare(FeatureGameStartingPopUp& window) {
        if (!slotGame()) return;
        if (auto* text = window.find<TextField>("extraText"))
            text->setText(std::to_string(settings("wildCount", window.count()).integer()));
        const Value strip = settings("reels", window.count());
        std::vector<Value> strips;
        for (int column = 0; column < COLUMNS && !strip.empty(); ++column) {
            // all reels have this strip, but each begins at another symbol
            std::vector<Value> turned(strip.items().begin(), strip.items().end());
            // The order around the reel is kept: A B C D turned by 2 becomes C D A B.
            std::ranges::rotate(turned, turned.begin() + std::ptrdiff_t(Qel::random().index(turned.size())));
            strips.push_back(Value::list(std::move(turned)));
        }
        slotGame()->reelsContext()->setReelSymbol(Value::list(std::move(strips)));
    }

    // Holds the reels for 0.1 seconds per wild and 2.5 more, so ten wilds take 3.5 seconds. A
    // result that arrives in this time does not stop them, so they are stopped here afterwards.
    Script dropWilds() {
        // The first win's payout is the number of free spins. Without a stored win, 0 is looked up
        // instead.
        const bool hasWin = _result && !_result->bingos().empty();
        const int count =
            int(settings("wildCount", hasWin ? double(_result->bingos()[0]->payout) : 0).integer());
        // The reference keeps the old result alive, so a new one cannot get the same address and
        // pass for it below.
        const Ref<SpinResult> before(slotGame()->result());
        slotGame()->autoStop = false;
        for (int i = 0; i < count; ++i) {
            co_await seconds(0.1);
            shown.run(drop());
        }
        shown.run(announce());
        co_await seconds(2.5);
        slotGame()->autoStop = true;
        // if the spin's result is still to come, it stops the reels itself
        if (slotGame()->result() != before.get()) slotGame()->stopAllReel();
    }

    Script drop() {
        Sprite& top = Qel::uiManager()->topLayer();
        // The columns are drawn independently, so several wilds may fall on the same reel.
        const int column = int(Qel::random().index(COLUMNS));
        // The symbol gives the x of its reel; the height is fixed. Without a symbol the wild falls
        // at the left edge.
        const DisplayObject* symbol = slotGame()->reelsContext()->getReelSymbol(column);
        Ref<DisplayObject> wild = add("wild_effect", top);
        wild->setPosition((symbol ? symbol->bounds(&top).x : 0) - 13, 113);
        Qel::soundManager().play(SoundName::CHANCE_STOP);
        // Plays all frames in one second, however many there are. `wild` holds the clip until the
        // tween is over.
        if (auto* clip = dynamic_cast<Clip*>(wild.get()))
            co_await tween(0, clip->frameCount() - 1,
                           [clip](double frame) { clip->setCurrentFrame(int(frame)); }, {.seconds = 1});
        wild->dispose();
    }

    Script announce() {
        Ref<DisplayObject> text = add("wilds_added", Qel::uiManager()->topLayer());
        text->setPosition(180, 437);
        // The rise and the pause last 2.5 seconds together, as long as dropWilds() waits after
        // starting this.
        co_await tween(text, {{"y", 206}}, {.seconds = 1.5, .ease = ease::out});
        co_await seconds(1);
        text->dispose();
    }

    Ref<SpinResult> _result; ///< result of the last spin that has won
    bool _isFirst = false;   ///< the next free spin is the first
};

template Ref<Object> makeTheme<AliceEffect>(const Value&);

}
