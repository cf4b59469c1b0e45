/*
 * Shows seven days of bonuses, with the days before userData().day dimmed and ticked, and waits
 * for a tap anywhere on the stage. That tap ticks today's cell and starts count(), which reveals
 * the parts of the reward, counts up to their sum and then brings in the close button. Pressing it
 * leads to collect(), which completes the popup, asks the server for the bonus and credits the
 * coins. _isWaiting and _canClose mark the two moments at which input is expected, and test()
 * reads them to know what to press.
 */
#include "views/scene/contexts/casino/slots/popups/DailyBonusPopUp.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "net/SlotConnection.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

namespace {

constexpr int DAYS = 7;
constexpr const char* FONT = "daily_font";

Value dailyBonusFonts() { return Value::list({"ui_pop_common::daily_font"}); }

// Days count from 0 here and in the "daily" table, but from 1 in the layout: day 0 reads row "0"
// and belongs to coinText1, black1 and check1.
double valueOf(int day) { return toInt32(Qel::getDataRow("daily", std::to_string(day))["value"]); }

}

// _today is a scope apart from `shown`, so that the first tap can end the pulse while the rest of
// the popup goes on.
DailyBonusPopUp::DailyBonusPopUp()
    : PopUpCommand(Qel::userData().dailyPremiumCount > 0 ? "ui_premium_dailybonus" : "ui_dailybonus"),
      _today(Qel::scheduler()) {
    useMask = true;
}

void DailyBonusPopUp::onOpen() {
    PopUpCommand::onOpen();
    // The fonts must be registered before showDay() sets a text format that names FONT; onClose()
    // unregisters the same list.
    Qel::uiManager()->registerBitmapFontByNames(dailyBonusFonts());
    for (int day = 0; day < DAYS; ++day) showDay(day);
    DisplayObjectUtil::setText(find<Sprite>("vipContainer"), "vipText",
                               std::to_string(Qel::vipData().vipLevel()));
    part("closeButton").setVisible(false);
    showToday();
    _isWaiting = true;
    shown.on(*root()->stage(), SceneEvent::TOUCH, [this](Event& event) {
        // The listener stays after the first tap, so _isWaiting keeps a second tap from running
        // count() twice.
        if (!_isWaiting || static_cast<TouchEvent&>(event).phase() != TouchEvent::Phase::began) return;
        _isWaiting = false;
        part("hintText").setVisible(false);
        _today.end();
        Qel::soundManager().play(SoundName::COIN);
        tick(Qel::userData().day);
        shown.run(count());
    });
}

void DailyBonusPopUp::showDay(int day) {
    if (auto* text = find<TextField>(fmt::format("coinText{}", day + 1))) {
        TextFormat format = text->format();
        format.size = 11;
        format.font = FONT;
        text->setFormat(format);
        text->setFilter(make<GlowFilter>(0x000000, 10.f));
        text->setText(NumberUtil::toCurrency(valueOf(day)));
        if (day < Qel::userData().day) text->setAlpha(0.5f);
    }
    // With userData().day at 3, days 0 to 2 count as collected, which are cells 1 to 3, and cell 4
    // is today's.
    const bool isCollected = day < Qel::userData().day;
    part(fmt::format("black{}", day + 1)).setVisible(isCollected);
    if (auto* check = find<Clip>(fmt::format("check{}", day + 1))) {
        check->pause();
        check->setVisible(isCollected);
        // Frames count from 0, so this is the finished tick. Today's clip stays hidden until
        // tick() runs it from the start.
        check->setCurrentFrame(check->frameCount() - 1);
        if (isCollected) check->setFilter(make<GlowFilter>(0x009900, 3.f));
    }
}

/// Puts a pulsing frame around today's cell until the cell is ticked.
void DailyBonusPopUp::showToday() {
    // The black cover of today's cell is hidden, but its position and size still tell where the
    // cell is.
    const auto* cell = find<DisplayObject>(fmt::format("black{}", Qel::userData().day + 1));
    auto* frame = find<DisplayObject>("today");
    if (!frame || !cell) return;
    // Centres the frame on the cell even if it is larger: a cell at x 100 with width 80 and a
    // frame of width 100 give 100 + (80 - 100) / 2 = 90.
    frame->setPosition(cell->x() + (cell->width() - frame->width()) / 2,
                       cell->y() + (cell->height() - frame->height()) / 2);
    frame->setVisible(true);
    frame->setAlpha(1);
    _today.tween(frame, {{"alpha", 0.25}}, {.seconds = 0.6, .repeat = 0, .reverse = true});
    // The pulse can be cut off at any alpha down to 0.25, so the frame is made opaque again when
    // the scope ends.
    _today.defer([frame = WeakRef<DisplayObject>(frame)] {
        if (frame) frame->setAlpha(1);
    });
}

void DailyBonusPopUp::tick(int day) {
    auto* check = find<Clip>(fmt::format("check{}", day + 1));
    if (!check) return;
    check->setVisible(true);
    check->setFilter(make<GlowFilter>(0x009900, 3.f));
    shown.tween(0, check->frameCount() - 1, [check](double frame) { check->setCurrentFrame(int(frame)); },
                {.seconds = 0.3});
}

// The three lines start 0, 0.7 and 1.4 seconds after the first pause. The last needs one second,
// until 2.4, so the total starts at 2.1 while that line is still fading in.
Script DailyBonusPopUp::count() {
    const auto* rewards = find<Sprite>("rewardContainer");
    auto show = [&](const char* name, const std::string& text, const Timing& timing) {
        auto* field = rewards ? rewards->child<TextField>(name) : nullptr;
        if (!field) return;
        field->setText(text);
        field->setAlpha(0);
        shown.tween(field, {{"alpha", 1}}, timing);
    };
    co_await seconds(0.5);
    UserData& player = Qel::userData();
    const double base = valueOf(player.day);
    // A premium is added only if the layout has a line to show it, so the total matches the lines
    // on the screen.
    const bool hasPremium = rewards && rewards->child("bonusText");
    const double premium = hasPremium ? player.dailyPremium() : 0;
    _reward = Qel::vipData().dailyBonusOf(base) + premium;
    show("coinText", NumberUtil::toCurrency(base, ""), {.seconds = 0.7});
    show("extraText", numberText(Qel::vipData().dailyBonus()), {.seconds = 1, .delay = 0.7});
    show("bonusText", NumberUtil::toCurrency(premium), {.seconds = 1, .delay = 1.4});
    co_await seconds(2.1);
    auto showResult = [this](double value) {
        DisplayObjectUtil::setText(find<Sprite>("rewardContainer"), "resultText",
                                   NumberUtil::toCurrency(std::floor(value), ""));
    };
    Qel::soundManager().play(SoundName::MONEY_ADD);
    co_await tween(0, _reward, showResult, {.seconds = 1});
    Qel::soundManager().stop(SoundName::MONEY_ADD);

    co_await seconds(0.6);
    DisplayObject& button = part("closeButton");
    button.setVisible(true);
    button.setScale(3);
    co_await tween(&button, {{"scaleX", 1}, {"scaleY", 1}}, {.seconds = 0.3});
    // Set only now because the wait for TRIGGERED starts in the next statement; a press during the
    // shrinking would go unheard.
    _canClose = true;
    co_await event(button, SceneEvent::TRIGGERED);
    collect();
}

void DailyBonusPopUp::collect() {
    _canClose = false;
    Qel::soundManager().play(SoundName::CLICK);
    // complete() may drop the last other reference to this popup, and _reward is still read below.
    Ref<DailyBonusPopUp> kept(this);
    complete();
    // the coins are credited at once; if the server pays another sum, the difference follows
    Qel::conn().systemRewardService().sendDailyBonus().onAnswer(
        [credited = _reward](int error, const Value& data) {
            // An answer without a reward falls back to the credited sum, which makes the
            // difference 0. With 500 credited, an answer of 650 adds 150 and one of 400 takes 100
            // back. The lambda holds a copy of the sum and not the popup, which may be gone by
            // then.
            const double reward = data.get<double>("reward", credited);
            if (error == 0 && reward != credited) Qel::userData().addToCoin(reward - credited);
        });
    Qel::userData().dailyBonus = 0;
    Qel::userData().addToCoin(_reward);
}

void DailyBonusPopUp::onClose() {
    _today.end();
    Qel::soundManager().stop(SoundName::MONEY_ADD);
    Qel::uiManager()->unregisterBitmapFontByNames(dailyBonusFonts());
}

void DailyBonusPopUp::test(std::function<void()> onComplete) {
    // Looks again each second until the close button can be pressed. The press ends the popup, so
    // onComplete is scheduled before it, on the game's scheduler.
    Qel::scheduler().after(1, [self = WeakRef<DailyBonusPopUp>(this), onComplete] {
        Ref<DailyBonusPopUp> kept(self.get());
        if (!kept || !kept->isShown()) return;
        if (kept->_canClose) {
            if (onComplete) Qel::scheduler().after(1, onComplete);
            kept->part("closeButton").dispatch(SceneEvent::TRIGGERED);
            return;
        }
        if (Stage* stage = kept->_isWaiting ? kept->root()->stage() : nullptr) {
            TouchEvent tap({.phase = TouchEvent::Phase::began, .global = {}});
            stage->dispatch(tap);
        }
        kept->test(onComplete);
    });
}

}
