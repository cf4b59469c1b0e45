/*
 * Lets the player open pumpkins until a surprise ends the game, with the sound of wind in between.
 * reveal adds a number to the score; surprise shows the grinning pumpkin and then calls showAll
 * for the rest. The wind runs on a timer scope of its own, which close has to end.
 */
#include "Qel.h"
#include "base/Random.h"
#include "base/Timers.h"
#include "orvo/engine/Runtime.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Twelve pumpkins. Each hides a number, until one grins and ends the game.
class HalloweenGame : public PickGame {
    using PickGame::PickGame;

    Script begin() override {
        offer(put<Sprite>("pumpkinList"));
        blow();
        co_return;
    }

    /// Plays the wind now and then, also while the game is in the background.
    void blow() {
        // After 5000 milliseconds there is a 70 percent chance of a sound, and the callback sets
        // the timer again either way.
        _wind.after(5000, [this] {
            if (Qel::random().next() > 0.3) sound("wind");
            blow();
        });
    }

    Script reveal(Ref<DisplayObject> pumpkin, int value) override {
        Ref<TextField> number = showNumber(value, *pumpkin);
        setScore(score() + value);
        co_await tween(pumpkin, {{"alpha", 0.3}}, {.seconds = 1.5});
        pumpkin->setVisible(false);
        number->dispose();
    }

    Script surprise(Ref<DisplayObject> pumpkin) override {
        Ref<Clip> smiley = showSmiley(*pumpkin);
        sound("pumpkin");
        co_await run(smiley);
        smiley->setCurrentFrame(6);
        co_await seconds(1);
        showAll();
        co_await seconds(5);
    }

    Ref<Clip> showSmiley(DisplayObject& pumpkin) {
        Ref<Clip> smiley = put<Clip>("pumpkin", field());
        smiley->setPosition(pumpkin.x(), pumpkin.y());
        pumpkin.setVisible(false);
        return smiley;
    }

    /// Shows what the other pumpkins hide. The more symbols have won the game, the fewer of them grin.
    void showAll() {
        const auto left = offered();
        // The pumpkin that ended the game is taken off as well: with 8 left, 12 - 8 - 1 = 3
        // numbers were found.
        const int values = 12 - int(left.size()) - 1;
        // Upper limit for the made-up numbers below. A payout of 100 and 3 values give 100 / 2 =
        // 50; the max keeps the divisor from falling below 1.
        const double most = std::trunc(payoutRow()[1].number() / std::max(values - 1, 1));
        int smileys = 8 - bonusCount();
        for (size_t i = 0; i < left.size(); ++i) {
            const int after = int(left.size() - i) - 1;
            // A pumpkin has to grin when fewer come after it than there are smileys to place. With
            // 6 left and 5 smileys, chance decides about the first; if it shows a number, the
            // other five all grin.
            if (smileys > 0 && (after < smileys || Qel::random().next() > 0.5)) {
                Ref<Clip> smiley = showSmiley(*left[i]);
                smiley->setCurrentFrame(smiley->frameCount() - 1);
                smiley->setAlpha(0.5);
                --smileys;
            } else {
                left[i]->setAlpha(0.5);
                showNumber(between(2, most), *left[i]);
            }
        }
    }

    void close(const Value& args) override {
        // Comes before the base class closes, so that the timer cannot play a sound in a closed
        // game.
        _wind.end();
        PickGame::close(args);
    }

    TimerScope _wind{Runtime::current().engine.timers()};
};

template Ref<Object> makeTheme<HalloweenGame>(const Value&);

}
