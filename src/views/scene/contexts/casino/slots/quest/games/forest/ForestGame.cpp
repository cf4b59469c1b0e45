/*
 * Lets the player throw several mushrooms into a pot and pays a single prize at the end. prepare()
 * puts the shared scene back and starts the fog; play() then repeats pick and drop() until the
 * count is used up, while cook() changes the soup and moves the view closer. The score is set
 * after the last throw, before serve() raises the number from the pot. Mushrooms that are left
 * over show a share of the other prizes.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/quest/games/PrizeGame.h"
#include "views/scene/display/actions/BaseAction.h"

namespace dunmire {

/// The player throws mushrooms into a soup: one fewer than the symbols that have won the game. With the last
/// mushroom the soup is done.
class ForestGame : public PrizeGame {
    using PrizeGame::PrizeGame;
    static constexpr int MUSHROOMS = 7;

    Script play() override {
        prepare();
        picks().setAtOnce(true);
        picks().onHover = [](DisplayObject& mushroom, bool isOver) { shine(mushroom, isOver ? 15 : 3); };
        // A bonus count of 5 gives 4 throws, 1 still gives 1, and 10 gives 7. The lower limit also
        // keeps the later division by count away from zero.
        const int count = std::clamp(bonusCount() - 1, 1, MUSHROOMS);
        for (int left = count; left > 0;) {
            const Ref<DisplayObject> mushroom = co_await picks().among(offered());
            co_await drop(mushroom);
            --left;
            // The soup changes once no more than half the bonus count is left to throw. With a
            // bonus count of 5 there are 4 throws, and this happens at 2 left and again at 1.
            if (left > 0 && double(bonusCount()) / 2 >= left) cook("nabe_3", 1.3);
        }
        cook("nabe_2", 1.6);
        setScore(prize());
        co_await serve();
        const auto values = otherPrizes(MUSHROOMS - count);
        auto value = values.begin();
        for (const auto& mushroom : offered()) {
            mushroom->setAlpha(0.5);
            // A prize stands for all throws together, so one mushroom shows its share without the
            // fraction: 205 over 4 throws shows 51.
            showNumber(std::trunc(*value++ / count), *mushroom);
        }
        co_await seconds(2);
    }

    static void shine(DisplayObject& mushroom, float strength) {
        mushroom.setFilter(make<GlowFilter>(0xCCFF33, strength, 1.f));
    }

    void prepare() {
        auto* pot = find<Sprite>("nabeSprite");
        // cook() fades soup layers out, so they must be visible again for a new round. The scale
        // of the scenery is set back below for the same reason.
        for (const auto& part : pot->children()) part->setAlpha(1);
        offer(put<Sprite>("mushroomSprite"), "mushroom_");
        root()->setIndex(field(), size_t(root()->indexOf(pot)));
        for (const auto& mushroom : offered()) shine(*mushroom, 3);
        // falling mushrooms must lie behind the pot's front
        _falling = make<Sprite>();
        _falling->setTouchable(false);
        root()->add(_falling);
        keep(_falling);
        if (DisplayObject* front = find("nabeFront"))
            root()->setIndex(_falling.get(), size_t(root()->indexOf(front)));

        auto* forest = find<Sprite>("scenery");
        forest->setScale(1);
        for (const auto& part : forest->children()) {
            if (auto* action = dynamic_cast<BaseAction*>(part.get())) action->start();
        }
        // Stops at the first number without a layer, so the layers must be numbered from 1 without
        // a gap.
        for (int i = 1; find(fmt::format("fog_{}", i)); ++i) shown.run(drift(i));
    }

    /// Lets a layer of fog drift through the forest again and again. Layer 2 starts at once, so that the forest
    /// always has fog.
    Script drift(int layer) {
        const Ref<DisplayObject> fog(find(fmt::format("fog_{}", layer)));
        fog->setX(layer == 2 ? 0 : -600);
        if (layer != 2) co_await seconds(10 * Qel::random().next());
        for (;;) {
            // A crossing takes 30 to 60 seconds, drawn anew each time, so the layers don't move in
            // step.
            co_await tween(fog, {{"x", 960}}, {.seconds = 30 + 30 * Qel::random().next()});
            fog->setX(-600);
        }
    }

    Script drop(Ref<DisplayObject> mushroom) {
        const std::string number = mushroom->name().substr(std::string("mushroom_").size());
        if (DisplayObject* light = field()->child("light_" + number)) light->dispose();
        _falling->add(mushroom);
        sound("collection");
        co_await tween(mushroom,
                       {{"y", mushroom->y() - 20},
                        {"scaleX", mushroom->scaleX() * 1.1},
                        {"scaleY", mushroom->scaleY() * 1.1}},
                       {.seconds = 0.1});
        // The width is read after the mushroom has swollen, so that its final size is centred on
        // 480. The sideways move lasts 0.1 seconds longer than the rise and ends early in the
        // fall.
        shown.tween(mushroom.get(), {{"x", 480 - mushroom->width() / 2}}, {.seconds = 0.6, .ease = ease::in});
        co_await tween(mushroom, {{"y", mushroom->y() - 100}}, {.seconds = 0.5, .ease = ease::in});
        // the mushroom disappears before it would come out below the pot
        shown.tween(mushroom.get(), {{"alpha", 0}}, {.seconds = 0.1, .delay = 0.15});
        co_await tween(mushroom, {{"y", 650}}, {.seconds = 0.5, .ease = ease::out});
    }

    void cook(const char* soup, double zoom) {
        fade(std::string("nabeSprite/") + soup, 0);
        shown.tween(&part("scenery"), {{"scale", zoom}}, {.seconds = 0.5, .delay = 0.3});
        sound("cook");
    }

    Script serve() {
        // The number goes into the layer of the falling mushrooms, so it rises from behind the
        // pot's front.
        const Ref<TextField> number = put<TextField>("soupText", _falling.get());
        number->setText(std::to_string(prize()));
        number->setY(640);
        shown.tween(number.get(), {{"y", 230}}, {.seconds = 0.5, .ease = ease::in, .delay = 0.8});
        co_await seconds(0.5);
        sound("score");
        co_await seconds(0.5);
    }

    Ref<Sprite> _falling;
};

template Ref<Object> makeTheme<ForestGame>(const Value&);

}
