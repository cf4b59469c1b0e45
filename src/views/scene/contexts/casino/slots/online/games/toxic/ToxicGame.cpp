/*
 * Runs a picking game in three stages, with one pick and one number for each. begin packs the
 * arguments into three numbers, and reveal throws the waiting bottle and the picked ingredient
 * into the cauldron, adds the number, brings out a new bottle and opens the next stage. _stage and
 * _bottle carry the state from one reveal to the next.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/display/MaskSprite.h"

namespace dunmire {

/// Three ingredients make a potion: a scorpion, a snake and a spider. The bottle shows how strong it is.
class ToxicGame : public PickGame {
    using PickGame::PickGame;
    static constexpr int STAGES = 3;

    bool hasSurprise() const override { return false; }

    Script begin() override {
        picks().setGlow({.color = 0x9AFF3A, .blur = 3});
        _stage = 0;
        _bottle = {};
        // each stage has one number; the last stage gets the sum of all further ones
        std::vector<double> list;
        while (hasArgs()) list.push_back(nextArg());
        // Missing numbers become 0, and surplus ones are folded into the third from the back: 5,
        // 8, 2, 4, 1 become 5, 8, 7.
        list.resize(std::max<size_t>(list.size(), STAGES));
        for (; list.size() > STAGES; list.pop_back()) list[STAGES - 1] += list.back();
        Value plan = args();
        for (double value : list) plan.push(value);

        boil(false);
        sound("bubble");
        shown.every(5, [this] {
            if (!Qel::random().chance(0.7)) return;
            // Index 0 stays silent, so only thunder1 and thunder2 are played.
            if (const size_t thunder = Qel::random().index(3)) sound(fmt::format("thunder{}", thunder));
        });
        nextStage();
        nextBottle();
        co_return;
    }

    void boil(bool isWild) {
        show({"drugBarrelGeneral"}, !isWild);
        show({"drugBarrelViolent"}, isWild);
    }
    void nextStage() {
        // Counts up first, so _stage runs from 1 to 3 and may not be raised again after the last
        // stage. reveal checks that.
        offer(put<Sprite>(fmt::format("toxicologyList{}", ++_stage)));
        constexpr const char* THINGS[STAGES] = {"scorpion", "snake", "spider"};
        write("hintText", fmt::format("Throw in a {}!  {} of {}", THINGS[_stage - 1], _stage, STAGES));
    }
    /// Puts the next bottle beside the cauldron, where it waits.
    void nextBottle() {
        // Each comparison adds 0 or 1: a score of 45 gives 1 + 1 + 1 + 0 = 3, and exactly 20 still
        // gives 1.
        const int strength = 1 + (score() > 20) + (score() > 40) + (score() > 60);
        _bottle = put(fmt::format("poison{}", strength));
        _bottle->alignPivot();
        _bottle->setPosition(REST);
    }

    /// Throws a thing in a high arc into the cauldron, where it disappears below the rim.
    Script throwIn(Ref<DisplayObject> thing, double delay) {
        constexpr float WIDEST = 1760, SUNK = 130;
        thing->setTouchable(false);
        shown.tween(thing.get(), {{"x", MOUTH.x}, {"rotation", 6.28}}, {.seconds = 1, .delay = delay});
        co_await tween(thing, {{"y", 90}}, {.seconds = 0.5, .ease = ease::out, .delay = delay});
        // The mask shows only what is above the rim, and spans x from -400 to 1360. It is put on
        // at the top of the arc, because a bottle at rest lies below the rim and would vanish at
        // once.
        auto above = make<Quad>(WIDEST, MOUTH.y, 0);
        above->setX((960 - WIDEST) / 2);
        Ref<MaskSprite> falling = make<MaskSprite>(thing);
        falling->setDisplayArea(above);
        root()->add(falling);
        keep(falling);
        falling->start();
        shown.after(0.3, [this] { sound("putIn"); });
        co_await tween(thing, {{"y", MOUTH.y + SUNK}, {"scale", 0.7}}, {.seconds = 0.5, .ease = ease::in});
        falling->dispose();
    }

    Script reveal(Ref<DisplayObject> ingredient, int value) override {
        // Emptying _bottle hands the old bottle over to the throw. The ingredient follows 0.8
        // seconds later.
        shown.run(throwIn(std::exchange(_bottle, {}), 0));
        const Point place = middle(*ingredient);
        ingredient->alignPivot();
        ingredient->setPosition(place);
        // Out of the field, the ingredient isn't dimmed along with the things that were not
        // chosen.
        root()->add(ingredient);
        keep(ingredient);
        shown.tween(field(), {{"alpha", 0.4}}, {.seconds = 0.5});
        co_await throwIn(ingredient, 0.8);

        boil(true);
        Ref<TextField> number = put<TextField>("scoreText");
        number->setText(fmt::format("+{}", value));
        number->alignPivot();
        number->setPosition(MOUTH);
        number->setScale(0.5);
        gain(value);
        co_await tween(number, {{"y", 150}, {"scale", 2}}, {.seconds = 1.2, .ease = ease::out});
        co_await tween(number, {{"alpha", 0}}, {.seconds = 0.6, .delay = 0.6});
        number->dispose();
        boil(false);
        sound(fmt::format("witch{}", _stage));

        // Must come after gain, because the score selects the bottle. It then starts small in the
        // cauldron instead of at its resting place.
        nextBottle();
        _bottle->setPosition(MOUTH);
        _bottle->setScale(0.4f);
        shown.tween(_bottle.get(), {{"x", REST.x}, {"scale", 1}}, {.seconds = 0.8});
        co_await tween(_bottle, {{"y", REST.y}}, {.seconds = 0.8, .ease = ease::inBack});
        field()->dispose();
        if (_stage < STAGES) nextStage();
    }
    Script showOthers() override { co_await seconds(1); }

    static constexpr Point REST{790, 330}, MOUTH{480, 240};
    int _stage = 0;
    Ref<DisplayObject> _bottle;
};

template Ref<Object> makeTheme<ToxicGame>(const Value&);

}
