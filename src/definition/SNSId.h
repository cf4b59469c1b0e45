#pragma once

namespace dunmire {

/// Wins and occasions that a player can share, rows of the table "sns".
struct SNSId {
    static constexpr int LEVEL_UP = 101, BIG_WIN = 102, BONUS = 103, LUCKY = 104, JACKPOT = 105, INVITE = 106,
                         SCATTER = 107;
};

}
