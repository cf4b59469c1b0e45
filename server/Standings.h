#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire::server {

struct Call;

/// What a round means for the ranking of the day and for the tournament that is on.
void countForStandings(const Call& call, double bet, double win);

/// Mails the prizes of all rankings and tournaments that have ended, each once, to players who are away, too.
void payStandings(const Call& call);

/// A standing without rivals is dull: the house has a few guests of its own, who win by the clock.
struct HouseGuest {
    std::string uid, name;
    std::string picture() const { return uid + ".png"; } ///< the game has it
};
const HouseGuest* houseGuest(std::string_view uid);

}
