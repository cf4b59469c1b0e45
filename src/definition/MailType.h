/*
 * Gives the strings that tell kinds of mail apart, some of them numbers written as text.
 */
#pragma once

namespace dunmire {

/// Values of MailData::type.
namespace MailType {
inline constexpr const char *ASK_LUCKY_SPIN = "1", *SYSTEM = "system", *INVITE_REWARD = "invite_reard",
                            *DAILY_REWARD = "daily_reward", *SENT_COINS = "201", *BACK_COINS = "202",
                            *SENT_1_LUCKY_SPIN = "5";
}

}
