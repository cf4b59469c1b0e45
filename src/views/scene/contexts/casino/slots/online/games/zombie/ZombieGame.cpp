#include "Qel.h"
#include "base/Random.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

namespace dunmire {

/// Zombies come up a street in the rain, and the player has a gun.
class ZombieGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;

    Script prepare() override {
        _street = putScene("zombieLayer");
        co_return;
    }
    Script fight() override {
        aimWith(put("sight"));
        return ArcadeGame::fight();
    }

    Ref<Sprite> enter() override {
        auto random = [] { return float(Qel::random().next()); };
        Ref<Sprite> zombie = put<Sprite>(fmt::format("zombie{}", 1 + int(4 * random())), _street.get());
        _street->setIndex(zombie.get(), 1); // the later, the farther behind
        zombie->setPosition(480 + 260 * random() - 130, 300);
        zombie->setScale(0.2f);
        shown.run(approach(zombie, {.to = {480 + 160 * random() - 80, 620}, .scale = 1.6f}));
        return zombie;
    }

    void touch(Phase phase, Point at) override {
        if (phase != Phase::began) return;
        sound("shoot");
        if (Foe* foe = foeAt(at)) strike(*foe);
    }

    Script fall(Foe foe) override {
        shown.scheduler().removeTweens(foe.figure.get());
        sound("bon");
        sound(fmt::format("shout{}", 1 + Qel::random().index(4)));
        if (DisplayObject* shot = foe.figure->child("shoot")) shot->setVisible(true);
        const Point head = middle(*foe.figure);
        shown.tween(foe.figure.get(), {{"rotation", 1.2}}, {.seconds = 0.4, .ease = ease::in});
        shown.tween(foe.figure.get(), {{"alpha", 0}}, {.seconds = 0.5, .delay = 0.3});
        co_await fly(foe.value, head);
        foe.figure->dispose();
    }

    Script end(bool isWon) override {
        if (isWon) co_return co_await seconds(2.5);
        sound("gameover");
        Ref<DisplayObject> words = put("gameover");
        words->setAlpha(0);
        shown.tween(words.get(), {{"alpha", 1}}, {.seconds = 0.5, .delay = 0.5});
        co_await alarm(3);
        co_await seconds(1.8);
    }

    Ref<Sprite> _street;
};

template Ref<Object> makeTheme<ZombieGame>(const Value&);

}
