/*
 * Builds a shooting gallery on top of the arcade game. fight() puts up the sight before the base
 * class starts the round, enter() sends a zombie walking, touch() aims and strikes, and fall() and
 * end() play out a hit and the result. prepare() shifts the projection of the stage, which
 * outlives the game, so onClosed() has to set it back.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Engine.h"
#include "scene/Stage.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

namespace dunmire {

/// Zombies come up a street in the rain, and the player shoots at them.
class ZombieGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;
    static constexpr float HORIZON = 26, NEAREST = -800, RISE = 60;

    void open(const Value& args) override {
        ArcadeGame::open(args);
        playMusic(false);
    }
    Script prepare() override {
        Engine::current().stage().setProjectionOffset({0, HORIZON});
        co_return;
    }
    void onClosed() override {
        Engine::current().stage().setProjectionOffset({0, 0});
        ArcadeGame::onClosed();
    }
    Script fight() override {
        playMusic(true);
        // The sight must exist before the fight begins, because touch() uses it without a check.
        aimWith(put("sight"));
        co_await seconds(2);
        co_await ArcadeGame::fight();
    }

    Ref<Sprite> enter() override {
        // Centred on zero: random(300) lies between -150 and 150.
        auto random = [](double range) { return float(range * (Qel::random().next() - 0.5)); };
        Ref<Sprite3D> zombie = putZombie();
        zombie->setX(zombie->x() + random(300));
        // the zombie walks until it stands right in front of the player
        shown.run(approach(zombie, {480 + random(80), zombie->y() - RISE, NEAREST}));
        return zombie;
    }

    void touch(Phase phase, Point at) override {
        Foe* foe = foeAt(at);
        if (phase == Phase::began) {
            sound("shoot");
            // Set before focus(), which then shrinks the sight from 1.4 to its resting size.
            sight()->setScale(1.4f); // the sight jumps up as the gun recoils
        }
        focus(foe ? 0.5 : 1);
        if (!foe) return;
        // A shot leaves the sight where it is; in the other phases it snaps to the head of the
        // zombie under the finger.
        if (phase == Phase::began) return strike(*foe);
        sight()->setPosition(headOf(*foe));
    }
    // The time grows with the distance: from 1.4 to 0.5 takes 0.27 seconds, from 1.4 to 1 only
    // 0.12. Older tweens are removed first so that two do not pull at the same scale.
    void focus(double scale) {
        shown.scheduler().removeTweens(sight());
        shown.tween(sight(), {{"scale", scale}}, {.seconds = 0.3 * std::abs(scale - sight()->scale())});
    }
    Point headOf(const Foe& foe) const {
        DisplayObject* head = foe.figure->child("head");
        return middle(head ? *head : *foe.figure);
    }

    Script fall(Foe foe) override {
        foe.figure->setTouchable(false);
        // Stops the walk and whatever else still moves the figure; the alpha is reset in case a
        // fade was cut off halfway.
        shown.scheduler().removeTweens(foe.figure.get());
        foe.figure->setAlpha(1);
        const Point head = headOf(foe);
        auto show = [&](const char* part, bool isVisible) {
            if (DisplayObject* its = foe.figure->child(part)) its->setVisible(isVisible);
        };
        show("shoot", true);
        co_await seconds(0.1);
        sound("bon");
        co_await seconds(0.05);
        show("zombie", false);
        show("z_shoot", true);
        co_await seconds(0.05);
        // The last character of the name picks the cry, so a name ending in 3 plays "shout3". The
        // name must not be empty.
        sound("shout" + foe.figure->name().substr(foe.figure->name().size() - 1));
        shown.run(fly(foe.value, head));
        co_await tween(foe.figure, {{"alpha", 0}}, {.seconds = 0.5, .delay = 0.2});
        foe.figure->dispose();
    }

    Script end(bool isWon) override {
        if (isWon) {
            co_await seconds(1);
            put("win");
            co_return co_await seconds(2);
        }
        sound("gameover");
        Ref<DisplayObject> words = put("gameover");
        words->setAlpha(0);
        shown.tween(words.get(), {{"alpha", 1}}, {.seconds = 0.5, .delay = 1});
        co_await alarm(3);
        co_await seconds(1.8);
    }
};

template Ref<Object> makeTheme<ZombieGame>(const Value&);

}
