#include "Qel.h"
#include "base/Random.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

#include <map>

namespace dunmire {

/// Devils run along a forest, and holy water flies at them until the moon has set.
class HellGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;
    static constexpr float LEFT = -120, RIGHT = 1080;
    static constexpr double FLIGHT = 0.3; ///< of the water

    Script prepare() override {
        _night = putScene("night");
        _speed.clear();
        co_return;
    }

    Script fight() override {
        const double length = 20 + 3 * double(args().size());
        aimWith(put("water"));
        _isReady = true;
        DisplayObject& moon = part("night/moon");
        auto red = make<ColorMatrixFilter>();
        moon.setFilter(red);
        shown.tween(0, 1,
                    [red, shade = &part("night/mask")](double share) {
                        red->reset();
                        red->tint(0xFF6040, float(share) * 0.9f);
                        shade->setAlpha(float(share) * 0.45f);
                    },
                    {.seconds = length});
        shown.tween(&moon, {{"x", 60}, {"y", 420}}, {.seconds = length, .onComplete = [this] { lose(); }});
        shown.tween(&part("night/tree"), {{"x", -4000}}, {.seconds = length});
        for (const char* fog : {"night/fog1", "night/fog2"}) shown.run(drift(fog));
        shown.run(laugh());
        return ArcadeGame::fight();
    }
    Pause pause() const override { return {1, 1}; }
    Script drift(const char* fog) {
        for (;;) {
            const double to = 960 * Qel::random().next() - 480;
            co_await tween(&part(fog), {{"x", to}}, {.seconds = std::abs(to - part(fog).x()) / 20 + 2});
        }
    }
    Script laugh() {
        for (;;) {
            co_await seconds(10 + 3 * Qel::random().next());
            sound("laughter");
        }
    }

    Ref<Sprite> enter() override {
        Ref<Sprite> devil = put<Sprite>("devil", _night.get());
        _night->setIndex(devil.get(), size_t(_night->indexOf(_night->child("tree"))));
        devil->setTouchable(false);
        shown.run(pace(devil));
        return devil;
    }

    /// Once behind the forest, and then to and fro before it.
    Script pace(Ref<Sprite> devil) {
        auto random = [] { return Qel::random().next(); };
        bool isRight = random() > 0.5;
        devil->setPosition(isRight ? LEFT : RIGHT, 470);
        devil->setScale(0.6f);
        devil->setScaleX(isRight ? -0.6f : 0.6f);
        co_await tween(devil, {{"x", isRight ? RIGHT : LEFT}}, {.seconds = 2});
        _night->setIndex(devil.get(), _night->childCount() - 1);
        devil->setScaleY(0.95f);
        devil->setY(545);
        devil->setTouchable(true);
        while (devil->touchable()) {
            isRight = !isRight;
            devil->setScaleX(isRight ? -0.95f : 0.95f);
            const double time = 2.5 + 2 * random();
            _speed[devil.get()] = (isRight ? 1 : -1) * (RIGHT - LEFT) / float(time);
            co_await tween(devil, {{"x", isRight ? RIGHT : LEFT}}, {.seconds = time});
        }
    }

    void touch(Phase phase, Point at) override {
        if (phase == Phase::began && std::exchange(_isReady, false)) shown.run(throwWater(at));
    }

    Script throwWater(Point at) {
        sound("shoot");
        Ref<DisplayObject> water = put("water");
        water->alignPivot();
        water->setPosition(at.x, 640);
        shown.tween(water.get(), {{"scale", 0.5}, {"rotation", 6}}, {.seconds = FLIGHT});
        co_await tween(water, {{"y", at.y}}, {.seconds = FLIGHT, .ease = ease::out});
        if (Foe* foe = isFighting() ? foeAt(at) : nullptr) {
            sound("bon");
            strike(*foe);
        } else {
            co_await tween(water, {{"y", at.y + 120}, {"alpha", 0}}, {.seconds = 0.3});
        }
        water->dispose();
        co_await seconds(0.3);
        _isReady = true;
    }

    Script fall(Foe foe) override {
        foe.figure->setTouchable(false);
        shown.scheduler().removeTweens(foe.figure.get());
        shown.run(fly(foe.value, middle(*foe.figure)));
        if (DisplayObject* steam = foe.figure->child("steam")) steam->setVisible(true);
        if (DisplayObject* head = foe.figure->child("head")) {
            shown.tween(head, {{"x", head->x() + 300}, {"rotation", 8}}, {.seconds = 1});
            shown.tween(head, {{"y", -420}}, {.seconds = 0.5, .ease = ease::out});
            shown.tween(head, {{"y", 500}}, {.seconds = 0.6, .ease = ease::in, .delay = 0.5});
        }
        co_await tween(foe.figure, {{"alpha", 0}}, {.seconds = 0.6, .delay = 0.7});
        foe.figure->dispose();
    }

    /// A little ahead, since the water needs its time.
    void playNext() override {
        for (const Foe& foe : foes()) {
            if (!foe.figure->touchable()) continue;
            const Point at = middle(*foe.figure);
            const float ahead = at.x + _speed[foe.figure.get()] * float(FLIGHT);
            if (ahead > 40 && ahead < 920) return touch(Phase::began, {ahead, at.y});
        }
    }

    Script end(bool isWon) override {
        if (isWon) co_await seconds(1);
        put(isWon ? "win" : "lose");
        co_await seconds(2.2);
    }

    Ref<Sprite> _night;
    std::map<const Sprite*, float> _speed;
    bool _isReady = true;
};

template Ref<Object> makeTheme<HellGame>(const Value&);

}
