/*
 * Plays a weekly mission's ticket whose prize is known from the start. onCreate() fills the cards
 * and texts, and onOpen() runs the planned slides up to the prize, then waits for the collect
 * button. The coins are credited once, either after that press or in dispose() if the popup ends
 * sooner.
 */
#include "views/scene/popups/LotteryTicket.h"

#include "Qel.h"
#include "SoundManager.h"
#include "datas/UserData.h"
#include "datas/WeeklyQuest.h"
#include "kit/controls/Button.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

// Compares prizes at the same position in both lists. With prizes 150 and 300 against 100 and 200,
// a prize of 300 is second, and 300 / 200 gives 50 percent. A prize that isn't listed gives 0.
int extraPercent(double prize, const Value& prizes, const Value& firstPrizes) {
    const auto list = prizes.items();
    const auto found = std::ranges::find(list, Value(prize));
    const double first = found == list.end() ? 0 : firstPrizes[size_t(found - list.begin())].number();
    // 1.15 * 100 is a little below 115
    return first > 0 ? int(prize / first * 100 - 100 + 1e-9) : 0;
}

LotteryTicket::LotteryTicket() : PopUpCommand("ui_lottery_ticket", {}, {.open = kit::Transition::fadeIn(2)}) {
    useMask = true;
}

WeeklyQuest* LotteryTicket::mission() const { return args.handle<WeeklyQuest>(); }

void LotteryTicket::onCreate() {
    const WeeklyQuest* mission = this->mission();
    if (!mission) return;
    const Value prizes =
        Qel::getDataRow("lottery_ticket", std::to_string(mission->reward_ticketId()))["reward"];
    _cards.build(root(), prizes);
    _cards.setPrize(mission->ticketReward());
    _cards.showAny();
    DisplayObjectUtil::setText(root(), "projectIdText", std::to_string(Qel::userData().numberOf(*mission)));
    const int extra =
        extraPercent(mission->ticketReward(), prizes, Qel::getDataRow("lottery_ticket", "1")["reward"]);
    DisplayObjectUtil::setText(root(), "extraText", fmt::format("{}%", extra));
    if (auto* button = find<kit::Button>("collectButton")) button->setEnabled(false);
}

void LotteryTicket::onOpen() {
    PopUpCommand::onOpen();
    if (!mission()) return complete();
    shown.run(slide());
}

Script LotteryTicket::slide() {
    co_await seconds(1);
    // The prize is fixed, so all slides can be planned before the first one moves.
    for (const TicketSlide& slide : ticketSlides(_cards.prizeIndex(), _cards.prizes().size()))
        co_await _cards.next(slide);
    Qel::soundManager().play("weekly_quest_ticket_end");
    auto* button = find<kit::Button>("collectButton");
    // Without the button the prize is paid straight away.
    if (button) {
        button->setEnabled(true);
        co_await event(*button, SceneEvent::TRIGGERED);
        button->setEnabled(false);
    }
    pay();
    co_await seconds(2);
    complete();
}

/// Credits the prize, even if the popup was never shown, because the server has paid it.
void LotteryTicket::pay() {
    const WeeklyQuest* mission = this->mission();
    // slide() and dispose() both call this; the flag makes the second call do nothing.
    if (!mission || std::exchange(_paid, true)) return;
    Qel::userData().addToCoin(mission->ticketReward());
    if (auto* button = find<DisplayObject>("collectButton")) Qel::fadeOutCoin(mission->ticketReward(), button);
}

void LotteryTicket::dispose() {
    pay();
    PopUpCommand::dispose();
}
}
