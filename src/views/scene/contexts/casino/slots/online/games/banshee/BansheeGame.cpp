/*
 * Plays a bonus wheel whose results arrive as a list of values: playWheel labels the sectors,
 * turns to the place that pays the value, goes a little too far and swings back. A 0 with another
 * value after it leads through upgrade to a second round on another table. settle adds the values
 * up into the score, and onComplete follows it with either the plain ending or a popup for one of
 * the three top prizes. Place and rotation of the wheel carry over from round to round and must
 * stay in step.
 */
#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"
#include "views/scene/contexts/casino/slots/online/games/WheelPlan.h"

#include <numbers>

namespace dunmire {

// Indexed by topPrize and by landing, so it keeps the order of BONUS_ITEM, of the prize payouts
// and of the last three rewards.
static constexpr const char* UI_PRIZE[] = {"minor", "major", "mega"};

class BansheePrizePopup : public PrizePopUp {
public:
    BansheePrizePopup(const std::string& prize, double win)
        : PrizePopUp({.table = "ui_bonus", .win = win, .sound = "banshee_prize_pop_ui", .group = prize}) {}
};

/// A wheel with prizes and a banshee. She pays nothing, but changes the wheel into one with higher prizes.
class BansheeGame : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    static constexpr const char* BONUS_ITEM[] = {"bonus3::bonus_roulette_minor", "bonus3::bonus_roulette_major",
                                                 "bonus3::bonus_roulette_mega"};

    void onOpened() override {
        show({"group/bonus_roulette_chooselight", "group/bonus_roulette_light", "group/light"}, false);
        show({"group/bonus_roulette"});
        ScriptedGame::onOpened();
    }
    void onClosed() override {
        ScriptedGame::onClosed();
        clearItems();
    }

    /// The index of a value among the prizes that have a popup, or -1.
    static int topPrize(double value) {
        SlotSetting& machine = Qel::helperSetting();
        // Bonus ids count from 1 here, payout rows from 0.
        const Value prizes = machine.payouts()[machine.payTable().bonusId() - 1];
        for (int i = 0; i < 3; ++i) {
            if (prizes[i].number() == value) return i;
        }
        return -1;
    }

    Script play() override {
        sound("wheel_appear");
        double value = nextArg();
        co_await playWheel(_payouts["roulette1"], value);
        if (value == 0 && hasArgs()) {
            co_await upgrade();
            value = nextArg();
            co_await playWheel(_payouts["roulette2"], value);
        }
        // A top prize gets its popup in onComplete, so the light does not flash for it.
        if (topPrize(value) >= 0) co_return;
        show({"group/bonus_roulette_chooselight"});
        part("group/bonus_roulette_chooselight").setAlpha(0);
        shown.tween(&part("group/bonus_roulette_chooselight"), {{"alpha", 1}},
                    {.seconds = 0.5, .repeat = 4, .reverse = true});
        co_await seconds(3);
    }

    // --- the wheel. Its places are numbered clockwise, and it turns clockwise too, so the place before the
    // present one comes next.

    Script playWheel(Value wheel, double value) {
        label(wheel);
        const int sectors = int(wheel.size()), target = placeOf(wheel, value);
        // Places pass in falling order: with 12 sectors, from place 2 to place 5, 2 - 5 is -3, and
        // adding 12 gives 9 sectors to turn.
        int further = _place - target;
        if (further < 0) further += sectors;
        co_await seconds(2);

        const WheelPlan::Steps steps = WheelPlan::toSector(sectors, further, Qel::random());
        const double angle = 2 * std::numbers::pi / sectors, before = part("group/roulette").rotation();
        int heard = -1;
        co_await turn(steps, [this, angle, before, &heard](double step) {
            // The step can be fractional while the wheel moves; the sound comes once for each new
            // whole number.
            if (std::exchange(heard, int(step)) != int(step)) sound("wheel_roll");
            part("group/roulette").setRotation(float(before + step * angle));
        });
        // the wheel turns a little too far, and swings back
        const double length = steps.back(), least = 0.03 / length;
        const double rest = before + double(steps.size()) * angle;
        // At most half a sector too far, so the pointer does not leave the place that was won.
        // With 12 sectors and a last step of 0.5 seconds, the overshoot lies between 0.06 and 0.26
        // radians.
        const double far = rest + least + (angle / 2 - least) * Qel::random().next();
        auto show = [this](double turned) { part("group/roulette").setRotation(float(turned)); };
        co_await tween(rest, far, show, {.seconds = length});
        co_await tween(far, rest, show, {.seconds = length, .ease = ease::outBounce});
        // A value that is not on the wheel gives target -1 and a turn by _place + 1 sectors, which
        // ends at the last place, so that is what is stored.
        _place = target < 0 ? sectors - 1 : target;
        sound(landing(value));
    }

    int placeOf(const Value& wheel, double value) const {
        for (int place = 0; place < int(wheel.size()); ++place) {
            if (reward(wheel, place) == value) return place;
        }
        return -1;
    }
    double reward(const Value& wheel, int place) const {
        // The wheel tables hold indices into the reward table, not the amounts themselves.
        return _payouts["reward"][int(wheel[place].integer())].number();
    }
    std::string landing(double value) const {
        const Value rewards = _payouts["reward"];
        if (value == 0) return "banshee";
        for (int i = 0; i < 3; ++i) {
            // With ten rewards the indices 7, 8 and 9 are compared, in the order minor, major,
            // mega.
            if (rewards[int(rewards.size()) - 3 + i].number() == value) return UI_PRIZE[i];
        }
        return "score";
    }

    void label(const Value& wheel) {
        clearItems();
        auto* group = find<Sprite>("group/roulette/scoreGroup");
        for (int place = 0; group && place < int(wheel.size()); ++place) {
            auto* text = group->child<TextField>(fmt::format("prizeText{}", place + 1));
            if (!text) continue;
            const double value = reward(wheel, place);
            const int prize = topPrize(value);
            // Plain amounts are shown as text. The banshee and the top prizes get a picture at the
            // text's place instead, named so that upgrade can find it.
            text->setVisible(value > 0 && prize < 0);
            text->setText(fmt::format("{:.0f}", value));
            if (text->visible()) continue;
            const Value picture =
                value == 0
                    ? Value::object(
                          {{"_class", "scene.display.Clip"},
                           {"_spritesheet", Value::object({{"name", "bonus2::bonus_banshee2_"}, {"base", 0}})}})
                    : Value::object({{"_class", "scene.display.Image"}, {"_texture", BONUS_ITEM[prize]}});
            Ref<DisplayObject> item = Qel::uiManager()->createInstanceBySetting(picture);
            item->setName(fmt::format("item{}", place + 1));
            item->setScale(0.5f);
            item->alignPivot();
            item->setPosition(text->x(), text->y());
            item->setRotation(text->rotation() + (value == 0 ? 0 : float(std::numbers::pi / 2)));
            group->add(item);
            _items.push_back(item);
        }
    }
    void clearItems() {
        for (const auto& item : std::exchange(_items, {})) Qel::uiManager()->disposeInstance(item);
    }

    Script upgrade() {
        sound("upgrade");
        // This is the item at the place where the wheel just stopped; the next call of label
        // disposes it.
        Ref<Clip> sector(find<Clip>(fmt::format("group/roulette/scoreGroup/item{}", _place + 1)));
        for (const Ref<Clip>& clip : {sector, Ref<Clip>(find<Clip>("group/banshee_mc"))}) {
            if (!clip) continue;
            clip->setVisible(true);
            clip->setLoop(false);
            clip->stop();
            clip->play();
            shown.animate(*clip);
        }
        if (sector) co_await event(*sector, "complete");
        show({"group/banshee_mc"}, false);
        // Made transparent before they become visible, so they fade in without a flash.
        part("group/bonus_roulette_light").setAlpha(0);
        part("group/light").setAlpha(0);
        show({"group/bonus_roulette_light", "group/light"});
        fade("group/bonus_roulette_light", 1, 1, 1);
        shown.tween(&part("group/light"), {{"alpha", 1}}, {.seconds = 1, .repeat = 2, .reverse = true});
        co_await seconds(1);
    }

    // --- the end

    void settle(bool) override { setScore(int(ArrayUtil::sum(result()->bonus()))); }

    void onComplete() override {
        const int prize = result() ? topPrize(score()) : -1;
        if (prize < 0) return ScriptedGame::onComplete();
        const double win = double(score()) * double(result()->bet());
        result()->setWin(win);
        auto window = make<BansheePrizePopup>(UI_PRIZE[prize], win);
        // Takes the place of the base class's ending. The strong reference keeps the game alive as
        // long as the popup holds the callback, and completion is reported only when that runs.
        window->setOnComplete([self = Ref(this), win] { self->dispatchBonusCompleteEvent(win); });
        Qel::popupManager().push(window);
    }

    int _place = 0; ///< place at the pointer, where the visit's next game begins
    std::vector<Ref<DisplayObject>> _items;
};

template Ref<Object> makeTheme<BansheeGame>(const Value&);

}
