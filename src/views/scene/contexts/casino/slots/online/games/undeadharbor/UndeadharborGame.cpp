/*
 * Plays a picking bonus whose outcome is fixed before the first pick: the arguments add up to a
 * value, the value selects the prize, and a plan lists which sign each successive pick uncovers.
 * The player's choice decides only where a sign appears. Picks are accepted while earlier signs
 * are still being animated, so the animations queue up by turn through a shared counter.
 * Afterwards the remaining barrels are uncovered dimly, and completion pays the win through a
 * popup.
 */
#include "Qel.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Clip.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/undeadharbor/HarborPlan.h"

namespace dunmire {

/// Twenty barrels hide the signs of four prizes. The first prize with all its signs is won.
class UndeadharborGame : public PickGame {
    using PickGame::PickGame;
    // The position is the prize's index in the payout list and in the plan, and the name is part
    // of the names of the display parts.
    static constexpr const char* PRIZE[] = {"mini", "minor", "major", "grand"};

    Script play() override {
        const Value prizes = _payouts["score"];
        for (int i = 0; i < HarborPlan::PRIZES; ++i) {
            write(fmt::format("{}PrizeText", PRIZE[i]),
                  NumberUtil::toCurrency(double(result()->bet()) * prizes[i].number(), ""));
        }
        put("prizeGroups");
        _value = 0;
        if (!hasArgs()) co_return;
        while (hasArgs()) _value += nextArg();
        // a value that is no prize counts as the largest prize below it
        _winner = 0;
        // Relies on the prizes being in ascending order, as the last match wins. With prizes of
        // 10, 20, 50 and 100, a value of 60 gives index 2, and a value below 10 stays at index 0.
        for (int i = 0; i < HarborPlan::PRIZES; ++i) {
            if (prizes[i].number() <= _value) _winner = i;
        }

        offer(put<Sprite>("buttonGroup"), "button");
        const std::vector<int> found = HarborPlan::found(_winner, Qel::random());
        const std::vector<int> others = HarborPlan::left(found, int(offered().size()), Qel::random());
        _lit = 0;
        int counts[HarborPlan::PRIZES] = {};
        for (int turn = 0; turn < int(found.size()); ++turn) {
            Ref<DisplayObject> barrel = co_await picks().among(offered());
            barrel->setTouchable(false);
            const int prize = found[size_t(turn)];
            // Not awaited, so the next barrel can be picked at once. The count starts at 1 for the
            // first sign of a prize, matching the names option1, option2 and so on.
            shown.run(light(barrel, prize, ++counts[prize], turn));
        }
        while (_lit < int(found.size())) co_await nextFrame();
        co_await seconds(1.5);
        const auto left = offered();
        for (size_t i = 0; i < std::min(left.size(), others.size()); ++i) {
            left[i]->setVisible(false);
            uncover(*left[i], others[i])->setAlpha(0.45f);
        }
        co_await seconds(2);
        setScore(int(_value));
    }

    Ref<DisplayObject> uncover(const DisplayObject& barrel, int prize) {
        Ref<DisplayObject> sign = put(fmt::format("{}Symbol", PRIZE[prize]));
        sign->alignPivot();
        sign->setPosition(middle(barrel));
        return sign;
    }

    /// A spark flies from the sign to the next free place of its prize, and lights it. If another barrel was
    /// picked before, the script waits until that one is done.
    Script light(Ref<DisplayObject> barrel, int prize, int count, int turn) {
        while (_lit < turn) co_await nextFrame();
        sound("bonus_open");
        Ref<DisplayObject> sign = uncover(*barrel, prize);
        sign->setAlpha(0);
        shown.tween(barrel.get(), {{"alpha", 0}}, {.seconds = 0.4});
        co_await tween(sign, {{"alpha", 1}}, {.seconds = 0.5});
        DisplayObject& place = part(fmt::format("prizeGroups/{}Group/option{}", PRIZE[prize], count));
        const Point goal = middle(place);
        Ref<DisplayObject> spark = put("spark");
        spark->alignPivot();
        spark->setPosition(middle(*sign));
        sound("bonus_particle");
        // Flies at 700 units a second, so a distance of 350 takes half a second. Different easing
        // for x and y bends the path into a curve.
        const double time = std::hypot(goal.x - spark->x(), goal.y - spark->y()) / 700;
        shown.tween(spark.get(), {{"x", goal.x}}, {.seconds = time, .ease = ease::out});
        co_await tween(spark, {{"y", goal.y}}, {.seconds = time, .ease = ease::in});
        spark->dispose();
        place.setAlpha(1);
        // Lets the script of the next turn start, and after the last turn lets play go on.
        ++_lit;
    }

    void onComplete() override {
        if (!result()) return;
        // Without arguments play ends early and leaves the value at 0, so there is no prize to
        // show.
        if (_value == 0) return PickGame::onComplete();
        const double win = double(score()) * double(result()->bet());
        result()->setWin(win);
        auto window = make<PrizePopUp>(PrizePopUp::Prize{.table = "ui_bonus_clearing",
                                                         .win = win,
                                                         .sound = _name + "_bonus_popui",
                                                         .group = PRIZE[_winner]});
        // The bonus is reported as complete when the popup finishes, not before. The callback
        // holds a reference that keeps this game alive until then.
        window->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
        Qel::popupManager().push(window);
    }

    double _value = 0;
    int _winner = 0, _lit = 0;
};

template Ref<Object> makeTheme<UndeadharborGame>(const Value&);

}
