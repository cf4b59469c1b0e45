/*
 * Follows one mission through its levels, with a shared table row for the goal and its own count
 * for the progress. The row's id also forms the key of the lottery ticket.
 */
#include "datas/DailyQuest.h"

#include "datas/GameServices.h"
#include "definition/GameQuest.h"
#include "utils/NumberUtil.h"

namespace dunmire {

DailyQuest::DailyQuest(GameServices& services, int id, double progress, int day)
    : progress(progress), day(day), _services(services),
      _row(services.getDataRow("daily_quest", std::to_string(id))) {}

std::string DailyQuest::mailId() const {
    // Row 203 on day 5 gives "dq203-5"; without a day it gives "dq203".
    return day ? fmt::format("dq{}-{}", id(), day) : fmt::format("dq{}", id());
}

int DailyQuest::idOfMail(const std::string& mailId) {
    int id = 0;
    // Reading stops at the first character that is no digit, so "dq203-5" gives 203. A key of
    // another form leaves 0.
    std::sscanf(mailId.c_str(), "dq%d", &id);
    return id;
}

std::string DailyQuest::aimHtmlString() const {
    auto number = [this](double value) -> Value {
        if (!GameQuest::isCurrencyQuest(aimId())) return value;
        return "$" + NumberUtil::toShortString(value, {.divisor = 6, .fixed = 0, .useRound = false});
    };
    std::string text = _services.getStringAndCombine(2500 + aimId(), {number(progress), number(aimValue())});
    for (size_t at = 0; (at = text.find("<br />", at)) != text.npos;) text.replace(at, 6, " ");
    if (reward_ticketId() > 0) text += "<br />" + _services.getString(2700 + reward_ticketId());
    return text;
}

void DailyQuest::upgrade() {
    if (next() <= 0) return;
    // The new row changes id() and so mailId() too.
    _row = _services.getDataRow("daily_quest", std::to_string(next()));
    progress = 0;
}

}
