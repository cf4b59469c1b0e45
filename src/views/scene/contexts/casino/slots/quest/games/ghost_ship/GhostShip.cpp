/*
 * Runs a picking game with five glowing things on a ship's deck. After the pick the glows die
 * away, the picked thing fades, and haunt() sends up a swarm of heads; play() waits for the swarm
 * before it sets the score and shows the result. The four things not picked then show the other
 * prizes.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/quest/games/PrizeGame.h"

#include <numbers>

namespace dunmire {

/// Five things lie on deck. Ghosts rise from the picked thing and leave its number behind.
class GhostShip : public PrizeGame {
    static constexpr int ITEM_COUNT = 5;

public:
    GhostShip(const std::string& name, const Value& payouts, int index) : PrizeGame(name, payouts, index) {
        _transitions = kit::Transition::fadeIn(2);
    }

private:
    Script play() override {
        std::vector<Ref<DisplayObject>> items;
        for (int i = 1; i <= ITEM_COUNT; ++i) {
            items.emplace_back(&part(fmt::format("item{}", i)));
            // The picked thing ends a round with an alpha of 0, so each one is made visible again.
            items.back()->setAlpha(1);
            pulse(items.back(), 0xFFFC00, 0, 20, 1.5);
        }
        const Ref<DisplayObject> picked = co_await picks().among(items);
        sound("click");
        for (const auto& item : items) {
            // Shrinks the blur first, so that the glow fades instead of breaking off, and then
            // takes the filter away. The callback holds its own reference to the item.
            shown.tween(static_cast<Object*>(item->filter()), {{"blur", 0}},
                        {.seconds = 0.5, .onComplete = [item] { item->setFilter({}); }});
        }
        shown.tween(picked.get(), {{"alpha", 0}}, {.seconds = 1});
        co_await haunt(picked);

        setScore(prize());
        const Ref<Sprite> sign = put<Sprite>("scoreResult");
        if (auto* text = sign->child<TextField>("scoreText")) text->setText(std::to_string(prize()));
        putMoving("result");
        sound("ghost_around");
        co_await seconds(1.5);
        const auto values = otherPrizes(ITEM_COUNT - 1);
        auto value = values.begin();
        for (const auto& item : items) {
            if (item == picked) continue;
            showNumber(*value++, *item)->setAlpha(0.7f);
        }
        co_await seconds(4);
    }

    /// A swarm of heads, the outer ones leaning outwards.
    Script haunt(Ref<DisplayObject> item) {
        std::vector<Ref<DisplayObject>> heads;
        double length = 0;
        const Point from = middle(*item);
        // An offset sets both place and lean: -30 puts a head 60 to the left, turned by -30
        // degrees. One random number sets height and size together, so 0.5 means 50 higher at 0.7
        // of the scale, and higher heads are larger.
        for (double offset : {-35, -30, -30, -25, -20, -10, 0, 10, 20, 25, 30, 30, 35}) {
            const double random = Qel::random().next();
            const Ref<DisplayObject> head = putMoving("ghostend");
            head->alignPivot();
            head->setPosition(float(from.x + offset * 2), float(from.y - 100 * random));
            head->setScale(head->scale() * float(0.4 + 0.6 * random));
            head->setRotation(float(offset / 180 * std::numbers::pi));
            // All heads are the same kind of clip, so the length of the last one serves for the
            // whole swarm. It stays 0 if they aren't clips.
            if (const auto* clip = dynamic_cast<Clip*>(head.get())) length = clip->seconds();
            heads.push_back(head);
        }
        sound("ghost_fly");
        co_await seconds(length);
        for (const auto& head : heads) head->dispose();
    }
};

template Ref<Object> makeTheme<GhostShip>(const Value&);

}
