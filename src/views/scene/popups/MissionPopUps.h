#pragma once
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

/// A mission of the week is done. Its argument is the mission.
class WeeklyQuestCompletedPopupCommand : public PopUpCommand {
public:
    WeeklyQuestCompletedPopupCommand() : PopUpCommand("ui_pop_common", "weekly_quest_completed") {}
};

/// The lottery ticket that comes with it. Its argument is the mission.
class LotteryTicket : public PopUpCommand {
public:
    LotteryTicket() : PopUpCommand("ui_pop_common", "lottery_ticket") {}
};

/// Says in passing that a mission of the day is done; opened with the mission.
class DailyMissionCompletedTip : public Context {};

}
