/*
 * Plays a hold-and-spin game on the machine's own reels and lights a ladder step for each bonus
 * symbol. play() marks the symbols already there, has plan() spread the missing ones over the
 * spins, and climbs as they land. The plan is made backwards from the server's score, so the spins
 * lead to a result that is already fixed. Opening enlarges the machine's parts and hides its
 * panels, and closing undoes both.
 */
#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "definition/MachineNames.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/HoldSpinPlan.h"
#include "views/scene/contexts/casino/slots/online/games/MachineReelsGame.h"

namespace dunmire {

/// Three spins of the machine's own reels, seen from near. Bonus symbols stay where they land, also those that
/// have won the game. Each is a step up a ladder to the score that the server has sent.
class AliceGame : public MachineReelsGame {
    using MachineReelsGame::MachineReelsGame;
    // RESUMED is one more than BELOW_LADDER, so a resumed game begins on the first step.
    static constexpr int SPINS = 3, CELLS = 15, BELOW_LADDER = 5, RESUMED = 6;
    // Must not contain the bonus symbol, or the window would show more of them than the plan
    // counts.
    static constexpr std::array<int, CELLS> FILLER{1, 2, 3, 4, 5, 6, 7, 1, 2, 3, 4, 5, 6, 7, 8};

    bool isBright(int id) const override { return id == _bonusId; }

    void onCreated() override {
        MachineReelsGame::onCreated();
        _bonusId = Qel::helperSetting().payTable().bonusId();
    }
    void onOpened() override {
        zoom(true);
        fadePanels(0);
        MachineReelsGame::onOpened();
    }
    void onClosed() override {
        MachineReelsGame::onClosed();
        fadePanels(1);
        zoom(false);
        // Puts out the step on which the game has ended.
        light(false);
    }

    // --- the machine, seen from near

    void zoom(bool isNear) {
        // Enlarges each part and shifts it, so that one at (100, 50) goes to (14, 11). The places
        // are saved first and restored from there. Two calls with true in a row would save places
        // that are already enlarged.
        constexpr float SCALE = 1.2f;
        constexpr Point SHIFT{-106, -49};
        if (isNear && machine()) {
            Sprite* scenery = machine()->middleground() ? machine()->middleground()->root() : nullptr;
            Context* front = machine()->foreground();
            for (DisplayObject* part : {static_cast<DisplayObject*>(machine()->reelsContext()->root()),
                                        scenery ? scenery->child(size_t(0)) : nullptr,
                                        front ? static_cast<DisplayObject*>(front->root()) : nullptr}) {
                if (part) _near.push_back({Ref(part), Point{part->x(), part->y()}});
            }
        }
        // Restoring works from the saved references, so it does not need the machine.
        for (const auto& [part, place] : _near) {
            part->setScale(isNear ? SCALE : 1);
            part->setPosition(isNear ? place.x * SCALE + SHIFT.x : place.x,
                              isNear ? place.y * SCALE + SHIFT.y : place.y);
        }
        if (!isNear) _near.clear();
        if (machine()) machine()->root()->setVisible(!isNear);
    }
    // Touches are switched at once, without waiting for the fade. The tween runs in the common
    // scheduler, because the fade back starts when the game has already been closed.
    void fadePanels(double alpha) {
        for (const char* name : {"top_banner", "tournament", "jackpot"}) {
            Context* panel = machine() ? machine()->getContext(name) : nullptr;
            if (!panel || !panel->root()) continue;
            panel->root()->setTouchable(alpha > 0);
            Qel::scheduler().tween(panel->root(), {{"alpha", alpha}}, {.seconds = 1});
        }
    }

    // --- the ladder

    void light(bool isOn) { show({fmt::format("lightEffect{}", _step).c_str()}, isOn); }
    // light() finds its clip by `_step`, so the old light has to go out before the number changes.
    void climb() {
        light(false);
        ++_step;
        light(true);
    }

    /// If the player comes back to a game that was left, its window is not known. The game then begins with
    /// another one, but pays the same score.
    std::vector<int> firstWindow() const {
        std::vector<int> window = result()->reels();
        if (window.size() == CELLS) return window;
        window.assign(FILLER.begin(), FILLER.end());
        // Shuffling all cell numbers and taking the first six gives six different cells; single
        // draws could repeat one.
        std::vector<int> cells(CELLS);
        for (int cell = 0; cell < CELLS; ++cell) cells[size_t(cell)] = cell;
        cells = ArrayUtil::shuffle(std::move(cells), Qel::random());
        for (size_t i = 0; i < RESUMED; ++i) window[size_t(cells[i])] = _bonusId;
        return window;
    }

    /// The ladder's step for the server's score needs a number of symbols; the spins bring those that are
    /// missing.
    HoldSpinPlan plan(const std::vector<int>& held) const {
        const Value scores = _payouts["score"];
        // Stays 0 if no score matches. If several do, the last one counts.
        int step = 0;
        for (int i = 0; i < int(scores.size()); ++i) {
            if (scores[i] == args()[0]) step = i;
        }
        // If the step needs nine symbols and six are held, three are missing. The limits keep the
        // number from being negative or more than the free cells.
        const int missing =
            std::clamp(int(_payouts["count"][step].integer()) - int(held.size()), 0, CELLS - int(held.size()));
        return planHoldSpin(std::vector<double>(size_t(missing), 1), HoldSpinRules::ALICE, Qel::random(),
                            {.chosen = held});
    }

    Script play() override {
        write("countText", std::to_string(SPINS));
        const Value scores = _payouts["score"];
        for (int i = 0; i < int(scores.size()); ++i) {
            write(fmt::format("prizeText{}", i + 1),
                  NumberUtil::toCurrency(scores[i].number() * double(result()->bet())));
        }
        // Cells that hold a bonus symbol from the start. The plan gets them as taken, and their
        // number gives the first step.
        std::vector<int> held;
        const std::vector<int> window = firstWindow();
        for (int cell = 0; cell < CELLS; ++cell) {
            if (window[size_t(cell)] != _bonusId) continue;
            held.push_back(cell);
            cover(cell, "held");
        }
        // Six held symbols light step 1, and each further symbol adds one.
        _step = int(held.size()) - BELOW_LADDER;
        light(true);
        const HoldSpinPlan plan = this->plan(held);
        co_await announceStart(SPINS);
        co_await seconds(1.3);
        for (const auto& spin : plan.spins) {
            write("countText", std::to_string(spin.left));
            // Cells held from before get filler symbols too; the covers laid on them keep showing
            // the bonus symbol.
            std::vector<int> next(FILLER.begin(), FILLER.end());
            for (const auto& coin : spin.coins) next[size_t(coin.cell)] = _bonusId;
            co_await this->spin(next);
            for (const auto& coin : spin.coins) {
                cover(coin.cell, "held");
                cover(coin.cell, names::symbolClip(_bonusId), 1);
                Qel::soundManager().play(Qel::helperSetting().sound_bonus_icon());
            }
            // All new symbols are marked at once, but the ladder is climbed one step at a time,
            // 0.4 seconds apart.
            for (size_t i = 0; i < spin.coins.size(); ++i) {
                if (i > 0) co_await seconds(0.4);
                climb();
            }
            if (!spin.coins.empty()) co_await seconds(1);
            co_await seconds(spin.left > 0 ? 2 : 3);
        }
    }
    // The score is the sum of the server's numbers and does not depend on the step reached.
    void settle(bool) override { setScore(int(ArrayUtil::sum(args()))); }

    int _bonusId = 0, _step = 0;
    // A part of the machine with its place before the zoom.
    struct Part {
        Ref<DisplayObject> part;
        Point place;
    };
    std::vector<Part> _near;
};

template Ref<Object> makeTheme<AliceGame>(const Value&);

}
