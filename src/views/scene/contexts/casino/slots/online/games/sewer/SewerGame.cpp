/*
 * Alternates between two scenes: a junction where the player picks a tunnel, and a road inside it
 * with slime balls. Both reveal and surprise first await enter, which zooms into the tunnel,
 * builds the road and calls addBalls to choose _ball. After a number, reveal opens a new junction
 * and fades the old road out; a surprise ends in fog instead. The chosen ball's face and sound run
 * in _living, apart from shown, so that they can stop when the ball dies while the rest goes on.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

#include <set>

namespace dunmire {

/// Three tunnels with a ball of slime in each. The ball dries up and leaves a number, until one bursts.
class SewerGame : public PickGame {
    using PickGame::PickGame;
    std::string written(int score) const override { return NumberUtil::toCurrency(score, ""); }

    Script begin() override {
        picks().setAtOnce(true);
        picks().onHover = [](DisplayObject& tunnel, bool isOver) { eyes(tunnel).setAlpha(isOver); };
        enterJunction();
        shown.run(blink());
        co_return;
    }

    static DisplayObject& eyes(DisplayObject& tunnel) { return *static_cast<Sprite&>(tunnel).child("eyes"); }

    void enterJunction() {
        sound("move_1");
        offer(putScene("background_1"), "touch_");
        // Each junction starts its own four-second timer. Its id is kept because enter must cancel
        // it, or the arrows could appear during the zoom.
        _hint = shown.after(4, [this] {
            for (const auto& tunnel : offered()) showArrow(*tunnel, true);
        });
    }
    static void showArrow(DisplayObject& tunnel, bool isVisible) {
        if (DisplayObject* arrow = static_cast<Sprite&>(tunnel).child("arrow")) arrow->setVisible(isVisible);
    }

    /// Eyes look out of a random tunnel now and then while the player chooses.
    Script blink() {
        auto random = [] { return Qel::random().next(); };
        for (;;) {
            co_await seconds(1 + 2 * random());
            const auto tunnels = offered();
            // Going back to the top passes the wait again, so the loop never spins while there is
            // nothing to pick.
            if (tunnels.empty() || !picks().waiting()) continue;
            Ref<DisplayObject> tunnel = tunnels[Qel::random().index(tunnels.size())];
            eyes(*tunnel).setAlpha(1);
            co_await seconds(1 + 0.7 * random());
            // The player may have entered a tunnel during the wait, and enter disposes of the
            // junction, so the tunnel is tested before its eyes are touched.
            if (!tunnel->disposed()) eyes(*tunnel).setAlpha(0);
        }
    }

    /// Moves into the tunnel until it fills the screen.
    Script enter(Ref<DisplayObject> tunnel) {
        sound("move_2");
        shown.cancel(_hint);
        for (const auto& other : offered()) showArrow(*other, false);
        const Point hole = middle(*tunnel);
        Ref<Sprite> junction(field());
        _road = putScene("background_2");
        // Pivot and position get the same point, so the scene grows around the hole. A hole at
        // (200, 400) moves to (480, 320) while the scene scales to 7.
        junction->setPivot(hole.x, hole.y);
        junction->setPosition(hole);
        shown.tween(junction.get(), {{"x", 480}, {"y", 320}}, {.seconds = 1.4, .ease = ease::in});
        shown.tween(junction.get(), {{"alpha", 0}}, {.seconds = 0.4, .delay = 1});
        co_await tween(junction, {{"scale", 7}}, {.seconds = 1.4, .ease = ease::in});
        junction->dispose();
        addBalls();
        co_await seconds(0.8 + Qel::random().next());
    }

    /// Adds slime balls at up to five random places of the row "ball_site", and chooses one of them for the
    /// player. A place may be drawn twice, but gets only one ball.
    void addBalls() {
        const Value places = Qel::getDataRow("ui_bonus", "ball_site");
        std::set<size_t> taken;
        // The limit is drawn anew on each pass. It is at least 2 and stays below 6, so there are
        // two to five draws, and balls can't be empty if the row has places.
        for (int i = 0; i < int(2 + 4 * Qel::random().next()); ++i)
            taken.insert(Qel::random().index(places.size()));
        std::vector<Ref<Sprite>> balls;
        for (const size_t place : taken) {
            const Value at = places[int(place)];
            Ref<Sprite> ball = put<Sprite>("ball", _road.get());
            ball->setPosition(float(at.get<double>("x")), float(at.get<double>("y")));
            ball->setScaleX(float(at.get<double>("scaleX", 1)));
            ball->setScaleY(float(at.get<double>("scaleY", 1)));
            ball->setRotation(float(at.get<double>("rotation")));
            breathe(*ball);
            balls.push_back(ball);
        }
        _ball = balls[Qel::random().index(balls.size())];
        // The ball is on the road already; adding it again brings it in front of the others before
        // it grows.
        _road->add(_ball);
        // Keeps the sign of the scale, so a mirrored ball stays mirrored: a scaleX of -0.5 goes to
        // -1.3, not through zero to 1.3.
        const double size = std::copysign(1.3, _ball->scaleX());
        shown.tween(_ball.get(), {{"x", 480}, {"y", 320}, {"scaleX", size}, {"scaleY", 1.3}, {"rotation", 0}},
                    {.seconds = 0.6, .ease = ease::out});
        _living.run(gurgle());
        auto* body = _ball->child<Sprite>("mainBody");
        // Parts are numbered from 1 without gaps, as the first missing number ends the loop.
        for (int i = 1; auto* part = body->child<Sprite>(fmt::format("port_{}", i)); ++i)
            _living.run(flicker(Ref(part)));
    }
    // Like flicker, this has no end of its own and runs until _living ends.
    Script gurgle() {
        for (;; co_await seconds(1)) sound("ball");
    }
    /// A part of the ball's face changes its look: back to the first, then to any.
    static Script flicker(Ref<Sprite> part) {
        for (;; co_await seconds(0.1 + 0.1 * Qel::random().next())) {
            const auto& looks = part->children();
            // From the first look any may follow, even the first again; from another look it goes
            // straight back to the first.
            const size_t next = looks[0]->visible() ? Qel::random().index(looks.size()) : 0;
            for (size_t i = 0; i < looks.size(); ++i) looks[i]->setVisible(i == next);
        }
    }
    // Random lengths of 0.3 to 0.7 seconds keep the balls out of step. The tween belongs to shown,
    // so ending _living doesn't stop it.
    void breathe(Sprite& ball) {
        shown.tween(ball.child("mainBody"), {{"scaleX", 0.46}, {"scaleY", 0.54}},
                    {.seconds = 0.3 + 0.4 * Qel::random().next(), .repeat = 0, .reverse = true});
    }

    Script reveal(Ref<DisplayObject> tunnel, int value) override {
        co_await enter(tunnel);
        _living.end();
        sound("death");
        auto red = make<ColorMatrixFilter>();
        _ball->setFilter(red);
        co_await tween(0, 0.7,
                       [red](double share) {
                           // Clears the previous step's tint first, so that the steps don't add
                           // up.
                           red->reset();
                           red->tint(0xC02A24, float(share));
                       },
                       {.seconds = 0.7});
        shown.tween(_ball.get(), {{"scaleY", 0.15}, {"alpha", 0}}, {.seconds = 0.6});
        co_await fly(value, {480, 320}, Way::overMiddle);
        enterJunction();
        // Empties _road but keeps the old scene in a local reference, since it must live through
        // the fade before it is disposed of.
        Ref<Sprite> old = std::exchange(_road, {});
        co_await tween(old, {{"alpha", 0}}, {.seconds = 0.5});
        old->dispose();
    }

    Script surprise(Ref<DisplayObject> tunnel) override {
        co_await enter(tunnel);
        sound("born");
        co_await tween(_ball, {{"scale", 2.2}}, {.seconds = 0.6, .ease = ease::in});
        // Ends only after the swelling, so the face still moves and the sound goes on while the
        // ball grows.
        _living.end();
        _ball->setVisible(false);
        auto random = [] { return Qel::random().next(); };
        for (int i = 0; i < 9; ++i) {
            Ref<DisplayObject> puff = put(fmt::format("fog_{}", 1 + int(3 * random())));
            puff->alignPivot();
            puff->setPosition(480, 320);
            puff->setScale(0.5);
            shown.tween(puff.get(), {{"x", 100 + 760 * random()}, {"y", 80 + 420 * random()}, {"scale", 1.3}},
                        {.seconds = 0.4, .ease = ease::out});
        }
        co_await seconds(2);
    }

    void onClosed() override {
        // Closing must end this scope explicitly, because the endless gurgle and flicker scripts
        // are not in shown.
        _living.end();
        PickGame::onClosed();
    }

    Ref<Sprite> _road, _ball;
    Scope::Id _hint = 0;             ///< shows arrows over the tunnels if the player hesitates
    Scope _living{Qel::scheduler()}; ///< tweens and sounds of the player's ball
};

template Ref<Object> makeTheme<SewerGame>(const Value&);

}
