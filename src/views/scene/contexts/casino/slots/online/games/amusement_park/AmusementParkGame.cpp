/*
 * Runs a bonus game on a turning wheel whose outcome is already in the spin result. onCreated
 * fills the boxes from the payouts; play looks up the box that matches the reward, plans the steps
 * to it from the present position and turns the wheel there. A score ends at that point, while
 * spins and the jackpot pull the wheel up first, and the jackpot then counts up its coins. settle
 * and onComplete read the reward that play stored, so play has to come first.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "orvo/engine/debug/Console.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"
#include "views/scene/contexts/casino/slots/online/games/WheelPlan.h"

#include <cmath>
#include <numbers>

namespace dunmire {

/// A big wheel with eight boxes, which hold coins, lucky spins, or the clown's jackpot. The player wins the box
/// that stops below the wheel's middle.
class AmusementParkGame : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    enum Type { TYPE_SCORE, TYPE_LUCKY, TYPE_JACKPOT };
    struct RewardData {
        int type = TYPE_SCORE;
        double value = 0;
    };
    static constexpr int BOX_COUNT = 8;
    static constexpr double STEP = 2 * std::numbers::pi / WheelPlan::CARNIVAL_STEPS;

    void onCreated() override {
        ScriptedGame::onCreated();
        const Value score = _payouts["score"], lucky = _payouts["lucky"];
        auto coins = [&](int i) { return RewardData{TYPE_SCORE, score[i].number()}; };
        auto spins = [&](int i) { return RewardData{TYPE_LUCKY, lucky[i].number()}; };
        // The order here is the order around the wheel. The payouts must hold three scores and
        // four spin counts; the jackpot box keeps value 0, as its worth comes with the result.
        _boxes = {coins(0), spins(3), coins(1), spins(1), coins(2), spins(2), spins(0), {TYPE_JACKPOT}};
        for (int i = 0; i < BOX_COUNT; ++i) {
            const std::string box = boxName(i);
            const RewardData& its = _boxes[size_t(i)];
            part(box + "/bet").setVisible(its.type == TYPE_SCORE);
            part(box + "/luckyspin").setVisible(its.type == TYPE_LUCKY);
            part(box + "/clownjp").setVisible(its.type == TYPE_JACKPOT);
            write(box + "/valueText", its.type == TYPE_JACKPOT ? "" : fmt::format("{:.0f}", its.value));
        }
        setWheelRotation(0);
        _top = part("wheel").y();
        _shade = part("black").alpha();
    }
    static std::string boxName(int i) { return fmt::format("wheel/box{}", i + 1); }

    /// Turns the wheel. Its boxes go around with it, but hang upright.
    void setWheelRotation(double angle) {
        constexpr double CENTER_X = 285, CENTER_Y = 295, RADIUS = 300, BOX = std::numbers::pi / 4;
        part("wheel/wheel").setRotation(float(angle));
        for (int i = 0; i < BOX_COUNT; ++i) {
            // Angles grow clockwise, as y points down. At angle 0 the box with index 1 is at 2 *
            // pi / 4, a quarter turn, and so at (285, 595), the lowest point, where the winner has
            // to stop.
            const double at = angle + (i + 1) * BOX;
            part(boxName(i))
                .setPosition(float(CENTER_X + RADIUS * std::cos(at)), float(CENTER_Y + RADIUS * std::sin(at)));
        }
        // The remainder stays below pi / 4, about 0.785, so the pointer is nudged shortly before a
        // multiple of it, when the next box arrives at the bottom.
        const double since = std::fmod(angle, BOX);
        if (since > 0.75 && since < 0.8) shakeIndicate();
    }
    void shakeIndicate() {
        sound("bonus_rotate");
        shown.after(0.25, [this] { stopSound("bonus_rotate"); });
        DisplayObject* pointer = &part("wheel/indicate");
        // Several updates can fall into one nudge window, so tweens that still run are dropped
        // before new ones start.
        Qel::scheduler().removeTweens(pointer);
        shown.tween(pointer, {{"rotation", 0.03}}, {.seconds = 0.1});
        shown.tween(pointer, {{"rotation", 0}}, {.seconds = 0.05, .delay = 0.2});
    }

    int getRotaryIndex() const {
        for (int i = 0; i < BOX_COUNT; ++i) {
            const RewardData& box = _boxes[size_t(i)];
            // A jackpot matches by type alone, because its box has value 0 while the reward
            // carries the multiplier. Without a match the wheel goes to box 0.
            if (box.type == _reward.type && (box.type == TYPE_JACKPOT || box.value == _reward.value)) return i;
        }
        Console::println("AmusemnetParkGame not found rotary index");
        return 0;
    }

    Script play() override {
        const Value list = result()->bonus();
        _reward = {int(list[0].integer()), list[1].number()};
        // the last bonus game may have pulled up the wheel
        part("wheel").setY(_top);
        part("black").setAlpha(_shade);
        sound("bonus_pulldown");
        co_await seconds(3);

        const int won = getRotaryIndex();
        const WheelPlan::Steps steps = WheelPlan::toBox(won, _position, Qel::random());
        const int start = _position;
        co_await turn(steps, [this, start](double step) { setWheelRotation((start + step) * STEP); });
        // Counted in steps and kept within one turn, so the next game starts from the angle at
        // which this one stopped.
        _position = (start + int(steps.size())) % WheelPlan::CARNIVAL_STEPS;

        if (_reward.type == TYPE_SCORE) sound("bonus_score");
        shown.tween(&part(boxName(won)), {{"scale", 1.3}},
                    {.seconds = 0.35, .ease = ease::inOut, .repeat = 6, .reverse = true});
        co_await seconds(3);
        if (_reward.type == TYPE_SCORE) co_return;
        co_await pullupWheel();
        if (_reward.type == TYPE_JACKPOT) co_await playJackpotResult();
    }

    Script pullupWheel() {
        sound("bonus_pullup");
        fade("black", 0, 1);
        shown.tween(&part("wheel"), {{"y", -773}}, {.seconds = 1});
        co_await seconds(2);
    }

    Script playJackpotResult() {
        sound("clown_jackpot");
        Ref<Sprite> screen = stage("ui_clown_jackpot");
        const double bet = double(result()->bet()), win = _reward.value * bet;
        Ref<TextField> text(screen->child<TextField>("clownjackpotText"));
        auto show = [text](double coins) {
            if (text) text->setText(NumberUtil::toCurrency(std::round(coins)));
        };
        // With a bet of 200 and a value of 500, the text counts from 20000 to 100000. It is set
        // once beforehand, because the tween waits 1.7 seconds before its first change.
        show(100 * bet);
        co_await tween(100 * bet, win, show, {.seconds = NumberUtil::getAddTime(win), .delay = 1.7});
        co_await seconds(2.7);
        // fade the screen out, or it would be seen behind the result
        co_await tween(screen, {{"alpha", 0}}, {.seconds = 0.3});
    }

    // The value of a lucky reward is a number of spins, not a multiplier, so it must not become
    // the score.
    void settle(bool) override { setScore(_reward.type == TYPE_LUCKY ? 0 : int(_reward.value)); }

    void onComplete() override {
        if (!result() || _reward.type != TYPE_LUCKY) return ScriptedGame::onComplete();
        goOnWithFreeSpins({.count = int(_reward.value), .isScatter = false, .win = result()->win()});
    }

    std::vector<RewardData> _boxes;
    RewardData _reward;
    int _position = 0;          ///< the wheel's step; the visit's next game begins there
    float _top = 0, _shade = 0; ///< the layout's y of the wheel, and alpha of the shade
};

template Ref<Object> makeTheme<AmusementParkGame>(const Value&);

}
