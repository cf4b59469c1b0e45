#pragma once

namespace dunmire {

/// Names of console commands that screens call. A command is registered by the screen or service that runs it,
/// so that buttons need no reference to it. Commands for developers only have no constant.
namespace CommandName {
inline constexpr const char *FIT_SCREEN = "fitScreen", *SHOW_BUY = "showBuy", *SHOW_INVITE = "showInvite",
                            *SHOW_JACKPOT_COLLECTION = "showJackpotCollection", *SHOW_QUEST = "showQuest",
                            *SHOW_ROTARY_TABLE_BONUS = "showRotaryTableBonus",
                            *SHOW_SEND_GIFT_UI = "showSendGiftUI", *SHOW_VIP_INFORMATION = "showVipInformation",
                            *SHOW_WEEKLY_QUEST = "showWeeklyQuest", *UPDATE_MUSIC_FLAG = "updateMusicFlag",
                            *UPLOAD_PHOTO = "uploadPhoto";
}

}
