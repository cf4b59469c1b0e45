/*
 * Runs a card-picking bonus in which winning cards can be turned in quick succession. begin() lays
 * out the cards, reveal() handles a card with a value, and surprise() plays the ending for a wolf.
 * They share _villagers: reveal() lowers it, and surprise() uses it to decide what the remaining
 * cards turn out to be.
 */
#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Ten cards: seven villagers and three werewolves. Each villager brings twice as much as the one before.
class WerewolfGame : public PickGame {
    using PickGame::PickGame;
    // WOLF is the wolf's frame in a card's clip and also the number of villager frames before it,
    // since villager() draws its frame with index(WOLF).
    static constexpr int VILLAGERS = 7, WEREWOLVES = 3, WOLF = 4;

    Script begin() override {
        picks().setAtOnce(true);
        picks().setGlow({.color = 0xFFD27A, .blur = 3});
        _villagers = VILLAGERS;
        offer(put<Sprite>("cards"), "ui_card");
        count(WEREWOLVES);
        co_return;
    }
    // Reads _villagers, so lower that field before calling this.
    void count(int werewolves) {
        write("villagerText", std::to_string(_villagers));
        write("werewolfText", std::to_string(werewolves));
    }

    // The card must be a Sprite with a child of this name; neither is checked.
    static DisplayObject& on(DisplayObject& card, const char* name) {
        return *static_cast<Sprite&>(card).child(name);
    }
    Script turn(Ref<DisplayObject> card, int face) {
        sound("bonus_card");
        card->setTouchable(false);
        // The card shrinks to zero width, swaps its face while nothing can be seen, and widens
        // again, 0.3 seconds in all.
        co_await tween(card, {{"scaleX", 0}}, {.seconds = 0.15});
        on(*card, "back").setVisible(false);
        static_cast<Clip&>(on(*card, "clip")).setCurrentFrame(face);
        co_await tween(card, {{"scaleX", 1}}, {.seconds = 0.15});
    }
    static int villager() { return int(Qel::random().index(WOLF)); }

    /// The player can turn the next card at once.
    Script reveal(Ref<DisplayObject> card, int value) override {
        // meet() runs by itself, so reveal() returns without waiting for the card. _villagers is
        // lowered before meet() writes it, because the turn comes first.
        shown.run(meet(card, value));
        if (--_villagers > 0) co_return;
        co_await seconds(1);
        flash("quad_green");
        co_await seconds(1);
        for (const auto& wolf : offered()) shown.run(turn(wolf, WOLF)); // no villager is left for the wolves
    }

    Script meet(Ref<DisplayObject> card, int value) {
        co_await turn(card, villager());
        sound("bonus_card_score");
        static_cast<TextField&>(on(*card, "scoreText")).setText(std::to_string(value));
        gain(value);
        count(WEREWOLVES);
    }

    void flash(const char* cover) {
        Ref<DisplayObject> color = put(cover);
        // The callback holds the cover until the fade is over and then disposes it.
        shown.tween(color.get(), {{"alpha", 0}}, {.seconds = 1, .onComplete = [color] { color->dispose(); }});
    }
    static void tint(DisplayObject& thing, Color color) {
        auto filter = make<ColorMatrixFilter>();
        filter->tint(color, 0.8f);
        thing.setFilter(filter);
    }

    Script surprise(Ref<DisplayObject> wolf) override {
        co_await turn(wolf, WOLF);
        count(WEREWOLVES - 1);
        sound("bonus_card_red");
        flash("quad_red");
        co_await seconds(1.5);

        auto others = ArrayUtil::shuffle(offered(), Qel::random());
        // Cards left over after the missing villagers must be wolves: seven cards with five
        // villagers missing give 7 - 5 = 2. The min() keeps the unsigned subtraction from
        // wrapping.
        const size_t wolves = others.size() - std::min(others.size(), size_t(_villagers));
        for (size_t i = 0; i < others.size(); ++i) {
            shown.run(turn(others[i], i < wolves ? WOLF : villager()));
            tint(on(*others[i], "clip"), 0x999999);
        }
        // After shuffling, the first cards became the wolves; dropping them leaves the villagers
        // for the claws.
        others.erase(others.begin(), others.begin() + ptrdiff_t(wolves));
        co_await seconds(1);
        sound("bonus_claw");
        for (const char* claws : {"scratches1", "scratches2"}) {
            for (const auto& victim : others) on(*victim, claws).setVisible(true);
            co_await seconds(0.5);
        }
        for (const auto& victim : others) tint(on(*victim, "clip"), 0xFF3030);
        co_await seconds(2);
    }
    Script showOthers() override { co_await seconds(2); }

    int _villagers = VILLAGERS; ///< villagers that are still to be found
};

template Ref<Object> makeTheme<WerewolfGame>(const Value&);

}
