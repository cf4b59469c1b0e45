/*
 * Runs a timed shooting scene on top of ArcadeGame. prepare() builds the night, and fight() starts
 * the clock, the scenery and the sounds beside the base class's own fight. enter() supplies a
 * devil that pace() keeps moving, and a touch sends water that strikes whatever devil is near when
 * it lands. A devil's touchable flag is the shared state: it is off behind the forest, on while he
 * can be hit, and off again once he falls. pace() records speeds, from which playNext() aims its
 * own throws.
 */
#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

#include <map>

namespace dunmire {

/// Devils run along a forest. The player throws holy water at them until the moon has set.
class HellGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;
    static constexpr float LEFT = -120, RIGHT = 1080;
    static constexpr double FLIGHT = 0.3; ///< seconds that the water flies
    /// Greatest distance between the water and the middle of a devil that it hits. Most devils walk farther
    /// while the water flies, so one must aim ahead of them.
    static constexpr Point SPLASH{100, 150};

    Script prepare() override {
        _night = putScene("night");
        part("night/moon").setPosition(550 + float(Qel::random().index(200)), -100);
        // The map is keyed by the addresses of devils, so entries of an earlier night must not
        // survive into a new one.
        _speed.clear();
        co_return;
    }

    Script fight() override {
        // Each entry of the arguments adds three seconds, so five entries give a night of 35
        // seconds.
        const double length = 20 + 3 * double(args().size());
        aimWith(put("water"));
        _isReady = true;
        shown.run(night(length));
        shown.tween(&part("night/tree"), {{"x", -4000}}, {.seconds = length});
        for (const char* fog : {"night/fog1", "night/fog2"}) shown.run(drift(fog));
        shown.run(laugh());
        return ArcadeGame::fight();
    }
    Pause pause() const override { return {1, 1}; }

    /// The moon turns red early. Moments of darkness, which come ever more often and last in the end, show how
    /// late it is.
    Script night(double length) {
        constexpr float SET = 600, DUSK = 300, LATE = 450;
        constexpr double FRAME = 1.0 / 60, DARK = 4 * FRAME, REDDEST = 120, REDDENING = 10;
        Ref<DisplayObject> moon(&part("night/moon")), dark(&part("night/mask"));
        auto red = make<ColorMatrixFilter>();
        moon->setFilter(red);
        double since = 0, before = 0; // seconds since the last dark moment
        auto pass = [=](double share) mutable {
            const double time = share * length;
            // The shade falls from 255 to 135 within ten seconds and then stays. Multiplying it by
            // 0x101 puts it into both green and blue, so the tint ends at 0xFF8787.
            const uint32_t shade = 255 - uint32_t(REDDEST * std::min(time / REDDENING, 1.0));
            red->reset();
            red->tint(0xFF0000 + shade * 0x101);
            const float y = moon->y();
            if (y <= DUSK) return;
            // The counting starts when the moon passes DUSK. As before is still 0 then, the first
            // step counts all the time so far, and the first dark moment comes at once.
            since += time - std::exchange(before, time);
            // The limit is 30 frames up to LATE, then 8 at a height of 460 and 4 at 540. Below
            // four frames this branch is taken before the other can end the darkness, so it lasts.
            if (since > (y > LATE ? std::trunc((620 - y) / 20) : 30) * FRAME) {
                dark->setVisible(true);
                since = 0;
            } else if (since >= DARK) {
                dark->setVisible(false);
            }
        };
        shown.tween(moon.get(), {{"x", 100}, {"y", SET}}, {.seconds = length});
        co_await tween(0, 1, pass, {.seconds = length});
        lose();
    }
    Script drift(const char* fog) {
        for (;;) {
            // The fog drifts 100 units in 7 seconds. The extra 2 seconds also keep the loop
            // waiting when the new place is close to the old one.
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
        // The devil takes the tree's index to be drawn behind it, and cannot be touched until
        // pace() brings him to the front.
        _night->setIndex(devil.get(), size_t(_night->indexOf(_night->child("tree"))));
        devil->setTouchable(false);
        shown.run(pace(devil));
        return devil;
    }

    /// The devil runs once behind the forest, and then to and fro in front of it.
    Script pace(Ref<Sprite> devil) {
        auto random = [] { return Qel::random().next(); };
        bool isRight = random() > 0.5;
        devil->setPosition(isRight ? LEFT : RIGHT, 470);
        devil->setScale(0.6f);
        // This must follow setScale(), which would overwrite the sign. A negative scale mirrors
        // the figure for the way to the right.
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
            // The way is 1200 units long, so a run of 3 seconds gives a speed of 400, negative to
            // the left. It is stored before the wait, so a touchable devil has an entry when
            // playNext() looks.
            _speed[devil.get()] = (isRight ? 1 : -1) * (RIGHT - LEFT) / float(time);
            co_await tween(devil, {{"x", isRight ? RIGHT : LEFT}}, {.seconds = time});
        }
    }

    void touch(Phase phase, Point at) override {
        // Taking the flag here allows one throw at a time; throwWater() gives it back at its end.
        if (phase == Phase::began && std::exchange(_isReady, false)) shown.run(throwWater(at));
    }

    Script throwWater(Point at) {
        sound("shoot");
        Ref<DisplayObject> water = put("water");
        water->alignPivot();
        water->setPosition(at.x, 640);
        shown.tween(water.get(), {{"scale", 0.5}, {"rotation", 6}}, {.seconds = FLIGHT});
        co_await tween(water, {{"y", at.y}}, {.seconds = FLIGHT, .ease = ease::out});
        // The hit is judged after the flight, by where the devils are now. The fight may have
        // ended meanwhile, so that is asked first.
        if (const Foe* foe = isFighting() ? wetBy(at) : nullptr) {
            sound("bon");
            strike(*foe);
        } else {
            co_await tween(water, {{"y", at.y + 120}, {"alpha", 0}}, {.seconds = 0.3});
        }
        water->dispose();
        co_await seconds(0.3);
        _isReady = true;
    }

    /// The devil who is nearest to the water, or null.
    const Foe* wetBy(Point at) {
        const Foe* nearest = nullptr;
        // The limit shrinks with each devil found, so of two at 60 and 30 units the second is
        // returned. Height must be within SPLASH.y but does not decide who is nearer.
        float distance = SPLASH.x;
        for (const Foe& foe : foes()) {
            const Point way = middle(*foe.figure) - at;
            if (!foe.figure->touchable() || std::abs(way.x) >= distance || std::abs(way.y) > SPLASH.y) continue;
            distance = std::abs(way.x);
            nearest = &foe;
        }
        return nearest;
    }

    Script fall(Foe foe) override {
        foe.figure->setTouchable(false);
        // Without this the running tween of pace() would carry the dying devil on to the edge.
        shown.scheduler().removeTweens(foe.figure.get());
        setScore(score() + foe.value);
        shown.run(showValue(foe.value, middle(*foe.figure)));
        bleed(*foe.figure);
        if (DisplayObject* head = foe.figure->child("head")) {
            shown.tween(head, {{"x", head->x() + 300}, {"rotation", 8}}, {.seconds = 1});
            shown.tween(head, {{"y", -420}}, {.seconds = 0.5, .ease = ease::out});
            shown.tween(head, {{"y", 500}}, {.seconds = 0.6, .ease = ease::in, .delay = 0.5});
        }
        // The delay and the fade take 2.5 seconds together, the same time that end() waits after a
        // victory, so change both together.
        co_await tween(foe.figure, {{"alpha", 0}}, {.seconds = 1, .delay = 1.5});
        foe.figure->dispose();
    }
    static void bleed(Sprite& devil) {
        constexpr float NECK = -115;
        auto random = [] { return float(Qel::random().next()); };
        Ref<Sprite> blood = make<Sprite>();
        blood->setPosition(0, NECK);
        for (size_t drops = 25 + Qel::random().index(10); drops > 0; --drops) {
            Ref<DisplayObject> drop = Qel::uiManager()->createInstance(
                "ui_bonus", fmt::format("blood_{}", 1 + Qel::random().index(2)));
            drop->setPosition(25 * random() - 12, 25 * random() - 12);
            drop->setRotation(6.2831853f * random());
            drop->setScale(0.2f + 0.4f * random());
            blood->add(drop);
        }
        // The drops are children of the devil, so they fade and go with him.
        devil.add(blood);
    }
    /// Shows a number that turns over and over while it rises.
    Script showValue(int value, Point from) {
        Ref<TextField> number = putNumber(value);
        number->setPosition(from);
        shown.tween(number.get(), {{"y", from.y - 130}}, {.seconds = 1});
        shown.tween(number.get(), {{"alpha", 0}}, {.seconds = 0.5, .delay = 1.5});
        co_await tween(number, {{"scaleX", -1}}, {.seconds = 0.15, .repeat = 6, .reverse = true});
        // The number may go only after its fade, which ends 2 seconds after the start.
        co_await seconds(1.2);
        number->dispose();
    }

    /// Aims a little ahead of the devil, because the water needs time to fly.
    void playNext() override {
        for (const Foe& foe : foes()) {
            if (!foe.figure->touchable()) continue;
            const Point at = middle(*foe.figure);
            // At a speed of 400 the devil walks 120 units during the flight, more than SPLASH.x,
            // so a throw at his present place would miss. Aims too near the edges are skipped, and
            // if no devil suits, nothing is thrown.
            const float ahead = at.x + _speed[foe.figure.get()] * float(FLIGHT);
            if (ahead > 40 && ahead < 920) return touch(Phase::began, {ahead, at.y});
        }
    }

    Script end(bool isWon) override {
        if (isWon) co_await seconds(2.5); // wait until the last devil has faded
        put(isWon ? "win" : "lose");
        co_await seconds(2.2);
    }

    Ref<Sprite> _night;
    std::map<const Sprite*, float> _speed;
    bool _isReady = true;
};

template Ref<Object> makeTheme<HellGame>(const Value&);

}
