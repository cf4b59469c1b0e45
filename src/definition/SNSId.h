#pragma once

namespace dunmire {

/// The moments that can be shared; rows of the table "sns".
struct SNSId {
    static constexpr int LEVEL_UP = 101, BIG_WIN = 102, BONUS = 103, LUCKY = 104, JACKPOT = 105, INVITE = 106,
                         SCATTER = 107;
};

}
