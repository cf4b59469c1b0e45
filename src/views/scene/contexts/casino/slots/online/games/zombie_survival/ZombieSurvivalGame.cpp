#include "Qel.h"
#include "base/Random.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

namespace dunmire {

/// A house with five ways in, and a blade. Who lets nobody through gets the first number on top.
class ZombieSurvivalGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;

    Script prepare() override {
        _house = putScene("zombieLayer");
        _reward = hasArgs() ? int(nextArg()) : 0;
        write("survivalScoreText", std::to_string(_reward));
        _isReady = true;
        _isWarned = false;
        co_return;
    }
    Script fight() override {
        sound("opendoor");
        shown.every(0.2, [this] { warn(); });
        return ArcadeGame::fight();
    }
    Pause pause() const override { return {1.5, 2.5}; }

    Ref<Sprite> enter() override {
        constexpr Point DOORS[] = {{110, 330}, {295, 300}, {480, 290}, {665, 300}, {850, 330}};
        Ref<Sprite> zombie = put<Sprite>(fmt::format("zombie{}", 1 + Qel::random().index(4)), _house.get());
        _house->setIndex(zombie.get(), 1);
        zombie->setPosition(DOORS[Qel::random().index(std::size(DOORS))]);
        zombie->setScale(0.35f);
        shown.run(approach(zombie, {.to = {480, 640}, .scale = 1.7f}));
        return zombie;
    }

    /// Someone is close.
    void warn() {
        if (_isWarned || foes().empty() || foes().front().figure->scale() < 1.1f) return;
        _isWarned = true;
        shown.run(alarm(2));
        shown.after(2, [this] { _isWarned = false; });
    }

    void touch(Phase phase, Point at) override {
        constexpr float SHORTEST = 10;
        const Point from = std::exchange(_finger, at);
        if (phase == Phase::began || !_isReady) return;
        const bool isLong = std::hypot(at.x - from.x, at.y - from.y) > SHORTEST;
        if (phase == Phase::ended || (phase == Phase::moved && isLong)) slash(from, at);
    }

    /// The nearest one that lies on the way of the blade.
    void slash(Point from, Point to) {
        constexpr int STEPS = 8;
        _isReady = false;
        shown.after(0.5, [this] { _isReady = true; });
        shown.run(showBlade(from, to));
        Foe* nearest = nullptr;
        for (int i = 0; i <= STEPS; ++i) {
            const float share = float(i) / STEPS;
            Foe* foe = foeAt({from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share});
            if (foe && (!nearest || foe->figure->y() > nearest->figure->y())) nearest = foe;
        }
        sound(nearest ? "slash2" : "slash1");
        if (nearest) strike(*nearest);
    }
    Script showBlade(Point from, Point to) {
        Ref<DisplayObject> blade = put("slashImage");
        blade->alignPivot();
        blade->setPosition(to);
        const bool isTap = from.x == to.x && from.y == to.y;
        blade->setRotation(isTap ? float(3 * Qel::random().next()) : std::atan2(to.y - from.y, to.x - from.x));
        blade->setScaleX(0.2f);
        co_await tween(blade, {{"scaleX", 1}}, {.seconds = 0.12, .ease = ease::out});
        co_await tween(blade, {{"alpha", 0}}, {.seconds = 0.25});
        blade->dispose();
    }
    void playNext() override {
        for (const Foe& foe : foes()) {
            if (!foe.figure->touchable()) continue;
            const Point at = middle(*foe.figure);
            touch(Phase::began, {at.x - 60, at.y - 60});
            return touch(Phase::ended, at);
        }
    }

    Script fall(Foe foe) override {
        shown.scheduler().removeTweens(foe.figure.get());
        sound(fmt::format("dead{}", 1 + Qel::random().index(2)));
        if (DisplayObject* wound = foe.figure->child("blood")) wound->setVisible(true);
        shown.tween(foe.figure.get(), {{"alpha", 0}}, {.seconds = 0.9});
        if (foe.value > 0) co_await fly(foe.value, middle(*foe.figure));
        co_await seconds(0.3);
        foe.figure->dispose();
    }

    Script end(bool isWon) override {
        co_await seconds(1.2);
        sound(isWon ? "success" : "gameover");
        Ref<DisplayObject> words = put(isWon ? "win" : "lose");
        words->setAlpha(0);
        co_await tween(words, {{"alpha", 1}}, {.seconds = 0.5});
        if (isWon)
            co_await fly(_reward, middle(part("survivalScoreText")));
        else
            write("survivalScoreText", "0");
        co_await seconds(1.5);
    }

    Ref<Sprite> _house;
    int _reward = 0;
    Point _finger;
    bool _isReady = true, _isWarned = false;
};

template Ref<Object> makeTheme<ZombieSurvivalGame>(const Value&);

}
