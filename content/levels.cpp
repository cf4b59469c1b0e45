#include "content/levels.h"

#include <algorithm>
#include <cmath>

namespace dunmire::content {

namespace {

constexpr int LINES = 25, LAST = 250;

double roundedDown(double value, double unit) { return std::floor(value / unit) * unit; }

/// The highest bet per line. The bets of a machine are fractions of it, so it must be easy to divide.
double highestBet(int level) {
    struct Unit {
        double upTo, unit;
    };
    // The machines round down: a tenth, 3/8 and 7/10 of each bet must be whole numbers for them. 7/10 of 2,800
    // and of 45,000 would be 1,959 and 31,499.
    constexpr Unit UNITS[] = {{2400, 400}, {4000, 800}, {20'000, 2000}, {40'000, 5000}, {1e9, 10'000}};
    const double bet = std::min(400 + 100.0 * level + 2.5 * level * level, 50'000.0);
    return roundedDown(bet, std::ranges::find_if(UNITS, [&](const Unit& u) { return bet < u.upTo; })->unit);
}

/// Number of spins from one level to the next, at half of the highest bet. From level 60 on the number grows
/// with the bets of the VIP rooms; otherwise these would bring a new level every few spins.
double spins(int level) {
    constexpr int VIP = 60;
    return std::min(6 + 3 * std::pow(level, 1.7), 800.0) * std::pow(1.05, std::max(0, level - VIP));
}

/// The reward for a new level, in spins at the highest bet. It grows, because later levels take days.
double reward(int level) { return std::min(10 + level / 2.0, 25.0); }

}

Value levels() {
    Value table;
    double experience = 0;
    for (int level = 0; level <= LAST; ++level) {
        const double bet = highestBet(level), spin = bet * LINES, step = spins(level) * spin / 2;
        table.set(
            std::to_string(level),
            Value::object({{"exp", experience},
                           {"maxbet", bet},
                           // the minimum keeps the lowest bets of quest machines different from one another
                           {"questbet", std::max(bet, 1200.0)},
                           {"reward", reward(level) * spin},
                           {"vp_reward", 2 + level / 5},
                           {"lines", LINES}}));
        experience += roundedDown(step, std::pow(10, std::floor(std::log10(step)) - 1));
    }
    return table;
}

int levelThatOpens(int place) {
    constexpr int OPEN = 12, GROUP = 4, LEVELS = 2;
    return place < OPEN ? 0 : 1 + (place - OPEN) / GROUP * LEVELS;
}

}
