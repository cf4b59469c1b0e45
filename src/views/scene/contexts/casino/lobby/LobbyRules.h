#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

class SlotSetting;
class UserData;

// What the lobby decides without a screen. Halls are called "online", "quest", "vip" and "classic"; levels
// count from 0.

/// How a machine stands to a player. `onTrial` is locked and open all the same, as long as the trial runs.
enum class TileState { open, onTrial, comingSoon, needsLevel, needsVip, needsQuest };
inline bool isOpen(TileState state) { return state == TileState::open || state == TileState::onTrial; }
/// Asked when the tile is built, and again when it is tapped.
TileState tileState(SlotSetting& machine, std::string_view hall, const UserData& player);

/// Whether the hall has a tile for it, given what the server says of it now. It takes two lobbies in a row to
/// hide a machine, and one to bring it back.
bool isListed(const SlotSetting& machine, const Value& status);

/// Quest machines open one after the other, as the quests of their parents are done.
bool isQuestOpen(const SlotSetting& machine, const UserData& player);

/// What opens by itself when a player comes in for the first time since the start, one after the other.
enum class WelcomeWindow { fanGift, shareGift, notificationGift, dailyBonus, wheel, invitations, offer };
struct Arrival {
    bool fanGift = false, shareGift = false, notificationGift = false; ///< came with the link that was followed
    bool dailyBonus = false; ///< is due; without it nothing that follows is shown either
    bool wheelSpins = false;
    bool hasPlayed = false;
};
std::vector<WelcomeWindow> welcomeWindows(const Arrival& arrival);

/// How long a news page stays: "3 Days 05:07", "01:01:01", "60:00".
std::string newsTime(int64_t seconds);

}
