#pragma once

namespace dunmire {

/// Ids of the tooltips' texts.
namespace ToolTipId {
inline constexpr const char* LEVEL = "level"; ///< as a message: the panel about the player's level
enum : int {
    LEVEL_UP = 111, ///< title of the panel about the player's level
    LEVEL_BONUS = 112,
    LEVEL_EXP = 113,
    COLLECTIONS = 114,
    MAIL = 115,
    MUSIC = 116,
    FULL_SCREEN = 117,
    EXIT = 118,
    SPECIAL_BONUS = 119,
    LEVEL_MAX = 120,
    STORE = 121,
    WHEEL_OF_FORTUNE = 122,
    LEADERBOARD = 123,
    SEND_FREE_COINS = 124,
    FEATURES = 125,
    SYSTEM_SETTING = 126,
    SOUND_EFFECT = 127
};
}

}
