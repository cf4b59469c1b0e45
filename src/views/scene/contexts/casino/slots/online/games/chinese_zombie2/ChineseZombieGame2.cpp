/*
 * Plays the draw of the factor as one script: start screen, button, running light, glow, end
 * screen. The factor is already in the result, so the run only has to end at its place in the
 * ring. The same bonus entry holds the number of free spins, which onComplete() passes on when the
 * game is over.
 */
#include "Qel.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"
#include "views/scene/contexts/casino/slots/online/games/WheelPlan.h"

#include <algorithm>

namespace dunmire {

/// A light runs along a ring of trigrams, and stops at the one that multiplies the wins of the free spins.
class ChineseZombieGame2 : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    // Place and trigram differ: factor 4 is at place 5. The light starts at place 0, on trigram 1.
    static constexpr int RING[] = {1, 5, 6, 7, 8, 4, 3, 2}; ///< trigrams in the order of the light

    void onOpened() override {
        showMist(false);
        ScriptedGame::onOpened();
    }
    void onClosed() override {
        // The scenery's mist returns only after the game has closed, so the two are not seen
        // together.
        ScriptedGame::onClosed();
        showMist(true);
    }
    void test(std::function<void()>) override { picks().playAlone(shown); }

    /// Shows or hides the mist of the machine's scenery, because the game has a mist of its own.
    static void showMist(bool isShown) {
        // Without a machine, a background or a mist in it, nothing happens.
        Context* scenery = machine() ? machine()->background() : nullptr;
        if (DisplayObject* mist = scenery && scenery->root() ? scenery->root()->child("mist") : nullptr)
            mist->setVisible(isShown);
    }

    int multiplier() const { return int(result()->bonus()[1].integer()); }
    // Switches one sign on or off and sets the number to that trigram in both cases. When the
    // light moves, the old sign must therefore go out first, or the number would show the place
    // just left.
    static void light(Sprite& group, int trigram, bool isLit) {
        if (DisplayObject* sign = group.child(fmt::format("trigrams_{}", trigram))) {
            sign->setAlpha(1);
            sign->setVisible(isLit);
        }
        auto* number = group.child<Clip>("numberClip");
        if (!number) return;
        number->pause();
        number->setCurrentFrame(trigram - 1);
    }

    Script play() override {
        part("mask").setAlpha(0);
        fade("mask", 0.5, 1);
        for (const char* mist : {"mist1", "mist2"}) fade(mist, 1, 1);
        sound("trigram_down");
        Ref<Sprite> screen = stage("ui_scatter_start"), ring(screen->child<Sprite>("group"));
        light(*ring, RING[0], true);
        co_await waitForStart(screen);
        const auto* place = std::ranges::find(RING, multiplier());
        // A factor that is not in the ring leaves the light on the first trigram, and the game
        // goes on.
        if (place != std::end(RING)) co_await run(ring, int(place - RING));

        auto glow = make<GlowFilter>(0xFC0000, 1.5f, 1.f);
        ring->setFilter(glow);
        shown.tween(glow.get(), {{"blur", 10}}, {.seconds = 0.6});
        // Begins 0.6 seconds after the first glow has reached its peak and ends at 1.8, within the
        // two seconds of waiting.
        shown.tween(glow.get(), {{"alpha", 1}, {"blur", 5}}, {.seconds = 0.6, .delay = 1.2});
        co_await seconds(2);

        sound("trigram_up");
        screen->dispose();
        Ref<Sprite> end = stage("ui_scatter_end");
        light(*end->child<Sprite>("group"), multiplier(), true);
        // The end screen outlasts this script by half a second. The captured reference keeps it
        // until then.
        shown.after(1.5, [end] { end->dispose(); });
        for (const char* part : {"mask", "mist1", "mist2"}) fade(part, 0, 1);
        co_await seconds(1);
    }

    // The button can be pressed only when it is fully visible, 4.5 seconds after the screen
    // appears.
    Script waitForStart(Ref<Sprite> screen) {
        Ref<DisplayObject> button(screen->child("startButton"));
        button->setAlpha(0);
        button->setTouchable(false);
        co_await tween(button, {{"alpha", 1}}, {.seconds = 1, .delay = 3.5});
        button->setTouchable(true);
        picks().setAtOnce(true);
        co_await picks().among({button});
        button->setTouchable(false);
        co_await tween(button, {{"alpha", 0}}, {.seconds = 1});
    }

    Script run(Ref<Sprite> ring, int further) {
        const WheelPlan::Steps steps = WheelPlan::toLight(further, Qel::random());
        const int moves = int(steps.size()) - 1;
        int lit = 0;
        // lit may be captured by reference, because the script's frame lives on while it waits for
        // the turn.
        co_await turn(steps, [this, ring, moves, &lit](double step) {
            // The position can reach the very end of the steps, so it is held at the last move.
            const int now = std::min(int(step), moves);
            if (now == lit) return;
            sound("trigram_turn");
            light(*ring, RING[lit % std::size(RING)], false);
            // lit counts on past the ring and is wrapped only for the lookup: 10 % 8 = 2 is
            // trigram 6. If one update skips a place, that place is never lit.
            light(*ring, RING[(lit = now) % std::size(RING)], true);
        });
    }

    /// The game pays no coins, only free spins.
    void onComplete() override {
        // Without a result there is nothing to hand on.
        if (result()) goOnWithFreeSpins({.count = int(result()->bonus()[0].integer())});
    }
};

template Ref<Object> makeTheme<ChineseZombieGame2>(const Value&);

}
