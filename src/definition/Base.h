#pragma once

namespace dunmire {

/// Constants that the whole game shares.
namespace Base {
/// The platform, as the server and the table "slot_resource" name it.
inline constexpr const char* GAME_TYPE = "android";
/// Number of lines of the older machines, which have win rules of their own.
inline constexpr int LINE_20 = 20;
inline constexpr int MIN_BET = 100, PROMOTE_LUCKY_BET = 100, GIFT_LUCKY_BET = 10, BETA_GIFT_COINS = 50000;
}

}
