#include "content/levels.h"

#include <algorithm>
#include <cmath>

namespace dunmire::content {

namespace {

constexpr int LINES = 25, LAST = 250;

double roundedDown(double value, double unit) { return std::floor(value / unit) * unit; }

/// Per line. Every step of a machine's bet ladder is a share of it, so only sums that divide well will do.
double highestBet(int level) {
    const double bet = std::min(400 + 100.0 * level + 2.5 * level * level, 50'000.0);
    return bet < 4000 ? roundedDown(bet, 400) : bet < 20'000 ? roundedDown(bet, 2000) : roundedDown(bet, 5000);
}

/// From one level to the next, for a player who bets half of what the level allows. From the sixtieth level on
/// the steps grow with the bets of the VIP rooms, which would else bring a new level every few spins.
double spins(int level) {
    constexpr int VIP = 60;
    return std::min(6 + 3 * std::pow(level, 1.7), 800.0) * std::pow(1.05, std::max(0, level - VIP));
}

/// What a new level brings, in spins at the highest bet: the later ones take days.
double reward(int level) { return std::min(10 + level / 2.0, 25.0); }

}

Value levels() {
    Value table;
    double experience = 0;
    for (int level = 0; level <= LAST; ++level) {
        const double bet = highestBet(level), spin = bet * LINES, step = spins(level) * spin / 2;
        table.set(std::to_string(level), Value::object({{"exp", experience},
                                                        {"maxbet", bet},
                                                        // the lowest steps of the quest ladder must differ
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
