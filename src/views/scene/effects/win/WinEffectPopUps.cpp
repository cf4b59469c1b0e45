/*
 * Holds the five shows for a big win, one class each, and a factory that picks one by index. Each
 * show() is a script on the popup's own clock: at() places the entrance at fixed seconds after the
 * opening, countUp() takes as long as the payout asks, and relative waits time the exit. Tweens
 * run beside the script and are not awaited, so the wait that follows them has to cover their
 * length. The popup stays on the screen after its script, so a show clears its own effects away
 * before it returns.
 */
#include "views/scene/effects/win/WinEffectPopUps.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"

#include <numbers>

namespace dunmire {

namespace {

using std::numbers::pi;

double fraction() { return Qel::random().next(); }
// Cuts off the fraction, so the result stays below count as long as the random number is below 1:
// 0.6 of 4 is 2.4 and gives 2. Callers that need numbers from 1 add it themselves.
int draw(double count) { return int(fraction() * count); }
void sound(const std::string& name) { Qel::soundManager().play(name); }

/// Splats rain upon the screen.
class WinEffectPopUp1 : public CoinEffectPopup {
public:
    WinEffectPopUp1() : CoinEffectPopup("win_effect1") {}

protected:
    Script show() override {
        sound("win_effect_bloody");
        for (int i = 1; i <= 5; ++i) {
            co_await at(0.1 * i);
            // The first four splats are of a random kind from 1 to 4; the fifth, half a second
            // after the opening, is always kind 5.
            splat(i < 5 ? 1 + draw(4) : 5);
        }
        co_await countUp();
        show_shareButton(); // the button comes too late to make the show longer
        co_await seconds(3);
        for (int i = 0; i < 15; ++i) {
            splat(1 + draw(4));
            co_await seconds(0.05);
        }
        co_await seconds(0.5);
        // The list is emptied as it is read, so no reference to a disposed splat remains in the
        // popup.
        for (const auto& splat : std::exchange(_splats, {})) splat->dispose();
    }

private:
    /// Adds a splat behind everything else.
    void splat(int kind) {
        auto made = Qel::uiManager()->createInstance("ui_pop_common", "bloody" + std::to_string(kind));
        const float width = made->width(), height = made->height();
        made->alignPivot();
        made->setName("bloody" + std::to_string(_splats.size()));
        made->setRotation(float(fraction() * 2 * pi));
        // The place runs from a third of the width to 960 less that third. A splat 300 wide gets
        // an x from 100 to 860, so it may hang over the edge but not vanish behind it. The next
        // line does the same with the height and 640.
        made->setX(float(int(fraction() * (960 - 2 * width / 3) - width / 6 + width / 2)));
        made->setY(float(int(fraction() * (640 - 2 * height / 3) - height / 6 + height / 2)));
        root()->insert(0, made);
        _splats.push_back(made);
    }
    std::vector<Ref<DisplayObject>> _splats;
};

/// Eyes in the dark look for the player, and open wide when they have found him.
class WinEffectPopUp2 : public CoinEffectPopup {
public:
    WinEffectPopUp2() : CoinEffectPopup("win_effect2") {}

protected:
    Script show() override {
        sound("win_effect_eyes_open");
        showEyes(2);
        co_await at(0.5);
        // Both eyes move by the same amount, because each pair of targets lies 421 apart (591 -
        // 170, 691 - 270, 641 - 220). Each look ends before the next begins, so two tweens never
        // pull at the same x.
        look(170, 591, 0.5);
        co_await at(1.1);
        look(270, 691, 0.9);
        co_await at(2.1);
        look(220, 641, 0.5);
        co_await at(3.1);
        showEyes(1);
        // Asked for before the count, so that the button has that time to appear before
        // holdSeconds() looks for it.
        show_shareButton();
        co_await countUp();
        co_await seconds(holdSeconds(2.5));
        for (const char* name : {"leftEye1", "rightEye1", "Orbital", "black"}) fade(name, 0, 1);
        sound("win_effect_eyes_close");
        co_await seconds(1.2);
    }

private:
    void showEyes(int pair) {
        for (int each : {1, 2}) {
            for (const char* eye : {"leftEye", "rightEye"})
                part(eye + std::to_string(each)).setVisible(each == pair);
        }
    }
    void look(double left, double right, double seconds) {
        shown.tween(&part("leftEye2"), {{"x", left}}, {.seconds = seconds});
        shown.tween(&part("rightEye2"), {{"x", right}}, {.seconds = seconds});
    }
};

/// Fog comes up, and a skull in it.
class WinEffectPopUp3 : public CoinEffectPopup {
public:
    WinEffectPopUp3() : CoinEffectPopup("win_effect3") {}

protected:
    Script show() override {
        sound("win_effect_fog_open");
        for (int layer = 1; layer <= LAYERS; ++layer) smoke(layer).setAlpha(0);
        placeSkull();
        // Layer 8 starts at 1.6 seconds and is full at 1.8, just when the skull begins to show.
        // The skull takes 0.9 seconds, which leads to the 2.7 below.
        for (int layer = 1; layer <= LAYERS; ++layer) {
            co_await at(0.2 * layer);
            shown.tween(&smoke(layer), {{"alpha", 1}}, {.seconds = 0.2});
        }
        co_await at(1.8);
        fade("skull", 0.5f, 0.9);
        co_await at(2.7);
        show_shareButton();
        co_await countUp();
        sound("win_effect_fog_close");
        // Taken once, so that the skull's fade and the wait have the same length even if the
        // button changes in between.
        const double hold = holdSeconds(3);
        fade("skull", 0, hold);
        co_await seconds(hold);
        for (int layer = 1; layer <= LAYERS; ++layer)
            shown.tween(&smoke(layer), {{"alpha", 0}}, {.seconds = 0.3});
        co_await seconds(0.4);
    }

private:
    static constexpr int LAYERS = 8;
    DisplayObject& smoke(int layer) { return part("smoke" + std::to_string(layer)); }
    /// Gives the skull a random place. The more it leans, the further it moves to stay in sight.
    void placeSkull() {
        DisplayObject& skull = part("skull");
        const double lean = 0.3 - 0.6 * fraction();
        skull.setAlpha(0);
        skull.setRotation(float(lean * pi));
        skull.setX(float(100 + draw(300)));
        // A lean of 0.3 is a turn of 54 degrees and takes 120 off y; a lean of -0.3 adds 120.
        skull.setY(float(100 + draw(100) - lean * 400));
    }
};

/// A thunderstorm, from the first moment to the last.
class WinEffectPopUp4 : public CoinEffectPopup {
public:
    WinEffectPopUp4() : CoinEffectPopup("win_effect4") {}

protected:
    Script show() override {
        for (int bolt = 1; bolt <= BOLTS; ++bolt) part(name(bolt)).setAlpha(0);
        // on the display's clock, so that there is no thunder while the game is in the background
        const Scope::Id storm = shown.every(0.05, [this] {
            // With even draws from 0 to 1, three ticks in ten pass; at 20 ticks a second that
            // makes about six bolts.
            if (fraction() * 10 > 7) flash();
        });
        co_await at(1.5);
        show_shareButton();
        co_await countUp();
        co_await seconds(holdSeconds(3));
        // The timer belongs to the popup, not to this script, so it would go on flashing after the
        // show.
        shown.cancel(storm);
    }

private:
    static constexpr int BOLTS = 20;
    // Within this class it hides the popup's inherited name() without arguments.
    static std::string name(int bolt) { return "thunder" + std::to_string(bolt); }

    void flash() {
        sound("win_effect_fulmination" + std::to_string(int(1 + 4 * fraction())));
        const double lean = fraction();
        const std::string bolt = name(1 + draw(BOLTS));
        DisplayObject& picture = part(bolt);
        // The same bolt may be drawn again within the half second of its fade; the old tween would
        // then darken the new flash.
        Qel::scheduler().removeTweens(&picture);
        picture.setAlpha(1);
        picture.setX(float(100 + draw(500)));
        // One lean sets both height and turn, so they fit together: 0 gives a y of -330 or less
        // and 27 degrees, 1 gives -30 or less and -27 degrees.
        picture.setY(float(-180 - int((0.5 - lean) * 300) - draw(100)));
        picture.setRotation(float((0.15 - 0.3 * lean) * pi));
        fade(bolt, 0, 0.5);
    }
};

/// A hand springs out of the screen, and takes the win with it when it goes.
class WinEffectPopUp5 : public CoinEffectPopup {
public:
    WinEffectPopUp5() : CoinEffectPopup("win_effect5") {}

protected:
    Script show() override {
        part("hand").setAlpha(0);
        co_await at(0.5);
        part("hand").setScale(0.2f);
        sound("win_effect_hand_open");
        shown.tween(&part("hand"), {{"scale", 1.5}, {"alpha", 1}}, {.seconds = 0.2});
        co_await at(0.7);
        show_shareButton();
        co_await countUp();
        co_await seconds(holdSeconds(2));
        sound("win_effect_hand_close");
        // All three get the same offset and the same time, so the number and its word seem to hang
        // on the hand. The targets are reckoned from where each part is now.
        for (DisplayObject* leaving : {&winText(), &winWord(), &part("hand")})
            shown.tween(leaving, {{"x", leaving->x() + 200}, {"y", leaving->y() + 640}}, {.seconds = 0.3});
        co_await seconds(0.3);
    }
};

}

Ref<CoinEffectPopup> createWinEffectPopUp(size_t index) {
    switch (index) {
    case 0: return make<WinEffectPopUp1>();
    case 1: return make<WinEffectPopUp2>();
    case 2: return make<WinEffectPopUp3>();
    case 3: return make<WinEffectPopUp4>();
    // Takes index 4 and also anything above it, so a popup is always returned.
    default: return make<WinEffectPopUp5>();
    }
}

}
