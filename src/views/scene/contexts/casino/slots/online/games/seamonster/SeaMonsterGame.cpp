/*
 * Runs a pick game in which boxes open one after another while a counter shows the picks left.
 * begin settles in advance which pick finds the key, and reveal counts down to it with _toKey.
 * Until then each box unlocks in the background; the key pick then hands the numbers left in the
 * list to the other boxes, one by one.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Nine boxes on the bottom of the sea. If the server's list has a number for each box, one of the player's
/// picks finds the key that opens all boxes.
class SeaMonsterGame : public PickGame {
    using PickGame::PickGame;
    static constexpr int BOXES = 9;

    bool hasSurprise() const override { return false; }

    Script begin() override {
        picks().setGlow({.color = 0x6AFFE0, .blur = 3});
        const bool hasKey = args().size() == BOXES;
        setCount(hasKey ? bonusCount() : int(args().size()));
        // With nine numbers and a count of 3, _toKey is 1, 2 or 3, so the key comes within the
        // counted picks. The max keeps the draw valid for a count of 0. Without a key it starts at
        // 0, so the decrement in reveal goes to -1 and misses 0.
        _toKey = hasKey ? 1 + int(Qel::random().index(size_t(std::max(_count, 1)))) : 0;
        offer(put<Sprite>("group"), "box");
        co_return;
    }
    void setCount(int count) {
        _count = count;
        write("countText", std::to_string(std::max(count, 0)));
    }

    Script reveal(Ref<DisplayObject> box, int value) override {
        sound("box");
        setCount(_count - 1);
        if (--_toKey != 0) {
            // the player can open the next box at once
            shown.run(unlock(box, value));
            // After the last number, waits out the two half-second steps of unlock, which runs
            // unawaited.
            if (!hasArgs()) co_await seconds(1);
            co_return;
        }
        sound("key");
        const auto others = offered();
        Ref<DisplayObject> key = showKey(*box);
        auto glow = make<GlowFilter>(0xFFFF00, 0, 5);
        key->setFilter(glow);
        setCount(0);
        co_await tween(key, {{"x", 480}, {"y", 300}, {"scale", 2}}, {.seconds = 0.6, .ease = ease::out});
        co_await tween(glow, {{"alpha", 3}}, {.seconds = 0.5, .repeat = 3, .reverse = true});
        key->dispose();
        shown.run(unlock(box, value));
        for (const auto& other : others) {
            // The picked box has its own value already, so it must not take a second number from
            // the list.
            if (other == box || !hasArgs()) continue;
            co_await seconds(0.5);
            shown.run(unlock(other, int(nextArg())));
        }
        co_await seconds(2.5);
    }

    Script unlock(Ref<DisplayObject> box, int value) {
        box->setTouchable(false);
        sound("score");
        shown.tween(box.get(), {{"alpha", 0.15}}, {.seconds = 0.5});
        Ref<TextField> number = showNumber(value, *box);
        number->setScale(0);
        gain(value);
        co_await tween(number, {{"scale", 1.2}, {"y", number->y() - 40}}, {.seconds = 0.5, .ease = ease::out});
        co_await seconds(0.5);
    }

    Ref<DisplayObject> showKey(const DisplayObject& box) {
        Ref<DisplayObject> key = put("key");
        key->alignPivot();
        key->setPosition(middle(box));
        return key;
    }

    /// Shows what the other boxes might have held, with the key in one of them.
    Script showOthers() override {
        co_await seconds(1.5);
        const auto boxes = offered();
        // Without boxes there is nothing to draw from, and the pause below is skipped too.
        const size_t key = boxes.empty() ? 0 : Qel::random().index(boxes.size());
        for (size_t i = 0; i < boxes.size(); ++i) {
            boxes[i]->setAlpha(0.4f);
            if (i == key)
                showKey(*boxes[i])->setAlpha(0.8f);
            else
                showNumber(imagined(), *boxes[i])->setAlpha(0.7f);
        }
        co_await seconds(boxes.empty() ? 0 : 3);
    }

    int _count = 0, _toKey = 0;
};

template Ref<Object> makeTheme<SeaMonsterGame>(const Value&);

}
