/*
 * Carries the outcome of a request as an event: the name tells what was asked, the data holds the
 * answer, and the error code tells success from failure. Name, data and bubbling go to the base
 * class, and only the code is kept here. The code is set at construction and has no setter, so the
 * listeners of one event all read the same value.
 */
#pragma once
#include "base/Event.h"

namespace dunmire {

/// An answer of the server, or another result that can be an error; error 0 is success. The constants name the
/// events of the services, and some events of the application's bus.
class ServiceEvent : public Event {
public:
    using Name = const char*;
    // Several texts differ from their constant's name, so search for both when you trace an event:
    // QUERY_SLOT_RESULT is "query_result", VOTE_ERROR is "vote_time_end", and
    // SYSTEM_PROMOTE1_REWARD is "system_reward4", not 1. PERMANENT_QUEST_REWARD has the same text
    // as the constant of that name in SlotEvent, so the name alone doesn't tell the two events
    // apart.
    static constexpr Name USER_ID = "user_id", GOOGLE_SIGN = "google_sign", FIREBASE_AUTH = "firebase_auth",
                          LOGIN = "login", CONNECT_TO_ACCOUNT = "connect_to_account",
                          SERVER_STATUS = "server_status", QUERY_USER_DATA = "query_user_data",
                          QUERY_USER_NAME = "query_user_name", QUERY_USER_ICON = "query_user_icon",
                          QUERY_USER_FRIENDS = "query_user_friends", ADD_USER_FRIENDS = "add_user_friends",
                          SEND_USER_FRIEND_GIFT = "send_user_friend_gift",
                          DELETE_USER_FRIENDS = "delete_user_friends", QUERY_SLOT_RESULT = "query_result",
                          QUERY_JACKPOT_RESULT = "query_jackpot",
                          QUERY_JACKPOT_COLLECTIONS = "query_jackpot_collections",
                          SYSTEM_DAILY_MAIL_REWARD = "system_reward1", SYSTEM_HOURS_REWARD = "system_reward2",
                          SYSTEM_EXTRA_REWARD = "system_reward3", SYSTEM_PROMOTE1_REWARD = "system_reward4",
                          SYSTEM_PROMOTE2_REWARD = "system_reward5", SYSTEM_PROMOTE3_REWARD = "system_reward6",
                          SYSTEM_DAILY_BONUS_REWARD = "system_reward8",
                          CONSUME_JACKPOT_COLLECTION = "consume_jackpot_collection",
                          SYSTEM_MAIL = "system_mail", ENTER_SLOT_RESULT = "enter_slot_result",
                          ENTER_LOBBY_RESULT = "enter_lobby_result",
                          FINISH_WEEKLY_QUEST = "finish_weekly_quest",
                          FINISH_DAILY_QUEST = "finish_daily_quest", SPIN_SLOT_RESULT = "spin_result",
                          QUERY_MAIL = "query_mail", QUERY_MAIL_TO = "query_mail_to", SEND_MAIL = "send_mail",
                          RECEIVE_MAIL = "receive_mail", SEND_INVITATION = "send_invitation", BUY = "buy",
                          QUERY_GIFT_SUCCESS = "query_gift_success", QUERY_GIFT_ERROR = "query_gift_error",
                          QUERY_CREATE_SHARE_GIFT = "query_create_share_gift",
                          QUERY_FACEBOOK_FRIENDS = "query_facebook_friends", QUERY_RANK = "query_rank",
                          QUERY_FREE_REFILL = "query_free_refill",
                          QUERY_HAS_FREE_REFILL = "query_has_free_refill",
                          QUERY_BUY_FREE_REFILL = "query_buy_free_refill",
                          QUERY_TOURNAMENT = "query_tournament", QUERY_RATARY_TABLE = "query_ratary_table",
                          QUERY_FEATURES = "query_features", WEEKLY_QUEST = "weekly_quest",
                          DAILY_QUEST = "daily_quest", DAILY_QUEST_JACKPOT = "daily_quest_jackpot",
                          QUERY_QUEST = "query_quest", FEATURES = "features", ACTIVITY = "activity",
                          FB_POST_LINK = "fb_post_link", VOTE = "vote", VOTE_ERROR = "vote_time_end",
                          EXCHANGE_JACKPOT_COMPLETE = "exchange_jackpot_complete",
                          PERMANENT_QUEST_REWARD = "permanent_quest_reward",
                          PURCHASE_COMPLETE = "purchase_complete", AD_REWARD = "ad_reward";

    // The flag for bubbling stands before the error, so a code must come third: (BUY, false, 3)
    // reports error 3, while (BUY, 3) would compile as a bubbling event with error 0. Without a
    // code the event reports success.
    explicit ServiceEvent(std::string type, bool bubbles = false, int error = 0, Value data = {})
        : Event(std::move(type), std::move(data), bubbles), _error(error) {}
    int error() const { return _error; }

private:
    int _error;
};

}
