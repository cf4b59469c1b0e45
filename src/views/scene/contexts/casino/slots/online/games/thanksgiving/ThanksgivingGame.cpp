/*
 * Supplies the pictures and scoring for a picking game. begin offers the fruits, reveal lifts a
 * number out of a picked one and adds it to the score, and surprise plays the worm and then shows
 * what the remaining fruits might have held. Those last numbers are for show and don't touch the
 * score.
 */
#include "Qel.h"
#include "base/Random.h"
#include "net/SlotConnection.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Nine fruits on a table. Each brings a number, until one has a worm.
class ThanksgivingGame : public PickGame {
    using PickGame::PickGame;

    static std::string kind(const DisplayObject& fruit) {
        constexpr const char* KINDS[] = {"grape_w", "apple",   "orange", "cherry", "cherry",
                                         "apple",   "grape_w", "grape",  "orange"};
        // The last digit of the name selects the kind, from 1 to 9: a name ending in 4 gives index
        // 3, a cherry.
        return KINDS[fruit.name().back() - '1'];
    }

    Script begin() override {
        picks().setGlow({.color = 0xFFFC00, .blur = 3});
        offer(put<Sprite>("view"), "item");
        co_return;
    }

    Script reveal(Ref<DisplayObject> fruit, int value) override {
        sound("moving");
        Ref<TextField> number = showNumber(value, *fruit);
        number->setAlpha(0.1f);
        shown.tween(fruit.get(), {{"alpha", 0}}, {.seconds = 0.25});
        co_await tween(number, {{"y", number->y() - 50}, {"alpha", 1}}, {.seconds = 0.5, .ease = ease::in});
        fruit->dispose();
        shown.tween(number.get(), {{"alpha", 0}}, {.seconds = 0.5});
        // Larger wins count for longer: 1 takes 0.1 seconds and 100 takes 1.1. The max keeps the
        // logarithm defined for 0.
        co_await countTo(score() + value, 0.1 + 0.5 * std::log10(std::max(value, 1)));
        number->dispose();
    }

    /// The fruit with the worm moves forward, and the others are turned over.
    Script surprise(Ref<DisplayObject> fruit) override {
        co_await seconds(0.7);
        Ref<DisplayObject> shade = put("shade", field());
        shade->setAlpha(0);
        shown.tween(shade.get(), {{"alpha", 0.6}}, {.seconds = 0.5});
        // Added after the shade, so that the fruit is drawn above it.
        field()->add(fruit);
        co_await tween(fruit, {{"x", 10}, {"y", 330}, {"scale", 0.9}}, {.seconds = 0.8, .ease = ease::inOut});
        Ref<Clip> worm = put<Clip>(kind(*fruit) + "_mc");
        worm->setPosition(fruit->x() - 10, fruit->y() - 10);
        fruit->setVisible(false);
        sound(kind(*fruit));
        co_await run(worm);
        co_await tween(shade, {{"alpha", 0}}, {.seconds = 0.4});

        for (const auto& other : offered()) {
            if (Qel::random().chance(0.5)) {
                other->setAlpha(0.5);
                // The last entry of the list serves as the number, or 0 if the list is empty.
                const auto list = Qel::conn().spinService().getBonusArgs(bonusCount());
                Ref<TextField> number = showNumber(list.empty() ? 0 : list.back(), *other);
                number->setScale(0.5f);
                number->setAlpha(0.8f);
            } else {
                Ref<DisplayObject> end = put(kind(*other) + "_end", field());
                end->setPosition(other->x(), other->y());
                end->setAlpha(0.6f);
                other->setVisible(false);
            }
        }
        co_await seconds(2.5);
    }
};

template Ref<Object> makeTheme<ThanksgivingGame>(const Value&);

}
