/*
 * Keeps one invisible ghost over each reel during lucky spins and shows it when the spin's result
 * fills that reel with wilds. The ghosts are made on entering, faded out at each spin, faded in by
 * the result and removed when the lucky spins are complete. They are shared through added(), whose
 * order has to follow the reels. Without ghosts the spin handlers have nothing to do.
 */
#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/display/slot/Reel.h"

namespace dunmire {

/// In free spins, a reel full of wilds turns into one large ghost.
class SamuraiOfGhostEffect : public ThemeEffect {
    std::vector<Prize> prizes() const override {
        return prizeList({"minorText", "majorText", "grandText"}, payout("jp"));
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        if (auto* line = slotGame()->root()->child<Clip>("lineClip")) {
            Qel::scheduler().add(line);
            line->play();
        }
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { addWilds(); });
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            for (const auto& wild : added()) fade(*wild, 0, ease::out);
        });
        shown.on(bus, SlotEvent::SPIN_RESULT, [this](Event& event) {
            const std::vector<int> window = event.data().handle<SpinResult>()->reels();
            const size_t columns = added().size();
            const int wild = Qel::helperSetting().payTable().wildId();
            // The window is stored row by row: with 5 columns, column 1 is read from cells 1, 6
            // and 11. The size check keeps these reads inside a window that has fewer than three
            // rows.
            for (size_t column = 0; column < columns && window.size() >= 3 * columns; ++column) {
                bool isFull = true;
                for (size_t row = 0; row < 3; ++row) isFull = isFull && window[column + row * columns] == wild;
                if (isFull) fade(*added()[column], 1, ease::in);
            }
        });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { removeAll(); });
    }

    void fade(DisplayObject& wild, double alpha, Ease how) {
        shown.tween(&wild, {{"alpha", alpha}}, {.seconds = 0.5, .ease = how});
    }

    /// Adds the ghosts to the reels' parent, because the mask of the reels would cut them off.
    void addWilds() {
        ReelsContext* reels = slotGame() ? slotGame()->reelsContext() : nullptr;
        // The last condition prevents a second set of ghosts when lucky spins are entered again.
        if (!reels || !reels->root() || !reels->root()->parent() || !added().empty()) return;
        // Reels count from 1 and added() from 0, so the ghost of reel 1 is added()[0].
        for (int column = 1; column <= reels->cols(); ++column) {
            const Reel* reel = reels->reel(column);
            if (!reel) continue;
            Ref<DisplayObject> wild = add("wildSymbol", *reels->root()->parent());
            // The reel's position is relative to the reels' root, so the root's own offset is
            // added for its parent.
            wild->setPosition(reels->root()->x() + reel->x(), reels->root()->y() + reel->y());
            wild->setAlpha(0);
            animate(*wild);
        }
    }
};

template Ref<Object> makeTheme<SamuraiOfGhostEffect>(const Value&);

}
