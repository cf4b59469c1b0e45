/*
 * Supplies the jackpot prizes and moves wilds across the reels during lucky spins. Entering them
 * places the wilds, each spin moves the wilds one step to the left, and the end adds a last step
 * before they are removed. The flag _isWalking limits the walk to this stretch, since the spin
 * event also comes from ordinary spins.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// The more free spins are won, the more wilds walk over the reels during them, by one reel with each spin.
class ChurchEffect : public ThemeEffect {
    static constexpr int STEP = 105;

    std::vector<Prize> prizes() const override {
        return prizeList({"minorText", "majorText", "grandText"}, payout("jpScore"));
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event& event) { enter(event.data().number()); });
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            if (_isWalking) walk();
        });
        shown.on(bus, SlotEvent::END_LUCKY_SPIN, [this](Event&) {
            walk();
            _isWalking = false;
            // Waits as long as the last step of walk() takes.
            shown.after(0.5, [this] { removeAll(); });
        });
    }

    Script onShowWin(Ref<SpinResult> result) override {
        _hasWon = true;
        co_await playAll(result);
    }

    /// Puts the wilds behind the last reel, where they wait.
    void enter(double freeSpins) {
        if (!_hasWon || !slotGame()) return;
        _isWalking = true;
        removeAll();
        Sprite& reels = *slotGame()->reelsContext()->root();
        const Value counts = Qel::helperSetting().scatterPayout();
        // The place of the number in the payout list sets how many wilds come: with {10, 15, 20}
        // and 15 spins, place is 1 and two wilds are added. A number that is not listed adds none.
        int place = 0;
        while (place < int(counts.size()) && counts[place].number() != freeSpins) ++place;
        // The first wild starts at the right edge of the mask, and the others follow at distances
        // of STEP.
        const float edge = reels.mask() ? std::trunc(reels.mask()->width()) : 0;
        for (int i = 0; place < int(counts.size()) && i <= place; ++i) {
            Ref<DisplayObject> wild = add("wild_mc", reels);
            wild->setX(edge + float(STEP * i));
            animate(*wild);
        }
    }

    void walk() {
        Qel::soundManager().play("church_scatter_walk");
        for (const auto& wild : added()) shown.tween(wild.get(), {{"x", wild->x() - STEP}}, {.seconds = 0.5});
    }

    bool _hasWon = false; ///< a win was shown in this visit
    bool _isWalking = false;
};

template Ref<Object> makeTheme<ChurchEffect>(const Value&);

}
