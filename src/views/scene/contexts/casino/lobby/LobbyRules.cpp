/*
 * Answers the lobby's questions from the data of a machine, the player or the arrival, and keeps
 * nothing between calls. In most of the functions the order of the tests is part of the rule,
 * since the first that applies returns.
 */
#include "views/scene/contexts/casino/lobby/LobbyRules.h"

#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "utils/NumberUtil.h"

namespace dunmire {

TileState tileState(SlotSetting& machine, std::string_view hall, const UserData& player) {
    const int type = machine.lobbyType();
    if (type == SlotSetting::COMMING_SOON || type == SlotSetting::COMMING_SOON_NO_ICON)
        return TileState::comingSoon;
    // An unfinished machine stays open even if its hall's condition isn't met, but not if it is
    // marked as coming soon, which is tested first.
    if (player.unfinishedSlots.contains(machine.id())) return TileState::open;
    const TileState locked = hall == "quest" ? TileState::needsQuest
                             : hall == "vip" ? TileState::needsVip
                                             : TileState::needsLevel;
    // Reaching the limit is enough: level 5 opens a machine of level 5. Halls other than "quest"
    // and "vip" go by level.
    const bool isLocked = hall == "quest" ? machine.isLock()
                          : hall == "vip" ? player.vip() < machine.vip_level()
                                          : player.level < machine.level();
    if (!isLocked) return TileState::open;
    return player.isTrial() ? TileState::onTrial : locked;
}

bool isListed(const SlotSetting& machine, const Value& status) {
    // The table's type can hide a machine on its own; of the other two types, one above HIDE is
    // enough.
    return machine.tableType() > SlotSetting::HIDE &&
           (machine.lobbyType() > SlotSetting::HIDE || toInt32(status["type"]) > SlotSetting::HIDE);
}

bool isQuestOpen(const SlotSetting& machine, const UserData& player) {
    if (machine.parentSlot() == 0) return true;
    auto parent = player.quest().find(machine.parentSlot());
    // A parent without an entry among the player's quests keeps the machine closed.
    return parent != player.quest().end() && int(machine.quest().size()) < parent->second->index();
}

std::vector<WelcomeWindow> welcomeWindows(const Arrival& arrival) {
    std::vector<WelcomeWindow> windows;
    auto add = [&windows](bool wanted, WelcomeWindow window) {
        if (wanted) windows.push_back(window);
    };
    add(arrival.fanGift, WelcomeWindow::fanGift);
    add(arrival.shareGift, WelcomeWindow::shareGift);
    add(arrival.notificationGift, WelcomeWindow::notificationGift);
    if (!arrival.dailyBonus) return windows;
    windows.push_back(WelcomeWindow::dailyBonus);
    add(arrival.wheelSpins, WelcomeWindow::wheel);
    add(arrival.hasPlayed, WelcomeWindow::invitations);
    add(arrival.hasPlayed, WelcomeWindow::offer);
    return windows;
}

std::string newsTime(int64_t seconds) {
    constexpr int HOUR = 3600, DAY = 24 * HOUR;
    // Both limits are exclusive: exactly 3600 seconds are still written in minutes, as "60:00",
    // and exactly 86400 in hours.
    if (seconds > DAY) return NumberUtil::toTime(seconds, {.showSecond = false});
    return seconds > HOUR ? NumberUtil::secondsToHoursTime(double(seconds))
                          : NumberUtil::secondsToMinutesTime(double(seconds));
}

}
