/*
 * Names the changes in the player's data that listeners can wait for, such as coins, level, quests
 * and timers, so that sender and listener share one string.
 */
#pragma once

namespace dunmire {

/// Events of UserData.
namespace UserDataEvent {
// Use the constants instead of typing the texts, because some differ from what the name suggests:
// UPDATE_ROTARY_TABLE is "updata_rotary_table", and WEEKLY_QUEST_TIME is
// "weekly_quest_reset_time".
inline constexpr const char *UPDATE_COIN = "update_coin", *UPDATE_EXP = "update_exp",
                            *UPDATE_LEVEL = "update_level", *UPDATE_MAIL = "update_mail",
                            *UPDATE_ITEM = "update_item", *UPDATE_JACKPOT_SYMBOL = "update_jp_symbol",
                            *UPDATE_ACTIVITY_ID = "update_activity_id", *QUEST_UPDATE = "quest_update",
                            *QUEST_COMPLETE = "quest_complete", *BONUS_TIME_CHANGE = "bonus_time_change",
                            *ONSALE_TIME_CHANGE = "onsale_time_change",
                            *TRIAL_TIME_CHANGE = "trial_time_change",
                            *WEEKLY_QUEST_TIME = "weekly_quest_reset_time",
                            *DAILY_QUEST_TIME = "daily_quest_time",
                            *UPDATE_WEEKLY_QUEST = "update_weekly_quest",
                            *UPDATE_DAILY_QUEST = "update_daily_quest",
                            *UPDATE_ROTARY_TABLE = "updata_rotary_table",
                            *UPDATE_VIP_POINTS = "updata_vip_points",
                            *UPDATE_VIP_LEVEL_UP = "updata_vip_level_up";
}

}
