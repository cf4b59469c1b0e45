#pragma once
#include "base/Value.h"

#include <string>
#include <string_view>

namespace dunmire::server {

struct Call;

/// Counts a round for the ranking of the day and for the present tournament.
void countForStandings(const Call& call, double bet, double win);

/// Sends the prizes of all ended rankings and tournaments by mail, each once, also to players who are not
/// signed in.
void payStandings(const Call& call);

/// An invented player. They fill rankings and tournaments that few real players take part in.
struct HouseGuest {
    std::string uid, name;
    std::string picture() const { return uid + ".png"; } ///< the game contains this picture
};
const HouseGuest* houseGuest(std::string_view uid);

}
