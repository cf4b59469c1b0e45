#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

class SlotSetting;
class UserData;

// Decisions of the lobby that need no display. Halls are called "online", "quest", "vip" and "classic"; levels
// count from 0.

/// Whether a player can enter a machine. `onTrial` is a locked machine that is open while the player's trial
/// runs.
enum class TileState { open, onTrial, comingSoon, needsLevel, needsVip, needsQuest };
inline bool isOpen(TileState state) { return state == TileState::open || state == TileState::onTrial; }
/// Evaluated when the tile is built, and again when it is tapped.
TileState tileState(SlotSetting& machine, std::string_view hall, const UserData& player);

/// Returns whether the hall has a tile for the machine, given the server's present status of it. A machine
/// disappears when two lobbies in a row hide it, and is back with the first one that shows it.
bool isListed(const SlotSetting& machine, const Value& status);

/// Quest machines open one after the other, as the quests of their parents are done.
bool isQuestOpen(const SlotSetting& machine, const UserData& player);

/// Windows that open by themselves, one after the other, when the player enters the lobby for the first time
/// since the start.
enum class WelcomeWindow { fanGift, shareGift, notificationGift, dailyBonus, wheel, invitations, offer };
struct Arrival {
    /// The link that started the game has brought this gift.
    bool fanGift = false, shareGift = false, notificationGift = false;
    bool dailyBonus = false; ///< the daily bonus is due; without it none of the later windows opens
    bool wheelSpins = false;
    bool hasPlayed = false;
};
std::vector<WelcomeWindow> welcomeWindows(const Arrival& arrival);

/// How long a news page stays: "3 Days 05:07", "01:01:01", "60:00".
std::string newsTime(int64_t seconds);

}
