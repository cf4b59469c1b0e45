#pragma once
#include "base/Value.h"

#include <string>

namespace dunmire {

struct ServiceSurroundings;

/// Answers all commands but spins for a player without a game server. An answer is the command's row in the
/// table "offline", completed by what depends on the question or on the player.
class OfflineCasino {
public:
    Value answer(int cmdId, const Value& asked, ServiceSurroundings& around);
    /// Takes from a spin's answer what later answers need, and completes it.
    void take(Value reply, double now);

private:
    /// A tournament or a day's ranking; the first begins with the program.
    struct Contest {
        const double seconds;
        int number = 0;
        double won = 0; ///< by the player
        void count(double win, double now);
        Value standing(const Value& guests, const std::string& uid, double now);
    };

    Contest _tournament{15 * 60}, _day{24 * 3600};
    Value _quest, _meter; ///< the last ones; none before the first
};

}
