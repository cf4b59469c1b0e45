/*
 * Plays a bonus in rounds, where each picked bone reveals a number that is added to the score, and
 * a zero marks the end. A good pick runs the throw animation, shows what the other bones might
 * have held, and then offers new bones; the final pick runs the same animation but leaves its
 * picture standing. The current score decides whether a number appears as a factor, so pictures
 * must be made before or after the score changes, depending on which score they refer to.
 */
#include "Qel.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "simulation/BonusDraw.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Five bones are thrown for every number, and once more at the end; the player picks one of them. If a number
/// doubles or quadruples the score, it is shown as a factor.
class VoodooGame : public PickGame {
    using PickGame::PickGame;

    Script begin() override {
        _round = 0;
        throwBones();
        co_return;
    }
    void throwBones() { offer(put<Sprite>("boneGroup"), "bone"); }

    // Tells by what factor adding the value would multiply the score, or 0 if it is to be shown as
    // a plain number. At a score of 100, adding 100 gives 2 and adding 300 gives 4. The quotient
    // is cut to a whole number, so 350 also gives 4, while 250 gives 0.
    int factor(double value) const {
        if (score() <= 0 || value <= 0) return 0;
        return value == score() ? 2 : int(value / score()) == 3 ? 4 : 0;
    }
    Ref<DisplayObject> picture(double value, Sprite& into) {
        Ref<DisplayObject> picture;
        if (value == 0) {
            picture = put("gameOver", &into);
        } else if (const int times = factor(value)) {
            picture = put(fmt::format("score{}x", times), &into);
        } else {
            Ref<TextField> number = put<TextField>("scoreText", &into);
            number->setText(fmt::format("{:.0f}", value));
            picture = number;
        }
        picture->alignPivot();
        return picture;
    }

    Script reveal(Ref<DisplayObject> bone, int value) override {
        co_await cast(bone, value);
        throwBones();
    }
    Script surprise(Ref<DisplayObject> bone) override {
        co_await cast(bone, 0, true);
        co_await seconds(1);
    }

    Script cast(Ref<DisplayObject> bone, int value, bool isLast = false) {
        Ref<Sprite> result = put<Sprite>("resultContainer");
        result->setPosition(middle(*bone));
        shown.tween(result.get(), {{"x", 480}, {"y", 270}}, {.seconds = 0.6, .ease = ease::out});
        bone->setVisible(false);
        Ref<Clip> smoke(result->child<Clip>("smoke"));
        auto tint = make<ColorMatrixFilter>();
        tint->tint(value == 0 ? 0x000000 : factor(value) ? 0xFF4030 : 0xB98CFF, 0.7f);
        smoke->setFilter(tint);
        sound(value == 0 ? "gloom" : "bone");
        // Made before setScore below, because the factor compares the value with the score the
        // player had before this pick.
        Ref<DisplayObject> shownValue = picture(value, *result);
        shownValue->setScale(0.1f);
        shown.tween(shownValue.get(), {{"scale", 1.3}}, {.seconds = 0.6, .ease = ease::out});
        co_await run(smoke);
        smoke->setVisible(false);
        co_await seconds(0.5);
        if (value != 0) {
            const Point score = middle(part("scoreText"));
            shown.tween(result.get(), {{"x", score.x}}, {.seconds = 0.5});
            co_await tween(result, {{"y", score.y}, {"scale", 0.5}}, {.seconds = 0.5, .ease = ease::in});
        }
        // From here on score() includes this pick, and showRest draws the other bones against the
        // new score.
        setScore(score() + value);
        if (value != 0) result->dispose();
        co_await showRest(value == 0);
        if (!isLast) result->dispose();
        // Raised after showRest, which still needs the number of the present round.
        ++_round;
    }

    /// Shows what the other bones would have brought. The later the round, the more of them would have ended
    /// the game.
    Script showRest(bool isOver) {
        const auto bones = offered();
        // A final pick has already used up one of the ending bones. In round 3 a good pick leaves
        // 3 ending bones among the others, and a final pick leaves 2. In round 0 a final pick
        // gives -1, which means none.
        const int ends = std::min(_round, 4) - isOver;
        BonusDraw draw{.payout = _payouts,
                       .count = bonusCount(),
                       .rows = Qel::helperSetting().rows(),
                       .random = Qel::random()};
        std::vector<double> values;
        for (int i = 0; i < int(bones.size()); ++i)
            values.push_back(i < ends ? 0 : draw.getVoodooOneRound(score(), _round));
        // The zeros were put in first, so without shuffling they would lie on the first bones each
        // time.
        values = ArrayUtil::shuffle(std::move(values), Qel::random());
        for (size_t i = 0; i < bones.size(); ++i) {
            bones[i]->setAlpha(0.25f);
            Ref<DisplayObject> other = picture(values[i], *field());
            other->setPosition(bones[i]->x() + bones[i]->width() / 2, bones[i]->y() + bones[i]->height() / 2);
            other->setScale(0.85f);
            other->setAlpha(0.8f);
        }
        co_await seconds(1);
        co_await tween(Ref(field()), {{"alpha", 0}}, {.seconds = 0.5});
        // The old field goes away with its bones and pictures; throwBones puts up a new one if the
        // game goes on.
        field()->dispose();
        co_await seconds(0.4);
    }

    int _round = 0;
};

template Ref<Object> makeTheme<VoodooGame>(const Value&);

}
