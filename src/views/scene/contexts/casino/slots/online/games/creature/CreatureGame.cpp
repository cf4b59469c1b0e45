/*
 * Plays a pick game with cocoons, each covered by an invisible zone that takes the touch. begin()
 * drops the large monster in, hangs the cocoons and starts movements that loop in the background.
 * reveal() bursts a cocoon and chases a creature out while its number flies to the score;
 * surprise() lets out flies instead. Zone and cocoon belong together through the number in their
 * names, as in "zoon_3" and "cocoon_3". A burst cocoon is removed, so a lookup by name can come
 * back empty.
 */
#include "Qel.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Shapes.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/contexts/casino/slots/online/games/creature/Cocoons.h"

#include <numbers>

namespace dunmire {

/// The player bursts cocoons. A creature runs away from each, until one is full of flies.
class CreatureGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    Script begin() override {
        // The zone itself can't be seen, so the glow goes on the cocoon behind it, and an empty
        // Ref takes it off again. Nothing happens if the cocoon has already burst.
        picks().onHover = [this](DisplayObject& zone, bool isOver) {
            if (auto* cocoon = cocoonIn(zone))
                cocoon->setFilter(isOver ? make<GlowFilter>(0x991199, 2, 0.5f) : Ref<GlowFilter>());
        };
        Ref<Sprite> monster(root()->child<Sprite>("big_moster"));
        for (const char* part : {"moster", "saliva"}) {
            if (auto* clip = monster->child<Clip>(part)) Qel::scheduler().add(clip);
        }
        monster->setPosition(450, -800);
        monster->setRotation(0);
        // Has to come before wriggle(), which looks for cocoons in the field as soon as it runs.
        hang();
        shown.run(wriggle());
        // The sound comes 0.3 seconds after the monster begins to fall, as the fall is delayed by
        // 1.5.
        shown.after(1.8, [this] { sound("open"); });
        co_await tween(monster, {{"y", 60}}, {.seconds = 1, .ease = ease::outBounce, .delay = 1.5});
        // The shaking takes 0.2 + 0.5 + 1 + 1.5 = 3.2 seconds and the move beside it 3.5. So it is
        // over before rock() starts to change the same rotation.
        shown.run(shake(monster));
        co_await tween(monster, {{"x", 800}}, {.seconds = 3, .ease = ease::inOutBack, .delay = 0.5});
        shown.run(rock(monster));
        shown.run(bob(monster));
    }

    Script shake(Ref<Sprite> monster) {
        co_await tween(monster, {{"rotation", -0.15}}, {.seconds = 0.5, .ease = ease::out, .delay = 0.2});
        co_await tween(monster, {{"rotation", 0.15}}, {.seconds = 1, .ease = ease::out});
        co_await tween(monster, {{"rotation", 0}}, {.seconds = 1.5, .ease = ease::outBack});
    }
    Script rock(Ref<Sprite> monster) {
        co_await tween(monster, {{"rotation", 0.05}}, {.seconds = 2, .ease = ease::out});
        for (double to = -0.05;; to = -to)
            co_await tween(monster, {{"rotation", to}}, {.seconds = 3, .ease = ease::out});
    }
    Script bob(Ref<Sprite> monster) {
        // The monster arrives with y at 60, which is not above 60, so it goes to 70 first, then to
        // -10, and on between the two.
        for (;;) co_await tween(monster, {{"y", monster->y() > 60 ? -10.0 : 70.0}}, {.seconds = 4});
    }

    /// Hangs up the cocoons, and above all of them the zones that can be touched.
    void hang() {
        Ref<Sprite> field = put<Sprite>("cocoon");
        root()->setIndex(field.get(), 2);
        const auto cocoons = hangCocoons(Qel::random());
        for (size_t i = 0; i < cocoons.size(); ++i) {
            Ref<DisplayObject> cocoon = put("cocoon_unopend", field.get());
            cocoon->setName(fmt::format("cocoon_{}", i + 1));
            // The row brings a scale of its own, so the random one is multiplied by it.
            cocoon->setScale(cocoon->scale() * cocoons[i].scale);
            cocoon->setRotation(cocoons[i].rotation);
            cocoon->setPosition(cocoons[i].position);
        }
        // A loop of its own, because later children lie in front. In a single loop, a cocoon hung
        // later could cover the zone of an earlier one.
        for (size_t i = 0; i < cocoons.size(); ++i) {
            const Rect& place = cocoons[i].zone;
            auto& zone = field->add<Quad>(place.width, place.height, 0x0000FF);
            zone.setName(fmt::format("zoon_{}", i + 1));
            zone.setPosition(place.x, place.y);
            zone.setAlpha(0);
            zone.setUseHandCursor(true);
        }
        offer(field, "zoon_");
    }
    Clip* cocoonIn(const DisplayObject& zone) const {
        // Cuts off the five characters of "zoon_", so "zoon_7" leads to "cocoon_7". The result is
        // null once that cocoon has burst.
        return field()->child<Clip>("cocoon_" + zone.name().substr(5));
    }

    Script wriggle() {
        for (;;) {
            // Draws from 1 to 11. If no cocoon has the number, because it has burst or the draw
            // was 11, this round is just a pause.
            const size_t number = 1 + Qel::random().index(11);
            if (Clip* cocoon = field()->child<Clip>(fmt::format("cocoon_{}", number)))
                shown.run(wriggleOnce(Ref(cocoon)));
            co_await seconds(0.3 + 0.7 * Qel::random().next());
        }
    }
    Script wriggleOnce(Ref<Clip> cocoon) {
        co_await run(cocoon);
        cocoon->setCurrentFrame(0);
    }

    /// Replaces a whole cocoon by a burst one.
    Ref<Clip> burst(const DisplayObject& zone) {
        // The cocoon must still be hanging here. Its place, scale and angle are copied to the open
        // one before it is disposed.
        Clip* whole = cocoonIn(zone);
        Ref<Clip> open = put<Clip>("cocoon_open", field());
        open->setPosition(whole->x(), whole->y());
        open->setScale(whole->scale());
        open->setRotation(whole->rotation());
        whole->dispose();
        sound("touch");
        return open;
    }
    // Puts a new object in the middle of the zone, with size as a factor on the row's own scale.
    // The zone must not be disposed yet, since its bounds are read here.
    Ref<DisplayObject> putInto(const DisplayObject& zone, const char* row, float size) {
        Ref<DisplayObject> thing = put(row, field());
        const Rect place = zone.bounds(field());
        // With the pivot aligned first, the position below can be given as the middle of the zone.
        thing->alignPivot();
        thing->setScale(thing->scale() * size);
        thing->setPosition(place.x + place.width / 2, place.y + place.height / 2);
        return thing;
    }

    Script reveal(Ref<DisplayObject> zone, int value) override {
        // Made before burst() adds the open cocoon, so the creature starts out behind it. Adding
        // it to the field again below brings it to the front.
        Ref<Clip> monster(static_cast<Clip*>(putInto(*zone, "moster", 0.2f).get()));
        // Takes out the factor 0.2 from putInto() and leaves 0.7 of the row's own scale: a row
        // with scale 1 gives 0.2 now and 0.7 in the end. It is read before scaleX turns negative.
        const double size = monster->scale() / 0.2 * 0.7;
        monster->setScaleX(-monster->scaleX());
        Ref<Clip> cocoon = burst(*zone);
        zone->dispose();
        co_await run(cocoon);
        cocoon->dispose();

        shown.run(fly(showNumber(value, *monster), value));
        field()->add(monster);
        Qel::scheduler().add(monster.get());
        sound("moster");
        // A creature from below 400 leaps up to 200 first, while the others keep their height.
        // This takes 0.7 seconds, and the fall to 800 is delayed by as much, so the two tweens
        // don't compete for y.
        const double y = monster->y() > 400 ? 200 : monster->y();
        shown.tween(monster.get(), {{"scaleX", -size}, {"scaleY", size}}, {.seconds = 0.5});
        shown.tween(monster.get(), {{"x", 600}}, {.seconds = 1, .ease = ease::out});
        shown.tween(monster.get(), {{"y", y}}, {.seconds = 0.7, .ease = ease::out});
        co_await tween(monster, {{"y", 800}}, {.seconds = 1.5, .ease = ease::in, .delay = 0.7});
        monster->dispose();
    }

    /// The number flies to the score.
    Script fly(Ref<TextField> number, int value) {
        root()->add(number);
        // 8 pi are four full turns.
        shown.tween(0, 8 * std::numbers::pi, [number](double angle) { number->setRotation(float(angle)); },
                    {.seconds = 0.4, .ease = ease::out});
        shown.tween(number.get(), {{"x", 780}}, {.seconds = 1, .ease = ease::in, .delay = 0.5});
        shown.tween(number.get(), {{"y", 580}}, {.seconds = 1, .ease = ease::inBack, .delay = 0.5});
        shown.tween(number.get(), {{"scale", 0.5}}, {.seconds = 0.3, .ease = ease::out, .delay = 1.2});
        // The tweens for place, size and alpha all end after 1.5 seconds: 0.5 + 1, 1.2 + 0.3 and
        // 1.3 + 0.2. So awaiting this one is enough before the number is removed. The score rises
        // only then, still within the 2.2 seconds that the creature takes in reveal().
        co_await tween(number, {{"alpha", 0.5}}, {.seconds = 0.2, .delay = 1.3});
        setScore(score() + value);
        number->dispose();
    }

    Script surprise(Ref<DisplayObject> zone) override {
        Ref<DisplayObject> source = putInto(*zone, "fly", 0.2f);
        Ref<Clip> cocoon = burst(*zone);
        zone->dispose();
        // The cast cuts fractions off, so the clip stays on frame 0 until the tween reaches 1,
        // then switches to frame 1.
        co_await tween(0, 1, [cocoon](double frame) { cocoon->setCurrentFrame(int(frame)); }, {.seconds = 0.3});
        // Hidden but not disposed, because its bounds are still needed as the nest.
        source->setVisible(false);
        sound("fly");
        shown.run(buzz());
        const Rect nest = source->bounds(root());
        // Sixty flies, 0.05 seconds apart, take about 3 seconds. buzz() waits for 2.8, so its
        // sounds set in as the last flies come out.
        for (int i = 0; i < 60; ++i) {
            letOut(nest);
            co_await seconds(0.05);
        }
    }

    void letOut(const Rect& nest) {
        auto random = [] { return float(Qel::random().next()); };
        Ref<Sprite> fly = put<Sprite>("fly");
        // Right in front of the large monster, and so behind the flies that came out before.
        root()->setIndex(fly.get(), size_t(root()->indexOf(root()->child("big_moster")) + 1));
        fly->setPosition(nest.x + nest.width * random(), nest.y + nest.height * random());
        fly->setScale(0.1f);
        for (const char* side : {"left", "right"}) {
            DisplayObject* wing = fly->child(std::string("fly_wing_") + side);
            if (!wing) continue;
            wing->setRotation(*side == 'l' ? -0.3f : 0.3f);
            shown.tween(wing, {{"rotation", -wing->rotation()}},
                        {.seconds = 0.05, .repeat = 0, .reverse = true});
        }
        shown.tween(fly.get(), {{"x", 960 * random() - 200}, {"y", 740 * random() - 200}, {"scale", 0.7}},
                    {.seconds = 1});
    }

    Script buzz() {
        co_await seconds(2.8);
        for (;; _isOtherBuzz = !_isOtherBuzz) {
            sound(_isOtherBuzz ? "refly2" : "refly1");
            co_await seconds(1.8);
        }
    }

    void close(const Value& args) override {
        // buzz() only starts the sounds, so one of them may still be playing when the game closes.
        for (const char* buzz : {"refly1", "refly2"}) stopSound(buzz);
        PickGame::close(args);
    }

    // Which of the two buzzing sounds comes next.
    bool _isOtherBuzz = false;
};

template Ref<Object> makeTheme<CreatureGame>(const Value&);

}
