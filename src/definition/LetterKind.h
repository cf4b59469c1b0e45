#pragma once

namespace dunmire {

/// Kinds of the server's letters. A letter is a list: its kind, then the entries that stand here.
namespace LetterKind {
inline constexpr int NOTICE = 1;            ///< number of the text
inline constexpr int NOTICE_WITH_COINS = 2; ///< number of the text, coins
inline constexpr int MESSAGE = 3;           ///< text, coins
inline constexpr int DAILY = 4;             ///< row of the table "daily"
inline constexpr int TOURNAMENT_PRIZE = 6;  ///< 0, place, number of players, coins
inline constexpr int RANKING_PRIZE = 7;     ///< place, coins, number of players
inline constexpr int INVITED = 8;           ///< id of the player who accepted the invitation, coins
inline constexpr int WELCOME = 9;           ///< id of the player who had sent the invitation, coins
inline constexpr int PRESENT = 10;          ///< name of the giver, coins
inline constexpr int TICKET = 11;           ///< kind of the lottery ticket, id of the daily mission
inline constexpr int FRIENDS_GIFT = 12;     ///< id of the friend, coins, the friend's name
}

}
