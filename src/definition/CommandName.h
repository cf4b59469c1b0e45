#pragma once

namespace dunmire {

/// Console commands that screens call by name: registered where the screen or service lives, called by buttons
/// that know nothing of it. Commands that only developers type have no constant.
namespace CommandName {
inline constexpr const char *FIT_SCREEN = "fitScreen", *SHOW_BUY = "showBuy", *SHOW_INVITE = "showInvite",
                            *SHOW_JACKPOT_COLLECTION = "showJackpotCollection", *SHOW_QUEST = "showQuest",
                            *SHOW_ROTARY_TABLE_BONUS = "showRotaryTableBonus",
                            *SHOW_SEND_GIFT_UI = "showSendGiftUI", *SHOW_VIP_INFORMATION = "showVipInformation",
                            *SHOW_WEEKLY_QUEST = "showWeeklyQuest", *UPDATE_MUSIC_FLAG = "updateMusicFlag",
                            *UPLOAD_PHOTO = "uploadPhoto";
}

}
