#pragma once

namespace dunmire {

/// Constants that the whole game shares.
namespace Base {
inline constexpr const char* GAME_TYPE = "android"; ///< the platform, for the server and for "slot_resource"
inline constexpr int LINE_20 = 20;                  ///< lines of the older machines, which are evaluated apart
inline constexpr int MIN_BET = 100, PROMOTE_LUCKY_BET = 100, GIFT_LUCKY_BET = 10, BETA_GIFT_COINS = 50000;
}

}
