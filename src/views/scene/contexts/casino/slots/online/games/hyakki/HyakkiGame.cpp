/*
 * Lets the player pick turtles from a list whose places are refilled after a number. reveal()
 * swaps the turtle for a clip, adds the number to the score and sends a new turtle to the empty
 * place; surprise() swaps it for a kappa that walks off and puts nothing in its place. Both go
 * through change(), which disposes of the turtle.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Four turtles. Each that is picked shows a number and is replaced by a new one, until a kappa appears.
class HyakkiGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    Script begin() override {
        Ref<Sprite> turtles = put<Sprite>("turtleList");
        root()->setIndex(turtles.get(), 2);
        offer(turtles, "turtle");
        if (auto* light = root()->child<Clip>("bonusLight")) Qel::scheduler().add(light);
        shown.every(10, [this] { cry(); });
        co_return;
    }

    void cry() {
        // Three times in ten there is silence at once, and the empty fifth entry adds more, so a
        // cry is heard about 56 times in a hundred.
        if (Qel::random().next() <= 0.3) return;
        const char* const CRIES[] = {"crow1", "crow2", "owl1", "owl2", nullptr};
        if (const char* cry = CRIES[Qel::random().index(5)]) sound(cry);
    }

    /// Puts a clip in a turtle's place.
    Ref<Clip> change(Ref<DisplayObject> turtle, const char* row) {
        sound("chick");
        Ref<Clip> clip = put<Clip>(row, field());
        clip->setPosition(turtle->x(), turtle->y());
        turtle->dispose();
        return clip;
    }

    Script reveal(Ref<DisplayObject> turtle, int value) override {
        // Read before change() disposes of the turtle, because the new one takes over the name.
        const std::string name = turtle->name();
        Ref<Clip> clip = change(turtle, "turtle");
        co_await run(clip);
        Ref<TextField> number = showNumber(value, *clip);
        setScore(score() + value);
        sound("score");
        shown.tween(clip.get(), {{"alpha", 0.3}}, {.seconds = 1.5});
        co_await tween(number, {{"alpha", 0.3}, {"y", number->y() - 150}}, {.seconds = 1.5});
        const Point place{clip->x(), clip->y()};
        clip->dispose();
        number->dispose();

        Ref<DisplayObject> next = put("turtleButton", field());
        next->setName(name);
        // The new turtle cannot be picked while it is still on its way.
        next->setTouchable(false);
        // The speed is the same for any distance, 300 units a second, so a way of 600 takes two
        // seconds.
        const double way = std::hypot(place.x - next->x(), place.y - next->y());
        co_await tween(next, {{"x", place.x}, {"y", place.y}}, {.seconds = way / 300});
        next->setTouchable(true);
    }

    Script surprise(Ref<DisplayObject> turtle) override {
        Ref<Clip> kappa = change(turtle, "kappa");
        kappa->setPosition(kappa->x() - 44, kappa->y() - 129);
        sound("appear");
        co_await run(kappa);
        // The walk runs beside the two moves below, which set the time that this script takes.
        shown.run(walk(kappa));
        co_await tween(kappa, {{"x", 600}, {"y", 150}}, {.seconds = 2});
        co_await tween(kappa, {{"x", 1100}, {"y", 200}, {"scale", 0}, {"alpha", 0}}, {.seconds = 3});
    }
    // Repeats the clip from frame 14 and has no end of its own. Waiting for the next frame makes
    // each round pause even if the clip finishes at once.
    Script walk(Ref<Clip> kappa) {
        for (;;) {
            kappa->setCurrentFrame(14);
            co_await run(kappa);
            co_await nextFrame();
        }
    }
};

template Ref<Object> makeTheme<HyakkiGame>(const Value&);

}
